/*
 * Keeps the loaded archives in a linked list, the newest first, and counts their users under one
 * lock. The loaders for paths, included libraries and resources share pclCharge and differ only in
 * the condition that recognises an archive and the function that opens it. That function must also
 * store what the condition compares, or the next request would load the archive again. Archives
 * from a stream stay outside the list, but LibereKVL ends them like the others.
 */
#include "project/archives/RegistreKVL.h"

#include "foundation/streams/paths/Chemins.h"
#include "platform/paths.h"

namespace {

std::mutex g_verrou;  // taken before those of the archives
// Head of the list. Loading, searching and releasing touch it under g_verrou; VideRegistreKVL does
// so without.
CKVLChargee* g_pclDerniere = nullptr;
std::atomic<INotificationHote*> g_piNotification = nullptr;

// The caller must hold g_verrou for the whole search.
template <class Condition>
CKVLChargee* pclCherche(Condition convient) {
  CKVLChargee* p = g_pclDerniere;
  while (p && !convient(*p)) p = p->pclPrecedente;
  return p;
}

/// Answers the archive that fits, or a new one, which `ouvre` opens and marks for the next search.
template <class Condition, class Ouverture>
CKVLChargee* pclCharge(CXError* pclErreur, Condition convient, Ouverture ouvre, bool* pbNouvelle = nullptr) {
  // Collected here and handed over only on failure, so a first attempt that failed leaves no trace
  // with the caller when a second one succeeds.
  CXError erreur;
  // Held while the archive opens too; otherwise two threads could both miss it in the list and
  // load it twice.
  const VerrouPartage verrou(g_verrou);
  CKVLChargee* pclKVL = pclCherche(convient);
  // Tells only that none was found. It is true even if opening then fails, so callers must test
  // the pointer as well.
  if (pbNouvelle) *pbNouvelle = !pclKVL;
  if (!pclKVL) {
    auto pclNouvelle = std::make_unique<CKVLChargee>();
    if (ouvre(*pclNouvelle, erreur)) {
      pclNouvelle->pclPrecedente = g_pclDerniere;
      pclKVL = g_pclDerniere = pclNouvelle.release();
    }
  } else if (!pclKVL->bRouvre(MF_GARDE, erreur)) {
    // The caller gets no reference, but the archive stays in the list for those who already hold
    // it.
    pclKVL = nullptr;
  }
  if (pclKVL) {
    // A new archive starts at 0 and so leaves with 1.
    ++pclKVL->nReferences;
  } else if (pclErreur) {
    pclErreur->Transfere(erreur);
  }
  return pclKVL;
}

// The condition holds the pointer to the type, not a copy of its text, so it must not outlive the
// caller's string.
auto DeRessource(void* hModule, const char* pszType, uint16_t nNumero) {
  return [=](const CKVLChargee& kvl) {
    return kvl.hModule == hModule && kvl.nRessource == nNumero && bMemeChemin(kvl.typeRessource, pszType);
  };
}

}  // namespace

// An archive is known by its full path and its position, so the same file asked for at 0 and at
// 4096 gives two archives. If the path cannot be completed, it is used as given.
CKVLChargee* pclChargeKVL(CXError* pclErreur, const STDemandeChargementKVL& stDemande, void* pProprietaire) {
  char szComplet[platform::kMaxPath + 1];
  const bool bComplet = platform::full_path(stDemande.pszChemin, szComplet, sizeof szComplet);
  const char* const pszChemin = bComplet ? szComplet : stDemande.pszChemin;
  const auto convient = [&](const CKVLChargee& kvl) {
    return kvl.nDebut == stDemande.nDebut && bMemeChemin(kvl.pszGetNomFichier(), pszChemin);
  };
  const auto ouvre = [&](CKVLChargee& kvl, CXError& erreur) {
    kvl.pProprietaire = pProprietaire;
    // The position asked for, even if the archive is then found elsewhere in a program file. The
    // next request brings the same value again and must match it.
    kvl.nDebut = stDemande.nDebut;
    // kEssaieExecutable concerns only this function and is not passed on to the archive.
    const uint32_t nOptions = stDemande.nDrapeaux & (OK_PARTAGE | OK_SEULE);
    if (kvl.bOuvre(pszChemin, stDemande.nDebut, nOptions, erreur, stDemande.pclIncluant)) return true;
    // Position 0 means that the program file tells of no library, and the first failure stands.
    const uint64_t nDebut = stDemande.nDrapeaux & kEssaieExecutable ? nLitInfoExe(pszChemin) : 0;
    if (nDebut && kvl.bOuvre(pszChemin, nDebut, nOptions, erreur)) return true;
    erreur.AjouteErreur(1029, stDemande.pszChemin);
    erreur.AjouteInfoDev("Chargement de la KVL : %1", stDemande.pszChemin);
    return false;
  };
  bool bNouvelle;
  CKVLChargee* const pclKVL = pclCharge(pclErreur, convient, ouvre, &bNouvelle);
  // Read once, so that the test and the call see the same pointer even if another thread replaces
  // it.
  INotificationHote* const piNotification = g_piNotification;
  if (pclKVL && bNouvelle && piNotification) {
    // The lock is free again by now, so the host may call the registry from here.
    piNotification->Notifie(pProprietaire, kEvenementKVLChargee, stDemande.pszChemin);
  }
  return pclKVL;
}

// Without a path, the library is known by the address of its stream and its position there, not by
// its content; pclFlux must then be set.
CKVLChargee* pclChargeKVLInclus(CXError* pclErreur, const STDemandeChargementKVL& stDemande) {
  if (stDemande.pszChemin && *stDemande.pszChemin) return pclChargeKVL(pclErreur, stDemande, nullptr);
  const auto convient = [&](const CKVLChargee& kvl) {
    return kvl.pclFlux == stDemande.pclFlux && kvl.nDebut == stDemande.nDebut;
  };
  const auto ouvre = [&](CKVLChargee& kvl, CXError& erreur) {
    kvl.nDebut = stDemande.nDebut;
    kvl.pclFlux = stDemande.pclFlux;
    if (kvl.bOuvreInclus(*stDemande.pclFlux, stDemande.nDebut, erreur, 0, stDemande.pclIncluant)) return true;
    erreur.AjouteInfoDev(
        "Chargement d'un composant intégré dans une KVL incluse dans les ressources de l'application");
    return false;
  };
  return pclCharge(pclErreur, convient, ouvre);
}

CKVLChargee* pclChargeKVLRessources(CXError* pclErreur, void* hModule, const char* pszType,
                                    uint16_t nNumero) {
  const auto ouvre = [&](CKVLChargee& kvl, CXError& erreur) {
    kvl.hModule = hModule;
    // Copies the text, so later searches do not depend on the caller's pointer.
    kvl.typeRessource = pszType;
    kvl.nRessource = nNumero;
    if (kvl.bOuvreRessource(hModule, pszType, nNumero, erreur)) return true;
    erreur.AjouteInfoDev("Chargement de la KVL dans les ressources");
    return false;
  };
  return pclCharge(pclErreur, DeRessource(hModule, pszType, nNumero), ouvre);
}

// The lock covers only the search. The answer stays usable only as long as someone holds a
// reference.
CKVLChargee* pclChercheKVLRessources(void* hModule, const char* pszType, uint16_t nNumero) {
  const VerrouPartage verrou(g_verrou);
  return pclCherche(DeRessource(hModule, pszType, nNumero));
}

CKVLChargee* pclChargeKVLStream(CXError* pclErreur, IXStream& flux) {
  auto pclKVL = std::make_unique<CKVLChargee>();
  CXError erreur;
  if (!pclKVL->bOuvreFlux(flux, 0, erreur)) {
    erreur.AjouteErreur(1029, "");
    erreur.AjouteInfoDev("Chargement de la KVL par stream");
    if (pclErreur) pclErreur->Transfere(erreur);
    return nullptr;
  }
  // It never passes through pclCharge, so its first reference is counted by hand.
  pclKVL->nReferences = 1;
  return pclKVL.release();
}

void AjouteReferenceKVL(CKVLChargee& kvl) {
  const VerrouPartage verrou(g_verrou);
  ++kvl.nReferences;
}

// The count falls under the lock that loading takes, so nobody can be given an archive that is
// about to be deleted. The pointer must not be null.
void LibereKVL(CKVLChargee* pclKVL) {
  {
    const VerrouPartage verrou(g_verrou);
    if (--pclKVL->nReferences > 0) return;
    // Walks over the links rather than the archives, so the head needs no special case. With C, B,
    // A in the list, releasing B makes C's link point to A. An archive from a stream is not found,
    // and nothing is unlinked.
    CKVLChargee** pp = &g_pclDerniere;
    while (*pp && *pp != pclKVL) pp = &(*pp)->pclPrecedente;
    if (*pp) *pp = pclKVL->pclPrecedente;
  }
  // Out of the list it can no longer be found, so closing it need not hold up other callers.
  delete pclKVL;
}

// Deletes the listed archives whatever their count and without the lock, so no other thread may
// still be using them.
void VideRegistreKVL() {
  while (CKVLChargee* const pclKVL = g_pclDerniere) {
    g_pclDerniere = pclKVL->pclPrecedente;
    delete pclKVL;
  }
}

void SetNotificationHote(INotificationHote* piNotification) {
  g_piNotification = piNotification;
}
