#pragma once

#include <mutex>
#include <string>

#include "foundation/Partage.h"

class CContexteVM;
class CKVLChargee;
class CXError;

// The libraries that a program loads into its context. Each has a number that stays: its place in the list.
// 0 is the context's own library, which nobody unloads.

/// Held while the libraries of contexts are searched or change, and while code of elements is loaded. No code
/// of the program runs under it.
struct VerrouBibliotheques : VerrouPartage<std::recursive_mutex> {
  VerrouBibliotheques();
};

/// The path that a library's name means; the name itself when there is no such file in the context's folder.
std::string ConstruitCheminKVL(CContexteVM& contexte, const char* pszNom);
/// Not put into the context. Null: the error tells why.
CKVLChargee* pclChargeKVLContexte(CContexteVM& contexte, const char* pszNom, uint32_t nDrapeaux,
                                  void* pProprietaire, CXError* pclErreur);
/// Puts it into the context, which takes over the reference, and answers its number.
int32_t nPlaceKVL(CContexteVM& contexte, CKVLChargee& kvl);
/// The number of the library; -1: it could not be loaded or registered.
int32_t nChargeKVL(CContexteVM& contexte, const char* pszNom, void* pProprietaire, CXError* pclErreur);
/// Its collections and classes end first. False: the library stays, for its code or instances of its classes
/// are in use, or the code of its end has failed.
[[nodiscard]] bool bDechargeKVL(CContexteVM& contexte, int32_t nKVL, CXError* pclErreur);
