// Arguments in the forms that functions of outside libraries take.

#include "values/conversion/ArgumentsExternes.h"

#include <new>

#include "elements/Element.h"
#include "foundation/strings/Chaine.h"
#include "interpreter/VM.h"
#include "values/conversion/ConversionObjet.h"
#include "values/conversion/ErreurConversion.h"
#include "values/operators/Objets.h"

namespace {

// Forms of parameters.
enum Forme : uint16_t {
  kTampon = 76,  // a buffer: its holder
  kTexte = 77,   // the address of any text or buffer
  kTexteAnsi = 78,
  kTexteUnicode = 79,
  kChaine = 80,
  kCaractere = 81,
  kChaineEtPointeur = 99,
  kTableauEntier = 103,
};

// With wSource 0 the error names the value's full type code instead of a bare one. The answer is
// false in every case, so callers can return it directly.
bool bRefuse(const SValeurVM& valeur, uint16_t wSource, uint16_t wCible, CVM& vm) {
  SErreurConversion::InitCodes(wSource ? wSource : valeur.stType.wCode, wCible).Signale(&vm.m_clErreur);
  return false;
}

/// The texts that a form takes as they are; the others become `wConverti`, except one kind that it refuses.
struct SFormeTexte {
  uint16_t wForme, wConverti, wRefuse;
  bool bChaine, bUnicode, bBuffer;

  bool bAccepte(uint16_t wCode) const {
    return (bChaine && wCode == zqChaîne) || (bUnicode && wCode == zqChaîneUnicode) ||
           (bBuffer && wCode == zqBuffer);
  }
};
constexpr SFormeTexte gtabFormes[] = {
    {kTexte, zqChaîne, 0, true, true, true},
    {kTexteAnsi, zqChaîne, zqChaîneUnicode, true, false, true},
    {kTexteUnicode, zqChaîneUnicode, zqChaîne, false, true, true},
    {kChaine, zqChaîne, 0, true, true, false},
    {kChaineEtPointeur, zqChaîne, 0, true, true, false},
};
// Null for a form outside the table, such as kTampon, kCaractere or kTableauEntier.
const SFormeTexte* pForme(uint16_t wForme) {
  for (const SFormeTexte& st : gtabFormes) {
    if (st.wForme == wForme) return &st;
  }
  return nullptr;
}

bool bConvertitTexte(SValeurVM& valeur, const SFormeTexte& stForme, void* pStockage, CVM& vm) {
  const uint16_t wSource = valeur.stType.wCodeNu();
  if (wSource == stForme.wRefuse) return bRefuse(valeur, wSource, stForme.wConverti, vm);
  // Only a text kind that the form does not take is converted, so a string passed as kTexte keeps
  // its type.
  if (!stForme.bAccepte(wSource) && !pConvertitValeur(valeur, stForme.wConverti, &vm, &vm.m_clErreur))
    return false;
  // The type is read again, since a conversion may have changed it; wSource is the one from
  // before. The code lies at offset 4, behind the text itself.
  valeur.SetContenu(valeur.stType.wCodeNu(), 4);
  if (stForme.wForme == kChaineEtPointeur) {
    // The storage given by the caller has precedence over the string's own characters.
    valeur.SetContenu<const void*>(pStockage ? pStockage : valeur.Chaine().pszTexte(), 8);
  }
  return true;
}

bool bConvertitTampon(SValeurVM& valeur, CVM& vm) {
  const uint16_t wSource = valeur.stType.wCodeNu();
  if (wSource != zqChaîne && wSource != zqChaîneUnicode) return bRefuse(valeur, 0, zqBuffer, vm);
  // The new holder becomes the head of the machine's list, which owns it from then on. It outlives
  // this call and goes away in LiberePorteursTemporaires.
  auto* const pst = new (std::nothrow) SPorteurTemporaire{vm.m_pstPorteurs, {}};
  if (!pst) {
    vm.m_clErreur.SetErreur(1063);
    return false;
  }
  vm.m_pstPorteurs = pst;
  pst->porteur.AjouteReference();  // the machine's own
  pst->porteur.SetC(zqBloc, valeur.Chaine().pszTexte(), valeur.Chaine().nLongueur());
  // The cell gets the address of the holder inside the list node, so it is valid only until the
  // list is released.
  valeur.SetContenu(&pst->porteur, 4);
  return true;
}

/// Whether the value is one character, by its number or as the first one of a text.
bool bLitCaractere(const SValeurVM& valeur, int8_t& cCaractere) {
  int64_t nValeur;
  switch (valeur.stType.wCodeNu()) {
    case zqEntierSansSigne_4:
      nValeur = valeur.Contenu<uint32_t>();
      break;
    case zqEntier_4:
    case zqEntierSystème:
      nValeur = valeur.Contenu<int32_t>();
      break;
    case zqEntierSansSigne_8:
    case zqEntier_8:
      // Unsigned values from 2^63 up turn negative here and fail the range test below, as they
      // must.
      nValeur = valeur.Contenu<int64_t>();
      break;
    case zqChaîne:
      // Through uint8_t, or characters from 128 up could come out negative and be refused.
      nValeur = static_cast<uint8_t>(*valeur.Chaine().pszTexte());
      break;
    default:
      return false;
  }
  // Written before the range test, so it means something only when the answer is true. 200 is
  // stored as -56, the same byte.
  cCaractere = static_cast<int8_t>(nValeur);
  return nValeur >= 0 && nValeur < 256;
}

// Puts the character into the cell and makes the cell point at it. A null value passes a null
// pointer instead. Because the address lies inside the cell, the cell must not be moved or copied
// before the function has used it: a copy would still point into the old one.
bool bConvertitCaractere(SValeurVM& valeur, CVM& vm) {
  int8_t cCaractere = 0;
  const bool bNul = valeur.stType.bNul();
  if (!bNul && !bLitCaractere(valeur, cCaractere)) return bRefuse(valeur, 0, zqCaractère, vm);
  // Comes after the character has been read, since this gives up the text it was read from.
  valeur.Libere(&vm);
  valeur.SetScalaire<int32_t>(zqEntier_4, 0);
  valeur.SetContenu<int32_t>(cCaractere, 4);
  valeur.SetContenu<void*>(bNul ? nullptr : valeur.tabContenu + 4);
  return true;
}

/// A pointer and its type code in the cell; answers where they lie.
void* pPaire(SValeurVM& valeur, void* pContenu, uint32_t nCode) {
  valeur.SetContenu(pContenu, 4);
  valeur.SetContenu(nCode, 8);
  return valeur.tabContenu + 4;
}

/// The array inside a value of that type.
void* pPaireTableau(SValeurVM& valeur, void* pTableau, uint16_t wType) {
  return pPaire(valeur, pTableau, wType == zqTableauAssociatif ? zqTableauAssociatif : zqTableau);
}

// The ranges rely on the numeric order of the type codes. A code added between two bounds counts
// as in place without a change here.
constexpr bool bDonneesEnPlace(uint16_t wCode) {
  return (wCode >= zqBooléen && wCode <= zqRéel_8) || wCode == zqEntierSystème || wCode == zqHandle ||
         wCode == zqCaractère || wCode == zqChaîne || wCode == zqSourceDeDonnées ||
         (wCode >= zqDate && wCode <= zqBuffer);
}

/// Functions expect a string where a text of declared length has its characters.
bool bCaracteresEnPlace(CElement& element) {
  const STypeVM* const pstType = element.pGetDescriptionType();
  const uint16_t wCode = pstType ? pstType->wCodeNu() : 0;
  // Without a description the code is 0, and the && keeps the null pstType from being read.
  return (wCode == zqChaîne || wCode == zqChaîneUnicode || wCode == zqBuffer) && pstType->nDescription;
}

/// What a variable hands out itself. bRepond: the answer stands, also when it is null.
void* pAdresseVariable(CElement& element, SValeurVM& valeur, uint16_t wCode, bool& bRepond) {
  const uint16_t wType = element.wGetTypeValeur();
  const SFormeTexte* const pstForme = wCode == kChaineEtPointeur ? nullptr : pForme(wCode);
  const bool bStockage = !bCaracteresEnPlace(element);
  bRepond = true;
  if (pstForme) {
    // A text form wants the variable's own storage, so a variable of another type is answered with
    // null rather than converted.
    const bool bAccepte = bStockage && pstForme->bAccepte(wType);
    return bAccepte ? pPaire(valeur, element.pGetStockage(), wType) : nullptr;
  }
  // The types must be equal, because the function works directly on the variable's bytes. Asked
  // for another type, the variable is left to the conversion in pGetAdresseArgument.
  if (bDonneesEnPlace(wCode) && wType == wCode && bStockage) return element.pGetStockage();
  if (wCode == kTableauEntier) {
    if (wType == zqTableau || wType == kTableauDynamique)
      return pPaireTableau(valeur, element.pclGetTableau(), wType);
    if (wType == zqTableauAssociatif) return pPaireTableau(valeur, element.pclGetTableauAssociatif(), wType);
  }
  bRepond = false;
  return nullptr;
}

}  // namespace

// wForme must be kTampon, kCaractere or a form of gtabFormes, because the answer of pForme is used
// without a test for null.
bool bConvertitParametre(SValeurVM& valeur, uint16_t wForme, void* pStockage, CVM& vm) {
  if (wForme == kTampon) return bConvertitTampon(valeur, vm);
  if (wForme == kCaractere) return bConvertitCaractere(valeur, vm);
  return bConvertitTexte(valeur, *pForme(wForme), pStockage, vm);
}

// Unlinks each holder before deleting it, so the list never begins with a freed one. Holders go
// whatever references they still have; call this once the outside function has finished with its
// arguments.
void LiberePorteursTemporaires(CVM& vm) {
  while (SPorteurTemporaire* const pst = vm.m_pstPorteurs) {
    vm.m_pstPorteurs = pst->pSuivant;
    delete pst;
  }
}

// Finds the address to pass for an argument, trying the most direct way first. A reference to a
// variable may hand out the variable's own storage. Otherwise the element's value is read into the
// cell, where an array is passed as pointer and type code and the rest is converted. A value that
// is no reference goes straight to the conversion. The answer may point into valeur, so the cell
// has to stay in place as long as the address is used.
void* pGetAdresseArgument(CVM& vm, SValeurVM& valeur, uint16_t wCode) {
  // Only the low byte names the type or form; the two text codes below then count as the plain
  // string types.
  wCode &= 0xFF;
  if (wCode == zqTexteAnsi) wCode = zqChaîne;
  if (wCode == zqTexteUnicode) wCode = zqChaîneUnicode;
  if (valeur.stType.wCode == zqReferenceElement) {
    CElement& element = *valeur.Contenu<CElement*>();
    bool bRepond = false;
    void* const pAdresse = element.eGetGenreElement() == GE_VARIABLE
                               ? pAdresseVariable(element, valeur, wCode, bRepond)
                               : nullptr;
    if (bRepond) return pAdresse;
    if (!valeur.bLitElement(&vm, &vm.m_clErreur)) return nullptr;
    const uint16_t wType = valeur.stType.wCodeNu();
    // Arrays are caught before the conversion, for elements that are no variables or whose
    // variable gave no answer of its own.
    if (wCode == kTableauEntier &&
        (wType == zqTableau || wType == kTableauDynamique || wType == zqTableauAssociatif)) {
      return pPaireTableau(valeur, valeur.pContenu(), wType);
    }
  }
  return pConvertitValeur(valeur, wCode, &vm, &vm.m_clErreur);
}
