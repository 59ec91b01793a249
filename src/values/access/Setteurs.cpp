/*
 * Turns native data into the content of a value cell. bSetNatif uses the low byte of the type code
 * as an index into gpfnSetNatif; the setter found there reads the data, gives the cell its type
 * and content and reports whether it could. The setters overwrite the cell without freeing it, so
 * the caller must hand over one that owns nothing. Depending on the type, the data is copied,
 * shared through a reference or, for a plain array, left in its storage, which then has to outlive
 * the cell.
 */
#include "values/access/Setteurs.h"

#include <cstdlib>

#include "foundation/errors/Error.h"
#include "foundation/errors/texts/FicheTextes.h"
#include "foundation/errors/texts/NomsTypes.h"
#include "foundation/strings/Chaine.h"
#include "platform/automation.h"
#include "values/ActionsTypes.h"
#include "values/access/ValeurDifferee.h"
#include "values/dynamic/ValeurDynamique.h"
#include "values/numbers/AllocateurNumerique.h"
#include "values/numbers/Monetaire.h"

namespace {

/// Native data lies at any address.
template <class T>
T Lit(const void* pDonnees) {
  // Copies bytes instead of reading through a T pointer, which is not allowed at an address that
  // breaks the alignment of T.
  T valeur;
  memcpy(&valeur, pDonnees, sizeof valeur);
  return valeur;
}

// The source type fixes how many bytes are read, the cell type how they are widened: an int8_t of
// -1 becomes the int32_t -1, a uint8_t of 255 the int32_t 255. Reals travel as integers of the
// same size, which keeps their bits unchanged.
template <uint16_t wCode, class TSource, class TCellule = TSource>
bool bScalaire(SValeurVM& cellule, const void* pDonnees, const STypeVM*, CXError*) {
  cellule.Set<TCellule>(wCode, Lit<TSource>(pDonnees));
  return true;
}

bool bVide(SValeurVM& cellule, const void*, const STypeVM*, CXError*) {
  cellule = {};
  return true;
}

// Reads four bytes and reduces every value but 0 to true, so 256 counts as true just like 1.
bool bBooleen(SValeurVM& cellule, const void* pDonnees, const STypeVM*, CXError*) {
  cellule.SetBooleen(Lit<int32_t>(pDonnees) != 0);
  return true;
}

template <uint16_t wCode, size_t nChiffres>
bool bChiffres(SValeurVM& cellule, const void* pDonnees, const STypeVM*, CXError*) {
  // Set comes first because it writes content as well; in the other order the first digit would be
  // lost. The digits are not checked.
  cellule.Set<uint8_t>(wCode, 0);
  memcpy(cellule.tabContenu, pDonnees, nChiffres);
  return true;
}

// The storage holds a pointer to the number, and the cell gets its own copy from the allocator.
// When that fails, the cell keeps the numeric type with a null pointer and the result is false.
bool bNumerique(SValeurVM& cellule, const void* pDonnees, const STypeVM*, CXError*) {
  CNumerique* const pclCopie = gclAllocateurNumerique.pclAlloue(Lit<const CNumerique*>(pDonnees));
  cellule.Set(zqNumérique, pclCopie);
  return pclCopie != nullptr;
}

// Strings. The cell stays an empty one when the text is refused.

bool bCopie(SValeurVM& cellule, uint16_t wCode, const void* pOctets, uint32_t nOctets) {
  // A null handle must be in place before Chaine() treats the content as a string; otherwise the
  // string functions would find leftover bits there. The size is in bytes, for Unicode texts too.
  cellule.Set<void*>(wCode, nullptr);
  CXChaine& chaine = cellule.Chaine();
  if (wCode == zqBuffer) return chaine.nSetOctets(pOctets, nOctets) == CR_OK;
  if (chaine.nSetBuffer(pOctets, nOctets) != CR_OK) return false;
  chaine.SetTypeChaine(wCode);
  return true;
}

// The storage holds a string handle. The cell takes the same handle and adds a reference of its
// own, so no characters are copied.
bool bPartageChaine(SValeurVM& cellule, uint16_t wCode, const void* pDonnees) {
  cellule.Set(wCode, Lit<char*>(pDonnees));
  cellule.Chaine().AjouteReference();
  return true;
}

/// The declared length of an inline text; 0: none, the data is not of that type or a handle.
uint32_t nLongueurDeclaree(const STypeVM* pstType, uint16_t wCode) {
  return pstType && pstType->wCodeNu() == wCode ? pstType->nDescription : 0;
}

// Counts the units before the first zero. A text that fills its storage has no terminator and
// gives nMaximum: "ab" in a storage of 2 units gives 2.
uint32_t nUnites(const void* pwszTexte, uint32_t nMaximum) {
  const auto* pUnite = static_cast<const uint8_t*>(pwszTexte);
  uint32_t n = 0;
  while (n < nMaximum && Lit<char16_t>(pUnite + 2 * n)) ++n;
  return n;
}

// An inline text and a handle share this type code, and only the declared length tells them apart.
// With a declared length of 10 and "abc" in place, 3 units are found and 6 bytes copied.
bool bUnicode(SValeurVM& cellule, const void* pDonnees, const STypeVM* pstType, CXError*) {
  const uint32_t nLongueur = nLongueurDeclaree(pstType, zqChaîneUnicode);
  if (!nLongueur) return bPartageChaine(cellule, zqChaîneUnicode, pDonnees);
  return bCopie(cellule, zqChaîneUnicode, pDonnees, 2 * nUnites(pDonnees, nLongueur));
}

bool bAnsi(SValeurVM& cellule, const void* pDonnees, const STypeVM* pstType, CXError*) {
  const uint32_t nLongueur = nLongueurDeclaree(pstType, zqChaîne);
  if (!nLongueur) return bPartageChaine(cellule, zqChaîne, pDonnees);
  return bCopie(cellule, zqChaîne, pDonnees, strnlen(static_cast<const char*>(pDonnees), nLongueur));
}

bool bBuffer(SValeurVM& cellule, const void* pDonnees, const STypeVM* pstType, CXError*) {
  const uint32_t nLongueur = nLongueurDeclaree(pstType, zqBuffer);
  if (!nLongueur) return bPartageChaine(cellule, zqBuffer, pDonnees);
  // Zero bytes are data in a buffer, so the whole declared length is taken without a search for an
  // end.
  return bCopie(cellule, zqBuffer, pDonnees, nLongueur);
}

bool bSourceDeDonnees(SValeurVM& cellule, const void* pDonnees, const STypeVM*, CXError*) {
  return bPartageChaine(cellule, zqChaîne, pDonnees);
}

bool bTexteAnsi(SValeurVM& cellule, const void* pDonnees, const STypeVM*, CXError*) {
  const auto* pszTexte = Lit<const char*>(pDonnees);
  // The storage holds a pointer to the text. A null one is passed on as zero bytes, since strlen
  // may not be given null.
  return bCopie(cellule, zqChaîne, pszTexte, pszTexte ? strlen(pszTexte) : 0);
}

bool bTexteUnicode(SValeurVM& cellule, const void* pDonnees, const STypeVM*, CXError*) {
  const auto* pwszTexte = Lit<const char16_t*>(pDonnees);
  // Halving the bound keeps the doubled byte count from exceeding kTailleRefusee, even for a text
  // without an end.
  const uint32_t nLongueur = pwszTexte ? nUnites(pwszTexte, kTailleRefusee / 2) : 0;
  return bCopie(cellule, zqChaîneUnicode, pwszTexte, 2 * nLongueur);
}

bool bPascal(SValeurVM& cellule, const void* pDonnees, const STypeVM* pstType, CXError*) {
  const auto* pOctets = static_cast<const uint8_t*>(pDonnees);
  // The first byte is the length and the characters follow it. A declared capacity caps it: a
  // length byte of 200 in a storage of 20 gives 20 characters.
  const uint32_t nCapacite = nLongueurDeclaree(pstType, zqChaînePascal);
  return bCopie(cellule, zqChaîne, pOctets + 1,
                nCapacite ? std::min<uint32_t>(*pOctets, nCapacite) : *pOctets);
}

// There is no terminator to look for: the whole declared length is taken, with whatever fills its
// end. Without a matching record that length is 0.
bool bFixe(SValeurVM& cellule, const void* pDonnees, const STypeVM* pstType, CXError*) {
  return bCopie(cellule, zqChaîne, pDonnees, nLongueurDeclaree(pstType, zqChaîneFixe));
}

bool bASCIIZ(SValeurVM& cellule, const void* pDonnees, const STypeVM* pstType, CXError*) {
  const uint32_t nCapacite = nLongueurDeclaree(pstType, zqChaîneASCIIZ);
  // Without a declared capacity the search for the terminator still stops, at kTailleRefusee.
  return bCopie(cellule, zqChaîne, pDonnees,
                strnlen(static_cast<const char*>(pDonnees), nCapacite ? nCapacite : kTailleRefusee));
}

// Only the record knows the size, so its absence is a failure. The whole variable is taken as one
// run of bytes and becomes a text.
bool bVariableComposee(SValeurVM& cellule, const void* pDonnees, const STypeVM* pstType, CXError*) {
  return pstType && bCopie(cellule, zqChaîne, pDonnees, pstType->nGetTaille());
}

bool bMarqueur(SValeurVM& cellule, const void*, const STypeVM*, CXError*) {
  cellule.Set<void*>(zqChaîne, nullptr);
  return cellule.Chaine().nAjouteMarqueur() == CR_OK;
}

bool bTexteNul(SValeurVM& cellule, const void*, const STypeVM*, CXError*) {
  return bCopie(cellule, zqChaîne, "", 1);
}

// Objects that the cell shares. Without the owner of the type nothing can be shared.

bool bPartage(SValeurVM& cellule, uint16_t wCode, void* pObjet) {
  // pfnPartage receives the cell and not the object, so the object has to be set before the call.
  // A null object needs no such function: it makes a typed cell with nothing in it, which counts
  // as success.
  const auto pfnPartage = ActionsType(wCode).pfnPartage;
  cellule = {};
  if (pObjet && !pfnPartage) return false;
  cellule.Set(wCode, pObjet);
  if (pObjet) pfnPartage(cellule);
  return true;
}

// Here the storage holds a pointer to the object, unlike bObjetMeme.
template <uint16_t wCode>
bool bObjet(SValeurVM& cellule, const void* pDonnees, const STypeVM*, CXError*) {
  return bPartage(cellule, wCode, Lit<void*>(pDonnees));
}

/// The data is the object itself.
template <uint16_t wCode>
bool bObjetMeme(SValeurVM& cellule, const void* pDonnees, const STypeVM*, CXError*) {
  return bPartage(cellule, wCode, const_cast<void*>(pDonnees));
}

bool bMemo(SValeurVM& cellule, const void* pDonnees, const STypeVM*, CXError*) {
  auto* pclMemo = Lit<CXFicheTextes*>(pDonnees);
  // A null memo is replaced by a new one. If that allocation fails, bPartage accepts the null and
  // answers true, so the last test is what reports the failure.
  if (!pclMemo) pclMemo = new (std::nothrow) CXFicheTextes;
  return bPartage(cellule, zqMémoBinaire, pclMemo) && pclMemo;
}

// The copy is finished before the cell learns of it, so a failure leaves the cell empty. A refused
// copy frees the block and reports its own code along with error 2211.
bool bVariant(SValeurVM& cellule, const void* pDonnees, const STypeVM*, CXError* pclErreur) {
  cellule = {};
  auto* const pstCopie = static_cast<platform::Variant*>(malloc(sizeof(platform::Variant)));
  if (!pstCopie) return false;
  platform::init(*pstCopie);
  const int32_t nCode = platform::copy(*pstCopie, *static_cast<const platform::Variant*>(pDonnees));
  if (nCode < 0) {
    free(pstCopie);
    if (pclErreur) pclErreur->SetErreur(2211, nCode);
    return false;
  }
  cellule.Set(zqVariantAlloue, pstCopie);
  return true;
}

bool bPorteur(SValeurVM& cellule, const void* pDonnees, const STypeVM*, CXError* pclErreur) {
  return cellule.bSetDepuisDynamique(static_cast<const CValeurDynamique*>(pDonnees), pclErreur);
}

bool bTableau(SValeurVM& cellule, const void* pDonnees, const STypeVM* pstType, CXError*) {
  cellule = {};
  if (!pstType) return false;
  if (pstType->wCodeNu() == kTableauDynamique)
    return bPartage(cellule, kTableauDynamique, Lit<void*>(pDonnees));
  if (pstType->wCodeNu() != zqTableau) return false;
  // The cell gets the address of the elements, not a copy of them. Copie follows Set because the
  // full record has to replace the bare code that Set wrote.
  cellule.Set(zqTableau, pDonnees);
  STypeVM::Copie(*pstType, cellule.stType);
  return true;
}

bool bStructure(SValeurVM& cellule, const void* pDonnees, const STypeVM* pstType, CXError*) {
  cellule = {};
  if (!pstType) return false;
  if (pstType->wCodeNu() == zqStructure) {
    cellule.SetStructure(pstType->pDescription<CDescriptionType>(), const_cast<void*>(pDonnees));
    return true;
  }
  if (pstType->wCodeNu() != kStructureDynamique) return false;
  auto* const pInstance = Lit<void*>(pDonnees);
  const auto pfnVerifie = ActionsType(kStructureDynamique).pfnVerifie;
  // An instance is shared when there is no verifier or when the verifier accepts it. One that is
  // rejected is stored as 1 << 32, while a null pointer gives 0.
  if (pInstance && (!pfnVerifie || pfnVerifie(pInstance, nullptr)))
    return bPartage(cellule, kStructureDynamique, pInstance);
  // The second word tells a freed instance from none.
  cellule.SetScalaire<uint64_t>(kStructureDynamique, uint64_t{pInstance != nullptr} << 32);
  return true;
}

bool bInstance(SValeurVM& cellule, const void* pDonnees, const STypeVM* pstType, CXError* pclErreur) {
  cellule = {};
  if (!pDonnees) {
    // Error 2414 is set only when the record declares a class instance. It carries a name if a
    // naming function is installed and the record has a description, otherwise null.
    if (pclErreur && pstType && pstType->wCodeNu() == zqInstance) {
      const auto pfnNom = gstConnaissanceTypes.pfnNom;
      pclErreur->SetErreur(2414, pfnNom && pstType->nDescription ? pfnNom(*pstType) : nullptr);
    }
    return false;
  }
  const auto* pMots = static_cast<const uint8_t*>(pDonnees);
  // Two 4-byte words lie side by side: the instance, then the pointer that leads to its
  // description.
  cellule.SetInstance(Lit<CInstanceClasse*>(pMots), Lit<CDescriptionType**>(pMots + 4));
  return true;
}

template <class T>
const T& Calculee(const void* pDonnees) {
  // Utilise may compute the value and records its use, so the const of the setter signature has to
  // be cast away. The reference points into the deferred object.
  return static_cast<CValeurDifferee<T>*>(const_cast<void*>(pDonnees))->Utilise();
}

bool bChaineDifferee(SValeurVM& cellule, const void* pDonnees, const STypeVM*, CXError*) {
  cellule.SetChaine(Calculee<CXChaine>(pDonnees));
  return true;
}

bool bEntierDiffere(SValeurVM& cellule, const void* pDonnees, const STypeVM*, CXError*) {
  cellule.SetEntier(Calculee<int32_t>(pDonnees));
  return true;
}

bool bPorteurDiffere(SValeurVM& cellule, const void* pDonnees, const STypeVM*, CXError* pclErreur) {
  return cellule.bSetDepuisDynamique(&Calculee<CValeurDynamique>(pDonnees), pclErreur);
}

// The index is the code of the storage, the template argument that of the cell: the small integers
// all end as zqEntier_4, and zqCaractère grows from one byte to two. Entries left null make
// bSetNatif refuse.
constexpr std::array<SetteurNatif, 256> tabSetteurs() {
  std::array<SetteurNatif, 256> tab{};
  tab[0] = bVide;
  tab[zqBooléen] = bBooleen;
  tab[zqEntierSansSigne_1] = bScalaire<zqEntier_4, uint8_t, int32_t>;
  tab[zqEntierSansSigne_2] = bScalaire<zqEntier_4, uint16_t, int32_t>;
  tab[zqEntierSansSigne_4] = bScalaire<zqEntierSansSigne_4, uint32_t>;
  tab[zqEntierSansSigne_8] = bScalaire<zqEntierSansSigne_8, uint64_t>;
  tab[zqEntier_1] = bScalaire<zqEntier_4, int8_t, int32_t>;
  tab[zqEntier_2] = bScalaire<zqEntier_4, int16_t, int32_t>;
  tab[zqEntier_4] = bScalaire<zqEntier_4, int32_t>;
  tab[zqEntier_8] = bScalaire<zqEntier_8, int64_t>;
  tab[zqMonétaire] = bScalaire<zqMonétaire, SMonetaire>;
  tab[zqRéel_4] = bScalaire<zqRéel_4, uint32_t>;
  tab[zqRéel_8] = bScalaire<zqRéel_8, uint64_t>;
  tab[zqNumérique] = bNumerique;
  tab[zqEntierSystème] = bScalaire<zqEntierSystème, int32_t>;
  tab[zqHandle] = bScalaire<zqHandle, int32_t>;
  tab[zqChaîneUnicode] = bUnicode;
  tab[zqCaractère] = bScalaire<zqCaractère, uint8_t, uint16_t>;
  tab[zqTexteAnsi] = bTexteAnsi;
  tab[zqChaîne] = bAnsi;
  tab[zqSourceDeDonnées] = bSourceDeDonnees;
  tab[zqChaînePascal] = bPascal;
  tab[zqChaîneFixe] = bFixe;
  tab[zqChaîneASCIIZ] = bASCIIZ;
  tab[zqDate] = bChiffres<zqDate, 8>;
  tab[zqHeure] = bChiffres<zqHeure, 9>;
  tab[zqDateHeure] = bScalaire<zqDateHeure, uint64_t>;
  tab[zqDurée] = bScalaire<zqDurée, int64_t>;
  tab[zqBuffer] = bBuffer;
  tab[zqMémoBinaire] = bMemo;
  tab[zqVariant] = bPorteur;
  tab[zqAutomation] = bObjet<zqAutomation>;
  tab[zqTableau] = bTableau;
  tab[zqVariableComposée] = bVariableComposee;
  tab[zqStructure] = bStructure;
  tab[zqInstance] = bInstance;
  tab[51] = bMarqueur;
  tab[52] = bTexteNul;
  tab[zqDescriptionFichier] = bObjetMeme<zqDescriptionFichier>;
  tab[zqDescriptionRubrique] = bObjetMeme<zqDescriptionRubrique>;
  tab[zqDescriptionLiaison] = bObjetMeme<zqDescriptionLiaison>;
  tab[58] = bChaineDifferee;
  tab[zqReferenceProcedure] = bObjet<zqReferenceProcedure>;
  tab[64] = bEntierDiffere;
  tab[zqPolice] = bObjet<zqPolice>;
  tab[zqConnexion] = bObjetMeme<zqConnexion>;
  tab[zqVariantAlloue] = bVariant;
  tab[zqObjetDotNet] = bObjet<zqObjetDotNet>;
  tab[82] = bPorteurDiffere;
  tab[zqTexteUnicode] = bTexteUnicode;
  return tab;
}

}  // namespace

// constinit puts the table in place before any dynamic initialisation runs, so entries that others
// install while the library loads cannot be overwritten by it.
constinit std::array<SetteurNatif, 256> gpfnSetNatif = tabSetteurs();

bool bSetNatif(SValeurVM& cellule, uint16_t wCode, const void* pDonnees, const STypeVM* pstType,
               CXError* pclErreur) {
  const SetteurNatif pfnSetteur = gpfnSetNatif[wCode & 0xFF];
  if (!pfnSetteur) return false;
  const bool bPris = pfnSetteur(cellule, pDonnees, pstType, pclErreur);
  // Setters replace the type code, so the null bit has to be added after them. This happens for
  // refused data too.
  cellule.stType.wCode |= wCode & kTypeNull;
  return bPris;
}

void SetValeurPsz(SValeurVM& cellule, const char* pszTexte) {
  // The setter expects storage that holds a pointer, hence the address of the parameter.
  bTexteAnsi(cellule, &pszTexte, nullptr, nullptr);
}
