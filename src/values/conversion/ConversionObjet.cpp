/*
 * Runs the conversion table for the machine's values, unpacks objects before it and turns result
 * codes into warnings or errors. nConversionAvecObjet handles .NET objects asked for as integers,
 * calls itself with the value read from a zqTypeAvancé, and sends the rest to the table.
 * bConvertitCopie adds type and ownership to the converted data, and pConvertitValeur puts the new
 * cell in the place of the old one. Results from CR_MEMOIRE on count as failures.
 */
#include "values/conversion/ConversionObjet.h"

#include "foundation/errors/Error.h"
#include "foundation/errors/texts/FicheTextes.h"
#include "interpreter/Diagnostics.h"
#include "interpreter/VM.h"
#include "values/ActionsTypes.h"
#include "values/conversion/Conversion.h"
#include "values/conversion/ErreurConversion.h"
#include "values/conversion/Objets.h"
#include "values/operators/Objets.h"

namespace {

// The memo keeps the address of its source as a number. The cell has to hold a memo, as its
// pointer is followed without a look at null.
ISourceMemo* pSourceMemo(const void* pValeur) {
  CXFicheTextes* pclMemo;
  memcpy(&pclMemo, pValeur, sizeof pclMemo);
  return reinterpret_cast<ISourceMemo*>(pclMemo->m_nValeur3);
}

}  // namespace

int32_t nConversionAvecObjet(void* pSource, const STypeVM& stSource, void* pCible, const STypeVM& stCible,
                             uint32_t nOptions, CVM* pclVM, CXError* pclErreur) {
  const auto wCible = static_cast<uint8_t>(stCible.wCode);
  void* pObjet;
  // A whole pointer is read whatever the type is, so the source cell must be at least that wide.
  memcpy(&pObjet, pSource, sizeof pObjet);
  if (stSource.wCodeNu() == zqObjetDotNet && stCible.wCodeNu() == zqEntier_4) {
    int32_t nEntier = 0;
    if (!bInitDotNet(pclErreur)) return CR_TYPES_REFUSES;
    const int32_t nResultat = gstObjetsDotNet.pfnVersEntier(pObjet, nEntier, pclVM, pclErreur);
    memcpy(pCible, &nEntier, sizeof nEntier);
    return nResultat;
  }
  if (stSource.wCodeNu() == zqTypeAvancé && pObjet && pclVM) {
    SValeurVM valeur;
    const auto pfnLitValeur = ActionsType(zqTypeAvancé).pfnLitValeur;
    if (!pfnLitValeur || !pfnLitValeur(pObjet, valeur, pclVM, pclErreur)) return CR_OPERATION_REFUSEE;
    const int32_t nResultat =
        nConversionAvecObjet(valeur.tabContenu, valeur.stType, pCible, stCible, nOptions, pclVM, pclErreur);
    // The inner value is released before its result is judged. A refusal is reported again with
    // the outer types; an inner shortage of memory arrives as a refusal too, because
    // nSignaleResultatConversion turns it into one.
    valeur.Libere(pclVM);
    if (nResultat != CR_TYPES_REFUSES) return nResultat;  // reported, with the value that was at fault
    return nSignaleResultatConversion(nResultat, stSource, stCible, pSource, pclVM, pclErreur);
  }
  const int32_t nResultat =
      nConversionDepassementEx(pSource, static_cast<uint8_t>(stSource.wCode), pCible, wCible, nOptions);
  // ParValeur and RefuseNumerique leave a number in the cell even when they fail. It is released
  // here, and the cell is cleared because FinConversion leaves the pointer in it.
  if (nResultat >= CR_MEMOIRE && wCible == zqNumérique) {
    FinConversion(pCible, wCible);
    memset(pCible, 0, sizeof pObjet);
  }
  return nSignaleResultatConversion(nResultat, stSource, stCible, pSource, pclVM, pclErreur);
}

bool bAuditAnomalieActif(CVM* pclVM) {
  return pclVM && gpiDiagnostics && pclVM->bEnregistreNiveau1();
}

int32_t nSignaleResultatConversion(int32_t nResultat, const STypeVM& stSource, const STypeVM& stCible,
                                   const void* pSource, CVM* pclVM, CXError* pclErreur) {
  // Indexed by the result less one: result 3 gives 1173.
  constexpr uint32_t tabAvertissements[] = {1026, 1172, 1173, 1174};  // results 1 to 4
  switch (nResultat) {
    case CR_OK:
      return CR_OK;
    case CR_DEPASSEMENT:
    case CR_TEXTE_COUPE:
    case CR_PAS_UNE_DATE:
    case CR_PAS_UNE_HEURE:
      if (bAuditAnomalieActif(pclVM)) {
        CXError avertissement(tabAvertissements[nResultat - 1]);
        pclVM->SignaleErreurModule(&avertissement);
      }
      return nResultat;
    case CR_DATE_INVALIDE:
      if (pclErreur) pclErreur->SetErreur(1104);
      return nResultat;
    case CR_CENTIEMES_NEGATIFS:
      if (pclErreur) pclErreur->SetErreur(1103);
      return nResultat;
    case CR_MEMO_ILLISIBLE:
      if (pclErreur && pSource) pclErreur->Copie(*pSourceMemo(pSource)->pclDerniereErreur());
      return nResultat;
    // The remaining failures, CR_MEMOIRE among them, reach callers as one code.
    default: {
      SErreurConversion erreur = SErreurConversion::InitTypes(stSource, stCible);
      erreur.pSource = pSource;
      erreur.Signale(pclErreur);
      return CR_TYPES_REFUSES;
    }
  }
}

bool bConvertitCopie(SValeurVM& source, SValeurVM& cible, uint16_t wCible, CVM* pclVM, CXError* pclErreur) {
  if (source.stType.wCodeNu() == wCible) {
    SValeurVM::Copie(source, cible);
    return true;
  }
  // Cleared first, as ParValeur may start from what the target holds.
  cible = {};
  if (nConversionAvecObjet(source.tabContenu, source.stType, cible.tabContenu, {wCible}, 1, pclVM,
                           pclErreur) >= CR_MEMOIRE) {
    cible = {};
    return false;
  }
  // The null flag isn't part of the converted data, so it is carried over from the source's type.
  cible.stType.wCode = wCible | (source.stType.wCode & kTypeNull);
  const bool bTexteC = wCible == zqTexteAnsi || wCible == zqTexteUnicode;  // a new one, unlike in other cells
  cible.nLiberation = bTexteC || ProprietesType(wCible).bLiberation;
  return true;
}

SValeurVM* pConvertitValeur(SValeurVM& valeur, uint16_t wCible, CVM* pclVM, CXError* pclErreur) {
  if (valeur.stType.wCodeNu() == wCible) return &valeur;
  // The result goes to a second cell, so a failed conversion can't leave the value half changed.
  SValeurVM convertie;
  if (!bConvertitCopie(valeur, convertie, wCible, pclVM, pclErreur)) return nullptr;
  SValeurVM::Remplace(valeur, convertie, pclVM);
  return &valeur;
}
