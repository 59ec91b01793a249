#pragma once

#include <cstdint>

#include "foundation/errors/texts/TextesErreurPerso.h"
#include "platform/modules.h"

/// Custom error texts with the folders of the installed environment and its help file.
class CXRepertoiresAide : public CXTextesErreurPerso {
 public:
  bool bGetRepertoireRecherche(char* pszRepertoire, uint32_t nCapacite) override;
  bool bAfficheAide(const char* pszSujet, uint32_t hFenetre) override;

  CXSz m_szProduit{"Kovalin"};

 protected:
  ~CXRepertoiresAide();

 private:
  using EntreeAide = uint32_t (*)(uint32_t hFenetre, const char* pszFichier, uint32_t nCommande,
                                  const void* pDonnees);

  bool bChargeAide();
  bool bLitDossier(const char* pszNom, char* pszRepertoire, uint32_t nCapacite) const;

  platform::Module m_hAide = nullptr;  // the help control, once it is loaded
  EntreeAide m_pfnAide = nullptr;
  uint32_t m_nTemoinAide = 0;
  char m_szFichierAide[260] = {};
};
