/*
 * Checks which definition object the engine gives for a type, a cell or a stored value. The
 * fixture installs a factory whose products expose the description they were made from, so the
 * tests can read the type back. Definitions are shared through a table and counted, and each
 * lookup hands its caller one reference to release.
 */
#include "values/DefinitionsTypes.h"

#include "elements/Variable.h"
#include "storage/Place.h"
#include "support/Valeur.h"
#include "values/Types.h"
#include "values/dynamic/Objets.h"
#include "values/storage/Stockage.h"

namespace {

/// What the language would get.
struct Definition final : IObjetReference {
  // Holds the description for as long as the definition lives. The count starts at 1 for whoever
  // called the factory.
  explicit Definition(IDescriptionObjet& description) : pDescription(&description) { description.AddRef(); }
  int32_t AddRef() override { return ++nReferences; }
  int32_t Release() override {
    // The remaining count is copied first, because the member is gone after the deletion.
    const int32_t nReste = --nReferences;
    if (!nReste) {
      pDescription->Release();
      delete this;
    }
    return nReste;
  }

  IDescriptionObjet* pDescription;
  int32_t nReferences = 1;
};

class DefinitionsTypes : public testing::Test {
 protected:
  DefinitionsTypes() {
    gstFabriqueDefinitions.pfnSimple = [](IDescriptionObjet& description) -> IObjetReference* {
      return new Definition(description);
    };
  }
  ~DefinitionsTypes() override {
    // The table keeps definitions from one call to the next; emptying it makes the next test start
    // with new ones.
    LibereDescriptionsTypes();
    gstFabriqueDefinitions = {};
  }
};

TEST_F(DefinitionsTypes, BasicTypesHaveOneEach) {
  const SDefinition premiere = pclGetDescriptionTypeSimple(14), seconde = pclGetDescriptionTypeSimple(14);
  EXPECT_EQ(premiere.eEtat, 4u);
  EXPECT_EQ(premiere.piObjet, seconde.piObjet);
  IDescriptionObjet& description = *static_cast<Definition*>(premiere.piObjet)->pDescription;
  EXPECT_EQ(description.wGetType(), 8);
  EXPECT_EQ(description.nGetTaille(), 4u);
  EXPECT_STRNE(description.pszGetNom(), "");
  premiere.piObjet->Release();
  // Three references existed: one for each lookup and one for the table. After two releases, 1 is
  // left.
  EXPECT_EQ(seconde.piObjet->Release(), 1);  // the table's own
}

TEST_F(DefinitionsTypes, ElementsTellTheTypeOfWhatTheyHold) {
  int16_t storage = 7;
  CVariable& variable = *pclCreeVariable({7}, nullptr, nullptr, &storage);
  SValeurVM valeur;
  valeur.SetEntier(7);
  const SDefinition entier = valeur.DecritType();
  EXPECT_EQ(entier.piObjet, pclGetDescriptionTypeSimple(8).piObjet);
  valeur.Set<CElement*>(0xFE00, &variable);
  // Makes the cell own the variable, so Libere at the end disposes of it.
  valeur.nLiberation = 1;
  const SDefinition court = valeur.DecritType();
  EXPECT_EQ(court.piObjet, pclGetDescriptionTypeSimple(7).piObjet);
  // Each definition was obtained twice, by DecritType and again inside the comparison, hence two
  // releases.
  for (const SDefinition& st : {entier, court}) {
    EXPECT_EQ(st.eEtat, SDefinition::DE_TROUVEE);
    st.piObjet->Release();
    st.piObjet->Release();
  }
  valeur.Libere(nullptr);
}

TEST_F(DefinitionsTypes, ValuesTellTheirType) {
  // Answers the described type, or the negated state when there is no definition: -2 stands for
  // state 2.
  const auto decrit = [](const Place& place, bool bValeur = true) {
    const SDefinition st = GetDescriptionTypeValeur(place.m_stType, bValeur ? place.p() : nullptr);
    if (!st.piObjet) return -static_cast<int>(st.eEtat);
    const int wType = static_cast<Definition*>(st.piObjet)->pDescription->wGetType();
    st.piObjet->Release();
    return wType;
  };
  Place variant({31});
  variant.ecrit("abc");
  EXPECT_EQ(decrit(variant), 19);
  EXPECT_EQ(decrit(Place({2})), 2);
  EXPECT_EQ(decrit(Place({62})), 62);
  // With a value, the empty place decides and nothing is found; without one, the type alone is
  // described.
  EXPECT_EQ(decrit(Place({4130})), -2);
  EXPECT_EQ(decrit(Place({4130}), false), 4130);
  for (const uint16_t w : {37, 111, 4132, 4133}) EXPECT_EQ(decrit(Place({w})), -2) << w;
  EXPECT_EQ(decrit(Place({58})), 0);
  // Type 7 was not asked for before in this test, so the table can't supply it and the missing
  // factory shows.
  gstFabriqueDefinitions.pfnSimple = nullptr;
  EXPECT_EQ(decrit(Place({7})), 0);
}

}  // namespace
