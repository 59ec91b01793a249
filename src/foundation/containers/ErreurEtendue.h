#pragma once

#include <cstdint>

#include "foundation/errors/Error.h"

/// An error that holds handles of external objects.
class CXErreurEtendue : public CXError {
 public:
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }

  CXErreurEtendue(uint32_t nObjet, uint32_t nValeur) : m_nObjet(nObjet), m_nValeur(nValeur) {}

  uint32_t m_nObjet;
  uint32_t m_nSecondObjet = 0;
  uint32_t m_nValeur;
};

/// Destroys the errors of an array of pointers; first releases the handles that are set, when told how.
inline void VideErreursEtendues(CXTableau& tabErreurs, void (*pfnLibereObjet)(uint32_t nObjet) = nullptr) {
  for (int32_t i = 0; i < tabErreurs.nNombre(); ++i) {
    CXErreurEtendue* pclErreur = tabErreurs.Element<CXErreurEtendue*>(i);
    for (uint32_t nObjet : {pclErreur->m_nObjet, pclErreur->m_nSecondObjet}) {
      if (pfnLibereObjet && nObjet) pfnLibereObjet(nObjet);
    }
    pclErreur->Detruit(1);
  }
  tabErreurs.Vide();
}
