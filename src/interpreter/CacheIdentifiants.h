#pragma once

#include "foundation/containers/TableHachage.h"
#include "foundation/strings/Sz.h"

/// What names were found to designate, as seen from the object that the code ran for. Holds a reference on
/// each object. Only its machine uses it.
template <class Objet>
class CCacheIdentifiants {
 public:
  CCacheIdentifiants() = default;
  ~CCacheIdentifiants() { Vide(); }
  CCacheIdentifiants(const CCacheIdentifiants&) = delete;
  CCacheIdentifiants& operator=(const CCacheIdentifiants&) = delete;

  /// With a new reference; null: not there.
  Objet* pclCherche(const char* pszNom, const void* pclContexte, bool bFiltre) {
    SResolution st;
    for (uint32_t nPosition = 0; m_table.bChercheCleSuivante(nPosition, pszNom, st);) {
      if (st.pclContexte != pclContexte || st.bFiltre != bFiltre) continue;
      st.pclObjet->AddRef();
      return st.pclObjet;
    }
    return nullptr;
  }

  void Ajoute(const char* pszNom, const void* pclContexte, bool bFiltre, Objet* pclObjet) {
    if (m_table.bAjoute(CXSz(pszNom), {pclObjet, pclContexte, bFiltre})) pclObjet->AddRef();
  }

  /// An object that goes may look for names again.
  void Vide() {
    for (uint32_t nPosition = 0; const auto* pEntree = m_table.pParcourt(nPosition);) {
      Objet* const pclObjet = pEntree->valeur.pclObjet;
      m_table.RetireCourante(nPosition);
      pclObjet->Release();
    }
  }

 private:
  struct SResolution {
    Objet* pclObjet;
    const void* pclContexte;
    bool bFiltre;
  };

  CXTableHachage<CXSz, SResolution, ClesTexte> m_table;
};
