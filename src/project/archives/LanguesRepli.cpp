/*
 * Maps a language number to the languages tried in its place: those of its row if it has one, else
 * 2, then 4.
 */
#include "project/archives/LanguesRepli.h"

std::span<const uint8_t> LanguesRepli(uint32_t nLangue) {
  static constexpr uint8_t kAnglais[] = {2, 4};
  struct SLigne {
    uint8_t nLangue;
    uint8_t nNombre;
    uint8_t tabReplis[3];
  };
  static constexpr SLigne kLignes[] = {
      {0, 0, {}},          {1, 2, {2, 4}},      {2, 1, {4}},         {4, 1, {2}},         {6, 3, {1, 4, 2}},
      {14, 3, {15, 2, 4}}, {15, 3, {14, 2, 4}}, {34, 3, {35, 2, 4}}, {35, 3, {34, 2, 4}},
  };
  if (nLangue >= 54) return {};
  for (const SLigne& ligne : kLignes) {
    if (ligne.nLangue == nLangue) return {ligne.tabReplis, ligne.nNombre};
  }
  return kAnglais;
}
