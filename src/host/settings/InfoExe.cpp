#include "host/settings/InfoExe.h"

#include <cstring>

#include "platform/resources.h"

namespace {

constexpr size_t kNom = 0x212, kTailleNom = 0x105;
constexpr size_t kPosition = 0x317;

}  // namespace

uint64_t nLitInfoExe(const char* pszProgramme, std::string* pNom) {
  if (pNom) pNom->clear();
  const auto pFichier = platform::open_data(pszProgramme);
  if (!pFichier) return 0;
  const platform::Resource info = pFichier->find("INFOEXE", reinterpret_cast<const char*>(124));
  uint64_t nPosition;
  if (info.size < kPosition + sizeof nPosition) return 0;
  const char* const pOctets = static_cast<const char*>(info.data);
  if (pNom) pNom->assign(pOctets + kNom, strnlen(pOctets + kNom, kTailleNom));
  memcpy(&nPosition, pOctets + kPosition, sizeof nPosition);
  return nPosition;
}
