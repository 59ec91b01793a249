// The libraries and code files that the host gives to the project.

#include <filesystem>

#include "foundation/ModePlateforme.h"
#include "foundation/streams/paths/Fichiers.h"
#include "host/Application.h"
#include "platform/modules.h"
#include "platform/settings.h"
#include "project/archives/RegistreKVL.h"
#include "project/loading/DemandeChargement.h"
#include "support/Description.h"
#include "support/Hote.h"
#include "support/Programme.h"
#include "support/Projet.h"
#include "support/Sandbox.h"

namespace {

// The same key is given to the procedure when it is built and used to look up its block after
// loading.
constexpr SCleCode kProcedure{1, 0x1D0001};

// The program is built on the first call and shared by the tests. The initialiser of the static
// flag runs once, so the procedure is not added a second time.
Programme& Program() {
  static Programme program;
  static const bool made = [] {
    program.procedure("f").cle(kProcedure.nObjet, kProcedure.nCode).conteneur("Tools").code([](Code& c) {
      c.entier(1).renvoie();
    });
    return true;
  }();
  return made ? program : program;
}

// Gives each test a host with a main thread context, a virtual machine and the project folder T:\.
// Ending the project in the destructor keeps the libraries of one test out of the next, as the
// host is a reference to an object that the fixture does not own.
class ProjectLibraries : public testing::Test {
 protected:
  ProjectLibraries() {
    EXPECT_TRUE(host.bCreeContexteThreadPrincipal());
    EXPECT_TRUE(host.bCreeVMPrincipale());
    host.m_clContexte.m_repertoire = "T:\\";
  }
  ~ProjectLibraries() { host.TermineProjet(); }

  // Null while no loaded library holds the procedure, which the tests use to see whether a load or
  // an unload took effect.
  STBlocCode* Block() { return host.m_clContexte.m_clCode.pstChercheBloc(kProcedure); }

  CApplication& host = InitHote();
};

TEST_F(ProjectLibraries, MustFitTheEngineOfAServer) {
  const platform::Override web(gnModePlateforme, kModeWeb);
  // A library is refused when its own version is too low, as 2 is, or when the minimum it asks for
  // is above the engine, as 11 is. A version of 12 is accepted because its minimum is just 10.
  const struct {
    uint32_t version, minimum;
    const char* refusal;
  } cases[] = {{2, 2, "trop ancienne"}, {4, 11, "plus récent"}, {3, 3, ""}, {12, 10, ""}};
  for (const auto& test : cases) {
    Projet project("App");
    project.kvl().Entete().nDeploiement = test.version;
    project.kvl().Entete().nDeploiementMinimal = test.minimum;
    const std::string path = "T:\\App" + std::to_string(test.version) + ".KVL";
    project.enregistre(path);
    // The host keeps its error between calls, so the refusal of the previous case would otherwise
    // count against this one.
    host.m_clErreur.Vide();
    EXPECT_EQ(host.bDonneKVL(path.c_str(), 0, "App", false), !*test.refusal);
    EXPECT_EQ(host.m_clErreur.bErreur(), *test.refusal != 0);
    CXSz report;
    host.m_clErreur.GetRapport(report);
    // For the accepted cases the expected text is empty and this holds for whatever the report
    // says. The two checks above decide there.
    EXPECT_THAT(report.psz(), testing::HasSubstr(test.refusal));
  }
  // Of the four libraries, the two accepted ones are in the host's table.
  EXPECT_EQ(host.m_clContexte.m_tabKVL.size(), 2u);
}

/// A program file tells where its library lies; that of a tool carries a stamp.
TEST_F(ProjectLibraries, LieInOrBesideTheProgram) {
  // The stamp is an archive of its own, with a picture in it, and goes as an element into the
  // project's library.
  CKVL stamp;
  Must(stamp.bCree(), "archive");
  Must(stamp.bAjoutePartie({"produit", 2, "C:\\produit.jpg"}, "VersionVI:16", 12), "picture");
  Must(stamp.bEnregistre("T:\\stamp.kvl"), "stamp");
  const std::string content = ReadFile("T:\\stamp.kvl");
  Projet project("App");
  Must(project.kvl().bAjoutePartie({"KV120Outil", 0xD0001}, content.data(), content.size()), "element");
  project.enregistre("T:\\App.KVL");
  // Ten bytes stand in for the program, so the library inside the file begins at position 10.
  WriteFile("T:\\App.exe", "0123456789" + ReadFile("T:\\App.KVL"));

  const auto open = [&](uint32_t position) {
    // The block of information holds the library's name at 0x212 and its position from 0x317 on.
    // Setting one byte is enough for the values 10 and 0.
    std::string info(0x31F, 0);
    info.replace(0x212, 7, "App.KVL");
    info[0x317] = position;
    WriteFile("T:\\App.exe.res", "INFOEXE\t124\t" + std::to_string(info.size()) + "\n\n" + info);
    // The mode starts from 0 for each opening, so the value found afterwards comes from the stamp
    // in this library.
    const platform::Override mode(gnModeHote, 0u);
    // With all bits set as the position, the program's own information decides where the library
    // is read.
    EXPECT_TRUE(host.bDonneKVL("T:\\App.exe", ~uint64_t{0}, nullptr, true));
    EXPECT_EQ(gnModeHote, kHoteTampon);
    return std::string(host.m_clContexte.m_tabKVL.back().pclKVL->pszGetNomFichier());
  };
  // Position 10 leads into the program file itself. Position 0 leads to the file of the given name
  // beside it.
  EXPECT_EQ(open(10), "T:\\App.exe");
  EXPECT_EQ(open(0), "T:\\App.KVL");
}

TEST_F(ProjectLibraries, ComeFromTheResourcesOfModules) {
  namespace fs = std::filesystem;
  Projet("Lib").collection("Tools", Program()).enregistre("T:\\Lib.KVL");
  const std::string bytes = ReadFile("T:\\Lib.KVL");
  // The platform has to load a real module, so one is copied from the folder of test programs. The
  // library is then attached to it as resource 7 through the file beside it.
  fs::copy_file(fs::path(getenv("KOVALIN_TEST_PROGRAMS")) / "project_resources.dll",
                support::drive_folder() + "/module.dll");
  WriteFile("T:\\module.dll.res", "RT_KVL\t7\t" + std::to_string(bytes.size()) + "\n\n" + bytes);
  const platform::Module module = platform::load("T:\\module.dll");
  const int32_t library = host.nChargeKVLRessource(module, "RT_KVL", 7);
  EXPECT_EQ(library, 1);
  // Loading the same resource again gives the same number instead of a second library.
  EXPECT_EQ(host.nChargeKVLRessource(module, "RT_KVL", 7), library);
  EXPECT_EQ(host.nChargeKVLRessource(module, "RT_KVL", 8), -1);
  EXPECT_TRUE(Block());
  host.DechargeKVLRessource(module, "RT_KVL", 8);
  // One unload is enough although the resource was loaded twice, so loads are not counted. The
  // call before it names a resource that was not loaded.
  host.DechargeKVLRessource(module, "RT_KVL", 7);
  EXPECT_FALSE(Block());
  EXPECT_EQ(pclChercheKVLRessources(module, "RT_KVL", 7), nullptr);
  // The module goes last, after the library that came from its resources has been unloaded.
  platform::unload(module);
}

/// A report that the user has changed comes before that of the library, his own before the common one.
TEST_F(ProjectLibraries, GiveWayToReportsOfTheUser) {
  Project declared;
  declared.entries = List({Entry("Bill", "Bill.kve", 3), Entry("Left out", "Out.kve", 3, 8, 0)});
  const std::string description = declared.stream();
  CXBlocMemoire block;
  ASSERT_TRUE(block.SetContenu(description.data(), description.size()));
  ASSERT_TRUE(host.bCreeDescriptionProjet(block, &host.m_clErreur));
  host.m_clContexte.m_pclDescription->pclCherche("Bill", OE_TOUTES)->nDrapeauxEntree = 1;
  Projet project("App");
  Must(project.kvl().bAjoutePartie({.pszNom = "Bill", .nGenre = 3}, "library", 7), "report");
  project.enregistre("T:\\App.KVL");
  ASSERT_TRUE(host.bDonneKVL("T:\\App.KVL", 0, nullptr, false));

  CXError error;
  // Gives the loaded bytes followed by the state of the request, or the bare answer when nothing
  // was loaded. "library10" is therefore the content "library" with state 10.
  const auto find = [&](const char* name) {
    CXBlocMemoire data;
    STDemandeChargement request{
        .pszNom = name, .pszProprietaire = "Main", .nGenre = 3, .nDrapeaux = kSansCode, .pclDonnees = &data};
    const int32_t answer = host.m_clContexte.nChargeCodeElement(request, &error);
    return answer == kCharge ? Bytes(data) + std::to_string(request.nEtat) : std::to_string(answer);
  };
  host.SetRepertoireEtats("T:\\Own", false);
  host.SetRepertoireEtats("T:\\Common", true);
  // Neither folder exists yet, so the report comes from the library.
  EXPECT_EQ(find("Bill"), "library10");
  // The common folder is filled first and keeps its file when the user's own is added. In the
  // second round both files are there, and the own one must win.
  for (const auto& [folder, state] : {std::pair("Common", "22"), {"Own", "21"}}) {
    ASSERT_TRUE(bCreeRepertoire(("T:\\" + std::string(folder)).c_str()));
    Image content;
    content.append(folder);
    WriteFile(("T:\\" + std::string(folder) + "\\Bill.kve").c_str(),
              Archive::bytes({{.sections = {{1, content}}}}, 3));
    EXPECT_EQ(find("Bill"), std::string(folder) + state);
  }
  // The entry stands in the description, but the request is refused with an answer of 2 and an
  // error.
  EXPECT_EQ(find("Left out"), "2");
  EXPECT_EQ(error.m_nErreur, 1126u);
}

/// Their procedures are known without the name of their element while the program has them loaded.
TEST_F(ProjectLibraries, CodeFilesAreLoadedByName) {
  Image code;
  code.append(BlocCode(Program()));
  WriteFile("T:\\Tools.kvw", Archive::bytes({{.sections = {{1, {}}, {4, code}}}}, 2));
  CXError error;
  EXPECT_FALSE(host.bChargeFichierCode("Absent", &error));
  EXPECT_EQ(error.m_nErreur, 1025u);
  // The same error object serves the next load, whose success is checked by its being empty.
  error.Vide();
  ASSERT_TRUE(host.bChargeFichierCode("Tools.kvw", &error));
  EXPECT_FALSE(error.bErreur());
  // The flag marks the block as loaded on its own, apart from the libraries of the project.
  EXPECT_TRUE(Block()->nDrapeaux & kBlocIndependant);
  // The file name is compared without regard to case.
  EXPECT_TRUE(host.bDechargeFichierCode("TOOLS.KVW"));
  // The block can still be found after the unload, and losing the flag is what shows that the file
  // is gone.
  EXPECT_FALSE(Block()->nDrapeaux & kBlocIndependant);
}

}  // namespace
