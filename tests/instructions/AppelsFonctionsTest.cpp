// Calls of built-in functions by compiled code.

#include <algorithm>

#include "builtins/tables/Tables.h"
#include "instructions/Instruction.h"
#include "support/Machine.h"
#include "support/Programme.h"

namespace {

constexpr int kChosen = 255;

int Function(std::string_view name) {
  return std::ranges::find_if(gtabFonctions, [=](const auto& f) { return name == f.pszAnglais; }) -
         std::begin(gtabFonctions);
}

/// Sees the calls, and can take them over.
struct Control final : IControleHeberge {
  uint32_t nGetVersion() override { return 3; }
  uint32_t nAppelFonction(uint32_t component, uint32_t function, uint32_t, int32_t result,
                          uint32_t arguments) override {
    EXPECT_EQ(component, 0u);
    EXPECT_EQ(function, static_cast<uint32_t>(Function("Length")));
    EXPECT_TRUE(result);
    EXPECT_EQ(arguments, 1u);
    ++calls;
    return kSuit;
  }
  void FinAppelDeclare(CVM*) override { ++declared; }
  void ArgumentsPresents(CVM*) override {}

  int calls = 0, declared = 0;
};

TEST(BuiltInCalls, CanBeTraced) {
  InstalleAppelsTraces();
  for (const int format : {500, 102}) {
    Programme p(format);
    p.procedure("plain").code(
        [](Code& c) { c.vide().chaine("abc").fonction(0, Function("Length"), kChosen, 1).renvoie(); });
    if (format == 500) {
      p.procedure("declares").code([](Code& c) {  // what runs in place of function 5 of component 3
        c.vide().chaine("abcd").fonction(0, Function("Length"), kChosen, 1);
        c.op(131).u8(2).bloc([](Code& handler) { handler.u8(3).u16(5).u8(0).entier(1).renvoie(); });
        c.renvoie();
      });
    }
    Control control;
    p.machine().vm().m_piControleHeberge = &control;
    EXPECT_EQ(p.appelle("plain"), 3);
    EXPECT_EQ(control.calls, format == 500) << format;
    EXPECT_EQ(control.declared, 0);
    if (format != 500) continue;
    EXPECT_EQ(p.appelle("declares"), 4);
    EXPECT_EQ(control.declared, 1);
  }
}

TEST(BuiltInCalls, NeedAllDeclaredArguments) {
  Programme p;
  p.procedure("f").code([](Code& c) { c.vide().fonction(0, Function("Length"), 0, 0).renvoie(); });
  EXPECT_EQ(p.appelle("f"), Erreur(1037));
}

}  // namespace
