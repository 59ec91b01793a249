#include "project/archives/KVL.h"

#include "foundation/streams/MemStream.h"
#include "foundation/streams/Rapport.h"
#include "foundation/streams/SubStream.h"
#include "foundation/streams/paths/Chemins.h"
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

/// Notes where the archive comes from that is opened or made next.
void CKVL::SetOrigine(bool bFichier, const char* pszNom, uint64_t nDebut, uint32_t nOptions,
                      const STElementKVL* pclIncluant) {
  SInclusion inclusion;
  if (pclIncluant) {
    const CKVL& incluante = *pclIncluant->pclKVL;
    inclusion = incluante.m_inclusion;
    if (inclusion.tabElements.empty()) inclusion.nDebut = incluante.m_nDebut;
    inclusion.tabElements.emplace_back(pclIncluant->pszNom, pclIncluant->pszNomPhysique);
  }
  m_inclusion = std::move(inclusion);
  m_bFichier = bFichier;
  m_nomFichier = pszNom;
  m_nDebut = nDebut;
  m_nOptions = nOptions;
  m_bRendu = false;
}

bool CKVL::bOuvre(const char* pszChemin, uint64_t nDebut, uint32_t nOptions, CXError& erreur,
                  const STElementKVL* pclIncluant) {
  const VerrouPartage verrou(m_verrou);
  FermeFichier();
  SetOrigine(true, pszChemin, nDebut, nOptions, pclIncluant);
  return bOuvreFichier(erreur) && bCharge(false, pclIncluant, erreur);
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
  if (!ressource) {
    erreur.SetErreur(1029, pszType);
    return false;
  }
  CXMemStream memoire;
  memoire.bAttache(const_cast<void*>(ressource.data), ressource.size);
  return bOuvreInclus(memoire, 0, erreur);
}

bool CKVL::bOuvreInclus(CXMemStream& flux, uint64_t nDebut, CXError& erreur, uint32_t nOptions,
                        const STElementKVL* pclIncluant) {
  auto* const pclMemoire = new CXMemStream;
  pclMemoire->bAttache(flux.pGetDonnees(), flux.nGetTaille());
  if (!bOuvreFlux(*pclMemoire, nDebut, erreur, nOptions, pclIncluant)) return false;
  m_pclMemoire = pclMemoire;
  return true;
}

bool CKVL::bOuvreFlux(IXStream& flux, uint64_t nDebut, CXError& erreur, uint32_t nOptions,
                      const STElementKVL* pclIncluant) {
  const VerrouPartage verrou(m_verrou);
  FermeFichier();
  m_fichier.Attache(flux);
  const bool bOuvert = flux.bEstOuvert() || flux.bOuvre("", platform::kRead, platform::kShareRead,
                                                        platform::kOpenExisting, 0, nullptr);
  const char* const pszNom = flux.pszGetNom();
  const bool bChemin = pszNom && !DecoupeChemin(pszNom).repertoire.empty();
  SetOrigine(false, bChemin ? pszNom : "", nDebut, nOptions, pclIncluant);
  if (bOuvert) return bCharge(false, pclIncluant, erreur);
  bEchecFichier(erreur);
  FermeFichier();
  return false;
}

bool CKVL::bOuvreElement(STElementKVL& element, uint32_t nOptions, CXError& erreur) {
  erreur.Vide();
  CKVL& incluante = *element.pclKVL;
  const VerrouPartage verrou(incluante.m_verrou);
  if (!incluante.bRouvre(0, erreur)) return false;
  STElementKVL* const pclActuel = incluante.pclActuel(element);
  bool bOuvert = false;
  if (!pclActuel || pclActuel->tabParties.empty()) {
    bEchecRessource(element, "Echec ouverture", erreur);
  } else {
    const uint64_t nDebut = nPositionFichier(Place(*pclActuel, PARTIES, 0));
    if (incluante.m_pclMemoire) {
      bOuvert = bOuvreInclus(*incluante.m_pclMemoire, nDebut, erreur, nOptions, pclActuel);
    } else if (incluante.m_bFichier) {
      bOuvert = bOuvre(incluante.pszGetNomFichier(), nDebut, nOptions, erreur, pclActuel);
    } else {  // its stream must stay open when this archive closes
      auto* const pclFlux = new CXSubStream(incluante.m_fichier.Stream(), 0);
      bOuvert = bOuvreFlux(*pclFlux, nDebut, erreur, nOptions, pclActuel);
    }
  }
  incluante.LibereFichier(0);
  return bOuvert;
}

/// Finds an included library anew: in a replaced file it has another place. Answers the element in which it
/// lies, of an archive that was opened for that.
const STElementKVL* CKVL::pclRetrouve(std::unique_ptr<CKVL>& pclIncluante, CXError& erreur) {
  erreur.Vide();
  pclIncluante = std::make_unique<CKVL>();
  if (!pclIncluante->bOuvre(pszGetNomFichier(), m_inclusion.nDebut, m_nOptions, erreur)) return nullptr;
  STElementKVL* pclElement = nullptr;
  for (const auto& [nom, nomPhysique] : m_inclusion.tabElements) {
    if (pclElement) {
      auto pclSuivante = std::make_unique<CKVL>();
      if (!pclSuivante->bOuvreElement(*pclElement, m_nOptions, erreur)) return nullptr;
      pclIncluante = std::move(pclSuivante);
    }
    pclElement = pclIncluante->Index().pclChercheNomGenre(nom.c_str(), kGenreKVL, nomPhysique.c_str());
    if (!pclElement || pclElement->tabParties.empty()) {
      erreur.SetErreur(1024, nom.c_str());
      return nullptr;
    }
  }
  m_nDebut = nPositionFichier(Place(*pclElement, PARTIES, 0));
  return pclElement;
}

/// Reads the open file. An index that is known already stays.
bool CKVL::bCharge(bool bReouverture, const STElementKVL* pclIncluant, CXError& erreur) {
  try {
    m_nTailleFichier = std::max<int64_t>(m_fichier.nGetTaille(), 0);
    auto pNouveau = std::make_unique<SContenuKVL>();
    ELecture lecture = LitEntete(*pNouveau, bReouverture, erreur);
    std::unique_ptr<CKVL> pclIncluante;
    if (bReouverture && lecture != INCHANGEE && !m_inclusion.tabElements.empty()) {
      pclIncluant = pclRetrouve(pclIncluante, erreur);
      pNouveau = std::make_unique<SContenuKVL>();
      lecture = pclIncluant ? LitEntete(*pNouveau, true, erreur) : REFUSEE;
    }
    if (lecture == INCHANGEE) {
      if (!m_pOuverture) m_pOuverture = std::make_shared<char>();
      return true;
    }
    if (lecture == LUE && bChargePatchs(*pNouveau, erreur) &&
        bChargeCompagnon(*pNouveau, pclIncluant, erreur)) {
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
  } else if (nMode & MF_REND && bDrapeau(DK_REND_FICHIER) && m_bFichier) {
    m_bRendu = true;
  }
  if (m_bRendu) FermeFichier();
}

bool CKVL::bRouvre(uint32_t nMode, CXError& erreur) {
  const VerrouPartage verrou(m_verrou);
  if (m_fichier.bEstOuvert()) return true;
  if (nMode & MF_GARDE) m_bRendu = false;
  if (m_bFichier ? bOuvreFichier(erreur) && bCharge(true, nullptr, erreur) : bEchecFichier(erreur))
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
