#include "elements/Variable.h"
#include "support/Machine.h"
#include "support/Programme.h"

namespace {

TEST(Calls, PassArgumentsAndReturnAValue) {
  for (const int version : {102, 103, 300, 500}) {
    Programme p(version);
    p.procedure("difference").parametre("a", 8).parametre("b", 8).code([](Code& c) {
      c.lis("a").lis("b").op(135).renvoie();
    });
    p.procedure("twice").parametre("n", 8).locale("kept", 8).code([](Code& c) {
      c.vide().lis("n").entier(-1).appelle("difference", 2).ecris("kept");
      c.vide().lis("kept").lis("n").entier(-1).op(136).appelle("difference", 2).renvoie();
    });
    for (int i = 0; i < 2; ++i) EXPECT_EQ(p.appelle("twice", {21}), 43) << version;
  }
}

/// A variable of the caller.
struct Variable {
  explicit Variable(Type type) : v(storage, {static_cast<uint16_t>(type.nCode)}) {}
  ~Variable() { v.Libere(nullptr); }

  Valeur read() {
    SValeurVM cell;
    EXPECT_TRUE(v.bGetValeur(&cell, nullptr, nullptr));
    const Valeur value(cell);
    cell.Libere(nullptr);
    return value;
  }
  void write(const Valeur& value) {
    SValeurVM cell;
    value.EcritDans(cell);
    EXPECT_TRUE(v.bSetValeur(&cell, nullptr, nullptr, 0));
    cell.Libere(nullptr);
  }

  alignas(8) uint8_t storage[24] = {};
  CVariable v;
};

/// Calls a procedure with cells that the caller pushes.
struct Call {
  explicit Call(Programme& p, const char* procedure) : vm(p.machine().vm()), block(p.bloc(procedure)) {
    vm.EmpileScalaire(0, 0);
  }
  Call& value(const Valeur& value) {
    value.EcritDans(*vm.pSommet());
    return push();
  }
  Call& reference(Variable& variable) {
    variable.v.AddRef();
    vm.pSommet()->Set<CElement*>(zqReferenceElement, &variable.v);
    vm.pSommet()->nLiberation = 1;
    return push();
  }
  Call& push() {
    vm.Empile();
    ++arguments;
    return *this;
  }
  Valeur result() {
    const SValeurVM* const base = vm.pSommet() - arguments - 1;
    vm.EmpileScalaire(zqEntier_4, arguments);
    if (vm.nAppelleProcedure(nullptr, &block, arguments, true, 0) == kAppelErreur) {
      EXPECT_EQ(vm.pSommet(), base);
      return Erreur(std::exchange(vm.m_clErreur.m_nErreur, 0));
    }
    const Valeur result(vm.Cellule());
    vm.Depile();
    EXPECT_EQ(vm.pSommet(), base);
    return result;
  }

  CVM& vm;
  STBlocCode& block;
  uint32_t arguments = 0;
};

const Valeur kScalars[] = {
    true,          {2, 200},       {3, 50000},    {4, 4000000000}, {5, -1ll},     {6, -5},
    {7, -500},     -70000,         5000000000ll,  {11, 1.5},       2.5,           {14, 77},
    "a text",      {17, 'x'},      {16, "w\0"},   {28, "octets"},  {24, "20240229"}, {25, "123456789"},
};

TEST(Parameters, TakeEveryScalarTypeByValueAndByReference) {
  for (const Valeur& value : kScalars) {
    Programme p;
    p.procedure("value").parametre("p", value.type).code([](Code& c) { c.lis("p").renvoie(); });
    p.procedure("reference").parametre("p", value.type, Procedure::kParReference).code([](Code& c) {
      c.lis("p").renvoie();
    });
    p.procedure("clear")
        .parametre("p", value.type, Procedure::kParReference)
        .locale("none", value.type)
        .code([](Code& c) { c.lis("p").lis("none").ecris("p").renvoie(); });

    Variable variable(value.type);
    const Valeur empty = variable.read();
    variable.write(value);
    const Valeur same = variable.read();  // small numbers are read as integers and reals
    EXPECT_EQ(same.contenu, value.contenu) << value.type;
    EXPECT_EQ(Call(p, "value").value(value).result(), same);
    EXPECT_EQ(Call(p, "reference").value(value).result(), same);
    EXPECT_EQ(Call(p, "value").reference(variable).result(), same);
    EXPECT_EQ(Call(p, "reference").reference(variable).result(), same);
    EXPECT_EQ(variable.read(), same);
    EXPECT_EQ(Call(p, "clear").reference(variable).result(), same);
    if (value.type < 24) {
      EXPECT_EQ(variable.read(), empty);  // dates begin today
    }
  }
}

}  // namespace
