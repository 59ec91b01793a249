#pragma once

#include <cstdint>
#include <mutex>

#include "values/numbers/Numerique.h"

/// The pool of the process for the numerics of values, in chunks of 128. Component modules call its virtual
/// operations; the host gives them its address.
class CAllocateurNumerique {
 public:
  constexpr CAllocateurNumerique() = default;
  CAllocateurNumerique(const CAllocateurNumerique&) = delete;
  CAllocateurNumerique& operator=(const CAllocateurNumerique&) = delete;

  /// A copy of the model; without one, 0 with precision 38 and scale 0. Null when memory is short.
  virtual CNumerique* pclAlloue(const CNumerique* pclModele = nullptr);  // 0
  virtual void Libere(CNumerique* pclNumerique);                         // 1: null is ignored
  virtual int32_t nGetVersion() { return 1; }                            // 2

 private:
  struct Tranche;
  struct Place {
    alignas(CNumerique) uint8_t tabNumerique[sizeof(CNumerique)] = {};
    union {
      Tranche* pTranche = nullptr;  // while the numeric lives; null: it has a block of its own
      Place* pSuivante;             // while the place is free
    };
  };
  struct Tranche {
    static constexpr uint32_t kPlaces = 128;

    Place tabPlaces[kPlaces];
    Place* pLibre = nullptr;
    uint32_t nEntamees = 0;  // places behind these were never used and are in no list
    uint32_t nPrises = 0;
    Tranche* pPrecedente = nullptr;
    Tranche* pSuivante = nullptr;
  };

  Place* pPrendPlace();
  void Ouvre(Tranche* pTranche);
  void Ferme(Tranche* pTranche);

  std::mutex m_verrou;
  Tranche m_stPremiere;                  // never freed
  Tranche* m_pOuvertes = &m_stPremiere;  // the chunks with a free place
};
extern CAllocateurNumerique gclAllocateurNumerique;
