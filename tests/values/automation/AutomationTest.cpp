/*
 * Drives the engine's automation calls against a recording object and checks what they do to the
 * stack. The fixture owns a machine, one Object and one Variable that hands out that Object. A
 * test pushes arguments and a target, makes the call, then compares the stack depth, the error
 * number and the log that Object wrote. Object answers 7, or fails with the number put in its
 * error field. When a test ends, the stack must be empty and the reference counts back where they
 * began, so a cell or reference lost on the way shows up there.
 */
#include "values/automation/Automation.h"

#include "elements/Element.h"
#include "foundation/strings/Chaine.h"
#include "interpreter/VM.h"
#include "platform/automation.h"
#include "support/Operations.h"
#include "values/access/PileValeurs.h"

namespace {

/// Notes what it is asked for, and answers with 7 or with an error.
struct Object final : IObjetAutomation {
  void Release() override { --references; }
  void AddRef() override { ++references; }
  int32_t bAppelleMethode(const char* name, SValeurVM* top, uint32_t count,
                          const STAppelAutomation* call) override {
    // The arguments are the last count cells under top, and the result goes into the cell just
    // below the first of them.
    return answer(name, top - count, count, top - count - 1, call);
  }
  int32_t bLitPropriete(const char* name, SValeurVM* top, uint32_t count,
                        const STAppelAutomation* call) override {
    return answer(name, top - count, count, top - count - 1, call);
  }
  int32_t bEcritPropriete(const char* name, SValeurVM* top, uint32_t count, const SValeurVM* value,
                          const STAppelAutomation* call) override {
    SValeurVM none;
    // A write has no result cell, so answer fills a local one. The value joins the log only after
    // success, and the comma makes the whole expression true.
    return answer(name, top - count, count, &none, call) && (calls += "=" + text(*value), true);
  }
  int32_t bLitProprieteIndicee(const char* name, SValeurVM* result, uint32_t count,
                               const STAppelAutomation* call) override {
    return answer(name, result + 1, count, result, call);
  }

  static std::string text(const SValeurVM& value) {
    return value.stType.wCode == 19 ? value.Chaine().pszTexte() : std::to_string(value.Contenu<int32_t>());
  }
  int32_t answer(const char* name, SValeurVM* arguments, uint32_t count, SValeurVM* result,
                 const STAppelAutomation* call) {
    EXPECT_EQ(+result->stType.wCode, 0);
    calls += name;
    for (uint32_t i = 0; i < count; ++i) calls += "," + text(arguments[i]);
    if (error) {
      call->pclErreur->SetErreur(2203);
      call->pclErreur->m_nErreur = error;
      call->pclErreur->RemplaceTexte(&call->pclErreur->m_pszModule, "Other.dll");
      return 0;
    }
    result->SetEntier(7);
    return 1;
  }

  int references = 0;
  uint32_t error = 0;
  std::string calls;
};

/// A variable that holds the object.
struct Variable final : CElement {
  int32_t eGetGenreElement() override { return GE_VARIABLE; }
  uint16_t wGetTypeValeur() override { return 32; }
  CElement* pclClone() override { return nullptr; }
  void Detruit(uint32_t) override {}
  void* pclGetAutomation() override {
    // The reference counted here passes to the caller, which has to release it; otherwise the
    // fixture finds object.references above 0.
    object.AddRef();
    return static_cast<IObjetAutomation*>(&object);
  }
  int32_t bSetValeur(const SValeurVM* value, CVM*, CXError*, uint32_t) override {
    written = value->Contenu<int32_t>();
    return 1;
  }
  int count() const { return m_nReferences; }

  explicit Variable(Object& object) : object(object) {}
  Object& object;
  int32_t written = 0;
};

struct Module final : IComposantAutomation {
  IObjetAutomation* piCreeObjet(const char*) override { return nullptr; }
  int32_t bVersVariant(const SValeurVM* value, platform::Variant* variant,
                       const STAppelAutomation* call) override {
    if (value->stType.wCode == 24) {
      call->pclErreur->m_nErreur = 130004;
      return 0;
    }
    variant->kind = platform::kI4;
    variant->i4 = 5;
    return 1;
  }
};

class Automation : public testing::Test {
 protected:
  Automation() {
    vm.AddRef();
    EXPECT_TRUE(vm.__bReservePile());
  }
  ~Automation() override {
    EXPECT_EQ(vm.pSommet(), vm.m_pBase);
    vm.Release();
    // A Module is a local of its test and is gone by now, so the global must not keep pointing at
    // one.
    gpiComposantAutomation = nullptr;
    EXPECT_EQ(object.references, 0);
    EXPECT_EQ(variable.count(), 1);
  }

  void empty(int cells) {
    while (cells--) vm.EmpileScalaire(0, 0);
  }
  void pushObject() {
    object.AddRef();
    // pSommet is the first free cell. Set fills it and Empile then counts it in; the reference
    // added above belongs to that cell.
    vm.pSommet()->Set<IObjetAutomation*>(32, &object);
    vm.Empile();
  }
  void pushVariable() {
    variable.AddRef();
    vm.EmpileReference(&variable);
  }
  std::string calls() { return std::exchange(object.calls, {}); }
  uint32_t error() const { return vm.m_clErreur.m_nErreur; }
  int cells() const { return vm.pSommet() - vm.m_pBase; }

  CVM& vm = *new CVM({});
  Object object;
  Variable variable{object};
};

}  // namespace

TEST_F(Automation, MethodsAndProperties) {
  const auto arguments = [&](int below) {
    empty(below);
    EmpileChaineSz(vm, "a");
    vm.EmpileScalaire(8, 3);
    vm.EmpileScalaire(8, 2);
  };
  arguments(2);
  pushObject();
  EXPECT_TRUE(bAppelleMethodeAutomation(vm, "M"));
  EXPECT_EQ(cells(), 0);
  arguments(2);
  pushVariable();
  object.error = 130003;
  EXPECT_FALSE(bAppelleMethodeAutomation(vm, "M"));
  EXPECT_EQ(cells(), 0);
  // 130003 is translated to 2209 and kszNomModule replaces Other.dll, while the 5 used further
  // down comes through unchanged.
  EXPECT_EQ(error(), 2209u);
  EXPECT_STREQ(vm.m_clErreur.m_pszModule, kszNomModule);
  EXPECT_EQ(calls(), "M,a,3M,a,3");

  for (const bool fails : {false, true}) {
    object.error = fails ? 5 : 0;
    arguments(1);
    pushVariable();
    EXPECT_EQ(bProprieteAutomation(vm, "P", true), !fails);
    EXPECT_EQ(cells(), 1);
    // A failed read still leaves its one cell, holding 0, so the stack depth does not depend on
    // the outcome.
    EXPECT_EQ(vm.Retire().Contenu<int32_t>(), fails ? 0 : 7);
    arguments(1);
    pushObject();
    EXPECT_EQ(bProprieteAutomation(vm, "P", false), !fails);
    EXPECT_EQ(cells(), 0);
  }
  EXPECT_EQ(error(), 5u);
  EXPECT_EQ(calls(), "P,a,3P,a,3P,a,3P,a,3");
}

TEST_F(Automation, TheModuleKnowsOperationsByPosition) {
  // Position 13 has to reach AddRef and 6 Release, whatever order Object lists them in; the
  // fixture's final count proves the second call.
  support::call<void>(&object, 13);
  EXPECT_EQ(object.references, 1);
  support::call<void>(&object, 6);
  Module module;
  platform::Variant variant;
  SValeurVM value;
  EXPECT_EQ(support::call<void*>(&module, 9, ""), nullptr);
  EXPECT_EQ(support::call<int32_t>(&module, 12, &value, &variant, nullptr), 1);
}

TEST_F(Automation, OtherValuesAndDamagedCode) {
  empty(2);
  vm.EmpileScalaire(8, 0);
  vm.EmpileScalaire(8, 12);
  EXPECT_FALSE(bAppelleMethodeAutomation(vm, "M"));
  EXPECT_EQ(error(), 2206u);
  // An integer 12 where the object should be is refused with all four cells left in place, unlike
  // a call that fails inside the object.
  EXPECT_EQ(cells(), 4);
  vm.Depile();
  // A method call needs two cells below its arguments, and only two lie under the count here. Even
  // one argument would reach below the base, as 1 + 2 = 3.
  for (const int32_t count : {1, 255, -1}) {
    vm.Cellule().SetEntier(count);
    pushObject();
    EXPECT_ANY_THROW(static_cast<void>(bAppelleMethodeAutomation(vm, "M")));
    vm.Depile();
  }
  vm.Depile(3);
}

TEST_F(Automation, PropertiesWithSubscripts) {
  const auto push = [&] {
    pushObject();
    vm.EmpileScalaire(8, 3);
    EmpileChaineSz(vm, "b");
    EmpileChaineSz(vm, "P");
    // Cellule counts from 1 at the top: "P" is 1, "b" is 2, the integer is 3 and the object 4.
    return piGetAutomationValeur(vm.Cellule(4));
  };
  const auto name = [&] { return vm.Cellule().Chaine().pszTexte(); };
  EmpileChaineSz(vm, "value");
  IObjetAutomation* taken = push();
  EXPECT_TRUE(bEcritProprieteAutomation(vm, taken, name(), 2));
  EXPECT_EQ(cells(), 0);
  EXPECT_EQ(calls(), "P,3,b=value");

  taken = push();
  EXPECT_TRUE(bProprieteIndiceeAutomation(vm, taken, name(), 2));
  EXPECT_EQ(cells(), 1);
  EXPECT_EQ(vm.Retire().Contenu<int32_t>(), 7);
  object.error = 130001;
  taken = push();
  // No cell is popped after this, so the fixture's depth check shows that a refused read with
  // subscripts leaves nothing behind.
  EXPECT_FALSE(bProprieteIndiceeAutomation(vm, taken, name(), 2));
  EXPECT_EQ(error(), 2205u);
}

TEST_F(Automation, ArgumentsThatTheObjectMayChange) {
  EmpileChaineSz(vm, "constant");
  pushVariable();
  EXPECT_FALSE(bCreeElementAutomation(vm, 0));
  EXPECT_EQ(error(), 3005u) << "there is no such module";

  Module module;
  gpiComposantAutomation = &module;
  SValeurVM seven;
  seven.SetEntier(7);
  // Position 0 is the variable on top and 1 the constant under it; Cellule counts the same cells
  // from 1.
  for (const int position : {0, 1}) {
    ASSERT_TRUE(bCreeElementAutomation(vm, position));
    const SValeurVM& cell = vm.Cellule(position + 1);
    ASSERT_EQ(+cell.stType.wCode, 0xFE00);
    auto* const element = cell.Contenu<CElement*>();
    const auto* const variant = static_cast<platform::Variant*>(element->pGetStockage());
    // 0x400C is the by-reference flag 0x4000 with 0x000C for a variant, so the 5 from Module lies
    // one pointer further.
    EXPECT_EQ(variant->kind, 0x400C);
    EXPECT_EQ(variant->value->i4, 5);
    EXPECT_TRUE(element->bSetValeur(&seven, &vm, nullptr, 0));
  }
  EXPECT_EQ(variable.written, 7);
  EXPECT_EQ(variable.count(), 2);
  vm.Depile(2);

  vm.EmpileScalaire(24, 0);
  EXPECT_FALSE(bCreeElementAutomation(vm, 0));
  EXPECT_EQ(error(), 2208u);
  EXPECT_EQ(+vm.Cellule().stType.wCode, 24);
  vm.Depile();
}
