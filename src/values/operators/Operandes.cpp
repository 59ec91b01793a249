/*
 * Replaces an operand's data by a converted copy in its own buffer, which its destructor then
 * frees where the type owns something.
 */
#include "values/operators/Operandes.h"

int32_t COperande::nChangeType(uint16_t wCible, uint32_t* pnMarques, MarqueOperation eMarque) {
  int32_t nResultat = CR_OK;
  if (m_wCode == zqEntier_4 && wCible == zqEntier_8) {  // the most frequent case
    EcritDonnee(m_tabConverti, int64_t{LitDonnee<int32_t>(m_pDonnees)});
  } else {
    // A second conversion would wipe its own source here; nOpere converts each operand at most
    // once.
    memset(m_tabConverti, 0, sizeof m_tabConverti);
    nResultat = nConversionDepassementEx(m_pDonnees, m_wCode, m_tabConverti, wCible, m_bCede);
  }
  if (nResultat != CR_OK && pnMarques) *pnMarques |= eMarque;
  m_pDonnees = m_tabConverti;
  m_wCode = wCible;
  m_bCede = true;
  return nResultat;
}
