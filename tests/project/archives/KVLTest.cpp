#include "project/archives/KVL.h"

#include <filesystem>

#include "foundation/streams/MemStream.h"
#include "platform/modules.h"
#include "support/Archives.h"
#include "project/archives/KVLElement.h"
#include "support/Description.h"
#include "support/Sandbox.h"

namespace {

namespace fs = std::filesystem;

/// A resource store beside a module file.
void WriteResource(const std::string& module, const std::string& type, int name, const std::string& content) {
  WriteFile((module + ".res").c_str(),
            type + '\t' + std::to_string(name) + '\t' + std::to_string(content.size()) + "\n\n" + content);
}

TEST(Archive, IsWrittenByOneProcessAndReadByAnother) {
  constexpr int kElements = 400;
  ASSERT_EQ(support::run_program("project_archive_writer", {"T:\\App.kvl", std::to_string(kElements)}), 0);
  CKVL alone, archive, patch;
  ASSERT_TRUE(alone.bOuvrePosition("T:\\App.kvl", 0)) << alone.pclGetErreur()->m_pszMessage;
  EXPECT_EQ(Differs(alone, kElements), kElements);

  // A patch beside it replaces one element.
  constexpr int kPatched = 123;
  ASSERT_TRUE(patch.bCree());
  for (const uint32_t language : {kFrench, kEnglish, kGerman})
    Add(patch, Name(kPatched).c_str(), language, Content(kElements - 1, language));
  ASSERT_TRUE(patch.bEnregistre("T:\\App.kvl.1"));
  ASSERT_TRUE(archive.bOuvrePosition("T:\\App.kvl", 0));
  EXPECT_EQ(Differs(archive, kElements, kPatched), kElements);

  // At the end of a program file, which may tell where.
  std::string program(12345, 'x'), info(0x317, 0);
  const std::string bytes = ReadFile("T:\\App.kvl");
  WriteFile("T:\\App.exe", program + bytes);
  CKVL appended, told;
  ASSERT_TRUE(appended.bOuvrePosition("T:\\App.exe", program.size()));
  EXPECT_EQ(Differs(appended, kElements, kPatched), kElements);
  EXPECT_FALSE(told.bOuvreExecutable("T:\\App.exe"));
  const uint64_t start = program.size();
  WriteResource("T:\\App.exe", "INFOEXE", 124,
                info.append(reinterpret_cast<const char*>(&start), sizeof start));
  ASSERT_TRUE(told.bOuvreExecutable("T:\\App.exe"));
  EXPECT_EQ(Differs(told, kElements, kPatched), kElements);

  // From memory: a caller's stream, which may name the file that it stands for, and the resources of a
  // module.
  std::string memory = program + bytes;
  for (const char* const name : {"", "App.kvl", "T:\\App.kvl"}) {
    auto* const stream = new CXMemStream;
    ASSERT_TRUE(stream->bAttache(memory.data() + program.size(), bytes.size()));
    ASSERT_TRUE(stream->bOuvre(name, platform::kRead, 0, platform::kOpenExisting, 0, nullptr));
    CKVL over_stream;
    ASSERT_TRUE(over_stream.bOuvreFlux(stream));
    EXPECT_EQ(Differs(over_stream, kElements, *name == 'T' ? kPatched : -1), kElements);
  }
  CKVL resource;

  const char* programs = getenv("KOVALIN_TEST_PROGRAMS");
  fs::copy_file(fs::path(programs ? programs : ".") / "project_resources.dll",
                support::drive_folder() + "/module.dll");
  WriteResource("T:\\module.dll", "RT_KVL", 7, bytes);
  const platform::Module module = platform::load("T:\\module.dll");
  EXPECT_FALSE(resource.bOuvreRessource(module, "RT_KVL", 8));
  ASSERT_TRUE(resource.bOuvreRessource(module, "RT_KVL", 7));
  EXPECT_EQ(Differs(resource, kElements), kElements);
  resource.Ferme();
  platform::unload(module);
}

TEST(Archive, AFailedSaveLeavesTheOldOne) {
  CKVL archive;
  const auto save = [](std::vector<std::string> arguments) {
    arguments.insert(arguments.begin(), "T:\\Old.kvl");
    return support::run_program("project_archive_writer", arguments);
  };
  ASSERT_EQ(save({"300"}), 0);
  const std::string limit = std::to_string(ReadFile("T:\\Old.kvl").size() - 1000);
  ASSERT_EQ(save({"50"}), 0);
  const auto files = [] { return std::distance(fs::directory_iterator(support::drive_folder()), {}); };
  EXPECT_EQ(save({"300", limit}), 3);  // the disk is full
  EXPECT_EQ(files(), 1);
  EXPECT_EQ(save({"300", limit, "kill"}), -1);
  ASSERT_TRUE(archive.bOuvrePosition("T:\\Old.kvl", 0));
  EXPECT_EQ(Differs(archive, 50), 50);

  // Readers keep what they have open.
  ASSERT_EQ(save({"60"}), 0);
  EXPECT_EQ(Differs(archive, 50), 50);
  ASSERT_TRUE(archive.bOuvrePosition("T:\\Old.kvl", 0));
  EXPECT_EQ(Differs(archive, 60), 60);
}

/// Calls an operation as a module does: by its position.
template <class R = uint32_t, class... A>
R Call(IKVL& archive, int position, A... arguments) {
  using Operation = R (*)(IKVL*, A...);
  return (*reinterpret_cast<Operation**>(&archive))[position](&archive, arguments...);
}

TEST(Archive, ModulesCallItByPosition) {
  CKVL made;
  const SGuid guid{0x12345678, 0x9ABC, 0xDEF0, {1, 2, 3, 4, 5, 6, 7, 8}};
  EXPECT_EQ(Call(made, 0), 45u);
  EXPECT_EQ(Call(made, 1), 4u);
  ASSERT_TRUE(Call(made, 124, 3));
  ASSERT_TRUE(Call(made, 111, "Client", "C:\\Client.kvw", 2, 1, "plain", 5, 0, 77));
  ASSERT_TRUE(Call(made, 33, "Client", 2, "C:\\Client.kvw", 1, "annex", 5));
  ASSERT_TRUE(Call(made, 38, "Client", 2, "code", 4));
  EXPECT_TRUE(Call(made, 38, "Client", 2, "other", 5)) << "the first code stays";
  ASSERT_TRUE(Call(made, 42, "Client", 2, "first", 5));
  ASSERT_TRUE(Call(made, 114, "Client", 2, "second", 6));
  ASSERT_TRUE(Call(made, 98, "global", 6));
  EXPECT_FALSE(Call(made, 42, "Absent", 2, "first", 5));
  EXPECT_FALSE(Call(made, 106, "Client", 2, 5ull)) << "only containers have an identifier";
  Call(made, 50, "Company");
  Call(made, 52, "1.2.3");
  Call(made, 104, "D:\\Data");
  Call(made, 149, "last");
  Call(made, 85, &guid);
  EXPECT_EQ(Call(made, 129, 500), 0u);
  EXPECT_EQ(Call(made, 129, 600), 1u);
  EXPECT_EQ(Call(made, 129, 500), 0u);
  Call(made, 133, "Client", 2);
  ASSERT_TRUE(Call(made, 21, "T:\\table.kvl"));

  CKVL archive;
  CXBlocMemoire block;
  ASSERT_TRUE(Call(archive, 8, "T:\\table.kvl", 0ull));
  void* const element = Call<void*>(archive, 12, "CLIENT", nullptr);
  ASSERT_TRUE(element);
  EXPECT_STREQ(Call<const char*>(archive, 15, element), "C:\\Client.kvw");
  EXPECT_EQ(Call(archive, 17, element), 5u);
  EXPECT_EQ(Call<uint64_t>(archive, 18, element), Call<uint64_t>(archive, 13) - 31);
  EXPECT_EQ(Call(archive, 112, element), 77u);
  const struct {
    int position;
    const char* content;
  } blocks[] = {{39, "code"}, {43, "first"}, {115, "second"}};
  for (const auto& b : blocks) {
    ASSERT_TRUE(Call(archive, b.position, element, &block));
    EXPECT_EQ(Bytes(block), b.content);
  }
  ASSERT_TRUE(Call(archive, 19, element, 0, &block));
  EXPECT_EQ(Bytes(block), "plain");
  ASSERT_TRUE(Call(archive, 34, element, 0, &block));
  EXPECT_EQ(Bytes(block), "annex");
  EXPECT_FALSE(Call(archive, 34, element, 1, &block));
  EXPECT_EQ(Bytes(block), "annex") << "a failed read leaves the block";
  EXPECT_STREQ(Call<CXError*>(archive, 26)->m_pszInfoDev, "Echec fichier");
  ASSERT_TRUE(Call(archive, 99, &block));
  EXPECT_EQ(Bytes(block), "global");
  const struct {
    int position;
    const char* text;
  } texts[] = {{54, ""},          {55, "Company"}, {57, "1.2.3"},
               {105, "D:\\Data"}, {150, "last"},   {79, "01F160036b"}};
  for (const auto& t : texts) EXPECT_STREQ(Call<const char*>(archive, t.position), t.text) << t.position;
  EXPECT_EQ(*Call<const SGuid*>(archive, 143), guid);
  EXPECT_EQ(archive.Entete().nDrapeaux, 0x120001u);
  EXPECT_EQ(Call(archive, 77), 10u);
  EXPECT_EQ(Call(archive, 78), 3u);
  EXPECT_EQ(Call(archive, 131, 1), 600u);
  EXPECT_EQ(Call(archive, 148), 1u);
  EXPECT_TRUE(archive.pclGetElement(0)->nDrapeaux & DE_VISITE);
}

TEST(Archive, FindsElements) {
  CKVL made, archive;
  ASSERT_TRUE(made.bCree());
  const struct {
    const char *name, *source, *group;
    uint32_t kind;
  } elements[] = {
      {"Client", "C:\\src\\Client.kvw", "", 2},         {"Client", "C:\\autre\\client.kvw", "Été", 2},
      {"Facture", "C:\\src\\Facture.kve", "", 3},       {"Facture", "C:\\src\\MaFacture.kve", "Hiver", 3},
      {"Projet", "C:\\src\\Projet.kvp", "", 1},         {"Messages", "C:\\src\\Messages.kpc", "", 9},
      {"Ticket", "C:\\src\\caisse\\Ticket.kve", "", 3}, {"Divers", "C:\\src\\Divers.txt", "", 0},
  };
  for (const auto& e : elements) {
    const SAjoutKVL addition{e.name, e.kind, e.source, e.group};
    ASSERT_TRUE(made.bAjoutePartie(addition, "x", 1));
  }
  made.pclGetElement(6)->nIdentifiant = 4711;
  ASSERT_TRUE(made.bEnregistre("T:\\find.kvl"));
  ASSERT_TRUE(archive.bOuvrePosition("T:\\find.kvl", 0));
  const auto index = [&](const STElementKVL* element) {
    for (int i = 0; i < 8; ++i) {
      if (archive.pclGetElement(i) == element) return i;
    }
    return -1;
  };

  const struct {
    const char *name, *path, *group;
    int element;
  } searches[] = {
      {"client", nullptr, nullptr, 0},
      {"CLIENT", nullptr, "ete", 1},
      {"Client", nullptr, "Hiver", -1},
      {"Projet", nullptr, nullptr, -1},  // has a place of its own
      {"Divers", nullptr, nullptr, -1},
      {nullptr, "c:\\SRC\\facture.kve", nullptr, 2},
      {nullptr, "MaFacture.kve", nullptr, 3},
      {nullptr, "caisse\\Ticket.kve", nullptr, 6},
      {nullptr, "D:\\elsewhere\\Ticket.kve", nullptr, 6},  // by its last part
      {nullptr, "icket.kve", nullptr, -1},
      {nullptr, "", nullptr, -1},
      {"", nullptr, nullptr, -1},
  };
  for (const auto& s : searches) {
    EXPECT_EQ(index(archive.pclChercheElement(s.name, s.path, s.group)), s.element)
        << (s.name ? s.name : s.path);
  }
  EXPECT_EQ(index(archive.pclChercheGenre("Ticket", nullptr, 3)), 6);
  EXPECT_EQ(index(archive.pclChercheGenre("any", nullptr, 0x1001)), 4);
  EXPECT_EQ(index(archive.pclChercheGenre(nullptr, nullptr, 9)), 5);
  EXPECT_EQ(index(archive.pclChercheGenre(nullptr, nullptr, 10)), -1);
  EXPECT_EQ(index(archive.pclChercheParIdentifiant(4711)), 6);
  EXPECT_EQ(index(archive.pclChercheParIdentifiant(0)), 4);
  EXPECT_EQ(index(archive.pclChercheParIdentifiant(kSansIdentifiant)), -1);

  std::vector<const char*> names;
  archive.ListeNomsGroupe(3, "", names);
  EXPECT_THAT(names, testing::ElementsAre(testing::StrEq("Facture"), testing::StrEq("Ticket")));
}

TEST(Archive, ReadsBackWhatWasAdded) {
  CKVL made, archive;
  ASSERT_TRUE(made.bCree());
  const std::string text(5000, 'a');
  const struct {
    const char *name, *source;
    uint32_t options;
    bool smaller;
  } parts[] = {
      {"Compressed", "C:\\a.bmp", kCompresseAjout, true},
      {"Picture", "C:\\a.JPG", kCompresseAjout, false},
      {"NoPath", "", kCompresseAjout, false},
      {"Scrambled", "C:\\b.bmp", DE_BROUILLE, false},
      {"Container", "C:\\c.kpc", DE_TYPE_CONTENEUR | DE_COMPRESSE | DE_BROUILLE, false},
  };
  for (const auto& p : parts) {
    for (const uint32_t language : {kFrench, kEnglish, kFrench}) {  // the second French one changes nothing
      // Only the first addition tells how the element is kept.
      const SAjoutKVL addition{p.name, 2, p.source, nullptr, language, language == kFrench ? p.options : 0};
      ASSERT_TRUE(made.bAjoutePartie(addition, text.data(), text.size()));
    }
  }
  WriteFile("T:\\logo.png", text);
  ASSERT_TRUE(made.bAjouteFichier("Logo", 2, "T:\\logo.png", 0));
  EXPECT_FALSE(made.bAjouteFichier("Absent", 2, "T:\\absent.png", 0));
  CXSerialBuffer buffer(text.data(), text.size());
  ASSERT_TRUE(made.bAjoutePartieBuffer("Buffer", "", 2, kFrench, &buffer));
  // An annex first: the main part still tells the type.
  ASSERT_TRUE(made.bAjouteAnnexe("Late", 2, kFrench, "annex", 5));
  ASSERT_TRUE(made.bAjoutePartie({"Late", 2, "", nullptr, kFrench, DE_TYPE_CONTENEUR}, "main", 4));
  ASSERT_TRUE(made.bEnregistre("T:\\parts.kvl"));

  ASSERT_TRUE(archive.bOuvrePosition("T:\\parts.kvl", 0));
  uint64_t end = 0;
  for (const auto& p : parts) {
    EXPECT_EQ(Read(archive, p.name, kFrench), text) << p.name;
    EXPECT_EQ(Read(archive, p.name, kEnglish), text) << p.name;
    const STElementKVL& element = *archive.pclChercheElement(p.name, nullptr);
    ASSERT_EQ(element.tabParties.size(), 2u);
    EXPECT_EQ(element.tabParties[1].nTaille < text.size(), p.smaller) << p.name;
    for (const STPartieKVL& part : element.tabParties) {
      EXPECT_EQ(part.nPosition, end) << "parts follow each other";
      end += part.nTaille;
    }
  }
  EXPECT_EQ(Read(archive, "Logo", 0), text);
  EXPECT_EQ(Read(archive, "Buffer", kFrench | 0x80000000), text);
  STElementKVL* const late = archive.pclChercheElement("Late", nullptr);
  EXPECT_EQ(archive.nGetType(late), uint32_t(DE_TYPE_CONTENEUR));
  EXPECT_EQ(archive.nGetNombre(), 8u);
}

TEST(Archive, GivesItsFileBackBetweenLoads) {
  const auto save = [](const char* name, const char* content) {
    CKVL made;
    Must(made.bCreeRestreinte(), "start");  // gives its file back
    Add(made, name, kFrench, content);
    Add(made, "Stays", kFrench, content);
    Must(made.bEnregistre("T:\\given.kvl"), "save");
  };
  const auto free = [] {
    CXFileStream file;
    return file.bOuvre("T:\\given.kvl", platform::kWrite, 0, platform::kOpenExisting, 0, nullptr);
  };
  save("First", "old");
  CKVL archive;
  CXError error;
  ASSERT_TRUE(archive.bOuvrePosition("T:\\given.kvl", 0));
  STElementKVL* const first = archive.pclChercheElement("First", nullptr);
  STElementKVL* const stays = archive.pclChercheElement("Stays", nullptr);
  stays->AjouteIndexCache(1, 5);
  EXPECT_FALSE(free());
  archive.LibereFichier(MF_REND);
  EXPECT_TRUE(free());
  EXPECT_EQ(Read(archive, "First", kFrench), "old");
  EXPECT_TRUE(free());
  EXPECT_EQ(archive.pclChercheElement("First", nullptr), first) << "an unchanged file is not read again";
  EXPECT_EQ(stays->nGetIndexCache(1), 5);

  // A new build: elements that somebody holds lead to the new ones.
  CXKVLElement* const stream = archive.pclCreeFluxElement(*stays, error);
  save("Second", "new");
  EXPECT_EQ(Read(archive, "Stays", kFrench), "new");
  EXPECT_NE(archive.pclChercheElement("Stays", nullptr), stays);
  EXPECT_EQ(archive.pclChercheElement("Stays", nullptr)->nGetIndexCache(1), -2);
  EXPECT_EQ(archive.pclChercheElement("First", nullptr), nullptr);
  CXBlocMemoire block;
  ASSERT_TRUE(archive.bLitPartie(stays, 0, &block));
  EXPECT_EQ(Bytes(block), "new");
  EXPECT_FALSE(archive.bLitPartie(*first, 0, block, error));
  EXPECT_STREQ(error.m_pszMessage, "L'élément 'First' n'a pas pu être chargé.");
  EXPECT_FALSE(stream->bOuvre(&error, "", 0, 0, 0, 0, nullptr));
  EXPECT_EQ(error.m_nErreur, 1109u);
  stream->Release();

  // A damaged one: the elements stay, the reason is told.
  WriteFile("T:\\given.kvl", "no archive");
  EXPECT_FALSE(archive.bRouvre(0, error));
  EXPECT_EQ(error.m_nErreur, 1029u);
  EXPECT_THAT(error.m_pszInfoDev, testing::EndsWith("Réouverture de la KVL : T:\\given.kvl"));
  EXPECT_STREQ(archive.pclChercheElement("Second", nullptr)->pszNom, "Second");
  save("Third", "newer");
  EXPECT_TRUE(archive.bRouvre(MF_GARDE, error));
  EXPECT_EQ(Read(archive, "Third", kFrench), "newer");
  EXPECT_FALSE(free()) << "kept from now on";
  CXKVLElement* const late = archive.pclCreeFluxElement(*stays, error);
  char content[6] = "";
  ASSERT_TRUE(late->bOuvre(&error, "", 0, 0, 0, 0, nullptr));
  EXPECT_TRUE(late->bReadAt(&error, 0, content, 5, nullptr));
  EXPECT_STREQ(content, "newer");
  late->Release();
}

TEST(Archive, FindsItsPlaceInAReplacedFile) {
  const auto build = [](const std::string& text, const char* name) {
    std::string content = text;
    for (const uint32_t kind : {2u, kGenreKVL, kGenreKVL}) {  // libraries in each other
      CKVL made;
      Must(made.bCreeRestreinte(), "start");
      Add(made, "Before", kFrench, text);
      Add(made, name, kFrench, content, 0, kind);
      Must(made.bEnregistre("T:\\deep.kvl"), "save");
      content = ReadFile("T:\\deep.kvl");
    }
  };
  build("old", "Content");
  CKVL levels[3];
  CXError error;
  ASSERT_TRUE(levels[0].bOuvrePosition("T:\\deep.kvl", 0));
  for (int i = 1; i < 3; ++i) {
    STElementKVL* const library = levels[i - 1].Index().pclChercheNomGenre("Content", kGenreKVL);
    ASSERT_TRUE(levels[i].bOuvreElement(*library, 0, error)) << error.m_pszMessage;
  }
  levels[2].LibereFichier(MF_REND);
  build("new, and longer", "Content");
  EXPECT_EQ(Read(levels[2], "Content", kFrench), "new, and longer");
  build("newest", "Other");
  EXPECT_THAT(Read(levels[2], "Content", kFrench), testing::HasSubstr("L'élément 'Content' n'a pas pu"));
  build("back", "Content");
  EXPECT_EQ(Read(levels[2], "Content", kFrench), "back");
}

TEST(Archive, OneObjectBuildsSeveral) {
  CKVL made, archive;
  for (const char* const name : {"First", "Second"}) {
    ASSERT_TRUE(made.bCree());
    Add(made, name, kFrench, name);
    ASSERT_TRUE(made.bEnregistre("T:\\next.kvl"));
  }
  ASSERT_TRUE(archive.bOuvrePosition("T:\\next.kvl", 0));
  EXPECT_EQ(archive.nGetNombre(), 1u);
  EXPECT_EQ(Read(archive, "Second", kFrench), "Second");
  ASSERT_TRUE(archive.bCree());
  Add(archive, "Third", kFrench, "Third");
  EXPECT_EQ(Read(archive, "Third", kFrench)[0], '-') << "the old file has nothing to do with it";
  EXPECT_NE(archive.pclChercheElement("Third", nullptr), nullptr);
}

TEST(Archive, AnswersRequestsForData) {
  CKVL made, archive;
  CXError error;
  CXBlocMemoire block;
  ASSERT_TRUE(made.bCree());
  Add(made, "Messages", kFrench, "main");
  ASSERT_TRUE(made.bAjouteAnnexe("Messages", 2, kFrench, "texts", 5));
  made.pclGetElement(0)->nIdentifiant = 12;
  Add(made, "NoTexts", kFrench, "main");
  // The rest of a container file goes into the data as it is.
  CKVFile container(0xC0004);
  ASSERT_TRUE(container.bOuvre("T:\\container", platform::kWrite, 0, platform::kCreateAlways));
  ASSERT_TRUE(container.bEcrit("content", 7, nullptr));
  container.Ferme();
  ASSERT_TRUE(made.bAjouteConteneur("T:\\container"));
  EXPECT_FALSE(made.bAjouteConteneur("T:\\absent"));
  Add(made, "Behind", kFrench, "behind");
  // An element that is a project archive gives its execution part.
  Image part;
  part.append("execution");
  const std::string project = Archive::bytes({Archive::Version{{{0, {}}, {1, part}}}});
  Add(made, "Project", kFrench, project, DE_TYPE_CONTENEUR, 17);
  Add(made, "NoProject", kFrench, "no archive", DE_TYPE_CONTENEUR, 17);
  ASSERT_TRUE(made.bEnregistre("T:\\data.kvl"));
  EXPECT_THAT(ReadFile("T:\\data.kvl"), testing::EndsWith("maincontentbehind" + project + "no archive"));

  ASSERT_TRUE(archive.bOuvrePosition("T:\\data.kvl", 0));
  STDemandeElement by_path{.pszChemin = "Messages.kvw", .nLangue = kCanadian, .pclDonnees = &block};
  EXPECT_EQ(archive.nLitElementDemande(by_path, error), 0);
  EXPECT_EQ(Bytes(block), "texts");
  STDemandeElement by_identifier{.nIdentifiant = 12};
  EXPECT_EQ(archive.nLitElementDemande(by_identifier, error), 0);
  EXPECT_STREQ(by_identifier.pclElement->pszNom, "Messages");
  by_identifier.nIdentifiant = 13;
  EXPECT_EQ(archive.nLitElementDemande(by_identifier, error), 1);
  by_path.pszChemin = "Project.kvw";
  EXPECT_EQ(archive.nLitElementDemande(by_path, error), 0);
  EXPECT_EQ(Bytes(block), "execution");
  by_path.pszChemin = "NoProject.kvw";
  EXPECT_EQ(archive.nLitElementDemande(by_path, error), 2);
  EXPECT_THAT(error.m_pszInfoDev, testing::EndsWith("Echec ouverture"));
  EXPECT_EQ(Bytes(block), "execution");
  by_path.pszChemin = "NoTexts.kvw";
  EXPECT_EQ(archive.nLitElementDemande(by_path, error), 2);
  EXPECT_EQ(error.m_nErreur, 2502u);
  EXPECT_STREQ(error.m_pszInfoDev, "Echec ressource");

  const struct {
    uint32_t version, least;
    int answer;
  } versions[] = {{10, 3, 1}, {2, 1, 10}, {11, 10, 2}, {12, 11, 11}};
  for (const auto& v : versions) {
    CKVL deployed;
    ASSERT_TRUE(deployed.bCree());
    deployed.Entete().nDeploiement = v.version;
    deployed.Entete().nDeploiementMinimal = v.least;
    ASSERT_TRUE(deployed.bEnregistre("T:\\version.kvl"));
    EXPECT_EQ(nInfoVersionKVL("T:\\version.kvl", 0), v.answer);
  }
  EXPECT_EQ(nInfoVersionKVL("T:\\absent.kvl", 0), 0);
}

TEST(Archive, SeveralThreadsReadIt) {
  gbMonoThread = 0;
  CKVL made, archive;
  ASSERT_TRUE(made.bCreeRestreinte());
  Fill(made, 50);
  ASSERT_TRUE(made.bEnregistre("T:\\threads.kvl"));
  ASSERT_TRUE(archive.bOuvrePosition("T:\\threads.kvl", 0));
  std::vector<std::thread> threads;
  std::atomic<int> same = 0;
  for (int i = 0; i < 4; ++i) {
    threads.emplace_back([&] {
      archive.LibereFichier(MF_REND);
      same += Differs(archive, 50);
    });
  }
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(same, 4 * 50);
  gbMonoThread = 1;
}

}  // namespace
