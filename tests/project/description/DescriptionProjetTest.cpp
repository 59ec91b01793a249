/*
 * Builds project descriptions in memory, loads them into `CDescriptionProjet` and compares the
 * resulting fields, from format 5 up to format 317 with version 355. `CheckCommonFields` holds the
 * expectations that the current layout, its older versions and format 316 share. Further tests
 * cover what a refused load leaves behind, which defaults `Vide` restores, how the first window
 * and page are resolved, and how file paths follow a project folder that moves.
 */
#include "project/description/DescriptionProjet.h"

#include "foundation/errors/Error.h"
#include "foundation/streams/paths/Fichiers.h"
#include "support/Description.h"
#include "support/Damage.h"
#include "support/Sandbox.h"

namespace {

/// What the layouts of both formats have.
void CheckCommonFields(const CDescriptionProjet& p) {
  EXPECT_STREQ(p.szNom.psz(), "My.App");
  EXPECT_STREQ(p.szRepertoire.psz(), "T:\\App");
  EXPECT_STREQ(p.szCheminAnalyse.psz(), "..\\Data\\Base.kva");
  EXPECT_STREQ(p.szTexte2.psz(), "text2");
  EXPECT_STREQ(p.szTexte3.psz(), "text3");
  EXPECT_STREQ(p.szPremiereFenetre.psz(), "Main");
  EXPECT_STREQ(p.szTexteB.psz(), "B");
  EXPECT_STREQ(p.lstTextesNumerotes.pszCherche(5), "numbered");
  EXPECT_STREQ(p.szTexteE.psz(), "E");
  EXPECT_EQ(p.nValeurE, 24u);
  EXPECT_EQ(p.nOption1, 1u);
  EXPECT_EQ(p.stTXW.nModeTXW, 27u);
  EXPECT_STREQ(p.stTXW.szTexteTXW2.psz(), "TXW2");
  EXPECT_STREQ(p.stTXW.szCleTXW.psz(), "key");
  EXPECT_STREQ(p.stTXW.szServeurTXW.psz(), "server");
  EXPECT_EQ(p.stTXW.nPortTXW, 49u);
  EXPECT_STREQ(p.stTXW.szTexteTXW7.psz(), "TXW7");
  // An ASSERT in this void helper returns from the helper only, so the calling test still goes on.
  // It keeps `Element(0)` from being read when the count is wrong.
  ASSERT_EQ(p.tabTextesTries.nNombre(), 2);
  EXPECT_STREQ(p.tabTextesTries.Element(0).psz(), "a");
  EXPECT_STREQ(p.pszTexteCle(31), "keyed");
  EXPECT_STREQ(p.pszTexteCle(32), "");
  // The lookup of key 32 just above gave an empty string without adding an entry: the count is
  // still 1, for key 31.
  EXPECT_EQ(p.tabTextesCles.nNombre(), 1);
  EXPECT_EQ(p.nValeurC2, 342u);
  EXPECT_EQ(p.nValeurD2, 362u);
  ASSERT_EQ(p.lstTextesProjet.size(), 2u);
  EXPECT_STREQ(p.lstTextesProjet[1].szTexte.psz(), "T:\\two.txt");
  EXPECT_EQ(p.lstTextesProjet[1].nValeur, 372);
  EXPECT_EQ(p.tabValeurs, (std::vector<uint32_t>{391, 392}));
  EXPECT_EQ(p.nValeurW3, 423u);
  EXPECT_EQ(p.nValeurE2, 432u);
  EXPECT_STREQ(p.szAffichage1.psz(), "display1");
  EXPECT_STREQ(p.szAffichage3.psz(), "display3");
  EXPECT_EQ(p.nAffichage2, 52u);
  EXPECT_EQ(p.stPresentation.tabGroupes[1].d, 4u);
  EXPECT_EQ(p.stPresentation.nValeur2, 532u);
  EXPECT_EQ(p.stPresentation.nExtra, 535u);
  EXPECT_EQ(p.nValeurF2, 542u);
  EXPECT_EQ(p.nSecurite, 56u);
  EXPECT_STREQ(p.pszTexteCouple(57), "couple");
  EXPECT_STREQ(p.pszTexteCouple(58), "");
}

TEST(Description, ReadsTheCurrentLayout) {
  Project project;
  project.screen = Screen(2, 3);
  CDescriptionProjet p(0);
  uint32_t version = 0;
  ASSERT_TRUE(Load(p, project.stream(), &version));
  EXPECT_EQ(version, 355u);
  CheckCommonFields(p);
  EXPECT_EQ(p.bFormatAncien, 0u);
  EXPECT_EQ(p.nValeurElement, 7u);
  EXPECT_EQ(p.llIdentifiant, 11u);
  EXPECT_EQ(p.nOptionF, 552u);
  EXPECT_EQ(p.stPresentation.tabGroupes[1].f, 6u);
  EXPECT_EQ(p.bPlateformeDifferente, 58u);
  EXPECT_STREQ(p.szTexteH.psz(), "H");
  EXPECT_STREQ(p.szTexteI.psz(), "I");
  EXPECT_STREQ(p.szTexteK.psz(), "K");
  EXPECT_STREQ(p.stServeur2.szServeur2.psz(), "second");
  EXPECT_EQ(p.stServeur2.nValeurServeur2, 623u);
  EXPECT_STREQ(p.stServeur2.szBaseServeur2.psz(), "base");
  EXPECT_EQ(p.stServeur2.nValeurServeur2b, 65u);
  EXPECT_STREQ(p.stSectionSupplementaire.szTexte.psz(), "section");
  // The path is loaded in relative form and the getter resolves it against the project folder:
  // `..\Data\Base.kva` from `T:\App` gives `T:\Data\Base.kva`.
  EXPECT_STREQ(p.pszGetCheminAnalyse(), "T:\\Data\\Base.kva");

  // What component modules see.
  IDescriptionProjet& shared = p;
  EXPECT_EQ(shared.nGetVersion(), 5u);
  EXPECT_EQ(shared.nGetDrapeauSecondaire(), 68u);
  EXPECT_EQ(shared.nGetOptionTXW(), 66u);
  EXPECT_EQ(shared.nGetValeurFinale(), 75u);
  EXPECT_EQ(Bytes(*shared.pclGetDonnees()), "d0");
  EXPECT_EQ(Bytes(*shared.pclGetDonneesPlateforme(6)), "dp");
  EXPECT_NE(shared.pclGetDonneesPlateforme(6), shared.pclGetDonneesPlateforme(30));
  EXPECT_EQ(shared.pclGetDonneesPlateforme(0), shared.pclGetDonneesPlateforme(20));
  // The getter hands out a reference that the caller owns. The template therefore outlives the
  // project's hold on it, and the `Release` at the end of the test is the last one and returns 0.
  CGabaritEcran* const screen = shared.pclGetGabaritEcran();
  ASSERT_NE(screen, nullptr);
  EXPECT_EQ(screen->nGetDensite(), 320u);

  // A size of 0 keeps the template, an unknown kind leaves the project without one.
  project.screen.clear();
  ASSERT_TRUE(Load(p, project.stream()));
  EXPECT_EQ(p.pGabaritEcran.get(), screen);
  project.screen.u32(4);
  ASSERT_TRUE(Load(p, project.stream()));
  EXPECT_EQ(p.pGabaritEcran.get(), nullptr);
  EXPECT_EQ(screen->Release(), 0);
}

// Keeps the format at 317 and walks the versions 318 to 354. Each pass uses a new object, so a
// field that its version lacks shows the constructor's default and not a value left by an earlier
// load.
TEST(Description, ReadsEveryOlderVersion) {
  for (uint16_t version = 318; version < 355; ++version) {
    SCOPED_TRACE(version);
    CDescriptionProjet p(30);
    ASSERT_TRUE(Load(p, Project().stream(317, version)));
    CheckCommonFields(p);
    // This text does not simply start at some version: it is expected in 345, missing again from
    // 346 to 351, and back from 352 on.
    EXPECT_STREQ(p.stServeur2.szBaseServeur2.psz(), version == 345 || version >= 352 ? "base" : "");
    EXPECT_EQ(p.bPlateformeDifferente, version < 319 ? 0u : 58u);
    EXPECT_EQ(p.nOptionTXW, version < 327 ? 0u : 66u);
    EXPECT_EQ(p.nOptionF, version < 326 ? 0u : 552u);
    EXPECT_EQ(p.bDrapeauSecondaire, version < 337 ? 0u : 68u);
  }
}

// In the formats 5 to 316 the format number is itself the version that `Load` reports. Below the
// thresholds in the expectations a default or derived value shows: the port is 4900 up to format
// 291, the same value that `Vide` restores, and 49 from 292.
TEST(Description, ReadsEveryLegacyLayout) {
  for (uint16_t format = 5; format < 317; ++format) {
    SCOPED_TRACE(format);
    Project project;
    // The record of a reference grew at its end, so the image must be built in this order: one of
    // format 261 ends after "path", and one of format 259 has no name.
    if (format >= 259) {
      Image reference;
      reference.text("T:\\App\\1st page.kwh");
      if (format >= 260) reference.text("First");
      reference.text("").u32(1).u32(2);
      if (format >= 261) reference.text("path");
      if (format >= 262) reference.u64(262);
      if (format >= 263) reference.u32(263);
      if (format >= 264) reference.text("extra");
      project.references = List({reference});
    }
    CDescriptionProjet p(6);
    uint32_t version = 0;
    ASSERT_TRUE(Load(p, project.stream(format), &version));
    EXPECT_EQ(version, format);
    EXPECT_EQ(p.bFormatAncien, 1u);
    EXPECT_STREQ(p.szNom.psz(), format < 16 ? "MyApp" : "My.App");
    EXPECT_STREQ(p.szRepertoire.psz(), "T:\\App");
    EXPECT_STREQ(p.pszGetCheminAnalyse(), "T:\\Data\\Base.kva");
    EXPECT_EQ(p.lstTextesProjet[1].nValeur, format < 275 ? 1 : 372);
    const CEntreeElementProjet* const entry = p.pclChercheEntree("OLD");
    ASSERT_NE(entry, nullptr);
    EXPECT_EQ(entry->nValeur1, format < 6 ? 0u : 61u);
    EXPECT_EQ(entry->llValeur2, format < 11 ? 0u : 11u);
    EXPECT_EQ(entry->nValeurP1, format < 272 ? 1u : 2721u);
    EXPECT_NE(entry->llIdentifiant, 0u);
    EXPECT_EQ(p.stTXW.nPortTXW, format < 292 ? 4900u : 49u);
    if (format >= 259) {
      // Without a stored name, one is derived from the file: `1st page.kwh` loses its folder and
      // extension, the leading digit becomes an underscore and the space goes.
      EXPECT_STREQ(p.tabReferences.Element(0).szNom.psz(), format < 260 ? "_stpage" : "First");
    }
    if (format == 316) CheckCommonFields(p);
  }
}

// One object is loaded, put through all the refused inputs and compared with the full set of
// common fields only at the end, so a partial overwrite by any of them would show.
TEST(Description, RefusesOtherFormatsAndKeepsWhatItHas) {
  CDescriptionProjet p(0);
  ASSERT_TRUE(Load(p, Project().stream()));
  for (const uint16_t format : {0, 4, 0x200, 0xFFFF}) {
    CXError error;
    EXPECT_FALSE(Load(p, Project().stream(format, 355), nullptr, &error));
    EXPECT_STREQ(error.m_pszMessage,
                 "L'élément 'App' a été compilé dans un format que ce moteur d'exécution ne connaît pas.");
    EXPECT_EQ(error.m_nNiveau, NE_ERREUR);
  }
  EXPECT_FALSE(Load(p, ""));
  // These two bytes are 0x013D in little-endian order, which is 317: the format number is a known
  // one, but nothing follows it.
  EXPECT_FALSE(Load(p, "\x3D\x01"));
  CheckCommonFields(p);
}

/// A stream that was scrambled but not compressed, which takes most of the time.
std::string Stored(std::string_view plain) {
  // The two bytes of the format number stay outside the scrambled frame. `std::min` keeps `substr`
  // from throwing when the damaged input has fewer than two bytes.
  const std::string_view fields = plain.substr(std::min<size_t>(plain.size(), 2));
  Image frame;
  frame.number('\0').u32(fields.size()).append(fields);
  CXSerialBuffer buffer(frame.data(), frame.size());
  buffer.SetCle(kszCleDescription);
  buffer.Encode();
  return std::string(plain.substr(0, 2))
      .append(reinterpret_cast<const char*>(buffer.pContenu()), frame.size());
}

TEST(Description, SurvivesDamage) {
  Project project;
  project.entries = List({Entry("Main", "T:\\App\\Main.kvw", 2)});
  project.linked = List({Linked("Lib", List({Entry("Inner", "", 2)}), List({Linked("Deep", List({}))}))});
  project.records = List({Image().text("Lib").text("..\\Lib\\Lib.kvp").u32(1).u32(0)});
  project.references = List({Reference("T:\\App\\Main.kvw", "Main")});
  project.regional = List({Regional(1, 5)});
  project.screen = Screen(1, 1);
  CDescriptionProjet p(0);
  ASSERT_TRUE(Load(p, Stored(project.plain(317, 355))));
  // The snapshot holds the addresses of the entries and of the template, so it also notices
  // objects replaced by equal ones. Damaged bytes that still load change `p`, which is why a new
  // snapshot precedes each attempt.
  const auto state = [&] {
    std::vector<CEntreeElementProjet*> entries;
    p.ListeEntrees(entries, OE_TOUTES);
    return std::tuple(entries, std::string(p.szNom.psz()), p.nValeurFinale, p.pGabaritEcran.get());
  };
  support::damage(project.plain(317, 355), 4, [&](std::string_view bytes) {
    CXError error;
    const auto before = state();
    if (!Load(p, Stored(bytes), nullptr, &error)) {
      EXPECT_TRUE(error.bErreur());
      EXPECT_EQ(state(), before);
    }
    return bytes.size() > 4;
  });

  // Linked projects in each other without end.
  for (const auto& [levels, accepted] : {std::pair{32, true}, {33, false}}) {
    Project deep;
    // Each pass wraps the list built so far in one more project, so the nesting depth equals
    // `levels`: 32 still loads and 33 is refused.
    for (int i = 0; i < levels; ++i) deep.linked = List({Linked("x", List({}), deep.linked)});
    EXPECT_EQ(Load(p, deep.stream()), accepted);
  }
}

TEST(Description, StartsAndEndsWithDefaults) {
  const struct {
    int32_t mode;
    uint32_t platform, value;
  } cases[] = {{0, 0, 100000}, {6, 1, 1000}, {30, 2, 100000}, {20, 3, 100000}};
  for (const auto& c : cases) {
    CDescriptionProjet p(c.mode);
    EXPECT_EQ(p.nPlateforme, c.platform);
    EXPECT_EQ(p.nValeurW2, c.value);
    ASSERT_TRUE(Load(p, Project().stream()));
    // The load before this call fills the fields, so the checks below see what `Vide` resets.
    // Platform and `nValeurW2` return to values chosen by the mode: 1000 for mode 6, 100000 for
    // the others here.
    p.Vide();
    EXPECT_EQ(p.nPlateforme, c.platform);
    EXPECT_EQ(p.nValeurW2, c.value);
    EXPECT_EQ(p.stTXW.nPortTXW, 4900u);
    EXPECT_TRUE(p.stTXW.szCleTXW.bEstVide());
    EXPECT_EQ(p.stServeur2.nNumeroServeur2, 389u);
    EXPECT_EQ(p.stPresentation.nValeur2, 100u);
    EXPECT_EQ(p.nAffichage2, 0xFFFFFFFF);
    EXPECT_TRUE(p.szNom.bEstVide());
    EXPECT_STREQ(p.pszGetCheminAnalyse(), "");
    EXPECT_EQ(p.pszTexteCle(31), nullptr);
    EXPECT_EQ(p.pclGetDonnees()->nTaille(), 0u);
    EXPECT_STREQ(p.szTexteA.psz(), "A");  // stays
    EXPECT_EQ(p.lstTextesProjet.size(), 2u);
  }
}

TEST(Description, TheFirstWindowMustBeAnElement) {
  Project project;
  CDescriptionProjet p(0);
  ASSERT_TRUE(Load(p, project.stream()));
  // The load stored "Main", but no element has that name. The call then returns null and also
  // empties the field, so another load is needed to bring the name back.
  EXPECT_EQ(p.pszPremiereFenetre(), nullptr);
  EXPECT_TRUE(p.szPremiereFenetre.bEstVide());
  EXPECT_STREQ(p.pszPremierePage(), "");

  project.entries = List({Entry("PAGE", "", 0x10002)});
  project.linked = List({Linked("Lib", List({Entry("main", "", 2)}))});
  ASSERT_TRUE(Load(p, project.stream()));
  // The match ignores case and reaches into linked projects, so `main` in "Lib" is enough. The
  // result keeps the spelling of the setting, not that of the element.
  EXPECT_STREQ(p.pszPremiereFenetre(), "Main");
  EXPECT_STREQ(p.pszPremierePage(), "Page");

  CDescriptionProjet with_code(0);
  ASSERT_TRUE(Load(with_code, Project().stream()));
  with_code.szPremierCode.Affecte("Start");
  EXPECT_STREQ(with_code.pszPremiereFenetre(), "Main");
}

TEST(Description, FilesFollowAMovedProject) {
  CDescriptionProjet p(0);
  for (const char* folder : {"T:\\New", "T:\\New\\App"}) ASSERT_TRUE(bCreeRepertoire(folder));
  WriteFile("T:\\New\\App\\inside.txt", "");
  WriteFile("T:\\New\\beside.txt", "");
  WriteFile("T:\\stays.txt", "");
  for (const char* file : {"T:\\App\\inside.txt", "T:\\beside.txt", "T:\\stays.txt", "T:\\App\\lost.txt"}) {
    p.lstTextesProjet.push_back({CXSz(file), 1});
  }
  p.SetRepertoire("T:\\App", false);
  p.SetRepertoire("T:\\New\\App  ", false);
  p.RebaseTextesProjet();
  std::string files;
  for (const CXSzValeur& file : p.lstTextesProjet) files += file.szTexte.psz() + std::string(" ");
  // Each file is looked for at the same place relative to the new folder: `T:\beside.txt` was
  // `..\beside.txt`, now `T:\New\beside.txt`. `stays.txt` is not there but still exists at its old
  // path, which is kept; `lost.txt` is in neither place and is dropped.
  EXPECT_EQ(files, "T:\\New\\App\\inside.txt T:\\New\\beside.txt T:\\stays.txt ");
}

}  // namespace
