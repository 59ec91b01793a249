// Which component modules there are: the launcher's list, those of the installation.

#include <cstring>

#include "host/modules/GestionnaireModules.h"
#include "platform/registry.h"

namespace {

constexpr char kszMagie[] = "***ZQL list***";
constexpr uint16_t kVersionMinimale = 0x5800, kVersionMaximale = 0x5901;

template <class T>
T Lit(const uint8_t*& p) {
  T valeur;
  memcpy(&valeur, p, sizeof valeur);
  p += sizeof valeur;
  return valeur;
}

bool bEchec(CXError* pclErreur, uint32_t nErreur, const char* pszInfo) {
  if (pclErreur) {
    pclErreur->SetErreur(nErreur);
    pclErreur->AjouteInfoDevTexte(pszInfo);
  }
  return false;
}

bool bLitNombre(const platform::Ref<platform::Key>& cle, const char* pszNom, uint32_t& nValeur) {
  uint32_t nType, nTaille = 0;
  if (!platform::read_value(cle, pszNom, nType, nullptr, nTaille) || nTaille != sizeof nValeur) return false;
  return platform::read_value(cle, pszNom, nType, &nValeur, nTaille);
}

bool bLitTexte(const platform::Ref<platform::Key>& cle, const char* pszNom, std::string& texte) {
  char szTexte[261];
  uint32_t nType, nTaille = sizeof szTexte - 1;
  if (!platform::read_value(cle, pszNom, nType, szTexte, nTaille)) return false;
  texte.assign(szTexte, strnlen(szTexte, nTaille));
  return true;
}

}  // namespace

/// The data has no length of its own: its end mark closes it.
bool CGestionnaireModules::bLitListeFichier(const void* pListe, CXError* pclErreur) {
  if (!pListe) return false;
  const uint8_t* p = static_cast<const uint8_t*>(pListe);
  if (memcmp(p, kszMagie, sizeof kszMagie - 1) != 0) {
    return bEchec(pclErreur, 3007, "En-tête de la liste des DLLs invalide");
  }
  p += sizeof kszMagie - 1;
  const auto wVersion = Lit<uint16_t>(p);
  if (wVersion < kVersionMinimale || wVersion > kVersionMaximale) {
    return bEchec(pclErreur, 3008, "Version de la liste des DLLs invalide");
  }
  p += 2;
  while (!(*p & 0x80)) {
    const uint8_t nDrapeaux = *p++;
    const char* const pszFichier = reinterpret_cast<const char*>(p);
    p += strlen(pszFichier) + 1;
    const auto wModule = Lit<uint16_t>(p);
    const auto wComposant = Lit<uint16_t>(p);
    const int32_t nVersion = wVersion > 0x5800 ? Lit<int32_t>(p) : -1;
    const int32_t nCompatible = wVersion > 0x5900 ? Lit<int32_t>(p) : -1;
    if (!bDeclareModule(pszFichier, nDrapeaux, wModule, wComposant, false, false, pclErreur)) return false;
    if (nDrapeaux & kModuleFramework && wComposant < m_tabComposants.size() && m_tabComposants[wComposant]) {
      m_tabComposants[wComposant]->nVersion = nVersion;
      m_tabComposants[wComposant]->nVersionCompatible = nCompatible;
    }
  }
  return true;
}

int32_t CGestionnaireModules::bLitListeRegistreSansErreur(void* hRacine, const char* pszCle) {
  return bLitListeRegistre(nullptr, hRacine, pszCle);
}

int32_t CGestionnaireModules::bLitListeRegistre(CXError* pclErreur, void* hRacine, const char* pszCle) {
  const platform::Ref racine(static_cast<platform::Key*>(hRacine));
  const platform::Ref<platform::Key> liste = pszCle ? platform::open_key(racine, pszCle, false) : racine;
  if (!liste) return true;
  const auto bRefuse = [&](const char* pszInfo, const std::string& nom) {
    bEchec(pclErreur, 3015, pszInfo);
    if (pclErreur) {
      if (!nom.empty()) pclErreur->AjouteInfoDev("Clé de DLL : %1", nom.c_str());
      if (pszCle) pclErreur->AjouteInfoDev("Clé de base : %1", pszCle);
    }
    return false;
  };
  std::string nom;
  for (uint32_t i = 0; platform::key_at(liste, i, nom); ++i) {
    const platform::Ref<platform::Key> cle = platform::open_key(liste, nom.c_str(), false);
    if (!cle) return bRefuse("Erreur pendant l'énumération des clés", {});
    std::string fichier;
    uint32_t nDrapeaux, nModule;
    if (!bLitTexte(cle, "Name", fichier)) return bRefuse("Valeur 'Name' manquante", nom);
    if (!bLitNombre(cle, "Flags", nDrapeaux)) return bRefuse("Valeur 'Flags' manquante", nom);
    if (!bLitNombre(cle, "DllNum", nModule)) return bRefuse("Valeur 'DllNum' manquante", nom);
    if (!bDeclareModule(fichier.c_str(), nDrapeaux, nModule, nModule, false, false, nullptr)) {
      return bRefuse("Erreur lors de l'ajout", nom);
    }
  }
  return true;
}

bool CGestionnaireModules::bChercheModuleRegistre(uint32_t nModule, const char* pszListe, CXError* pclErreur) {
  const std::string chemin = "SOFTWARE\\Brevant\\" + m_produit + '\\' + m_versionProduit + "\\Common\\" + pszListe;
  const platform::Ref<platform::Key> liste = platform::open_key(nullptr, chemin.c_str(), false);
  std::string nom;
  for (uint32_t i = 0; liste && platform::key_at(liste, i, nom); ++i) {
    const platform::Ref<platform::Key> cle = platform::open_key(liste, nom.c_str(), false);
    uint32_t nNumero, nDrapeaux;
    if (!cle || !bLitNombre(cle, "DllNum", nNumero)) return false;
    if (nNumero != nModule) continue;
    std::string fichier;
    return bLitTexte(cle, "Name", fichier) && bLitNombre(cle, "Flags", nDrapeaux) &&
           bDeclareModule(fichier.c_str(), nDrapeaux, nModule, nModule, false, false, pclErreur);
  }
  return true;
}
