/*
 * Checks the cell that holds a value with its type: setting, copying, moving, replacing and
 * releasing. Texts and memos share one block by reference count, each numeric copy is separate,
 * and object types leave sharing and releasing to actions registered for their code. Cells that
 * own something are released by hand with Libere. The action table is global, so whoever registers
 * actions here also puts the old ones back.
 */
#include "values/Valeur.h"

#include "foundation/errors/texts/FicheTextes.h"
#include "foundation/strings/Chaine.h"
#include "platform/automation.h"
#include "values/ActionsTypes.h"
#include "values/DescriptionType.h"
#include "values/dynamic/ValeurDynamique.h"
#include "values/numbers/AllocateurNumerique.h"

namespace {

CVM* const kVM = reinterpret_cast<CVM*>(0x100);  // only handed on

// The caller owns the text in the returned cell and has to end it with Libere or hand it on.
SValeurVM Texte(const char* pszTexte) {
  SValeurVM valeur;
  valeur.SetChaine(CXChaine(pszTexte));
  return valeur;
}

TEST(Valeur, ReleaseFlagsAndNeedsOfStorageFollowTheTypes) {
  // The loop runs over all 256 codes, so a code absent from one of these tables must answer false
  // or 0. A new code with a property needs an entry here as well.
  const std::set<int> avecLiberation = {13, 16, 17, 19, 20, 21, 22, 23, 24,  25,  26,  27, 28,
                                        29, 30, 31, 32, 34, 35, 36, 37, 53,  54,  55,  58, 61,
                                        62, 64, 65, 70, 71, 72, 82, 83, 103, 111, 112, 113};
  const std::map<int, int> stockage = {{16, 14}, {19, 14},  {20, 15}, {24, 1},  {25, 1},  {26, 1},  {28, 14},
                                       {30, 2},  {31, 3},   {32, 14}, {34, 15}, {35, 3},  {36, 15}, {37, 3},
                                       {53, 15}, {54, 15},  {55, 15}, {61, 15}, {62, 15}, {65, 15}, {70, 15},
                                       {72, 2},  {103, 15}, {111, 3}, {113, 15}};
  const std::map<int, int> pile = {{1, 4}, {2, 4},  {3, 4},  {4, 4},  {5, 8},  {6, 4},  {7, 4}, {8, 4},
                                   {9, 8}, {11, 4}, {12, 8}, {14, 4}, {16, 4}, {17, 4}, {19, 4}};
  for (int i = 0; i < 256; ++i) {
    EXPECT_EQ(ProprietesType(i).bLiberation, avecLiberation.count(i)) << i;
    EXPECT_EQ(ProprietesType(i).nStockage, stockage.count(i) ? stockage.at(i) : 0) << i;
    EXPECT_EQ(ProprietesType(i).nTaillePile, pile.count(i) ? pile.at(i) : 0) << i;
  }
}

TEST(Valeur, CopiesShareTheirText) {
  SValeurVM texte = Texte("abc"), copie, nulle;
  // A flag travels with the copy: 0x0100 and code 19 give the 0x0113 expected below.
  texte.stType.wCode |= 0x0100;
  SValeurVM::Copie(texte, copie);
  EXPECT_EQ(copie.pContenu(), texte.pContenu());
  texte.Libere(kVM);
  EXPECT_EQ(texte.stType.wCode, 0);
  EXPECT_EQ(texte.nLiberation, 0u);
  // The second release finds an empty cell and must do nothing; another decrement would take the
  // block away from copie.
  texte.Libere(kVM);
  EXPECT_EQ(copie.stType.wCode, 0x0113);
  EXPECT_STREQ(copie.Chaine().pszTexte(), "abc");
  copie.Libere(kVM);

  nulle.SetChaine({}, zqBuffer);
  SValeurVM::Copie(nulle, copie);
  EXPECT_EQ(copie.stType.wCode, 28);
  copie.Libere(kVM);
}

TEST(Valeur, MovesAndReplaces) {
  SValeurVM cible = Texte("old"), source = Texte("new");
  // With the same cell on both sides, releasing the target first would lose the text that is about
  // to be moved.
  SValeurVM::Remplace(source, source, kVM);
  SValeurVM::Deplace(source, source);
  EXPECT_STREQ(source.Chaine().pszTexte(), "new");
  // The old text is given up and the new one changes hands. The source is left empty, so only
  // cible releases the text.
  SValeurVM::Remplace(cible, source, kVM);
  EXPECT_STREQ(cible.Chaine().pszTexte(), "new");
  EXPECT_EQ(source.stType.wCode, 0);
  EXPECT_EQ(source.nLiberation, 0u);
  cible.Libere(kVM);
}

TEST(Valeur, EachCopyHasANumericOfItsOwn) {
  SValeurVM valeur, copie;
  valeur.Set(zqNumérique, gclAllocateurNumerique.pclAlloue());
  EXPECT_EQ(valeur.Contenu<CNumerique*>()->nSetTexteA("12.5"), 0);
  SValeurVM::Copie(valeur, copie);
  // Changing the original after the copy would show in rCopie if both cells used the same numeric.
  EXPECT_EQ(valeur.Contenu<CNumerique*>()->nSetTexteA("7"), 0);
  double rCopie = 0;
  copie.Contenu<CNumerique*>()->nVersReel8(rCopie);
  EXPECT_EQ(rCopie, 12.5);
  valeur.Libere(kVM);
  copie.Libere(kVM);

  // Copying a null numeric creates a real one, so whoever gets the copy finds an object of
  // precision 38 instead of a null pointer.
  valeur.Set<CNumerique*>(zqNumérique, nullptr);
  SValeurVM::Copie(valeur, copie);
  ASSERT_NE(copie.pContenu(), nullptr);
  EXPECT_EQ(copie.Contenu<CNumerique*>()->nGetPrecision(), 38);
  copie.Libere(kVM);
}

TEST(Valeur, PlainTypesOwnTheirContent) {
  SValeurVM memo, variant, porteurs, copie;
  memo.Set(zqMémoBinaire, new CXFicheTextes);
  // A fresh memo counts no reference, so the one for the cell is added by hand. The copy adds
  // another and the release takes one away, which leaves the 1 checked below.
  memo.Contenu<CXFicheTextes*>()->AjouteReference();
  SValeurVM::Copie(memo, copie);
  memo.Libere(kVM);
  EXPECT_EQ(copie.Contenu<CXFicheTextes*>()->m_nReferences, 1);
  copie.Libere(kVM);

  // The block and the text inside it pass to the cell, so the test frees neither of them itself.
  auto* pstVariant = static_cast<platform::Variant*>(malloc(sizeof(platform::Variant)));
  platform::init(*pstVariant);
  pstVariant->kind = platform::kText;
  pstVariant->text = platform::make_text(u"abc", 3);
  variant.Set(zqVariantAlloue, pstVariant);
  SValeurVM::Copie(variant, copie);
  variant.Libere(kVM);
  EXPECT_EQ(std::u16string(copie.Contenu<platform::Variant*>()->text), u"abc");
  copie.Libere(kVM);

  auto* pclPorteurs = static_cast<CValeurDynamique*>(malloc(2 * sizeof(CValeurDynamique)));
  // malloc constructs nothing, so both holders need a constructor before one of them is assigned a
  // text.
  std::uninitialized_default_construct_n(pclPorteurs, 2);
  pclPorteurs[1].SetChaineSz("abc");
  porteurs.Set(zqBlocPorteurs, pclPorteurs);
  // Stores the count of 2 at offset 4, behind the pointer, where the release can learn how many
  // holders the block has.
  porteurs.SetContenu(2, 4);
  porteurs.Libere(kVM);
}

/// The owner of a type of objects, as later subsystems are.
struct SObjet {
  int nReferences = 1;
  CDescriptionType* pclClasse;
};

class CClasse final : public CDescriptionType {
 public:
  void Detruit(uint32_t) override {}
  int32_t nReferences() const { return m_nReferences; }
};

SValeurVM* g_pclRencontree;  // the cell that program code meets during a release

// These actions only move the count in SObjet and free nothing, so the tests can read it after the
// last release. An object without a class yields no place for a description.
const SActionsType kActionsObjet = {
    .pfnLibere =
        [](SValeurVM& valeur, CVM* pclVM) {
          EXPECT_EQ(pclVM, kVM);
          if (g_pclRencontree) {
            // The cell must be empty before the owner's action runs, because that action may reach
            // the same cell and write to it. The 7 stored here has to survive the rest of Libere.
            EXPECT_EQ(g_pclRencontree->stType.wCode, 0);
            g_pclRencontree->SetEntier(7);
          }
          --valeur.Contenu<SObjet*>()->nReferences;
        },
    .pfnPartage = [](SValeurVM& copie) { ++copie.Contenu<SObjet*>()->nReferences; },
    .pfnPlaceDescription = [](void* pObjet) -> CDescriptionType** {
      auto* pstObjet = static_cast<SObjet*>(pObjet);
      return pstObjet->pclClasse ? &pstObjet->pclClasse : nullptr;
    }};

class ValeurObjet : public testing::TestWithParam<uint16_t> {
 protected:
  // The old actions are fetched in the initializer, before the body overwrites them; the
  // destructor puts them back for the same code.
  ValeurObjet() : m_stAnciennes(ActionsType(GetParam())) { SetActionsType(GetParam(), kActionsObjet); }
  ~ValeurObjet() override { SetActionsType(GetParam(), m_stAnciennes); }

  SActionsType m_stAnciennes;
};

TEST_P(ValeurObjet, IsSharedAndReleasedByItsOwner) {
  SObjet stObjet{1, nullptr};
  SValeurVM valeur, copie, nulle;
  valeur.Set(GetParam(), &stObjet);
  valeur.nLiberation = 1;
  // The count goes from 1 to 2 with the copy, back to 1 with the first release, and to 0 when
  // Remplace gives up what copie held.
  SValeurVM::Copie(valeur, copie);
  EXPECT_EQ(stObjet.nReferences, 2);
  g_pclRencontree = &valeur;
  valeur.Libere(kVM);
  g_pclRencontree = nullptr;
  EXPECT_EQ(valeur.Contenu<int32_t>(), 7);
  SValeurVM::Remplace(copie, valeur, kVM);
  EXPECT_EQ(stObjet.nReferences, 0);

  nulle.Set<void*>(GetParam(), nullptr);
  nulle.nLiberation = 1;
  // The release action would dereference the null object, so Libere must not call it here, even
  // with nLiberation set.
  nulle.Libere(kVM);
}

INSTANTIATE_TEST_SUITE_P(Codes, ValeurObjet,
                         testing::Values(32, 37, 53, 57, 58, 61, 62, 65, 70, 72, 82, 89, 109, 111, 113, 4130,
                                         4132, 0xFE00));

TEST(Valeur, InstancesAndObjectsBringTheirClass) {
  const SActionsType stInstances = ActionsType(37), stObjets = ActionsType(111);
  SetActionsType(37, kActionsObjet);
  SetActionsType(111, kActionsObjet);
  CClasse classe, base;
  CDescriptionType* pclBase = &base;
  SObjet stObjet{1, &classe}, stSansClasse{1, nullptr};
  const auto Instance = [](SObjet& st) { return reinterpret_cast<CInstanceClasse*>(&st); };

  SValeurVM valeur;
  valeur.SetInstance(Instance(stObjet));
  // The second part of the content, at offset 4, is the address of the class field inside the
  // object, not the class itself. The cell takes one reference on the class and one on the object.
  EXPECT_EQ(valeur.Contenu<CDescriptionType**>(4), &stObjet.pclClasse);
  EXPECT_EQ(classe.nReferences(), 1);
  EXPECT_EQ(stObjet.nReferences, 2);
  valeur.Libere(kVM);
  EXPECT_EQ(classe.nReferences(), 0);
  // A class place passed by the caller wins over the one found in the object, so the type names
  // base.
  valeur.SetInstance(Instance(stObjet), &pclBase);
  EXPECT_EQ(valeur.stType.pDescription<CDescriptionType>(), &base);
  valeur.Libere(kVM);
  EXPECT_EQ(stObjet.nReferences, 1);

  // A null instance and one without a class give the same result: a cell that keeps code 37 but
  // has nothing to release.
  for (CInstanceClasse* pclInstance : {static_cast<CInstanceClasse*>(nullptr), Instance(stSansClasse)}) {
    valeur.SetInstance(pclInstance, &pclBase);
    EXPECT_EQ(valeur.stType.wCode, 37);
    EXPECT_EQ(valeur.pContenu(), nullptr);
    EXPECT_EQ(valeur.nLiberation, 0u);
  }

  // SetObjet takes over the reference the caller had instead of adding one: the count stays 1 and
  // drops to 0 on release, where SetInstance had raised it to 2.
  valeur.SetObjet(reinterpret_cast<CWrapperObjet*>(&stObjet));
  EXPECT_EQ(stObjet.nReferences, 1);
  EXPECT_EQ(classe.nReferences(), 1);
  valeur.Libere(kVM);
  valeur.SetObjet(nullptr);
  valeur.Libere(kVM);
  EXPECT_EQ(stObjet.nReferences, 0);

  // Here the description passed in is counted, and releasing the cell gives that reference back.
  valeur.SetStructure(&base, &stObjet);
  EXPECT_EQ(base.nReferences(), 1);
  valeur.Libere(kVM);
  EXPECT_EQ(base.nReferences(), 0);
  SetActionsType(37, stInstances);
  SetActionsType(111, stObjets);
}

}  // namespace
