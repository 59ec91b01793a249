/*
 * Creates screen templates of the kinds 1 to 3, directly with `pclCree` or from a stream with
 * `pclLit`, and compares their sizes, colours and values. The kinds share one interface but differ
 * in their defaults, in which setters take effect and in the fields that each stream version
 * holds.
 */
#include "project/description/settings/GabaritEcran.h"

#include "project/description/LectureChamps.h"
#include "support/Description.h"

namespace {

platform::Ref<CGabaritEcran> Read(const Image& stream) {
  CXSerialBuffer buffer(stream.data(), stream.size());
  CLectureChamps fields(buffer);
  platform::Ref<CGabaritEcran> screen = CGabaritEcran::pclLit(fields);
  // Nothing may be left over: a reader that skips a field of some version would otherwise go
  // unnoticed.
  EXPECT_TRUE(fields.bIntacte() && !buffer.nReste());
  return screen;
}

std::string Size(CGabaritEcran& screen) {
  return std::to_string(screen.pGetTaille()->nLargeur) + 'x' + std::to_string(screen.pGetTaille()->nHauteur);
}

std::vector<uint32_t> Values(CGabaritEcran& s) {
  return {s.nGetValeur1(), s.nGetValeur2(), s.nGetValeur3(), s.nGetValeur4(),
          s.nGetValeur5(), s.nGetValeur6(), s.nGetValeur7(), s.nGetValeur8()};
}

TEST(ScreenTemplate, KindsDiffer) {
  const struct {
    uint32_t kind, height1, height2, colour1;
    const char* size;
    std::vector<uint32_t> values;
  } cases[] = {
      {1, 26, 0, 0xB05411, "240x320", {0, 1, 0, 26, 0xC4CEE4, 13, 0, 0}},
      {2, 25, 25, 0xE0E0E0, "320x533", {0xFFFFFFFF, 1, 1, 0, 0, 5, 0, 1}},
      {3, 14, 26, 0x141414, "320x533", {0xFFFFFFFF, 1, 1, 56, 0x141414, 5, 0, 1}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.kind);
    const auto screen = CGabaritEcran::pclCree(c.kind);
    EXPECT_EQ(screen->nGetGenre(), c.kind);
    EXPECT_EQ(screen->nGetHauteur1(), c.height1);
    EXPECT_EQ(screen->nGetHauteur2(), c.height2);
    EXPECT_EQ(screen->nGetCouleur1(), c.colour1);
    EXPECT_EQ(Size(*screen), c.size);
    EXPECT_EQ(Values(*screen), c.values);
    screen->SetTaille(960, 640);
    screen->SetDensite(480);
    // Kinds 2 and 3 scale the size by the density: 480 divides by 3, so 960 gives 320 and 640
    // gives 213, rounded down. The real size stays 960 wide.
    EXPECT_EQ(Size(*screen), c.kind == 1 ? "960x640" : "320x213");
    EXPECT_EQ(screen->pGetTailleReelle()->nLargeur, 960u);
    screen->SetValeur4(1000);
    screen->SetValeur6(1000);
    // Setters may do nothing: kind 2 keeps its fourth value at 0, and only kind 1 accepts a new
    // sixth one.
    EXPECT_EQ(screen->nGetValeur4(), c.kind == 2 ? 0u : 1000u);
    EXPECT_EQ(screen->nGetValeur6(), c.kind == 1 ? 1000u : 5u);
  }
  EXPECT_FALSE(CGabaritEcran::pclCree(0));
  EXPECT_FALSE(CGabaritEcran::pclCree(4));
}

TEST(ScreenTemplate, IsReadInEveryVersion) {
  // The density of 320 is read from version 3 on for kind 2 and from version 4 on for kind 3;
  // before that it is 240.
  for (const auto& [kind, version, density] :
       {std::tuple{2u, 2u, 240u}, {2u, 3u, 320u}, {3u, 3u, 240u}, {3u, 4u, 320u}, {1u, 0u, 0u}}) {
    const auto screen = Read(Screen(kind, version));
    EXPECT_EQ(screen->nGetDensite(), density) << kind << ' ' << version;
    EXPECT_STREQ(screen->pszGetNom(), "phone");
    EXPECT_STREQ(screen->pszGetImage(), "phone.gif");
    EXPECT_EQ(screen->nGetCouleur2(), 0x445566u);
    EXPECT_EQ(screen->pGetTailleReelle()->nHauteur, 640u);
  }
  // The third argument is a second version number: at 0 the height keeps the default 25 of kind 2,
  // 1 brings the stored 30, and 2 adds the value 77.
  for (const auto& [version, height, value] : {std::tuple{0u, 25u, 0u}, {1u, 30u, 0u}, {2u, 30u, 77u}}) {
    const auto screen = Read(Screen(2, 3, version));
    EXPECT_EQ(screen->nGetHauteur1(), height);
    EXPECT_EQ(screen->llGetValeurGabarit(), value);
  }
  EXPECT_EQ(Values(*Read(Screen(1, 1))), (std::vector<uint32_t>{1, 2, 3, 4, 5, 6, 7, 8}));
  // Only the fourth and fifth values differ from the defaults of kind 3.
  EXPECT_EQ(Values(*Read(Screen(3, 5))), (std::vector<uint32_t>{0xFFFFFFFF, 1, 1, 4, 5, 5, 0, 1}));
}

TEST(ScreenTemplate, TheDefaultImageFitsTheWidth) {
  const auto screen = CGabaritEcran::pclCree(1);
  for (const auto& [width, image] : {std::pair{239, "176x220_SP_Defaut.gif"},
                                     {240, "240X320_SP_Defaut.gif"},
                                     {640, "640x240_SP_Defaut.gif"},
                                     {800, "800x600_SP_Defaut.gif"}}) {
    // The width alone decides, with the height fixed at 100: 239 still gets the picture for 176,
    // and 240 the one for 240.
    screen->SetTaille(width, 100);
    EXPECT_STREQ(screen->pszGetImageDefaut(), image);
  }
  EXPECT_EQ(CGabaritEcran::pclCree(2)->pszGetImageDefaut(), nullptr);
}

}  // namespace
