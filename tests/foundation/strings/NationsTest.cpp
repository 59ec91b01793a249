/*
 * Checks the lookups between nation numbers, constants, language identifiers, names, character
 * sets and keyboards, and then the table of exchange rates. The expectations are mostly literal
 * pairs, with loops over nations 1 to 64 where a property must hold for the whole range. The
 * keyboard test puts a fake display behind the platform layer and takes it out again at its end.
 * The rate table is kept after its first request, so the variant with a message hook runs in a
 * child process.
 */
#include "foundation/strings/locale/Nations.h"

#include <unistd.h>

#include "foundation/errors/Messages.h"
#include "foundation/strings/Sz.h"
#include "kovalin/currencies.h"
#include "platform/display.h"

TEST(Nations, NumbersAndConstants) {
  EXPECT_EQ(nNationVersLCID(1), 1036u);
  EXPECT_EQ(nNationVersLCID(48), 1050u);
  // Nation 19 exists, since constant 201 leads back to it below, yet it gives the same 1024 as 65,
  // which lies beyond the last nation.
  EXPECT_EQ(nNationVersLCID(19), 1024u);
  EXPECT_EQ(nNationVersLCID(65), 1024u);
  EXPECT_EQ(nNationVersConstante(1), 5);
  EXPECT_EQ(nNationVersConstante(64), 215);
  EXPECT_EQ(nNationVersConstante(65), 0);
  EXPECT_EQ(nConstanteVersNation(201), 19);
  EXPECT_EQ(nConstanteVersNation(216), -1);
  // Two nations sharing one constant would fail here, as the way back can give just one of them.
  for (int nation = 1; nation <= 64; ++nation) {
    EXPECT_EQ(nConstanteVersNation(nNationVersConstante(nation)), nation);
  }
  EXPECT_STREQ(pGetNation(13)->szCode, "NO");
  EXPECT_STREQ(pGetNation(13)->szCulture, "no-NO");
  EXPECT_EQ(pGetNation(65), nullptr);
}

TEST(Nations, Names) {
  CXSz name("former");
  GetNomNation(12, name);  // the number, not the constant, which would name another nation
  EXPECT_TRUE(name.bEgalSansCasse("néerlandais")) << name.psz();
  for (int nation = 1; nation <= 64; ++nation) {
    GetNomNation(nation, name);
    EXPECT_FALSE(name.bEstVide()) << nation;
  }
  // An unknown number sets the text to null instead of leaving the former name in it.
  GetNomNation(-1, name);
  EXPECT_EQ(name.pszNul(), nullptr);
}

TEST(Nations, CharacterSets) {
  struct {
    uint32_t charset, page, language;
  } const cases[] = {{0, 1252, 0},      {127, 0, 0},     {134, 936, 2052}, {136, 950, 1028},
                     {204, 1251, 1049}, {238, 1250, 21}, {65001, 65001, 0}};
  for (auto& c : cases) {
    EXPECT_EQ(nCharsetVersCodePage(c.charset), c.page);
    EXPECT_EQ(nCharsetVersLangue(c.charset), c.language);
  }
  // The main language in the low ten bits is not enough to choose: 1050 (0x41A) and 3098 (0xC1A)
  // share 0x1A but need 238 and 204.
  const std::pair<uint32_t, uint32_t> languages[] = {{1036, 0},   {2052, 134},  {1028, 136},
                                                     {1050, 238}, {3098, 204},  {1049, 204},
                                                     {1032, 161}, {0x443, 238}, {0x843, 204}};
  for (auto& [language, charset] : languages) EXPECT_EQ(nLangueVersCharset(language), charset) << language;
}

TEST(Nations, KeyboardOfALanguage) {
  struct Keyboards final : platform::Display {
    uint32_t active = 0x040C040C;
    std::vector<uint32_t> keyboards() override { return {0x040C040C, 0x08090809, 0x04090409}; }
    uint32_t activate_keyboard(uint32_t keyboard) override { return std::exchange(active, keyboard); }
  } display;
  // Must run before the install: without a display the answer is 0.
  EXPECT_EQ(hActiveClavier(1036), 0u);
  platform::install(&display);
  EXPECT_EQ(hActiveClavier(0x0409), 0x040C040Cu);
  // The result is the keyboard that was active before, here the one set by the previous call.
  EXPECT_EQ(hActiveClavier(0x0C09), 0x04090409u);  // another variant: the first of the same language
  EXPECT_EQ(display.active, 0x08090809u);
  EXPECT_EQ(hActiveClavier(0x0407), 0u);
  EXPECT_EQ(hActiveClavier(0), 0u);
  // The display is a local object, so its pointer must be withdrawn before the test returns.
  platform::install(nullptr);
}

TEST(Monnaies, Table) {
  // A process whose message file has no usable name for the free slots keeps the built-in one.
  const auto shortName = [] {
    gnLangue = 0;
    SetCrochetMessages([](uint32_t, uint32_t request) -> int32_t {
      *reinterpret_cast<SDemandeMessage*>(request)->pszTampon = 'x';
      return 1;
    });
    // The exit status carries the result out of the child: strcmp gives 0 when the built-in name
    // was kept.
    _exit(strcmp(OBJ_pclGetTauxDeChange()->pszSymboles[25], "libre10"));
  };
  EXPECT_EXIT(shortName(), testing::ExitedWithCode(0), "");

  const STauxDeChange* table = OBJ_pclGetTauxDeChange();
  EXPECT_EQ(table, OBJ_pclGetTauxDeChange());
  ASSERT_EQ(table->nNombre, 36);
  // Rates are whole millionths per euro: 6559570 for F means 6.55957. The free slots run from
  // index 16 to 25 with the number padded to two places, hence "libre 1" but "libre10".
  const std::tuple<int, const char*, int> cases[] = {
      {0, "EURO", 1000000}, {1, "F", 6559570},  {7, "DKK", 0},  {15, "FIM", 5945730}, {16, "libre 1", 0},
      {24, "libre 9", 0},   {25, "libre10", 0}, {35, "SKK", 0}, {9, "IEP", 787564},   {14, "GRD", 340750000}};
  for (auto& [index, symbol, rate] : cases) {
    EXPECT_STREQ(table->pszSymboles[index], symbol);
    EXPECT_EQ(table->pTaux[index], rate) << symbol;
  }
}
