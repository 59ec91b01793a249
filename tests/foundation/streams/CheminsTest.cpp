/*
 * Checks the path functions as pure text work, with Windows drives and network shares. Paths are
 * split into drive, folder, name and extension, and converted between relative and absolute form
 * against a base folder. The conversions answer false and leave the result alone when there is no
 * answer or a length passes the limit of 260 characters.
 */
#include "foundation/streams/paths/Chemins.h"

using namespace std::string_literals;

namespace {

TEST(Chemins, SplitsAPath) {
  const struct {
    const char *path, *drive, *folder, *name, *extension;
  } cases[] = {
      {"C:\\A\\b.c.txt", "C:", "\\A\\", "b.c", ".txt"},
      {"\\\\srv\\share\\dir\\f", "\\\\srv\\share", "\\dir\\", "f", ""},
      {"\\\\srv\\share.x", "\\\\srv\\share.x", "", "", ""},
      {"\\\\srv", "", "\\\\", "srv", ""},
      {"a.b/c", "", "a.b/", "c", ""},
      {"C:x", "C:", "", "x", ""},
      {"", "", "", "", ""},
  };
  for (const auto& c : cases) {
    const SPartiesChemin parts = DecoupeChemin(c.path);
    EXPECT_EQ(parts.lecteur, c.drive);
    EXPECT_EQ(parts.repertoire, c.folder);
    EXPECT_EQ(parts.nom, c.name);
    EXPECT_EQ(parts.extension, c.extension);
    EXPECT_EQ(parts.LecteurRepertoire(), std::string(c.drive) + c.folder);
    EXPECT_EQ(parts.NomExtension(), std::string(c.name) + c.extension);
  }
  EXPECT_STREQ(pszNomFichierDeChemin("C:x.y"), "x.y");
  EXPECT_STREQ(pszNomFichierDeChemin("C:\\a/x.y"), "x.y");
  // 3 + 257 = 260 characters still split; one more gives empty parts.
  EXPECT_EQ(DecoupeChemin("C:\\" + std::string(257, 'x')).nom.size(), 257u);
  EXPECT_TRUE(DecoupeChemin("C:\\" + std::string(258, 'x')).nom.empty());
}

TEST(Chemins, ChangesExtensionsAndEnds) {
  const struct {
    const char *extension, *path, *expected;
  } cases[] = {{"txt", "a.b\\c", "a.b\\c.txt"},
               {".txt", "c.doc", "c.txt"},
               {"txt", "c.", "c.txt"},
               {"", "c.doc", "c."}};
  for (const auto& c : cases) {
    std::string path = c.path;
    ChangeExtension(c.extension, path);
    EXPECT_EQ(path, c.expected);
  }
  std::string path = "a\\b\\/\\";
  AjouteSeparateurFinal(path);
  // Removes the whole run of separators, of either kind.
  SupprimeSeparateurFinal(path);
  EXPECT_EQ(path, "a\\b");
  AjouteSeparateurFinal(path);
  EXPECT_EQ(path, "a\\b\\");
  // Case is ignored for accented letters too, but the accents themselves count.
  EXPECT_TRUE(bMemeChemin("c:\\été", "C:\\ÉTÉ"));
  EXPECT_FALSE(bMemeChemin("c:\\ete", "C:\\ÉTÉ"));
}

TEST(Chemins, RelativeToAFolder) {
  const auto relative = [](const std::string& base, const std::string& path, bool stop = false) {
    // Shows in the failing cases that the result was not touched.
    std::string result = "before";
    return bCheminRelatif(base, result, path, stop) ? result : "no, " + result;
  };
  EXPECT_EQ(relative("c:\\x\\z", "C:\\X\\Y\\f.txt"), "..\\Y\\f.txt");
  EXPECT_EQ(relative("C:\\X\\", "c:\\x\\f"), ".\\f");
  EXPECT_EQ(relative("C:\\X\\Y", "C:\\f"), "..\\..\\f");
  // With stop set, a path that shares just the drive with the base is refused.
  EXPECT_EQ(relative("C:\\X\\Y", "C:\\f", true), "no, before");
  EXPECT_EQ(relative("D:\\", "C:\\f"), "no, before");
  EXPECT_EQ(relative("", "C:\\f"), "C:\\f");
  EXPECT_EQ(relative("\\\\srv\\s\\a", "\\\\srv\\s\\b\\f"), "..\\b\\f");
  EXPECT_EQ(relative("x\\y", "\\f"), "no, before");
  EXPECT_EQ(relative("C:\\" + std::string(300, 'x'), "C:\\f"), "no, before");
  // The limit holds for the result, 2 + 258 = 260, although the path itself has 263 characters.
  // The overlong base above is refused even though its result would be short.
  EXPECT_EQ(relative("C:\\x", "C:\\x\\" + std::string(258, 'f')).size(), 260u);
  EXPECT_EQ(relative("C:\\x", "C:\\x\\" + std::string(259, 'f')), "no, before");
}

TEST(Chemins, AbsoluteFromAFolder) {
  const auto absolute = [](const std::string& base, const std::string& path) {
    std::string result = "before";
    return bCheminAbsolu(base, path, result) ? result : "no, " + result;
  };
  EXPECT_EQ(absolute("C:\\A\\B\\C", "..\\..\\f"), "C:\\A\\f");
  EXPECT_EQ(absolute("C:\\A\\", ".\\f"), "C:\\A\\f");
  EXPECT_EQ(absolute("C:\\A", "."), "C:\\A");
  EXPECT_EQ(absolute("C:\\A", "D:\\f"), "D:\\f");
  // A dot begins a step only when a separator or the end follows it.
  EXPECT_EQ(absolute("C:\\A", ".hidden"), "C:\\A\\.hidden");
  EXPECT_EQ(absolute("C:\\A", "..\\f"), "C:\\f");
  EXPECT_EQ(absolute("C:\\A", "..\\..\\f"), "no, before");
  // The first step up reaches the share, which cannot be left, just like the root of a drive.
  EXPECT_EQ(absolute("\\\\srv\\s\\a", "..\\..\\f"), "no, before");
  EXPECT_EQ(absolute("C:\\" + std::string(257, 'x'), ".\\f"), "no, before");
}

}  // namespace
