#include "project/contexts/components/ContexteComposant.h"

#include "foundation/errors/Error.h"
#include "foundation/streams/paths/Chemins.h"
#include "host/Application.h"
#include "host/LienExecution.h"
#include "project/archives/RegistreKVL.h"
#include "project/contexts/Collections.h"
#include "project/contexts/components/Composants.h"
#include "project/description/DescriptionProjet.h"
#include "project/loading/Chargement.h"
#include "values/dynamic/ValeurDynamique.h"

namespace {

constexpr uint32_t kCodeProjet = 0x1001;
constexpr uint32_t kGuid = 0x87654321;

}  // namespace

CContexteComposant::CContexteComposant(COrigine& origine, CKVLChargee& kvl,
                                       const STReferenceComposant& reference, CContexteVM* pclParent)
    : CContexteVM(&origine, pclParent), m_reference(reference) {
  AjouteKVL(kvl, origine, SEntreeKVL::kPropre);
  m_repertoire = DecoupeChemin(kvl.pszGetNomFichier()).LecteurRepertoire();
  origine.m_pclContexte = this;
}

// Its start

bool CContexteComposant::bChargeDescription(CXError* pclErreur) {
  CXBlocMemoire donnees;
  STDemandeChargement stDemande{.pszNom = pszGetNom(), .nGenre = kCodeProjet, .pclDonnees = &donnees};
  const int32_t nReponse =
      nChargeCodeObjetKVL(*pclKVLPropre(), *this, stDemande, *m_pclOrigine, false, pclErreur);
  if (nReponse != kCharge) return nReponse == kChargementAbsent;
  if (stDemande.pstLien) SupprimeLienExecution(stDemande.pstLien);
  const platform::Ref pclDescription(new CDescriptionProjet(gpclApplication->m_nGenreExecution));
  const CXSerialBuffer buffer(donnees.pDonnees(), donnees.nTaille());
  if (!pclDescription->bLit(buffer, nullptr, pclErreur, pszGetNom())) return false;
  pclDescription->SetRepertoire(m_repertoire.c_str(), false);
  m_pclDescription = pclDescription;
  return true;
}

bool CContexteComposant::bDemarreComposant(CXError* pclErreur) {
  CKVLChargee& kvl = *pclKVLPropre();
  InitialiseBrouilleur(pszGetNom());
  if (!bChargeDescription(pclErreur) ||
      !bOuvreAnalyseContexte(kvl.bDrapeau(DK_ANALYSE_PROPRE) ? m_pclDescription.get() : nullptr,
                             m_reference.nDeplacement ? kAnalyseDeplacee : kAnalysePropre, pclErreur) ||
      !bPrepareEnfants(nullptr) || !bEnregistreKVL(*this, kvl, pclErreur)) {
    return false;
  }
  kvl.LibereFichier(MF_REND);
  return bDemarre(pclErreur);
}

// What it is

CContexteVM* CContexteComposant::pclGetContexteParent() {
  return m_pclParent ? m_pclParent : &gpclApplication->m_clContexte;
}
const char* CContexteComposant::pszGetNamespace() {
  return pclKVLPropre()->Entete().tabTextes[TK_NAMESPACE].psz();
}
const char* CContexteComposant::pszGetAssemblage() {
  return pclKVLPropre()->Entete().tabTextes[TK_ASSEMBLAGE].psz();
}
bool CContexteComposant::bOptionBibliotheque() {
  return pclKVLPropre()->bDrapeau(DK_REND_FICHIER);
}

void CContexteComposant::GetIdentifiantLibrairie(CXSz& szIdentifiant) {
  char szGuid[33];
  GuidVersTexte(pclKVLPropre()->Entete().guid, szGuid);
  szIdentifiant = CXSz(szGuid);
}

void CContexteComposant::GetInfoComposant(uint32_t nInfo, CValeurDynamique& info) {
  DecritComposant(*pclKVLPropre(), m_reference, nInfo, info);
}

/// The numbers are the constants piNomProjet and so on.
void CContexteComposant::GetInfoProjet(uint32_t nInfo, CValeurDynamique& info) {
  const auto SetTexteKVL = [&](int nTexte) {
    DynSetChaine(info, pclKVLPropre()->Entete().tabTextes[nTexte].psz());
  };
  switch (nInfo) {
    case 2:
      return DynSetChaine(info, m_pclDescription ? m_pclDescription->szTexteI.psz() : "");
    case 3: {
      const std::string analyse = m_pclDescription ? m_pclDescription->ConstruitCheminAnalyse() : "";
      return DynSetChaine(info, std::string(DecoupeChemin(analyse).nom).c_str());
    }
    case 4:
      return SetTexteKVL(TK_EMAIL);
    case 5:
      return SetTexteKVL(TK_INTERNET);
    case 8:
      return SetTexteKVL(TK_DONNEES_CC);
    case 16:
      return DynSetChaine(info, m_pclDescription ? m_pclDescription->szNom.psz() : pszGetNom());
    case kGuid:
      return GetInfoComposant(nInfo, info);
    default:
      return gpclApplication->m_clContexte.GetInfoProjet(nInfo, info);
  }
}

uint32_t CContexteComposant::nGetPropriete(uint32_t nNumero) {
  if (!m_pclDescription) return nNumero == 3;
  const uint32_t nTexte = reinterpret_cast<uint32_t>(m_pclDescription->szTexteE.psz());
  switch (nNumero) {
    case 1:
      return m_pclDescription->nValeurE;
    case 2:
    case 6:
      return nTexte;
    case 3:
      return !m_pclDescription->nDrapeauF;
    case 4:
      return m_nOption ? 0 : nTexte;
    default:
      return 0;
  }
}

platform::Ref<CParametresRegionaux> CContexteComposant::pclGetObjetAnnexe(uint32_t nNation) {
  return m_pclDescription ? m_pclDescription->pclChercheParametresRegionaux(nNation)
                          : CContexteVM::pclGetObjetAnnexe(nNation);
}

// Its data: without an analysis of its own it works in that of its parent.

CQDCallback* CContexteComposant::pclChercheObjetPourCle(const CContexteThreadExec& thread, bool bParent) {
  CQDCallback* const pclDonnees = CContexteVM::pclChercheObjetPourCle(thread, bParent);
  if (pclDonnees || !bParent || !m_pclParent || pclKVLPropre()->bDrapeau(DK_ANALYSE_PROPRE))
    return pclDonnees;
  return m_pclParent->pclChercheObjetPourCle(thread, false);
}

CQDCallback* CContexteComposant::pclCreeObjetPourCle(CContexteThreadExec& thread, CXError* pclErreur) {
  return pclKVLPropre()->bDrapeau(DK_ANALYSE_PROPRE) ? CContexteVM::pclCreeObjetPourCle(thread, pclErreur)
                                                     : pclEmprunteDonnees(thread, pclErreur);
}
