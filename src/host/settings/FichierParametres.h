#pragma once

#include <cstdint>
#include <string>

#include "foundation/Interface.h"

/// The settings file beside a program: "<program>.yz". Component modules get it from the host. Without a
/// section the empty one counts. A program without a path has no settings.
class CFichierParametres : public IInterfaceModule {
 public:
  uint32_t nGetVersion() override { return 4; }
  virtual const char* pszGetNomReduit() { return m_nomReduit.c_str(); }  // 6: letters and digits of the name
  virtual const char* pszGetChemin() { return m_chemin.c_str(); }
  virtual int32_t bExiste();  // 8
  virtual int32_t nLitChaineSansSection(const char* pszCle, const char* pszDefaut, char* pszTexte,
                                        uint32_t nTaille);
  virtual int32_t nLitChaine(const char* pszSection, const char* pszCle, const char* pszDefaut,
                             char* pszTexte, uint32_t nTaille);  // 10
  virtual int32_t nLitEntierSansSection(const char* pszCle, int32_t nDefaut);
  virtual int32_t nLitEntier(const char* pszSection, const char* pszCle, int32_t nDefaut);  // 12
  virtual const char* pszGetGUIDBibliotheque() { return m_guid.c_str(); }
  virtual int32_t nLitChaineRepliSansSection(const char* pszCle1, const char* pszCle2, const char* pszDefaut,
                                             char* pszTexte, uint32_t nTaille);
  /// The second place counts when the first has nothing.
  virtual int32_t nLitChaineRepli(const char* pszSection1, const char* pszCle1, const char* pszSection2,
                                  const char* pszCle2, const char* pszDefaut, char* pszTexte,
                                  uint32_t nTaille);  // 15
  virtual int32_t nLitEntierRepliSansSection(const char* pszCle1, const char* pszCle2, int32_t nDefaut);
  virtual int32_t nLitEntierRepli(const char* pszSection1, const char* pszCle1, const char* pszSection2,
                                  const char* pszCle2, int32_t nDefaut);  // 17
  virtual const char* pszGetNomSimple() { return m_nom.c_str(); }
  virtual int32_t bEcritChaineSansSection(const char* pszCle, const char* pszTexte);
  virtual int32_t bEcritChaine(const char* pszSection, const char* pszCle, const char* pszTexte);  // 20
  virtual int32_t bEcritEntierSansSection(const char* pszCle, int32_t nValeur);
  virtual int32_t bEcritEntier(const char* pszSection, const char* pszCle, int32_t nValeur);  // 22

  CFichierParametres(const char* pszProgramme, const char* pszGuid);
  ~CFichierParametres() = default;

 private:
  std::string m_chemin, m_nom, m_nomReduit;
  const std::string m_guid;  // of the project's first library
};
