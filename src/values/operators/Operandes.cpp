#include "values/operators/Operandes.h"

int32_t COperande::nChangeType(uint16_t wCible, uint32_t* pnMarques, MarqueOperation eMarque) {
  memset(m_tabConverti, 0, sizeof m_tabConverti);
  const int32_t nResultat = nConversionDepassementEx(m_pDonnees, m_wCode, m_tabConverti, wCible, m_bCede);
  if (nResultat != CR_OK && pnMarques) *pnMarques |= eMarque;
  m_pDonnees = m_tabConverti;
  m_wCode = wCible;
  m_bCede = true;
  return nResultat;
}
