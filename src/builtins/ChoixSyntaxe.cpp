/*
 * Picks the syntax of a built-in function that suits the arguments already on the stack.
 * bChoisitSyntaxe tries the syntaxes in order; Evalue checks the argument count and asks Compare
 * about each declared parameter. Compare translates the parameter code through a constant table
 * and passes simple types to CompareSimple and the rest to CompareObjet, which answer with an
 * Accord. Evalue adds these up as SConversions, and the first exact fit ends the search, otherwise
 * the smallest sum wins. Nothing is converted here, and gpfnClasseParametre must be set beforehand
 * if parameters are to be told apart by class.
 */
#include "builtins/ChoixSyntaxe.h"

#include <algorithm>
#include <array>
#include <span>
#include <tuple>

#include "builtins/FonctionComposant.h"
#include "elements/Element.h"
#include "elements/ObjetModule.h"
#include "foundation/errors/Error.h"
#include "foundation/errors/Messages.h"
#include "foundation/strings/Chaine.h"
#include "interpreter/VM.h"
#include "values/ActionsTypes.h"
#include "values/operators/Objets.h"

namespace {

/// How an argument fits a parameter.
enum Accord : uint8_t { AC_NON, AC_EXACT, AC_CONVERSION, AC_CONVERSION_PROCHE, AC_SANS_COMPTE = 5 };

/// The type that a parameter code asks for.
constexpr auto gtabCodesParametres = [] {
  std::array<uint8_t, 256> tab{};
  // Codes below 120 stand for themselves unless a line below changes them; those from 120 on stay
  // 0.
  for (uint32_t i = 0; i < 120; ++i) tab[i] = i;
  for (const int i : {21, 22, 23, 33, 51, 52, 60, 87, 90, 107, 108, 109, 117, 118, 119}) tab[i] = zqInconnu;
  // Compare accepts any argument for these codes, as a conversion.
  for (const int i : {32, 62, 74, 86, 93, 94, 96, 99}) tab[i] = kObjetVariant;
  for (const int i : {73, 75}) tab[i] = zqVariant;
  for (const int i : {76, 77, 78, 79, 80, 81}) tab[i] = zqChaîne;
  // Handled as 38 from here on, so CompareObjet decides, and a text is accepted as a conversion.
  tab[97] = 38;
  tab[104] = zqEntier_8;
  return tab;
}();

/// The columns of the table below; parameters of other types take nothing but themselves.
constexpr int nColonne(uint8_t nParametre) {
  switch (nParametre) {
    case zqBooléen:
      return 0;
    case zqEntier_4:
    case zqEntierSystème:
      return 1;
    case zqEntier_8:
      return 2;
    case zqMonétaire:
      return 3;
    case zqRéel_8:
      return 4;
    case zqTexteAnsi:
      return 5;
    case zqChaîneUnicode:
    case zqChaîne:
      return 6;
    case zqBuffer:
      return 7;
    case zqBloc:
      return 8;
    case zqMémoBinaire:
      return 9;
    default:
      return -1;
  }
}

/// How an argument of a simple type fits the columns.
constexpr const char* pszAccords(uint8_t nType) {
  // Each digit is an Accord and its place is a column of nColonne. For zqEntier_4, "2133300000"
  // means: a conversion to Boolean, exact for a 4-byte integer, a near conversion to the next
  // three numeric types, and nothing for texts or buffers.
  switch (nType) {
    //      1, 8 14, 9, 10, 12, 18, 16 19, 28, 29, 30
    case zqBooléen:
      return "1222200000";
    case zqEntierSansSigne_1:
    case zqEntierSansSigne_2:
    case zqEntier_1:
    case zqEntier_2:
    case zqEntier_4:
      return "2133300000";
    case zqEntierSansSigne_4:
    case zqEntier_8:
      return "2213300000";
    case zqEntierSansSigne_8:
      return "2221100000";
    case zqMonétaire:
    case zqNumérique:
      return "2221300000";
    case zqRéel_4:
    case zqRéel_8:
      return "2222100000";
    case zqEntierSystème:
      // The 5 is AC_SANS_COMPTE: a system integer given to a 4-byte parameter isn't exact, so the
      // search goes on, but it adds to neither count.
      return "2513300000";
    case zqHandle:
      return "2333300000";
    case zqChaîne:
      return "0000011001";
    case zqChaîneUnicode:
    case zqCaractère:
    case zqTexteAnsi:
    case zqSourceDeDonnées:
    case zqDate:
    case zqHeure:
    case zqDateHeure:
    case zqDurée:
      return "0000011000";
    case zqBuffer:
      return "0000011100";
    case zqBloc:
      return "0000000010";
    case zqMémoBinaire:
      return "0000000001";
    default:
      return "0000000000";
  }
}

constexpr bool bEntre(uint8_t n, uint8_t nPremier, uint8_t nDernier) {
  return n >= nPremier && n <= nDernier;
}
constexpr bool bTexte(uint8_t nType) {
  return bEntre(nType, zqCaractère, zqChaîneASCIIZ);
}

/// Of simple types. bLarge: numbers and texts may stand for each other.
Accord SelonTable(uint8_t nType, int nColonne, bool bLarge) {
  const bool bNombre = nColonne < 5, bColonneTexte = nColonne == 5 || nColonne == 6;
  if (bLarge) {
    // A Boolean then fits every numeric column exactly, where the table would call it a conversion
    // for all but column 0.
    if (nType == zqBooléen && bNombre) return AC_EXACT;
    if (bEntre(nType, zqBooléen, zqHandle) && bColonneTexte) return AC_CONVERSION;
    const bool bLisible = bEntre(nType, zqCaractère, zqChaîne) || bEntre(nType, zqDate, zqDurée);
    // Column 0 is left out, so a text still isn't taken for a Boolean: the table gives 0 there.
    if (bLisible && bNombre && nColonne > 0) return AC_CONVERSION;
  }
  return static_cast<Accord>(pszAccords(nType)[nColonne] - '0');
}

Accord CompareSimple(uint8_t nParametre, bool bLarge, const SValeurVM& argument, CVM& vm) {
  uint8_t nType = argument.stType.wCode;
  // A reference counts as the type of the value it leads to. The value is read into a copy, so the
  // cell on the stack remains a reference, and the copy is released afterwards. A failed read
  // gives type 0, which the next test refuses, and its error stays in the local object.
  if (argument.stType.wCodeNu() == zqReferenceElement) {
    CXError erreur;
    SValeurVM lue;
    SValeurVM::Copie(argument, lue);
    nType = lue.bLitElement(&vm, &erreur) ? lue.stType.wCode : 0;
    lue.Libere(&vm);
  }
  if (!bEntre(nType, zqBooléen, zqVariant) && nType != kToutType) return AC_NON;
  if (nType == nParametre) return AC_EXACT;
  if (nParametre == zqVariant) return AC_CONVERSION_PROCHE;
  const int nPlace = nColonne(nParametre);
  // kToutType gets this far only for a parameter that is neither a variant nor of that type
  // itself, and is refused. So is any other type where the parameter has no column.
  return nType == kToutType || nPlace < 0 ? AC_NON : SelonTable(nType, nPlace, bLarge);
}

/// Whether the text names an object of the program.
bool bNommeObjet(const SValeurVM& argument, CVM& vm) {
  if (argument.stType.wCodeNu() != zqChaîne) return false;
  // The lookup hands over a reference to the object, so it is released at once; afterwards the
  // pointer is only compared with null.
  IObjetModule* const piObjet = nChercheIdentifiant(argument.Chaine().pszTexte(), vm, 0, false, true);
  if (piObjet) piObjet->Release();
  return piObjet != nullptr;
}

/// Parameters that take objects, names of them, or elements.
Accord CompareObjet(uint8_t nParametre, const CDescriptionType* pclClasse, const SValeurVM& argument,
                    CVM& vm) {
  CElement* const pclElement =
      argument.stType.wCodeNu() == zqReferenceElement ? argument.Contenu<CElement*>() : nullptr;
  const int32_t eGenre = pclElement ? pclElement->eGetGenreElement() : 0;
  const bool bPropriete = eGenre == GE_PROPRIETE_CHAMP || eGenre == GE_PROPRIETE_PAGE;
  // Here the element is asked for its type without its value being read. A plain value has no
  // element and gives genre 0, so the tests for properties fail for it.
  const uint8_t nType = pclElement ? pclElement->wGetTypeValeur() : argument.stType.wCode;
  const auto Selon = [=](bool bConversion) {
    return nType == nParametre ? AC_EXACT : bConversion ? AC_CONVERSION : AC_NON;
  };
  switch (nParametre) {
    case zqHandle:
    case 38:
    case 41:
    case 42:
    case 43:
    case 44:
      return bPropriete ? AC_CONVERSION : Selon(nType == zqChaîne);
    case 66:
      // A text that names an existing object is exact, any other zqChaîne is a conversion, so a
      // syntax taking an object wins over one that would have to convert the name.
      return eGenre == GE_PROPRIETE_OBJET || bNommeObjet(argument, vm) ? AC_EXACT : Selon(nType == zqChaîne);
    case 39:
    case 48:
    case 49:
    case 56:
    case 59:
    case 63:
    case 67:
    case 68:
    case 84:
    case 91:
    case 101:
    case 102:
    case 105:
    case 106:
    case 114:
    case 115:
      return Selon(bTexte(nType));
    case 45:
    case 46:
    case 57:
      return bPropriete && !pclElement->bNumeroProprieteDefini() ? AC_EXACT : Selon(bTexte(nType));
    case 47:
      return Selon(bTexte(nType) || bEntre(nType, zqEntierSansSigne_1, zqEntier_8) ||
                   nType == zqEntierSystème);
    case zqDescriptionFichier:
    case zqDescriptionRubrique:
    case zqDescriptionLiaison:
    case zqConnexion:
      // Only a variable may stand for these; a plain value of the same type was already accepted
      // in Compare.
      return eGenre == GE_VARIABLE ? Selon(false) : AC_NON;
    case zqPolice:
      return pclElement ? Selon(false) : AC_NON;
    case 58:
    case 64:
    case 82:
      return nType == zqTableau || nType == zqBlocPorteurs ? AC_EXACT : AC_NON;
    case 69:
      return nType == zqConnexion ? AC_EXACT : Selon(bTexte(nType));
    case zqTypeAvancé: {
      const auto pfnPlace = ActionsType(zqTypeAvancé).pfnPlaceDescription;
      void* const pObjet = argument.pclGetObjet();
      CDescriptionType** const ppclClasse = pObjet && pfnPlace ? pfnPlace(pObjet) : nullptr;
      // The class must be the very same description; a derived class doesn't match. No object, no
      // description or no class asked for means no fit.
      return pclClasse && ppclClasse && *ppclClasse == pclClasse ? AC_EXACT : AC_NON;
    }
    default:
      return AC_NON;
  }
}

Accord Compare(uint32_t nCode, const SValeurVM& argument, CVM& vm) {
  const uint8_t nParametre = gtabCodesParametres[nCode & 0xFF];
  // This comes before the comparison of types below, which would accept an object of any class.
  // Where the class is unknown, that comparison decides alone.
  if (nParametre == zqTypeAvancé && gpfnClasseParametre) {
    if (const CDescriptionType* const pclClasse = gpfnClasseParametre(nCode))
      return CompareObjet(nParametre, pclClasse, argument, vm);
  }
  if (nParametre == kObjetVariant) return AC_CONVERSION;
  if (nParametre == static_cast<uint8_t>(argument.stType.wCode)) return AC_EXACT;
  // zqHandle lies within the range but also takes properties and texts, so it goes to
  // CompareObjet.
  if (bEntre(nParametre, zqBooléen, zqVariant) && nParametre != zqHandle)
    return CompareSimple(nParametre, nCode & STSyntaxeFonction::SF_CONVERTIT, argument, vm);
  return CompareObjet(nParametre, nullptr, argument, vm);
}

/// The conversions that a syntax needs; the first kind weighs more than any number of the second.
struct SConversions {
  bool bPossible = false;
  bool bExacte = true;
  uint32_t nLointaines = 0, nProches = 0;

  bool operator<(const SConversions& autre) const {
    // Compares the distant conversions first: (0, 5) is better than (1, 0).
    return std::tie(nLointaines, nProches) < std::tie(autre.nLointaines, autre.nProches);
  }
};

SConversions Evalue(const STSyntaxeFonction& stSyntaxe, uint32_t nArguments, CVM& vm) {
  SConversions conversions;
  const uint32_t nParametres = stSyntaxe.nParametres & STSyntaxeFonction::SF_NOMBRE;
  const bool bListe = stSyntaxe.nParametres & STSyntaxeFonction::SF_LISTE;
  if (!stSyntaxe.pfnEntree || nArguments < nParametres || (nArguments > nParametres && !bListe))
    return conversions;
  // A syntax with a list is never exact, even if every argument is, so a later one with a fixed
  // count can still be chosen.
  conversions.bExacte = !bListe;
  for (uint32_t i = 0; i < nParametres; ++i) {
    // Entry 0 of the signature is the result, so parameters start at 1. Cells count from the top
    // of the stack: with three arguments the first is cell 3 and the last cell 1. Arguments beyond
    // the declared ones aren't checked.
    const Accord eAccord = Compare(stSyntaxe.pnSignature[1 + i], vm.Cellule(nArguments - i), vm);
    if (eAccord == AC_NON) return conversions;
    conversions.bExacte &= eAccord == AC_EXACT;
    conversions.nLointaines += eAccord == AC_CONVERSION;
    conversions.nProches += eAccord == AC_CONVERSION_PROCHE;
  }
  conversions.bPossible = true;
  return conversions;
}

}  // namespace

bool bChoisitSyntaxe(const STFonctionComposant& stFonction, uint32_t nArguments, CVM& vm, CXError* pclErreur,
                     uint32_t& nSyntaxe) {
  SConversions meilleures;
  const std::span syntaxes(stFonction.pstSyntaxes, stFonction.pstSyntaxes ? stFonction.nSyntaxes : 0);
  // A function without any syntax doesn't stop here but ends in error 1037.
  if (!syntaxes.empty() && std::ranges::none_of(syntaxes, [](const auto& st) { return st.pfnEntree; })) {
    nSyntaxe = 0;
    return true;
  }
  for (uint32_t i = 0; i < syntaxes.size(); ++i) {
    const SConversions conversions = Evalue(syntaxes[i], nArguments, vm);
    if (!conversions.bPossible) continue;
    // Equal sums keep the earlier syntax. With (1, 0), (0, 2) and (0, 2) in this order, the second
    // replaces the first and the third is passed over.
    if (!conversions.bExacte && meilleures.bPossible && !(conversions < meilleures)) continue;
    nSyntaxe = i;
    if (conversions.bExacte) return true;
    meilleures = conversions;
  }
  if (meilleures.bPossible) return true;
  // nSyntaxe hasn't been written when nothing fits.
  if (pclErreur) {
    pclErreur->SetErreur(1037, stFonction.pszNom());
    pclErreur->AjouteInfoDev("Fonction (%1!d!,%2!d!)", stFonction.nComposant, stFonction.nFonction);
  }
  return false;
}
