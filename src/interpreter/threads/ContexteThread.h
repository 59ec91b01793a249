#pragma once

#include <cstddef>
#include <cstdint>
#include <new>

/// Which objects have free lists of their own in each thread.
enum PoolObjets : uint32_t {
  POOL_CONTEXTE_EXECUTION,
  POOL_VARIABLE_NATIVE,
  POOL_VARIABLE,
  POOL_VARIABLE_COMPOSANTE,
  POOL_CELLULE_TABLEAU,
  POOL_CELLULE_ASSOCIATIF,
  POOL_CELLULE_LISTE,
  POOL_CELLULE_PILE_FILE,
  POOL_PROPRIETE_INSTANCE,
  POOL_SOUS_CHAINE,
  POOL_BITS,
  POOL_RUBRIQUE,
  POOL_RUBRIQUE_1,
  POOL_RUBRIQUE_2,
  POOL_PROPRIETE_QD,
  POOL_ELEMENT_QD,
  POOL_MEMBRE_NOMME,
  POOL_SERIE_GRAPHE,
  POOL_ELEMENT_VALEUR,
  POOL_ELEMENT_ASSOCIATIF,
  POOL_PARAMETRE,
  POOL_MEMBRE_INDEXE,
  POOL_RUBRIQUE_3,
  POOL_VARIABLE_COMPOSANTE_CONTENEUR,
  POOL_MEMBRE_INDEXE_17,
  POOL_MEMBRE_INDEXE_29,
  POOL_MEMBRE_DOUBLE,
  POOL_PROPRIETE_GENRE_3,
  POOL_PROPRIETE_CHAMP,
  POOL_PROPRIETE_CHAMP_EX,
  POOL_ONGLET,
  POOL_PROPRIETE_PAGE,
  POOL_PROPRIETE_PAGE_EX,
  kNombrePools
};

/// The free blocks of one thread, a list for each pooled class. Only its thread uses it; while the process
/// runs one engine thread, all use the first one made.
struct stContexteThread {
  struct ListeLibre {
    void* pPremier = nullptr;  // a free block begins with the next one
    int32_t nNombre = 0;
    int32_t nLimite = 10;
  };
  ListeLibre tabListes[kNombrePools];
};
static_assert(sizeof(stContexteThread) == 33 * 12);

/// At library start: the slot of the blocks, or -1.
int32_t bInitContextesThread();
/// The calling thread's block, made when it has none; null when memory is short.
stContexteThread* pstInitContexteThread();
/// When a thread ends.
void LibereContexteThread();
/// At library end. False: other threads of the engine still run, so what they use stays.
bool bTermContextesThread();

/// Memory for an object of a pooled class. All objects of a pool ask for the same size. Null when memory is
/// short.
void* pAlloueBlocPool(uint32_t nPool, size_t nOctets) noexcept;
void LibereBlocPool(uint32_t nPool, void* pBloc) noexcept;
/// Frees the calling thread's spare blocks.
void VidePools();

/// Base of the classes whose objects come from a pool: `new (std::nothrow)` takes a block, null when memory
/// is short. A class whose base has a pool too names its own operators with `using`.
template <uint32_t nPool>
class CDansPool {
 public:
  static void* operator new(size_t nOctets, const std::nothrow_t&) noexcept {
    return pAlloueBlocPool(nPool, nOctets);
  }
  static void* operator new(size_t, void* pPlace) noexcept { return pPlace; }
  static void operator delete(void* pBloc) noexcept { LibereBlocPool(nPool, pBloc); }
};
