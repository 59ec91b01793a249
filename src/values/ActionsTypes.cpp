#include "values/ActionsTypes.h"

#include <cstdlib>

#include "elements/Element.h"
#include "foundation/Operations.h"
#include "foundation/containers/TableauMarque.h"
#include "foundation/errors/texts/FicheTextes.h"
#include "foundation/strings/TableauChaines.h"
#include "foundation/strings/TexteC.h"
#include "foundation/system/DescriptionPolice.h"
#include "platform/automation.h"
#include "values/Valeur.h"
#include "values/automation/Automation.h"
#include "values/dynamic/ValeurDynamique.h"

namespace {

constexpr uint32_t kTableauChaines = 58, kTableauEntiers = 64, kTableauPorteurs = 82;

/// Plain codes, their dynamic forms, and element references, which take the place of the dynamic form of 0.
constexpr uint32_t nRang(uint16_t wCode) {
  return (wCode & 0xFF) | (wCode & kTypeDynamique ? 0x100 : 0);
}

template <class T>
void Libere(SValeurVM& valeur, CVM*) {
  valeur.Contenu<T*>()->Release();
}
template <class T>
void Partage(SValeurVM& copie) {
  copie.Contenu<T*>()->AjouteReference();
}

// Variables and element references.
void LibereElement(SValeurVM& valeur, CVM*) {
  valeur.Contenu<CElement*>()->Release();
}
void PartageElement(SValeurVM& copie) {
  copie.Contenu<CElement*>()->AddRef();
}

void LibereObjetAutomation(SValeurVM& valeur, CVM*) {
  LibereAutomation(valeur.Contenu<IObjetAutomation*>());
}
void PartageObjetAutomation(SValeurVM& copie) {
  copie.Contenu<IObjetAutomation*>()->AddRef();
}

template <class T>
void Detruit(SValeurVM& valeur, CVM*) {
  DetruitObjet(valeur.Contenu<T*>(), 1);
}

void LibereVariant(SValeurVM& valeur, CVM*) {
  auto* pstVariant = valeur.Contenu<platform::Variant*>();
  platform::clear(*pstVariant);
  free(pstVariant);
}
void DupliqueVariant(SValeurVM& copie) {
  auto* pstCopie = static_cast<platform::Variant*>(malloc(sizeof(platform::Variant)));
  if (pstCopie) {
    platform::init(*pstCopie);
    platform::copy(*pstCopie, *copie.Contenu<platform::Variant*>());
  }
  copie.SetContenu(pstCopie);
}

// C texts that conversions made for a cell. Other cells of their types only refer to a text, without the
// release flag.
void LibereTexteC(SValeurVM& valeur, CVM*) {
  free(valeur.pContenu());
}
template <class C, C* (*pfnDuplique)(const C*)>
void DupliqueTexteC(SValeurVM& copie) {
  copie.SetContenu(pfnDuplique(copie.Contenu<const C*>()));
}

void LiberePorteurs(SValeurVM& valeur, CVM*) {
  auto* pclPorteurs = valeur.Contenu<CValeurDynamique*>();
  std::destroy_n(pclPorteurs, valeur.Contenu<uint32_t>(4));
  free(pclPorteurs);
}

constinit std::array<SActionsType, 512> gtabActions = [] {
  std::array<SActionsType, 512> tab{};
  tab[nRang(zqMémoBinaire)] = {Libere<CXFicheTextes>, Partage<CXFicheTextes>};
  tab[nRang(zqAutomation)] = {LibereObjetAutomation, PartageObjetAutomation};
  tab[nRang(zqPolice)] = {Libere<CXDescriptionPolice>, Partage<CXDescriptionPolice>};
  tab[nRang(kTableauChaines)] = {Detruit<CXTableauChaines>};
  tab[nRang(kTableauEntiers)] = {Detruit<CXTableauMarque>};
  tab[nRang(kTableauPorteurs)] = {Detruit<CXTableauPool>};
  tab[nRang(zqVariantAlloue)] = {LibereVariant, DupliqueVariant};
  tab[nRang(zqBlocPorteurs)] = {LiberePorteurs};
  tab[nRang(zqTexteAnsi)] = {LibereTexteC, DupliqueTexteC<char, SzDuplique>};
  tab[nRang(zqTexteUnicode)] = {LibereTexteC, DupliqueTexteC<char16_t, WszDuplique>};
  tab[nRang(kVariable)] = tab[nRang(zqReferenceElement)] = {LibereElement, PartageElement};
  return tab;
}();

}  // namespace

void SetActionsType(uint16_t wCode, const SActionsType& stActions) {
  gtabActions[nRang(wCode)] = stActions;
}

const SActionsType& ActionsType(uint16_t wCode) {
  return gtabActions[nRang(wCode)];
}
