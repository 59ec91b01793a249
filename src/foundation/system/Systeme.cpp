/*
 * Reads version texts from files and makes 64-bit identifiers.
 */
#include "foundation/system/Systeme.h"

#include <atomic>
#include <cstring>

#include "foundation/strings/Sz.h"
#include "platform/clock.h"
#include "platform/resources.h"

bool bLitInfoVersion(const char* pszFichier, const char* pszCle, CXSz& szTexte) {
  const std::string langue = platform::version_languages(pszFichier);
  std::string texte;
  // The file's own language comes first, then US English with code page 1252, but only if the file
  // lists a language at all.
  if (langue.empty() || strlen(pszCle) > 50 ||
      (!platform::version_text(pszFichier, langue.c_str(), pszCle, texte) &&
       !platform::version_text(pszFichier, "040904E4", pszCle, texte))) {
    return false;
  }
  szTexte.Affecte(texte.c_str());
  return true;
}

uint64_t nGenereIdentifiantUnique() {
  static std::atomic<uint16_t> nCompteur = 0;
  const uint64_t nSecondes = platform::seconds() & 0x0FFFFFFF;
  // Seconds fill bits 32 to 59, the counter bits 16 to 31 and the ticks the rest; the counter
  // separates calls within one tick.
  return nSecondes << 32 | uint32_t{nCompteur++} << 16 | (platform::ticks() & 0xFFFF);
}
