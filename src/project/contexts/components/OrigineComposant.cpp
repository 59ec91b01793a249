#include "project/contexts/components/OrigineComposant.h"

#include "interpreter/VM.h"
#include "project/archives/RegistreKVL.h"
#include "project/contexts/ContexteVM.h"

COrigineComposantFusionne::COrigineComposantFusionne(uint32_t nCode, const char* pszNom, CKVLChargee& kvl)
    : COrigine(nCode, pszNom), m_kvl(kvl) {
  AjouteReferenceKVL(kvl);
}
COrigineComposantFusionne::~COrigineComposantFusionne() {
  LibereKVL(&m_kvl);
}

int32_t COrigineComposantFusionne::bSansDrapeau40000() {
  return m_kvl.bSansDrapeau40000();
}

int32_t COrigineComposantFusionne::bEstVMContexte(const CVM* pclVM) {
  return pclVM->pclContexteProjet() == m_pclContexte;
}

bool COrigineComposant::bRepondA(const STReferenceComposant& reference) const {
  return m_kvl.Entete().guid == reference.guid && m_szNom.bEgalSansCasse(reference.szNom.psz());
}

bool COrigineComposant::bFermeContexte(CXError* pclErreur) {
  return m_pclContexte->bExecuteFermeture(pclErreur);
}

bool COrigineComposant::bDonneesPropres() {
  return m_kvl.bDrapeau(DK_ANALYSE_PROPRE);
}

void COrigineComposant::DetruitContexte() {
  m_pclContexte->Detruit(1);
  m_pclContexte = nullptr;  // its machines could name it until now
}

ILienComposant* COrigineComposant::piGetLienParent() {
  CContexteVM* const pclParent = m_pclContexte->m_pclParent;
  return pclParent ? static_cast<ILienComposant*>(pclParent->m_pclOrigine->pGetInterfaceLien()) : nullptr;
}
