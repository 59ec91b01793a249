/*
 * Reads the component's tables as another module would: InfoComposante gives addresses and counts,
 * and the helpers pick words and texts at fixed offsets from there. Rows are taken from the start,
 * the middle and the end of the tables, so that a wrong row size or a missing entry shifts what is
 * read. Addresses are held in 32-bit words, which ties these tests to a 32-bit build.
 */
#include "builtins/tables/Tables.h"

#include <cstring>

#include "host/modules/Protocole.h"

// What other modules read through "InfoComposante", with their own layouts.

namespace {

template <class T = uint32_t>
T Mot(uint32_t nAdresse, uint32_t nPosition = 0) {
  // Copied bytewise because rows may lie unaligned: those of the constants are 18 bytes long.
  T mot;
  memcpy(&mot, reinterpret_cast<const char*>(nAdresse) + nPosition, sizeof mot);
  return mot;
}
std::string Texte(uint32_t nAdresse) {
  return reinterpret_cast<const char*>(nAdresse);
}

struct Fonction {
  std::string francais, anglais;
  uint32_t nDrapeaux, nIndice, nSyntaxes;
  std::vector<uint32_t> signature;  // of the last syntax, behind its parameter word

  bool operator==(const Fonction&) const = default;
};
Fonction LitFonction(uint32_t nRang) {
  // The word at 12 holds the index in its low 24 bits and the number of syntaxes above them: index
  // 36 with 6 syntaxes is 0x06000024.
  const uint32_t nLigne = InfoComposante(33, 0) + nRang * 20, nIndice = Mot(nLigne, 12);
  // Steps to the last of the 16-byte syntaxes, 80 bytes on for six of them. The function must have
  // at least one.
  const uint32_t nSyntaxe = Mot(nLigne, 16) + ((nIndice >> 24) - 1) * 16;
  std::vector<uint32_t> signature{Mot(nSyntaxe, 12)};
  // The low seven bits count the parameters; two more entries are the code ahead of them and the
  // closing zero. For 0x82 that makes 4 entries.
  for (uint32_t i = 0; i < (signature[0] & 0x7F) + 2; ++i) signature.push_back(Mot(Mot(nSyntaxe, 8), i * 4));
  return {Texte(Mot(nLigne)), Texte(Mot(nLigne, 4)), Mot(nLigne, 8),
          nIndice & 0xFFFFFF, nIndice >> 24,         signature};
}

struct Constante {
  std::string francais, anglais;
  uint32_t nDrapeaux, nValeur, nType;
  bool operator==(const Constante&) const = default;
};
Constante LitConstante(uint32_t nRang) {
  // Four words and a 16-bit type make the 18 bytes of a row.
  const uint32_t nLigne = InfoComposante(23, 0) + nRang * 18;
  return {Texte(Mot(nLigne)), Texte(Mot(nLigne, 4)), Mot(nLigne, 8), Mot(nLigne, 12),
          Mot<uint16_t>(nLigne, 16)};
}

}  // namespace

TEST(Tables, Functions) {
  EXPECT_EQ(InfoComposante(34, 0), 259u);
  EXPECT_EQ(LitFonction(0),
            (Fonction{"ExécuteTraitement", "ExecuteProcess", 0x28000, 0, 3, {0x82, 0x1F, 0x404A, 0x12, 0}}));
  EXPECT_EQ(LitFonction(36),
            (Fonction{"Position", "Position", 0x10000, 36, 6, {4, 8, 0x8050, 0x3A, 0x208, 8, 0}}));
  EXPECT_EQ(
      LitFonction(238),
      (Fonction{
          "COMQueryInterface", "COMQueryInterface", 0x28C00, 238, 2, {0x102, 0x3006F, 0x3006F, 0x4006F, 0}}));
  // The last row, as 259 functions were counted from 0.
  EXPECT_EQ(LitFonction(258), (Fonction{"ListeInfo", "ListInfo", 0x8000, 258, 1, {2, 0x1F, 0x404A, 8, 0}}));

  // Second names share the syntaxes of the first.
  const uint32_t nFonctions = InfoComposante(33, 0);
  for (const auto& [nNom, nFonction] : {std::pair{157, 135}, {158, 141}, {159, 141}, {162, 137}}) {
    EXPECT_EQ(LitFonction(nNom).nIndice, nFonction);
    // The very same address, not an equal copy; the row of the second name differs from the first
    // in its texts.
    EXPECT_EQ(Mot(nFonctions + nNom * 20, 16), Mot(nFonctions + nFonction * 20, 16));
  }
  EXPECT_EQ(LitFonction(159).anglais, "ListComponent");
}

TEST(Tables, ConstantsVariablesAndProperties) {
  EXPECT_EQ(InfoComposante(24, 0), 566u);
  EXPECT_EQ(LitConstante(1), (Constante{"Vrai", "True", 0x10, 1, 0x100}));
  EXPECT_EQ(LitConstante(304), (Constante{"nationAmérician", "nationAmerican", 0x400010, 2, 0x800}));
  EXPECT_EQ(LitConstante(430), (Constante{"ElémentCourant", "CurrentElement", 0x10, 0, 0}));
  EXPECT_EQ(LitConstante(488),
            (Constante{"AvantElémentCourant", "BeforeCurrentElement", 0x10, 0x87654323, 0x800}));
  EXPECT_EQ(LitConstante(565), (Constante{"cieInconnu", "cisUnknown", 0x10, 6, 0x800}));
  // For a text the value word is the address of its characters, so it is followed rather than
  // compared.
  EXPECT_EQ(Texte(LitConstante(73).nValeur), "\r\n");
  EXPECT_EQ(LitConstante(73).nType, 0x1200u);
  EXPECT_EQ(Texte(LitConstante(183).nValeur), "\xA0");

  const uint32_t nVariables = InfoComposante(25, 0);
  EXPECT_EQ(nVariables, InfoComposante(23, 0) + 566 * 18);  // they follow the constants
  EXPECT_EQ(InfoComposante(26, 0), 1u);
  EXPECT_EQ(Texte(Mot(nVariables, 4)), "ErrorOccurred");
  EXPECT_EQ(Mot(nVariables, 12), 0x1000000u);

  const uint32_t nPropriete = InfoComposante(35, 0) + 32 * 20;
  EXPECT_EQ(InfoComposante(36, 0), 35u);
  EXPECT_EQ(Texte(Mot(nPropriete)), "EnMillisecondes");
  EXPECT_EQ(Mot(nPropriete, 12), 9u);
  // The word at 16 is the same as the rank of this row.
  EXPECT_EQ(Mot(nPropriete, 16), 32u);
  // This table has rows of 15 bytes; the byte looked at is the fourth in the row of the same rank,
  // 32.
  EXPECT_EQ(Mot<uint8_t>(InfoComposante(13, 0), 32 * 15 + 3), 0x0C);  // of a duration
}
