#pragma once

#include <cstdint>
#include <mutex>

#include "foundation/ObjetPartage.h"
#include "foundation/containers/TableHachage.h"
#include "foundation/strings/Sz.h"

/// Options of the searches.
enum OptionRegistre : uint32_t {
  OR_SANS_CHEMIN = 2,  // also records made without a path
  OR_ACTIFS = 4,
  OR_SAUF_REQUETES = 32,
};

/// What the registry of elements knows of a record.
class CElementRegistre : public CObjetPartage {
 public:
  bool bConvient(uint32_t nOptions) const;

  CXSz m_szNom;
  CXSz m_szChemin;
  uint32_t m_nGenre = 0;
  uint32_t m_bSansChemin = 0;  // made without a path
  uint32_t m_bActif = 1;

 protected:
  CElementRegistre() = default;
  ~CElementRegistre() = default;
};

/// Records by name and by path, case and accents apart, for every thread. It holds one reference for each
/// entry. Records are released after the lock has been left: that can run program code.
class CXTableProtegee {
 public:
  CXTableProtegee() = default;
  ~CXTableProtegee() { Vide(); }

  // Without a new reference.
  CElementRegistre* pclCherche(const char* pszNom, uint32_t nOptions);
  CElementRegistre* pclChercheChemin(const char* pszChemin, uint32_t nOptions);

  void Ajoute(CElementRegistre* pclElement);
  CElementRegistre* pclRetire(const char* pszNom);               // with the reference that its name held
  void ChangeChemin(const char* pszNom, const char* pszChemin);  // of a record that is found by its path
  void ChangeChemin(CElementRegistre& element, const char* pszChemin);
  void Renomme(const char* pszNom, const char* pszNouveauNom, const char* pszNouveauChemin);
  void Vide();
  void Echange(CXTableProtegee& autre);  // which no other thread uses

  /// Shows every record to the action, which may change paths, under the lock.
  template <class Action>
  void Parcourt(Action action) {
    const std::lock_guard verrou(m_verrou);
    for (uint32_t nPosition = 0; const auto* pEntree = m_parNom.pParcourt(nPosition);)
      action(*pEntree->valeur);
  }

 private:
  using Table = CXTableHachage<CXSz, CElementRegistre*, ClesTexte>;

  CElementRegistre* pclChercheDans(Table& table, const char* pszCle, uint32_t nOptions);
  void AjouteDans(Table& table, const CXSz& szCle, CElementRegistre* pclElement);

  std::recursive_mutex m_verrou;
  Table m_parNom;
  Table m_parChemin;
};
