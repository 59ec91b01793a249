/*
 * Loads archives through the shared registry and checks when two requests get the same object: for
 * one path in different spellings, or for one offset in the same file or memory stream. Each
 * successful request counts as a reference that LibereKVL takes back, and the last release closes
 * the archive. Further tests cover an archive behind the bytes of a program file, the notification
 * of the host, and elements that stand for those of another library, which are looked up only when
 * they are read.
 */
#include "project/archives/RegistreKVL.h"

#include "foundation/streams/MemStream.h"
#include "support/Archives.h"
#include "support/Sandbox.h"

namespace {

void Save(const char* path, const char* content) {
  CKVL made;
  Must(made.bCree(), path);
  Add(made, "Element", kFrench, content);
  Must(made.bEnregistre(path), path);
}

// Keeps each notification as "owner event text". The owner is written as a number, so the 7 that
// the test passes as a pointer can be recognised.
struct Host : INotificationHote {
  void Notifie(void* owner, uint32_t event, const char* text) override {
    heard.push_back(std::to_string(reinterpret_cast<uintptr_t>(owner)) + ' ' + std::to_string(event) + ' ' +
                    text);
  }
  std::vector<std::string> heard;
};

TEST(LoadedArchives, AreShared) {
  Save("T:\\Lib.kvl", "text");
  const std::string bytes = ReadFile("T:\\Lib.kvl");
  // Ten bytes stand before the archive, so it can be read only from offset 10, the nDebut given
  // below.
  WriteFile("T:\\Lib.exe", "0123456789" + bytes);
  Host host;
  SetNotificationHote(&host);
  CKVLChargee* const first = pclChargeKVL(nullptr, {.pszChemin = "T:\\Lib.kvl"}, reinterpret_cast<void*>(7));
  ASSERT_TRUE(first);
  // Case and the detour through "folder\.." differ, yet the path means the same file: the object
  // is shared and its count rises to 2.
  EXPECT_EQ(pclChargeKVL(nullptr, {.pszChemin = "t:\\folder\\..\\LIB.kvl"}, nullptr), first);
  EXPECT_EQ(first->nReferences, 2);
  CKVLChargee* const inside = pclChargeKVL(nullptr, {.pszChemin = "T:\\Lib.exe", .nDebut = 10}, nullptr);
  ASSERT_TRUE(inside);
  EXPECT_EQ(Read(*inside, "Element", kFrench), "text");
  // There were three requests but two notifications: the one answered with an archive already
  // loaded told the host nothing.
  EXPECT_THAT(host.heard, testing::ElementsAre("7 9 T:\\Lib.kvl", "0 9 T:\\Lib.exe"));
  SetNotificationHote(nullptr);

  CXError error;
  // Without an offset the reading starts at the ten digits, which are no archive.
  EXPECT_FALSE(pclChargeKVL(&error, {.pszChemin = "T:\\Lib.exe"}, nullptr));
  EXPECT_EQ(error.m_nErreur, 1029u);
  EXPECT_THAT(error.m_pszMessage, testing::HasSubstr("'T:\\Lib.exe' n'a pas pu être ouverte"));
  EXPECT_THAT(error.m_pszInfoDev, testing::EndsWith("Chargement de la KVL : T:\\Lib.exe"));

  // A program file may tell where its library lies.
  std::string info(0x31F, 0);
  // The value is the offset 10 from above. One byte is enough, as the rest of the block is zero.
  info[0x317] = 10;
  WriteFile("T:\\Lib.exe.res", "INFOEXE\t124\t" + std::to_string(info.size()) + "\n\n" + info);
  // The flag is needed for the offset to be looked up: the same path without it still fails in the
  // next line, although the resource is there by now.
  const STDemandeChargementKVL told{.pszChemin = "T:\\Lib.exe", .nDrapeaux = kEssaieExecutable};
  EXPECT_FALSE(pclChargeKVL(&error, {.pszChemin = "T:\\Lib.exe"}, nullptr));
  CKVLChargee* const found = pclChargeKVL(&error, told, nullptr);
  ASSERT_TRUE(found);
  EXPECT_EQ(Read(*found, "Element", kFrench), "text");
  EXPECT_EQ(pclChargeKVL(&error, told, nullptr), found);

  // The last release closes it: the next one asked for is new.
  LibereKVL(first);
  // Two references were taken, so after one release the archive must still be readable. Only the
  // second release closes it, and "first" may not be used after that.
  EXPECT_EQ(Read(*first, "Element", kFrench), "text");
  LibereKVL(first);
  Save("T:\\Lib.kvl", "newer");
  CKVLChargee* const second = pclChargeKVL(nullptr, {.pszChemin = "T:\\Lib.kvl"}, nullptr);
  EXPECT_EQ(Read(*second, "Element", kFrench), "newer");
  VideRegistreKVL();
}

TEST(LoadedArchives, FromMemory) {
  Save("T:\\Lib.kvl", "text");
  std::string bytes = "0123456789" + ReadFile("T:\\Lib.kvl");
  CXMemStream memory;
  ASSERT_TRUE(memory.bAttache(bytes.data(), bytes.size()));
  CXError error;
  CKVLChargee* const included = pclChargeKVLInclus(&error, {.nDebut = 10, .pclFlux = &memory});
  ASSERT_TRUE(included) << error.m_pszMessage;
  // The stream and the offset together identify the archive. One byte further on, in the next
  // request, there is none.
  EXPECT_EQ(pclChargeKVLInclus(&error, {.nDebut = 10, .pclFlux = &memory}), included);
  EXPECT_FALSE(pclChargeKVLInclus(&error, {.nDebut = 11, .pclFlux = &memory}));
  EXPECT_THAT(error.m_pszInfoDev,
              testing::HasSubstr("Chargement d'un composant intégré dans une KVL incluse"));
  // Giving files back does not concern it.
  included->LibereFichier(MF_REND);
  EXPECT_EQ(Read(*included, "Element", kFrench), "text");
  LibereKVL(included);
  LibereKVL(included);

  auto* stream = new CXMemStream;
  ASSERT_TRUE(stream->bAttache(bytes.data() + 10, bytes.size() - 10));
  CKVLChargee* const alone = pclChargeKVLStream(&error, *stream);
  ASSERT_TRUE(alone);
  EXPECT_EQ(Read(*alone, "Element", kFrench), "text");
  LibereKVL(alone);
  stream = new CXMemStream;
  // Nothing was attached to this stream, and an empty one is refused with the same error as a file
  // without an archive.
  EXPECT_FALSE(pclChargeKVLStream(&error, *stream));
  EXPECT_EQ(error.m_nErreur, 1029u);
  EXPECT_FALSE(pclChargeKVLRessources(&error, nullptr, "RT_KVL", 1));
}

// An element can stand for one of another library in the same folder.
TEST(LoadedArchives, ElementsReferToOtherLibraries) {
  // Adds an element without content of its own. DE_REFERENCE marks that the content is to be found
  // under the same name in another library.
  const auto refer = [](CKVL& made, const char* name) {
    Must(made.bAjoutePartie({name, 0x10002, "", nullptr, kFrench, DE_REFERENCE}, "", 0), name);
  };
  CKVL main, other, self;
  ASSERT_TRUE(main.bCree() && other.bCree() && self.bCree());
  refer(main, "Other");
  refer(main, "..\\Other");
  Add(other, "Other", kFrench, "there", 0, 0x10002);
  ASSERT_TRUE(other.bSetCode("Other", 0x10002, "code", 4));
  refer(self, "Circle");
  // The library is found by the name of the element: "Other" leads to Other.azq in the folder of
  // Main.kvl.
  ASSERT_TRUE(main.bEnregistre("T:\\Main.kvl") && other.bEnregistre("T:\\Other.azq") &&
              self.bEnregistre("T:\\Circle.azq"));

  CKVL archive, circle;
  ASSERT_TRUE(archive.bOuvrePosition("T:\\Main.kvl", 0));
  STElementKVL* const element = archive.pclChercheElement("Other", nullptr);
  // The reference is resolved by the first read, not on opening. Until then the element has no
  // code, and afterwards it has the 4 bytes of "code" from the other library.
  EXPECT_EQ(archive.nGetTailleCode(element), 0u);
  EXPECT_EQ(Read(archive, "Other", kFrench), "there");
  EXPECT_EQ(archive.nGetTailleCode(element), 4u);
  // A name that leads out of the folder is not followed and gives an ordinary load error.
  EXPECT_EQ(Read(archive, "..\\Other", kFrench), "-L'élément '..\\Other' n'a pas pu être chargé.");
  ASSERT_TRUE(circle.bOuvrePosition("T:\\Circle.azq", 0));
  // Circle.azq refers to itself, and that must end in an error instead of an endless search.
  EXPECT_EQ(Read(circle, "Circle", kFrench), "-L'élément 'Circle' n'a pas pu être chargé.");
  VideRegistreKVL();
}

}  // namespace
