#pragma once

#include <algorithm>

#include "kovalin/conversion.h"
#include "kovalin/operators.h"
#include "values/conversion/Donnees.h"
#include "values/operators/Matrices.h"

/// An operand as a computation takes it: the caller's data, or a copy in another type that goes with it.
class COperande {
 public:
  /// A string that the caller gives up may be used up.
  COperande(const void* pDonnees, uint16_t wCode, bool bCede = false)
      : m_pDonnees(const_cast<void*>(pDonnees)), m_wCode(wCode), m_bCede(bCede) {}
  COperande(const COperande&) = delete;
  COperande& operator=(const COperande&) = delete;
  ~COperande() {
    const bool bContenu = m_wCode >= zqNumérique;  // the numbers before it own nothing
    if (bContenu && m_pDonnees == m_tabConverti) FinConversion(m_tabConverti, m_wCode);
  }

  uint16_t wCode() const { return m_wCode; }
  bool bCede() const { return m_bCede; }
  /// Answers a CodeResultat, and marks whatever is not CR_OK.
  int32_t nConvertit(uint16_t wCible, uint32_t* pnMarques, MarqueOperation eMarque) {
    return m_wCode == wCible ? CR_OK : nChangeType(wCible, pnMarques, eMarque);
  }

  template <uint16_t wType>
  decltype(auto) Lit() const {
    return LitSource<wType>(m_pDonnees);
  }
  template <class T>
  T* pObjet() const {
    return LitDonnee<T*>(m_pDonnees);
  }
  std::string_view Vue() const { return VueChaine(m_pDonnees); }
  CXChaine& Chaine() const { return CXChaine::Dans(m_pDonnees); }

 private:
  int32_t nChangeType(uint16_t wCible, uint32_t* pnMarques, MarqueOperation eMarque);

  void* m_pDonnees;
  uint16_t m_wCode;
  bool m_bCede;
  alignas(4) uint8_t m_tabConverti[12];
};

/// Runs an operator: the types are looked up, the operands converted, and the computation gets their pair of
/// types. An error of one step is the answer, else the highest warning.
template <class Calcul>
[[gnu::always_inline]] inline int32_t nOpere(const SMatrice& matrice, COperande& gauche, COperande& droite,
                                             uint32_t* pnMarques, Calcul calcul) {
  const SOperation stOperation = matrice.Operation(gauche.wCode(), droite.wCode());
  if (!stOperation) return CR_INCOMPARABLES;
  const int32_t nGauche = gauche.nConvertit(stOperation.nGauche, pnMarques, MO_GAUCHE);
  if (nGauche >= CR_MEMOIRE) return nGauche;
  const int32_t nDroite = droite.nConvertit(stOperation.nDroite, pnMarques, MO_DROITE);
  if (nDroite >= CR_MEMOIRE) return nDroite;
  return std::max({nGauche, nDroite, calcul(stOperation.wPaire())});
}
