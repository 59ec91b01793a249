#include "foundation/errors/texts/RepertoiresAide.h"

#include "foundation/streams/paths/Chemins.h"
#include "platform/registry.h"

namespace {

constexpr uint32_t kCherche = 13, kInitialise = 28, kTermine = 29;

/// What the help control is asked to look up.
struct SLienAide {
  uint32_t nTaille = sizeof(SLienAide);
  uint32_t nReserve = 0;
  const char* pszSujets;
  const char* pszAdresse = nullptr;
  const char* pszMessage = nullptr;
  const char* pszTitre = nullptr;
  const char* pszFenetre = nullptr;
  uint32_t bIndexSinon = 1;
};
static_assert(sizeof(SLienAide) == 32);

}  // namespace

CXRepertoiresAide::~CXRepertoiresAide() {
  if (!m_hAide) return;
  m_pfnAide(0, nullptr, kTermine, reinterpret_cast<const void*>(m_nTemoinAide));
  platform::unload(m_hAide);
}

bool CXRepertoiresAide::bLitDossier(const char* pszNom, char* pszRepertoire, uint32_t nCapacite) const {
  const std::string cle = std::string("SOFTWARE\\Brevant\\") + m_szProduit.psz() + "\\16.0\\Common\\Folders";
  const platform::Ref<platform::Key> dossiers = platform::open_key(platform::user_root(), cle.c_str(), false);
  uint32_t nType;
  return dossiers && platform::read_value(dossiers, pszNom, nType, pszRepertoire, nCapacite) &&
         nType == platform::kValueText;
}

bool CXRepertoiresAide::bGetRepertoireRecherche(char* pszRepertoire, uint32_t nCapacite) {
  return bLitDossier("Program", pszRepertoire, nCapacite);
}

bool CXRepertoiresAide::bChargeAide() {
  if (m_hAide) return true;
  char szDossier[sizeof m_szFichierAide] = "";
  bLitDossier("Help", szDossier, sizeof szDossier);
  std::string fichier = szDossier;
  AjouteSeparateurFinal(fichier);
  fichier += "PRESENTATION.CHM";
  if (fichier.size() >= sizeof m_szFichierAide) return false;
  strcpy(m_szFichierAide, fichier.c_str());

  const platform::Module hAide = platform::load("hhctrl.ocx");
  if (!hAide) return false;
  m_pfnAide = reinterpret_cast<EntreeAide>(platform::find(hAide, uint16_t{14}));
  if (!m_pfnAide) {
    platform::unload(hAide);
    return false;
  }
  m_hAide = hAide;
  m_pfnAide(0, nullptr, kInitialise, &m_nTemoinAide);
  return true;
}

bool CXRepertoiresAide::bAfficheAide(const char* pszSujet, uint32_t hFenetre) {
  if (!bChargeAide()) return false;
  const SLienAide stLien{.pszSujets = pszSujet};
  return m_pfnAide(hFenetre, m_szFichierAide, kCherche, &stLien) != 0;
}
