// Execution parts of elements in library archives.

#include <algorithm>

#include "foundation/serialisation/SerialBuffer.h"
#include "project/Cles.h"
#include "project/archives/RegistreKVL.h"
#include "project/contexts/Bibliotheques.h"
#include "project/contexts/ContexteVM.h"
#include "project/contexts/Origine.h"
#include "project/description/EltProjetFile.h"
#include "project/loading/Chargement.h"

namespace {

constexpr uint32_t kCodeProjet = 0x1001;
constexpr uint32_t kFenetre = 2, kFenetreSimple = 258;  // one element, two ways to show it

uint32_t nCleCache(const CContexteVM& contexte) {
  return reinterpret_cast<uint32_t>(&contexte.m_clCode);
}

void AjouteNoms(CXError& erreur, const STDemandeChargement& stDemande) {
  if (stDemande.pszChemin) {
    erreur.AjouteInfoDev("Nom physique : %1", stDemande.pszChemin);
  } else {
    erreur.AjouteInfoDev("Nom logique : %1", stDemande.pszNom);
  }
}

/// The library's own error, then that the element could not be loaded.
int32_t nEchec(CXError* pclErreur, const CXError& cause, const char* pszEtape,
               const STDemandeChargement& stDemande, const CKVL& kvl, const STElementKVL& element,
               bool bLangue) {
  if (!pclErreur) return kChargementEchec;
  CXError& erreur = *pclErreur;
  erreur.Copie(cause);
  erreur.AjouteErreur(1024, stDemande.pszChemin ? stDemande.pszChemin : stDemande.pszNom);
  erreur.AjouteInfoDevTexte(pszEtape);
  AjouteNoms(erreur, stDemande);
  erreur.AjouteInfoDev("Type cherché: %1!d!", stDemande.nGenre);
  if (bLangue) erreur.AjouteInfoDev("Langue : %1!d!", stDemande.nLangue);
  erreur.AjouteInfoDev("KVL : %1", kvl.pszGetNomFichier());
  erreur.AjouteInfoDev("Index : Nom physique : %1", element.pszNomPhysique);
  erreur.AjouteInfoDev("Index : Nom logique : %1", element.pszNom);
  return kChargementEchec;
}

bool bConteneur(const STElementKVL& element) {
  return (element.nDrapeaux & DE_TYPE) == 5;
}

bool bLitDonnees(CKVL& kvl, STElementKVL& element, const STDemandeChargement& stDemande, CXError& erreur) {
  if (!stDemande.pclDonnees) return kvl.bPrepareLecture(element, erreur);
  if (bConteneur(element)) {
    return kvl.bLitConteneur(element, {.nLangue = stDemande.nLangue, .pclDonnees = stDemande.pclDonnees},
                             erreur);
  }
  if (element.tabParties.empty()) return stDemande.pclDonnees->SetTaille(0);
  const int32_t nPartie = CKVL::nChercheLangue(element, CKVL::PARTIES, stDemande.nLangue);
  return kvl.bLitPartie(element, std::max(nPartie, 0), *stDemande.pclDonnees, erreur);
}

/// The element as it is stored, without its code.
int32_t nLitElementBrut(CKVL& kvl, STElementKVL& element, STDemandeChargement& stDemande,
                        CXError* pclErreur) {
  stDemande.pclKVL = &kvl;
  stDemande.pclElement = &element;
  stDemande.nomComplet = std::string(element.pszNomPhysique).substr(0, 260);
  stDemande.nEtat = kLuBibliotheque;
  CXError cause;
  if (kvl.bLitPartie(element, 0, *stDemande.pclDonnees, cause)) return kCharge;
  if (pclErreur) pclErreur->Copie(cause);
  return kChargementEchec;
}

/// Code that the context's cache has keeps its number.
int32_t nChargeCode(CContexteVM& contexte, CKVL& kvl, STElementKVL& element, CXError& erreur) {
  const uint32_t nCle = nCleCache(contexte);
  const int32_t nConnu = element.nGetIndexCache(nCle);
  if (nConnu >= 0) return nConnu;
  CXBlocMemoire bloc;
  if (!kvl.bLitBloc(element, &STElementKVL::code, bloc, erreur)) return -1;
  const int32_t nCode = nChargeBlocCode(contexte, bloc, element.pszNom);
  if (nCode >= 0) element.AjouteIndexCache(nCle, nCode);
  return nCode;
}

}  // namespace

const char* pszExtensionCode(uint32_t nGenre) {
  struct SExtension {
    uint32_t nPremier, nDernier;
    const char* pszExtension;
  };
  static constexpr SExtension tabExtensions[] = {{1, 1, ".kcp"},
                                                 {2, 2, ".kcw"},
                                                 {3, 3, ".kce"},
                                                 {4, 4, ".kcc"},
                                                 {7, 7, ".kcg"},
                                                 {8, 8, ".kcw"},
                                                 {17, 17, ".kcq"},
                                                 {18, 18, ".kcw"},
                                                 {20, 20, ".kcw"},
                                                 {21, 21, ".kce"},
                                                 {23, 23, ".kcp"},
                                                 {257, 257, ".kcp"},
                                                 {258, 261, ".kcw"},
                                                 {0x1001, 0x1001, ".kcp"},
                                                 {0x10001, 0x10001, ".kcp"},
                                                 {0x10002, 0x10002, ".kch"},
                                                 {0x10005, 0x10005, ".kct"},
                                                 {0x10006, 0x10006, ".kch"},
                                                 {0x10007, 0x10007, ".kct"}};
  for (const SExtension& st : tabExtensions) {
    if (st.nPremier <= nGenre && nGenre <= st.nDernier) return st.pszExtension;
  }
  return "";
}

int32_t nChargeBlocCode(CContexteVM& contexte, const CXBlocMemoire& bloc, const char* pszNom) {
  CXSerialBuffer buffer;
  buffer.SetCle(kszCleBlocCode);
  buffer.EcritCode(bloc.pDonnees(), bloc.nTaille());
  if (!buffer.Rembobine()) return -1;
  return contexte.m_clCode.nAjouteFichierCode(buffer, pszNom, false, nullptr);
}

int32_t nChargeCodeObjetKVL(CKVLChargee& kvl, CContexteVM& contexte, STDemandeChargement& stDemande,
                            COrigine& origine, bool bSauteMarques, CXError* pclErreur) {
  const VerrouBibliotheques verrou;
  STElementKVL* const pclElement = kvl.pclChercheParGenre(
      stDemande.pszNom, stDemande.pszChemin ? stDemande.pszChemin : stDemande.pszFichier, stDemande.nGenre,
      origine.m_szProjet.psz());
  if (!pclElement || (bSauteMarques && pclElement->nDrapeaux & 0x100)) return kChargementAbsent;
  STElementKVL& element = *pclElement;

  if (stDemande.nGenre && stDemande.nGenre != kCodeProjet && stDemande.nGenre != element.nGenre) {
    if (stDemande.nGenre + element.nGenre != kFenetre + kFenetreSimple ||
        (stDemande.nGenre != kFenetre && stDemande.nGenre != kFenetreSimple)) {
      return kChargementAbsent;
    }
    if (pclErreur) {
      pclErreur->SetErreur(1122, element.pszNom);
      pclErreur->AjouteInfoDev("Nom logique  : %1", element.pszNom);
      pclErreur->AjouteInfoDev("Type cherché : %1!d!", stDemande.nGenre);
      pclErreur->AjouteInfoDev("Type trouvé  : %1!d!", element.nGenre);
    }
    return kChargementEchec;
  }

  if (stDemande.pclDonnees && stDemande.nDrapeaux & (bConteneur(element) ? kDonneesBrutes : kLectureBrute)) {
    return nLitElementBrut(kvl, element, stDemande, pclErreur);
  }
  if (stDemande.pclDonnees && stDemande.nDrapeaux & kDonneesBrutes) return kChargementAbsent;
  CXError cause;
  if (!bLitDonnees(kvl, element, stDemande, cause)) {
    return nEchec(pclErreur, cause, "Chargement de la partie exécution d'un objet dans une KVL", stDemande,
                  kvl, element, true);
  }
  stDemande.pclKVL = &kvl;
  stDemande.pclElement = &element;
  stDemande.nomComplet = std::string(kvl.pszGetNomFichier()).substr(0, 260);
  if (element.code.nTaille) {
    stDemande.nCode = nChargeCode(contexte, kvl, element, cause);
    if (stDemande.nCode < 0) {
      return nEchec(pclErreur, cause, "Chargement du code d'un objet dans une KVL", stDemande, kvl, element,
                    false);
    }
    stDemande.pstLien = pstEnregistreLienExecution(origine);
  }
  stDemande.nEtat = kLuBibliotheque;
  return kCharge;
}

int32_t nChargeKVLListe(CContexteVM& contexte, STDemandeChargement& stDemande, CXError* pclErreur) {
  const VerrouBibliotheques verrou;
  for (const SEntreeKVL& st : contexte.m_tabKVL) {
    if (!st.pclKVL || (stDemande.pclFiltre && stDemande.pclFiltre != st.pclKVL)) continue;
    const int32_t nReponse =
        nChargeCodeObjetKVL(*st.pclKVL, contexte, stDemande, *st.pclOrigine, false, pclErreur);
    if (nReponse != kChargementAbsent) return nReponse;
  }
  return kChargementAbsent;
}

bool bChargeCodeProjetKVL(CContexteVM& contexte, CKVLChargee& kvl, CXError* pclErreur) {
  const VerrouBibliotheques verrou;
  if (contexte.m_bCodeProjetCharge) return true;
  CIndexKVL& index = kvl.Index();
  for (uint32_t i = 0; i < index.nNombre(); ++i) {
    STElementKVL& element = *index.pclGetElement(i);
    if (element.nGenre != kCodeProjet || !element.code.nTaille) continue;
    CXError cause;
    if (nChargeCode(contexte, kvl, element, cause) >= 0) continue;
    nEchec(pclErreur, cause, "Chargement du code d'un objet dans une KVL",
           {.pszNom = element.pszNom, .nGenre = kCodeProjet}, kvl, element, false);
    return false;
  }
  contexte.m_bCodeProjetCharge = true;
  return true;
}

/// A component or project looks in its own files and libraries first, then asks the context above.
int32_t CContexteVM::nChargeCodeElement(STDemandeChargement& stDemande, CXError* pclErreur) {
  const bool bFichiers = !(stDemande.nDrapeaux & kSansFichiersPhysiques);
  int32_t nReponse = kChargementAbsent;
  if (m_pstLancement && bFichiers) nReponse = nChargeCodeFichierNom(*this, stDemande, pclErreur);
  if (nReponse == kChargementAbsent) nReponse = nChargeCodeKVLPropre(stDemande, pclErreur);
  if (nReponse == kChargementAbsent) nReponse = nChargeKVLListe(*this, stDemande, pclErreur);
  if (nReponse == kChargementAbsent && bFichiers) {
    nReponse = nChargeCodeFichierNom(*this, stDemande, pclErreur);
  }
  if (nReponse == kCharge) {
    stDemande.pclContexte = this;
    stDemande.pclContexteDonnees = m_pclDonnees;
  }
  CContexteVM* const pclParent =
      stDemande.pstFiche || stDemande.bSansParent ? nullptr : pclGetContexteParent();
  return nReponse == kChargementAbsent && pclParent ? pclParent->nChargeCodeElement(stDemande, pclErreur)
                                                    : nReponse;
}

int32_t CContexteVM::nDemandeKVL(STDemandeElement& stDemande, CXError* pclErreur) {
  const VerrouBibliotheques verrou;
  for (const SEntreeKVL& stKVL : m_tabKVL) {
    if (!stKVL.pclKVL) continue;
    CXError erreur;
    const int32_t nReponse = stKVL.pclKVL->nLitElementDemande(stDemande, erreur);
    if (nReponse == 1) continue;
    if (nReponse == 2 && pclErreur) pclErreur->Copie(erreur);
    return nReponse;
  }
  return 1;
}

int32_t CContexteVM::nChargeFichierCode(const char* pszFichier, uint32_t nGenre, COrigine& origine,
                                        STLienExecution** ppstLien, CXError* pclErreur) {
  return nOuvreFichierCode(pszFichier, nGenre, *this, origine, ppstLien, pclErreur);
}
