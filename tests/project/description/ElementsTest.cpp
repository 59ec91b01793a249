/*
 * Checks how a loaded project finds, lists and names its elements, its references and its linked
 * projects. Streams made by the shared builders go through `Load`, and the tests then query the
 * result by name, path, identifier or option flags. The later tests move the project folder, merge
 * records into linked projects, write those projects and read them back, and let a linked project
 * read its description from its own archive on disk.
 */
#include "foundation/errors/Error.h"
#include "foundation/streams/paths/Fichiers.h"
#include "support/Description.h"
#include "support/Sandbox.h"

namespace {

bool Add(CTableReferences& references, const char* file, const char* name, int32_t position = -1) {
  CReferenceElement reference;
  reference.szFichier.Affecte(file);
  reference.szNom.Affecte(name);
  return references.bAjouteReference(std::move(reference), position);
}

TEST(Elements, AreFoundAndListed) {
  Project project;
  project.entries = List({Entry("Fenêtre", "T:\\App\\Fenêtre.kvw", 2, 70), Entry("Query", "", 5, 71),
                          Entry("Static", "", 0x10002, 72), Entry("Dynamic", "", 0x10002, 73, 1, 1),
                          Entry("Absent", "", 0x10002, 74, 0)});
  project.linked = List({Linked("Lib", List({Entry("Inner", "", 3, 75)}))});
  CDescriptionProjet p(0);
  ASSERT_TRUE(Load(p, project.stream()));

  // Names are compared without case or accents, so "FENETRE" finds "Fenêtre".
  CEntreeElementProjet* const window = p.pclCherche("FENETRE", 0);
  ASSERT_NE(window, nullptr);
  EXPECT_EQ(window->nDrapeauxEntree, 128u);
  EXPECT_STREQ(window->tabTextesEntree.Element(0).psz(), "a");
  EXPECT_EQ(window->llIdentifiant, 99u);
  EXPECT_EQ(window->llIdentifiant2, 98u);
  EXPECT_EQ(p.pclCherche("t:\\app\\fenêtre.kvw", 0), window);
  // With options 0 a search by name stays in the project itself, and `OE_LIES` extends it to
  // linked ones. The search by identifier below reaches "Inner" even with options 0.
  EXPECT_EQ(p.pclCherche("Inner", 0), nullptr);
  CEltDescriptionProjet* owner = nullptr;
  CEntreeElementProjet* const inner = p.pclCherche("inner", OE_LIES, &owner);
  ASSERT_NE(inner, nullptr);
  EXPECT_STREQ(owner->szNom.psz(), "Lib");
  EXPECT_EQ(p.pclChercheIdentifiant(75, 0), inner);
  EXPECT_EQ(p.pclChercheIdentifiant(76, 0), nullptr);
  uint32_t kind = 0;
  EXPECT_STREQ(p.pszGetNomEntree("INNER", &kind), "Inner");
  EXPECT_EQ(kind, 3u);

  p.tabLies()[0]->szCheminAnalyse.Affecte("own.kva");
  EXPECT_EQ(p.pclCherche("Inner", OE_LIES | OE_SAUF_ANALYSE_PROPRE), nullptr);

  // These changes give the filters something to tell apart: one entry with `nValeur1` set, one
  // marked as having no path and one that is inactive.
  window->nValeur1 = 1;
  inner->m_bSansChemin = 1;
  p.pclCherche("Static", 0)->m_bActif = 0;
  const auto list = [&](uint32_t options) {
    std::vector<CEntreeElementProjet*> entries;
    p.ListeEntrees(entries, options);
    std::string names;
    for (CEntreeElementProjet* const entry : entries) names += entry->pszGetNom() + std::string(" ");
    return names;
  };
  EXPECT_EQ(list(OR_SANS_CHEMIN), "Fenêtre Query Static Dynamic Absent Inner ");
  // "Query" falls to the query filter, "Static" is inactive, and "Inner" is marked as having no
  // path, which only `OR_SANS_CHEMIN` lets through.
  EXPECT_EQ(list(OR_ACTIFS | OR_SAUF_REQUETES), "Fenêtre Dynamic Absent ");
  EXPECT_EQ(list(OE_VALEUR1), "Fenêtre ");

  using Names = std::vector<const char*>;
  const auto names = [&](uint32_t kind, int32_t dynamic) {
    Names found;
    p.ListeNoms(found, kind, dynamic);
    std::string text;
    for (const char* const name : found) text += name + std::string(" ");
    return text;
  };
  EXPECT_EQ(names(2, -1), "");
  // "Absent" has the same kind but is left out, while "Static" is listed although it was made
  // inactive above. A `dynamic` of -1 takes both sorts, 0 and 1 just one of them.
  EXPECT_EQ(names(0x10002, -1), "Static Dynamic ");
  EXPECT_EQ(names(0x10002, 0), "Static ");
  EXPECT_EQ(names(0x10002, 1), "Dynamic ");
}

// Files must differ, ignoring case but not accents, or the reference is refused. A name already
// taken, ignoring case, gets a number instead: "page" meets "Page" and "PAGE1" and becomes
// "page2". A number at its end is counted up, so "A12" becomes "A13", unless it is 2147483647, the
// largest 32-bit signed value; then "_1" is appended. One empty name is accepted as it is, and the
// second becomes "1".
TEST(Elements, ReferencesHaveFilesAndNamesOfTheirOwn) {
  const struct {
    const char *file, *name, *stored;  // null: refused
  } cases[] = {
      {".\\a.kvw", "Page", "Page"},
      {".\\A.KVW", "Other", nullptr},
      {".\\á.kvw", "Other", "Other"},
      {".\\b.kvw", "PAGE", "PAGE1"},
      {".\\c.kvw", "page", "page2"},
      {".\\d.kvw", "a12", "a12"},
      {".\\e.kvw", "A12", "A13"},
      {".\\f.kvw", "", ""},
      {".\\g.kvw", "", "1"},
      {".\\h.kvw", "n2147483647", "n2147483647"},
      {".\\i.kvw", "n2147483647", "n2147483647_1"},
  };
  CTableReferences references;
  int count = 0;
  for (const auto& c : cases) {
    SCOPED_TRACE(c.file);
    ASSERT_EQ(Add(references, c.file, c.name), !!c.stored);
    if (!c.stored) continue;
    EXPECT_STREQ(references.Element(count).szNom.psz(), c.stored);
    // `count` moves on only here, after both checks of the same element, and a refused reference
    // skips it, so it stays the index of the next one added.
    EXPECT_NE(references.Element(count++).llIdentifiant, 0u);
  }
  ASSERT_TRUE(Add(references, "first", "first", 0));
  EXPECT_STREQ(references.Element(0).szNom.psz(), "first");

  Project project;
  project.references = List({Reference("..\\Common\\a.kvw", "a"), Reference("..\\COMMON\\A.kvw", "b")});
  CDescriptionProjet p(0);
  ASSERT_TRUE(Load(p, project.stream()));
  // From `T:\App` both relative paths lead to the same file, apart from case. One reference
  // remains, with the first spelling and its other fields intact, and adding the absolute path
  // again is refused.
  p.RendReferencesAbsolues();
  ASSERT_EQ(p.tabReferences.nNombre(), 1);
  const CReferenceElement& reference = p.tabReferences.Element(0);
  EXPECT_STREQ(reference.szFichier.psz(), "T:\\Common\\a.kvw");
  EXPECT_EQ(reference.nValeurRef3, 6u);
  EXPECT_STREQ(reference.szTexteRef2.psz(), "extra 2");
  EXPECT_FALSE(Add(p.tabReferences, "t:\\common\\a.kvw", ""));
}

// A record is a version, a kind and five texts. It is accepted with version 0xFFFF but not
// 0x10000, with kind 0 but not 1, and not when the fifth text is missing.
TEST(Elements, TellAboutThemselvesInTheirStream) {
  const auto read = [](uint32_t version, uint32_t kind, int texts) {
    Image stream;
    stream.u32(version).u32(kind);
    for (int i = 0; i < texts; ++i) stream.text(std::to_string(i));
    CXSerialBuffer buffer(stream.data(), stream.size());
    CEnregistrementElement record;
    return record.bLit(buffer) ? record.tabTextes[4].psz() : std::string("-");
  };
  EXPECT_EQ(read(0xFFFF, 0, 5), "4");
  EXPECT_EQ(read(0x10000, 0, 5), "-");
  EXPECT_EQ(read(1, 1, 5), "-");
  EXPECT_EQ(read(1, 0, 4), "-");
}

TEST(Elements, PathsFollowTheFolder) {
  Project project;
  project.entries = List({Entry("Main", "T:\\App\\src\\Main.kvw", 2), Entry("Far", "T:\\Far.kvw", 2)});
  CDescriptionProjet p(0);
  ASSERT_TRUE(Load(p, project.stream()));
  // Paths keep their place relative to the folder, even outside it: `T:\Far.kvw` was one level
  // above `T:\App`, so it becomes `T:\New\Far.kvw`.
  p.SetRepertoire("T:\\New\\App\\", true);
  EXPECT_STREQ(p.pclCherche("Main", 0)->pszGetTexte(), "T:\\New\\App\\src\\Main.kvw");
  EXPECT_NE(p.pclCherche("T:\\New\\Far.kvw", 0), nullptr);
  EXPECT_STREQ(p.pszGetCheminAnalyse(), "T:\\New\\Data\\Base.kva");

  EXPECT_EQ(p.ConstruitCheminAnalyse(), "");
  ASSERT_TRUE(bCreeRepertoire("T:\\New\\App\\KV.EU"));
  // The file in the subfolder is made first, so that the last check shows the one directly in the
  // project folder taking precedence.
  WriteFile("T:\\New\\App\\KV.EU\\Base.kvd", "");
  EXPECT_EQ(p.ConstruitCheminAnalyse(), "T:\\New\\App\\KV.EU\\Base.kvd");
  WriteFile("T:\\New\\App\\Base.kvd", "");
  EXPECT_EQ(p.ConstruitCheminAnalyse(), "T:\\New\\App\\Base.kvd");
}

// Records are matched to linked projects by name without case, so three records leave two
// projects: "LIB" updates "Lib" and takes over its spelling, "New" adds a project and "new"
// updates that one. A value that the record does not carry, such as `nValeurLie`, survives the
// update.
TEST(LinkedProjects, AreUpdatedByTheirRecords) {
  Project project;
  project.linked = List({Linked("Lib", List({}))});
  project.records = List({Image().text("LIB").text("..\\Lib\\Lib.kvp").u32(0).u32(1),
                          Image().text("New").text("new.kvp").u32(1).u32(0),
                          Image().text("new").text("newer.kvp").u32(1).u32(0)});
  CDescriptionProjet p(0);
  ASSERT_TRUE(Load(p, project.stream()));
  ASSERT_EQ(p.tabLies().size(), 2u);
  CEltDescriptionLiee& lib = *p.tabLies()[0];
  EXPECT_STREQ(lib.szNom.psz(), "LIB");
  EXPECT_STREQ(lib.szCheminLie.psz(), "..\\Lib\\Lib.kvp");
  EXPECT_EQ(lib.nOptionLie, 0u);
  EXPECT_TRUE(lib.bEstComposant());
  EXPECT_EQ(lib.nValeurLie, 8u);
  EXPECT_STREQ(lib.szRepertoire.psz(), "T:\\Lib");
  EXPECT_FALSE(p.tabLies()[1]->bEstComposant());
  EXPECT_STREQ(p.tabLies()[1]->szCheminLie.psz(), "newer.kvp");
}

TEST(LinkedProjects, AreWrittenAndReadBack) {
  Project project;
  project.linked = List({Linked("Lib", List({Entry("Inner", "T:\\Lib\\Inner.kvw", 2), Entry("Other", "", 3)}),
                                List({Linked("Deep", List({Entry("Deepest", "", 2)}))})),
                         Linked("Second", List({}))});
  const auto written = [&](const std::string& stream) {
    CDescriptionProjet p(0);
    EXPECT_TRUE(Load(p, stream));
    EXPECT_NE(p.pclChercheEntree("Deepest"), nullptr);
    CXSerialBuffer buffer;
    EXPECT_TRUE(p.bEcrit(buffer, true));
    return std::string(reinterpret_cast<const char*>(buffer.pContenu()), buffer.nTaille());
  };
  const std::string first = written(project.stream());
  // What `bEcrit` produced goes back into the stream as its `paths` part; a second load and write
  // must then give the same bytes.
  project.paths.assign(first);
  EXPECT_EQ(written(project.stream()), first);
}

TEST(LinkedProjects, ReadTheirOwnArchive) {
  Project library;
  library.entries = List({Entry("Inner", "C:\\elsewhere\\Inner.kvw", 2)});
  Image description;
  description.append(library.stream());
  ASSERT_TRUE(bCreeRepertoire("T:\\Lib"));
  WriteFile("T:\\Lib\\Lib.kvp", Archive::bytes({{{{0, Image().text("other")}, {1, description}}}}));

  Project project;
  project.records = List({Image().text("Lib").text("..\\Lib\\Lib.kvp").u32(1).u32(0),
                          Image().text("Lost").text("..\\Lost.kvp").u32(1).u32(0)});
  CDescriptionProjet p(0);
  ASSERT_TRUE(Load(p, project.stream()));
  CEltDescriptionLiee& lib = *p.tabLies()[0];
  CXError error;
  // Reading twice must replace the content and not add to it: a single entry is expected below.
  // The name also stays "Lib", whatever the description in the archive says.
  for (int i = 0; i < 2; ++i) ASSERT_TRUE(lib.bLitArchive(error)) << error.m_pszMessage;
  EXPECT_STREQ(lib.szNom.psz(), "Lib");
  std::vector<CEntreeElementProjet*> entries;
  p.ListeEntrees(entries, 0);
  ASSERT_EQ(entries.size(), 1u);
  EXPECT_STREQ(entries[0]->pszGetTexte(), "T:\\App\\Inner.kvw");

  EXPECT_FALSE(p.tabLies()[1]->bLitArchive(error));
  EXPECT_NE(std::string(error.m_pszMessage).find("T:\\Lost.kvp"), std::string::npos);
}

}  // namespace
