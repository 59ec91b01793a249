#include "foundation/errors/texts/Spy.h"

#include "platform/display.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/formats.h"
#include "platform/processes.h"
#include "platform/processor.h"
#include "platform/profiles.h"
#include "platform/shared.h"

namespace {

constexpr char kszReglages[] = "XASSERT.INI";
constexpr char kszSection[] = "Spy";

bool bAjouteLigne(const char* pszFichier, const std::string& ligne) {
  platform::Ref<platform::File> fichier;
  while (!(fichier = platform::open(pszFichier, platform::kWrite,
                                    platform::kShareRead | platform::kShareWrite, platform::kOpenAlways))) {
    const std::string texte = platform::printed("%s - XAssert: Impossible d'ouvrir %s, erreur %d", "ZUDA",
                                                pszFichier, platform::last_error());
    const platform::Answer reponse =
        platform::display().message_box({texte, "Problème détecté", platform::kAbortRetryIgnore});
    if (reponse == platform::kAnswerAbort) platform::end_process(3);
    if (reponse != platform::kAnswerRetry) return false;
  }
  uint64_t nPosition;
  return platform::seek(*fichier, 0, 2, nPosition) && platform::write(*fichier, ligne.data(), ligne.size());
}

}  // namespace

bool XAssert(const char* pszTexte, const char* pszPrefixe, const char* pszSuffixe) {
  if (platform::read_number(kszSection, "PID", 0, kszReglages) != platform::process_id() &&
      platform::read_number(kszSection, "IGNORE_PID", 0, kszReglages) != 1) {
    return false;
  }
  char szFichier[261];
  if (!platform::read_text(kszSection, "CurrentSpy", "", szFichier, sizeof szFichier, kszReglages))
    return false;
  return bAjouteLigne(szFichier, std::string(pszPrefixe) + pszTexte + pszSuffixe + "\r\n");
}

uint32_t nGetDrapeauxSpy(uint32_t nModeHote) {
  const std::string processus = "xassert_" + std::to_string(platform::process_id());
  platform::Ref<platform::Zone> zone;
  for (const std::string& nom : {processus, "Global\\" + processus, std::string("xassert_global"),
                                 std::string("Global\\xassert_global")}) {
    if ((zone = platform::open_zone({nom}))) break;
  }
  uint32_t tabMots[2] = {};
  if (!zone || platform::size(*zone) < sizeof tabMots) return 0;
  void* pVue = platform::view(*zone, true);
  if (!pVue) return 0;
  platform::guarded([&] { memcpy(tabMots, pVue, sizeof tabMots); });
  platform::unview(pVue);
  const uint32_t nDistants = nModeHote & 0x40 ? tabMots[1] >> 4 : 0;
  return (tabMots[1] | nDistants) & 7;
}
