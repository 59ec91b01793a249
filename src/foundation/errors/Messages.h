#pragma once

#include <cstdint>
#include <string>

#include "foundation/errors/Insert.h"
#include "kovalin/messages.h"

class CXSz;

/// The language of the engine's own texts: French, or English for every other value.
constexpr int32_t kLangueFrancais = 12;
extern int32_t gnLangue;

/// The numbered texts of the engine: from an alternative file, from the hook, else from the built-in table.
/// Templates carry inserts like "%1!u!" for 32-bit words and "%1" for texts.
bool bChargeMessage(uint32_t nMessage, CXSz& szTexte);
bool bFormateMessage(uint32_t nMessage, CXSz& szTexte, Inserts inserts);
template <class... T>
bool bChargeMessageFormate(uint32_t nMessage, CXSz& szTexte, T... inserts) {
  return bFormateMessage(nMessage, szTexte, {inserts...});
}
/// At most nCapacite - 1 characters and a NUL; answers how many.
uint32_t nCopieMessage(uint32_t nMessage, char* pszTampon, uint32_t nCapacite);
uint32_t nCopieMessageFichier(uint32_t nMessage, char* pszTampon, uint32_t nCapacite);  // of that file alone

/// Fills the inserts of a template. One without a fitting value becomes an empty text or 0.
bool bFormateModele(const char* pszModele, std::string& texte, Inserts inserts);

/// The alternative message file; null or empty, as at library end: none.
void SetSourceMessages(const char* pszChemin);

/// Another module's message entry, asked instead of the built-in table for the time of one fetch of this
/// thread.
using EntreeMessages = decltype(&CommandeComposante);
void SetCrochetMessages(EntreeMessages pfnEntree);
