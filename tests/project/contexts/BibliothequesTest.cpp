// Libraries, collections and code files of a context while its program runs.

#include "project/contexts/Bibliotheques.h"

#include <barrier>
#include <thread>

#include "host/Application.h"
#include "project/archives/RegistreKVL.h"
#include "project/code/ContexteExecution.h"
#include "project/contexts/Collections.h"
#include "project/contexts/LecteurEntrees.h"
#include "project/loading/Chargement.h"
#include "support/Description.h"
#include "support/Hote.h"
#include "support/Machine.h"
#include "support/Programme.h"
#include "support/Projet.h"

namespace {

// Second half of the key of the procedures that the tests run themselves; the first half is the
// object.
constexpr uint32_t kCount = 0xB0010;

// Calls function 99 with the text as its one argument. The text reaches standard output with a
// line end after it, which Output() turns into a comma.
void Print(Code& c, const std::string& text) {
  c.vide().chaine(text).fonction(0, 99, 0, 1, false);
}

/// A collection of procedures with a global. It tells when it comes and goes, and counts its calls.
void Collection(Programme& program, const std::string& name, const std::string& library, uint64_t object) {
  program.procedure("prepare").cle(object, Projet::kInitialisation).conteneur(name).code([&](Code& c) {
    Print(c, library + "." + name + " comes");
    c.fin();
  });
  program.procedure("finish").cle(object, Projet::kTerminaison).conteneur(name).code([&](Code& c) {
    Print(c, library + "." + name + " goes");
    c.fin();
  });
  program.procedure("count").cle(object, kCount).conteneur(name).secondaire("calls", 8).code([&](Code& c) {
    // Adds one to the global, then prints the library's name and the new value: the first call in
    // a library named One gives "One, 1, ".
    c.op(29).u16(0).op(38);
    Print(c, library);
    c.vide().op(29).u16(0).op(36).fonction(0, 99, 0, 1, false).fin();
  });
}

class Libraries : public testing::Test {
 protected:
  Libraries() {
    CApplication& host = InitHote();
    EXPECT_TRUE(host.bCreeContexteThreadPrincipal());
    EXPECT_TRUE(host.bCreeGestionnaireModulesDossier(nullptr));
    EXPECT_TRUE(context.bCreeMoteur(nullptr, &error));
  }
  // Goes from the running program down to the libraries, which are released last because the
  // program's code was loaded from them.
  ~Libraries() {
    context.Termine();
    context.__LibereRessources();
    context.__LibereObjets();
    context.LibereBibliotheques();
  }

  // Writes a library with one collection to a file and returns its path. Libraries made with the
  // default collection name compete for "Tools", while their objects keep their procedures apart.
  static std::string Library(const std::string& name, uint64_t object,
                             const std::string& collection = "Tools") {
    Programme program;
    Collection(program, collection, name, object);
    const std::string path = "T:\\" + name + ".KVL";
    Projet(name).collection(collection, program).enregistre(path);
    return path;
  }
  int Load(const std::string& path) { return nChargeKVL(context, path.c_str(), nullptr, &error); }
  bool Unload(int library) { return bDechargeKVL(context, library, &error); }
  // Tells whether a procedure was found, not whether the call succeeded: asking for an object that
  // no loaded collection has must still succeed, with found at 0.
  bool Count(uint64_t object) {
    int32_t found = 0;
    EXPECT_TRUE(context.m_pclVM->bExecuteCode(object, object >> 32, kCount, &error, 0, &found));
    return found;
  }
  /// What the program has printed meanwhile, on one line.
  std::string Output(const std::function<void()>& action) {
    // Each line end becomes a comma and a space, so two lines read "a, b, ". Expectations that
    // fail inside the action write to the captured stream too, and their text then appears in the
    // result.
    testing::internal::CaptureStdout();
    action();
    std::string lines = testing::internal::GetCapturedStdout();
    for (size_t i; (i = lines.find("\r\n")) != lines.npos;) lines.replace(i, 2, ", ");
    return lines;
  }

  ContexteEssai context;
  CXError error;
};

TEST_F(Libraries, TheFirstWithACollectionBringsIt) {
  const std::string one = Library("One", 1), two = Library("Two", 2);
  EXPECT_EQ(Output([&] {
              EXPECT_EQ(Load(one), 1);  // 0 is the context's own
              EXPECT_EQ(Load(two), 2);
              // The same file in other letter case is recognised and gives the same index. It adds
              // no further hold, as a single Unload(1) below ends the library.
              EXPECT_EQ(Load("t:\\ONE.kvl"), 1);
              EXPECT_TRUE(Count(1));
              EXPECT_TRUE(Count(1));
              EXPECT_FALSE(Count(2));
            }),
            "One.Tools comes, One, 1, One, 2, ");
  EXPECT_EQ(Output([&] {
              // Two's own Tools does not step in when One leaves. Two must be unloaded and loaded
              // again, and it then takes the free index 1, so One comes back as 2.
              EXPECT_TRUE(Unload(1));
              EXPECT_FALSE(Count(1));
              EXPECT_TRUE(Unload(2));
              EXPECT_EQ(Load(two), 1);
              EXPECT_EQ(Load(one), 2);
              EXPECT_TRUE(Count(2));
            }),
            "One.Tools goes, Two.Tools comes, Two, 1, ");
  // The context's own entry and an index that was not given out are both answered with true
  // instead of an error.
  EXPECT_TRUE(Unload(0));
  EXPECT_TRUE(Unload(9));
}

TEST_F(Libraries, CodeThatRunsKeepsItsLibrary) {
  const int library = Load(Library("Busy", 3));
  CContexteExecution* frame = nullptr;
  // Only creates the frame, without running it. That is enough to hold the library: unloading
  // fails with 1139 and the collection's finishing procedure does not run, so its global is still
  // usable.
  ASSERT_EQ(context.pclCreeContexteExecution({3, kCount}, &frame, &error), kCodeTrouve);
  EXPECT_EQ(Output([&] { EXPECT_FALSE(Unload(library)); }), "");
  EXPECT_EQ(error.m_nErreur, 1139);
  EXPECT_EQ(Output([&] { EXPECT_TRUE(Count(3)); }), "Busy, 1, ");
  frame->Release();
  EXPECT_EQ(Output([&] { EXPECT_TRUE(Unload(library)); }), "Busy.Tools goes, ");
}

/// Whatever its code has become, a library is loaded whole or leaves nothing behind.
TEST_F(Libraries, DamagedCodeIsRefused) {
  Programme program;
  Collection(program, "Tools", "Damaged", 4);
  const std::string valid = BlocCode(program);
  int refused = 0;
  for (size_t i = 0; i < valid.size(); i += 1 + valid.size() / 40) {
    // An even i cuts the code off after i bytes, an odd one keeps it all and flips bits in byte i.
    // So 22 leaves the first 22 bytes, while 33 changes byte 33.
    std::string code = valid.substr(0, i % 2 ? valid.size() : i);
    if (i % 2) code[i] ^= 0x55;
    CKVL archive;
    Must(archive.bCree(), "archive");
    Must(archive.bAjoutePartie({.pszNom = "Tools", .nGenre = 7}, "", 0), "element");
    Must(archive.bSetCode("Tools", 7, code.data(), code.size()), "code");
    Must(archive.bEnregistre("T:\\Damaged.KVL"), "file");
    Output([&] {
      const int library = Load("T:\\Damaged.KVL");
      refused += library < 0;
      // Some changes do no harm, so either outcome is accepted: a refusal that sets the error, or
      // a library that loads and can be unloaded again.
      EXPECT_TRUE(library < 0 ? error.bErreur() : Unload(library));
    });
    EXPECT_TRUE(context.m_clCode.tabBlocs().empty());
    EXPECT_TRUE(context.m_tabCollections.empty());
  }
  // Guards against a test that passes because nearly all damage goes unnoticed.
  EXPECT_GT(refused, 30);
}

TEST_F(Libraries, CollectionsEndInTheReverseOrderOfTheirStart) {
  Programme start, first, second;
  for (const auto& [text, code] : {std::pair("start", Projet::kDemarrage), {"end", Projet::kFermeture}}) {
    start.procedure(text).cle(0, code).code([&](Code& c) {
      Print(c, text);
      c.fin();
    });
  }
  Collection(first, "First", "Own", 5);
  Collection(second, "Second", "Own", 6);
  Projet("Own").code(start).collection("First", first).collection("Second", second).enregistre("T:\\Own.KVL");
  EXPECT_EQ(Output([&] {
              EXPECT_EQ(Load("T:\\Own.KVL"), 1);
              EXPECT_TRUE(context.bDemarre(&error));
              // Closing twice must print the endings just once. The collections come while the
              // library loads, before the program's start procedure, and go after its end
              // procedure.
              for (int i = 0; i < 2; ++i) EXPECT_TRUE(context.bExecuteFermeture(&error));
            }),
            "Own.First comes, Own.Second comes, start, end, Own.Second goes, Own.First goes, ");
}

TEST_F(Libraries, ElementsAreAskedForByNameAndKind) {
  Programme program;
  program.procedure("f").cle(8, kCount).conteneur("Main").code([](Code& c) { c.entier(1).renvoie(); });
  const std::string code = BlocCode(program);
  Projet project("App");
  Must(project.kvl().bAjoutePartie({.pszNom = "Main", .nGenre = 2}, "window", 6), "window");
  Must(project.kvl().bSetCode("Main", 2, code.data(), code.size()), "code");
  Must(project.kvl().bAjoutePartie({.pszNom = "Picture", .nGenre = 9}, "picture", 7), "object of kind 9");
  project.enregistre("T:\\App.KVL");
  EXPECT_EQ(Load("T:\\App.KVL"), 1);

  // Names match in any letter case and kind 0 accepts any kind. A raw read brings the data without
  // the code. The failing kind 258 has to stay last, because the check of error 1122 after the
  // loop looks at what it left behind.
  const struct {
    const char* name;
    uint32_t kind, flags;
    int32_t answer;
    bool code;
  } cases[] = {{"Main", 2, 0, kCharge, true},
               {"MAIN", 0, 0, kCharge, true},
               {"Main", 2, kLectureBrute, kCharge, false},
               {"Main", 2, kDonneesBrutes, kChargementAbsent, false},
               {"Main", 3, 0, kChargementAbsent, false},
               {"Other", 2, 0, kChargementAbsent, false},
               {"Main", 258, 0, kChargementEchec, false}};  // meant for another platform
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name + std::to_string(test.kind) + '/' + std::to_string(test.flags));
    CXBlocMemoire data;
    STDemandeChargement request{
        .pszNom = test.name, .nGenre = test.kind, .nDrapeaux = test.flags, .pclDonnees = &data};
    EXPECT_EQ(nChargeKVLListe(context, request, &error), test.answer);
    EXPECT_EQ(Bytes(data), test.answer == kCharge ? "window" : "");
    EXPECT_EQ(request.nCode >= 0, test.code);
    // The request hands over the link, and the caller has to remove it.
    if (request.pstLien) SupprimeLienExecution(request.pstLien);
  }
  EXPECT_EQ(error.m_nErreur, 1122u);
  // Two of the requests loaded code, but both got it from the same block.
  EXPECT_EQ(context.m_clCode.tabBlocs().size(), 1u);

  CLecteurEntrees reader(context, nullptr);
  CXBlocMemoire data;
  EXPECT_EQ(reader.nCharge(10), 0u);
  ASSERT_EQ(reader.nCharge(9), 1u);
  EXPECT_TRUE(reader.bLitEntree(0, &data, 0));
  EXPECT_EQ(Bytes(data), "picture");
}

/// Elements that have files of their own, beside the program.
TEST_F(Libraries, CodeOfAFileIsLoadedOnceUntilTheFileChanges) {
  gpclApplication->m_clContexte.m_repertoire = "T:\\";
  const auto write = [](const std::string& text) {
    Programme program;
    program.procedure("f").cle(7, kCount).conteneur("Main").code([&](Code& c) {
      Print(c, text);
      c.fin();
    });
    Image code, none;
    code.append(BlocCode(program));
    WriteFile("T:\\Main.kvw", Archive::bytes({{.sections = {{1, none}, {4, code}}}}, 2));
  };
  // Loads an element from its file, gives the link back at once and returns the number of its
  // code, so that two loads can be compared.
  const auto load = [&](const char* name) {
    STDemandeChargement request{.pszNom = name, .nGenre = 2};
    EXPECT_EQ(context.nChargeCodeElement(request, &error), kCharge) << name;
    EXPECT_EQ(request.nEtat, kLuFichier);
    if (request.pstLien) SupprimeLienExecution(request.pstLien);
    return request.nCode;
  };
  write("before");
  const int code = load("Main");
  // The name is resolved to a file before the comparison, so a relative path, an extension and
  // other letter case still lead to the code already loaded.
  EXPECT_EQ(load(".\\MAIN.kvw"), code);
  EXPECT_EQ(context.m_clCode.tabBlocs().size(), 1u);
  EXPECT_EQ(Output([&] { Count(7); }), "before, ");
  write("after");
  // The new code takes the place of the old block instead of joining it, as the count of one block
  // below confirms.
  load("Main");
  EXPECT_EQ(Output([&] { Count(7); }), "after, ");
  EXPECT_EQ(context.m_clCode.tabBlocs().size(), 1u);

  STDemandeChargement request{.pszNom = "Absent", .nGenre = 2};
  EXPECT_EQ(context.nChargeCodeElement(request, &error), kChargementAbsent);
  WriteFile("T:\\Main.kvw", "no element");
  request.pszNom = "Main";
  // A file that is there but cannot be read as an element is a failure, whereas a missing one is
  // merely absent.
  EXPECT_EQ(context.nChargeCodeElement(request, &error), kChargementEchec);
}

TEST_F(Libraries, ThreadsShareThemAndGetAMachineEach) {
  constexpr int kThreads = 8;
  // Several threads are about to use the context, so single-thread mode is switched off here and
  // must be restored at the end for the tests that follow.
  gbMonoThread = 0;
  CContexteThreadExec shared("Shared", nullptr);
  CVM* machines[kThreads][2] = {};
  std::atomic<int> libraries = 0;
  Projet("Shared").enregistre("T:\\Shared.KVL");
  std::barrier start(kThreads);
  std::vector<std::thread> threads;
  for (auto& found : machines) {
    threads.emplace_back([&] {
      CContexteThreadExec own("Own", nullptr);
      start.arrive_and_wait();
      found[0] = context.pclGetVMPourCle(&shared);
      found[1] = context.pclGetVMPourCle(&own);
      EXPECT_EQ(context.pclGetVMPourCle(&own), found[1]);
      // Withdraws the key before own is destroyed at the end of the thread, so the context keeps
      // no machine under a key that no longer exists.
      context.RetireCle(own);
      CXError own_error;
      libraries += nChargeKVL(context, "T:\\Shared.KVL", nullptr, &own_error);
      // Nobody unloads before all have loaded. Otherwise an early unload could free the index
      // while another thread is still asking for it.
      start.arrive_and_wait();
      EXPECT_TRUE(bDechargeKVL(context, 1, &own_error));
    });
  }
  for (std::thread& thread : threads) thread.join();
  // Adds up the indexes and not the successes: eight threads that all get index 1 give 8, whereas
  // a second copy under index 2 would raise the sum.
  EXPECT_EQ(libraries, kThreads);
  EXPECT_EQ(context.m_tabKVL.size(), 2u);
  // Unloading empties the entry but leaves it in the table, so the indexes of other libraries do
  // not shift.
  EXPECT_FALSE(context.m_tabKVL[1].pclKVL);
  for (const auto& [same, own] : machines) {
    EXPECT_TRUE(same);
    EXPECT_EQ(same, machines[0][0]);
    EXPECT_NE(own, same);
  }
  EXPECT_EQ(context.pclGetVMPourCle(gpclApplication->m_pclThread), context.m_pclVM);
  context.RetireCle(shared);
  gbMonoThread = 1;
}

}  // namespace
