/*
 * Checks how typed memory cells are initialised, copied, assigned and released, and who holds a
 * reference to what lies in them. A test builds a Place for a type code, runs the storage
 * functions on it with the fixture's machine, then compares the cells or the counters of the
 * objects. Object types go through a table of actions that a Proprietaire receives for a code.
 * Those actions are plain function pointers without captures, so they share data with the tests
 * through globals, which have to be reset before the locals they point to are gone.
 */
#include "values/storage/VieStockage.h"

#include "Place.h"
#include "Proprietaire.h"
#include "foundation/records/Descripteurs.h"
#include "foundation/serialisation/SerialBuffer.h"
#include "foundation/strings/Chaine.h"
#include "foundation/system/DescriptionPolice.h"
#include "host/LienExecution.h"
#include "interpreter/VM.h"
#include "support/Machine.h"
#include "values/DescriptionType.h"
#include "values/storage/Stockage.h"

namespace {

template <class T>
T Lit(const void* p) {
  T valeur;
  memcpy(&valeur, p, sizeof valeur);
  return valeur;
}
template <class T>
void Ecrit(void* p, T valeur) {
  memcpy(p, &valeur, sizeof valeur);
}

class VieStockage : public testing::Test {
 protected:
  // The machine is made on the heap and counted: this reference keeps it through the test, and the
  // destructor gives it back in place of a delete.
  VieStockage() {
    vm.AddRef();
    EXPECT_TRUE(vm.__bReservePile());
  }
  ~VieStockage() override { vm.Release(); }

  bool bInit(Place& place) {
    return bInitTableauStockage(vm, place.m_stType, place, place.m_nombre, false, "name", nullptr);
  }

  CVM& vm = *new CVM({});
};

/// An object as its owner counts it.
struct SObjet {
  int nReferences = 0;
};
SObjet* g_pstNouvel;          // what the owner makes
std::vector<void*> g_tabVus;  // what the storage held during each release
// The cell that pfnLibere looks into; null turns the recording off.
uint8_t* g_pStockage;

// Sharing adds one and releasing takes one, but nothing is freed, so a test can still read the
// counter after the last reference has gone. With g_pstNouvel null the initialisation stores null
// and answers false.
const SActionsType kActions = {
    .pfnLibere =
        [](SValeurVM& valeur, CVM*) {
          --valeur.Contenu<SObjet*>()->nReferences;
          if (g_pStockage) g_tabVus.push_back(Lit<void*>(g_pStockage));
        },
    .pfnPartage = [](SValeurVM& copie) { ++copie.Contenu<SObjet*>()->nReferences; },
    .pfnInitialiseStockage =
        [](CVM&, const STypeVM&, void* pStockage, bool, const char*, const CXPorteurDescripteurs*) {
          if (g_pstNouvel) ++g_pstNouvel->nReferences;
          Ecrit(pStockage, g_pstNouvel);
          return g_pstNouvel != nullptr;
        },
};

TEST_F(VieStockage, DatesStartNowOrWhereTheProgramWants) {
  ContexteEssai contexte;
  STLienExecution lien;
  lien.pclOrigine = &contexte.m_origine;
  vm.m_pstLien = &lien;
  contexte.m_stDateHeureParDefaut = {true, "20240229", "1200"};
  // Code 25 fills "1200" up to nine digits, 120000000, and code 26 is the eight digits of the date
  // followed by those nine.
  const std::pair<uint16_t, const char*> tabCas[] = {
      {24, "20240229"}, {25, "120000000"}, {26, "20240229120000000"}};
  for (const auto& [wCode, pszTexte] : tabCas) {
    Place place({wCode}, 3);
    EXPECT_TRUE(bInit(place));
    for (int i = 0; i < 3; ++i) EXPECT_EQ(place.texte(i), pszTexte);
  }
  contexte.m_stDateHeureParDefaut = {};
  Place date({24});
  EXPECT_TRUE(bInit(date));
  // Year, month and day in this order compare as text just as the dates do, so a present day after
  // 29 February 2024 is greater.
  EXPECT_GT(date.texte(), "20240229");
  // The link is a local of this test, while the machine lives until the fixture goes.
  vm.m_pstLien = nullptr;
}

TEST_F(VieStockage, EveryTypeHasAFirstValue) {
  Place nom({20}), variant({31}, 2), police({65}), entier({8}), fixe({22, 3});
  for (Place* pclPlace : {&nom, &variant, &police, &entier, &fixe}) EXPECT_TRUE(bInit(*pclPlace));
  EXPECT_EQ(nom.texte(), "name");
  bool bVide = false;
  EXPECT_TRUE(bValeurEstVide(variant, {31}, bVide, &vm, nullptr));
  EXPECT_TRUE(bVide);
  EXPECT_STREQ(police.brut<CXDescriptionPolice*>()->m_szNom, "Arial");

  // Without their owners objects can't be made.
  for (const uint16_t wCode : {34, 36, 37, 53, 61, 70, 111, 113}) {
    // Emptied for each code, so that a 1001 left by the code before can't pass for a new one.
    vm.m_clErreur.Vide();
    Place place({wCode});
    EXPECT_FALSE(bInit(place)) << wCode;
    EXPECT_EQ(vm.m_clErreur.m_nErreur, 1001u);
  }
}

TEST_F(VieStockage, CutsAreNoErrorsOfTheProgram) {
  SValeurVM valeur;
  valeur.SetChaine(CXChaine("abcde"));
  Place texte({19, 3});
  // Five characters go into a cell for three. The write answers 2 and the machine stays in
  // kMarche, although it was handed the machine's own error object.
  EXPECT_EQ(EcritStockage(texte, {19, 3}, valeur, &vm, &vm.m_clErreur), 2);
  EXPECT_EQ(vm.m_nEtat, kMarche);
  valeur.Libere(&vm);
}

TEST_F(VieStockage, TextsAreSharedByCopies) {
  Place chaines({19}, 3);
  const char* tabTextes[] = {"one", "two", "three"};
  for (int i = 0; i < 3; ++i) chaines.ecrit(tabTextes[i], i);
  Place copies({19}, 3);
  EXPECT_TRUE(bCopieTableauStockage(vm, {19}, copies, chaines, 3, "", nullptr, nullptr));
  // Equal bytes mean equal pointers: the copies refer to the same texts instead of holding
  // characters of their own.
  EXPECT_EQ(copies.octets(), chaines.octets());
  EXPECT_TRUE(bAffecteStockage(copies.p(0), chaines.p(1), {19}, &vm, nullptr));
  // Assigning a cell to itself must not release the text before it has been taken again.
  EXPECT_TRUE(bAffecteStockage(copies.p(2), copies.p(2), {19}, &vm, nullptr));
  LibereTableauStockage(&vm, {19}, chaines, 3);
  // Three cells of four bytes are zeroed. The copies have their own references, so "two" and
  // "three" outlive the source.
  EXPECT_EQ(chaines.octets(), std::string(12, '\0'));
  EXPECT_EQ(copies.texte(0), "two");
  EXPECT_EQ(copies.texte(2), "three");

  Place fixes({19, 5}, 2), copiesFixes({19, 5}, 2);
  fixes.ecrit("abc", 1);
  EXPECT_TRUE(bCopieTableauStockage(vm, {19, 5}, copiesFixes, fixes, 2, "", nullptr, nullptr));
  EXPECT_EQ(copiesFixes.texte(1), "abc");
  // With a length the characters lie in the cell itself, so a release has no reference to give
  // back and leaves "abc" in place.
  LibereStockage(&vm, {19, 5}, fixes.p(1));
  EXPECT_EQ(fixes.texte(1), "abc");
}

TEST_F(VieStockage, VariantsAndFontsAreCopied) {
  Place variant({31}), copie({31});
  variant.ecrit("abc");
  EXPECT_TRUE(bCopieTableauStockage(vm, {31}, copie, variant, 1, "", nullptr, nullptr));
  variant.ecrit(5);
  EXPECT_EQ(copie.texte(), "abc");
  EXPECT_TRUE(bAffecteStockage(copie, variant, {31}, &vm, nullptr));
  EXPECT_EQ(copie.texte(), "5");

  Place police({65}), autre({65});
  EXPECT_TRUE(bInit(police) && bInit(autre));
  // The cell holds a pointer to the description, and the assignment must copy what it points to.
  // If both cells shared one description, the 7 set afterwards would show up in autre instead of
  // 20.
  police.brut<CXDescriptionPolice*>()->m_nTaille = 20;
  EXPECT_TRUE(bAffecteStockage(autre, police, {65}, &vm, nullptr));
  police.brut<CXDescriptionPolice*>()->m_nTaille = 7;
  EXPECT_EQ(autre.brut<CXDescriptionPolice*>()->m_nTaille, 20);
}

class ObjetStocke : public VieStockage, public testing::WithParamInterface<uint16_t> {};
INSTANTIATE_TEST_SUITE_P(Codes, ObjetStocke,
                         testing::Values(30, 32, 53, 61, 62, 70, 72, 111, 113, 4128, 4130, 4132, 4168, 4207));

TEST_P(ObjetStocke, EveryCopyHasAReference) {
  const uint16_t wCode = GetParam();
  // Three of the codes are served by the owner of their low byte: 4128 gives 32, 4168 gives 72 and
  // 4207 gives 111. The others, 4130 and 4132 among them, are registered as they stand.
  const uint16_t wCellule = wCode == 4128 || wCode == 4168 || wCode == 4207 ? wCode & 0xFF : wCode;
  const Proprietaire proprietaire(wCellule, kActions);
  SObjet premier{2}, second{1};
  {
    Place place({wCode}, 2), copies({wCode}, 2);
    // ecritBrut stores the pointer without counting, so the starting numbers already include these
    // cells: premier has one reference here and one outside, second has just this one.
    place.ecritBrut(&premier, 0);
    place.ecritBrut(&second, 1);
    EXPECT_TRUE(bCopieTableauStockage(vm, {wCode}, copies, place, 2, "", nullptr, nullptr));
    EXPECT_EQ(second.nReferences, 2);
    // The copy made the counters 3 and 2. Replacing premier by second in the first copy takes one
    // and adds one, which gives 2 and 3.
    EXPECT_TRUE(bAffecteStockage(copies.p(0), place.p(1), {wCode}, &vm, nullptr));
    EXPECT_EQ(premier.nReferences, 2);
    EXPECT_EQ(second.nReferences, 3);
    // Two elements with the only references of one object: it must not go in between.
    EXPECT_TRUE(bAffecteStockage(copies.p(0), copies.p(1), {wCode}, &vm, nullptr));
    EXPECT_EQ(second.nReferences, 3);

    SValeurVM valeur;
    if (wCode != 4132) {  // its owner says whether it is alive
      EXPECT_TRUE(LitStockage(place, {wCode}, valeur, nullptr));
      EXPECT_EQ(valeur.pContenu(), &premier);
      // The value read took a reference of its own; without this release premier would end at 2.
      valeur.Libere(&vm);
    }
    // Program code that runs during the release finds nothing there.
    g_pStockage = place.p(0);
    LibereStockage(&vm, {wCode}, place.p(0));
    // Turned off before the scope ends, or the destructors of the places would add to g_tabVus.
    // The list is cleared too, since it outlives this parameter's run.
    g_pStockage = nullptr;
    EXPECT_EQ(g_tabVus, std::vector<void*>{nullptr});
    g_tabVus.clear();
  }
  // premier keeps its outside reference. The three references to second went with place and
  // copies.
  EXPECT_EQ(premier.nReferences, 1);
  EXPECT_EQ(second.nReferences, 0);
}

/// Instances in their three words; they have no constructor.
const SActionsType kInstances = {
    .pfnPlaceDescription = [](void*) -> CDescriptionType** { return nullptr; },
    .pfnInitialiseStockage = kActions.pfnInitialiseStockage,
    .pfnLibereStockage =
        [](CVM*, const STypeVM&, void* pStockage) {
          // This action gets the cell, not a value, so it has to null the pointer itself; a second
          // release then finds null and counts nothing.
          if (auto* const pst = Lit<SObjet*>(pStockage)) --pst->nReferences;
          Ecrit<void*>(pStockage, nullptr);
        },
};

TEST_F(VieStockage, InstancesFollowTheirDeclaration) {
  const Proprietaire proprietaire(37, kInstances);
  SObjet instance;
  g_pstNouvel = &instance;
  // Writes one attribute as nested blocks and reads it back into a descriptor holder. DebutBloc
  // gives the mark that EcritTailleBloc needs to fill in the size, so blocks are closed from the
  // innermost outwards, and the buffer is rewound before reading.
  const auto Attributs = [](uint32_t nIdentifiant) {
    CXSerialBuffer buffer;
    const uint32_t nListe = buffer.DebutBloc();
    buffer.__FluxEcritU32(1);
    buffer.EcritTailleBloc(buffer.DebutBloc());
    buffer.__FluxEcritU32(1);
    const uint32_t nElement = buffer.DebutBloc();
    buffer.__FluxEcritU32(1);
    const uint32_t nCommun = buffer.DebutBloc();
    buffer.__FluxEcritU32(nIdentifiant).EcritSz("");
    buffer.EcritTailleBloc(nCommun);
    buffer.EcritTailleBloc(nElement);
    buffer.EcritTailleBloc(nListe);
    buffer.Rembobine();
    CXPorteurDescripteurs attributs;
    EXPECT_TRUE(attributs.bLit(buffer));
    return attributs;
  };
  const auto nDrapeaux = [&](uint16_t wCode, uint32_t nAttribut) {
    Place place({wCode});
    const CXPorteurDescripteurs attributs = Attributs(nAttribut);
    EXPECT_TRUE(bInitVariableType(vm, {wCode}, place, false, "", &attributs));
    // Read while the place still exists, because its end releases the instance.
    return place.brut<STStockageInstance>().nDrapeaux;
  };
  EXPECT_EQ(nDrapeaux(37, 18), 2u);
  EXPECT_EQ(nDrapeaux(37, 6), 0u);
  // 4133 is 37 plus 4096 and 16421 is 37 plus 16384. Either addition turns the 0 of attribute 6
  // into a 1.
  EXPECT_EQ(nDrapeaux(4133, 6), 1u);
  EXPECT_EQ(nDrapeaux(16421, 6), 1u);
  gbForceDestructeurObjetNonDynamique = true;
  EXPECT_EQ(nDrapeaux(37, 1), 2u);
  // The switch is global and would change the flags in later tests.
  gbForceDestructeurObjetNonDynamique = false;
  EXPECT_EQ(instance.nReferences, 0);

  // Without a constructor there is no instance.
  Place place({37});
  EXPECT_FALSE(bInitVariableType(vm, {37}, place, true, "", nullptr));
  EXPECT_EQ(place.brut<void*>(), nullptr);
  // The failed initialisation must not keep the reference that pfnInitialiseStockage may have
  // taken.
  EXPECT_EQ(instance.nReferences, 0);
  g_pstNouvel = nullptr;
}

}  // namespace
