/*
 * Checks how variables share, copy and give up objects, and what they ask of the owner registered
 * for a type. A Proprietaire installs the owner's actions for one scope, and the count in SObjet
 * then shows each reference taken or returned: 1 is the test's own, 2 means that a variable holds
 * the object too. Several tests replace single actions to steer an assignment, to run code at the
 * end of an object or to supply a class. These actions are lambdas without captures, so they reach
 * the test through globals and statics.
 */
#include "Essai.h"
#include "elements/variables/Affectation.h"
#include "foundation/containers/TableauMarque.h"
#include "foundation/errors/texts/NomsTypes.h"
#include "foundation/system/DescriptionPolice.h"
#include "interpreter/VM.h"
#include "platform/settings.h"
#include "values/DescriptionType.h"
#include "values/conversion/Donnees.h"
#include "values/dynamic/ValeurDynamique.h"
#include "values/storage/VieStockage.h"

namespace {

SValeurVM Cellule(uint16_t wCode, const void* pObjet) {
  SValeurVM cellule;
  cellule.Set(wCode, pObjet);
  cellule.nLiberation = 0;  // the test keeps its reference
  return cellule;
}
// Both have the same type and content; the flag alone separates a null value from the integer 0.
const SValeurVM kNul = Cellule(8 | kTypeNull, nullptr), kEntier = Cellule(8, nullptr);

uint32_t nAffecte(CVariable& variable, const SValeurVM& valeur) {
  CXError erreur;
  return variable.bSetValeur(&valeur, nullptr, &erreur, 0) ? 0 : erreur.m_nErreur;
}

/// Variables that share an object with the values that they are given.
struct Partage {
  // The two can differ: three rows pair a value's type with the same code plus 4096, such as 32
  // with 4128.
  uint16_t wVariable, wValeur;
  bool bNul;  // a null value empties them
  // Expected for an integer, and also for a null value where that does not empty the variable.
  uint32_t nErreur;
};
class ObjetPartage : public testing::TestWithParam<Partage> {};
INSTANTIATE_TEST_SUITE_P(Types, ObjetPartage,
                         testing::Values(Partage{53, 53, false, 1053}, Partage{70, 70, false, 1053},
                                         Partage{4128, 32, true, 1053}, Partage{4130, 4130, true, 1053},
                                         Partage{4132, 4132, true, 1047}, Partage{4168, 72, true, 1053},
                                         Partage{4207, 111, true, 1021}),
                         [](const auto& info) { return std::to_string(info.param.wVariable); });

TEST_P(ObjetPartage, IsHeldAsLongAsTheVariableNeedsIt) {
  const Partage& cas = GetParam();
  const Proprietaire proprietaire(cas.wValeur);
  SObjet premier, second;
  {
    Essai essai({cas.wVariable});
    EXPECT_EQ(nAffecte(essai.v, Cellule(cas.wValeur, &premier)), 0u);
    // Giving the variable the object that it already holds must leave the count at 2, with no
    // second reference and none lost.
    EXPECT_EQ(nAffecte(essai.v, Cellule(cas.wValeur, &premier)), 0u);
    EXPECT_EQ(premier.nReferences, 2);
    // A refused value leaves the variable with the object that it had.
    EXPECT_EQ(nAffecte(essai.v, kEntier), cas.nErreur);
    EXPECT_EQ(premier.nReferences, 2);
    if (cas.bNul) {
      EXPECT_EQ(nAffecte(essai.v, kNul), 0u);
      EXPECT_EQ(premier.nReferences, 1);
    } else {
      EXPECT_EQ(nAffecte(essai.v, kNul), cas.nErreur);
    }
    // Replacing the object returns the reference to the first and takes one to the second.
    EXPECT_EQ(nAffecte(essai.v, Cellule(cas.wValeur, &second)), 0u);
    EXPECT_EQ(premier.nReferences, 1);
    EXPECT_EQ(second.nReferences, 2);
  }
  EXPECT_EQ(second.nReferences, 1);
}

TEST(Objets, ReferencesAndCopiesAreForTheTypesThatHaveThem) {
  // Declared before the variables so that it is destroyed after them: they still need these
  // actions when they free their storage.
  const Proprietaire proprietaire(61);
  SObjet objet;
  Essai procedure({61}), entier({8}), variant({31});
  SValeurVM valeur = Cellule(61, &objet), nombre;
  nombre.SetEntier(5);
  CXError erreur;
  EXPECT_TRUE(procedure.v.bSetValeurReference(&valeur, nullptr, &erreur));
  EXPECT_EQ(objet.nReferences, 2);
  // Both calls are for types that have references or copies. An integer variable refuses its own
  // type here, the procedure refuses a foreign one, and the variant takes the integer either way.
  for (const auto pfn : {&CElement::bSetValeurReference, &CElement::bSetValeurCopie}) {
    EXPECT_FALSE((entier.v.*pfn)(&nombre, nullptr, &erreur));
    EXPECT_EQ(erreur.m_nErreur, 1149u);
    EXPECT_FALSE((procedure.v.*pfn)(&nombre, nullptr, &erreur));
    EXPECT_EQ(erreur.m_nErreur, 1149u);
    EXPECT_TRUE((variant.v.*pfn)(&nombre, nullptr, &erreur));
    EXPECT_EQ(variant.lis(), 5);
  }
}

TEST(Objets, FontsAreCopied) {
  CXDescriptionPolice police;
  // The font lives on the stack, so the test keeps a reference of its own and no release elsewhere
  // is the last.
  police.AjouteReference();
  police.m_nTaille = 20;
  Essai essai({65});
  EXPECT_EQ(nAffecte(essai.v, Cellule(65, &police)), 0u);
  // Changed after the assignment: the 20 read back shows that the variable holds a copy and not
  // this object.
  police.m_nTaille = 7;
  SValeurVM lue;
  EXPECT_TRUE(essai.v.bGetValeur(&lue, nullptr, nullptr));
  EXPECT_EQ(lue.Contenu<CXDescriptionPolice*>()->m_nTaille, 20);
  lue.Libere(nullptr);
  EXPECT_EQ(nAffecte(essai.v, kEntier), 1053u);
}

/// What the owner of a type is asked.
std::vector<GenreAffectation> g_tabDemandes;
ReponseAffectation g_eReponse;

TEST(Objets, TheirOwnerComesFirst) {
  SActionsType stActions = Proprietaire::kActions;
  stActions.pfnAffecteValeur = [](const SAffectation& affectation) {
    g_tabDemandes.push_back(affectation.eGenre);
    return g_eReponse;
  };
  const Proprietaire proprietaire(4130, stActions);
  SObjet objet;
  Essai tableau({4130});
  SValeurVM valeur = Cellule(4130, &objet);
  // Faite ends the assignment as a success and Refusee as a failure, both without touching the
  // count. Generale lets the ordinary assignment go on, which takes a reference. It comes last
  // because it leaves the object held.
  for (const auto eReponse :
       {ReponseAffectation::Faite, ReponseAffectation::Refusee, ReponseAffectation::Generale}) {
    g_eReponse = eReponse;
    EXPECT_EQ(tableau.v.bSetValeur(&valeur, nullptr, nullptr, 0), eReponse != ReponseAffectation::Refusee);
    EXPECT_EQ(objet.nReferences, eReponse == ReponseAffectation::Generale ? 2 : 1);
  }
  g_eReponse = ReponseAffectation::Faite;
  g_tabDemandes.clear();
  // With 1 as the option the owner is asked for GA_MEMBRES instead of GA_VALEUR.
  tableau.v.bSetValeur(&valeur, nullptr, nullptr, 1);
  tableau.v.bSetValeurCopie(&valeur, nullptr, nullptr);
  tableau.v.bSetValeurReference(&valeur, nullptr, nullptr);
  EXPECT_EQ(g_tabDemandes, (std::vector<GenreAffectation>{GA_MEMBRES, GA_COPIE, GA_REFERENCE}));

  // A list in a holder comes as a list of values.
  g_tabDemandes.clear();
  CValeurDynamique liste;
  const CValeurDynamique tab[2];
  liste.SetC(83, tab, 2);
  EXPECT_TRUE(tableau.v.bSetValeurDyn(&liste, nullptr, nullptr));
  EXPECT_EQ(g_tabDemandes, std::vector{GA_VALEUR});
}

TEST(Objets, AnInstanceKeepsHowItsVariableWasDeclared) {
  // The owner copies the three words; the instance counts itself.
  SActionsType stActions = Proprietaire::kActions;
  // The place exists but holds null, so the instances of this test have no class. It is static
  // because its address is used after the return.
  stActions.pfnPlaceDescription = [](void*) -> CDescriptionType** {
    static CDescriptionType* pclClasse = nullptr;
    return &pclClasse;
  };
  // Replaces the instance alone and writes the rest of the target back as it was read. The data
  // goes through copies since the storage of Essai is not aligned.
  stActions.pfnAffecteStockage = [](void* pCible, const void* pSource, const STypeVM&, CVM*, CXError*) {
    auto stCible = LitDonnee<STStockageInstance>(pCible);
    stCible.pclInstance = LitDonnee<CInstanceClasse*>(pSource);
    EcritDonnee(pCible, stCible);
    return true;
  };
  // This wipes the flags together with the instance. The last check therefore shows that assigning
  // null keeps them by itself and does not rely on the owner.
  stActions.pfnLibereStockage = [](CVM*, const STypeVM&, void* pStockage) {
    EcritDonnee(pStockage, STStockageInstance{});
  };
  // The value has type 37 and the variable 4133, so each needs its owner.
  const Proprietaire instance(37, stActions), dynamique(4133, stActions);
  SObjet objet;
  Essai essai({4133});
  STStockageInstance stInitial;
  stInitial.nDrapeaux = STStockageInstance::SI_DETRUIT;
  EcritDonnee(essai.v.m_pStockage, stInitial);
  // A variable without an instance answers with an error when read, and not with a null value.
  EXPECT_EQ(essai.lis(), Erreur(2414));
  EXPECT_EQ(nAffecte(essai.v, kEntier), 2407u);
  EXPECT_EQ(nAffecte(essai.v, Cellule(37, &objet)), 0u);
  EXPECT_EQ(LitDonnee<SObjet*>(essai.v.m_pStockage), &objet);
  EXPECT_EQ(nAffecte(essai.v, kNul), 0u);
  EXPECT_EQ(LitDonnee<SObjet*>(essai.v.m_pStockage), nullptr);
  EXPECT_EQ(LitDonnee<STStockageInstance>(essai.v.m_pStockage).nDrapeaux, STStockageInstance::SI_DETRUIT);
}

CVariable* g_pclVariable;
SObjet* g_pstAutre;

TEST(Objets, AProgramEndsThem) {
  // The machine is counted by reference, hence the heap and the Release at the end of the test.
  CVM& vm = *new CVM({});
  vm.AddRef();
  SActionsType stActions = Proprietaire::kActions;
  stActions.pfnTermine = [](void* pObjet, CVM*, CXError* pclErreur) {
    auto* const pst = static_cast<SObjet*>(pObjet);
    if (!pst->bVivant) pclErreur->SetErreur(2305);
    // Code that runs at the end of an object gives the variable another one.
    if (g_pstAutre) nAffecte(*g_pclVariable, Cellule(4130, g_pstAutre));
    return pst->bVivant;
  };
  const Proprietaire proprietaire(4130, stActions);
  SObjet objet, autre;
  Essai tableau({4130}), entier({8});
  g_pclVariable = &tableau.v;
  // Ending a variable that holds nothing is a success.
  EXPECT_TRUE(tableau.v.bLibereObjet(&vm));
  nAffecte(tableau.v, Cellule(4130, &objet));
  objet.bVivant = false;
  // When the end fails, the variable keeps its object and the error is found in the machine.
  EXPECT_FALSE(tableau.v.bLibereObjet(&vm));
  EXPECT_EQ(vm.m_clErreur.m_nErreur, 2305u);
  EXPECT_EQ(objet.nReferences, 2);
  objet.bVivant = true;
  EXPECT_TRUE(tableau.v.bLibereObjet(&vm));
  EXPECT_EQ(objet.nReferences, 1);

  nAffecte(tableau.v, Cellule(4130, &objet));
  g_pstAutre = &autre;
  // During this call the variable already receives the other object. The first must be released
  // once, giving 1, and the newcomer must stay held, giving 2.
  EXPECT_TRUE(tableau.v.bLibereObjet(&vm));
  // Emptied so that no later end assigns the object again through a pointer to a local of this
  // test.
  g_pstAutre = nullptr;
  EXPECT_EQ(objet.nReferences, 1);
  EXPECT_EQ(autre.nReferences, 2);

  EXPECT_FALSE(entier.v.bLibereObjet(&vm));
  EXPECT_EQ(vm.m_clErreur.m_nErreur, 1041u);
  vm.Release();
}

TEST(Objets, TellTheirClass) {
  struct CClasse final : CDescriptionType {
    void Detruit(uint32_t) override {}
  };
  static CClasse classe;
  // Static so that the lambdas below can use it without a capture.
  static CDescriptionType* pclClasse = &classe;
  SActionsType stActions = Proprietaire::kActions;
  stActions.pfnPlaceDescription = [](void*) { return &pclClasse; };
  const Proprietaire proprietaire(37, stActions);
  // The plus turns the lambda into a plain function pointer, the form in which the action is
  // stored.
  const platform::Override noms(
      gstConnaissanceTypes.pfnNom,
      +[](const STypeVM& stType) { return stType.pDescription<CClasse>() == &classe ? "CCustomer" : "?"; });
  // An empty Valeur stands for a refusal, which keeps it apart from "", the answer when there is
  // no class to name.
  const auto Classe = [](Essai& essai) {
    SValeurVM nom;
    const bool bNom = essai.v.bGetNomClasseValeur(&nom, nullptr);
    const Valeur valeur(nom);
    nom.Libere(nullptr);
    return bNom ? valeur : Valeur();
  };
  Essai instance({37}), variant({31}), entier({8});
  EXPECT_EQ(Classe(instance), "");
  SObjet objet;
  EcritDonnee(instance.v.m_pStockage, &objet);
  EXPECT_EQ(Classe(instance), "CCustomer");
  // The object no longer passes pfnVerifie. The call still succeeds, with an empty name.
  objet.bVivant = false;
  EXPECT_EQ(Classe(instance), "");
  variant.ecris(5);
  EXPECT_EQ(Classe(variant), "");
  EXPECT_EQ(Classe(entier), Valeur());
}

}  // namespace
