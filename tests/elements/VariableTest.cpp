/*
 * Exercises a variable as a typed view onto storage: values are converted to its type when
 * written, then read back, added to, cloned, released, reset or taken as bytes. Essai wraps a
 * variable of one type as v; its ecris gives the error number, with 0 for success, and its lis
 * gives the value or the error. Cells that received a string are given back with Libere. Other
 * cases bind a variable to an owner, to a table entry or to raw operation positions.
 */
#include "Essai.h"
#include "elements/VariableNative.h"
#include "elements/variables/ContexteProprietaire.h"
#include "foundation/containers/TableauMarque.h"
#include "foundation/strings/Sz.h"
#include "foundation/strings/TableauChaines.h"
#include "host/ServicesElements.h"
#include "interpreter/VM.h"
#include "platform/automation.h"
#include "project/code/ModuleCode.h"
#include "support/Operations.h"
#include "values/dynamic/ValeurDynamique.h"

namespace {

TEST(Variable, TakesAndGivesValuesOfItsType) {
  // A row holds a type, the value written and the value expected back. What the type cannot hold
  // is lost: 7 in type 1 becomes true, 2.9 in type 8 becomes 2, and {19, 5} cuts "abcdefgh" to
  // five characters.
  struct {
    STypeVM stType;
    Valeur ecrite, lue;
  } const tabCas[] = {
      {{1}, true, true},
      {{1}, 7, true},
      {{2}, 200, 200},
      {{8}, 42, 42},
      {{8}, "42", 42},
      {{8}, 2.9, 2},
      {{9}, 5000000000LL, 5000000000LL},
      {{9}, 5, 5LL},
      {{12}, 1.5, 1.5},
      {{12}, 3, 3.0},
      {{17}, "abc", {17, 'a'}},
      {{19}, "abc", "abc"},
      {{19}, 12, "12"},
      {{19, 5}, "abcdefgh", "abcde"},
      {{16}, "abc", {16, std::string("a\0b\0c\0", 6)}},
      {{24}, "20240229", {24, "20240229"}},
      {{28}, "ab", {28, "ab"}},
      {{31}, "abc", "abc"},
      {{31}, 5, 5},
  };
  for (const auto& cas : tabCas) {
    Essai essai(cas.stType);
    EXPECT_EQ(essai.ecris(cas.ecrite), 0u) << +cas.stType.wCode;
    EXPECT_EQ(essai.lis(), cas.lue) << +cas.stType.wCode;
  }

  Essai entier({8});
  EXPECT_EQ(entier.ecris(3), 0u);
  // A refused conversion must leave the old content alone, so the 3 is still there afterwards.
  EXPECT_EQ(entier.ecris({28, ""}), 1021u);
  EXPECT_EQ(entier.lis(), 3);

  Essai automation({32});
  EXPECT_EQ(automation.ecris(1), 1u);  // refused without an error
  EXPECT_EQ(Essai({35}).ecris(1), 2421u);
}

TEST(Variable, StringsAreSharedUntilTheyChange) {
  Essai a({19}), b({19});
  a.ecris("abc");
  SValeurVM cellule;
  EXPECT_TRUE(a.v.bGetValeur(&cellule, nullptr, nullptr));
  EXPECT_TRUE(b.v.bSetValeur(&cellule, nullptr, nullptr, 0));
  // Giving a its own shared string back must not free the text on the way. Adding to b then has to
  // work on a separate copy: b becomes "abcd" while a keeps "abc".
  EXPECT_TRUE(a.v.bSetValeur(&cellule, nullptr, nullptr, 0));
  EXPECT_EQ(b.plus("d"), "abcd");
  EXPECT_EQ(a.lis(), "abc");
  cellule.Libere(nullptr);
}

TEST(Variable, ItsClassFollowsItsType) {
  const auto nGenre = [](uint16_t wCode) { return Essai({wCode}).v.nGetGenreSauvegarde(); };
  // 0x108 is code 8 with a higher bit set, and that bit must not change the class.
  for (const int wCode : {1, 8, 12, 0x108}) EXPECT_EQ(nGenre(wCode), 1) << wCode;
  for (const int wCode : {13, 19, 24, 27, 31, 61}) EXPECT_EQ(nGenre(wCode), 2) << wCode;
  // Locals are told apart by their descriptor.
  const STDescripteurVariable stDescripteur;
  Essai entier({8}), texte({19});
  for (Essai* const pEssai : {&entier, &texte}) pEssai->v.m_pstDescripteur = &stDescripteur;
  // The descriptor turns class 1 into 3 and class 2 into 4.
  EXPECT_EQ(entier.v.nGetGenreSauvegarde(), 3);
  EXPECT_EQ(texte.v.nGetGenreSauvegarde(), 4);
}

TEST(Variable, ACloneStandsForTheSamePlace) {
  Essai texte({19});
  texte.ecris("abc");
  texte.v.m_pszNom = "s";
  texte.v.m_nIndice = 3;
  // The clone takes over the name, the index and the initialised flag but shares the storage, so
  // the 5 written through it appears in the original as the text "5".
  auto* const pclClone = static_cast<CVariable*>(texte.v.pclClone());
  EXPECT_STREQ(pclClone->pszGetNom(), "s");
  EXPECT_EQ(pclClone->m_nIndice, 3);
  EXPECT_EQ(pclClone->m_nDrapeaux & DV_INITIALISEE, DV_INITIALISEE);
  SValeurVM cellule;
  cellule.SetEntier(5);
  EXPECT_TRUE(pclClone->bSetValeur(&cellule, nullptr, nullptr, 0));
  // Libere cuts the clone off from the storage without destroying it; the original still reads it
  // once the clone is gone.
  pclClone->Libere(nullptr);
  EXPECT_EQ(pclClone->bGetValeur(&cellule, nullptr, nullptr), 0);
  pclClone->Release();
  EXPECT_EQ(texte.lis(), "5");

  CElement* const pclNatif = Essai({8}).v.pclClone();
  EXPECT_EQ(static_cast<CVariable*>(pclNatif)->nGetGenreSauvegarde(), 1);
  pclNatif->Release();
}

TEST(Variable, AReleasedOneHasGivenEverythingBack) {
  // Counts references instead of deleting itself at zero, so it can live on the stack and be
  // inspected after the variable has let go.
  struct CVue final : IExtremiteLiaison {
    int32_t AddRef() override { return ++nReferences; }
    int32_t Release() override { return --nReferences; }
    void* pclGetObjetLiaison() override { return this; }
    void VideLiaisons() override { ++nVides; }
    int nReferences = 0, nVides = 0;
  } vue;
  struct CFabrique final : IFabriqueElement {
    void* piEnveloppeObjet(IObjetNatif*) override { return nullptr; }
    IExtremiteLiaison* piCreeExtremite(ISourceElement*) override {
      piVue->AddRef();
      return piVue;
    }
    void* piGetObjetElement(void*) override { return nullptr; }
    void* pclChercheIdentifiant(const char*, uint32_t) override { return nullptr; }
    CXChaine* RemplacePrefixe(CXChaine* pclResultat, const char*, const char*, const char*) override {
      return pclResultat;
    }
    IExtremiteLiaison* piVue;
  } fabrique;
  fabrique.piVue = &vue;
  // The global points at a local object, so it has to be cleared before the test returns.
  gpiFabriqueElement = &fabrique;

  Essai texte({19});
  texte.ecris("abc");
  SValeurVM retour;
  texte.v.m_pclCelluleRetour = &retour;
  // The factory added one reference and piGetVue another for the caller. Giving the second back
  // leaves 1, which the variable holds until Libere.
  texte.v.piGetVue()->Release();
  EXPECT_EQ(vue.nReferences, 1);
  texte.v.m_pstVariant = static_cast<platform::Variant*>(calloc(1, sizeof(platform::Variant)));
  // The value must reach the return cell before the storage goes, or "abc" would be lost.
  // Afterwards reading gives 1150, while writing and adding give 1149.
  texte.v.Libere(nullptr);
  EXPECT_EQ(Valeur(retour), "abc");
  retour.Libere(nullptr);
  EXPECT_EQ(vue.nVides, 1);
  EXPECT_EQ(vue.nReferences, 0);
  EXPECT_FALSE(texte.v.bAStockage());
  EXPECT_EQ(texte.lis(), Erreur(1150));
  EXPECT_EQ(texte.ecris(1), 1149u);
  EXPECT_EQ(texte.plus(1), Erreur(1149));
  gpiFabriqueElement = nullptr;
}

TEST(Variable, KnowsItsOwnerAndItsNames) {
  struct CProprietaire final : IContexteProprietaire {
    const char* pszGetNom() override { return "WIN"; }
    const char* pszGetNomBis() override { return "WIN"; }
    const char* pszGetNomComplet() override { return kszNom; }
    void CopieNom(CXSz* pszNom) override { pszNom->Affecte("WIN"); }
    uint32_t nGetGenre() override { return 2; }
    const char* kszNom = "PRJ:WIN";
  } proprietaire;
  CVariable variable(nullptr, {8}, &proprietaire);
  variable.m_pszNom = "n";
  CXSz szNom;
  variable.AjouteNomComplet(&szNom);
  EXPECT_STREQ(szNom.psz(), "WIN.n");
  // The identity is the address of the full name and not its text, so it stays the same as long as
  // the owner returns the same pointer.
  EXPECT_EQ(variable.nGetIdentiteProprietaire(), reinterpret_cast<uintptr_t>(proprietaire.kszNom));
  EXPECT_EQ(variable.nGetInfoProprietaire(), 2u);

  CXError erreur;
  EXPECT_TRUE(variable.bSetNumeroPropriete(1, &erreur));
  EXPECT_EQ(variable.wGetTypeValeur(), 8);
  // Property 9 is refused while property 1 is selected. Once the selection is reset it is
  // accepted, and the type becomes 19 instead of 8.
  EXPECT_FALSE(variable.bSetNumeroPropriete(9, &erreur));
  EXPECT_EQ(erreur.m_nErreur, 1096u);
  variable.ResetNumeroPropriete();
  EXPECT_TRUE(variable.bSetNumeroPropriete(9, &erreur));
  EXPECT_EQ(variable.wGetTypeValeur(), 19);

  // Some sizes include a terminating zero: {19, 5} takes 5 + 1 = 6 bytes, and the eight digits of
  // type 24 take 9.
  const std::pair<STypeVM, uint32_t> tabTailles[] = {{{8}, 4},     {{17}, 1},    {{21, 5}, 5},
                                                     {{23, 6}, 5}, {{19, 5}, 6}, {{24}, 9}};
  for (const auto& [stType, nTaille] : tabTailles)
    EXPECT_EQ(CVariable(nullptr, stType).nGetTailleValeur(), nTaille) << +stType.wCode;
}

TEST(Variable, StartsAndStartsAgain) {
  CVM& vm = *new CVM({});
  vm.AddRef();
  Essai date({24});
  // Cleared flags make the variable count as not yet initialised. The call answers 1 when it gives
  // a starting value and 2 when it keeps the one it finds; true as last argument starts over
  // regardless.
  date.v.m_nDrapeaux = 0;
  EXPECT_EQ(bInitialiseVariable(date.v, vm, false, false), 1);
  // With the year first, then month and day, comparing the texts compares the dates.
  EXPECT_GT(std::get<std::string>(date.lis().contenu), "20240229");
  date.ecris("20000101");
  EXPECT_EQ(bInitialiseVariable(date.v, vm, false, false), 2);
  EXPECT_EQ(date.lis(), Valeur(24, "20000101"));
  EXPECT_EQ(bInitialiseVariable(date.v, vm, false, true), 1);
  EXPECT_GT(std::get<std::string>(date.lis().contenu), "20240229");

  Essai texte({19});
  texte.ecris("abc");
  EXPECT_TRUE(bVariableRAZ(texte.v, vm, nullptr, false));
  EXPECT_EQ(texte.lis(), "");
  Essai tableau({4130});
  EXPECT_TRUE(bVariableRAZ(tableau.v, vm, nullptr, false));
  vm.Release();
}

TEST(Variable, StandsForAnEntryOfATable) {
  CXTableauChaines chaines(2, 5);
  CXTableauMarque entiers(2, 5);
  CXTableauPool porteurs(2, 5);
  const std::pair<uint16_t, void*> tabTables[] = {{58, &chaines}, {64, &entiers}, {82, &porteurs}};
  for (const auto& [wCode, pTable] : tabTables) {
    CVariable variable(pTable, {wCode});
    SValeurVM cinq, lue;
    cinq.SetEntier(5);
    CXError erreur;
    // Indices start at 1, and 7 lies beyond both numbers the tables were made with, so the write
    // has to make the table grow.
    variable.m_nIndice = 7;
    EXPECT_TRUE(variable.bSetValeur(&cinq, nullptr, &erreur, 0));
    EXPECT_TRUE(variable.bGetValeur(&lue, nullptr, &erreur));
    // Table 58 holds strings and gives the integer back as text; the other two keep it an integer.
    EXPECT_EQ(Valeur(lue), wCode == 58 ? Valeur("5") : Valeur(5));
    lue.Libere(nullptr);
    // INT32_MIN matters because subtracting 1 from it to get a zero-based position would overflow.
    for (const int nIndice : {0, -2, INT32_MIN}) {
      variable.m_nIndice = nIndice;
      EXPECT_FALSE(variable.bSetValeur(&cinq, nullptr, &erreur, 0));
      EXPECT_EQ(erreur.m_nErreur, 1129u);
    }
  }
  EXPECT_EQ(chaines.nNombre(), 7);
}

TEST(Variable, GivesItsBytes) {
  // Turns a refusal into text as well, so that bytes and errors can be compared in the same way.
  const auto Octets = [](const STypeVM& stType, const Valeur& valeur) {
    Essai essai(stType);
    essai.ecris(valeur);
    CXChaine octets;
    CXError erreur;
    if (!essai.v.bGetChaineT28(&octets, nullptr, &erreur)) return "error " + std::to_string(erreur.m_nErreur);
    return std::string(octets.Vue());
  };
  using std::string_literals::operator""s;
  // The s suffix keeps zeros inside the literals, where a plain C string would end. Integers come
  // low byte first: 258 is 1 * 256 + 2, hence the bytes 2 and 1.
  EXPECT_EQ(Octets({1}, true), "\1"s);
  EXPECT_EQ(Octets({3}, 258), "\2\1"s);
  EXPECT_EQ(Octets({24}, "20240229"), "20240229\0"s);
  EXPECT_EQ(Octets({26}, "20240229").size(), 8u);
  EXPECT_EQ(Octets({19}, "ab"), "ab");
  // A declared size of 4 pads the text with zeros; without one, just its own bytes come out.
  EXPECT_EQ(Octets({19, 4}, "ab"), "ab\0\0"s);
  EXPECT_EQ(Octets({28}, "ab"), "ab");
  EXPECT_EQ(Octets({31}, 1), "error 1021");

  const void* pOctets;
  uint32_t nOctets;
  for (const STypeVM& stType : {STypeVM{19}, STypeVM{28}, STypeVM{19, 5}, STypeVM{28, 5}}) {
    Essai essai(stType);
    EXPECT_TRUE(essai.v.bSetOctets("abcdef", 6, nullptr));
    EXPECT_TRUE(essai.v.bGetOctets(&pOctets, &nOctets, nullptr));
    EXPECT_EQ(nOctets, stType.nDescription ? 5u : 6u);
    // The bytes may be the variable's own.
    EXPECT_TRUE(essai.v.bSetOctets(static_cast<const char*>(pOctets) + 1, 3, nullptr));
    // The source lies inside the destination here. The sized buffer holds "abcde", gets "bcd" at
    // its front and keeps the "de" behind it, which gives "bcdde"; a string ends after "bcd".
    EXPECT_EQ(essai.lis(),
              stType.wCode == 19 ? Valeur("bcd") : Valeur(28, stType.nDescription ? "bcdde" : "bcd"));
  }
  Essai texte({19}), buffer({28}), entier({8});
  // An empty string still gives a readable empty text, whereas an empty buffer gives a null
  // pointer.
  EXPECT_TRUE(texte.v.bGetOctets(&pOctets, &nOctets, nullptr));
  EXPECT_STREQ(static_cast<const char*>(pOctets), "");
  EXPECT_TRUE(buffer.v.bGetOctetsBis(&pOctets, &nOctets, nullptr));
  EXPECT_EQ(pOctets, nullptr);
  EXPECT_EQ(entier.apres([&](CXError* e) { return entier.v.bSetOctets("", 0, e); }), Erreur(2603));
  EXPECT_EQ(entier.apres([&](CXError* e) { return entier.v.bSetOctetsBis("", 0, e); }), Erreur(2604));
}

TEST(Variable, ModulesFindItsOperationsByTheirPositions) {
  Essai essai({8});
  essai.ecris(7);
  CElement* const pclElement = &essai.v;
  EXPECT_EQ(support::call<int32_t>(pclElement, 0), 1);
  // Position 29 is the increment, so 7 becomes 8.
  EXPECT_EQ(support::call<int32_t>(pclElement, 29, nullptr, nullptr), 1);
  EXPECT_EQ(essai.lis(), 8);
  EXPECT_EQ(support::call<int32_t>(pclElement, 87), 1);
  // Positions are counted separately for each base, so the pointer must be cast to the right one
  // first.
  auto* const piObjet = static_cast<IObjetVariable*>(&essai.v);
  EXPECT_EQ(support::call<int32_t>(piObjet, 6), 6);
  EXPECT_EQ(support::call<CElement*>(piObjet, 21), pclElement);
  support::call<void>(static_cast<ISourceElement*>(&essai.v), 1);
}

}  // namespace
