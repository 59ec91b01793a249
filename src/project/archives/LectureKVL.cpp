// Searching and reading.

#include <algorithm>
#include <optional>

#include "foundation/streams/MemStream.h"
#include "foundation/streams/paths/Chemins.h"
#include "project/archives/KVL.h"
#include "project/archives/KVLElement.h"
#include "project/archives/LanguesRepli.h"
#include "project/archives/RegistreKVL.h"
#include "project/description/EltProjetFile.h"

// A match in a patch hides one in this archive, and each patch asks its own patches before itself.
// The group narrows only a search by name; with neither name nor path the answer is null.
STElementKVL* CKVL::pclChercheElement(const char* pszNom, const char* pszChemin, const char* pszGroupe) {
  SContenuKVL& contenu = Contenu();
  for (const auto& pclPatch : contenu.tabPatchs) {
    if (STElementKVL* const p = pclPatch->pclChercheElement(pszNom, pszChemin, pszGroupe)) return p;
  }
  if (pszNom && *pszNom) return contenu.index.pclChercheParNom(pszNom, pszGroupe);
  return pszChemin ? contenu.index.pclChercheParChemin(pszChemin) : nullptr;
}

STElementKVL* CKVL::pclChercheParGenre(const char* pszNom, const char* pszChemin, uint32_t nGenre,
                                       const char* pszGroupe) {
  // A genre with a place of its own in the index is answered from there: name, path and group are
  // ignored, and the patches are not asked. `PREMIER` stands for the genres without such a place.
  const CIndexKVL::Place place = CIndexKVL::PlaceDuGenre(nGenre);
  if (place != CIndexKVL::PREMIER) return Index().tabPlaces[place];
  return pclChercheElement(pszNom, pszChemin, pszGroupe);
}

STElementKVL* CKVL::pclChercheParIdentifiant(uint64_t nIdentifiant) {
  SContenuKVL& contenu = Contenu();
  for (const auto& pclPatch : contenu.tabPatchs) {
    if (STElementKVL* const p = pclPatch->pclChercheParIdentifiant(nIdentifiant)) return p;
  }
  return contenu.index.pclChercheParIdentifiant(nIdentifiant);
}

// Own elements come before those of the patches, the reverse of the search order, and nothing is
// filtered: an element that a patch replaces is listed along with its replacement.
std::vector<STElementKVL*> CKVL::tabElements() {
  std::vector<STElementKVL*> tab;
  for (uint32_t i = 0; i < Index().nNombre(); ++i) tab.push_back(Index().pclGetElement(i));
  for (const auto& pclPatch : Contenu().tabPatchs) {
    const std::vector<STElementKVL*> tabPatch = pclPatch->tabElements();
    tab.insert(tab.end(), tabPatch.begin(), tabPatch.end());
  }
  return tab;
}

void CKVL::ListeNomsGroupe(uint32_t nGenre, const char* pszGroupe, std::vector<const char*>& tabNoms) {
  // Holds the names listed by this call, so that one found in a patch is not repeated for this
  // archive. Names that `tabNoms` held before are not compared. The pointers added belong to the
  // elements and stay valid only as long as these do.
  CXTableHachage<const char*, bool, ClesTexte> vus;
  const auto liste = [&](CIndexKVL& index) {
    for (uint32_t i = 0; i < index.nNombre(); ++i) {
      const STElementKVL& element = *index.pclGetElement(i);
      if (element.nGenre != nGenre || !element.bDansGroupe(pszGroupe) || vus.pCherche(element.pszNom))
        continue;
      if (!vus.bAjoute(element.pszNom, true)) throw std::bad_alloc();
      tabNoms.push_back(element.pszNom);
    }
  };
  SContenuKVL& contenu = Contenu();
  for (const auto& pclPatch : contenu.tabPatchs) liste(pclPatch->Index());
  liste(contenu.index);
}

SPlaceKVL CKVL::Place(STElementKVL& element, Liste liste, uint32_t nPartie) {
  // An element without main parts of its own has none, even if its companion does; annexes may
  // come from the companion alone.
  if (liste == PARTIES && element.tabParties.empty()) return {};
  for (STElementKVL* p = &element; p; p = p->pCompagnon) {
    const auto& tabLangues = p->*liste;
    if (nPartie < tabLangues.size()) return {p, &tabLangues[nPartie]};
    // The index runs on through the companions. With 2 languages in the element and 3 in its
    // companion, index 3 becomes 1 there.
    nPartie -= tabLangues.size();
  }
  return {};
}

int32_t CKVL::nChercheLangue(const STElementKVL& element, Liste liste, uint32_t nLangue) {
  if (liste == PARTIES && element.tabParties.empty()) return -1;
  // Returns an index as `Place` counts it, by adding up the sizes of the lists passed on the way.
  const auto cherche = [&](uint32_t nVoulue) {
    int32_t nAvant = 0;
    for (const STElementKVL* p = &element; p; p = p->pCompagnon) {
      const auto& tabLangues = p->*liste;
      const auto pPartie = std::ranges::find(tabLangues, nVoulue, &STPartieKVL::nLangue);
      if (pPartie != tabLangues.end()) return nAvant + static_cast<int32_t>(pPartie - tabLangues.begin());
      nAvant += tabLangues.size();
    }
    return -1;
  };
  int32_t nPartie = cherche(nLangue);
  for (const uint8_t nRepli : LanguesRepli(nLangue)) {
    if (nPartie >= 0) break;
    nPartie = cherche(nRepli);
  }
  return nPartie;
}

/// The library of that name in the folder of this one, which keeps it loaded.
CKVLChargee* CKVL::pclChargeVoisine(const char* pszNom, CXError& erreur) {
  std::string chemin = pszNom;
  if (DecoupeChemin(chemin).extension.empty()) chemin += ".azq";
  // A damaged name must not lead out of the folder.
  if (m_nomFichier.empty() || pszNomFichierDeChemin(chemin.c_str()) != chemin.c_str()) return nullptr;
  chemin.insert(0, DecoupeChemin(m_nomFichier).LecteurRepertoire());
  CKVLChargee* const pclKVL = pclChargeKVL(&erreur, {.pszChemin = chemin.c_str()}, nullptr);
  if (!pclKVL) return nullptr;
  {
    // Guards the table only; the load above runs before this method takes the lock. A library
    // loaded for the first time leaves its reference in the table, which is why the pointer may
    // still be returned after the release further down.
    const VerrouPartage verrou(m_verrou);
    if (std::ranges::find(m_tabReferencees, pclKVL) == m_tabReferencees.end()) {
      m_tabReferencees.push_back(pclKVL);
      return pclKVL;
    }
  }
  LibereKVL(pclKVL);  // one reference is enough
  return pclKVL;
}

/// Finds what an element refers to in another library.
STElementKVL* CKVL::pclSuitReference(STElementKVL& element, CXError& erreur) {
  // The remembered target serves only while it belongs to the current contents of its library.
  // Once that file was replaced, the target is searched again.
  if (STElementKVL* const p = element.pReference; p && p->pclKVL->bActuel(*p)) return p;
  STElementKVL* pTrouve = nullptr;
  // For these two genres the element's name is also the file name of the library, which is loaded
  // if need be.
  if (element.nGenre == 0x10002 || element.nGenre == 0x10006) {
    CKVLChargee* const pclKVL = pclChargeVoisine(element.pszNom, erreur);
    if (pclKVL) pTrouve = pclKVL->pclChercheElement(element.pszNom, element.pszNomPhysique);
  } else {
    // Other genres are sought only in the libraries already referred to, in the order in which
    // they were added; the first match wins. None is loaded for them.
    const VerrouPartage verrou(m_verrou);
    for (CKVLChargee* const pclKVL : m_tabReferencees) {
      if (!pTrouve) pTrouve = pclKVL->pclChercheElement(element.pszNom, element.pszNomPhysique);
    }
  }
  if (!pTrouve) return nullptr;
  element.code.nTaille = pTrouve->code.nTaille;
  element.OublieCaches();
  element.pReference = pTrouve;
  return pTrouve;
}

STElementKVL* CKVL::pclResoutReference(STElementKVL& element, CXError& erreur) {
  constexpr int kRenvoisMax = 8;  // libraries may refer to each other in a circle
  // An element that is no reference comes back at once, with `erreur` untouched.
  if (!(element.nDrapeaux & DE_REFERENCE)) return &element;
  erreur.Vide();
  STElementKVL* p = &element;
  CKVL* pclKVL = this;
  for (int i = 0; p && p->nDrapeaux & DE_REFERENCE; ++i) {
    // Each step searches from the library that holds the current link, since neighbours are found
    // relative to its folder and its table. Eight steps may succeed; if the eighth still ends on a
    // reference, the ninth gives null and the search ends with error 1024.
    p = i < kRenvoisMax ? pclKVL->pclSuitReference(*p, erreur) : nullptr;
    if (p) pclKVL = p->pclKVL;
  }
  if (!p) erreur.AjouteErreur(1024, element.pszNom);
  return p;
}

/// The element as it is now that its file was replaced; null: it has gone.
STElementKVL* CKVL::pclActuel(STElementKVL& element) {
  // Elements read before the file was replaced point to another index than the current one. They
  // are then matched by name, genre and physical name.
  if (bActuel(element)) return &element;
  return Index().pclChercheNomGenre(element.pszNom, element.nGenre, element.pszNomPhysique);
}

/// Reads bytes of an element from the file that holds them. `choix` tells where they lie, in the element as
/// it is now.
template <class Choix>
bool CKVL::bLit(STElementKVL& element, bool bPrincipale, CXBlocMemoire& bloc, CXError& erreur, Choix choix) {
  // The element may lie in a patch, a companion or another library, so the lock, the file and the
  // encoding are those of its own archive, not of this one.
  CKVL& kvl = *element.pclKVL;
  bool bLu = false;
  try {
    const VerrouPartage verrou(kvl.m_verrou);
    if (kvl.bRouvre(0, erreur)) {
      // Must come after `bRouvre`, which can bring in new contents, and under the same lock as the
      // read. A position taken earlier could point into the old file.
      const STElementKVL* const pActuel = kvl.pclActuel(element);
      const std::optional<SBlocKVL> place = pActuel ? choix(*pActuel) : std::nullopt;
      if (!place) erreur.SetErreur(1024, element.pszNom);
      bLu = place && kvl.bLitOctets(*place, bPrincipale ? kvl.nEncodage(*pActuel) : 0, bloc, erreur);
    }
  } catch (const std::bad_alloc&) {
    bEchec(28003, erreur, platform::kNoMemory);
  }
  // Both archives may have been opened for this load: the one that was read, and the one through
  // which the caller came.
  kvl.LibereFichier(0);
  LibereFichier(0);
  return bLu;
}

/// How the main parts are kept.
uint32_t CKVL::nEncodage(const STElementKVL& element) {
  // Above version 4 each element tells how its parts are kept. Up to 4 a single flag of the header
  // holds for the whole archive, and only compression is possible.
  if (Entete().nVersion > 4) return element.nDrapeaux & (DE_COMPRESSE | DE_BROUILLE);
  return bDrapeau(DK_COMPRESSE) ? +DE_COMPRESSE : 0;
}

/// Who reads one element after the other gets small ones from a larger piece of the file.
bool CKVL::bLitBrut(uint64_t nPosition, uint8_t* pOctets, uint32_t nOctets) {
  // Needs `m_verrou` held, since the piece read ahead and the file are shared between threads.
  constexpr uint32_t kAvance = 131072;
  auto& [tabAvance, nDebut, nSuite] = m_avance;
  const uint64_t nFin = nPosition + nOctets;
  // The end of this read is noted even when it goes straight to the file, so the next one can be
  // recognised as its continuation. After 1000 bytes at 5000, a read at 6000 continues; if it is
  // of 16384 bytes at most, it fetches 131072 from there and is served from memory.
  const bool bSuite = std::exchange(nSuite, nFin) == nPosition;
  if (!bSuite || nOctets > kAvance / 8 || !m_bFichier) {
    return m_fichier.bLitA(nPosition, pOctets, nOctets, nullptr);
  }
  if (nPosition < nDebut || nFin > nDebut + tabAvance.size()) {
    uint32_t nLus = 0;
    tabAvance.resize(kAvance);
    // Near the end of the file fewer bytes arrive than asked for; that is enough if they cover
    // this request.
    const bool bLue = m_fichier.bLitA(nPosition, tabAvance.data(), kAvance, &nLus) && nLus >= nOctets;
    // The size of the vector tells how many bytes are valid. After a failure it is 0, so nothing
    // stale can be served later.
    tabAvance.resize(bLue ? nLus : 0);
    nDebut = nPosition;
    if (!bLue) return m_fichier.bLitA(nPosition, pOctets, nOctets, nullptr);  // which reports the failure
  }
  memcpy(pOctets, &tabAvance[nPosition - nDebut], nOctets);
  return true;
}

bool CKVL::bLitOctets(const SBlocKVL& place, uint32_t nEncodage, CXBlocMemoire& bloc, CXError& erreur) {
  const uint64_t nBase = Contenu().nBase;
  // If the data would begin past the end of the file, the rest is 0 and not a wrapped number.
  const uint64_t nReste = m_nTailleFichier - std::min(m_nTailleFichier, nBase);
  // The first test keeps the subtraction in the second from going below zero. With 1000 bytes
  // left, a block of 200 at 900 is refused, as only 100 follow.
  if (place.nPosition > nReste || place.nTaille > nReste - place.nPosition) return bEchec(28003, erreur);
  CXBlocMemoire lus;
  if (nEncodage) {
    CXSerialBuffer buffer;
    // Here `place.nTaille` is the size as stored; the block takes the size of the decoded buffer.
    if (!bLitCode(nBase + place.nPosition, place.nTaille, nEncodage, buffer, erreur)) return false;
    if (!lus.SetContenu(buffer.pContenu(), buffer.nTaille())) throw std::bad_alloc();
  } else if (place.nTaille) {
    if (!lus.SetTaille(place.nTaille)) throw std::bad_alloc();
    if (!bLitBrut(nBase + place.nPosition, lus.pDonnees(), place.nTaille)) return bEchecFichier(erreur);
  }
  // Swapped in only once everything has been read, so an error or an exception before this leaves
  // the caller's block alone. An empty place gives an empty block and success.
  bloc.Echange(lus);
  return true;
}

/// Reads a language of an element, or of its companion.
bool CKVL::bLitLangue(STElementKVL& element, Liste liste, uint32_t nPartie, CXBlocMemoire& bloc,
                      CXError& erreur) {
  SPlaceKVL place = Place(element, liste, nPartie);
  if (element.nDrapeaux & DE_REFERENCE) {
    STElementKVL* const pclElement = pclResoutReference(element, erreur);
    if (!pclElement) return false;
    // An index means nothing in another library, so it is translated through its language. If the
    // reference has 1 and 4 and the target only 4, index 1 becomes 0. A result of -1 turns into a
    // huge unsigned index, for which `Place` finds nothing.
    if (place.pPartie) nPartie = nChercheLangue(*pclElement, liste, place.pPartie->nLangue);
    place = Place(*pclElement, liste, nPartie);
  }
  if (!place.pPartie) {
    erreur.SetErreur(1024, element.pszNom);
    return false;
  }
  return bLit(*place.pclElement, liste == PARTIES, bloc, erreur,
              [&](const STElementKVL& actuel) -> std::optional<SBlocKVL> {
                if (&actuel == place.pclElement) return place.Bloc();
                const auto& tabLangues = actuel.*liste;
                const auto p = std::ranges::find(tabLangues, place.pPartie->nLangue, &STPartieKVL::nLangue);
                if (p == tabLangues.end()) return std::nullopt;
                return SBlocKVL{p->nPosition, p->nTaille};
              });
}

bool CKVL::bLitPartie(STElementKVL& element, uint32_t nPartie, CXBlocMemoire& bloc, CXError& erreur) {
  return bLitLangue(element, PARTIES, nPartie, bloc, erreur);
}

bool CKVL::bLitAnnexe(STElementKVL& element, uint32_t nAnnexe, CXBlocMemoire& bloc, CXError& erreur) {
  return bLitLangue(element, ANNEXES, nAnnexe, bloc, erreur) ||
         bEchecRessource(element, "Echec fichier", erreur);
}

bool CKVL::bLitBloc(STElementKVL& element, SBlocKVL STElementKVL::*pBloc, CXBlocMemoire& bloc,
                    CXError& erreur) {
  STElementKVL* const pclElement = pclResoutReference(element, erreur);
  // The pointer to member is applied to the current element, so a replaced file gives its new
  // position. These blocks are read as they are stored, without decoding.
  return pclElement && bLit(*pclElement, false, bloc, erreur,
                            [&](const STElementKVL& actuel) { return std::optional(actuel.*pBloc); });
}

bool CKVL::bLitBlocGlobal(CXBlocMemoire& bloc, CXError& erreur) {
  const VerrouPartage verrou(m_verrou);
  // An archive without this block succeeds and leaves `bloc` as it was.
  if (!Entete().blocB.nTaille) return true;
  // The header is asked again after `bRouvre`, as the contents may have been replaced since the
  // test above.
  const bool bLu = bRouvre(0, erreur) && bLitOctets(Entete().blocB, 0, bloc, erreur);
  LibereFichier(0);
  return bLu;
}

/// Adds what could not be done to the report of the cause.
bool CKVL::bEchecRessource(const STElementKVL& element, const char* pszEtape, CXError& erreur) {
  erreur.AjouteErreur(2502, element.pszNom);
  erreur.AjouteInfoDev(pszEtape);
  return false;
}

bool CKVL::bPrepareLecture(STElementKVL& element, CXError& erreur) {
  STElementKVL* const pclElement = pclResoutReference(element, erreur);
  // On success the file of the archive that holds the target stays open, which may be another
  // library than this one. Nothing is given back here; that is left to the caller.
  return pclElement && pclElement->pclKVL->bRouvre(0, erreur);
}

int32_t CKVL::nLitElementDemande(STDemandeElement& stDemande, CXError& erreur) {
  erreur.Vide();
  // An archive that gives its file back reopens it before searching, so the search already sees
  // the contents of a replaced file.
  if (m_bRendu && !bRouvre(0, erreur)) return 2;
  stDemande.pclElement = stDemande.nIdentifiant == kSansIdentifiant
                             ? pclChercheElement(nullptr, stDemande.pszChemin, nullptr)
                             : pclChercheParIdentifiant(stDemande.nIdentifiant);
  STElementKVL* const pclElement = stDemande.pclElement;
  int32_t nReponse = pclElement ? 0 : 1;
  // `pclElement` stays set when reading fails, so answer 2 can also come with an element that was
  // found.
  if (pclElement && stDemande.pclDonnees && !bLitDonnees(*pclElement, stDemande, erreur)) nReponse = 2;
  LibereFichier(0);
  return nReponse;
}

bool CKVL::bLitConteneur(STElementKVL& element, const STDemandeElement& stDemande, CXError& erreur) {
  CXKVLElement* const pclElement = pclCreeFluxElement(element, erreur);
  if (!pclElement) return bEchecRessource(element, "Echec ouverture", erreur);
  CEltProjetFile fichier(*new CXObjectStream(*pclElement), 0);
  // Gives up the reference that came with the creation; from here on the element stream depends on
  // the one held through `CXObjectStream`.
  pclElement->Release();
  const bool bOuvert = fichier.bOuvre(element.pszNom, platform::kRead,
                                      platform::kShareRead | platform::kShareWrite, platform::kOpenExisting);
  if (bOuvert && fichier.bLitSection(fichier.nSectionExecution(), *stDemande.pclDonnees, stDemande.nLangue)) {
    return true;
  }
  // The cause lies in the error object of `fichier`, which ends with this method, so it is copied
  // before the element's name and the step are added.
  erreur.Copie(*fichier.pclGetErreurBis());
  return bEchecRessource(element, bOuvert ? "Echec lecture" : "Echec ouverture", erreur);
}

bool CKVL::bLitDonnees(STElementKVL& element, const STDemandeElement& stDemande, CXError& erreur) {
  if (nGetType(&element) == DE_TYPE_CONTENEUR) return bLitConteneur(element, stDemande, erreur);
  const int32_t nAnnexe = nChercheLangue(element, ANNEXES, stDemande.nLangue);
  return (nAnnexe >= 0 && bLitLangue(element, ANNEXES, nAnnexe, *stDemande.pclDonnees, erreur)) ||
         bEchecRessource(element, "Echec ressource", erreur);
}

CXKVLElement* CKVL::pclCreeFluxElement(STElementKVL& element, CXError& erreur) {
  STElementKVL* const pclElement = pclResoutReference(element, erreur);
  if (!pclElement) return nullptr;
  CKVL& kvl = *pclElement->pclKVL;
  const VerrouPartage verrou(kvl.m_verrou);
  if (!kvl.bRouvre(0, erreur)) return nullptr;
  CXKVLElement* pclFlux = nullptr;
  if (STElementKVL* const pclActuel = kvl.pclActuel(*pclElement)) {
    // Stays null for an archive in a file: the element stream then opens that file itself and is
    // independent of this handle.
    IXStream* piFlux = !kvl.m_bFichier ? &kvl.m_fichier.Stream() : nullptr;
    if (kvl.m_pclMemoire) {  // another thread may move the position of the archive's own stream
      auto* const pclMemoire = new CXMemStream;
      pclMemoire->bAttache(kvl.m_pclMemoire->pGetDonnees(), kvl.m_pclMemoire->nGetTaille());
      pclMemoire->bOuvre("", platform::kRead, platform::kShareRead, platform::kOpenExisting, 0, nullptr);
      piFlux = pclMemoire;
    }
    // The stream covers the first main part only, as its bytes are stored. An element without
    // parts gives position 0 and size 0, hence an empty stream.
    const SPlaceKVL place = Place(*pclActuel, PARTIES, 0);
    // `pOuverture` is handed over to be held weakly, so the stream does not keep the archive open
    // and fails once it closes.
    pclFlux = new CXKVLElement({.pOuverture = kvl.m_pOuverture,
                                .nomArchive = kvl.m_nomFichier,
                                .nom = pclActuel->pszNom,
                                .nomPhysique = pclActuel->pszNomPhysique,
                                .piFlux = piFlux,
                                .nDebut = nPositionFichier(place),
                                .nTaille = place.Bloc().nTaille});
  } else {
    erreur.SetErreur(1024, pclElement->pszNom);
  }
  kvl.LibereFichier(0);
  return pclFlux;
}
