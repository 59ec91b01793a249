/*
 * Checks the elements that refer to an object, by counting the references they take and give back.
 * The action tables of types 37 and 72 are replaced so that sharing and freeing a value change a
 * plain counter in Objet. Each test follows the count through the element, its values and its
 * interface, and expects nothing left at the end.
 */
#include "elements/references/ElementRefObjet.h"

#include "composites/ReferenceObjet.h"
#include "values/ActionsTypes.h"

namespace {

struct Objet {
  int nReferences = 0;
  CDescriptionType* pclClasse = nullptr;
};

// The code is a template parameter because the actions are plain function pointers and cannot
// capture it.
template <uint16_t wCode>
constexpr SActionsType kActions = {
    .pfnLibere = [](SValeurVM& valeur, CVM*) { --valeur.Contenu<Objet*>()->nReferences; },
    .pfnPartage = [](SValeurVM& copie) { ++copie.Contenu<Objet*>()->nReferences; },
    .pfnPlaceDescription = [](void* p) { return &static_cast<Objet*>(p)->pclClasse; },
    .pfnReference =
        [](const SValeurVM& valeur, STReferenceObjet& st) {
          ++valeur.Contenu<Objet*>()->nReferences;
          st = {wCode, valeur.pContenu(), nullptr, nullptr};
        },
};

class ElementRefObjet : public testing::Test {
 protected:
  // The tables are shared by the whole program, so the old actions are saved before the body
  // replaces them, and the destructor puts them back for other tests.
  ElementRefObjet() : m_stInstances(ActionsType(37)), m_stExternes(ActionsType(72)) {
    SetActionsType(37, kActions<37>);
    SetActionsType(72, kActions<72>);
  }
  ~ElementRefObjet() override {
    SetActionsType(37, m_stInstances);
    SetActionsType(72, m_stExternes);
  }

  SActionsType m_stInstances, m_stExternes;
  Objet objet;
};

TEST_F(ElementRefObjet, StandsForItsObject) {
  for (const bool bInstance : {true, false}) {
    // The cast to an instance is good for this test because the actions set above treat the
    // pointer as an Objet.
    CElement* const pclElement =
        bInstance
            ? static_cast<CElement*>(new CElementRefInstance(reinterpret_cast<CInstanceClasse*>(&objet)))
            : new CElementRefObjetExterne(&objet);
    EXPECT_EQ(objet.nReferences, 1);
    EXPECT_EQ(pclElement->eGetGenreElement(), bInstance ? 23 : 27);
    EXPECT_EQ(pclElement->wGetTypeValeur(), bInstance ? 37 : 72);
    SValeurVM valeur;
    EXPECT_EQ(pclElement->bGetValeur(&valeur, nullptr, nullptr), 1);
    EXPECT_EQ(valeur.pContenu(), &objet);
    // One reference is the element's, one the value's; Libere gives the second back.
    EXPECT_EQ(objet.nReferences, 2);
    valeur.Libere(nullptr);
    STReferenceObjet stReference;
    EXPECT_EQ(pclElement->bCreeInstance(&stReference, nullptr, nullptr), 1);
    EXPECT_EQ(stReference.pObjet, &objet);
    // The reference record took one too, through pfnReference, and it is given back by hand.
    --objet.nReferences;
    EXPECT_EQ(pclElement->Release(), 0);
    EXPECT_EQ(objet.nReferences, 0);
  }
}

TEST_F(ElementRefObjet, MayStandForNone) {
  auto* const pclElement = new CElementRefObjetExterne(nullptr);
  SValeurVM valeur;
  // The actions above would follow the null pointer, so the element must not call them to count;
  // the value still carries its type.
  EXPECT_EQ(pclElement->bGetValeur(&valeur, nullptr, nullptr), 1);
  EXPECT_EQ(+valeur.stType.wCode, 72);
  EXPECT_EQ(valeur.pContenu(), nullptr);
  pclElement->Release();
}

TEST_F(ElementRefObjet, ItsInterfaceKeepsItAndKnowsItsEqual) {
  Objet autre;
  auto* const pclPremier = new CElementRefObjetExterne(&objet);
  auto* const pclSecond = new CElementRefObjetExterne(&objet);
  auto* const pclAutre = new CElementRefObjetExterne(&autre);
  // Drops the test's own reference to the element, so that from here on the interface alone keeps
  // it alive.
  const auto Interface = [](CElement* pclElement) {
    auto* const pi = static_cast<IObjetDynamique*>(pclElement->piGetInterface(nullptr, nullptr));
    pclElement->Release();
    return pi;
  };
  IObjetDynamique *const piPremier = Interface(pclPremier), *const piSecond = Interface(pclSecond),
                         *const piAutre = Interface(pclAutre);
  // Two different elements are equal when they refer to the same object; null equals none.
  EXPECT_EQ(piPremier->bEstMemeObjet(piSecond), 1);
  EXPECT_EQ(piPremier->bEstMemeObjet(piAutre), 0);
  EXPECT_EQ(piPremier->bEstMemeObjet(nullptr), 0);
  // A result of 0 shows that the interface held the last reference, and with it the one on the
  // object.
  for (IObjetDynamique* pi : {piPremier, piSecond, piAutre}) EXPECT_EQ(pi->Release(), 0);
  EXPECT_EQ(objet.nReferences + autre.nReferences, 0);
}

}  // namespace
