#pragma once

#include <cstdint>
#include <vector>

#include "foundation/strings/Sz.h"

class CContexteVM;
struct STBlocCode;

/// The last ten procedures that were found by name, so that calls by name in a loop search only once.
struct STCacheRecent {
  struct Trouvee {
    STBlocCode* pstBloc = nullptr;
    CContexteVM* pclContexte = nullptr;
  };

  /// Names match in any case. The selector says which context was searched.
  bool bChercheCacheRecent(const char* pszNom, const char* pszPrefixe, uint32_t nSelecteur, Trouvee& trouvee);
  void AjouteCacheRecent(const char* pszNom, const char* pszPrefixe, uint32_t nSelecteur,
                         const Trouvee& trouvee);
  /// Code may have gone: every cache of the process forgets what it holds before its next use.
  static void PerimeTous();

 private:
  struct Entree {
    CXSz szNom, szPrefixe;
    uint32_t nSelecteur;
    Trouvee trouvee;
  };
  void Actualise();

  std::vector<Entree> m_tabEntrees;  // the latest use first
  uint32_t m_nEpoque = 0;
};
