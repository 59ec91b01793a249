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

/// Whether a parameter takes a value, which may be an array of other elements when it is copied.
[[nodiscard]] bool bCompatibiliteValeur(const SValeurVM& valeur, const STypeVM& stDeclare, bool bCopie,
                                        CXError* pclErreur);
