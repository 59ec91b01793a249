/*
 * Checks the rules of a call: how arguments reach parameters by value, by reference or by default,
 * what the stack holds afterwards, and how errors end a call. Simple tests call through the
 * programme. The others use Call, which pushes the cells a caller would push and compares the
 * stack height before and after, and Variable, which gives them a caller's variable to pass. A
 * Call serves for one call, with its arguments added before result is asked for.
 */
#include "elements/Variable.h"
#include "interpreter/Diagnostics.h"
#include "interpreter/errors/Traitement.h"
#include "project/code/ContexteExecution.h"
#include "support/Machine.h"
#include "support/Programme.h"

namespace {

TEST(Calls, PassArgumentsAndReturnAValue) {
  // The same source is built for several code versions, and each runs twice to cover a first and a
  // repeated call.
  for (const int version : {102, 103, 300, 500}) {
    Programme p(version);
    p.procedure("difference").parametre("a", 8).parametre("b", 8).code([](Code& c) {
      c.lis("a").lis("b").op(135).renvoie();
    });
    p.procedure("twice").parametre("n", 8).locale("kept", 8).code([](Code& c) {
      // With n = 21, kept becomes 21 - (-1) = 22, and the second call gives 22 - (-21) = 43.
      c.vide().lis("n").entier(-1).appelle("difference", 2).ecris("kept");
      c.vide().lis("kept").lis("n").entier(-1).op(136).appelle("difference", 2).renvoie();
    });
    for (int i = 0; i < 2; ++i) EXPECT_EQ(p.appelle("twice", {21}), 43) << version;
  }
}

/// Calls the other one, down to 0.
void Alternates(Procedure& procedure, const std::string& other, int32_t last) {
  // The container is named after the other procedure, which puts the two in different modules, so
  // every step of the recursion crosses from one to the other.
  procedure.conteneur("Of" + other).parametre("n", 8).code([&](Code& c) {
    c.lis("n").entier(0).op(195).vers("last");
    c.vide().lis("n").entier(1).op(135).appelle(other, 1).renvoie().ici("last").entier(last).renvoie();
  });
}

TEST(Calls, GoManyLevelsDeepBetweenModules) {
  Programme p;
  Alternates(p.procedure("even"), "odd", 1);
  Alternates(p.procedure("odd"), "even", 0);
  // 500 steps down from even end in even again, which answers 1; 501 steps end in odd, which
  // answers 0.
  EXPECT_EQ(p.appelle("even", {500}), 1);
  EXPECT_EQ(p.appelle("even", {501}), 0);
  // Too deep is an error, after which the machine works on.
  EXPECT_EQ(p.appelle("even", {100000}), Erreur(1058));
  EXPECT_EQ(p.appelle("even", {500}), 1);
}

TEST(Calls, GiveOptionalParametersTheirDefaults) {
  Programme p;
  p.procedure("f").parametre("a", 8).optionnel("b", 8).optionnel("c", 19).code([](Code& c) {
    // Opcode 4 jumps over the default if the argument was given; otherwise opcode 3 stores it.
    c.op(4).vers("b is there").entier(20).op(3).variable("b").ici("b is there");
    c.op(4).vers("c is there").chaine("none").op(3).variable("c").ici("c is there");
    c.lis("a").lis("b").op(134).lis("c").op(45).renvoie();
  });
  EXPECT_EQ(p.appelle("f", {1}), "21none");
  EXPECT_EQ(p.appelle("f", {1, 2}), "3none");
  // An empty value counts as missing, so b becomes 20 and 1 + 20 gives 21. For a parameter that is
  // not optional the same empty value is an error.
  EXPECT_EQ(p.appelle("f", {1, Valeur(), "x"}), "21x");
  EXPECT_EQ(p.appelle("f", {Valeur()}), Erreur(1083));
  EXPECT_EQ(p.appelle("f"), Erreur(1079));
}

/// A variable of the caller.
struct Variable {
  explicit Variable(int type, uint32_t description = 0)
      : v(storage, {static_cast<uint16_t>(type), description}) {}
  ~Variable() { v.Libere(nullptr); }

  Valeur read() {
    SValeurVM cell;
    EXPECT_TRUE(v.bGetValeur(&cell, nullptr, nullptr));
    // The value is copied out before the cell is released, since the cell may own what it holds.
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

  // Declared before v so that the storage is already zeroed when v is built over it.
  alignas(8) uint8_t storage[24] = {};
  CVariable v;
};

/// Calls a procedure with cells that the caller pushes.
struct Call {
  explicit Call(Programme& p, const char* procedure) : vm(p.machine().vm()), block(p.bloc(procedure)) {
    // Room for the result goes below the arguments, and is needed even if no result is wanted.
    vm.EmpileScalaire(0, 0);
  }
  Call& value(const Valeur& value) {
    value.EcritDans(*vm.pSommet());
    vm.Empile();
    ++arguments;
    return *this;
  }
  Call& reference(Variable& variable) {
    // The pushed cell owns a reference, which the call gives back; without this one it would take
    // away the variable's own.
    variable.v.AddRef();
    vm.EmpileReference(&variable.v);
    ++arguments;
    return *this;
  }
  Valeur result(bool wanted = true) {
    // The height before the constructor pushed its cell. Both a failure and a finished call have
    // to return to it.
    const SValeurVM* const base = vm.pSommet() - arguments - 1;
    vm.EmpileScalaire(zqEntier_4, arguments);
    if (vm.nAppelleProcedure(nullptr, &block, arguments, wanted, 0) == kAppelErreur) {
      EXPECT_EQ(vm.pSommet(), base);
      // The number is set back to 0 so that a later call on this machine does not seem to fail
      // with it.
      return Erreur(std::exchange(vm.m_clErreur.m_nErreur, 0));
    }
    Valeur result;
    if (wanted) {
      result = Valeur(vm.Cellule());
      vm.Depile();
    }
    EXPECT_EQ(vm.pSommet(), base);
    return result;
  }

  CVM& vm;
  STBlocCode& block;
  uint32_t arguments = 0;
};

TEST(Calls, LeaveTheStackAsTheProtocolSays) {
  Programme p;
  p.procedure("nothing").code([](Code& c) { c.fin(); });
  // Ends with two values on the stack but returns none. They must be cleared away and not taken
  // for a result.
  p.procedure("silent").parametre("n", 8).code([](Code& c) { c.lis("n").lis("n").op(6); });
  p.procedure("answers").code([](Code& c) { c.entier(4).renvoie(); });
  EXPECT_EQ(Call(p, "answers").result(), 4);
  EXPECT_EQ(Call(p, "answers").result(false), Valeur());
  EXPECT_EQ(Call(p, "nothing").result(false), Valeur());
  EXPECT_EQ(Call(p, "nothing").result(), Erreur(1005));
  EXPECT_EQ(Call(p, "silent").value(1).result(false), Valeur());
  EXPECT_EQ(Call(p, "silent").value(1).result(), Erreur(1005));
  // One argument more than there are parameters is refused before the procedure runs.
  EXPECT_EQ(Call(p, "silent").value(1).value(2).result(), Erreur(1003));
}

TEST(Calls, KeepNoReferenceToAResultThatCannotBeRead) {
  struct Unreadable final : CVariable {
    using CVariable::CVariable;
    using CVariable::m_nReferences;
    // Throws just when the returned reference is to be turned into a value.
    int32_t bGetValeur(SValeurVM*, CVM*, CXError*) override { throw std::bad_alloc(); }
  };
  Programme p;
  p.procedure("f").parametre("p", 50, Procedure::kParReference).code([](Code& c) {
    c.reference("p").renvoie();
  });
  int32_t value = 0;
  Unreadable variable(&value, STypeVM{8});
  Call call(p, "f");
  variable.AddRef();
  call.vm.EmpileReference(&variable);
  ++call.arguments;
  call.result();
  EXPECT_EQ(call.vm.m_nEtat, kArret);
  // The references of the argument and of the result are both given back, which leaves the test's
  // own. Reading the result stopped the machine, but must not leak one.
  EXPECT_EQ(variable.m_nReferences, 1);
}

TEST(Calls, ThatStopTheMachineRunNoHandlerOfAnError) {
  struct Observer final : IDiagnostics {
    Observer() { gpiDiagnostics = this; }
    ~Observer() { gpiDiagnostics = nullptr; }
    IDialogueDBG* pclGetDialogueDBG(const CVM&) override { return nullptr; }
    void* __NotifieDebutExecution(CVM& vm, void*) override {
      const std::string name = vm.Contexte().Module().pszNomElement();
      handled += name == "handler";
      // A non-null answer marks the run of stops, at whose end an error is raised and the machine
      // is stopped.
      return name == "stops" ? this : nullptr;
    }
    void __NotifieFinExecution(CVM& vm, void*) override {
      EXPECT_TRUE(vm.bDeclencheErreur(nullptr, 7, nullptr));
      vm.SetEtatExecution(kArret);
    }
    int handled = 0;
  } observer;
  Programme p;
  p.procedure("stops").code([](Code& c) { c.op(8).fin(); });
  p.procedure("handler").code([](Code& c) { c.entier(kEpCode).renvoie(); });
  p.procedure("f").code([](Code& c) {
    // Names handler as the procedure to run on an error in f. It would answer kEpCode, but a
    // stopped machine must not run it.
    c.op(7).u8(18).u32(kEpExecuteProcedure).cle("handler").texte("");
    c.vide().appelle("stops", 0, false).entier(1).renvoie();
  });
  // Comparing the type is enough: the run has to end as an error, whatever its number.
  EXPECT_EQ(p.appelle("f").type, Erreur(0).type);
  EXPECT_EQ(observer.handled, 0);
}

TEST(Parameters, TakeEveryScalarTypeByValueAndByReference) {
  const Valeur scalars[] = {
      true,
      {2, 200},
      {3, 50000},
      {4, 4000000000},
      {5, -1ll},
      {6, -5},
      {7, -500},
      -70000,
      5000000000ll,
      {10, std::string("\x40\xE2\x01\0\0\0\0\0\0\0", 10)},
      {11, 1.5},
      2.5,
      {14, 77},
      {17, 'x'},
      "a text",
      {16, "w\0"},
      {28, "octets"},
      {24, "20240229"},
      {25, "123456789"},
      {26, std::string("\x1D\x02\xE8\x07\0\0\0\0", 8)},
      {27, std::string("\x01\0\0\0\0\0\0\x01", 8)},
  };
  for (const Valeur& value : scalars) {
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
    // Neither a parameter taken by value nor a read through a reference may have changed the
    // variable.
    EXPECT_EQ(variable.read(), same);
    EXPECT_EQ(Call(p, "clear").reference(variable).result(), same);
    if (value.type < 24) {
      EXPECT_EQ(variable.read(), empty);  // dates begin today
    }
  }
}

TEST(Parameters, TakeNumerics) {
  constexpr uint32_t kTwoDigits = 2 << 8 | 1;  // one of them behind the point
  Programme p;
  // Increments the parameter through a reference to it, then converts it to type 12 for the
  // result.
  const auto code = [](Code& c) { c.reference("p").op(38).lis("p").op(98).u16(12).renvoie(); };
  p.procedure("value").parametre("p", Type(13, kTwoDigits)).code(code);
  p.procedure("reference").parametre("p", Type(13, kTwoDigits), Procedure::kParReference).code(code);
  Variable variable(13, kTwoDigits);
  variable.write(2.5);
  EXPECT_EQ(Call(p, "value").value(1.5).result(), 2.5);
  // The parameter is a copy, so 2.5 becomes 3.5 inside the call alone. The next call starts from
  // 2.5 again, and as it works on the variable itself, the one after it gives 4.5.
  EXPECT_EQ(Call(p, "value").reference(variable).result(), 3.5);
  EXPECT_EQ(Call(p, "reference").reference(variable).result(), 3.5);
  EXPECT_EQ(Call(p, "reference").reference(variable).result(), 4.5);
}

TEST(Parameters, ConvertValuesAndRefuseOtherVariables) {
  Programme p;
  p.procedure("value").parametre("p", 8).code([](Code& c) { c.lis("p").renvoie(); });
  p.procedure("reference").parametre("p", 8, Procedure::kParReference).code([](Code& c) {
    c.entier(7).ecris("p").lis("p").renvoie();
  });
  p.procedure("text").parametre("p", 19, Procedure::kParReference).code([](Code& c) {
    c.chaine("new").ecris("p").lis("p").renvoie();
  });
  p.procedure("any").parametre("p", 50, Procedure::kParReference).code([](Code& c) { c.lis("p").renvoie(); });
  p.procedure("copy").parametre("p", 50).code(
      [](Code& c) { c.chaine("lost").ecris("p").lis("p").renvoie(); });

  Variable text(19), system(14), letter(17);
  text.write("12");
  EXPECT_EQ(Call(p, "value").value("12").result(), 12);
  EXPECT_EQ(Call(p, "value").reference(text).result(), 12);
  // A value can be converted, but a reference must be to a variable that fits, and a text is none
  // for an integer.
  EXPECT_EQ(Call(p, "reference").reference(text).result(), Erreur(1021));
  // Type 14 is accepted for a parameter of type 8, and the variable keeps its own type when
  // written.
  EXPECT_EQ(Call(p, "reference").reference(system).result(), Valeur(14, 7));
  EXPECT_EQ(system.read(), Valeur(14, 7));
  EXPECT_EQ(Call(p, "text").reference(letter).result(), Valeur(17, 'n'));  // all texts are alike

  // An untyped parameter has the type of its value, or is the variable.
  EXPECT_EQ(Call(p, "any").value(2.5).result(), 2.5);
  EXPECT_EQ(Call(p, "any").reference(text).result(), "12");
  EXPECT_EQ(Call(p, "copy").value("x").result(), "lost");
  // Without kParReference the parameter is a copy even if a variable was passed, so the caller's
  // text is still 12 afterwards.
  EXPECT_EQ(Call(p, "copy").reference(text).result(), "lost");
  EXPECT_EQ(text.read(), "12");
}

}  // namespace
