/*
 * Saves small archives to the sandbox drive, opens them again and checks from which file an
 * element is read. Patches lie beside the main archive as numbered files and take its elements'
 * place. A companion is made by rebuilding an archive with a visitor that adds Spanish parts, and
 * is used on the next opening of that archive. Translator serves both that rebuilding and plain
 * walks, in which it can add nothing, and its recorded list shows the path taken through included
 * libraries and components.
 */
#include <filesystem>

#include "support/Archives.h"
#include "project/archives/VisiteKVL.h"
#include "support/Sandbox.h"

namespace {

constexpr SGuid kGuid{1, 2, 3, {4}};

// The content of each element is the path of the file it was saved in, so a read tells which
// archive answered. Only level 1 is marked as an archive that has patches.
void SavePatch(const char* path, uint32_t level, const SGuid& guid, std::initializer_list<const char*> names,
               bool project = false) {
  CKVL made;
  Must(made.bCree(), path);
  made.SetGuid(&guid);
  made.SetNiveauPatch(level);
  made.SetPatchs(level == 1);
  for (const char* name : names) Add(made, name, kFrench, path);
  if (project) Add(made, "Project", kFrench, path, 0, 1);
  Must(made.bEnregistre(path), path);
}

TEST(Patches, ReplaceElements) {
  // The patch of level 3 is written in capitals on purpose: matching it to the main archive has to
  // ignore case.
  constexpr char kMain[] = "T:\\App.kvl", k3[] = "T:\\APP.KVL.3", k5[] = "T:\\App.kvl.5";
  SavePatch(kMain, 1, kGuid, {"A", "B", "C", "D"}, true);
  CKVL alone, archive, other;
  // Opened while no patch exists yet, as the base for comparison: "B" still comes from the main
  // archive here and from a patch below.
  ASSERT_TRUE(alone.bOuvrePosition(kMain, 0));
  EXPECT_EQ(Read(alone, "B", kFrench), kMain);

  SavePatch(k3, 3, kGuid, {"B", "C"}, true);
  SavePatch(k5, 5, kGuid, {"C", "New"});
  SavePatch("T:\\App.kvl.0", 0, kGuid, {"A"});               // older than the archive
  SavePatch("T:\\App.kvl.6", 6, SGuid{9, 9, 9, {}}, {"A"});  // of another one
  // Its name shares only the beginning "App" with the main archive, so the file name must match
  // whole before the number even though guid and level would fit.
  SavePatch("T:\\Apple.kvl.7", 7, kGuid, {"A"});
  ASSERT_TRUE(archive.bOuvrePosition(kMain, 0));
  // "C" lies in patches 3 and 5 and the higher level wins. "B" is only in 3, "New" only in 5, and
  // "A" and "D" stay with the main archive because the files that hold another "A" are not its
  // patches.
  const struct {
    const char *name, *content;
  } cases[] = {{"A", kMain}, {"B", k3}, {"C", k5}, {"D", kMain}, {"New", k5}};
  for (const auto& c : cases) EXPECT_EQ(Read(archive, c.name, kFrench), c.content) << c.name;
  CXBlocMemoire block;
  ASSERT_TRUE(archive.bLitPartie(archive.pclChercheGenre(nullptr, nullptr, 1), 0, &block));
  EXPECT_EQ(Bytes(block), k3) << "the project of the highest patch that has one";

  // One that cannot be read fails the whole.
  WriteFile("T:\\App.kvl.9", "no archive");
  EXPECT_FALSE(other.bOuvrePosition(kMain, 0));
  EXPECT_THAT(other.pclGetErreur()->m_pszMessage, testing::HasSubstr("App.kvl.9"));
  EXPECT_TRUE(other.bOuvrePartage(kMain)) << "without its patches";
}

/// Translates elements into Spanish, and lists what it sees.
class Translator : public IVisiteurKVL {
 public:
  uint32_t nGetOptions() override { return options; }
  int32_t nArchive(IArchiveVisitee* archive, uint32_t, uint32_t) override {
    return Seen("archive ", archive);
  }
  int32_t nIncluse(IArchiveVisitee* archive, uint32_t, uint32_t) override {
    return Seen("included ", archive);
  }
  int32_t nComposant(IArchiveVisitee* archive, uint32_t, uint32_t) override {
    return Seen("component ", archive);
  }
  int32_t nAutreArchive(IArchiveVisitee* archive, uint32_t, uint32_t) override {
    return Seen("other ", archive);
  }
  // Reads the French part and writes it back in Spanish with a prefix, so that a later read shows
  // both the source and the language. An element without a French part gets "-" as its Spanish
  // text.
  int32_t nElement(IArchiveVisitee*, IElementVisite* element) override {
    seen.push_back(element->pszGetNom());
    CXBlocMemoire block;
    const std::string text = element->bLitPartie(kFrench, &block) ? "spanish " + Bytes(block) : "-";
    added = element->bAjoutePartie(kSpanish, text.data(), text.size());
    return answer;
  }
  // Records the name and gives back the chosen answer, by which the visitor steers the walk: 1
  // goes on, 0 skips what lies in the archive, 2 ends the walk and becomes its result.
  int32_t Seen(const char* what, IArchiveVisitee* archive) {
    seen.push_back(std::string(what) + archive->pszGetNom());
    return answer;
  }

  static constexpr uint32_t kSpanish = 5;
  uint32_t options = 0;
  int32_t answer = 1;
  // Holds the result for the last element visited, not for all of them.
  bool added = false;
  std::vector<std::string> seen;
};

/// An archive with an included library, in which "Inner" lies.
void SaveWithLibrary(const char* path, uint32_t flags, const char* text = "inner text") {
  // The inner archive must be saved first, since its whole file becomes the content of the element
  // "Library" in the outer one. "Plain" alone is not marked for visits: a rebuilding passes it by,
  // while an ordinary walk still lists it.
  CKVL inner, outer;
  Must(inner.bCree(flags), "inner");
  Add(inner, "Inner", kFrench, text);
  inner.bMarqueVisite("Inner", 2);
  inner.SetInclusion();
  Must(inner.bEnregistre("T:\\inner.tmp"), "inner");
  Must(outer.bCree(flags), "outer");
  outer.SetGuid(&kGuid);
  Add(outer, "Outer", kFrench, "outer text");
  Add(outer, "Plain", kFrench, text);
  Add(outer, "Library", 0, ReadFile("T:\\inner.tmp"), 0, kGenreKVL);
  outer.bMarqueVisite("Outer", 2);
  outer.bMarqueVisite("Library", kGenreKVL);
  Must(outer.bEnregistre(path), path);
}

TEST(Companion, BringsFurtherLanguages) {
  SaveWithLibrary("T:\\Main.kvl", 0x200001);
  CKVL archive, accompanied;
  ASSERT_TRUE(archive.bOuvrePosition("T:\\Main.kvl", 0));
  // The answers seen in this test are 1 without a companion file, 2 for a file that is no archive,
  // 3 for one of another build and 4 for one that fits.
  EXPECT_EQ(archive.nVerifieCompagnon(), 1);
  Translator translator;
  const std::unique_ptr<CKVL> companion = archive.pclReconstruit(translator, 0, 0);
  ASSERT_TRUE(companion);
  EXPECT_TRUE(translator.added);
  // A rebuilding announces archives through nAutreArchive, not nArchive or nIncluse, and "Plain"
  // is missing because it was not marked.
  EXPECT_THAT(translator.seen, testing::ElementsAre("other Main.kvl", "Outer", "other Library", "Inner"));
  ASSERT_TRUE(companion->bEnregistre("T:\\Main.kvkt"));
  EXPECT_EQ(archive.nVerifieCompagnon(), 4);

  // The companion is taken up on opening, so the archive has to be opened after the companion was
  // saved.
  ASSERT_TRUE(accompanied.bOuvrePosition("T:\\Main.kvl", 0));
  EXPECT_EQ(Read(accompanied, "Outer", Translator::kSpanish), "spanish outer text");
  EXPECT_EQ(Read(accompanied, "Outer", kFrench), "outer text");
  EXPECT_EQ(Read(accompanied, "Plain", Translator::kSpanish), "-no language");

  // The included library has its companion in that of the archive around it, which stays open behind it.
  auto* const stream = new CXFileStream;
  ASSERT_TRUE(stream->bOuvre("T:\\Main.kvl", platform::kRead, 3, platform::kOpenExisting, 0, nullptr));
  CKVL over_stream;
  ASSERT_TRUE(over_stream.bOuvreFlux(stream));
  // Both ways of opening the outer archive, by path and over a stream, must lead the included
  // library to its companion. Closing the library must leave the outer archive readable, which the
  // last read of each round checks.
  for (CKVL* const outer : {&accompanied, &over_stream}) {
    CKVL included;
    CXError error;
    STElementKVL* const library = outer->Index().pclChercheNomGenre("Library", kGenreKVL);
    ASSERT_TRUE(included.bOuvreElement(*library, 0, error)) << error.m_pszMessage;
    EXPECT_EQ(Read(included, "Inner", Translator::kSpanish), "spanish inner text");
    included.Ferme();
    EXPECT_EQ(Read(*outer, "Outer", kFrench), "outer text");
  }

  // The guid is the same as that of the main archive, so a matching guid alone does not make a
  // companion fit.
  SavePatch("T:\\Main.kvkt", 0, kGuid, {"A", "B", "C"});  // of another build
  EXPECT_EQ(archive.nVerifieCompagnon(), 3);
  // A companion of another build is passed over and the archive opens without its Spanish. One
  // that cannot be read, as below, makes the opening fail.
  ASSERT_TRUE(accompanied.bOuvrePosition("T:\\Main.kvl", 0));
  EXPECT_EQ(Read(accompanied, "Outer", Translator::kSpanish), "-no language");
  WriteFile("T:\\Main.kvkt", "no archive");
  EXPECT_EQ(archive.nVerifieCompagnon(), 2);
  EXPECT_FALSE(accompanied.bOuvrePosition("T:\\Main.kvl", 0));
}

TEST(Companion, FollowsALibraryWhoseFileWasReplaced) {
  // Writes the archive and then a companion made from it, in that order. The archive object is
  // local, so it is gone when the next build writes the same paths again.
  const auto build = [](const char* text) {
    SaveWithLibrary("T:\\Main.kvl", 0x200021, text);  // gives its file back
    CKVL archive;
    Translator translator;
    Must(archive.bOuvrePosition("T:\\Main.kvl", 0), "open");
    Must(archive.pclReconstruit(translator, 0, 0)->bEnregistre("T:\\Main.kvkt"), "companion");
  };
  build("first");
  CKVL archive, included;
  CXError error;
  ASSERT_TRUE(archive.bOuvrePosition("T:\\Main.kvl", 0));
  STElementKVL& library = *archive.Index().pclChercheNomGenre("Library", kGenreKVL);
  ASSERT_TRUE(included.bOuvreElement(library, 0, error)) << error.m_pszMessage;
  // The library gives its file back here, because build() replaces that file while this object
  // stays in use. Later reads must therefore find their place in the new file.
  included.LibereFichier(MF_REND);
  EXPECT_EQ(Read(included, "Inner", Translator::kSpanish), "spanish first");

  // The longer text goes into "Plain" as well as "Inner", so sizes in the outer archive change
  // too. This round reads French first and the next one Spanish first, so that either read has to
  // notice the new files by itself.
  build("second, at another place");
  EXPECT_EQ(Read(included, "Inner", kFrench), "second, at another place");
  EXPECT_EQ(Read(included, "Inner", Translator::kSpanish), "spanish second, at another place");
  build("third");
  EXPECT_EQ(Read(included, "Inner", Translator::kSpanish), "spanish third");
  EXPECT_EQ(Read(included, "Inner", kFrench), "third");
}

/// A list of component references of the newest form.
std::string Components(std::initializer_list<const char*> files) {
  CXSerialBuffer list;
  list.__FluxEcritU32(3).__FluxEcritU32(files.size());
  for (const char* file : files) {
    // The size of a block is known only after its fields are written: EcritTailleBloc fills it in
    // from this start, so it must come last.
    const uint32_t start = list.DebutBloc();
    list.EcritSz("component");
    list.EcritSz(file);
    list.EcritSz("1.0");
    list.__FluxEcritU32(0).__FluxEcritU32(0).Ecrit64(0);
    list.EcritSz("00000001000200030400000000000000");
    list.EcritTailleBloc(start);
  }
  // Built from pointer and length, because the list holds zero bytes at which a plain C string
  // would end.
  return {reinterpret_cast<const char*>(list.pContenu()), list.nTaille()};
}

TEST(Visit, WalksThroughAllThatBelongsToAnArchive) {
  SaveWithLibrary("T:\\Main.kvl", 1);
  for (const char* path : {"T:\\Left.kvl", "T:\\Right.kvl"}) {  // components that use each other
    CKVL made;
    // The list names Left.kvl, a file by a foreign folder and one that does not exist. The walk
    // from Left.kvl below still reports a single component and ends with 1, so references in a
    // circle do not make it endless.
    const std::string list = Components({"Left.kvl", "x:\\y\\Right.kvl", "..\\missing.kvl"});
    ASSERT_TRUE(made.bCree());
    made.SetReferencesComposants(list.data(), list.size());
    ASSERT_TRUE(made.bEnregistre(path));
  }
  CKVL archive, component;
  ASSERT_TRUE(archive.bOuvrePosition("T:\\Main.kvl", 0));
  ASSERT_TRUE(component.bOuvrePosition("T:\\Left.kvl", 0));
  const auto walk = [](CKVL& start, uint32_t options, int32_t answer = 1) {
    Translator visitor;
    visitor.options = options;
    visitor.answer = answer;
    // The argument is evaluated before the push, so the result of the walk stands behind
    // everything the visitor recorded during it.
    visitor.seen.push_back(std::to_string(start.nVisite(&visitor, 0, 0)));
    EXPECT_FALSE(visitor.added) << "nothing is rebuilt";
    return visitor.seen;
  };
  using testing::ElementsAre;
  EXPECT_THAT(walk(archive, OV_INCLUSES),
              ElementsAre("archive Main.kvl", "Outer", "Plain", "included Library", "Inner", "1"));
  EXPECT_THAT(walk(archive, OV_SANS_ELEMENTS), ElementsAre("archive Main.kvl", "1"));
  EXPECT_THAT(walk(archive, OV_COMPAGNONS), ElementsAre("1"));
  // The answer 2 to the archive ends the walk at once and is returned. The answer 0 in the next
  // case skips the elements and the library, yet the walk as a whole still gives 1.
  EXPECT_THAT(walk(archive, 0, 2), ElementsAre("archive Main.kvl", "2"));
  EXPECT_THAT(walk(archive, OV_INCLUSES, 0), ElementsAre("archive Main.kvl", "1"));
  EXPECT_THAT(walk(component, OV_COMPOSANTS), ElementsAre("archive Left.kvl", "component component", "1"));
}

}  // namespace
