#include "values/operators/Operandes.h"

int32_t COperande::nConvertit(uint16_t wCible, uint32_t nOptions, uint32_t* pnMarques,
                              MarqueOperation eMarque) {
  if (m_wCode == wCible) return CR_OK;
  memset(m_tabConverti, 0, sizeof m_tabConverti);
  const int32_t nResultat = nConversionDepassementEx(m_pDonnees, m_wCode, m_tabConverti, wCible, nOptions);
  if (nResultat != CR_OK && pnMarques) *pnMarques |= eMarque;
  m_pDonnees = m_tabConverti;
  m_wCode = wCible;
  return nResultat;
}
