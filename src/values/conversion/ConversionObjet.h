#pragma once

#include <cstdint>

class CVM;
class CXError;
struct STypeVM;
struct SValeurVM;

// The conversion engine with object operands and with reports.

/// As nConversionDepassementEx; an object is converted by its value. From 100 on the error is set and the
/// target owns nothing.
int32_t nConversionAvecObjet(void* pSource, const STypeVM& stSource, void* pCible, const STypeVM& stCible,
                             uint32_t nOptions, CVM* pclVM, CXError* pclErreur);

/// Whether somebody records what went wrong without being an error, such as values that were cut.
bool bAuditAnomalieActif(CVM* pclVM);

/// Reports the result of a conversion: a warning when somebody records them, else an error. Answers it,
/// or CR_TYPES_REFUSES in place of an error that callers don't know.
int32_t nSignaleResultatConversion(int32_t nResultat, const STypeVM& stSource, const STypeVM& stCible,
                                   const void* pSource, CVM* pclVM, CXError* pclErreur);

/// The source as a value of that type, into an empty cell; it may lose its string block to it. False: the
/// target is empty.
[[nodiscard]] bool bConvertitCopie(SValeurVM& source, SValeurVM& cible, uint16_t wCible, CVM* pclVM,
                                   CXError* pclErreur);
/// Converts the value in its cell; null after a failure, with the value as it was.
SValeurVM* pConvertitValeur(SValeurVM& valeur, uint16_t wCible, CVM* pclVM, CXError* pclErreur);
