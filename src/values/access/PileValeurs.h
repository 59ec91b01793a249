#pragma once

#include <cstdint>

class CValeurDynamique;
class CVM;
class CXChaine;
class CXError;
struct STypeVM;

// Native data on the evaluation stack. Positions count from the top value, 0. Readers fill the machine's own
// error object.

/// False without a setter for the code, when the setter refuses, and with error 1058 when the stack is full;
/// only then the value has been pushed all the same.
[[nodiscard]] bool bEmpileValeurNative(CVM& vm, uint16_t wCode, const void* pDonnees,
                                       const STypeVM* pstType = nullptr, CXError* pclErreur = nullptr);
/// Does not look whether the stack is full: for the few values that a push may leave room for.
void EmpileChaineSz(CVM& vm, const char* pszTexte);

[[nodiscard]] bool bLitEntierPile(CVM& vm, uint32_t nPosition, int32_t& nEntier);
// These pop the value in any case.
[[nodiscard]] bool bDepileEntier(CVM& vm, int32_t& nEntier);
[[nodiscard]] bool bDepileChaine(CVM& vm, CXChaine& chaine, CXError* pclErreur);
[[nodiscard]] bool bDepileValeurDynamique(CVM& vm, CValeurDynamique& porteur);  // false on an empty stack
