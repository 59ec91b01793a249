// Which values and variables a parameter takes.

#include "elements/TableVariablesTypes.h"

#include "composites/NiveauClasse.h"
#include "elements/Element.h"
#include "foundation/errors/Error.h"
#include "foundation/records/DescriptionDimensions.h"
#include "interpreter/VM.h"
#include "values/conversion/ErreurConversion.h"

namespace {

// Keeping Signale apart from Non stops callers from overwriting a precise error with the general
// conversion error.
enum class Accord { Oui, Non, Signale };  // the last: the error is set

bool bTexte(uint16_t wCode) {
  return (wCode & 0xFF) >= zqCaractère && (wCode & 0xFF) <= zqChaîneASCIIZ;
}

// Without an error object the answer is still Signale, so a refusal stays a refusal even when
// nobody wants its text.
Accord eSignale(CXError* pclErreur, uint32_t nErreur, auto... valeurs) {
  if (pclErreur) pclErreur->SetErreur(nErreur, valeurs...);
  return Accord::Signale;
}

// Accepts the declared class itself or a class derived from it, never a base class. Two missing
// descriptions count as equal; a single missing one gives Non.
Accord eDerive(const STypeVM& stDeclare, const STypeVM& stDonne) {
  const auto* const pclDeclare = stDeclare.pDescription<CDescriptionClasse>();
  const auto* const pclDonne = stDonne.pDescription<CDescriptionClasse>();
  return pclDeclare == pclDonne || (pclDeclare && pclDonne && bDeriveDe(*pclDonne, *pclDeclare))
             ? Accord::Oui
             : Accord::Non;
}

Accord eTableau(const STypeVM& stDeclare, const STypeVM& stDonne, bool* pbConversion, CXError* pclErreur) {
  const auto* const pclDeclare = stDeclare.pDescription<CDescriptionDimensions>();
  const auto* const pclDonne = stDonne.pDescription<CDescriptionDimensions>();
  // With no dimensions known on one side there is nothing to compare, so the array is accepted.
  if (!pclDeclare || !pclDonne) return Accord::Oui;
  // Other element types are fatal only without pbConversion. With it the flag is raised and the
  // dimensions are still checked, so it may be true although the array is refused in the end.
  // Nothing here sets it to false: the caller must do that beforehand.
  if (!STypeVM::bEgal(pclDeclare->m_stTypeElement, pclDonne->m_stTypeElement)) {
    if (!pbConversion) return eSignale(pclErreur, 2337);
    *pbConversion = true;
  }
  if (pclDeclare->m_nNbDimensions != pclDonne->m_nNbDimensions) {
    return eSignale(pclErreur, 2338, pclDeclare->m_nNbDimensions, pclDonne->m_nNbDimensions);
  }
  for (int32_t i = 0; i < pclDeclare->m_nNbDimensions; ++i) {
    const int32_t nTaille = pclDeclare->m_anTailleDimension[i];
    // A declared size of -1 takes any size. Declared (-1, 5) against given (3, 4) passes at i = 0
    // and fails at i = 1, which reports dimension 2, counted from 1.
    if (nTaille != -1 && nTaille != pclDonne->m_anTailleDimension[i]) return eSignale(pclErreur, 2339, i + 1);
  }
  return Accord::Oui;
}

/// What holds for variables and values alike.
Accord eAccord(const STypeVM& stDeclare, const STypeVM& stDonne, bool* pbConversion, CXError* pclErreur) {
  const uint16_t wDeclare = stDeclare.wCodeNu(), wDonne = stDonne.wCodeNu();
  const bool bMemeDescription = stDeclare.nDescription == stDonne.nDescription;
  bool bAccord;
  switch (wDeclare) {
    case zqStructure:
      // Both descriptions are compared under the code zqStructure, so that a dynamic structure
      // matches a plain one of the same description.
      bAccord = (wDonne == zqStructure || wDonne == kStructureDynamique) &&
                STypeVM::bEgal({zqStructure, stDeclare.nDescription}, {zqStructure, stDonne.nDescription});
      break;
    case zqInstance:
      bAccord = ((wDonne == zqInstance || wDonne == kInstanceDynamique) && bMemeDescription) ||
                (wDonne == kInstanceQuelconque && (!stDonne.nDescription || bMemeDescription));
      break;
    case kInstanceDynamique:
      // This must come before eDerive, which answers Non when only the given side lacks a class.
      if (wDonne == kInstanceQuelconque && !stDonne.nDescription) return Accord::Oui;
      if ((wDonne & 0xFF) != zqInstance) return Accord::Non;
      return eDerive(stDeclare, stDonne);
    case kInstanceQuelconque:
      bAccord = (wDonne & 0xFF) == zqInstance;
      break;
    case zqTypeAvancé:
    case kObjetDynamique:
      bAccord = (wDonne & 0xFF) == zqTypeAvancé && bMemeDescription;
      break;
    case zqConteneur:
      bAccord = wDonne == zqConteneur && STypeVM::bEgal(stDeclare, stDonne);
      break;
    case kTableauDynamique:
      if (wDonne != kTableauDynamique) return Accord::Non;
      return eTableau(stDeclare, stDonne, pbConversion, pclErreur);
    case kDotNetDynamique:
      bAccord = wDonne == zqObjetDotNet;
      break;
    default:
      // Text types within the range of bTexte replace one another. For the other types here equal
      // codes are enough and descriptions are not looked at.
      bAccord = wDeclare == wDonne || (bTexte(wDeclare) && bTexte(wDonne));
  }
  return bAccord ? Accord::Oui : Accord::Non;
}

}  // namespace

AccordReference nCompatibiliteReference(CElement& element, const STypeVM& stDeclare, CVM& vm) {
  if (element.eGetGenreElement() == GE_MEMBRE_INDEXE_17) return AccordReference::Element;
  const uint16_t wDeclare = stDeclare.wCodeNu(), wDonne = element.wGetTypeValeur() & kMasqueType;
  const auto bEntier = [](uint16_t wCode) { return wCode == zqEntier_4 || wCode == zqEntierSystème; };
  if (bEntier(wDeclare) && bEntier(wDonne)) return AccordReference::Element;
  if (wDeclare == zqReferenceProcedure && wDonne != zqReferenceProcedure) return AccordReference::Copie;

  STypeVM stDonne;
  element.GetDescriptionType(&stDonne);
  Accord eReponse;
  // Associative arrays are compared here with their descriptions, because the default case of
  // eAccord would accept two of them on their code alone.
  if (wDeclare == zqTableauAssociatif && wDonne == zqTableauAssociatif) {
    eReponse = STypeVM::bEgal(stDeclare, stDonne) ? Accord::Oui : eSignale(&vm.m_clErreur, 2337);
  } else {
    // The null pointer makes eTableau refuse an array with other elements: a reference works on
    // the caller's own array, which leaves no room for a conversion.
    eReponse = eAccord(stDeclare, stDonne, nullptr, &vm.m_clErreur);
  }
  // Only Non still needs an error. The message uses stDonne, so its description is given back
  // afterwards.
  if (eReponse == Accord::Non) {
    SErreurConversion erreur = SErreurConversion::InitTypes(stDonne, stDeclare);
    erreur.pSource = element.pGetStockage();
    erreur.Signale(&vm.m_clErreur);
  }
  stDonne.Vide();
  return eReponse == Accord::Oui ? AccordReference::Element : AccordReference::Refuse;
}

bool bCompatibiliteValeur(const SValeurVM& valeur, const STypeVM& stDeclare, bool* pbConversion,
                          CXError* pclErreur) {
  const uint16_t wDeclare = stDeclare.wCodeNu(), wDonne = valeur.stType.wCodeNu();
  // Simple types pass without comparison. The test is not symmetrical: the parameter may be a
  // zqVariant itself, the value may not and goes on to the checks below.
  if (wDeclare <= zqVariant && wDonne < zqVariant) return true;
  switch (wDeclare) {
    case zqReferenceProcedure:
      if (wDonne == zqChaîne) return true;  // its name
      break;
    case zqTableauAssociatif:
      eSignale(pclErreur, 3211);
      return false;
    default:
      break;
  }
  const Accord eReponse = eAccord(stDeclare, valeur.stType, pbConversion, pclErreur);
  if (eReponse == Accord::Non) SErreurConversion::InitValeur(valeur, stDeclare).Signale(pclErreur);
  return eReponse == Accord::Oui;
}
