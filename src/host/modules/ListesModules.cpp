// Which component modules there are: the launcher's list, those of the installation.

#include <cstring>

#include "foundation/system/CleRegistre.h"
#include "host/modules/GestionnaireModules.h"
#include "platform/registry.h"

namespace {

constexpr char kszMagie[] = "***ZQL list***";
constexpr uint16_t kVersionMinimale = 0x5800, kVersionMaximale = 0x5901;
constexpr char kszSansNom[] = "Valeur 'Name' manquante", kszSansDrapeaux[] = "Valeur 'Flags' manquante",
               kszSansNumero[] = "Valeur 'DllNum' manquante";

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

/// An open key, or a root by the number that modules have for it.
platform::Ref<platform::Key> Racine(void* hRacine) {
  constexpr uint32_t kUtilisateur = 0x80000001, kMachine = 0x80000002;
  const uint32_t nRacine = reinterpret_cast<uint32_t>(hRacine);
  if (!nRacine || nRacine == kUtilisateur) return platform::user_root();
  return nRacine == kMachine ? platform::machine_root() : platform::Ref(static_cast<platform::Key*>(hRacine));
}

bool bLitTexte(const platform::Ref<platform::Key>& cle, const char* pszNom, uint32_t nMaximum,
               std::string& texte) {
  uint32_t nType, nTaille = nMaximum + 1;  // with its NUL
  texte.assign(nTaille, 0);
  if (!platform::read_value(cle, pszNom, nType, texte.data(), nTaille)) return false;
  texte.resize(strnlen(texte.data(), nTaille));
  return texte.size() <= nMaximum;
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
    if (!bDeclareModule(pszFichier, nDrapeaux, wModule, wComposant, false, false, pclErreur)) return false;
    const bool bComposant = nDrapeaux & kModuleFramework && !(nDrapeaux & m_nMasque);
    for (const auto& [nDepuis, pnVersion] :
         {std::pair{0x5801, &CModuleDeclare::nVersion}, {0x5901, &CModuleDeclare::nVersionCompatible}}) {
      if (wVersion < nDepuis) break;
      const auto nVersion = Lit<int32_t>(p);
      if (bComposant) m_tabComposants[wComposant]->*pnVersion = nVersion;
    }
  }
  return true;
}

int32_t CGestionnaireModules::bLitListeRegistreSansErreur(void* hRacine, const char* pszCle) {
  return bLitListeRegistre(nullptr, hRacine, pszCle);
}

int32_t CGestionnaireModules::bLitListeRegistre(CXError* pclErreur, void* hRacine, const char* pszCle) {
  const platform::Ref<platform::Key> racine = Racine(hRacine);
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
    if (!bLitTexte(cle, "Name", 260, fichier)) return bRefuse(kszSansNom, nom);
    if (!bLitNombre(cle, "Flags", nDrapeaux)) return bRefuse(kszSansDrapeaux, nom);
    if (!bLitNombre(cle, "DllNum", nModule)) return bRefuse(kszSansNumero, nom);
    if (!bDeclareModule(fichier.c_str(), nDrapeaux, nModule, nModule, false, false, nullptr)) {
      return bRefuse("Erreur lors de l'ajout", nom);
    }
  }
  return true;
}

bool CGestionnaireModules::bChercheModuleRegistre(uint32_t nModule, const char* pszListe,
                                                  CXError* pclErreur) {
  CCleRegistre liste;
  if (!liste.bOuvre(m_produit.c_str(), m_versionProduit.c_str(), pszListe, false)) return true;
  while (liste.__bSousCleSuivante()) {
    uint32_t nNumero, nDrapeaux;
    if (!bLitNombre(liste.Courante(), "DllNum", nNumero)) return bEchec(pclErreur, 3015, kszSansNumero);
    if (nNumero != nModule) continue;
    std::string fichier;
    if (!bLitTexte(liste.Courante(), "Name", 259, fichier)) return bEchec(pclErreur, 3015, kszSansNom);
    if (!bLitNombre(liste.Courante(), "Flags", nDrapeaux)) return bEchec(pclErreur, 3015, kszSansDrapeaux);
    return bDeclareModule(fichier.c_str(), nDrapeaux, nModule, nModule, false, false, pclErreur);
  }
  return true;
}
