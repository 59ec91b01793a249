#pragma once

#include <cstdint>

class CDescriptionType;
class CVM;
class CXError;
struct STFonctionComposant;

/// Chooses the syntax whose parameters fit the last values of the stack best: none is converted, or as few as
/// possible. False: none fits, error 1037. Where none is available it is the first one: the caller tells.
[[nodiscard]] bool bChoisitSyntaxe(const STFonctionComposant& stFonction, uint32_t nArguments, CVM& vm,
                                   CXError* pclErreur, uint32_t& nSyntaxe);

/// The class of native objects that a parameter of type 111 names in the high half of its code; null:
/// unknown. Set by who keeps the tables of types.
inline CDescriptionType* (*gpfnClasseParametre)(uint32_t nCode) = nullptr;
