/*
 * Checks a byte buffer that doubles its capacity as data is appended. The functions that return a
 * result report a failed addition there, while those that return nothing leave a trace that
 * bComplet reveals later.
 */
#include "foundation/containers/TamponCroissant.h"

namespace {

std::string Contenu(const CXTamponCroissant& tampon) {
  return {reinterpret_cast<const char*>(tampon.pDonnees()), tampon.nUtilises()};
}

TEST(TamponCroissant, DoublesUntilTheAdditionFits) {
  // Three bytes are in place, so the totals are 4, 5 and 13, and doubling from 4 gives 4, 8 and
  // 16.
  for (const auto& [nAjout, nAttendue] : {std::pair{1, 4u}, {2, 8u}, {10, 16u}}) {
    CXTamponCroissant tampon;
    ASSERT_TRUE(tampon.bAgrandit(4));
    tampon.Ajoute("abc", 3);
    ASSERT_TRUE(tampon.bAjoute("0123456789", nAjout));
    EXPECT_EQ(tampon.nCapacite(), nAttendue);
    EXPECT_EQ(Contenu(tampon), "abc" + std::string("0123456789", nAjout));
  }
}

TEST(TamponCroissant, WritesLittleEndianValuesFromNothing) {
  CXTamponCroissant tampon;
  ASSERT_TRUE(tampon.bAjouteTexte(""));
  tampon.AjouteEntier(0x64636261);
  tampon.AjouteMot(0x6665);
  tampon.AjouteOctet('g');
  ASSERT_TRUE(tampon.bAjouteTexte("hi"));
  // The source is the buffer itself, which may move when it grows.
  ASSERT_TRUE(tampon.bAjoute(tampon.pDonnees(), 9));
  EXPECT_EQ(Contenu(tampon), "abcdefghiabcdefghi");
  EXPECT_TRUE(tampon.bComplet());
}

TEST(TamponCroissant, WritesTextsAsLengthAndUtf8) {
  CXTamponCroissant tampon;
  ASSERT_TRUE(tampon.bAjouteTexteUTF8("é€"));
  ASSERT_TRUE(tampon.bAjouteTexteUTF8(nullptr));
  // The length counts bytes: 2 for é and 3 for €. A null text is written as length 0.
  EXPECT_EQ(Contenu(tampon), std::string("\5\0\0\0\xC3\xA9\xE2\x82\xAC\0\0\0\0", 13));
}

TEST(TamponCroissant, KeepsWhatItHasWhenItCannotGrow) {
  CXTamponCroissant tampon;
  tampon.AjouteEntier(0x64636261);
  // In 32 bits 4 + 0xFFFFFFFE wraps to 2, which must not pass for a size that fits.
  EXPECT_FALSE(tampon.bAjoute("x", 0xFFFFFFFE));
  tampon.SetCroissant(false);
  EXPECT_FALSE(tampon.bAjoute("x", 1));
  EXPECT_TRUE(tampon.bComplet());
  tampon.AjouteOctet('x');
  EXPECT_FALSE(tampon.bComplet());
  EXPECT_EQ(Contenu(tampon), "abcd");
}

}  // namespace
