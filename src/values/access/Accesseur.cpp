/*
 * Moves one value between an engine cell and memory laid out by the caller. The base accessor
 * hands native layouts straight to the shared setter and the conversion engine, while the C
 * variant first deals with layouts that differ, such as one-byte booleans, fixed text buffers and
 * counted bytes, and passes the rest on. Both work on the cell given at construction, and writing
 * replaces its content without releasing it, so a caller that still owns something there must
 * release it first.
 */
#include "values/access/Accesseur.h"

#include "foundation/strings/Chaine.h"
#include "interpreter/VM.h"
#include "values/ActionsTypes.h"
#include "values/access/Lectures.h"
#include "values/access/Setteurs.h"
#include "values/conversion/Conversion.h"
#include "values/conversion/ConversionObjet.h"
#include "values/conversion/ErreurConversion.h"
#include "values/numbers/AllocateurNumerique.h"

namespace {

/// A C text as the options describe it. The size is that of its buffer in bytes.
bool bSetTexteC(SValeurVM& cellule, const void* pTexte, uint32_t nOptions, uint32_t nTaille) {
  const bool bUnicode = nOptions & OT_UNICODE;
  const uint32_t nUnite = bUnicode ? 2 : 1;
  // With 2-byte units, 22 bytes leave room for 10 characters. A size below one unit gives 0,
  // because the subtraction would otherwise wrap round to a huge unsigned number.
  const uint32_t nPlace = nTaille < nUnite ? 0 : nTaille / nUnite - 1;  // characters before the closing NUL
  // The cell becomes a typed empty string before Chaine() is used on it, so old payload bits are
  // not taken for a string. A null text stops here and counts as success.
  cellule.Set<void*>(bUnicode ? zqChaîneUnicode : zqChaîne, nullptr);
  if (!pTexte) return true;

  const auto* const pOctets = static_cast<const uint8_t*>(pTexte);
  // Puts 2-byte characters together from single bytes, low byte first, so the buffer need not be
  // aligned.
  const auto Caractere = [&](uint32_t n) -> uint32_t {
    return bUnicode ? pOctets[2 * n] | pOctets[2 * n + 1] << 8 : pOctets[n];
  };
  uint32_t nLongueur = nPlace;
  if (!(nOptions & OT_TAILLE_FIXE)) {
    for (nLongueur = 0; Caractere(nLongueur);) ++nLongueur;
  }
  // Trimming comes before the filling below. With both options "ab  " becomes "ab" and is then
  // filled up to nPlace; the other order would strip the filling again.
  if (nOptions & OT_SANS_ESPACES) {
    while (nLongueur && Caractere(nLongueur - 1) == ' ') --nLongueur;
  }
  CXChaine& chaine = cellule.Chaine();
  if (chaine.nSetBuffer(pTexte, nLongueur * nUnite) != CR_OK) return false;
  chaine.SetTypeChaine(cellule.stType.wCode);
  if (!(nOptions & OT_COMPLETE)) return true;
  return (bUnicode ? chaine.nCompleteUnicode(nPlace, u' ') : chaine.nComplete(nPlace, ' ')) == CR_OK;
}

}  // namespace

int32_t CAccesseurValeur::bSetNatif(const void* pDonnees, uint16_t wCode, uint32_t, uint32_t,
                                    CXError* pclErreur) {
  // The :: is needed, since the bare name would find this member and not the shared setter.
  return ::bSetNatif(*m_pclValeur, wCode, pDonnees, nullptr, pclErreur);
}

int32_t CAccesseurValeur::bGetNatif(void* pDestination, uint16_t wCode, uint32_t, uint32_t,
                                    CXError* pclErreur) {
  // The source code goes in without its null bit. Results below CR_MEMOIRE count as converted; the
  // others are reported with the requested type.
  const int32_t nResultat = nConversionDepassementEx(m_pclValeur->tabContenu, m_pclValeur->stType.wCodeNu(),
                                                     pDestination, wCode, 0);
  if (nResultat < CR_MEMOIRE) return 1;
  SErreurConversion::InitValeurCode(*m_pclValeur, wCode).Signale(pclErreur);
  return 0;
}

void CAccesseurValeur::GetValeur(SValeurVM** ppclValeur, uint16_t* pwCode) {
  *ppclValeur = m_pclValeur;
  *pwCode = m_pclValeur->stType.wCodeNu();
}

int32_t CAccesseurValeur::bGetDynamique(CValeurDynamique* pclPorteur, CXError* pclErreur) {
  return bValeurVersDynamique(*m_pclValeur, *pclPorteur, m_pclVM, pclErreur);
}

void CAccesseurValeur::SetEntier(int32_t nValeur) {
  m_pclValeur->SetEntier(nValeur);
}

void CAccesseurValeur::SetChaineSz(const char* pszTexte) {
  SetValeurPsz(*m_pclValeur, pszTexte);
}

void CAccesseurValeur::SetBooleen(int32_t bValeur) {
  m_pclValeur->SetScalaire(zqBooléen, bValeur);  // as it is
}

int32_t CAccesseurValeur::bSetDynamique(const CValeurDynamique* pclPorteur, CXError* pclErreur) {
  return m_pclValeur->bSetDepuisDynamique(pclPorteur, pclErreur);
}

// The setter expects the address of the data, here that of the pointer, hence &piObjet.
void CAccesseurValeur::SetObjet(void* piObjet) {
  ::bSetNatif(*m_pclValeur, zqTypeAvancé, &piObjet);
}

int32_t CAccesseurValeurTypeC::bSetNatif(const void* pDonnees, uint16_t wCode, uint32_t nOptions,
                                         uint32_t nTaille, CXError* pclErreur) {
  SValeurVM& valeur = *m_pclValeur;
  switch (wCode) {
    case zqBooléen:
      valeur.SetBooleen(*static_cast<const uint8_t*>(pDonnees) != 0);
      return 1;
    // nTaille packs two numbers: 0x0A02 is handed on as 10 and 2. If allocation fails, the cell
    // keeps the type with a null pointer and the answer is 0.
    case zqNumérique: {
      CNumerique* const pclNumerique = gclAllocateurNumerique.pclAlloue();
      valeur.Set(zqNumérique, pclNumerique);
      if (pclNumerique) pclNumerique->nImporte(pDonnees, static_cast<uint8_t>(nTaille >> 8), nTaille & 0xFF);
      return pclNumerique != nullptr;
    }
    case zqChaîneUnicode:
    case zqChaîne:
      if (pDonnees) break;
      valeur.Set<void*>(wCode, nullptr);
      return 1;
    case zqTexteAnsi:
    case zqTexteUnicode:
      return bSetTexteC(valeur, pDonnees, nOptions, nTaille);
    // The data starts with a two-byte count, copied with memcpy because it may be unaligned; the
    // bytes follow from offset 2.
    case zqBuffer: {
      uint16_t nOctets;
      memcpy(&nOctets, pDonnees, sizeof nOctets);
      valeur.Set<void*>(zqBuffer, nullptr);
      return valeur.Chaine().nSetOctets(static_cast<const uint8_t*>(pDonnees) + 2, nOctets) == CR_OK;
    }
    // Cells do not hold zqBloc, so the data is stored under the buffer code by the shared setter.
    case zqBloc:
      wCode = zqBuffer;
      break;
    default:
      break;
  }
  return ::bSetNatif(valeur, wCode, pDonnees, nullptr, pclErreur);
}

int32_t CAccesseurValeurTypeC::bGetNatif(void* pDestination, uint16_t wCode, uint32_t nOptions,
                                         uint32_t nTaille, CXError* pclErreur) {
  // An object is read through its value, which goes into this temporary cell so that the
  // accessor's own cell keeps the object. Without a machine this step is skipped and the cell is
  // converted as it stands.
  SValeurVM valeurObjet;
  SValeurVM* pclSource = m_pclValeur;
  if (void* const pObjet = m_pclVM ? m_pclValeur->pclGetObjet() : nullptr) {
    const auto pfnLitValeur = ActionsType(zqTypeAvancé).pfnLitValeur;
    if (!pfnLitValeur || !pfnLitValeur(pObjet, valeurObjet, m_pclVM, pclErreur)) return 0;
    pclSource = &valeurObjet;
  }
  const int32_t nResultat = nSignaleResultatConversion(
      nConversionTypeC(pclSource->tabContenu, pclSource->stType.wCodeNu(), pDestination, wCode, nOptions,
                       nTaille, bAuditAnomalieActif(m_pclVM)),
      pclSource->stType, {wCode}, pclSource->tabContenu, m_pclVM, pclErreur);
  // Released only now, because both the conversion and its error report read the payload through
  // pclSource.
  valeurObjet.Libere(m_pclVM);
  return nResultat < CR_MEMOIRE;
}
