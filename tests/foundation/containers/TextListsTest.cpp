/*
 * Covers three containers: an array of texts that splits, joins, sorts and searches, a list of
 * numbered texts loaded from a serial buffer, and an array of extended errors whose objects are
 * released through a callback. Joined turns a text array into one string, so that a single
 * comparison checks both content and order.
 */
#include "foundation/containers/ErreurEtendue.h"
#include "foundation/containers/TableauIdTexte.h"
#include "foundation/containers/TableauTrie.h"
#include "foundation/serialisation/SerialBuffer.h"
#include "support/Damage.h"

namespace {

std::string Joined(const CXTableauTrie& texts) {
  CXSz text;
  EXPECT_TRUE(texts.bJoint(text, ";"));
  return text.psz();
}

TEST(TextArray, SplitsAndJoins) {
  CXTableauTrie texts;
  texts.Decoupe("a;b;;c", ";");
  ASSERT_EQ(texts.nNombre(), 4);
  EXPECT_TRUE(texts.Element(2).bEstVide());
  EXPECT_EQ(Joined(texts), "a;b;;c");
  // The text to split belongs to the array that the call refills, so it must outlast the old
  // content.
  texts.Decoupe(texts.Element(1).psz(), ";");
  EXPECT_EQ(Joined(texts), "b");
  for (const char* text : {"", ";", "one", "--x--"}) {
    texts.Decoupe(text, ";");
    EXPECT_EQ(Joined(texts), text);
    // An empty text still gives one empty element, and a lone separator gives two.
    EXPECT_EQ(texts.nNombre(), text[0] == ';' ? 2 : 1);
  }
  texts.Vide();
  EXPECT_EQ(Joined(texts), "");
}

TEST(TextArray, EditsSortsAndSearches) {
  CXTableauTrie texts, others;
  // The limit of 3 keeps "ban".
  texts.AjouteDebut("banane", 3);
  texts.Insere(0, "Été");
  texts.Ajoute("Cerise");
  texts.Ajoute(nullptr);
  others.AjouteN("x", 2);
  EXPECT_EQ(texts.AjouteTableau(others), 6);
  // The array is now Été, ban, Cerise, an empty text, x, x. The last x is replaced, then index 4
  // removes the other.
  texts.Remplace("Banane", 5);
  EXPECT_EQ(texts.SupprimeA(4), 5);
  EXPECT_EQ(Joined(texts), "Été;ban;Cerise;;Banane");

  // A search without case ignores accents too.
  EXPECT_EQ(texts.nCherche("ete", false), 0);
  EXPECT_EQ(texts.nCherche("ete", true), -1);
  EXPECT_EQ(texts.nCherche("Été", true), 0);
  EXPECT_EQ(texts.nCherche("Été", true, 1), -1);
  EXPECT_EQ(texts.nCherche(nullptr, false), 3);

  texts.Trie();
  // The exact sort puts capitals before small letters and É after both.
  EXPECT_EQ(Joined(texts), ";Banane;Cerise;ban;Été");
  texts.TrieSansCasse();
  EXPECT_EQ(Joined(texts), ";ban;Banane;Cerise;Été");
  texts.TrieDecroissant();
  EXPECT_EQ(Joined(texts), "Été;ban;Cerise;Banane;");
}

TEST(NumberedTexts, LoadFromStoredPairs) {
  CXSerialBuffer buffer;
  // The stored form is a header, the number of pairs, then each number with its text.
  buffer.__FluxEcritU32(77).__FluxEcritU32(3);
  buffer.__FluxEcritU32(1).EcritSz("one");
  buffer.__FluxEcritU32(2).EcritSz("");
  buffer.__FluxEcritU32(3).EcritSz("three");
  const std::string stored(reinterpret_cast<const char*>(buffer.pContenu()), buffer.nTaille());
  buffer.Rembobine();
  CXListeEnregistrements list;
  ASSERT_TRUE(list.bCharge(buffer));
  EXPECT_EQ(list.nEntete(), 77u);
  EXPECT_STREQ(list.pszCherche(3), "three");
  EXPECT_STREQ(list.pszCherche(2), "");
  // An unknown number gives an empty text and not null, just like a number stored with one.
  EXPECT_STREQ(list.pszCherche(9), "");
  list.SetTexte(3, "3");
  // Setting a number that is not in the list adds nothing, so the count stays at 3.
  list.SetTexte(4, "4");
  EXPECT_STREQ(list.pszCherche(3), "3");
  EXPECT_EQ(list.nNombre(), 3);

  support::damage(stored, 8, [](std::string_view bytes) {
    CXSerialBuffer damaged(bytes.data(), bytes.size());
    CXListeEnregistrements read;
    return read.bCharge(damaged) || read.nNombre();
  });
}

TEST(ExtendedErrors, ReleaseTheirObjectsWhenToldHow) {
  // Static, because a lambda that converts to a function pointer cannot capture.
  static std::vector<uint32_t> released;
  void (*const release)(uint32_t) = [](uint32_t object) { released.push_back(object); };
  // The second operation is a null pointer: nothing is released, yet the array is emptied.
  for (auto operation : {release, decltype(release)()}) {
    released.clear();
    CXTableau errors;
    for (uint32_t object : {7, 0}) {
      auto* error = new CXErreurEtendue(object, 1);
      error->m_nSecondObjet = 8;
      errors.Ajoute(&error);
    }
    VideErreursEtendues(errors, operation);
    // The first error gives 7 and 8, the second just 8, since an object of 0 is not released.
    EXPECT_EQ(released, operation ? (std::vector<uint32_t>{7, 8, 8}) : std::vector<uint32_t>{});
    EXPECT_EQ(errors.nNombre(), 0);
  }
}

}  // namespace
