#pragma once

#include <cstdint>

struct SValeurVM;

/// The subscripts of one access. They stay where they came from: a text or cells of the evaluation stack.
struct stIndicesTableau {
  static constexpr int32_t kMaximum = 10;
  enum Etat : uint32_t {
    kEntiers,   // all integers
    kCellules,  // the cells must be converted
    kConvertis,
  };

  int32_t nNombre = 0;
  int32_t tabIndices[kMaximum] = {};  // as written, from 1
  SValeurVM* pclCellules = nullptr;   // null: from a text
  uint32_t nEtat = kEntiers;          // Etat
};
static_assert(sizeof(stIndicesTableau) == 13 * 4);

/// Reads a suffix like "[2,5]", of at most nine decimal subscripts. Its length, or -1: it is none.
int32_t nAnalyseIndices(const char* pszTexte, stIndicesTableau& stIndices);
