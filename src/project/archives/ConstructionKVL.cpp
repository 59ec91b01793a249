// New archives.

#include <algorithm>
#include <random>

#include "foundation/streams/paths/Chemins.h"
#include "foundation/streams/paths/Fichiers.h"
#include "platform/clock.h"
#include "platform/errors.h"
#include "platform/folders.h"
#include "platform/paths.h"
#include "project/Cles.h"
#include "project/archives/DonneesKVL.h"
#include "project/archives/KVL.h"

namespace {

constexpr uint32_t kEncodage = DE_BROUILLE | DE_COMPRESSE;
constexpr uint32_t kPartageTout = platform::kShareRead | platform::kShareWrite;

/// Pictures are compressed already.
bool bImage(const char* pszChemin) {
  const std::string extension = CopieMajuscules(DecoupeChemin(pszChemin).extension);
  return extension == ".JPG" || extension == ".GIF";
}

/// A type that is known stays.
uint32_t nReunitDrapeaux(uint32_t nAnciens, uint32_t nNouveaux) {
  if ((nAnciens & DE_TYPE) == DE_TYPE_INCONNU) return (nAnciens & ~DE_TYPE) | nNouveaux;
  return nAnciens | (nNouveaux & ~DE_TYPE);
}

/// Writes the length of the encoded bytes and the bytes.
void EcritCode(CXSerialBuffer& sortie, CXSerialBuffer& bloc) {
  bloc.SetCompression(true);
  bloc.SetCle(kszCleArchive);
  const uint32_t nOctets = bloc.nEncodeEtRembobine();
  sortie.__FluxEcritU32(nOctets).Ecrit(bloc.pContenu(), nOctets);
}

}  // namespace

bool CKVL::bCree(uint32_t nDrapeaux) {
  auto pDonnees = std::make_unique<CDonneesKVL>();
  if (!pDonnees->bCree(m_erreur)) return false;
  if (Contenu().nFinEntete || Index().nNombre()) Decharge();  // of an archive read or built before
  SetOrigine(false, "", 0, 0, nullptr);
  m_pDonnees = std::move(pDonnees);
  const uint32_t nHasard = std::random_device()();
  SEnteteKVL& entete = Entete();
  entete.nDrapeaux = nDrapeaux;
  entete.nIdentifiant = platform::seconds() << 32 | nHasard << 16 | (platform::ticks() & 0xFFFF);
  entete.nDeploiement = kVersionDeploiement;
  entete.nDeploiementMinimal = kVersionDeploiementMinimale;
  return true;
}

bool CKVL::bCreeCopie(CKVL& source) {
  const uint32_t nDrapeaux = source.Entete().nDrapeaux & ~(DK_PATCHS | DK_COMPAGNON);
  if (!bCree(nDrapeaux)) return false;
  SEnteteKVL& entete = Entete();
  entete = source.Entete();
  entete.nVersion = kVersionKVL;
  entete.nDrapeaux = nDrapeaux;
  entete.blocA = entete.blocB = {};
  for (uint32_t i = 0; i < source.nGetNombre(); ++i) {
    const STElementKVL& element = *source.pclGetElement(i);
    STElementKVL& copie =
        Index().Ajoute(element.pszNom, element.pszNomPhysique, element.pszGroupe, element.nGenre, *this);
    copie.nDrapeaux = element.nDrapeaux;
    copie.nIdentifiant = element.nIdentifiant;
    copie.nMot = element.nMot;
  }
  return true;
}

/// Adds bytes to the data as they are.
bool CKVL::bEcrit(const void* pOctets, uint32_t nOctets, SBlocKVL& bloc) {
  if (!m_pDonnees) return bEchec(28008, m_erreur);  // not begun
  return m_pDonnees->bAjoute(pOctets, nOctets, bloc, m_erreur);
}

/// Adds a main part as the flags of its element want it.
bool CKVL::bEcritPartie(uint32_t nDrapeaux, const void* pOctets, uint32_t nOctets, SBlocKVL& bloc) {
  if (nDrapeaux & DE_REFERENCE) return true;  // the bytes are those of another element
  if (!(nDrapeaux & kEncodage)) return bEcrit(pOctets, nOctets, bloc);
  CXSerialBuffer buffer(pOctets, nOctets);
  if (nDrapeaux & DE_COMPRESSE) buffer.SetCompression(true);
  if (nDrapeaux & DE_BROUILLE) buffer.SetCle(kszCleArchive);
  const uint32_t nCode = buffer.nEncodeEtRembobine();
  return bEcrit(buffer.pContenu(), nCode, bloc);
}

/// Adds a language to an element, which is made when it is new. One that is there already stays.
bool CKVL::bAjoute(const SAjoutKVL& stAjout, Liste liste, uint32_t nDrapeaux, const void* pOctets,
                   uint32_t nOctets) {
  STElementKVL* pclElement =
      Index().pclChercheNomGenre(stAjout.pszNom, stAjout.nGenre, stAjout.pszNomPhysique);
  if (pclElement) {
    const auto& tabLangues = pclElement->*liste;
    if (std::ranges::find(tabLangues, stAjout.nLangue, &STPartieKVL::nLangue) != tabLangues.end())
      return true;
    // The first main part tells how all of them are kept.
    const bool bFixe = liste == ANNEXES || !pclElement->tabParties.empty();
    nDrapeaux = bFixe ? pclElement->nDrapeaux : nReunitDrapeaux(pclElement->nDrapeaux, nDrapeaux);
  }
  const bool bLueSurPlace = stAjout.nGenre == kGenreKVL || (nDrapeaux & DE_TYPE) == DE_TYPE_CONTENEUR;
  if (bLueSurPlace) nDrapeaux &= ~kEncodage;

  SBlocKVL bloc;
  if (!bEcritPartie(liste == PARTIES ? nDrapeaux : 0, pOctets, nOctets, bloc)) return false;
  if (!pclElement) {
    pclElement =
        &Index().Ajoute(stAjout.pszNom, stAjout.pszNomPhysique, stAjout.pszGroupe, stAjout.nGenre, *this);
  }
  pclElement->nDrapeaux = nDrapeaux;
  if (stAjout.nMot) pclElement->nMot = stAjout.nMot;
  (pclElement->*liste).push_back({stAjout.nLangue, bloc.nPosition, bloc.nTaille});
  return true;
}

bool CKVL::bAjoutePartie(const SAjoutKVL& stAjout, const void* pOctets, uint32_t nOctets) {
  const char* const pszChemin = stAjout.pszNomPhysique;
  const bool bCompresse = stAjout.nOptions & kCompresseAjout && pszChemin && *pszChemin && !bImage(pszChemin);
  return bAjoute(stAjout, PARTIES, bCompresse ? stAjout.nOptions | DE_COMPRESSE : stAjout.nOptions, pOctets,
                 nOctets);
}

bool CKVL::bAjoutePartie(const SAjoutKVL& stAjout, CXSerialBuffer& buffer) {
  const uint32_t nOctets = buffer.Rembobine();
  return bAjoutePartie(stAjout, buffer.pContenu(), nOctets);
}

bool CKVL::bAjouteAnnexe(const SAjoutKVL& stAjout, const void* pOctets, uint32_t nOctets) {
  const bool bType = stAjout.nOptions & DE_TYPE;
  return bAjoute(stAjout, ANNEXES, bType ? stAjout.nOptions : stAjout.nOptions | DE_TYPE_INCONNU, pOctets,
                 nOctets);
}

bool CKVL::bAjouteFichier(const SAjoutKVL& stAjout, const char* pszFichier) {
  constexpr uint32_t kDrapeauxFichier = 0x42;
  CXFileStream fichier;
  const int64_t nTaille =
      fichier.bOuvre(pszFichier, platform::kRead, kPartageTout, platform::kOpenExisting, 0, nullptr)
          ? fichier.nGetTaille()
          : -1;
  CXBlocMemoire octets;
  if (nTaille > INT32_MAX || (nTaille > 0 && !octets.SetTaille(nTaille))) throw std::bad_alloc();
  if (nTaille < 0 || !fichier.bLit(octets.pDonnees(), octets.nTaille(), nullptr)) {
    m_erreur.Copie(*fichier.pclGetErreur());
    return false;
  }
  return bAjoute(stAjout, PARTIES, stAjout.nOptions & DE_TYPE ? stAjout.nOptions : kDrapeauxFichier,
                 octets.pDonnees(), octets.nTaille());
}

int32_t CKVL::bAjouteConteneur(const char* pszFichier) {
  constexpr uint32_t kTypeConteneur = 0xC0004;
  CKVFile fichier(kTypeConteneur);
  SBlocKVL bloc;
  if (!m_pDonnees) return bEchec(28008, m_erreur);
  if (fichier.bOuvre(pszFichier, platform::kRead, kPartageTout, platform::kOpenExisting) &&
      fichier.bPositionne(fichier.Entete().nTaille, 0))
    return m_pDonnees->bAjouteReste(fichier.Stream(), bloc, m_erreur);
  m_erreur.Copie(*fichier.pclGetErreurBis());
  return false;
}

/// An element that was added before.
STElementKVL* CKVL::pclAjoute(const char* pszNom, uint32_t nGenre) {
  STElementKVL* const pclElement = Index().pclChercheNomGenre(pszNom, nGenre);
  if (!pclElement) m_erreur.SetErreur(1024, pszNom);
  return pclElement;
}

/// Replaces a block of an element that was added before; its code stays.
bool CKVL::bSetBloc(const char* pszNom, uint32_t nGenre, SBlocKVL STElementKVL::*pBloc, const void* pOctets,
                    uint32_t nOctets) {
  STElementKVL* const pclElement = pclAjoute(pszNom, nGenre);
  if (!pclElement) return false;
  return (pBloc == &STElementKVL::code && pclElement->code.nTaille) ||
         bEcrit(pOctets, nOctets, pclElement->*pBloc);
}

bool CKVL::bMarque(const char* pszNom, uint32_t nGenre, uint32_t nDrapeau) {
  STElementKVL* const pclElement = pclAjoute(pszNom, nGenre);
  if (pclElement) pclElement->nDrapeaux |= nDrapeau;
  return pclElement != nullptr;
}

int32_t CKVL::bSetIdentifiant(const char* pszNom, uint32_t nGenre, uint64_t nIdentifiant) {
  STElementKVL* const pclElement = pclAjoute(pszNom, nGenre);
  if (!pclElement || nGetType(pclElement) != DE_TYPE_CONTENEUR) return false;
  pclElement->nIdentifiant = nIdentifiant;
  return true;
}

void CKVL::SetTexte8(int32_t bDrapeau1, int32_t bDrapeau2, const char* pszTexte) {
  Entete().nDrapeaux2 = (bDrapeau1 ? 1 : 0) | (bDrapeau2 ? 2 : 0);
  SetTexte(8, pszTexte);
}

int32_t CKVL::nAjouteValeur(uint32_t nValeur) {
  return Protege([&]() -> int32_t {
    std::vector<uint32_t>& tabValeurs = Entete().tabValeurs;
    const auto p = std::ranges::find(tabValeurs, nValeur);
    const int32_t nIndice = p - tabValeurs.begin();
    if (p == tabValeurs.end()) tabValeurs.push_back(nValeur);
    return nIndice;
  });
}

/// Writes the whole archive into a new file.
bool CKVL::bEcritFichier(const char* pszChemin) {
  CXSerialBuffer entete, bloc, index;
  Entete().EcritBloc(bloc);
  Index().Ecrit(index);
  entete.__FluxEcritU32(kVersionKVL).__FluxEcritU32(Entete().nDrapeaux);
  EcritCode(entete, bloc);
  entete.Ecrit64(m_pDonnees->nTaille());
  EcritCode(entete, index);
  entete.__FluxEcritU32(0);  // a reserved area

  CKVFile fichier(kGenreKVL);
  gnVersionMineureEntete = Entete().nMineure;
  const bool bCree =
      fichier.bOuvre(pszChemin, platform::kRead | platform::kWrite, 0, platform::kCreateAlways);
  gnVersionMineureEntete = 0;
  if (bCree && fichier.bEcrit(entete.pContenu(), entete.nTaille(), nullptr)) {
    if (!m_pDonnees->bCopieVers(fichier.Stream(), m_erreur)) return false;
    if (fichier.bVideTampons()) return true;
  }
  m_erreur.Copie(*fichier.pclGetErreurBis());
  return false;
}

// The new archive is written beside the old one, which it replaces once it is whole.
int32_t CKVL::bEnregistre(const char* pszChemin) {
  if (!m_pDonnees) return bEchec(28008, m_erreur);
  char szCible[platform::kMaxPath + 1];
  std::string temporaire;
  if (!platform::full_path(pszChemin, szCible, sizeof szCible)) {
    return bEchec(28140, m_erreur, platform::last_error(), pszChemin);
  }
  const std::string dossier(DecoupeChemin(szCible).LecteurRepertoire());
  if (!bGetNomFichierTemp(temporaire, dossier.c_str(), "KVL", &m_erreur)) return false;
  platform::remove_file(temporaire.c_str());  // only its name is needed: its rights are too narrow

  bool bEcrit = Protege([&] { return bEcritFichier(temporaire.c_str()); });
  if (bEcrit && !platform::move_file(temporaire.c_str(), szCible)) {
    bEcrit = bEchec(28140, m_erreur, platform::last_error(), szCible);
  }
  if (!bEcrit) {
    platform::remove_file(temporaire.c_str());
    return false;
  }
  m_pDonnees = nullptr;
  Ferme();
  return true;
}
