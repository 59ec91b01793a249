#pragma once

#include <cstdint>

class CXError;
struct SDateHeure;
struct STypeVM;
struct SValeurVM;

// `date..Month += 3`: additions to dates and times in place. The unit is the number of a property of
// variables (Proprietes.def), -1 for none: the operand then decides, which may be a duration. Without operand
// the factor is the count. After a failure the value is unchanged.

enum ResultatIncrement : int32_t {
  RI_FAIT,
  RI_INAPPLICABLE,  // no such unit of the type, or the operand is no count
  RI_CONVERSION,
  RI_HEURE,  // out of its range
  RI_DATE,
};

ResultatIncrement nIncrementeHeure(const SValeurVM* pclOperande, int32_t nUnite, char* pszHeure,
                                   int32_t nLongueur, int64_t nFacteur);
ResultatIncrement nIncrementeDate(const SValeurVM* pclOperande, int32_t nUnite, char* pszDate,
                                  int32_t nFacteur);
ResultatIncrement nIncrementeDateHeure(const SValeurVM* pclOperande, int32_t nUnite, SDateHeure& stDateHeure,
                                       int32_t nFacteur);
ResultatIncrement nIncrementeDuree(const SValeurVM* pclOperande, int32_t nUnite, int64_t& nDuree,
                                   int32_t nFacteur);

/// Reports a failure: an inapplicable one as the given error, a refused conversion between the types. Answers
/// whether there was none.
[[nodiscard]] bool bSignaleErreurIncrement(ResultatIncrement nResultat, uint32_t nErreur,
                                           const STypeVM& stOperande, uint16_t wCible, CXError* pclErreur);
