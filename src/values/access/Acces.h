#pragma once

#include "values/Valeur.h"

class CCallbackConteneur;
struct STReferenceObjet;
struct stIndicesTableau;

// Values that have parts or stand for others; SValeurVM has the rest. What is answered carries a reference
// for the caller; null or false after a failure, with the error in the error object, which may be null.

CElement* bAccedeElementConteneur(const SValeurVM& conteneur, stIndicesTableau* pstIndices, CVM* pclVM,
                                  CXError* pclErreur);
/// The element takes the container's place in the cell.
[[nodiscard]] bool bLitElementConteneur(SValeurVM& conteneur, stIndicesTableau* pstIndices, CVM* pclVM,
                                        CXError* pclErreur);
[[nodiscard]] bool bEcritElementConteneur(const SValeurVM& conteneur, stIndicesTableau* pstIndices,
                                          const SValeurVM& source, CVM* pclVM, CXError* pclErreur);

/// Hands the content of a container, structure or object to the operation for its kind.
[[nodiscard]] bool bAppliqueOperationConteneur(CCallbackConteneur& operation, const SValeurVM& valeur);

/// Designates the object that the value holds. The name is for the error of a value without one.
[[nodiscard]] bool bCreeInstance(const SValeurVM& valeur, STReferenceObjet& stReference, const char* pszNom,
                                 CVM* pclVM, CXError* pclErreur);

/// Converts to the type that a parameter or property declares.
[[nodiscard]] bool bConvertitVersDescripteur(SValeurVM& valeur, const STypeVM& stAttendu, CVM* pclVM,
                                             CXError* pclErreur);
/// To a string (19) or buffer (28) in place; null with the error in the machine's own error object.
SValeurVM* pValeurEnChaine(SValeurVM& valeur, CVM& vm);
SValeurVM* pValeurEnBuffer(SValeurVM& valeur, CVM& vm);

/// An object that code names without saying which, by its kind 0 to 7; null with the error in the machine's
/// own error object.
CElement* pclGetObjetImplicite(CVM& vm, uint32_t nGenre);
