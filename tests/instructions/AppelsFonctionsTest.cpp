// Calls of built-in functions by compiled code.

#include <algorithm>

#include "builtins/tables/Tables.h"
#include "instructions/Instruction.h"
#include "support/Machine.h"
#include "support/Programme.h"

namespace {

constexpr int kChosen = 255;

// Returns the index in the table for an exact English name. An unknown name gives the table's
// size, which is no valid index.
int Function(std::string_view name) {
  return std::ranges::find_if(gtabFonctions, [=](const auto& f) { return name == f.pszAnglais; }) -
         std::begin(gtabFonctions);
}

/// In front of the machine's own way to call.
struct Hook final : IAppelModuleVM {
  explicit Hook(CVM& machine) : machine(machine) { machine.m_piAppel = this; }
  // Puts back the machine itself, not what was installed before, so hooks do not nest. The machine
  // must outlive the hook.
  ~Hook() { machine.m_piAppel = &machine; }
  // Counts, then forwards, so that the function still runs and returns its result.
  uint32_t nAppelleSyntaxe(CVM* vm, CMaillonParcours* call) override {
    ++calls;
    return machine.nAppelleSyntaxe(vm, call);
  }
  uint32_t nAppelleSyntaxeObjet(CVM*, CMaillonParcours*) override { return 0; }
  uint32_t nLitProprieteObjet(CVM*, CMaillonParcours*) override { return 0; }
  uint32_t nEcritProprieteObjet(CVM*, CMaillonParcours*) override { return 0; }

  CVM& machine;
  int calls = 0;
};

// Length of "abc" is 3 both times; the count of 2 shows that the traced call went through the hook
// as well.
TEST(BuiltInCalls, PassThroughHooksAlsoWhenTraced) {
  Programme p;
  p.procedure("f").code(
      [](Code& c) { c.vide().chaine("abc").fonction(0, Function("Length"), kChosen, 1).renvoie(); });
  Hook hook(p.machine().vm());
  EXPECT_EQ(p.appelle("f"), 3);
  InstalleAppelsTraces();
  EXPECT_EQ(p.appelle("f"), 3);
  EXPECT_EQ(hook.calls, 2);
}

TEST(BuiltInCalls, NeedAllDeclaredArguments) {
  Programme p;
  p.procedure("f").code([](Code& c) { c.vide().fonction(0, Function("Length"), 0, 0).renvoie(); });
  EXPECT_EQ(p.appelle("f"), Erreur(1037));
}

}  // namespace
