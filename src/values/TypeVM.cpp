/*
 * Manages what the description word of a type holds, and answers questions of size, equality and
 * compatibility from the code and that word together. The code decides how the word is read:
 * GenreDescription sorts it into a plain number, a counted description or a name block, and Libere
 * and Copie act on the answer. A code must therefore not change while its word still holds
 * something. Sizes come from the description, a declared length or the table of Types.h, while
 * structure names and other comparisons go through hooks.
 */
#include "foundation/errors/texts/NomsTypes.h"
#include "foundation/strings/Chaine.h"
#include "foundation/strings/codecs/TexteNumerique.h"
#include "values/ActionsTypes.h"
#include "values/DescriptionType.h"
#include "values/Valeur.h"

namespace {

constexpr TaillesCible kReferenceInstance{12, 12, 20, 20, 12, 20}, kUniteUnicode{2, 2, 2, 2, 4, 4};

/// What the description word of a type is.
enum class Genre { Mot, Description, Nom };

// A code not listed here counts as Mot: Copie takes no reference for its word and Libere gives
// none back. A new type with a counted description must be added to the cases.
Genre GenreDescription(uint16_t wCode) {
  switch (wCode & kMasqueType) {
    case zqTableau:
    case zqVariableComposée:
    case zqStructure:
    case zqInstance:
    case zqReferenceProcedure:
    case zqTableauAssociatif:
    case zqObjetDotNet:
    case zqTypeAvancé:
    case zqConteneur:
    case kTableauDynamique:
    case kStructureDynamique:
    case kInstanceDynamique:
    case kDotNetDynamique:
    case kObjetDynamique:
    case kInstanceQuelconque:
      return Genre::Description;
    case kNomType:
    case kNomTypeDynamique:
      return Genre::Nom;
    default:
      return Genre::Mot;
  }
}

// Structures match by name, so two separate descriptions of one structure are equal. A null name
// becomes empty text because a string_view must not be built from a null pointer.
bool bMemeStructure(const STypeVM& a, const STypeVM& b) {
  const auto pfnNom = gstConnaissanceTypes.pfnNom;
  const auto Nom = [&](const STypeVM& st) -> std::string_view {
    const char* pszNom = pfnNom && st.nDescription ? pfnNom(st) : nullptr;
    return pszNom ? pszNom : "";
  };
  return Nom(a) == Nom(b);
}

}  // namespace

void STypeVM::Libere() {
  const STypeVM stAncien = *this;
  // Zeroed before the release, so that code reached from it finds nothing here to release a second
  // time.
  nDescription = 0;
  if (!stAncien.nDescription) return;
  switch (GenreDescription(wCode)) {
    case Genre::Description:
      return stAncien.pDescription<CDescriptionType>()->Libere();
    case Genre::Nom:
      return CXChaine::__LibereBloc(stAncien.pDescription<char>());
    case Genre::Mot:
      return;
  }
}

void STypeVM::Vide() {
  Libere();
  wCode = 0;
}

// The new reference is taken before the old one goes. Copying a type onto itself with a count of 1
// gives 2, then 1 again; the reverse order would destroy the description first.
void STypeVM::Copie(const STypeVM& source, STypeVM& cible) {
  const STypeVM stCopie = source;
  if (stCopie.nDescription) {
    switch (GenreDescription(stCopie.wCode)) {
      case Genre::Description:
        stCopie.pDescription<CDescriptionType>()->AjouteReference();
        break;
      case Genre::Nom:
        AjouteReference(SEnteteChaine::De(stCopie.pDescription<char>()).nReferences);
        break;
      case Genre::Mot:
        break;
    }
  }
  cible.Libere();
  cible = stCopie;
}

// wCode must be set beforehand, since Libere chooses by it how to release the word, now and later.
void STypeVM::SetDescription(CDescriptionType* pclDescription) {
  if (pclDescription) pclDescription->AjouteReference();
  Libere();
  nDescription = reinterpret_cast<uint32_t>(pclDescription);
}

uint32_t STypeVM::nGetTaille() const {
  switch (wCodeNu()) {
    case zqTableau:
    case zqVariableComposée:
    case zqStructure:
      return nDescription ? pDescription<CDescriptionType>()->nGetTailleDonnees() : 0;
    case 112:
      return 4;
    default:
      // Some types are stored only on this machine and have no size in the layouts.
      const uint32_t nTaille = nGetTailleCible(0);
      // For zqHandle the layout size is 0, so the answer is the 4 bytes of nTaille.
      return nTaille ? nTaille : ProprietesType(wCode).nTaille;
  }
}

// nDisposition indexes the arrays unchecked and must be 0 to 5. With a declared length of 10,
// zqChaîneUnicode takes (10 + 1) * 2 = 22 bytes in layout 0 and 44 in layout 4, while zqChaîneFixe
// has no extra character and takes 10 in layout 0.
uint32_t STypeVM::nGetTailleCible(uint32_t nDisposition) const {
  const uint32_t nLongueur = nDescription;
  const uint32_t nCaractere = ProprietesType(zqCaractère).tabTaillesCible[nDisposition];
  switch (wCodeNu()) {
    case zqNumérique:
      return nTailleMantisseNumerique(nPrecision());
    case zqChaîneUnicode:
      if (nLongueur) return (nLongueur + 1) * kUniteUnicode[nDisposition];
      break;
    case zqChaîne:
      if (nLongueur) return (nLongueur + 1) * nCaractere;
      break;
    case zqChaînePascal:
      return (nLongueur + 1) * nCaractere;
    case zqChaîneFixe:
    case zqChaîneASCIIZ:
      return nLongueur * nCaractere;
    case zqBuffer:
      if (nLongueur) return nLongueur;
      break;
    case zqTableau:
    case zqVariableComposée:
    case zqStructure:
      return nDescription ? pDescription<CDescriptionType>()->nGetTaille(nDisposition) : 0;
    case zqInstance:
    case kInstanceDynamique:
    case kInstanceQuelconque:
      return kReferenceInstance[nDisposition];
    // The table is indexed by the low byte, so kTableauDynamique would find the row of zqTableau,
    // whose sizes are 0.
    case zqTableauAssociatif:
    case zqConteneur:
    case kTableauDynamique:
    case kStructureDynamique:
      return ProprietesType(zqEntierSystème).tabTaillesCible[nDisposition];  // a pointer
    default:
      break;
  }
  return ProprietesType(wCode).tabTaillesCible[nDisposition];
}

// Whole codes are compared, so a null flag on one side alone makes the types differ.
bool STypeVM::bEgal(const STypeVM& a, const STypeVM& b) {
  if (a.wCode != b.wCode) return false;
  if (a.nDescription == b.nDescription) return true;
  const uint16_t wCode = a.wCodeNu();
  if (wCode == zqStructure || wCode == kStructureDynamique) return bMemeStructure(a, b);
  const auto pfnMemeType = ActionsType(wCode).pfnMemeType;
  return pfnMemeType && a.nDescription && b.nDescription && pfnMemeType(a, b);
}

// Not symmetric: a declared zqInstance takes a kInstanceDynamique of the same description, but a
// declared kInstanceDynamique refuses a plain zqInstance.
bool STypeVM::bCompatible(const STypeVM& declare, const STypeVM& donne) {
  const uint16_t wDeclare = declare.wCodeNu(), wDonne = donne.wCodeNu();
  const bool bMemeDescription = declare.nDescription == donne.nDescription;
  switch (wDeclare) {
    case zqInstance:
      return wDonne == kInstanceQuelconque || ((wDonne & 0xFF) == zqInstance && bMemeDescription);
    case kInstanceDynamique:
      return wDonne == kInstanceQuelconque || (wDonne == kInstanceDynamique && bMemeDescription);
    case kInstanceQuelconque:
      return wDonne == kInstanceDynamique || wDonne == kInstanceQuelconque;
    case zqTypeAvancé:
    case kObjetDynamique:
      return (wDonne & 0xFF) == zqTypeAvancé && bMemeDescription;
    case zqStructure:
    case kStructureDynamique:
      return wDonne == wDeclare && (bMemeDescription || bMemeStructure(declare, donne));
    default:
      return wDonne == wDeclare && bMemeDescription;
  }
}
