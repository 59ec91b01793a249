#include "project/archives/KVL.h"

#include "foundation/streams/MemStream.h"
#include "foundation/streams/Rapport.h"
#include "platform/errors.h"
#include "platform/resources.h"
#include "project/Cles.h"
#include "project/archives/DonneesKVL.h"

namespace {

constexpr uint32_t kEncodageEntete = DE_COMPRESSE | DE_BROUILLE;

constexpr int kPositions[] = {
#define OPERATION(nPosition, Resultat, Nom, Arguments) nPosition,
#include "project/archives/OperationsKVL.def"
};
constexpr bool bPositionsJustes() {
  for (int i = 0; i < 150; ++i) {
    if (kPositions[i] != i + 6) return false;
  }
  return true;
}
static_assert(std::size(kPositions) == 150 && bPositionsJustes());

}  // namespace

CKVL::CKVL() {
  Publie(std::make_unique<SContenuKVL>());
}

CKVL::~CKVL() = default;

/// Reports a failure that no file has reported.
bool CKVL::bEchec(uint32_t nMessage, CXError& erreur, uint32_t nErreurSysteme, const char* pszFichier) const {
  erreur.Vide();
  CommenceRapport(erreur, nErreurSysteme);
  FinitRapport(erreur, nMessage, pszFichier ? pszFichier : pszGetNomFichier());
  return false;
}

/// Passes on the report of the file. Streams over memory make none.
bool CKVL::bEchecFichier(CXError& erreur) {
  CXError* const pclFichier = m_fichier.pclGetErreurBis();
  if (!pclFichier || !pclFichier->bErreur()) return bEchec(28003, erreur);
  erreur.Copie(*pclFichier);
  return false;
}

void CKVL::Ferme() {
  const VerrouPartage verrou(m_verrou);
  m_pOuverture = nullptr;
  FermeFichier();
}

void CKVL::Decharge() {
  const VerrouPartage verrou(m_verrou);
  Ferme();
  Protege([&] {
    Publie(std::make_unique<SContenuKVL>());
    m_tabContenus.erase(m_tabContenus.begin(), m_tabContenus.end() - 1);
  });
}

/// Threads that search go on in the former content, which stays for them and for those who hold an element.
void CKVL::Publie(std::unique_ptr<SContenuKVL> pContenu) {
  m_pOuverture = std::make_shared<char>();
  m_tabContenus.push_back(std::move(pContenu));
  m_pContenu = m_tabContenus.back().get();
}

bool CKVL::bOuvre(const char* pszChemin, uint64_t nDebut, uint32_t nOptions, CXError& erreur) {
  const VerrouPartage verrou(m_verrou);
  FermeFichier();
  m_nomFichier = pszChemin;
  m_nDebut = nDebut;
  m_nOptions = nOptions;
  return bOuvreFichier(erreur) && bCharge(false, erreur);
}

/// Keeps writers away where that is possible.
bool CKVL::bOuvreFichier(CXError& erreur) {
  const auto ouvre = [&](uint32_t nPartage) {
    return m_fichier.CXStreamDelegue::bOuvre(pszGetNomFichier(), platform::kRead, nPartage,
                                             platform::kOpenExisting, 0, nullptr);
  };
  const bool bOuvert = (!(m_nOptions & OK_PARTAGE) && ouvre(platform::kShareRead)) ||
                       ouvre(platform::kShareRead | platform::kShareWrite);
  if (!bOuvert) return bEchecFichier(erreur);
  m_nomFichier = m_fichier.pszGetNom();
  return true;
}

bool CKVL::bOuvreRessource(void* hModule, const char* pszType, uint16_t nNumero, CXError& erreur) {
  const platform::Resource ressource =
      platform::find(hModule, pszType, reinterpret_cast<const char*>(uintptr_t{nNumero}));
  if (ressource) return bOuvreMemoire(const_cast<void*>(ressource.data), ressource.size, 0, erreur);
  erreur.SetErreur(1029, pszType);
  return false;
}

bool CKVL::bOuvreInclus(CXMemStream& flux, uint64_t nDebut, CXError& erreur) {
  return bOuvreMemoire(flux.pGetDonnees(), flux.nGetTaille(), nDebut, erreur);
}

bool CKVL::bOuvreMemoire(void* pOctets, uint32_t nOctets, uint64_t nDebut, CXError& erreur) {
  auto* const pclMemoire = new CXMemStream;
  pclMemoire->bAttache(pOctets, nOctets);
  if (!bOuvreFlux(*pclMemoire, nDebut, erreur)) return false;
  m_pclMemoire = pclMemoire;
  return true;
}

bool CKVL::bOuvreFlux(IXStream& flux, uint64_t nDebut, CXError& erreur) {
  const VerrouPartage verrou(m_verrou);
  FermeFichier();
  m_fichier.Attache(flux);
  m_nomFichier.clear();
  m_nDebut = nDebut;
  m_nOptions = OK_SEULE;
  if (!flux.bEstOuvert() &&
      !flux.bOuvre("", platform::kRead, platform::kShareRead, platform::kOpenExisting, 0, nullptr)) {
    bEchecFichier(erreur);
    FermeFichier();
    return false;
  }
  return bCharge(false, erreur);
}

void CKVL::SetIncluant(const STElementKVL& element) {
  m_pclIncluant = &element;
  m_bIncluse = true;
}

bool CKVL::bOuvreElement(STElementKVL& element, uint32_t nOptions, CXError& erreur) {
  erreur.Vide();
  const SPlaceKVL place = Place(element, PARTIES, 0);
  if (!place.pPartie) return bEchecRessource(element, "Echec ouverture", erreur);
  CKVL& incluante = *place.pclElement->pclKVL;
  const uint64_t nDebut = nPositionFichier(*place.pclElement, place.Bloc());
  if (incluante.m_pclMemoire) return bOuvreInclus(*incluante.m_pclMemoire, nDebut, erreur);
  if (incluante.m_nomFichier.empty()) return bOuvreFlux(incluante.m_fichier.Stream(), nDebut, erreur);
  SetIncluant(element);
  return bOuvre(incluante.pszGetNomFichier(), nDebut, nOptions, erreur);
}

/// Reads the open file. An index that is known already stays.
bool CKVL::bCharge(bool bReouverture, CXError& erreur) {
  try {
    m_nTailleFichier = std::max<int64_t>(m_fichier.nGetTaille(), 0);
    auto pNouveau = std::make_unique<SContenuKVL>();
    const ELecture lecture = LitEntete(*pNouveau, bReouverture, erreur);
    if (lecture == INCHANGEE) {
      if (!m_pOuverture) m_pOuverture = std::make_shared<char>();
      return true;
    }
    if (lecture == LUE && bChargePatchs(*pNouveau, erreur) && bChargeCompagnon(*pNouveau, erreur)) {
      Publie(std::move(pNouveau));
      return true;
    }
  } catch (const std::bad_alloc&) {
    bEchec(28003, erreur, platform::kNoMemory);
  }
  FermeFichier();
  return false;
}

CKVL::ELecture CKVL::LitEntete(SContenuKVL& contenu, bool bReouverture, CXError& erreur) {
  const auto refuse = [&](uint32_t nErreur) {
    erreur.SetErreur(nErreur, pszGetNomFichier());
    return REFUSEE;
  };
  SEnteteKVL& entete = contenu.entete;
  uint64_t nPosition = m_nDebut;
  struct {
    uint32_t nVersion, nDrapeaux, nTailleBloc;
  } debut;
  if (!m_fichier.bLitEntete(nPosition) || !m_fichier.bLitA(nPosition, &debut, sizeof debut, nullptr)) {
    return bEchecFichier(erreur), REFUSEE;
  }
  nPosition += sizeof debut;
  const uint32_t nVersion = entete.nVersion = debut.nVersion;
  if (nVersion >= 1000000) return refuse(1111);
  if (nVersion < 2) return refuse(1108);
  entete.nDrapeaux = debut.nDrapeaux;
  if (entete.nDrapeaux & DK_INCLUSE && !m_nDebut) {
    refuse(1158);
    erreur.AjouteInfoDev("KVL_ERR=1");
    return REFUSEE;
  }

  if (debut.nTailleBloc) {
    CXSerialBuffer bloc;
    if (!bLitCode(nPosition, debut.nTailleBloc, kEncodageEntete, bloc, erreur)) return REFUSEE;
    entete.LitBloc(bloc);
    nPosition += debut.nTailleBloc;
  } else {
    entete.nVersionRequise = kVersionKVL;
  }
  if (entete.nVersionRequise > kVersionKVL) return refuse(1107);

  uint32_t nTailleIndex;
  if (!m_fichier.bLitA(nPosition, &contenu.nTailleDonnees, sizeof contenu.nTailleDonnees, nullptr) ||
      !m_fichier.bLit(&nTailleIndex, sizeof nTailleIndex, nullptr))
    return bEchecFichier(erreur), REFUSEE;
  nPosition += sizeof contenu.nTailleDonnees + sizeof nTailleIndex;
  const uint64_t nIndex = nPosition;
  nPosition += nTailleIndex;
  if (nVersion >= 30) {  // a reserved area
    uint32_t nReserve;
    char cDernier;
    if (!m_fichier.bLitA(nPosition, &nReserve, sizeof nReserve, nullptr))
      return bEchecFichier(erreur), REFUSEE;
    nPosition += sizeof nReserve + nReserve;
    if (nReserve && !m_fichier.bLitA(nPosition - 1, &cDernier, 1, nullptr))
      return bEchecFichier(erreur), REFUSEE;
  }
  contenu.nFinEntete = nPosition;
  contenu.nBase = nPosition + (nVersion < 302 ? 14 : 0);

  const SContenuKVL& ancien = Contenu();
  if (bReouverture && ancien.entete.nIdentifiant == entete.nIdentifiant &&
      ancien.nFinEntete == contenu.nFinEntete && ancien.nTailleDonnees == contenu.nTailleDonnees)
    return INCHANGEE;
  auto pIndex = std::make_unique<CXSerialBuffer>();
  if (!bLitCode(nIndex, nTailleIndex, nVersion > 6 ? kEncodageEntete : 0, *pIndex, erreur)) return REFUSEE;
  return contenu.index.bLit(std::move(pIndex), nVersion, *this, bReouverture) ? LUE : refuse(1111);
}

/// Reads bytes of the file as they were before they were compressed and scrambled.
bool CKVL::bLitCode(uint64_t nPosition, uint32_t nOctets, uint32_t nEncodage, CXSerialBuffer& buffer,
                    CXError& erreur) {
  if (!buffer.bLitDepuisStream(m_fichier.Stream(), nPosition, nOctets)) return bEchecFichier(erreur);
  if (nEncodage & DE_COMPRESSE) buffer.SetCompression(true);
  if (nEncodage & DE_BROUILLE) buffer.SetCle(kszCleArchive);
  if (buffer.Decode()) return true;
  erreur.SetErreur(1111, pszGetNomFichier());
  return false;
}

void CKVL::FermeFichier() {
  const VerrouPartage verrou(m_verrou);
  for (const auto& pclPatch : Contenu().tabPatchs) pclPatch->FermeFichier();
  if (Contenu().pclCompagnon) Contenu().pclCompagnon->FermeFichier();
  m_fichier.Ferme();
  m_pclMemoire = nullptr;
  m_avance = {};
}

void CKVL::LibereFichier(uint32_t nMode) {
  if (nMode & MF_GARDE) {
    m_bRendu = false;
  } else if (nMode & MF_REND && bDrapeau(DK_REND_FICHIER) && !m_nomFichier.empty()) {
    m_bRendu = true;
  }
  if (m_bRendu) FermeFichier();
}

bool CKVL::bRouvre(uint32_t nMode, CXError& erreur) {
  const VerrouPartage verrou(m_verrou);
  if (m_fichier.bEstOuvert()) return true;
  if (nMode & MF_GARDE) m_bRendu = false;
  if (!m_nomFichier.empty() ? bOuvreFichier(erreur) && bCharge(true, erreur) : bEchecFichier(erreur))
    return true;
  erreur.AjouteErreur(1029, pszGetNomFichier());
  erreur.AjouteInfoDev("Réouverture de la KVL : %1", pszGetNomFichier());
  return false;
}

bool bLitVersionsKVL(const char* pszChemin, uint64_t nDebut, uint32_t& nDeploiement, uint32_t& nMinimal) {
  CKVL archive;
  if (!archive.bOuvreOptions(pszChemin, nDebut, OK_PARTAGE | OK_SEULE)) return false;
  nDeploiement = archive.nGetDeploiement();
  nMinimal = archive.nGetDeploiementMinimal();
  return true;
}

int32_t nInfoVersionKVL(const char* pszChemin, uint64_t nDebut) {
  uint32_t nDeploiement, nMinimal;
  if (!bLitVersionsKVL(pszChemin, nDebut, nDeploiement, nMinimal)) return 0;
  if (nDeploiement < kVersionDeploiementMinimale) return 10;
  if (nMinimal > kVersionDeploiement) return 11;
  return nDeploiement <= kVersionDeploiement ? 1 : 2;
}
