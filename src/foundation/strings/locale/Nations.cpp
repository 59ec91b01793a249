/*
 * Translates between nation numbers, nation constants, locale identifiers, character sets, code
 * pages and language identifiers, and activates a keyboard for a language. The first conversions
 * are linear searches in two constant tables, through one shared helper that answers null for an
 * unknown key; each caller turns that null into its own default. The way from a language to a
 * character set is a switch instead, because there the regional variant sometimes decides.
 */
#include "foundation/strings/locale/Nations.h"

#include "foundation/errors/Messages.h"
#include "foundation/strings/Sz.h"
#include "platform/display.h"

namespace {

constexpr uint32_t kLocaleInconnue = 1024;

// Numbers and constants are each unique here, so a search gives the same row whatever the order.
// The constants must stay below 256 to fit their byte; the user languages already reach 215.
constexpr SNation tabNations[] = {
    // clang-format off
    {1, 28186, 5, "FR", "fr-FR", 1036},
    {2, 28187, 3, "GB", "en-GB", 2057},
    {3, 28327, 1, "DE", "de-DE", 1031},
    {4, 28328, 2, "US", "en-US", 1033},
    {5, 28329, 4, "AU", "en-AU", 3081},
    {6, 28330, 9, "CA", "fr-CA", 3084},
    {7, 28331, 6, "DA", "da-DK", 1030},
    {8, 28332, 7, "ES", "es-ES", 1034},
    {9, 28333, 8, "FI", "fi-FI", 1035},
    {10, 28334, 10, "IS", "is-IS", 1039},
    {11, 28335, 11, "IT", "it-IT", 1040},
    {12, 28336, 12, "NL", "nl-NL", 1043},
    {13, 28337, 13, "NO", "no-NO", 1044},
    {14, 28338, 14, "PT", "pt-PT", 2070},
    {15, 28339, 15, "BR", "pt-BR", 1046},
    {16, 28340, 16, "RU", "ru-RU", 1049},
    {17, 28341, 17, "SV", "sv-SE", 1053},
    {18, 28342, 18, "CS", "cs-CZ", 1029},
    {31, 28959, 19, "AR", "ar-SA", 1025},
    {32, 28960, 20, "BS", "bs-BA", 1024},
    {33, 28961, 21, "BG", "bg-BG", 1026},
    {34, 28962, 22, "ZH", "zh-TW", 1028},
    {35, 28963, 23, "ZH", "zh-CN", 2052},
    {36, 28964, 24, "KO", "ko-KR", 1042},
    {37, 28965, 25, "HR", "hr-HR", 1050},
    {38, 28966, 26, "ET", "et-EE", 1061},
    {39, 28967, 27, "EL", "el-GR", 1032},
    {40, 28968, 28, "IW", "he-IL", 1037},
    {41, 28969, 29, "HU", "hu-HU", 1038},
    {42, 28970, 30, "IE", "en-IE", 6153},
    {43, 28971, 31, "JA", "ja-JP", 1041},
    {44, 28972, 32, "LV", "lv-LV", 1062},
    {45, 28973, 33, "LT", "lt-LT", 1063},
    {46, 28974, 34, "PL", "pl-PL", 1045},
    {47, 28975, 35, "RO", "ro-RO", 1048},
    {48, 28976, 36, "SR", "sr-CS", 1050},
    {49, 28977, 37, "SK", "sk-SK", 1051},
    {50, 28978, 38, "SL", "sl-SI", 1060},
    {51, 28979, 39, "TH", "th-TH", 1054},
    {52, 28980, 40, "TR", "tr-TR", 1055},
    {53, 28981, 41, "VI", "vi-VN", 1066},
    {54, 25790, 42, "AF", "af_ZA", 1078},
    {55, 25792, 43, "BN", "bn_IN", 1093},
    {56, 25793, 44, "BE", "be_BY", 1059},
    {57, 25795, 45, "CA", "ca_ES", 1027},
    {58, 25798, 46, "ID", "id_ID", 1057},
    {59, 25800, 47, "MK", "mk_MK", 1071},
    {60, 25802, 48, "PA", "pa_IN", 1094},
    {61, 25804, 49, "SD", "ar_SD", 1113},
    {19, 28343, 201, "1", "", 1024},
    {20, 28344, 202, "2", "", 1024},
    {21, 28345, 203, "3", "", 1024},
    {22, 28346, 204, "4", "", 1024},
    {23, 28347, 205, "5", "", 1024},
    {24, 28348, 206, "6", "", 1024},
    {25, 28349, 207, "7", "", 1024},
    {26, 28350, 208, "8", "", 1024},
    {27, 28351, 209, "9", "", 1024},
    {28, 28352, 210, "10", "", 1024},
    {29, 28353, 211, "11", "", 1024},
    {30, 28354, 212, "12", "", 1024},
    {62, 25808, 213, "13", "", 1024},
    {63, 25809, 214, "14", "", 1024},
    {64, 25825, 215, "15", "", 1024},
    // clang-format on
};

// The language column mixes bare primary languages, such as 17, with full identifiers, such as
// 2052, where the region tells simplified from traditional Chinese. 0 means that the set implies
// no language.
constexpr struct SCharset {
  uint32_t nCharset;
  uint32_t nCodePage;
  uint16_t nLangue;
} tabCharsets[] = {
    {0, 1252, 0},      {128, 932, 17},  {129, 949, 18},  {130, 1361, 18}, {134, 936, 2052},  {136, 950, 1028},
    {161, 1253, 8},    {162, 1254, 31}, {163, 1258, 42}, {177, 1255, 13}, {178, 1256, 1},    {186, 1257, 37},
    {204, 1251, 1049}, {222, 874, 30},  {238, 1250, 21}, {255, 1252, 0},  {65001, 65001, 0},
};

// The key is compared as a signed 64-bit number, so that -1 or 257 matches no row instead of being
// cut to the width of the column.
template <class Ligne, size_t N, class Cle>
const Ligne* pCherche(const Ligne (&table)[N], Cle Ligne::*pCle, int64_t nCherche) {
  const auto p = std::ranges::find(table, nCherche, pCle);
  return p == std::end(table) ? nullptr : p;
}

// The low ten bits are the primary language and the six above them the variant: 1036 is 0x40C,
// which gives 12.
uint32_t nLanguePrincipale(uint32_t nLangue) {
  return nLangue & 0x3FF;
}

}  // namespace

const SNation* pGetNation(int32_t nNation) {
  return pCherche(tabNations, &SNation::nNumero, nNation);
}

// The user languages carry 1024 in the table too, so this answer alone does not tell an unknown
// nation from one of them.
uint32_t nNationVersLCID(int32_t nNation) {
  const SNation* p = pGetNation(nNation);
  return p ? p->nLCID : kLocaleInconnue;
}

int32_t nNationVersConstante(int32_t nNation) {
  const SNation* p = pGetNation(nNation);
  return p ? p->nConstante : 0;
}

// The two numberings overlap and must not be mixed: constant 5 gives nation 1, while constant 1
// gives nation 3.
int32_t nConstanteVersNation(int32_t nConstante) {
  const SNation* p = pCherche(tabNations, &SNation::nConstante, nConstante);
  return p ? p->nNumero : -1;
}

void GetNomNation(int32_t nNation, CXSz& szNom) {
  const SNation* p = pGetNation(nNation);
  // A known nation whose message cannot be loaded also empties the name, so no former text remains
  // in it.
  if (!p || !bChargeMessage(p->nMessage, szNom)) szNom.Libere();
}

uint32_t nCharsetVersCodePage(uint32_t nCharset) {
  const SCharset* p = pCherche(tabCharsets, &SCharset::nCharset, nCharset);
  return p ? p->nCodePage : 0;
}

// Sets 0, 255 and 65001 answer 0 just as unknown ones do.
uint16_t nCharsetVersLangue(uint32_t nCharset) {
  const SCharset* p = pCherche(tabCharsets, &SCharset::nCharset, nCharset);
  return p ? p->nLangue : 0;
}

// Takes a full identifier or a bare primary language; without a variant, the languages that depend
// on one get their second choice.
uint32_t nLangueVersCharset(uint32_t nLangue) {
  const uint32_t nVariante = nLangue & 0xFC00;
  switch (nLanguePrincipale(nLangue)) {
    case 1:
      return 178;
    case 2:
    case 25:
    case 34:
    case 35:
      return 204;
    case 4:
      // 1028 is 0x404, variant 0x400, and gives 136; 2052 is 0x804 and gives 134, as does any
      // other variant.
      return nVariante == 0x400 ? 136 : 134;
    case 5:
    case 14:
    case 21:
    case 24:
    case 27:
    case 28:
    case 36:
    case 47:
      return 238;
    case 8:
      return 161;
    case 13:
      return 177;
    case 17:
      return 128;
    case 18:
      return 129;
    case 26:
      // Croatian and Serbian share primary language 26: 1050 is 0x41A and gives 238, whereas 3098
      // is 0xC1A, Serbian in Cyrillic, and gives 204.
      return nVariante == 0xC00 ? 204 : 238;
    case 30:
      return 222;
    case 31:
      return 162;
    case 37:
    case 38:
    case 39:
      return 186;
    case 42:
      return 163;
    case 43:
    case 55:
      return 65001;
    case 67:
      return nVariante == 0x800 ? 204 : 238;
    default:
      // 0 is also the set of code page 1252, which suits French or English.
      return 0;
  }
}

uint32_t hActiveClavier(uint32_t nLangue) {
  if (!nLangue) return 0;
  const std::vector<uint32_t> tabClaviers = platform::display().keyboards();
  // The low 16 bits of a keyboard handle hold its language identifier. An exact match is tried
  // first.
  auto p = std::ranges::find(tabClaviers, nLangue, [](uint32_t h) { return h & 0xFFFF; });
  if (p == tabClaviers.end())
    p = std::ranges::find(tabClaviers, nLanguePrincipale(nLangue), nLanguePrincipale);
  // With only a 1036 keyboard present, a request for 3084 still finds it, since both have primary
  // language 12.
  return p == tabClaviers.end() ? 0 : platform::display().activate_keyboard(*p);
}
