/*
 * Parses a bracketed list of subscripts in a single pass: "[2,5]" stores 2 and 5, sets nNombre to
 * 2 and returns 5, the characters read.
 */
#include "interpreter/Indices.h"

#include "platform/formats.h"

int32_t nAnalyseIndices(const char* pszTexte, stIndicesTableau& stIndices) {
  stIndices = {};
  if (*pszTexte != '[') return -1;
  const char* p = pszTexte;
  do {
    const char* const pszIndice = ++p;
    while (*p >= '0' && *p <= '9') ++p;
    if (*p != ',' && *p != ']') return -1;
    stIndices.tabIndices[stIndices.nNombre++] = static_cast<int32_t>(platform::text_to_integer(pszIndice));
    if (stIndices.nNombre == stIndicesTableau::kMaximum) return -1;
  } while (*p == ',');
  return p + 1 - pszTexte;
}
