#include "project/contexts/projects/OrigineProjet.h"

#include "interpreter/VM.h"
#include "project/contexts/Collections.h"
#include "project/contexts/ContexteVM.h"
#include "project/contexts/components/Composants.h"
#include "project/description/elements/EltDescription.h"

COrigineReferenceSimple::COrigineReferenceSimple(uint32_t nCode, CEltDescriptionLiee& reference,
                                                 CContexteVM* pclContexte)
    : COrigine(nCode, reference.szNom.psz(), reference.szNom.psz(), &reference) {
  m_pclContexte = pclContexte;
}

bool COrigineReference::bChargeClassesProjet(CEnregistrementOrigine& record, CXError* pclErreur) {
  return ::bChargeClassesProjet(record, *m_pclReference, pclErreur);
}
bool COrigineReference::bChargeCollectionsProjet(CEnregistrementOrigine& record, CXError* pclErreur) {
  return ::bChargeCollectionsProjet(record, *m_pclReference, pclErreur);
}
bool COrigineReference::bChargeClassesKVL(CEnregistrementOrigine& record, CKVLChargee& kvl,
                                          CXError* pclErreur) {
  return ::bChargeClassesKVL(record, kvl, pclErreur);
}
bool COrigineReference::bChargeCollectionsKVL(CEnregistrementOrigine& record, CKVLChargee& kvl,
                                              CXError* pclErreur) {
  return ::bChargeCollectionsKVL(record, kvl, pclErreur);
}

void COrigineReference::Notifie(uint32_t nNoms, uint32_t nGenre, uint32_t nDynamique) {
  m_pclReference->ListeNoms(*reinterpret_cast<std::vector<const char*>*>(nNoms), nGenre, nDynamique);
}

bool COrigineProjet::bChargeComposantsDemarrage(CXError* pclErreur) {
  return bChargeComposantsContexte(*m_pclContexte, pclErreur);
}

bool COrigineProjet::bFermeEtape1(CXError* pclErreur) {
  if (!m_pclContexte->bExecuteCodeFermeture(pclErreur)) return false;
  m_pclContexte->m_pclVM->__ReinitialiseEtat();
  return bTermineCollections(*m_pclContexte, nullptr, pclErreur);
}
bool COrigineProjet::bFermeEtape2(CXError* pclErreur) {
  return m_pclContexte->m_clTypes.bTermineClassesModule(nullptr, *m_pclContexte->m_pclVM, pclErreur);
}
bool COrigineProjet::bFermeEtape3(CXError* pclErreur) {
  return m_pclContexte->bFermeOriginesEnfants(&COrigine::bFermeContexte, pclErreur);
}

bool COrigineProjet::bDonneesPropres() {
  return m_pclContexte->bAnalysePropre();
}

void COrigineProjet::DetruitContexte() {
  m_pclContexte->Detruit(1);
  m_pclContexte = nullptr;  // its machines could name it until now
}
