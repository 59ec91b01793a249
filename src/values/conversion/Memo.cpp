/*
 * Finds the content of a binary memo by trying its text, then the outside source that its record
 * may point to, then the content held in the record. The first that answers decides, and a text
 * refuses a buffer at once.
 */
#include "values/conversion/Memo.h"

#include "foundation/errors/texts/FicheTextes.h"
#include "values/conversion/Objets.h"
#include "values/dynamic/ValeurDynamique.h"

namespace {

/// The content that is elsewhere. False when there is none, or something else than bytes.
bool bLitSource(const CXFicheTextes& memo, bool bBuffer, CXChaine& contenu, int32_t& nResultat) {
  // The record carries the address of the source as a number, 0 for none.
  auto* const piSource = reinterpret_cast<ISourceMemo*>(memo.m_nValeur3);
  if (!piSource) return false;
  CValeurDynamique lu;
  if (!piSource->bLitMemo(memo.m_szTexte2.psz(), memo.m_szTexte3.psz(), memo.m_tabPaire[0],
                          memo.m_tabPaire[1], &lu)) {
    // True means settled, here by a failure. After false, nResultat is not set and the caller must
    // go on to the held content.
    nResultat = CR_MEMO_ILLISIBLE;
    return true;
  }
  if (lu.nType() != zqBuffer && lu.nType() != zqBloc) return false;
  if (bBuffer && lu.nType() == zqBuffer) {
    nResultat = lu.bNul() ? CR_VALEUR_MARQUEE : lu->nLitNative(&contenu);
    return true;
  }
  const void* pOctets;
  uint32_t nOctets;
  lu->nGetAdresseC(pOctets);
  lu->nGetTailleC(nOctets);
  nResultat = bBuffer ? contenu.nSetOctets(pOctets, nOctets) : contenu.nSetBuffer(pOctets, nOctets);
  return true;
}

}  // namespace

int32_t nContenuMemo(CXFicheTextes* pclMemo, bool bBuffer, CXChaine& contenu) {
  const int32_t nSansContenu = bBuffer ? CR_TYPES_REFUSES : CR_OK;
  if (!pclMemo) return nSansContenu;
  if (const char* const pszTexte = pclMemo->m_szTexte1.pszNul()) {
    return bBuffer ? CR_TYPES_REFUSES : contenu.nAffecteSz(pszTexte);
  }
  int32_t nResultat;
  if (bLitSource(*pclMemo, bBuffer, contenu, nResultat)) return nResultat;
  const CXChaine& tenu = *pclMemo->pGetContenu();
  if (!(pclMemo->m_nEtat & 1)) return nSansContenu;
  if (!bBuffer) return contenu.nSetBuffer(tenu.pBloc(), tenu.nLongueur());
  contenu = tenu;
  return CR_OK;
}
