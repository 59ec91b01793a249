/*
 * Checks how a stack value is prepared as an argument for a function outside the engine.
 * bConvertit rewrites the value itself into the form asked for, while pGetAdresseArgument yields
 * an address: the storage of a variable whose type already fits, the value after its conversion,
 * or null when the argument is refused. The fixture releases the old content of value before it
 * sets a new one.
 */
#include "values/conversion/ArgumentsExternes.h"

#include "elements/Variable.h"
#include "foundation/strings/Chaine.h"
#include "interpreter/VM.h"
#include "values/access/Setteurs.h"
#include "values/conversion/Data.h"

namespace {

class ExternalArguments : public testing::Test {
 protected:
  ~ExternalArguments() override {
    value.Libere(&vm);
    vm.Release();
  }
  void set(uint16_t type, std::string_view text) {
    Data data(type, text);
    value.Libere(&vm);
    ASSERT_TRUE(bSetNatif(value, type, data));
  }
  void set(CVariable& variable) {
    value.Libere(&vm);
    // This reference belongs to value; the test keeps its own and releases it separately.
    variable.AddRef();
    value.Set<CElement*>(0xFE00, &variable);
    value.nLiberation = 1;
  }

  CVM& vm = *new CVM({});
  SValeurVM value;
};

TEST_F(ExternalArguments, TextFormsTakeSomeKindsConvertOthersAndRefuseOne) {
  // The forms differ in the types they take as they are: 77 keeps 16, 19 and 28 and turns an 8
  // into 19, while 79 turns an 8 into 16 and refuses 19.
  const struct {
    uint16_t form, type;
    int result;  // the type behind the pointer; 0: refused
  } cases[] = {
      {77, 19, 19}, {77, 16, 16}, {77, 28, 28}, {77, 8, 19}, {78, 19, 19}, {78, 16, 0},  {78, 8, 19},
      {79, 19, 0},  {79, 16, 16}, {79, 28, 28}, {79, 8, 16}, {80, 16, 16}, {80, 28, 19}, {99, 8, 19},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.form * 1000 + c.type);
    set(c.type, "65");
    // Cleared for each row, or the error of a refused one would spoil the check of the next.
    vm.m_clErreur.Vide();
    EXPECT_EQ(value.bConvertit(c.form, vm), c.result != 0);
    EXPECT_EQ(vm.m_clErreur.bErreur(), c.result == 0);
    if (c.result) {
      EXPECT_EQ(value.Contenu<uint16_t>(4), c.result);
    }
    if (c.form == 99) {
      EXPECT_STREQ(value.Contenu<const char*>(8), "65");
    }
  }
}

TEST_F(ExternalArguments, ABufferLivesUntilTheCallEnds) {
  set(8, "1");
  EXPECT_FALSE(value.bConvertit(76, vm));
  set(19, "bytes");
  ASSERT_TRUE(value.bConvertit(76, vm));
  const auto& holder = *value.Contenu<CValeurDynamique*>(4);
  EXPECT_EQ(*reinterpret_cast<const int32_t*>(&holder), 1);  // modules count in its header
  const void* bytes;
  uint32_t size;
  ASSERT_EQ(holder->nGetAdresseC(bytes), 0);
  ASSERT_EQ(holder->nGetTailleC(size), 0);
  EXPECT_EQ(std::string(static_cast<const char*>(bytes), size), "bytes");
  // The holder and its bytes must not be used after this, so they are compared before.
  LiberePorteursTemporaires(vm);
  EXPECT_EQ(vm.m_pstPorteurs, nullptr);
}

TEST_F(ExternalArguments, CharactersByAddress) {
  // 300 and -1 do not fit in one byte and are refused. A text gives its first character, and an
  // empty one gives 0.
  const struct {
    uint16_t type;
    const char* text;
    int character;  // -1: refused
  } cases[] = {{8, "65", 'A'},  {8, "300", -1}, {8, "-1", -1}, {9, "66", 'B'},
               {19, "CD", 'C'}, {19, "", 0},    {12, "1", -1}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.text);
    set(c.type, c.text);
    ASSERT_EQ(value.bConvertit(81, vm), c.character >= 0);
    if (c.character >= 0) {
      EXPECT_EQ(*value.Contenu<const char*>(), c.character);
    }
  }
  set(8, "65");
  // A null value converts to a null address, which counts as success; the 65 it held no longer
  // matters.
  value.stType.wCode |= kTypeNull;
  ASSERT_TRUE(value.bConvertit(81, vm));
  EXPECT_EQ(value.pContenu(), nullptr);
}

TEST_F(ExternalArguments, AVariableOfTheRightTypeGivesItsOwnStorage) {
  int32_t storage = 7;
  CVariable& variable = *pclCreeVariable({8}, nullptr, nullptr, &storage);
  set(variable);
  EXPECT_EQ(pGetAdresseArgument(vm, value, 8), &storage);
  EXPECT_EQ(pGetAdresseArgument(vm, value, 78), nullptr);
  // This replaces the variable in value by the double 7.0, so the two calls that need the variable
  // come first.
  void* const converted = pGetAdresseArgument(vm, value, 12);
  ASSERT_EQ(converted, &value);
  EXPECT_EQ(value.Contenu<double>(), 7.0);
  variable.Release();

  char characters[] = "abc";  // no string that a function could take or change
  CVariable& fixed = *pclCreeVariable({19, 3}, nullptr, nullptr, characters);
  set(fixed);
  EXPECT_EQ(pGetAdresseArgument(vm, value, 77), nullptr);
  ASSERT_EQ(pGetAdresseArgument(vm, value, 19), &value);
  EXPECT_EQ(value.Chaine().Vue(), "abc");
  fixed.Release();
}

}  // namespace
