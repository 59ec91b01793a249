#pragma once

#include "foundation/Operations.h"
#include "foundation/containers/TableProtegee.h"
#include "foundation/containers/TableauTrie.h"

class CLectureChamps;
class CXSerialBuffer;

/// The code and the file that the loaders have of an element outside an archive.
struct STElementCharge {
  CXSz szNom;
  int32_t nIndiceCode = -1;
  uint32_t nTampon = 0xFFFFFFFF;  // of the file
};

/// An element that a project declares: a window, a report, a class. Its kind is one of pszExtensionElement.
class CEntreeElementProjet final : public CElementRegistre {
 public:
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }  // 0
  virtual uint32_t nReserve2() { return 0; }                                    // 2
  virtual const char* pszGetNom() { return m_szNom.psz(); }
  virtual const char* pszGetTexte() { return m_szChemin.psz(); }
  virtual uint32_t nGetGenre() { return m_nGenre; }  // 5
  virtual void Initialise(const char* pszNom, const char* pszChemin, uint32_t nGenre);
  virtual void Reserve7() {}
  virtual void Ecrit(CXSerialBuffer& buffer);
  virtual void Lit(CLectureChamps& flux);
  virtual uint32_t nReserve10() { return 0; }  // 10

  uint32_t nValeur1 = 0;
  uint64_t llValeur2 = 0;
  uint32_t nValeur3 = 0;
  uint64_t llIdentifiant = 0;
  uint32_t nValeurP1 = 1;
  uint32_t nValeurP2 = 0;  // 1: a dynamic page
  uint32_t nValeurP3 = 1;  // 0: not part of the configuration that runs
  uint32_t nDrapeauxEntree = 0;
  CXTableauTrie tabTextesEntree;
  CXSz szTexteEntree;
  uint64_t llIdentifiant2 = 0;
  STElementCharge stCharge;
};

/// What the file of an element tells about it, at the start of a stream of its own.
struct CEnregistrementElement {
  uint32_t nGenre = 0;
  CXSz tabTextes[5];

  [[nodiscard]] bool bLit(CXSerialBuffer& buffer);  // false: another kind of stream
};
