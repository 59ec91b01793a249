// What variables hold: objects, bytes, nothing.

#include "elements/CelluleLocale.h"
#include "elements/Refus.h"
#include "elements/Variable.h"
#include "elements/variables/ChaineStockee.h"
#include "foundation/errors/texts/NomsTypes.h"
#include "interpreter/VM.h"
#include "values/ActionsTypes.h"
#include "values/access/Affichage.h"
#include "values/access/Setteurs.h"
#include "values/storage/Stockage.h"

namespace {

bool bInstance(const STypeVM& stType) {
  return (stType.wCode & 0xFF) == zqInstance;
}

/// The class of the object in a cell; empty for a value that is none.
const char* pszClasse(const SValeurVM& valeur) {
  const SActionsType& stActions = ActionsType(valeur.stType.wCode);
  void* const pObjet = valeur.pContenu();
  // The handle is checked before anything reads through it; a failed check gives the empty name,
  // as a null handle does.
  if (!pObjet || (stActions.pfnVerifie && !stActions.pfnVerifie(pObjet, nullptr))) return "";
  const char* pszNom = nullptr;
  if (valeur.stType.wCodeNu() == zqTypeAvancé && gstConnaissanceTypes.pfnNomObjet) {
    pszNom = gstConnaissanceTypes.pfnNomObjet(valeur.stType, valeur.tabContenu, 0);
  } else if (bInstance(valeur.stType) && gstConnaissanceTypes.pfnNom && stActions.pfnPlaceDescription) {
    // The action gives the place of the object's class pointer. The class then travels as the
    // description number of an instance type, which is the form pfnNom takes.
    CDescriptionType** const ppclClasse = stActions.pfnPlaceDescription(pObjet);
    const auto nClasse = ppclClasse ? reinterpret_cast<uintptr_t>(*ppclClasse) : 0;
    if (nClasse) pszNom = gstConnaissanceTypes.pfnNom({zqInstance, static_cast<uint32_t>(nClasse)});
  }
  return pszNom ? pszNom : "";
}

// Only strings and buffers with storage take raw bytes. A declared size in nDescription means that
// the bytes lie in the storage itself; 0 means that the storage holds a handle.
int32_t bSetOctets(const CVariable& variable, const void* pOctets, uint32_t nOctets, uint32_t nErreur,
                   CXError* pclErreur) {
  const uint16_t wCode = variable.m_stType.wCodeNu();
  if ((wCode != zqChaîne && wCode != zqBuffer) || !variable.m_pStockage) return Refuse(pclErreur, nErreur);
  if (const uint32_t nDeclares = variable.m_stType.nDescription) {
    // Surplus bytes are cut: 12 bytes into a string declared with 10 copy 10 and put the zero at
    // index 10, so a string's storage needs one byte more than declared. A buffer given fewer
    // bytes keeps its old ones behind them.
    const uint32_t nCopies = std::min(nOctets, nDeclares);
    // The source may overlap the storage, since bGetOctets hands out pointers into it.
    memmove(variable.m_pStockage, pOctets, nCopies);
    if (wCode == zqChaîne) static_cast<char*>(variable.m_pStockage)[nCopies] = 0;
    return 1;
  }
  return ChangeChaine(variable.m_pStockage, [&](CXChaine& chaine) {
           return wCode == zqBuffer ? chaine.nSetOctets(pOctets, nOctets)
                                    : chaine.nSetBuffer(pOctets, nOctets);
         }) == CR_OK;
}

// Answers a pointer into the variable, not a copy, so it must not be kept across a change of the
// variable. A declared size is answered in full, even when the text in it is shorter.
int32_t bGetOctets(const CVariable& variable, const void** ppOctets, uint32_t* pnOctets, uint32_t nErreur,
                   CXError* pclErreur) {
  const uint16_t wCode = variable.m_stType.wCodeNu();
  if ((wCode != zqChaîne && wCode != zqBuffer) || !variable.m_pStockage) return Refuse(pclErreur, nErreur);
  *pnOctets = variable.m_stType.nDescription;
  *ppOctets = variable.m_pStockage;
  if (!*pnOctets) {
    // A string without data answers an empty text instead of null; a buffer passes the null on.
    const std::string_view contenu = VueChaine(variable.m_pStockage);
    *pnOctets = contenu.size();
    *ppOctets = contenu.data() || wCode == zqBuffer ? contenu.data() : "";
  }
  return 1;
}

}  // namespace

int32_t CVariable::bEstVide(int32_t* pbVide, CVM* pclVM, CXError* pclErreur) {
  if (m_nPropriete != -1 || !m_pStockage) return CElement::bEstVide(pbVide, pclVM, pclErreur);
  bool bVide = false;
  const bool bFait = bValeurEstVide(m_pStockage, m_stType, bVide, pclVM, pclErreur);
  *pbVide = bVide;
  return bFait;
}

// Ends the object that the variable holds, then empties the variable. Other types are refused with
// 1041, and a null handle is a success at once. If the ending action fails, the answer is 0 and
// the variable is not emptied here.
int32_t CVariable::bLibereObjet(CVM* pclVM) {
  CXError* const pclErreur = pclVM ? &pclVM->m_clErreur : nullptr;
  switch (m_stType.wCodeNu()) {
    case zqInstance:
    case kInstanceDynamique:
    case kInstanceQuelconque:
    case zqObjetDotNet:
    case kDotNetDynamique:
    case zqTypeAvancé:
    case kObjetDynamique:
    case kAutomationDynamique:
    case kTableauDynamique:
    case kStructureDynamique:
      break;
    default:
      return Refuse(pclErreur, 1041);
  }
  void* const pObjet = pHandle();
  if (!pObjet) return 1;
  // The end of an object can run program code, which may give the variable another one.
  CCelluleLocale objet(pclVM);
  if (!LitStockage(m_pStockage, m_stType, objet, pclErreur)) return 0;
  // Chosen by the type that the cell got from the read, not by the declared type of the variable.
  const auto pfnTermine = ActionsType(objet.stType.wCode).pfnTermine;
  if (objet.pContenu() && pfnTermine && !pfnTermine(objet.pContenu(), pclVM, pclErreur)) return 0;
  // Emptied only while it still holds the same handle, so that an object assigned in the meantime
  // stays.
  if (pHandle() == pObjet) VideObjet(pclVM, m_stType, m_pStockage);
  return 1;
}

int32_t CVariable::bGetNomClasseValeur(SValeurVM* pclValeur, CXError* pclErreur) {
  // A variant is admitted because it may hold an instance at run time.
  if (!bInstance(m_stType) && m_stType.wCodeNu() != zqVariant) return 0;
  CCelluleLocale valeur(nullptr);
  const bool bLue = m_pStockage && LitStockage(m_pStockage, m_stType, valeur, pclErreur);
  SetValeurPsz(*pclValeur, bLue ? pszClasse(valeur) : "");
  return 1;
}

// This pair and the Bis pair do the same work and differ only in the error of a refusal, 2603 or
// 2604. The leading :: is needed because the method hides the helper of the same name.
int32_t CVariable::bSetOctets(const void* pOctets, uint32_t nOctets, CXError* pclErreur) {
  return ::bSetOctets(*this, pOctets, nOctets, 2603, pclErreur);
}
int32_t CVariable::bGetOctets(const void** ppOctets, uint32_t* pnOctets, CXError* pclErreur) {
  return ::bGetOctets(*this, ppOctets, pnOctets, 2603, pclErreur);
}
int32_t CVariable::bSetOctetsBis(const void* pOctets, uint32_t nOctets, CXError* pclErreur) {
  return ::bSetOctets(*this, pOctets, nOctets, 2604, pclErreur);
}
int32_t CVariable::bGetOctetsBis(const void** ppOctets, uint32_t* pnOctets, CXError* pclErreur) {
  return ::bGetOctets(*this, ppOctets, pnOctets, 2604, pclErreur);
}

// A property, a missing storage or a failed attempt falls back to the text of the base class.
void CVariable::AjouteTexteAffichage(STTexteAffichage* pstTexte, CVM* pclVM, CXError* pclErreur) {
  if (m_nPropriete == -1 && m_pStockage &&
      bRemplitTexteAffichage(m_pStockage, m_stType, *pstTexte, pclVM, pclErreur))
    return;
  CElement::AjouteTexteAffichage(pstTexte, pclVM, pclErreur);
}
