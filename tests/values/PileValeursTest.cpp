/*
 * Checks the interpreter's value stack and the accessors that fill or read one cell from native
 * data. Values are pushed, read at a depth and popped with conversion, with attention to what
 * stays on the stack after a failure. The accessor tests cover flags, empty holders and the
 * options for texts in fixed buffers. A real VM is made for each test, since the stack and the
 * last error belong to it.
 */
#include "values/access/PileValeurs.h"

#include "foundation/strings/Chaine.h"
#include "interpreter/VM.h"
#include "values/ActionsTypes.h"
#include "values/access/Accesseur.h"
#include "values/access/Lectures.h"
#include "values/dynamic/ValeurDynamique.h"
#include "values/numbers/Numerique.h"

namespace {

class PileValeurs : public testing::Test {
 protected:
  PileValeurs() {
    // Takes the reference that the destructor releases. The stack has to be reserved before
    // anything is pushed.
    vm.AddRef();
    EXPECT_TRUE(vm.__bReservePile());
  }
  ~PileValeurs() override { vm.Release(); }

  CVM& vm = *new CVM({});
};

TEST_F(PileValeurs, PushesAndPopsNativeData) {
  const int32_t tabNombres[] = {7, 8};
  EXPECT_TRUE(bEmpileValeurNative(vm, 8, &tabNombres[0]));
  EXPECT_TRUE(bEmpileValeurNative(vm, 8, &tabNombres[1]));
  // A type that can't be pushed leaves the stack as it was: 8 is still on top and 7 below it.
  EXPECT_FALSE(bEmpileValeurNative(vm, 33, &tabNombres[1]));
  int32_t n = 0;
  // Depth counts from the top, so 1 is the value under the last one. Reading leaves it in place.
  EXPECT_TRUE(bLitEntierPile(vm, 1, n));
  EXPECT_EQ(n, 7);
  EXPECT_TRUE(bDepileEntier(vm, n));
  EXPECT_EQ(n, 8);

  CXChaine chaine;
  EmpileChaineSz(vm, "abc");
  EXPECT_TRUE(bDepileChaine(vm, chaine, nullptr));
  EXPECT_EQ(chaine.Vue(), "abc");
  CValeurDynamique porteur;
  EXPECT_TRUE(bDepileValeurDynamique(vm, porteur));
  // The stack is empty by now, and the failed pop keeps the holder's 7.
  EXPECT_FALSE(bDepileValeurDynamique(vm, porteur));
  EXPECT_EQ(porteur.nLitEntier(n), CR_OK);
  EXPECT_EQ(n, 7);
}

TEST_F(PileValeurs, AFailedReadPopsTheValueToo) {
  const uint64_t nDate = 0;
  EXPECT_TRUE(bEmpileValeurNative(vm, 26, &nDate));
  int32_t n;
  EXPECT_FALSE(bDepileEntier(vm, n));
  EXPECT_EQ(vm.m_clErreur.m_nErreur, 1021u);
  // The date can't become an integer, yet its cell is gone: a caller must not pop again after a
  // failure.
  EXPECT_EQ(vm.pSommet(), vm.m_pBase);
}

TEST_F(PileValeurs, AFullStackKeepsTheLastValue) {
  int32_t n = 0;
  while (bEmpileValeurNative(vm, 8, &n)) ++n;
  // The push that fails still stores its value. After n successful pushes, of 0 to n - 1, there
  // are n + 1 cells and the top one holds n.
  EXPECT_EQ(vm.m_clErreur.m_nErreur, 1058u);
  EXPECT_STREQ(vm.m_clErreur.m_pszInfoDev, "VMstack, 1279");
  EXPECT_EQ(vm.pSommet() - vm.m_pBase, n + 1);
  EXPECT_EQ(vm.Cellule().Contenu<int32_t>(), n);
}

TEST_F(PileValeurs, AnOmittedArgumentReadsAsAMarker) {
  SValeurVM valeur;
  CXError erreur;
  int32_t n = 5;
  // With omission allowed, an empty cell succeeds and gives a marker in place of a number; without
  // it, the same cell is a conversion error.
  EXPECT_TRUE(bValeurVersEntier(valeur, true, n, &erreur));
  EXPECT_EQ(static_cast<uint32_t>(n), 0x87654321);
  EXPECT_FALSE(bValeurVersEntier(valeur, false, n, &erreur));
  EXPECT_EQ(erreur.m_nErreur, 1021u);
  bool b = false;
  valeur.SetBooleen(true);
  EXPECT_TRUE(bValeurVersBooleen(valeur, b, &erreur));
  EXPECT_TRUE(b);
}

TEST_F(PileValeurs, AccessorsKeepTheLayoutToThemselves) {
  SValeurVM valeur;
  CAccesseurValeur accesseur(valeur, &vm);
  accesseur.SetBooleen(5);
  // The number is stored as given and not reduced to 1, unlike a boolean read from native data.
  EXPECT_EQ(valeur.Contenu<int32_t>(), 5);
  const uint8_t nOctet = 200;
  EXPECT_TRUE(accesseur.bSetNatif(&nOctet, 0x0102, 0, 0, nullptr));
  SValeurVM* pclValeur;
  uint16_t wCode;
  accesseur.GetValeur(&pclValeur, &wCode);
  EXPECT_EQ(pclValeur, &valeur);
  // GetValeur gives the code without the flag 0x0100, whereas the holder below keeps it as 0x0108.
  EXPECT_EQ(wCode, 8);
  CValeurDynamique porteur;
  EXPECT_TRUE(accesseur.bGetDynamique(&porteur, nullptr));
  EXPECT_EQ(porteur->m_wCode, 0x0108);
  accesseur.SetChaineSz("abc");
  EXPECT_TRUE(accesseur.bGetDynamique(&porteur, nullptr));
  // The holder has its own copy of the text, so freeing the cell doesn't harm it.
  valeur.Libere(&vm);
  EXPECT_TRUE(accesseur.bSetDynamique(&porteur, nullptr));
  EXPECT_EQ(valeur.Chaine().Vue(), "abc");
  valeur.Libere(&vm);
  EXPECT_TRUE(accesseur.bSetDynamique(nullptr, nullptr));
  EXPECT_EQ(+valeur.stType.wCode, 0);
  // An absent holder empties the cell, but a present one without content gives an integer with the
  // flag 0x0100.
  porteur.Vide();
  EXPECT_TRUE(accesseur.bSetDynamique(&porteur, nullptr));
  EXPECT_EQ(+valeur.stType.wCode, 0x0108);
}

TEST_F(PileValeurs, TextsComeFromFixedBuffers) {
  using std::string_literals::operator""s;
  // The options combine as bits: 1 pads with spaces, 2 drops trailing ones, 4 keeps embedded NULs
  // and 8 reads 16-bit characters. The size includes a terminator: option 1 with size 6 pads "ab"
  // to 5 characters, and option 9 with 8 bytes gives 4 - 1 = 3 wide characters.
  struct {
    std::string source;
    uint32_t nOptions, nTaille;
    std::string texte;
  } const tabCas[] = {
      {"ab  \0"s, 0, 0, "ab  "}, {"ab  \0"s, 2, 0, "ab"},        {"ab\0d"s, 4, 4, "ab\0"s},
      {"ab  "s, 6, 5, "ab"},     {"ab\0"s, 1, 6, "ab   "},       {"ab"s, 4, 1, ""},
      {"ab"s, 4, 0, ""},         {"a\0 \0\0\0"s, 10, 0, "a\0"s}, {"a\0\0\0"s, 9, 8, "a\0 \0 \0"s},
  };
  SValeurVM valeur;
  CAccesseurValeurTypeC accesseur(valeur);
  for (const auto& cas : tabCas) {
    SCOPED_TRACE(cas.nOptions);
    // The vector holds exactly the listed bytes, without the terminator that std::string adds
    // after its own.
    const std::vector<char> source(cas.source.begin(), cas.source.end());
    EXPECT_TRUE(accesseur.bSetNatif(source.data(), 18, cas.nOptions, cas.nTaille, nullptr));
    EXPECT_EQ(valeur.Chaine().Vue(), cas.texte);
    EXPECT_EQ(+valeur.stType.wCode, cas.nOptions & 8 ? 16 : 19);
    valeur.Libere(&vm);
  }
  // Two bytes of length, 3 in little-endian order, come before the content, so the NUL inside
  // belongs to it.
  EXPECT_TRUE(accesseur.bSetNatif("\3\0a\0b", 28, 0, 0, nullptr));
  EXPECT_EQ(valeur.Chaine().Vue(), "a\0b"s);
  valeur.Libere(&vm);
  EXPECT_TRUE(accesseur.bSetNatif(nullptr, 19, 0, 0, nullptr));
  EXPECT_EQ(valeur.Chaine().nLongueur(), 0u);
  EXPECT_TRUE(accesseur.bSetNatif("\2", 1, 0, 0, nullptr));
  EXPECT_EQ(valeur.Contenu<int32_t>(), 1);
  // The bytes 7D 00 are 125, which the given format turns into 1.25.
  EXPECT_TRUE(accesseur.bSetNatif("\x7D\0", 13, 0, 0x0302, nullptr));
  double r = 0;
  valeur.Contenu<CNumerique*>()->nVersReel8(r);
  EXPECT_EQ(r, 1.25);
  valeur.Libere(&vm);
}

}  // namespace
