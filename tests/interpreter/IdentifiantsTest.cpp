#include <map>

#include "elements/ObjetModule.h"
#include "foundation/strings/Chaine.h"
#include "interpreter/VMSecondaire.h"
#include "support/Operations.h"
#include "values/operators/Objets.h"

namespace {

/// A window, or something in one.
struct Object final : IObjetModule {
  explicit Object(const char* name, int32_t kind = 1, int32_t family = kFenetre)
      : name(name), kind(kind), family(family) {}
  ~Object() { EXPECT_EQ(references, 0) << name; }

  void AddRef() override { ++references; }
  void Release() override { --references; }
  const char* pszGetNom() override { return name; }
  CVM* pclGetVM() override { return nullptr; }
  IObjetModule* pclGetEnfant(const char* child, int32_t search) override {
    ++asked;
    const auto p = children.find(child);
    return p == children.end() || search != (machine ? kDepuisCode : kMembre) ? nullptr
                                                                              : p->second->counted();
  }
  IObjetModule* piGetVueChamp() override { return counted(); }
  IObjetModule* piGetVueProprietaire() override { return counted(); }
  IObjetModule* piGetVuePage() override { return counted(); }
  int32_t nGetFamille() override { return family; }
  int32_t nGetGenre() override { return kind; }
  int32_t bEphemere() override { return fleeting; }
  IObjetModule* piGetContexte() override { return context ? context->counted() : nullptr; }
  IObjetModule* piGetContexteProprietaire() override { return piGetContexte(); }

  IObjetModule* counted() {
    ++references;
    return this;
  }

  const char* name;
  int32_t kind, family;
  std::map<std::string, Object*> children;
  Object* context = nullptr;
  bool machine = false;  // code runs for it
  bool fleeting = false;
  int references = 0;
  int asked = 0;
};

class Identifiers : public testing::Test {
 protected:
  Identifiers() {
    vm.AddRef();
    window.machine = true;
    window.children = {{"Field", &field}, {"Group", &group}, {"Hidden", &hidden}};
    group.children = {{"Field", &inner}, {"Hidden", &hidden}};
    for (Object* object : {&field, &group, &inner, &hidden}) object->context = &window;
    vm.m_pclObjetLie = vm.m_stEtat.pclArgument1 = &window;
  }
  ~Identifiers() override {
    gstSourcesIdentifiants = {};
    vm.Release();
  }

  Object* find(const char* name, bool filter = false, bool cache = false, int mode = 0) {
    auto* const object = static_cast<Object*>(nChercheIdentifiant(name, vm, mode, filter, cache));
    if (object) object->Release();
    return object;
  }

  Object window{"Window", 31}, other{"Other", 31}, field{"Field"}, group{"Group"}, inner{"Field"};
  Object hidden{"Hidden", 5};
  CVM& vm = *new CVM({});
};

}  // namespace

TEST_F(Identifiers, FromTheRunningCodeOutwards) {
  EXPECT_EQ(find("   "), &window);
  EXPECT_EQ(find("", false, false, 1), nullptr);
  vm.m_stEtat.pclArgument2 = &field;
  EXPECT_EQ(find("", false, false, 1), &field);

  EXPECT_EQ(find("Field  "), &field);
  EXPECT_EQ(find("Group.Field"), &inner);
  EXPECT_EQ(find("Group.Field.None"), nullptr);
  EXPECT_EQ(find("None.Field"), nullptr);
  EXPECT_EQ(find("Group."), nullptr);

  static Object *pHidden, *pOther;
  pHidden = &window;
  pOther = &other;
  gstSourcesIdentifiants = {
      .pfnPremiere = [](const char* name) { return strcmp(name, "Hidden") ? nullptr : pHidden->counted(); },
      .pfnSeconde = [](const char* name,
                       CVM*) { return strcmp(name, "Other") ? nullptr : pOther->counted(); },
  };
  EXPECT_EQ(find("Hidden"), &hidden);
  EXPECT_EQ(find("Hidden", true), &window) << "code can't name the first one";
  EXPECT_EQ(find("Group.Hidden", true), nullptr);
  EXPECT_EQ(find("Other"), &other);

  Object first("Été", 1, IObjetModule::kProprietes), second("été", 1, IObjetModule::kProprietes);
  EnregistreObjetLie(first);
  EnregistreObjetLie(second);
  EXPECT_EQ(find("ETE"), &second);
  RetireObjetLie(second);
  EXPECT_EQ(find("ETE"), &first);
  RetireObjetLie(first);
  EXPECT_EQ(find("ETE"), nullptr);
}

TEST_F(Identifiers, ModulesKnowTheirOperationsByPosition) {
  using support::call;
  hidden.fleeting = true;
  EXPECT_STREQ(call<const char*>(&hidden, 4), "Hidden");
  EXPECT_EQ(call<IObjetModule*>(&window, 11, "Field", IObjetModule::kDepuisCode), &field);
  EXPECT_EQ(call<int32_t>(&hidden, 21), 5);
  EXPECT_EQ(call<int32_t>(&hidden, 34), 1);
  EXPECT_EQ(call<IObjetModule*>(&field, 40), &window);
  call<void>(&field, 2);
  call<void>(&window, 2);
}

TEST_F(Identifiers, AreRememberedForTheObjectThatCodeRunsFor) {
  const auto asks = [&](const char* name, bool filter = false) {
    const int before = window.asked;
    EXPECT_NE(find(name, filter, true), nullptr);
    return window.asked - before;
  };
  EXPECT_EQ(asks("Group.Field"), 1);
  EXPECT_EQ(asks("GROUP.FIELD "), 0);
  EXPECT_EQ(asks("Group.Field", true), 1) << "the filter may find another object";
  vm.VideIdentifiantsMemorises();
  EXPECT_EQ(inner.references, 0);
  EXPECT_EQ(asks("Group.Field"), 1);

  field.fleeting = true;
  EXPECT_EQ(asks("Field") + asks("Field"), 2);
  field.fleeting = false;
  field.context = &other;
  EXPECT_EQ(asks("Field") + asks("Field"), 2) << "leads out of the window";

  other.machine = true;
  vm.m_stEtat.pclArgument1 = &other;
  EXPECT_EQ(find("Group.Field", false, true), nullptr);
}

namespace {

/// An element that a dump has kept.
struct Saved final : CElementPropriete {
  int32_t eGetGenreElement() override { return GE_PROPRIETE_CHAMP; }
  uint16_t wGetTypeValeur() override { return 0; }
  CElement* pclClone() override { return nullptr; }
  void Detruit(uint32_t) override { ADD_FAILURE(); }
  CElementPropriete* pclGetElementFils(const char* name, int32_t search, int32_t filter) override {
    calls += std::string(name) + char('0' + search) + (filter ? "f " : " ");
    if (child) child->AddRef();
    return child;
  }

  Saved* child = nullptr;
  std::string calls;
};

}  // namespace

TEST(MachinesFromDumps, FindWhatWasKept) {
  Saved window, group;
  window.child = &group;
  auto& vm = *new CVMSecondaire(nullptr, nullptr);
  vm.AddRef();
  const auto find = [&](const char* name, bool filter) {
    CElement* const element = vm.pclGetElementIdentifiant(name, filter);
    if (element) element->Release();
    return element;
  };
  EXPECT_EQ(find("Group", false), nullptr);
  vm.m_pclArgumentRestaure1 = &window;
  EXPECT_EQ(find(" ", false), &window);
  EXPECT_EQ(find(".Group", true), &group);
  EXPECT_EQ(find("Group.A.B", true), nullptr);
  group.child = &group;
  EXPECT_EQ(find("Group.A.B ", true), &group);
  EXPECT_EQ(find("group.a.b", true), &group);
  EXPECT_EQ(window.calls, "Group2f Group2 Group2 ");
  EXPECT_EQ(group.calls, "A0 A0 B0f ");

  vm.m_tabVariablesComposants.resize(3);
  vm.m_tabVariablesComposants[2].resize(1);
  vm.m_tabVariablesComposants[2][0].SetChaineSz("kept");
  for (const auto& [component, variable, found] : {std::tuple(2, 0, true), {2, 1, false}, {3, 0, false}}) {
    CElement* const element = vm.pclCreeVariableComposante(component, variable, 0);
    SValeurVM value;
    EXPECT_EQ(element->bGetValeur(&value, &vm, nullptr), found);
    EXPECT_TRUE(!found || value.Chaine().Vue() == "kept");
    value.Libere(&vm);
    element->Release();
  }
  vm.Release();
}
