#pragma once

#include <atomic>

#include "values/automation/ObjetAutomation.h"

class CVM;

/// The module, once something has asked for it. The host forgets it with the others.
inline std::atomic<IComposantAutomation*> gpiComposantAutomation = nullptr;
/// Loads it when needed. False: it is missing, as the error says.
[[nodiscard]] bool __bChargeAutomation(CXError* pclErreur);

/// Whatever fails in the foreign object stays there.
void LibereAutomation(IObjetAutomation* piObjet);

/// The object of a value, or of the element that it refers to. Its reference goes from the cell to the
/// caller. Null: there is none.
IObjetAutomation* piGetAutomationValeur(SValeurVM& valeur);

// Calls on the evaluation stack. They take the cells of the call, whether it succeeds or not, and give the
// object back. False: the error is on the machine.

/// On top the object, below it the number of arguments and these; then two cells of the call. Without an
/// object all stay.
[[nodiscard]] bool bAppelleMethodeAutomation(CVM& vm, const char* pszNom);
/// The same, but below the arguments lies the result, which stays when it is wanted.
[[nodiscard]] bool bProprieteAutomation(CVM& vm, const char* pszNom, bool bResultat);
// When the object and the number have been taken off already.
[[nodiscard]] bool __bAppelleMethodeAutomation(CVM& vm, IObjetAutomation* piObjet, const char* pszNom,
                                               uint32_t nArguments);
[[nodiscard]] bool __bLitProprieteAutomation(CVM& vm, IObjetAutomation* piObjet, const char* pszNom,
                                             uint32_t nArguments);

// On top the name, below it the subscripts, the cell from which the object was taken and, for a write, the
// value. The result of a read takes the place of the object; after a failure there is none.
[[nodiscard]] bool bEcritProprieteAutomation(CVM& vm, IObjetAutomation* piObjet, const char* pszNom,
                                             uint32_t nIndices);
[[nodiscard]] bool bProprieteIndiceeAutomation(CVM& vm, IObjetAutomation* piObjet, const char* pszNom,
                                               uint32_t nIndices);

/// An argument that the called object may change: its cell, which counts from the top value, 0, gets an
/// element that passes on what is written into it.
[[nodiscard]] bool bCreeElementAutomation(CVM& vm, uint32_t nPosition);
/// Into an empty variant.
[[nodiscard]] bool bValeurVersVariant(CVM& vm, const SValeurVM& valeur, platform::Variant& stVariant);
