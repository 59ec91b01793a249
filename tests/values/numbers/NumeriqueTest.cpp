#include "values/numbers/Numerique.h"

#include "values/numbers/Monetaire.h"

namespace {

CNumerique lit(const char* text, int expected = 0) {
  CNumerique n;
  EXPECT_EQ(n.nSetTexteA(text), expected) << text;
  return n;
}

std::string ecrit(const CNumerique& n, const SFormatNumerique& format = {}, int expected = 0) {
  char text[99];
  EXPECT_EQ(n.nFormate(text, format, sizeof text), expected) << text;
  return text;
}

}  // namespace

// Results that were computed another way: see reference.py.
TEST(Numerique, Reference) {
  static const struct {
    char operation;
    const char *a, *b, *result;
    int status;
  } cases[] = {
#include "numerics.inc"
  };
  for (auto& c : cases) {
    const CNumerique a = lit(c.a);
    const CNumerique b = lit(c.b);
    CNumerique result;
    int status = 0;
    switch (c.operation) {
      case '+':
        status = CNumerique::nAjoute(a, b, result);
        break;
      case '-':
        status = CNumerique::nRetranche(a, b, result);
        break;
      case '*':
        status = CNumerique::nMultiplie(a, b, result);
        break;
      case '/':
        status = CNumerique::nDivise(a, b, result);
        break;
      case '%':
        status = CNumerique::nReste(a, b, result);
        break;
      case '<':
        result.nDepuisEntier64(CNumerique::nCompare(a, b));
        break;
      case 'r':
        status = (result = a).nArrondit(atoi(c.b));
        break;
    }
    EXPECT_EQ(ecrit(result), c.result) << c.a << ' ' << c.operation << ' ' << c.b;
    EXPECT_EQ(status, c.status) << c.a << ' ' << c.operation << ' ' << c.b;

    // The keys for sorting order the same way and give the value back.
    uint8_t keyA[32], keyB[32];
    EXPECT_EQ(a.nEcritCleTri(keyA), 0);
    EXPECT_EQ(b.nEcritCleTri(keyB), 0);
    const int order = memcmp(keyA, keyB, sizeof keyA);
    EXPECT_EQ((order > 0) - (order < 0), CNumerique::nCompare(a, b)) << c.a << ' ' << c.b;
    CNumerique back(38, a.nGetEchelle());
    EXPECT_EQ(back.nLitCleTri(keyA), 0);
    EXPECT_EQ(ecrit(back), c.a);
  }
}
