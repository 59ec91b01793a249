/*
 * Builds the default operations of an element on two primitives, bGetValeur and bSetValeur, which
 * refuse until a class overrides them. Reads take the value into a local cell, or into a dynamic
 * value when it must be converted or stepped. Changes compute on such a copy and write the whole
 * back through the virtual setter, so a class with both primitives gets conversion, stepping and
 * arithmetic without more code. Lifetime is counted here too and ends in the virtual Detruit.
 */
#include "elements/Element.h"

#include "elements/CelluleLocale.h"
#include "elements/Refus.h"
#include "foundation/Partage.h"
#include "foundation/strings/Chaine.h"
#include "interpreter/VM.h"
#include "values/access/Lectures.h"
#include "values/conversion/ErreurConversion.h"
#include "values/dynamic/ValeurDynamique.h"
#include "values/operators/Operateurs.h"
#include "values/storage/Stockage.h"

// How elements without a better way read, write and change their value: as a whole, through bGetValeur and
// bSetValeur. Their parts are in ElementParties.cpp.

namespace {

/// Into the caller's variable, which a null value leaves as it is.
template <class T>
int32_t bLitConvertie(CValeurDynamique& porteur, uint16_t wCible, T& valeur) {
  // Result codes below CR_MEMOIRE count as done. The answer is then 1 even for a null value, so
  // callers must set their variable beforehand if they need a default.
  if (porteur.nConvertit(wCible) >= CR_MEMOIRE) return 0;
  if (porteur.nType() == wCible && !porteur.bNul()) {
    T lue{};
    porteur->nLitNative(&lue);
    valeur = std::move(lue);
  }
  return 1;
}

// Reads the value, steps the copy and stores it. A refusal to read (1150) or write (1149) is
// reported as nErreur, so the caller learns which step failed; other errors stay as they were set.
int32_t bFaitPas(CElement& element, int32_t (CValeurDynamiqueBase::*pfnPas)(), uint32_t nErreur, CVM* pclVM,
                 CXError* pclErreur) {
  CValeurDynamique porteur;
  if (element.bGetValeurDyn(&porteur, pclVM, pclErreur)) {
    // The arrow is called by name because ->* needs the plain pointer behind the holder.
    if ((porteur.operator->()->*pfnPas)() >= CR_MEMOIRE) return Refuse(pclErreur, nErreur);
    if (element.bSetValeurDyn(&porteur, pclVM, pclErreur)) return 1;
  }
  const bool bRefus = pclErreur && (pclErreur->m_nErreur == 1149 || pclErreur->m_nErreur == 1150);
  return bRefus ? Refuse(pclErreur, nErreur) : 0;
}

int32_t bOpere(CElement& element, OperateurArithmetique* pfnOperateur, const SValeurVM& operande, CVM* pclVM,
               CXError* pclErreur) {
  CCelluleLocale courante(pclVM), resultat(pclVM);
  CCelluleLocale copie(operande, pclVM);  // the operator may replace an object by what it stands for
  // The order matters: the element is written after the operator has succeeded, so a failed
  // operation leaves its value alone.
  return element.bGetValeur(&courante, pclVM, pclErreur) &&
         pfnOperateur(courante, copie, resultat, pclVM, pclErreur) &&
         element.bSetValeur(&resultat, pclVM, pclErreur, 0);
}

}  // namespace

CVM* pclVMDesServices(IServicesValeur* piServices) {
  // Nothing checks the cast: the interface must be that of a CVM.
  return static_cast<CVM*>(piServices);
}

void CElement::AddRef() {
  AjouteReference(m_nReferences);
}

int32_t CElement::Release() {
  // The count is kept in a local because the element may be gone after Detruit. As elements start
  // at 1, the first Release without an AddRef destroys them.
  const int32_t nReste = nRetireReference(m_nReferences);
  if (nReste == 0) Detruit(1);
  return nReste;
}

uint16_t CElement::GetDescriptionType(STypeVM* pstType) {
  pstType->Vide();
  return pstType->wCode = wGetTypeValeur();
}

void CElement::GetNomType(CXSz* pszNom, CVM* pclVM, CXError* pclErreur) {
  // The text is asked of the current value; if that can't be read, pszNom is left untouched.
  CCelluleLocale valeur(pclVM);
  if (bGetValeur(&valeur, pclVM, pclErreur)) valeur.GetTexte(*pszNom, pclVM, pclErreur);
}

uint32_t CElement::nGetTailleValeur() {
  STypeVM stType;
  GetDescriptionType(&stType);
  // Must come before Vide, which clears the description.
  const uint32_t nTaille = stType.nGetTaille();
  stType.Vide();
  return nTaille;
}

// Writable classes override this. The two variants below refuse on their own and don't fall back
// on it, so overriding this one alone leaves them refused.
int32_t CElement::bSetValeur(const SValeurVM*, CVM*, CXError* pclErreur, uint32_t) {
  return Refuse(pclErreur, 1149);
}
int32_t CElement::bSetValeurCopie(SValeurVM*, CVM*, CXError* pclErreur) {
  return Refuse(pclErreur, 1149);
}
int32_t CElement::bSetValeurReference(SValeurVM*, CVM*, CXError* pclErreur) {
  return Refuse(pclErreur, 1149);
}
int32_t CElement::bGetValeur(SValeurVM*, CVM*, CXError* pclErreur) {
  return Refuse(pclErreur, 1150);
}

int32_t CElement::bSetValeurDyn(CValeurDynamique* pclValeur, CVM* pclVM, CXError* pclErreur) {
  CCelluleLocale valeur(pclVM);
  if (valeur.bSetDepuisDynamique(pclValeur, pclErreur) && bSetValeur(&valeur, pclVM, pclErreur, 0)) return 1;
  // Adds a conversion error, from the value's type to the element's, if neither step has reported
  // anything; a more precise error is kept.
  if (pclErreur && !pclErreur->bErreur())
    SErreurConversion::InitCodes((*pclValeur)->m_wCode, wGetTypeValeur()).Signale(pclErreur);
  return 0;
}
int32_t CElement::bSetValeurDyn0(CValeurDynamique* pclValeur, STDesignationCellule*, CXError* pclErreur) {
  // The designation is ignored and the machine is null, here and in the other operations that take
  // a designation. An override of bGetValeur or bSetValeur must therefore cope with a null
  // machine.
  return bSetValeurDyn(pclValeur, nullptr, pclErreur);
}

int32_t CElement::bGetValeurDyn(CValeurDynamique* pclValeur, CVM* pclVM, CXError* pclErreur) {
  CCelluleLocale valeur(pclVM);
  return bGetValeur(&valeur, pclVM, pclErreur) && bValeurVersDynamique(valeur, *pclValeur, pclVM, pclErreur);
}
int32_t CElement::bGetValeurDyn0(CValeurDynamique* pclValeur, STDesignationCellule*, CXError* pclErreur) {
  return bGetValeurDyn(pclValeur, nullptr, pclErreur);
}

int32_t CElement::bGetReel(double* prValeur, STDesignationCellule*, CXError* pclErreur) {
  CValeurDynamique porteur;
  // A null value answers 1 and leaves *prValeur unchanged. A failed conversion answers 0 without
  // setting an error here, unlike in bGetChaineT28.
  return bGetValeurDyn(&porteur, nullptr, pclErreur) && bLitConvertie(porteur, zqRéel_8, *prValeur);
}
int32_t CElement::bGetChaine(CXChaine* pclValeur, STDesignationCellule*, CXError* pclErreur) {
  CValeurDynamique porteur;
  return bGetValeurDyn(&porteur, nullptr, pclErreur) && bLitConvertie(porteur, zqChaîne, *pclValeur);
}
int32_t CElement::bGetChaineT28(CXChaine* pclValeur, CVM* pclVM, CXError* pclErreur) {
  CValeurDynamique porteur;
  if (!bGetValeurDyn(&porteur, pclVM, pclErreur)) return 0;
  if (bLitConvertie(porteur, zqBuffer, *pclValeur)) return 1;
  SErreurConversion::InitCodes(porteur->m_wCode, zqBuffer).Signale(pclErreur);
  return 0;
}

int32_t CElement::bEstVide(int32_t* pbVide, CVM* pclVM, CXError* pclErreur) {
  CCelluleLocale valeur(pclVM);
  bool bVide = false;
  // The read gets no error object, so an element that can't be read counts as not empty, with
  // success and no error. A failure of the emptiness test itself is passed on.
  const bool bFait = !bGetValeur(&valeur, pclVM, nullptr) || bValeurEstVide(valeur, bVide, pclVM, pclErreur);
  *pbVide = bVide;
  return bFait;
}

int32_t CElement::bIncremente(CVM* pclVM, CXError* pclErreur) {
  // The error number tells the two directions apart: 1014 up, 1013 down.
  return bFaitPas(*this, &CValeurDynamiqueBase::bIncremente, 1014, pclVM, pclErreur);
}
int32_t CElement::bDecremente(CVM* pclVM, CXError* pclErreur) {
  return bFaitPas(*this, &CValeurDynamiqueBase::bDecremente, 1013, pclVM, pclErreur);
}
int32_t CElement::bAjoute(const SValeurVM* pclOperande, CVM* pclVM, CXError* pclErreur) {
  return bOpere(*this, bOpAddition, *pclOperande, pclVM, pclErreur);
}
int32_t CElement::bSoustrait(const SValeurVM* pclOperande, CVM* pclVM, CXError* pclErreur) {
  return bOpere(*this, bOpSoustraction, *pclOperande, pclVM, pclErreur);
}

// Raw bytes have no fallback through the value; a class that holds bytes overrides these four.
int32_t CElement::bSetOctets(const void*, uint32_t, CXError* pclErreur) {
  return Refuse(pclErreur, 2603);
}
int32_t CElement::bGetOctets(const void**, uint32_t*, CXError* pclErreur) {
  return Refuse(pclErreur, 2603);
}
int32_t CElement::bSetOctetsBis(const void*, uint32_t, CXError* pclErreur) {
  return Refuse(pclErreur, 2604);
}
int32_t CElement::bGetOctetsBis(const void**, uint32_t*, CXError* pclErreur) {
  return Refuse(pclErreur, 2604);
}
