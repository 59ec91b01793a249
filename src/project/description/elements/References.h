#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "foundation/containers/TableHachage.h"
#include "foundation/strings/Sz.h"

/// A file of the project and the name under which the project knows it.
struct CReferenceElement {
  CXSz szFichier, szNom, szEmplacement;
  uint32_t nType = 0, nOption = 0;
  CXSz szChemin;
  uint64_t llIdentifiant = 0;
  uint32_t nValeurRef = 0;
  CXSz szTexteRef;
  uint32_t nValeurRef2 = 0, nValeurRef3 = 1;
  CXSz szTexteRef2;
};

/// The files of a project, each once and under a name of its own.
class CTableReferences {
 public:
  /// A name that is taken gets the next number at its end. False: the file is there already. Position -1: the
  /// end.
  bool bAjouteReference(CReferenceElement reference, int32_t nPosition = -1);
  /// Replaces every path of the references.
  void ChangeChemins(const std::function<void(CXSz&)>& change);

  int32_t nNombre() const { return m_tabReferences.size(); }
  const CReferenceElement& Element(int32_t nIndice) const { return m_tabReferences[nIndice]; }

 private:
  struct ClesFichier {
    static uint32_t nHache(const CXSz& szFichier) { return ClesTexte::nHache(szFichier); }
    static bool bEgales(const CXSz& a, const CXSz& b);  // accents count
  };
  void Indexe(const CReferenceElement& reference);

  std::vector<CReferenceElement> m_tabReferences;
  CXTableHachage<CXSz, bool, ClesFichier> m_fichiers;
  CXTableHachage<CXSz, bool, ClesTexte> m_noms;
};
