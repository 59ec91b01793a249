// Changing variables in place.

#include "elements/Refus.h"
#include "elements/Variable.h"
#include "elements/variables/ChaineStockee.h"
#include "elements/variables/Increments.h"
#include "values/ActionsTypes.h"
#include "values/conversion/ConversionObjet.h"
#include "values/conversion/ErreurConversion.h"

namespace {

constexpr uint32_t kPasAugmentee = 1014, kPasDiminuee = 1013;

// Only the sign counts, so this serves steps and the factors of bAjoute and bSoustrait alike.
uint32_t nErreurPas(int32_t nPas) {
  return nPas > 0 ? kPasAugmentee : kPasDiminuee;
}

// Integer callers pass unsigned types, also for signed variables, so that a negative step wraps to
// the right bits. For a one-byte 5 and a step of -1, 5 + 255 = 260 is cut to 4.
template <class T>
bool bAjoute(void* pStockage, int32_t nEntier) {
  EcritDonnee(pStockage, static_cast<T>(LitDonnee<T>(pStockage) + static_cast<T>(nEntier)));
  return true;
}

/// Integers wrap. False: the type is no plain number.
bool bAjouteEntier(uint8_t nType, void* pStockage, int32_t nEntier) {
  switch (nType) {
    case zqEntierSansSigne_1:
    case zqEntier_1:
      return bAjoute<uint8_t>(pStockage, nEntier);
    case zqEntierSansSigne_2:
    case zqEntier_2:
      return bAjoute<uint16_t>(pStockage, nEntier);
    case zqEntierSansSigne_4:
    case zqEntier_4:
    case zqEntierSystème:
      return bAjoute<uint32_t>(pStockage, nEntier);
    case zqEntierSansSigne_8:
    case zqEntier_8:
      return bAjoute<uint64_t>(pStockage, nEntier);
    case zqRéel_4:
      return bAjoute<float>(pStockage, nEntier);
    case zqRéel_8:
      return bAjoute<double>(pStockage, nEntier);
    default:
      return false;
  }
}

bool bFaitPasMonetaire(void* pStockage, int32_t nPas) {
  auto stValeur = LitDonnee<SMonetaire>(pStockage);
  const bool bTient = nPas > 0 ? stValeur.bIncremente() : stValeur.bDecremente();
  // Written back only if the step fits, so a failure leaves the variable as it was.
  if (bTient) EcritDonnee(pStockage, stValeur);
  return bTient;
}

bool bFaitPasNumerique(void* pStockage, const STypeVM& stType, int32_t nPas) {
  CNumerique valeur;
  valeur.nImporte(pStockage, stType.nPrecision(), stType.nEchelle());
  const int32_t nStatut = nPas > 0 ? valeur.nIncremente() : valeur.nDecremente();
  // Checked twice: the step may fit the working value and still be too large for the precision and
  // scale of the variable.
  return nStatut < SN_DEPASSEMENT &&
         valeur.nExporte(pStockage, stType.nPrecision(), stType.nEchelle()) < SN_DEPASSEMENT;
}

// Relies on the codes from zqDate to zqDurée being consecutive; the other functions here leave all
// of them to nIncrementeInstant.
bool bInstant(const STypeVM& stType) {
  const uint8_t nType = stType.wCode;
  return nType >= zqDate && nType <= zqDurée;
}

ResultatIncrement nIncrementeInstant(CVariable& variable, const SValeurVM* pclOperande, int32_t nFacteur) {
  // The property of the variable is the unit, so -1, the whole variable, is also the number for no
  // unit.
  const int32_t nUnite = variable.m_nPropriete;
  void* const pStockage = variable.m_pStockage;
  switch (variable.m_stType.wCode & 0xFF) {
    case zqDate:
      return nIncrementeDate(pclOperande, nUnite, static_cast<char*>(pStockage), nFacteur);
    case zqHeure:
      // With the length 9 every unit is present: milliseconds, the last one, need more than 2 * (6
      // - 3) = 6.
      return nIncrementeHeure(pclOperande, nUnite, static_cast<char*>(pStockage), 9, nFacteur);
    case zqDateHeure:
      return nIncrementeDateHeure(pclOperande, nUnite, *static_cast<SDateHeure*>(pStockage), nFacteur);
    default: {
      auto nDuree = LitDonnee<int64_t>(pStockage);
      const ResultatIncrement nResultat = nIncrementeDuree(pclOperande, nUnite, nDuree, nFacteur);
      // Writing back after a failure is harmless, because nIncrementeDuree changes its argument
      // only when it succeeds.
      EcritDonnee(pStockage, nDuree);
      return nResultat;
    }
  }
}

bool bAjouteInstant(CVariable& variable, const SValeurVM& operande, int32_t nFacteur, CXError* pclErreur) {
  return bSignaleErreurIncrement(nIncrementeInstant(variable, &operande, nFacteur), nErreurPas(nFacteur),
                                 operande.stType, zqEntier_4, pclErreur);
}

/// The most frequent sums. False: not one of them, or it does not fit.
bool bAjouteMemeType(void* pStockage, uint16_t wType, const SValeurVM& operande, bool bRetranche) {
  // The types must match exactly; anything else is left to the slower paths of the caller.
  if (operande.stType.wCode != wType) return false;
  if (wType == zqEntier_4) {
    const auto nValeur = LitDonnee<int32_t>(pStockage), nOperande = operande.Contenu<int32_t>();
    int32_t nSomme;
    // The built-ins answer true on overflow. For 2147483647 + 1 nothing is stored, and the caller
    // passes the sum on to the base class.
    if (bRetranche ? __builtin_sub_overflow(nValeur, nOperande, &nSomme)
                   : __builtin_add_overflow(nValeur, nOperande, &nSomme))
      return false;
    EcritDonnee(pStockage, nSomme);
    return true;
  }
  if (wType != zqRéel_8) return false;
  const auto rOperande = operande.Contenu<double>();
  EcritDonnee(pStockage, LitDonnee<double>(pStockage) + (bRetranche ? -rOperande : rOperande));
  return true;
}

/// What finds no room in a text of fixed size is dropped.
bool bAjouteTexte(void* pStockage, const STypeVM& stType, const CXChaine& texte, CXError* pclErreur) {
  // Size 0 means a string behind a handle, which can grow; otherwise the characters lie in the
  // storage itself.
  if (!stType.nDescription) {
    const int32_t nResultat =
        ChangeChaine(pStockage, [&](CXChaine& chaine) { return chaine.nConcatene(texte); });
    return nResultat == CR_OK || Refuse(pclErreur, 1063);
  }
  auto* const pszTexte = static_cast<char*>(pStockage);
  const uint32_t nLongueur = strnlen(pszTexte, stType.nDescription);
  // With a size of 10, a text of 7 characters and 5 to add, min(5, 10 - 7) copies 3 and the zero
  // goes to index 10. The storage must therefore hold one byte more than the declared size.
  const uint32_t nAjout = std::min(texte.nLongueur(), stType.nDescription - nLongueur);
  memcpy(pszTexte + nLongueur, texte.pszTexte(), nAjout);
  pszTexte[nLongueur + nAjout] = 0;
  return true;
}

}  // namespace

// One step up or down, by the sign of nPas. Dates, times and durations come first because they
// also handle their properties; plain numbers, money, decimals and advanced objects follow, but
// only for the whole variable. What none of them takes goes to the base class.
int32_t CVariable::bFaitPas(int32_t nPas, CVM* pclVM, CXError* pclErreur) {
  const uint8_t nType = m_stType.wCode;
  if (m_pStockage && bInstant(m_stType)) {
    const ResultatIncrement nResultat = nIncrementeInstant(*this, nullptr, nPas);
    // An inapplicable step falls through to the base class, so the error number 0 passed here is
    // never reported.
    if (nResultat != RI_INAPPLICABLE)
      return bSignaleErreurIncrement(nResultat, 0, m_stType, zqEntier_4, pclErreur);
  } else if (m_pStockage && m_nPropriete == -1) {
    if (bAjouteEntier(nType, m_pStockage, nPas)) return 1;
    if (nType == zqMonétaire)
      return bFaitPasMonetaire(m_pStockage, nPas) || Refuse(pclErreur, nErreurPas(nPas));
    if (nType == zqNumérique)
      return bFaitPasNumerique(m_pStockage, m_stType, nPas) || Refuse(pclErreur, nErreurPas(nPas));
    if (nType == zqTypeAvancé) {
      auto* const pclObjet = static_cast<CElement*>(pHandle());
      const auto pfnVerifie = ActionsType(zqTypeAvancé).pfnVerifie;
      // The handle is checked before the object is asked to make the step itself.
      if (!pfnVerifie || !pfnVerifie(pclObjet, pclErreur)) return 0;
      return nPas > 0 ? pclObjet->bIncremente(pclVM, pclErreur) : pclObjet->bDecremente(pclVM, pclErreur);
    }
  }
  return nPas > 0 ? CElement::bIncremente(pclVM, pclErreur) : CElement::bDecremente(pclVM, pclErreur);
}

int32_t CVariable::bIncremente(CVM* pclVM, CXError* pclErreur) {
  return bFaitPas(1, pclVM, pclErreur);
}
int32_t CVariable::bDecremente(CVM* pclVM, CXError* pclErreur) {
  return bFaitPas(-1, pclVM, pclErreur);
}
// Takes a 32-bit integer or a double; any type other than zqEntier_4 is read as a double. Without
// storage, or for a property, the general addition decides.
int32_t CVariable::bAjouteNombre(const SValeurVM& nombre, CVM* pclVM, CXError* pclErreur) {
  if (!m_pStockage || m_nPropriete != -1) return bAjoute(&nombre, pclVM, pclErreur);
  const uint8_t nType = m_stType.wCode;
  if (nombre.stType.wCodeNu() == zqEntier_4) {
    // Integers wrap on this path, unlike in bAjoute, where an overflow goes on to the base class.
    bAjouteEntier(nType, m_pStockage, nombre.Contenu<int32_t>());
    return 1;
  }
  const auto rNombre = nombre.Contenu<double>();
  if (nType == zqRéel_8) {
    EcritDonnee(m_pStockage, LitDonnee<double>(m_pStockage) + rNombre);
  } else if (nType == zqRéel_4) {
    // The sum is formed in double and narrowed once, so the operand loses no digits before the
    // addition.
    EcritDonnee(m_pStockage, static_cast<float>(LitDonnee<float>(m_pStockage) + rNombre));
  } else {
    // A real number is not added to an integer variable, as its fraction would be lost.
    return Refuse(pclErreur, kPasAugmentee);
  }
  return 1;
}

// The order of the tests matters: dates and times must come before the property test, because
// their property is the unit to add. Sums of equal types follow, then procedure references and
// strings, and the rest goes to the base class.
int32_t CVariable::bAjoute(const SValeurVM* pclOperande, CVM* pclVM, CXError* pclErreur) {
  if (!m_pStockage) return Refuse(pclErreur, 1149);
  if (bInstant(m_stType)) return bAjouteInstant(*this, *pclOperande, 1, pclErreur);
  if (m_nPropriete != -1) return CElement::bAjoute(pclOperande, pclVM, pclErreur);
  const uint16_t wCode = m_stType.wCodeNu();
  if (bAjouteMemeType(m_pStockage, wCode, *pclOperande, false)) return 1;
  if (wCode == zqBuffer && m_stType.nDescription) return 1;
  // Adding to a procedure reference is an assignment of the kind GA_AJOUT, so it keeps to the
  // rules of bAffecte.
  if (wCode == zqReferenceProcedure) return bAffecte(*pclOperande, GA_AJOUT, pclVM, pclErreur);
  if (wCode != zqChaîne) return CElement::bAjoute(pclOperande, pclVM, pclErreur);

  // A string operand is appended directly and needs no conversion or temporary text.
  if (pclOperande->stType.wCodeNu() == zqChaîne)
    return bAjouteTexte(m_pStockage, m_stType, pclOperande->Chaine(), pclErreur);
  CXChaine texte;
  SValeurVM copie = *pclOperande;  // left alone without option 1
  // Other operands become text first. The conversion gets the VM, so m_pStockage is tested again
  // before the text is appended.
  return nConversionAvecObjet(copie.tabContenu, copie.stType, &texte, {zqChaîne}, 0, pclVM, pclErreur) <
             CR_MEMOIRE &&
         m_pStockage && bAjouteTexte(m_pStockage, m_stType, texte, pclErreur);
}

// The counterpart of bAjoute, with the factor -1 for dates, times and durations. Only equal 32-bit
// integers and doubles are subtracted here; strings have no case of their own.
int32_t CVariable::bSoustrait(const SValeurVM* pclOperande, CVM* pclVM, CXError* pclErreur) {
  if (!m_pStockage) return Refuse(pclErreur, 1149);
  if (bInstant(m_stType)) return bAjouteInstant(*this, *pclOperande, -1, pclErreur);
  if (m_nPropriete == -1 && bAjouteMemeType(m_pStockage, m_stType.wCodeNu(), *pclOperande, true)) return 1;
  return CElement::bSoustrait(pclOperande, pclVM, pclErreur);
}
