#include <map>

#include "elements/Element.h"
#include "elements/RubriqueQD.h"
#include "foundation/errors/Error.h"
#include "host/ContexteDonnees.h"
#include "interpreter/Indices.h"
#include "support/Operations.h"
#include "values/ActionsTypes.h"
#include "values/Valeur.h"
#include "values/transfers/Rubriques.h"

namespace {

using Values = std::vector<int>;
// Integers alive at the moment. The tests share it, so an element leaked by one makes the zero
// checks of later ones fail too.
int elements;

/// One of some integers, or the first one for all of them. It refuses negative ones.
struct Integer final : CElement, IRubriqueQD {
  // Keeps the vector and a position, not the address of a number, so the vector may grow while the
  // element exists but must outlive it.
  explicit Integer(Values& values, uint32_t index = 0, uint16_t type = 8)
      : values(values), index(index), type(type) {
    ++elements;
  }
  ~Integer() { --elements; }
  int32_t eGetGenreElement() override { return GE_RUBRIQUE; }
  uint16_t wGetTypeValeur() override { return type; }
  CElement* pclClone() override { return nullptr; }
  void Detruit(uint32_t flags) override { DetruitObjet(this, flags); }
  // The result travels as void*, so the cast to the interface must come first: that base may lie
  // at another address than the object.
  void* pGetStockageAux() override { return static_cast<IRubriqueQD*>(this); }
  int32_t nGetTaille() override { return values.size(); }
  int32_t bGetValeur(SValeurVM* value, CVM*, CXError*) override {
    value->SetEntier(values[index]);
    return 1;
  }
  int32_t bSetValeur(const SValeurVM* value, CVM*, CXError*, uint32_t) override {
    // The refusal that the tests use to make a transfer fail midway.
    if (value->Contenu<int32_t>() < 0) return 0;
    values[index] = value->Contenu<int32_t>();
    return 1;
  }
  CElement* pclGetSousElementIndice(stIndicesTableau* indices, CVM*, CXError*) override {
    // Indices count from 1, so index 1 is position 0 of the vector.
    return new Integer(values, indices->tabIndices[0] - 1);
  }

  Values& values;
  uint32_t index;
  uint16_t type;
};

/// A data file with its current record.
struct File final : CQDCallback {
  void* pclCreeEcrivainDump(void*) override { return nullptr; }
  // Files live on the stack of a test, so references are answered but not counted.
  int32_t AddRef() override { return 1; }
  int32_t Release(CVM*) override { return 1; }
  CQDCallback* pclCreeContexteDerive(void*, CVM*, uint32_t) override { return nullptr; }
  CElement* pclCreeVariableRubrique(const char* file, const char* item, CVM*) override {
    EXPECT_STREQ(file, "Customer");
    const auto p = items.find(item);
    // Null tells the caller that there is no such item. "Object" is given type 37, unlike the
    // plain integers.
    return p == items.end() ? nullptr : new Integer(p->second, 0, p->first == "Object" ? 37 : 8);
  }

  std::map<std::string, Values> items;
};

/// The members of a structure, which lie in the data of the transfer.
struct Structure final : IMembres {
  using Data = std::map<std::string, Values>;

  // One link plays both parts: as a source it answers nLit or offers its elements, as a target it
  // pulls through nPrend. It finds its numbers by name in the memory that the transfer brings.
  struct Member final : CLien, IElementsIndexes {
    explicit Member(std::string name, bool array) : name(std::move(name)), array(array) {}
    void Detruit(uint32_t flags) override { DetruitObjet(this, flags); }
    // A missing name is created here, so a member that takes part in a transfer by mistake would
    // show up in the comparison of memory.
    Values& values(void* data) const { return (*static_cast<Data*>(data))[name]; }
    int32_t nLit(const STTransfert& t, SValeurVM& value) override {
      value.SetEntier(values(t.pSource)[0]);
      return kTransfere;
    }
    int32_t nPrend(const STTransfert& t, CLien& source) override {
      // Must be set before the copy below, because nGetNombre and pclGetElement are not given the
      // transfer.
      collection = &values(t.pCible);
      CAccesIndexe access(t.pclVM, t.pclErreur);
      if (source.nDonneElements(t, access) != kTransfere) return kTransfertEchoue;
      // A source that offers elements is copied one by one; otherwise a single value is read and
      // stored at position 0.
      if (access.m_piElements) return bCopieConteneurs(*this, *access.m_piElements, t);
      SValeurVM value;
      if (source.nLit(t, value) != kTransfere) return kTransfertEchoue;
      values(t.pCible)[0] = value.Contenu<int32_t>();
      return kTransfere;
    }
    int32_t nDonneElements(const STTransfert& t, CAccesIndexe& access) override {
      collection = &values(t.pSource);
      // A single member also answers kTransfere but leaves the access empty, which sends the
      // caller on to nLit.
      if (array) access.m_piElements = this;
      return kTransfere;
    }
    uint32_t nGetNombre() override { return collection->size(); }
    CElement* pclGetElement(uint32_t position, CVM*, CXError*) override {
      return new Integer(*collection, position);
    }

    std::string name;
    bool array;
    Values* collection = nullptr;
  };

  SCleMembres stGetCle() override { return {this, {}}; }
  platform::Ref<CLien> pclCreeLien(const char*) override { return nullptr; }
  // Fills both directions in one go, so a later transfer the other way needs no new binding. Names
  // without a counterpart are left out.
  bool bLieMembres(IMembres& other, CListePaires& to, CListePaires& from) override {
    ++bound;
    for (const char* name : {"Number", "Other", "List", "Object"}) {
      const platform::Ref<CLien> theirs = other.pclCreeLien(name);
      const platform::Ref<CLien> ours(new Member(name, !strcmp(name, "List")));
      if (!theirs) continue;
      to.m_tabPaires.push_back({ours, theirs});
      from.m_tabPaires.push_back({theirs, ours});
    }
    return true;
  }

  // Counts the bindings, which shows whether the table was used again.
  int bound = 0;
};

}  // namespace

TEST(Transfers, BetweenAStructureAndADataFile) {
  File file, second;
  file.items = {{"Number", {5}}, {"List", {1, 2, 3}}, {"Object", {0}}, {"Alone", {9}}};
  second.items = {{"Number", {6}}, {"List", {4, 5}}};
  Structure structure;
  Structure::Data memory{{"Number", {0}}, {"List", {0, 0}}};
  CXError error;
  {
    // The inner block destroys the lists, and the links in them, before the elements are counted
    // at the end.
    TablePaires lists;
    // Answers -1 when no pairs could be found or made, otherwise the highest answer of the pairs,
    // so a failure of one is not covered by the success of another.
    const auto transfer = [&](File& data, bool read, const char* name = "Customer") {
      CFabriqueLiens items(data, name, nullptr);
      STTransfert t{nullptr, &error};
      t.pclDonnees = &data;
      (read ? t.pCible : t.pSource) = &memory;
      const bool found = read ? bChercheOuCreePaire(lists, t, structure, items)
                              : bChercheOuCreePaire(lists, t, items, structure);
      if (!found) return -1;
      int answer = 0;
      for (const auto& [target, source] : t.pclPaires->m_tabPaires)
        answer = std::max(answer, target->nPrend(t, *source));
      return answer;
    };
    EXPECT_EQ(transfer(file, true), kTransfere);
    // The target keeps its size: two places take 1 and 2 of the three numbers. "Object" and
    // "Alone" leave no entry, so neither was transferred.
    EXPECT_EQ(memory, (Structure::Data{{"Number", {5}}, {"List", {1, 2}}}));
    memory = {{"Number", {7}}, {"List", {8, 9, 10, 11}}};
    // The other spelling finds the pairs made before. A new link would bring "CUSTOMER" to the
    // file, whose own check expects "Customer".
    EXPECT_EQ(transfer(file, false, "CUSTOMER"), kTransfere);
    EXPECT_EQ(file.items["Number"], Values{7});
    // Four numbers meet three places, and 11 is dropped.
    EXPECT_EQ(file.items["List"], (Values{8, 9, 10}));

    EXPECT_EQ(transfer(second, true), kTransfere) << "the items of another context";
    EXPECT_EQ(memory["Number"], Values{6});
    // Two directions and two files have passed with a single binding.
    EXPECT_EQ(structure.bound, 1);
    memory["Number"] = {-1};
    EXPECT_EQ(transfer(second, false), kTransfertEchoue);

    file.items.erase("Number");
    // The -1 shows that the search itself failed, before a pair could run. The table stays usable
    // for the second file.
    EXPECT_EQ(transfer(file, true), -1);
    EXPECT_EQ(error.m_nErreur, 1022u);
    EXPECT_EQ(transfer(second, true), kTransfere);

    lists.clear();
    memory["Number"] = {1};
    EXPECT_EQ(transfer(second, false), kTransfere);
    EXPECT_EQ(second.items["Number"], Values{1});
  }
  EXPECT_EQ(elements, 0);
}

TEST(Transfers, TheDatabaseModuleKnowsOperationsByPosition) {
  File file;
  file.items = {{"List", {1, 2, 3}}};
  // Calls by number instead of by name, so moving a virtual method in either interface breaks this
  // test even where everything still compiles. Operation 12 answers the size, 3 for this list.
  auto* const item = support::call<CElement*>(&file, 23, "Customer", "List", nullptr);
  ASSERT_NE(item, nullptr);
  EXPECT_EQ(support::call<int32_t>(item->pGetStockageAux(), 12), 3);
  // The caller owns the element it was given.
  item->Release();
}

TEST(Transfers, FillACollection) {
  struct Collection final : ICollectionElements {
    int32_t nVide(CVM*, CXError*) override {
      values.clear();
      return answer;
    }
    CElement* pclAjoute(CVM*, CXError*) override {
      values.push_back(0);
      // The new place holds 0 until the copy sets the element returned for it.
      return new Integer(values, values.size() - 1);
    }
    Values values{1};
    int32_t answer = kFait;
  } collection;
  struct Source final : IElementsIndexes {
    uint32_t nGetNombre() override { return count; }
    CElement* pclGetElement(uint32_t position, CVM*, CXError*) override {
      return new Integer(values, position);
    }
    Values values{3, 4, -5};
    // Kept apart from the values, so that a test can shorten the source or claim an unknown
    // number.
    uint32_t count = 2;
  } source;
  const STTransfert t{nullptr, nullptr};
  EXPECT_EQ(bCopieVersConteneur(collection, source, t), kTransfere);
  // The initial 1 is gone, since the collection is emptied before it is filled.
  EXPECT_EQ(collection.values, (Values{3, 4}));
  // The third number is -5, which the new element refuses.
  source.count = 3;
  EXPECT_EQ(bCopieVersConteneur(collection, source, t), kTransfertEchoue);
  source.count = IElementsIndexes::kInconnu;
  EXPECT_EQ(bCopieVersConteneur(collection, source, t), kTransfertEchoue);
  EXPECT_EQ(bCopieConteneurs(source, source, t), kTransfertEchoue);
  collection.answer = ICollectionElements::kNonSupporte;
  // A collection that can't be emptied is reported as kSansObjet, not as a failure.
  EXPECT_EQ(bCopieVersConteneur(collection, source, t), kSansObjet);
  EXPECT_EQ(elements, 0);
}

TEST(Transfers, TypesGiveTheirMembers) {
  // Static, so that the lambda can reach it without a capture and still become a plain function
  // pointer.
  static Structure structure;
  const SActionsType former = ActionsType(37);
  SetActionsType(37, {.pfnMembres = [](void* object, CDescriptionType*, void*& data) -> IMembres* {
                   data = static_cast<char*>(object) + 8;
                   return &structure;
                 }});
  CCallbackEnregistrement record(nullptr, nullptr);
  // No instance is built here: the bytes just provide an address, and the members are expected 8
  // bytes after it.
  char object[16];
  EXPECT_TRUE(record.bInstanceClasse(reinterpret_cast<CInstanceClasse*>(object)));
  EXPECT_EQ(record.m_piMembres, &structure);
  // The table of actions outlives the test, so the former entry for 37 is put back after these
  // checks.
  EXPECT_EQ(record.m_pDonnees, object + 8);
  SetActionsType(37, former);
}
