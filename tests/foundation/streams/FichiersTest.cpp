/*
 * Exercises the functions on paths: making folders, copying and deleting files, searching,
 * temporary names, and network or long forms. The tests put files and folders on drive T: and
 * compare the results with the French message and system code left in a CXError. One CXError often
 * passes through several calls, so its state after a success counts too.
 */
#include "foundation/streams/paths/Fichiers.h"

#include "foundation/errors/Error.h"
#include "foundation/streams/FileStream.h"
#include "foundation/streams/paths/RechercheFichier.h"
#include "platform/errors.h"
#include "platform/paths.h"

namespace {

// A failing ASSERT leaves only this helper; the calling test goes on without the file.
void Write(const char* path, std::string_view content) {
  CXFileStream stream;
  ASSERT_TRUE(stream.bOuvre(path, platform::kWrite, 3, platform::kCreateAlways, 0, nullptr));
  ASSERT_TRUE(stream.bEcrit(content.data(), content.size(), nullptr));
}

TEST(Fichiers, CreatesAFolderWithItsParents) {
  CXError error;
  EXPECT_TRUE(bCreeRepertoire("T:\\A\\B/C\\", &error));
  // The folder exists by now, and asking for it again is still a success.
  EXPECT_TRUE(bCreeRepertoire("T:\\A\\B\\C", &error));
  EXPECT_TRUE(bCreeRepertoire("T:\\"));
  EXPECT_TRUE(bRepertoireExiste("T:\\a\\b\\c"));
  EXPECT_FALSE(bFichierExiste("T:\\A\\B", &error));
  EXPECT_FALSE(error.bErreur());

  Write("T:\\A\\file", "x");
  EXPECT_TRUE(bFichierExiste("T:\\A\\file"));
  // T:\A\file is a file, so the way down stops there: the message names that part, not the whole
  // path, and the code is 183, already exists.
  EXPECT_FALSE(bCreeRepertoire("T:\\A\\file\\D\\E", &error));
  EXPECT_STREQ(error.m_pszMessage, "Le dossier 'T:\\A\\file' n'a pas pu être créé.");
  EXPECT_EQ(error.m_nErreurSysteme, 183u);
  EXPECT_FALSE(bCreeRepertoire("\\\\server", &error));
  EXPECT_STREQ(error.m_pszMessage, "Le dossier '\\\\server' n'a pas pu être créé.");
  EXPECT_FALSE(bCreeRepertoire(""));
}

TEST(Fichiers, CopiesAndDeletes) {
  CXError error;
  Write("T:\\from", "new content");
  Write("T:\\to", "old");
  // The destination comes first. Its old text is replaced, as the size further down shows: 11 is
  // the length of "new content".
  EXPECT_TRUE(bCopieFichier("T:\\to", "T:\\from", &error));
  EXPECT_TRUE(bSupprimeFichier("T:\\from", &error));
  EXPECT_FALSE(bFichierExiste("T:\\from"));
  EXPECT_FALSE(bCopieFichier("T:\\to", "T:\\from", &error));
  EXPECT_STREQ(error.m_pszMessage, "Le fichier 'T:\\from' n'a pas pu être copié vers 'T:\\to'.");
  const char* file = nullptr;
  EXPECT_TRUE(error.bGetInfo(EIT_DSTFILE, &file));
  EXPECT_STREQ(file, "T:\\to");
  EXPECT_FALSE(bSupprimeFichier("T:\\from", &error));
  EXPECT_EQ(platform::last_error(), 2u);
  EXPECT_EQ(error.m_nErreurSysteme, 2u);
  STRechercheFichier found;
  EXPECT_TRUE(bChercheFichierPremier(0, 0, "T:\\to", found));
  EXPECT_EQ(found.nTaille, 11u);
  EXPECT_GE(found.stEcriture.nAnnee, 2024);
}

TEST(Fichiers, SearchesByAttributes) {
  ASSERT_TRUE(bCreeRepertoire("T:\\S\\folder"));
  Write("T:\\S\\a.txt", "");
  Write("T:\\S\\b.txt", "");
  const auto search = [](uint32_t required, uint32_t excluded, const char* pattern,
                         CXError* error = nullptr) {
    std::string names;
    STRechercheFichier found;
    for (bool more = bChercheFichierPremier(required, excluded, pattern, found, error); more;
         more = bChercheFichierSuivant(found, error))
      names += found.nom + ' ';
    // Asking again after the end, or after a search that never began, must give false too.
    EXPECT_FALSE(bChercheFichierSuivant(found));
    return names;
  };
  CXError error;
  EXPECT_EQ(search(0, 0, "T:\\S\\*", &error), "a.txt b.txt folder ");
  EXPECT_EQ(search(0x10, 0, "T:\\S\\*", &error), "folder ");
  EXPECT_EQ(search(0, 0x10, "T:\\S\\*", &error), "a.txt b.txt ");
  // A pattern without a match is no error, while the missing folder below is one, with code 3.
  EXPECT_EQ(search(0, 0, "T:\\S\\*.none", &error), "");
  EXPECT_FALSE(error.bErreur());
  EXPECT_EQ(search(0, 0, "T:\\none\\*", &error), "");
  EXPECT_EQ(error.m_nErreurSysteme, 3u);
  EXPECT_STREQ(error.m_pszMessage, "La recherche de fichiers n'a pas pu commencer.");
}

TEST(Fichiers, TemporaryNames) {
  std::string path, other;
  ASSERT_TRUE(bCreeNomFichierTemp(path, "kvtest"));
  ASSERT_TRUE(bCreeNomFichierTemp(other, "kvtest"));
  EXPECT_NE(path, other);
  // Deleting a missing file fails, so success here shows that the call made the file and not just
  // a name.
  EXPECT_TRUE(bSupprimeFichier(path.c_str()));
  EXPECT_TRUE(bSupprimeFichier(other.c_str()));
  CXError error;
  EXPECT_FALSE(bGetNomFichierTemp(path, "T:\\none", "x", &error));
  EXPECT_STREQ(error.m_pszMessage, "Un fichier temporaire 'x' n'a pas pu être créé dans 'T:\\none'.");
}

TEST(Fichiers, NetworkAndLongForms) {
  EXPECT_EQ(nGetTypeLecteur("T:\\any\\path"), platform::kDriveFixed);
  CXError error;
  std::string result;
  for (const char* path : {"T:\\x", "\\\\srv\\share\\x", "x"}) {
    EXPECT_TRUE(bGetNomUNC(path, result, &error));
    EXPECT_EQ(result, path);
  }
  EXPECT_FALSE(bGetNomUNC("Q:\\x", result, &error));
  EXPECT_STREQ(error.m_pszMessage, "Le nom de partage de 'Q:\\x' n'a pas pu être trouvé.");

  ASSERT_TRUE(bCreeRepertoire("T:\\Long~Name"));
  // Parts found on disk take their stored case, and the drive letter becomes a capital with them.
  // A missing tail stays as typed, and t:\x, where nothing is found, is left wholly unchanged.
  const std::pair<const char*, const char*> cases[] = {
      {"t:", "T:"},
      {"t:\\x", "t:\\x"},
      {"t:\\long~name", "T:\\Long~Name"},
      {"t:\\long~name\\new\\file", "T:\\Long~Name\\new\\file"}};
  for (const auto& [path, expected] : cases) {
    EXPECT_TRUE(bNomLongComplet(path, result));
    EXPECT_EQ(result, expected);
  }
  EXPECT_FALSE(bNomLong("x", result));
}

}  // namespace
