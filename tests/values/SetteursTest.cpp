/*
 * Checks how native data of each type is turned into a cell. Small helpers build the raw bytes,
 * call the setter and hand back the cell, whose code and content are compared with tables. The
 * tests go from scalars and texts to content that the cell owns, objects that depend on registered
 * actions, and values computed on demand. Where a test replaces the actions of a type, it restores
 * them itself, as there is no fixture here.
 */
#include "values/access/Setteurs.h"

#include "foundation/errors/Error.h"
#include "foundation/errors/texts/FicheTextes.h"
#include "foundation/strings/Chaine.h"
#include "platform/automation.h"
#include "values/ActionsTypes.h"
#include "values/DescriptionType.h"
#include "values/access/ValeurDifferee.h"
#include "values/dynamic/ValeurDynamique.h"
#include "values/numbers/Numerique.h"

namespace {

using std::string_literals::operator""s;

/// The cell made of the data, which lies at an odd address.
SValeurVM Cellule(uint16_t wCode, const std::string& donnees, const STypeVM* pstType = nullptr) {
  // The extra byte shifts the data, so a setter can't count on alignment. The 0xAA filling shows
  // any byte that a setter should have written but left alone.
  const std::string decalees = "?" + donnees;
  SValeurVM cellule;
  memset(cellule.tabContenu, 0xAA, sizeof cellule.tabContenu);
  EXPECT_TRUE(bSetNatif(cellule, wCode, decalees.data() + 1, pstType)) << wCode;
  return cellule;
}

// Gives the bytes of the pointer itself, for types whose data is a pointer and not the content.
std::string Pointeur(const void* p) {
  return {reinterpret_cast<const char*>(&p), sizeof p};
}

TEST(Setteurs, ScalarsWidenToTheTypesOfTheStack) {
  // Small integers become type 8, extended by their sign: FE of type 6 gives FE FF FF FF, while FF
  // of type 0x0102 gives FF 00 00 00 and keeps its flag. A boolean 5 becomes 1. Types 17, 24 and
  // 25 are listed with one NUL more than their data, which must replace the 0xAA.
  struct {
    uint16_t wCode;
    std::string donnees;
    uint16_t wCellule;
    std::string contenu;
  } const tabCas[] = {
      {1, "\5\0\0\0"s, 1, "\1\0\0\0"s},
      {0x0102, "\xFF", 0x0108, "\xFF\0\0\0"s},
      {3, "\xFF\xFF", 8, "\xFF\xFF\0\0"s},
      {4, "\xFF\xFF\xFF\xFF", 4, "\xFF\xFF\xFF\xFF"},
      {6, "\xFE", 8, "\xFE\xFF\xFF\xFF"},
      {7, "\0\x80"s, 8, "\0\x80\xFF\xFF"s},
      {9, "12345678", 9, "12345678"},
      {10, "1234567890", 10, "1234567890"},
      {11, "1234", 11, "1234"},
      {17, "a", 17, "a\0"s},
      {24, "20240229", 24, "20240229\0"s},
      {25, "235959999", 25, "235959999\0"s},
      {27, "12345678", 27, "12345678"},
  };
  for (const auto& cas : tabCas) {
    const SValeurVM cellule = Cellule(cas.wCode, cas.donnees);
    EXPECT_EQ(+cellule.stType.wCode, cas.wCellule) << cas.wCode;
    // Compares as many bytes as the case lists, so the rest of the cell is left unchecked.
    EXPECT_EQ(std::string(reinterpret_cast<const char*>(cellule.tabContenu), cas.contenu.size()), cas.contenu)
        << cas.wCode;
  }
}

TEST(Setteurs, TextsOfEveryFormBecomeStrings) {
  const CXChaine chaine("abc");
  const char* pszTexte = "abc";
  const char16_t* pwszTexte = u"ab";
  // The second number is the field's length in characters and bounds the reading: "abcd" in a
  // field of 3 gives "abc", and a Pascal length of FF in a field of 2 gives "ab". With such a
  // type, 19, 16 and 28 are read in place instead of through a pointer.
  const STypeVM stAnsi{19, 3}, stUnicode{16, 3}, stFixe{22, 3}, stPascal{21, 2}, stBuffer{28, 3}, stZ{23, 3};
  struct {
    uint16_t wCode;
    std::string donnees;
    const STypeVM* pstType;
    uint16_t wCellule;
    std::string texte;
  } const tabCas[] = {
      {19, Pointeur(chaine.pBloc()), nullptr, 19, "abc"},
      {20, Pointeur(chaine.pBloc()), nullptr, 19, "abc"},
      {28, Pointeur(nullptr), nullptr, 28, ""},
      {19, "ab\0d"s, &stAnsi, 19, "ab"},
      {19, "abcd"s, &stAnsi, 19, "abc"},  // without its NUL
      {16, "a\0b\0c\0d\0"s, &stUnicode, 16, "a\0b\0c\0"s},
      {18, Pointeur(pszTexte), nullptr, 19, "abc"},
      {18, Pointeur(nullptr), nullptr, 19, ""},
      {110, Pointeur(pwszTexte), nullptr, 16, "a\0b\0"s},
      {21, "\3abc", nullptr, 19, "abc"},
      {21,
       "\xFF"
       "ab",
       &stPascal, 19, "ab"},  // a length beyond the field
      {22, "a c", &stFixe, 19, "a c"},
      {23, "ab\0"s, nullptr, 19, "ab"},
      {23, "abc", &stZ, 19, "abc"},
      {28, "a\0c"s, &stBuffer, 28, "a\0c"s},
      {51, "", nullptr, 19, "\xFF"},
      {52, "", nullptr, 19, "\0"s},
  };
  for (const auto& cas : tabCas) {
    SValeurVM cellule = Cellule(cas.wCode, cas.donnees, cas.pstType);
    EXPECT_EQ(+cellule.stType.wCode, cas.wCellule) << cas.wCode;
    EXPECT_EQ(cellule.Chaine().Vue(), cas.texte) << cas.wCode;
    cellule.Libere(nullptr);
  }
  SValeurVM marqueur = Cellule(51, "");
  // The text FF is marked as special by its kind, which tells it from an ordinary string with the
  // same byte.
  EXPECT_EQ(marqueur.Chaine().nGenre(), GC_MARQUEUR);
  marqueur.Libere(nullptr);
  SetValeurPsz(marqueur, nullptr);
  EXPECT_EQ(marqueur.Chaine().pBloc(), nullptr);
}

TEST(Setteurs, OwnedContentIsCopied) {
  CNumerique numerique(5, 2);
  EXPECT_EQ(numerique.nSetTexteA("1.25"), 0);
  SValeurVM cellule = Cellule(13, Pointeur(&numerique));
  // Compares by value, as the cell points to a number of its own. Freeing the cell leaves the
  // source intact.
  EXPECT_EQ(CNumerique::nCompare(*cellule.Contenu<CNumerique*>(), numerique), 0);
  cellule.Libere(nullptr);

  cellule = Cellule(30, Pointeur(nullptr));
  // A null pointer still gives a record, made for this cell and held by it alone.
  EXPECT_EQ(cellule.Contenu<CXFicheTextes*>()->m_nReferences, 1);
  cellule.Libere(nullptr);

  platform::Variant stVariant;
  platform::init(stVariant);
  ASSERT_TRUE(bSetNatif(cellule, 71, &stVariant));
  cellule.Libere(nullptr);
  // A kind that the setter can't convert must fail with an error.
  stVariant.kind = 0x5555;
  CXError erreur;
  EXPECT_FALSE(bSetNatif(cellule, 71, &stVariant, nullptr, &erreur));
  EXPECT_EQ(erreur.m_nErreur, 2211u);

  CValeurDynamique porteur;
  porteur.SetChaineSz("abc");
  // The flag on the holder has to reach the cell: 19 is 0x13, so 0x0113 is expected, with the text
  // still there.
  porteur->m_wCode |= 0x0100;
  ASSERT_TRUE(bSetNatif(cellule, 31, &porteur));
  EXPECT_EQ(+cellule.stType.wCode, 0x0113);
  EXPECT_EQ(cellule.Chaine().Vue(), "abc");
  cellule.Libere(nullptr);
}

TEST(Setteurs, ObjectsNeedTheirOwner) {
  int nObjet = 1;
  SValeurVM cellule;
  const SActionsType stAnciennes = ActionsType(32), stStructures = ActionsType(4132);
  // Without actions nobody could count the object's references, so the setter refuses it and
  // leaves the cell empty.
  SetActionsType(32, {});
  EXPECT_FALSE(bSetNatif(cellule, 32, Pointeur(&nObjet).data()));
  EXPECT_EQ(+cellule.stType.wCode, 0);
  SetActionsType(32, {.pfnPartage = [](SValeurVM& copie) { ++*copie.Contenu<int*>(); }});
  EXPECT_TRUE(bSetNatif(cellule, 32, Pointeur(&nObjet).data()));
  EXPECT_EQ(nObjet, 2);
  // A null pointer is accepted without calling pfnPartage, which would dereference it.
  EXPECT_TRUE(bSetNatif(cellule, 32, Pointeur(nullptr).data()));
  SetActionsType(32, stAnciennes);
  EXPECT_FALSE(bSetNatif(cellule, 33, &nObjet));

  // A structure instance that was freed reads as none, but remains another one.
  SetActionsType(4132, {.pfnPartage = [](SValeurVM& copie) { ++*copie.Contenu<int*>(); },
                        .pfnVerifie = [](void* pObjet, CXError*) { return *static_cast<int*>(pObjet) > 0; }});
  const STypeVM stDynamique{4132}, stAutre{8};
  // The declared type decides the cell's code: data of type 36 becomes 4132. The pair returned is
  // the pointer and the 32 bits after it.
  const auto Structure = [&](void* pInstance) {
    EXPECT_TRUE(bSetNatif(cellule, 36, Pointeur(pInstance).data(), &stDynamique));
    EXPECT_EQ(+cellule.stType.wCode, 4132);
    return std::pair(cellule.Contenu<uint32_t>(), cellule.Contenu<uint32_t>(4));
  };
  // The pointer must fit into 32 bits for this comparison.
  EXPECT_EQ(Structure(&nObjet).first, reinterpret_cast<uint32_t>(&nObjet));
  EXPECT_EQ(cellule.nLiberation, 1u);
  nObjet = 0;
  // A freed instance gives a null pointer with 1 beside it, which keeps it distinct from no
  // instance at all (0 and 0). The cell then owns nothing, hence nLiberation 0.
  EXPECT_EQ(Structure(&nObjet), std::pair(0u, 1u));
  EXPECT_EQ(cellule.nLiberation, 0u);
  EXPECT_EQ(Structure(nullptr), std::pair(0u, 0u));
  EXPECT_FALSE(bSetNatif(cellule, 36, &nObjet, &stAutre));
  EXPECT_FALSE(bSetNatif(cellule, 34, &nObjet));
  SetActionsType(4132, stStructures);

  CXError erreur;
  const STypeVM stInstance{37};
  EXPECT_FALSE(bSetNatif(cellule, 37, nullptr, &stInstance, &erreur));
  EXPECT_EQ(erreur.m_nErreur, 2414u);
}

class CEntierTest final : public CValeurDifferee<int32_t> {
 public:
  explicit CEntierTest(int32_t* pbUtilise) { m_pbUtilisee = pbUtilise; }
  // Adds instead of assigning, so a second computation would show as 84.
  void Calcule() override { m_valeur += 42, ++m_nCalculs; }
};

TEST(Setteurs, DeferredValuesAreComputedOnce) {
  int32_t bUtilise = 0;
  CEntierTest entier(&bUtilise);
  SValeurVM cellule;
  for (int i = 0; i < 2; ++i) {
    // The setter receives an untyped address, so the cast to the base has to come first for it to
    // find the deferred value there.
    ASSERT_TRUE(bSetNatif(cellule, 64, static_cast<CValeurDifferee<int32_t>*>(&entier)));
    EXPECT_EQ(cellule.Contenu<int32_t>(), 42);
  }
  EXPECT_EQ(bUtilise, 1);
}

}  // namespace
