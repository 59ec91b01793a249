/*
 * Checks how compiled code gets from a file into the cache and from there into execution.
 * Programme builds the file, Load adds it, a block is then found by key or by name, and Frame
 * makes an execution context from it. Frames on the same block share its module, and the count of
 * its users decides whether the code may be removed or replaced. The tests also cover older file
 * versions, damaged files, breakpoints and several threads at once.
 */
#include "project/code/CacheCode.h"

#include "composites/CatalogueTypes.h"
#include "foundation/Partage.h"
#include "foundation/errors/Error.h"
#include "foundation/serialisation/SerialBuffer.h"
#include "interpreter/VM.h"
#include "project/code/ContexteExecution.h"
#include "support/Damage.h"
#include "support/Programme.h"

namespace {

// Gives the number of the file in the cache, from 0 on, or -1 when it is refused. That number is
// what bRetireFichierCode expects.
int Load(CCacheCode& cache, std::string_view file, bool replace = false) {
  CXSerialBuffer buffer(file.data(), file.size());
  return cache.nAjouteFichierCode(buffer, "Test", replace, nullptr);
}

constexpr SCleCode Key(uint64_t object, uint32_t code = 29 << 16) {
  return {object, code};
}

void Returns(Code& c) {
  c.ligne(1).entier(1).ligne(2).renvoie();
}

/// A frame for the code of a key; the error number when there is none.
struct Frame {
  Frame(CCacheCode& cache, const SCleCode& key) : Frame(cache.pstChercheBloc(key)) {}
  // The block may be null, as for an unknown key, and the answer is then kCodeAbsent.
  explicit Frame(STBlocCode* block) : answer(nCreeContexteExecution(block, &frame, &error)) {}
  ~Frame() {
    if (frame) frame->Release();
  }
  // A copy would release the same context a second time.
  Frame(const Frame&) = delete;

  // The order of these members matters: the initialiser of "answer" fills "error" and "frame", so
  // both must be initialised before it. Declared behind it, "frame" would be set back to null.
  CXError error;
  CContexteExecution* frame = nullptr;
  ReponseCode answer;
};

TEST(CodeCache, FindsAProcedureAndMakesItsFrame) {
  Programme p(500, "Fenêtre.kvw");
  p.procedure("f").cle(7, 29 << 16).parametre("n", 8).locale("s", 19).code([](Code& c) {
    c.chaine("texte").ecris("s").lis("n").renvoie();
  });
  CCacheCode cache(nullptr, nullptr);
  ASSERT_EQ(Load(cache, p.fichier()), 0);
  const Frame outer(cache, Key(7));
  ASSERT_NE(outer.frame, nullptr);
  EXPECT_STREQ(outer.frame->pszGetNomElement(), "f");
  // Parameters come before the other local variables, so "n" is the first although "s" is declared
  // too.
  EXPECT_STREQ(outer.frame->Module().stLocales().begin()->pszNom, "n");
  {
    // A second frame on the same block adds a user to the loaded module instead of loading another
    // one. The count falls back to 1 when the inner frame goes.
    const Frame inner(cache, Key(7));
    EXPECT_EQ(&inner.frame->Module(), &outer.frame->Module());
    EXPECT_EQ(outer.frame->Module().nUtilisations(), 2);
  }
  EXPECT_EQ(outer.frame->Module().nUtilisations(), 1);
  EXPECT_EQ(Frame(cache, Key(8)).answer, kCodeAbsent);
}

TEST(CodeCache, KnowsCodeThatDoesNothing) {
  Programme p;
  p.procedure("empty").cle(1, 0).code([](Code& c) { c.fin(); });
  // The body is as empty as the one above, but the declared variable makes it count as code, since
  // making it known is an effect of its own.
  p.procedure("declares").cle(2, 0).secondaire("total", 8).code([](Code& c) { c.fin(); });
  CCacheCode cache(nullptr, nullptr);
  Load(cache, p.fichier());
  // Asked twice, because the first request finds out that the code is empty and the second must
  // give the same answer. The block itself stays in the cache with a size of 0.
  EXPECT_EQ(Frame(cache, Key(1, 0)).answer, kCodeAbsent);
  EXPECT_EQ(Frame(cache, Key(1, 0)).answer, kCodeAbsent);
  EXPECT_EQ(cache.pstChercheBloc(Key(1, 0))->nOctets, 0u);
  EXPECT_EQ(Frame(cache, Key(2, 0)).answer, kCodeTrouve);
}

TEST(CodeCache, ReadsFilesOfAllVersions) {
  Programme p;
  p.procedure("f").cle(5, 1).conteneur("Fen").automatisme(4, 200, 3).code(Returns);
  p.procedure("g").cle(4, 1).code(Returns);
  // The fields of automatic execution are read only from version 8 on, and before that the
  // defaults 0 and 100 hold. Finding "g" as well shows that the reader went past the right number
  // of bytes for "f".
  for (int version = 6; version <= 16; ++version) {
    SCOPED_TRACE(version);
    CCacheCode cache(nullptr, nullptr);
    ASSERT_EQ(Load(cache, p.fichier(version)), 0);
    const STBlocCode* const block = cache.pstChercheBloc(Key(5, 1));
    ASSERT_NE(block, nullptr);
    EXPECT_STREQ(block->szNomConteneur.psz(), "Fen");
    EXPECT_EQ(block->nAutomatismes, version < 8 ? 0u : 4u);
    EXPECT_EQ(block->nPeriode, version < 8 ? 100u : 200u);
    EXPECT_EQ(Frame(cache, Key(4, 1)).answer, kCodeTrouve);
  }
}

TEST(CodeCache, RefusesWhatItCannotReadWhole) {
  Programme p;
  p.procedure("f").cle(5, 1).code(Returns);
  p.procedure("g").cle(6, 1).code(Returns);
  const std::string valid = p.fichier();
  // Overwrites two bytes of a valid file, so each case differs from a good one in a single field.
  const auto changed = [&](size_t at, uint16_t value) {
    std::string file = valid;
    std::memcpy(&file[at], &value, 2);
    return file;
  };
  const struct {
    const char* what;
    std::string file;
  } cases[] = {
      {"mark", changed(0, 0xDEC1)},
      {"version 5", changed(2, 5)},
      {"for readers of version 16", changed(4, 16)},
      {"a third block", changed(10, 3)},
      {"size of the blocks", changed(14, 20)},
      {"image behind the data", valid.substr(0, valid.size() - 1)},
      {"nothing", ""},
  };
  // One cache takes all the cases, so that whatever a refused file left behind would show. The
  // valid file at the end still gets number 0.
  CCacheCode cache(nullptr, nullptr);
  for (const auto& test : cases) EXPECT_EQ(Load(cache, test.file), -1) << test.what;
  EXPECT_TRUE(cache.tabBlocs().empty());
  EXPECT_EQ(Load(cache, valid), 0);
}

TEST(CodeCache, SaysWhichTypeOfAVariableItCannotRead) {
  const struct {
    Type type;
    uint32_t error;
    const char* detail;
  } cases[] = {
      {{4130}, 1001, "CTableau"},
      {{37, "Client"}, 1001, "Client"},
      {{90}, 1050, "Nouveau type : 5a"},
      {{13, 0xFF00}, 1004, "Le module n'a pas le bon format"},
  };
  for (const auto& test : cases) {
    Programme p;
    p.procedure("f").cle(1, 0).locale("v", test.type).code(Returns);
    CCatalogueTypes types;
    CCacheCode cache(nullptr, &types);
    // Loading does not yet read the variables of the code. An unreadable type is reported only
    // when a frame is made for the block.
    Load(cache, p.fichier());
    const Frame frame(cache, Key(1, 0));
    EXPECT_EQ(frame.answer, kCodeInvalide);
    EXPECT_EQ(frame.error.m_nErreur, test.error);
    EXPECT_NE(strstr(frame.error.m_pszInfoDev, test.detail), nullptr) << frame.error.m_pszInfoDev;
  }
}

TEST(CodeCache, SurvivesDamage) {
  Programme p;
  for (int i = 0; i < 4; ++i) {
    p.procedure(std::string(1, 'a' + i)).parametre("n", 8).locale("s", 19).code(Returns);
  }
  support::damage(p.fichier(), 6, [](std::string_view bytes) {
    CCacheCode cache(nullptr, nullptr);
    if (Load(cache, bytes) < 0) return bytes.size() > 100;
    // A name may have become another one, and a module one that is refused.
    for (STBlocCode* const block : cache.tabBlocs()) {
      // Whatever the damage did, an invalid answer and a reported error must come together, and
      // each block that was loaded must be found under its own names.
      const Frame frame(block);
      EXPECT_EQ(frame.answer == kCodeInvalide, frame.error.bErreur());
      EXPECT_NE(cache.pstChercheBlocQualifie(block->szNomElement.psz(), block->szNomConteneur.psz()),
                nullptr);
    }
    return true;
  });
  LibereBlocsMorts();
}

TEST(CodeCache, TellsVersionsApart) {
  const auto errorOf = [](int version) {
    CCacheCode cache(nullptr, nullptr);
    Programme p(version);
    // The object number needs more than 32 bits, so the message below also shows that its upper
    // half is kept. It is printed with 16 digits, the code number with 8.
    p.procedure("f").cle(0x123456789A, 0xB).code(Returns);
    Load(cache, p.fichier());
    const Frame frame(cache, Key(0x123456789A, 0xB));
    EXPECT_EQ(frame.answer, kCodeInvalide);
    return std::to_string(frame.error.m_nErreur) + "\n" + frame.error.m_pszInfoDev;
  };
  // The engine is 500 and compatible down to 100: 501 is therefore too recent and 99, checked
  // below, too old.
  EXPECT_EQ(errorOf(501),
            "1050\nCode trop récent\r\n - version du code compilé à exécuter : 501\r\n"
            " - version actuelle du moteur d'exécution : 500\r\n"
            " - version compatible du moteur d'éxécution : 100\r\nUEL = -1\r\n"
            "Identifiant objet : 000000123456789a\r\nIdentifiant code : 0000000b");
  EXPECT_THAT(errorOf(99), testing::StartsWith("1051\nCode trop ancien"));
}

TEST(CodeCache, FindsProceduresByName) {
  Programme p;
  for (const char* const container : {"", "W", "W.B", "W.B.x", "X"}) {
    // The file grows with each procedure, so its size serves as a key that is new and greater
    // every time.
    p.procedure("Calcule").cle(p.fichier().size(), 1).conteneur(container).code(Returns);
  }
  CCacheCode cache(nullptr, nullptr);
  Load(cache, p.fichier());
  const auto found = [&](const char* element, const char* name) {
    const STBlocCode* const block = cache.pstChercheBlocQualifie(element, name);
    return block ? block->szNomConteneur.psz() : "none";
  };
  // Upper case and accents do not count in either name. If the exact container has no such
  // procedure, its outer ones are tried part by part: "W.Bouton.x" goes by way of "W.Bouton" to
  // "W". "Wagon" is a part of its own and not inside "W", so only the procedure without a
  // container is left.
  EXPECT_STREQ(found("calculé", "w.b"), "W.B");
  EXPECT_STREQ(found("Calcule", "W.Bouton.x"), "W");
  EXPECT_STREQ(found("Calcule", "Wagon"), "");
  EXPECT_STREQ(found("Calcul", "W"), "none");

  // Of two in the same container the greater key counts.
  p.procedure("Calcule").cle(~0ull, 1).conteneur("W").code(Returns);
  Load(cache, p.fichier());
  EXPECT_EQ(cache.pstChercheBlocQualifie("Calcule", "W")->stCle, Key(~0ull, 1));

  EXPECT_STREQ(cache.pstChercheBlocNom("x", 1)->szNomConteneur.psz(), "X");
  cache.SetIndependant(1, true);
  EXPECT_EQ(cache.pstChercheBlocNom("", 1)->szNomConteneur.Vue(), "");
}

TEST(CodeCache, ForgetsAFileUnlessItsCodeRuns) {
  Programme p, other;
  p.procedure("f").cle(1, 1).code(Returns);
  p.procedure("g").cle(2, 1).code(Returns);
  other.procedure("f").cle(3, 1).code(Returns);
  CCacheCode cache(nullptr, nullptr);
  ASSERT_EQ(Load(cache, p.fichier()), 0);
  ASSERT_EQ(Load(cache, other.fichier()), 1);
  STBlocCode* const block = cache.pstChercheBloc(Key(2, 1));
  {
    const Frame frame(block);
    // One running block keeps its whole file: "f" of the same file does not run, but it stays as
    // well, and so all 3 blocks are left.
    EXPECT_FALSE(cache.bRetireFichierCode(0));
    EXPECT_EQ(cache.tabBlocs().size(), 3u);
  }
  EXPECT_TRUE(cache.bRetireFichierCode(0));
  EXPECT_FALSE(cache.bRetireFichierCode(0));
  EXPECT_EQ(cache.pstChercheBloc(Key(1, 1)), nullptr);
  // The name now leads to the "f" of the other file, so removing one procedure brings up the
  // remaining one of the same name.
  EXPECT_EQ(cache.pstChercheBlocQualifie("f", "")->stCle, Key(3, 1));
  // Instructions may still hold the address.
  EXPECT_EQ(Frame(block).error.m_nErreur, 1052u);
  // The number 0 is free again after the removal and is given to the next file.
  EXPECT_EQ(Load(cache, p.fichier()), 0);
  LibereBlocsMorts();
}

TEST(CodeCache, ReplacesWhatDoesNotRun) {
  Programme first(500, "First"), second(500, "Second");
  for (Programme* const p : {&first, &second}) {
    p->procedure("f").cle(1, 1).code(Returns);
    p->procedure("g").cle(2, 1).code(Returns);
  }
  second.procedure("h").cle(3, 1).code(Returns);
  CCacheCode cache(nullptr, nullptr);
  Load(cache, first.fichier());
  STBlocCode* const f = cache.pstChercheBloc(Key(1, 1));
  { const Frame frame(f); }
  // "g" is in use while the second file is loaded. "f" also had a frame, but that one is gone, so
  // its code may be replaced.
  const Frame running(cache, Key(2, 1));
  Load(cache, second.fichier(), true);
  EXPECT_EQ(cache.tabBlocs().size(), 3u);
  // The block stays at its address and only its code changes, so a pointer taken earlier leads to
  // the new module.
  EXPECT_EQ(cache.pstChercheBloc(Key(1, 1)), f);
  EXPECT_STREQ(Frame(f).frame->pszGetNomModule(), "Second");
  // The running "g" keeps its code even for frames made after the loading. "h" had no predecessor
  // and is simply added, which gives 3 blocks and not 5.
  EXPECT_STREQ(Frame(cache, Key(2, 1)).frame->pszGetNomModule(), "First");
  EXPECT_STREQ(Frame(cache, Key(3, 1)).frame->pszGetNomModule(), "Second");
}

TEST(CodeCache, TakesCodeThatIsMadeMeanwhile) {
  Programme p(500, "First"), changed(500, "Second");
  p.procedure("f").code(Returns);
  changed.procedure("f").code(Returns);
  // The span only points into the string, so the image has to live as long as the span is used.
  const auto bytes = [](const std::string& image) {
    return std::span(reinterpret_cast<const uint8_t*>(image.data()), image.size());
  };
  const std::string image = p.image("f"), other = changed.image("f");
  CCacheCode cache(nullptr, nullptr);
  CXError error;
  EXPECT_EQ(cache.pstAjouteCodeDynamique("f", "", bytes(image).first(20), nullptr, &error), nullptr);
  EXPECT_EQ(error.m_nErreur, 1004u);
  STBlocCode* const f = cache.pstAjouteCodeDynamique("f", "", bytes(image), nullptr, nullptr);
  STBlocCode* const g = cache.pstAjouteCodeDynamique("g", "", bytes(image), nullptr, nullptr);
  // Keys for such code count up from 1. The refused attempt above used up none.
  EXPECT_EQ(f->stCle, Key(1, 0));
  EXPECT_EQ(g->stCle, Key(2, 0));

  // This frame keeps the old module while the block gets a new one: it goes on in "First", and
  // frames made later get "Second". A replacement that cannot be read is refused.
  const Frame running(f);
  EXPECT_FALSE(cache.bRemplaceCode(*f, bytes(other).first(20), nullptr));
  EXPECT_TRUE(cache.bRemplaceCode(*f, bytes(other), nullptr));
  EXPECT_STREQ(running.frame->pszGetNomModule(), "First");
  EXPECT_STREQ(Frame(f).frame->pszGetNomModule(), "Second");
  cache.RetireBloc(*g);
  EXPECT_EQ(cache.pstChercheBlocQualifie("g", ""), nullptr);
}

TEST(CodeCache, SetsBreakpointsAsSoonAsCodeIsLoaded) {
  Programme p;
  p.procedure("f").cle(1, 1).code(Returns);
  CCacheCode cache(nullptr, nullptr);
  EXPECT_EQ(cache.nPoseArret(Key(1, 1), 1, 1, 0), 1);
  EXPECT_EQ(cache.nPoseArret(Key(1, 1), 2, 1, 0), 2);
  cache.EnleveArret(Key(1, 1), 2, 1);
  Load(cache, p.fichier());
  // Makes a new frame for every look, as the block may have got other code in the meantime.
  const auto code = [&] { return Frame(cache, Key(1, 1)).frame->m_pDebutCode; };
  // A breakpoint puts 76 in place of the first byte of its line. Without one, byte 0 holds 163 and
  // byte 5 holds 5, and these values must return when the breakpoints are removed.
  EXPECT_EQ(code()[0], 76);
  EXPECT_EQ(code()[5], 5);
  EXPECT_EQ(cache.nPoseArret(Key(1, 1), 2, 1, 0), 2);
  EXPECT_EQ(code()[5], 76);

  // New code keeps them.
  const std::string image = p.image("f");
  STBlocCode* const block = cache.pstChercheBloc(Key(1, 1));
  EXPECT_TRUE(
      cache.bRemplaceCode(*block, {reinterpret_cast<const uint8_t*>(image.data()), image.size()}, nullptr));
  EXPECT_EQ(code()[5], 76);
  cache.EnleveArrets(1);
  EXPECT_EQ(code()[0], 163);
  EXPECT_EQ(code()[5], 5);
}

TEST(CodeCache, TellsWhetherCodeRuns) {
  Programme p;
  p.procedure("f").cle(1, 1).code(Returns);
  CCacheCode cache(nullptr, nullptr);
  Load(cache, p.fichier());
  auto* const vm = new CVM({});
  vm->AddRef();
  uint16_t line = 0;
  // "line" is filled in by the call and has a meaning only when the block runs in the context of
  // this machine.
  const auto state = [&](uint64_t object) { return cache.eEtatBloc(Key(object, 1), *vm, line, nullptr); };
  EXPECT_EQ(state(2), kBlocInconnu);
  EXPECT_EQ(state(1), kBlocAuRepos);
  {
    const Frame frame(cache, Key(1, 1));
    EXPECT_EQ(state(1), kBlocAutre);
    // The same frame changes the answer once it is the context of the machine: before, the code
    // merely ran somewhere else.
    vm->m_stEtat.pclContexte = frame.frame;
    EXPECT_EQ(state(1), kBlocDansUnContexte);
    EXPECT_EQ(line, 1);
    const Frame second(cache, Key(1, 1));
    // With a second user outside the machine the answer is kBlocAutre again, even though the
    // machine still runs the code too.
    EXPECT_EQ(state(1), kBlocAutre);
    // The machine outlives both frames, so it must let go of the pointer before they are released.
    vm->m_stEtat.pclContexte = nullptr;
  }
  vm->Release();
}

TEST(CodeCache, ServesThreadsAtOnce) {
  Programme p;
  for (int i = 1; i <= 20; ++i) p.procedure("p" + std::to_string(i)).cle(i, 1).code(Returns);
  CCacheCode cache(nullptr, nullptr);
  Load(cache, p.fichier());
  // Switched before the first thread starts and back only after the last has ended, since the
  // threads work by these settings.
  gbMonoThread = 0;
  gbMultithread = 1;
  std::vector<std::thread> threads;
  for (int thread = 0; thread < 8; ++thread) {
    threads.emplace_back([&] {
      // No frame was made before, so in the first round the threads also meet while the modules
      // are being loaded. In all, 8 threads times 50 rounds times 20 procedures give 8000 frames.
      for (int round = 0; round < 50; ++round) {
        for (int i = 1; i <= 20; ++i) EXPECT_EQ(Frame(cache, Key(i, 1)).answer, kCodeTrouve);
      }
    });
  }
  for (std::thread& thread : threads) thread.join();
  gbMonoThread = 1;
  gbMultithread = 0;
  // Each frame must have given its module back: a lost or doubled count would show here as a
  // number other than 0.
  for (const STBlocCode* const block : cache.tabBlocs())
    EXPECT_EQ(block->pclModule.load()->nUtilisations(), 0);
}

}  // namespace
