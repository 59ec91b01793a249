/*
 * Checks how a type word and the description stored beside it are copied, released, measured and
 * compared. A description class that counts its live objects shows when references are taken and
 * dropped, while codes whose second word is a number or a name are tested apart. The comparison
 * test swaps the global name function and the actions of code 34, and has to put both back at its
 * end.
 */
#include "foundation/errors/texts/NomsTypes.h"
#include "foundation/strings/Chaine.h"
#include "values/ActionsTypes.h"
#include "values/DescriptionType.h"
#include "values/Valeur.h"

namespace {

class CDescriptionTest final : public CDescriptionType {
 public:
  // Counting the live objects lets a test see that the last release really destroyed the
  // description.
  explicit CDescriptionTest(const char* pszNom = nullptr) : m_pszNom(pszNom) { ++s_nVivantes; }
  ~CDescriptionTest() { --s_nVivantes; }
  // The two sizes differ so that the size table can tell which one was asked: 100 for nGetTaille,
  // 200 to 205 for dispositions 0 to 5.
  uint32_t nGetTailleDonnees() override { return 100; }
  uint32_t nGetTaille(uint32_t nDisposition) override { return 200 + nDisposition; }
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }
  int32_t nReferences() const { return m_nReferences; }

  const char* m_pszNom;
  static inline int s_nVivantes = 0;
};

// Setting the description takes one reference, so an object fresh from new belongs to the returned
// word alone.
STypeVM Type(uint16_t wCode, CDescriptionType* pclDescription) {
  STypeVM st{wCode};
  st.SetDescription(pclDescription);
  return st;
}

TEST(TypeVM, SharesAndReleasesDescriptions) {
  for (const uint16_t wCode :
       {34, 35, 36, 37, 61, 62, 72, 111, 113, 0x0125, 4130, 4132, 4133, 4168, 4207, 16421}) {
    auto* pclDescription = new CDescriptionTest;
    STypeVM st = Type(wCode, pclDescription), stCopie{};
    STypeVM::Copie(st, stCopie);
    EXPECT_EQ(pclDescription->nReferences(), 2) << wCode;
    // Neither setting the description already held nor copying a word onto itself may change the
    // count. Releasing before taking would destroy a description that has only one holder.
    stCopie.SetDescription(pclDescription);
    STypeVM::Copie(st, st);
    EXPECT_EQ(pclDescription->nReferences(), 2) << wCode;
    // Libere gives up the reference but keeps the code, whereas Vide clears the code as well.
    // After both, the object must be gone.
    st.Libere();
    EXPECT_EQ(st.wCode, wCode);
    stCopie.Vide();
    EXPECT_EQ(stCopie.wCode, 0);
    EXPECT_EQ(CDescriptionTest::s_nVivantes, 0) << wCode;
  }
}

// The word of other types is no pointer, whatever replaces it.
TEST(TypeVM, LeavesNumbersAlone) {
  // The target holds the number 0x1402 when it is overwritten. Releasing it as if it were a
  // pointer would touch memory that belongs to nobody.
  STypeVM st{19, 10}, stCopie{13, 0x1402};
  STypeVM::Copie(st, stCopie);
  EXPECT_EQ(+stCopie.nDescription, 10u);
  stCopie.SetDescription(nullptr);
  EXPECT_EQ(+stCopie.nDescription, 0u);
}

TEST(TypeVM, OwnsTheNameThatStandsForAType) {
  CXChaine nom("Client");
  // This extra reference is the one st owns. Once nom and st have given up theirs, the copy alone
  // keeps the name alive.
  nom.AjouteReference();
  STypeVM st{107, reinterpret_cast<uint32_t>(nom.pBloc())}, stCopie{4203};
  STypeVM::Copie(st, stCopie);
  nom.Libere();
  st.Vide();
  EXPECT_STREQ(stCopie.pDescription<char>(), "Client");
  stCopie.Vide();
}

TEST(TypeVM, KnowsItsSizes) {
  CDescriptionTest description;
  description.AjouteReference();  // it lies on the stack
  const auto nDescription = reinterpret_cast<uint32_t>(static_cast<CDescriptionType*>(&description));
  struct {
    STypeVM st;
    uint32_t nTaille;
    // One size for each disposition from 0 to 5. With code 19 and length 10 the native size is 11,
    // the length plus one, and dispositions 1 and 3 double it to 22. Without a length the same
    // code takes 4 bytes, or 8 for dispositions 2, 3 and 5.
    uint32_t tabCible[6];
  } const tabCas[] = {
      {{1}, 4, {4, 4, 4, 4, 4, 4}},
      {{10}, 10, {10, 10, 10, 10, 10, 10}},
      {{13}, 18, {18, 18, 18, 18, 18, 18}},
      {{13, 0x0200}, 1, {1, 1, 1, 1, 1, 1}},
      {{13, 0x2606}, 16, {16, 16, 16, 16, 16, 16}},
      {{14}, 4, {4, 4, 8, 8, 4, 8}},
      {{15}, 4, {0, 0, 0, 0, 0, 0}},
      {{16, 10}, 22, {22, 22, 22, 22, 44, 44}},
      {{17}, 1, {1, 2, 1, 2, 1, 1}},
      {{19, 10}, 11, {11, 22, 11, 22, 11, 11}},
      {{19}, 4, {4, 4, 8, 8, 4, 8}},
      {{21}, 1, {1, 2, 1, 2, 1, 1}},
      {{22, 7}, 7, {7, 14, 7, 14, 7, 7}},
      {{25}, 10, {10, 20, 10, 10, 10, 10}},
      {{28, 9}, 9, {9, 9, 9, 9, 9, 9}},
      {{31}, 20, {20, 32, 32, 32, 20, 32}},
      {{34, nDescription}, 100, {200, 201, 202, 203, 204, 205}},
      {{37}, 12, {12, 12, 20, 20, 12, 20}},
      {{113}, 4, {4, 4, 8, 8, 4, 8}},
      {{4130}, 4, {4, 4, 8, 8, 4, 8}},
      {{4203}, 0, {0, 0, 0, 0, 0, 0}},
      {{16421}, 12, {12, 12, 20, 20, 12, 20}},
      {{200}, 0, {0, 0, 0, 0, 0, 0}},
  };
  for (const auto& cas : tabCas) {
    EXPECT_EQ(cas.st.nGetTaille(), cas.nTaille) << cas.st.wCode;
    for (int i = 0; i < 6; ++i) EXPECT_EQ(cas.st.nGetTailleCible(i), cas.tabCible[i]) << cas.st.wCode;
  }
}

// The cast is unchecked, so the word must carry a CDescriptionTest.
const char* pszNomDescription(const STypeVM& st) {
  return static_cast<CDescriptionTest*>(st.pDescription<CDescriptionType>())->m_pszNom;
}

TEST(TypeVM, ComparesDescriptionsAsTheirOwnersDo) {
  // The name function and the actions are global, so the old ones are kept here and restored on
  // the last lines; later tests would otherwise compare through these.
  const auto pfnNom = std::exchange(gstConnaissanceTypes.pfnNom, pszNomDescription);
  const SActionsType stTableaux = ActionsType(34);
  SetActionsType(34, {.pfnMemeType = [](const STypeVM& a, const STypeVM& b) {
                   return *pszNomDescription(a) == *pszNomDescription(b);
                 }});
  CDescriptionTest client("Client"), client2("Client"), commande("Commande"), sansNom;
  const auto st = [](uint16_t wCode, CDescriptionType& description) {
    // The address goes in without taking a reference, so no release is owed for these objects on
    // the stack.
    return STypeVM{wCode, reinterpret_cast<uint32_t>(&description)};
  };

  EXPECT_TRUE(STypeVM::bEgal(st(36, client), st(36, client2)));
  EXPECT_FALSE(STypeVM::bEgal(st(36, client), st(4132, client2)));
  EXPECT_FALSE(STypeVM::bEgal(st(4132, client), st(4132, commande)));
  // Under code 36 a description without a name equals a missing one; under code 34 a missing
  // description differs from a given one.
  EXPECT_TRUE(STypeVM::bEgal(st(36, sansNom), {36}));
  EXPECT_TRUE(STypeVM::bEgal(st(34, client), st(34, commande)));  // by their first letter
  EXPECT_FALSE(STypeVM::bEgal(st(34, client), {34}));
  EXPECT_FALSE(STypeVM::bEgal(st(37, client), st(37, client2)));
  // Equality includes the flag bits, so 8 and 0x0108 differ here although bCompatible accepts that
  // pair below.
  EXPECT_FALSE(STypeVM::bEgal({8}, {0x0108}));

  struct {
    // Compatibility has a direction: with the same description, a declared 37 accepts a given
    // 4133, but a declared 4133 refuses a given 37.
    STypeVM stDeclare, stDonne;
    bool bCompatible;
  } const tabCas[] = {
      {st(37, client), st(4133, client), true},
      {st(37, client), st(37, client2), false},
      {st(37, client), {16421}, true},
      {st(4133, client), st(37, client), false},
      {st(4133, client), {16421}, true},
      {{16421}, st(4133, client), true},
      {{16421}, st(37, client), false},
      {st(4207, client), st(111, client), true},
      {st(111, client), st(111, client2), false},
      {st(36, client), st(36, client2), true},
      {st(36, client), st(4132, client), false},
      {{8}, {0x0108}, true},
      {st(113, client), st(113, client2), false},
      {{8}, {9}, false},
  };
  for (const auto& cas : tabCas) {
    EXPECT_EQ(STypeVM::bCompatible(cas.stDeclare, cas.stDonne), cas.bCompatible)
        << cas.stDeclare.wCode << " " << cas.stDonne.wCode;
  }
  gstConnaissanceTypes.pfnNom = pfnNom;
  SetActionsType(34, stTableaux);
}

}  // namespace
