/*
 * Tests the operators at the level of VM values: null operands, errors, reuse of a text, and
 * objects that are compared or stand for a number. The fixture installs hooks that make Native the
 * object behind type 111, and removes them afterwards. Arithmetic tests call the operator and read
 * result and error, while compare and combine turn answer and failure into one word. An operand
 * that is an object may be replaced by its value on the way, so tests set it again before they
 * need the object.
 */
#include "values/operators/Operateurs.h"

#include "elements/ObjetNatif.h"
#include "foundation/errors/Error.h"
#include "foundation/strings/Chaine.h"
#include "values/ActionsTypes.h"
#include "values/Valeur.h"
#include "values/numbers/Monetaire.h"
#include "values/operators/Objets.h"

namespace {

// The operators run without a VM, so errors are read from the CXError passed beside it.
CVM* const kVM = nullptr;

/// A native object, its wrapper and its lock in one.
struct Native final : IObjetNatif {
  explicit Native(int value = 0) : value(value) {}

  // Counts but does not delete, because the objects are local to a test; the tests check that the
  // count returns to 0.
  int32_t AddRef() override { return ++references; }
  int32_t Release() override { return --references; }
  IObjetDynamique* piGetObjetDynamique() override { return nullptr; }
  int32_t nGetVersion() override { return version; }
  // The identity is the address of the number, which the function from pGetEntreeMemeClasse
  // receives. An object that is not valid has none, and its comparison fails.
  void* pGetIdentite() override { return valid ? &value : nullptr; }
  void* pclGetClasse() override { return nullptr; }
  IWrapperObjet* piGetWrapper() override { return nullptr; }
  void SetWrapper(IWrapperObjet*) override {}
  int32_t bGetIdentiteSiClasse(void**, void*, uint32_t, uint32_t) override { return 0; }
  void* pGetIdentiteSiClasse(void*) override { return nullptr; }
  int32_t DeclareDump(uint32_t*, uint32_t, uint32_t) override { return 0; }
  MemeClasse* pGetEntreeMemeClasse() override {
    // Compares the numbers and not the addresses, so two objects that both hold 7 are equal.
    return [](void* a, void* b) { return int32_t{*static_cast<int*>(a) == *static_cast<int*>(b)}; };
  }
  // Always offers 1 as the result; the return value decides whether it counts. kFait accepts it,
  // kEchec makes the operator fail, and with 1 the operator compares the values instead.
  int32_t nOperationDynamique(CValeurDynamique*, int32_t* result, CVM*) override {
    *result = 1;
    return answer;
  }

  int value;
  int references = 0;
  int version = 7;
  bool valid = true;  // can be compared, and stands for its number
  int32_t answer = kFait;
  // Recursive, so the same thread can lock an object that it has already locked.
  std::recursive_mutex lock;
};

// The cast is right only because set stores the pointer as a Native* and not as one to its base.
Native* native(const SValeurVM& value) {
  return static_cast<Native*>(value.pContenu());
}

class ValueOperators : public testing::Test {
 protected:
  ValueOperators() {
    SetActionsType(111, {.pfnLibere = [](SValeurVM& value, CVM*) { native(value)->Release(); },
                         .pfnPartage = [](SValeurVM& value) { native(value)->AddRef(); },
                         .pfnLitValeur =
                             [](void* object, SValeurVM& value, CVM*, CXError* error) {
                               // A valid object gives its number. Otherwise the read fails with
                               // 3304, which the operator has to pass on.
                               const auto* const number = static_cast<Native*>(object);
                               if (number->valid) value.SetEntier(number->value);
                               if (!number->valid) error->SetErreur(3304);
                               return number->valid;
                             }});
    gstObjetsNatifs = {
        .pfnObjet = [](void* object) -> IObjetNatif* { return static_cast<Native*>(object); },
        .pfnEffectif =
            [](void* object) {
              // The object returned carries a reference of its own that the caller must give back;
              // the counts at the end of the tests depend on it.
              static_cast<Native*>(object)->AddRef();
              return object;
            },
        .pfnVerrou = [](void* object) -> std::recursive_mutex& { return static_cast<Native*>(object)->lock; },
    };
  }
  // The hooks go before the values are released. The Native objects of the test body no longer
  // exist by now, and the hook for 111 would otherwise call Release on one that a value still
  // points to.
  ~ValueOperators() override {
    SetActionsType(111, {});
    SetActionsType(4132, {});
    gstObjetsNatifs = {};
    gstObjetsDotNet = {};
    for (SValeurVM* const value : {&left, &right, &result}) value->Libere(kVM);
  }

  // The reference is added by hand; its counterpart is the hook pfnLibere, which runs when the
  // value is released.
  static void set(SValeurVM& value, Native& object) {
    value.Libere(kVM);
    object.AddRef();
    value.Set(111, &object);
  }
  // Stores a bare pointer or number under the given type and takes no reference, so the caller
  // must keep the target alive.
  static void reference(SValeurVM& value, uint16_t type, const void* content) {
    value.Libere(kVM);
    value.SetScalaire(type, content);
  }

  /// "1", "0" or "failed", and "null" when that was told.
  std::string compare(OperateurComparaison* operation) {
    bool answer = false, null = false;
    // A failure hides the answer and the null flag, so "failed" says nothing about either.
    if (!operation(left, right, "=", answer, null, kVM, &error)) return "failed";
    return std::string(answer ? "1" : "0") + (null ? " null" : "");
  }
  std::string combine(OperateurLogique* operation) {
    bool answer = false;
    return operation(left, right, answer, kVM, &error) ? answer ? "1" : "0" : "failed";
  }

  SValeurVM left, right, result;
  CXError error;
};

}  // namespace

TEST_F(ValueOperators, NullOperands) {
  left.SetEntier(1);
  // Null, but with 1 as its content, which "=" still compares: the answer is 1 and null is
  // reported beside it.
  right.SetScalaire(8 | 0x100, 1);
  EXPECT_EQ(compare(bOpEgalite), "1 null");
  EXPECT_EQ(compare(bOpInferieur), "0 null");
  EXPECT_EQ(compare(bOpCommencePar), "failed");  // numbers
  // With one null, both logical operators answer as the other operand alone would: false gives 0
  // even for "or", although the null contains 1, and 2 gives 1. Two nulls give 1 for both.
  left.SetBooleen(false);
  EXPECT_EQ(combine(bOpETLogique), "0");
  EXPECT_EQ(combine(bOpOULogique), "0");
  left.SetEntier(2);
  EXPECT_EQ(combine(bOpETLogique), "1");
  left.SetScalaire(1 | 0x100, 0);
  EXPECT_EQ(combine(bOpETLogique), "1");
  EXPECT_EQ(combine(bOpOULogique), "1");
}

TEST_F(ValueOperators, Errors) {
  // The largest amount: 64 low bits and 15 high bits make 2^79 - 1.
  const SMonetaire largest{UINT64_MAX, INT16_MAX};
  left.Set(10, largest);
  right.Set(10, largest);
  // Overflow is reported but is no failure: the operator returns true, sets 1026 and still gives
  // an amount.
  EXPECT_TRUE(bOpAddition(left, right, result, kVM, &error));
  EXPECT_EQ(error.m_nErreur, 1026u);
  EXPECT_EQ(+result.stType.wCode, 10);

  right.SetEntier(0);
  EXPECT_FALSE(bOpDivision(left, right, result, kVM, &error));
  EXPECT_EQ(error.m_nErreur, 1085u);
  // After a failure the result no longer has the type 10 of the sum before.
  EXPECT_EQ(+result.stType.wCode, 0);

  // Only the type matters here, so the address of the fixture will do. It has no arithmetic, and
  // the error depends on the operator: 1036 with two operands, 1163 for negation.
  reference(right, 37, this);
  EXPECT_FALSE(bOpModulo(left, right, result, kVM, &error));
  EXPECT_EQ(error.m_nErreur, 1036u);
  EXPECT_FALSE(bOpNegation(right, result, kVM, &error));
  EXPECT_EQ(error.m_nErreur, 1163u);
}

TEST_F(ValueOperators, TheLeftTextGrows) {
  left.SetChaine(CXChaine("abc"));
  // Makes room for "12", so the sum can be written behind "abc" in the block that the left text
  // gives up.
  ASSERT_EQ(left.Chaine().nReserve(100), 0);
  const void* const block = left.pContenu();
  right.SetEntier(12);
  EXPECT_TRUE(bOpAddition(left, right, result, kVM, &error));
  EXPECT_EQ(result.Chaine().Vue(), "abc12");
  EXPECT_EQ(result.pContenu(), block);
}

TEST_F(ValueOperators, InstancesAndStructuresAreEqualWhenTheSame) {
  const int things[2] = {};
  // Equality goes by address: two zeros in different places are not equal.
  reference(left, 37, &things[0]);
  reference(right, 37, &things[1]);
  EXPECT_EQ(compare(bOpEgalite), "0");
  reference(right, 37, &things[0]);
  EXPECT_EQ(compare(bOpEgalite), "1");
  // A null of another type is accepted for equality and equals only a null instance. A plain 0 of
  // type 8 is no null and makes the comparison fail.
  reference(right, 8 | 0x100, nullptr);
  EXPECT_EQ(compare(bOpEgalite), "0");
  reference(left, 37, nullptr);
  EXPECT_EQ(compare(bOpEgalite), "1");
  EXPECT_EQ(compare(bOpSuperieur), "failed");
  reference(right, 8, nullptr);
  EXPECT_EQ(compare(bOpEgalite), "failed");

  const void* const holder = &things[0];
  // 4132 is 36 with the bit 0x1000. Its content points to a holder, and the hook follows that to
  // &things[0], the address that the left side has directly.
  SetActionsType(4132, {.pfnDonnees = [](void* object) { return *static_cast<void**>(object); }});
  reference(left, 36, &things[0]);
  reference(right, 4132, &holder);
  EXPECT_EQ(compare(bOpEgalite), "1");
}

TEST_F(ValueOperators, ObjectsStandForValues) {
  Native seven(7), broken(8);
  broken.valid = false;
  set(left, seven);
  right.SetEntier(1);
  EXPECT_TRUE(bOpAddition(left, right, result, kVM, &error));
  // The object is read as 7, and 7 + 1 is 8. The count of 0 then shows that the operator has
  // released the object it replaced.
  EXPECT_EQ(result.Contenu<int32_t>(), 8);
  EXPECT_EQ(seven.references, 0);

  set(left, broken);
  EXPECT_FALSE(bOpAddition(left, right, result, kVM, &error));
  EXPECT_EQ(error.m_nErreur, 3304u);
  // A null object has no number to read, so negation fails with 1163 and not with the 3304 of the
  // broken one.
  reference(left, 111, nullptr);
  EXPECT_FALSE(bOpNegation(left, result, kVM, &error));
  EXPECT_EQ(error.m_nErreur, 1163u);
}

TEST_F(ValueOperators, ObjectsDecideOnEquality) {
  Native a(7), b(7), c(8);
  set(left, a);
  set(right, b);
  EXPECT_EQ(compare(bOpEgalite), "1");
  set(right, c);
  EXPECT_EQ(compare(bOpEgalite), "0");
  // Without an identity there is nothing to compare, which is a failure and not the answer "0".
  c.valid = false;
  EXPECT_EQ(compare(bOpEgalite), "failed");

  right.Libere(kVM);
  right.SetEntier(1);
  // The object's own answer counts before its number does: 7 and 1 would differ.
  EXPECT_EQ(compare(bOpEgalite), "1");  // its own answer
  a.answer = IObjetNatif::kEchec;
  EXPECT_EQ(compare(bOpEgalite), "failed");
  EXPECT_EQ(error.m_nErreur, 1036u);
  a.answer = 1;
  // This time the object is read as 7, which also takes it out of left; that is why it is set
  // again below.
  EXPECT_EQ(compare(bOpEgalite), "0");  // 7 and 1
  set(left, a);
  a.version = 6;
  right.SetEntier(7);
  EXPECT_EQ(compare(bOpEgalite), "1");
  // Left was last set to a, so the sum is 0 only if the comparison above has released it.
  EXPECT_EQ(a.references + b.references + c.references, 0);
}

TEST_F(ValueOperators, DotNetObjects) {
  int things[2] = {5, 6};
  reference(left, 72, &things[0]);
  reference(right, 72, &things[1]);
  // Without the hooks for such objects the comparison cannot be made and gives 2452.
  EXPECT_EQ(compare(bOpEgalite), "failed");
  EXPECT_EQ(error.m_nErreur, 2452u);
  gstObjetsDotNet = {.pfnInit = [](CXError*) { return true; },
                     .pfnEgaux = [](void* a, void* b) { return a == b; },
                     .pfnVersEntier = [](void* object, int32_t& number, CVM*, CXError*) -> int32_t {
                       number = *static_cast<int*>(object);
                       return 0;
                     }};
  // Two objects are compared by the hook, here by address. Beside an integer the object is
  // converted instead, so 5 equals 5; beside a boolean the comparison fails.
  EXPECT_EQ(compare(bOpEgalite), "0");
  right.SetEntier(5);
  EXPECT_EQ(compare(bOpEgalite), "1");
  right.SetBooleen(true);
  EXPECT_EQ(compare(bOpEgalite), "failed");
}
