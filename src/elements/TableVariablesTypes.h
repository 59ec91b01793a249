#pragma once

#include <cstdint>

class CElement;
class CVM;
class CXError;
struct STypeVM;
struct SValeurVM;

/// How a parameter by reference takes an element. Refused: the error is on the machine.
enum class AccordReference { Element, Copie, Refuse };
AccordReference nCompatibiliteReference(CElement& element, const STypeVM& stDeclare, CVM& vm);

/// Whether a parameter takes a value. An array of other elements makes the conversion necessary; without the
/// pointer it is refused.
[[nodiscard]] bool bCompatibiliteValeur(const SValeurVM& valeur, const STypeVM& stDeclare, bool* pbConversion,
                                        CXError* pclErreur);
