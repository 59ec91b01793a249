#include "project/ContexteExecution.h"

#include "foundation/Operations.h"
#include "foundation/Partage.h"

struct CContexteExecution::SBlocSauve {
  SBlocSauve* pstSuivant;
  stParcours parcours;
};

CContexteExecution::CContexteExecution(CModuleCode& module)
    : m_pPosition(module.pCode()), m_pDebutCode(module.pCode()), m_pclModule(&module) {
  module.AddRef();
}

CContexteExecution::~CContexteExecution() {
  if (m_eEtat != kVide) LibereLocales(m_pclVM);
  stParcours parcours;
  while (bDepileSauvegarde(parcours)) {
  }
  m_pclModule->Release();
}

void CContexteExecution::Detruit(uint32_t nDrapeaux) {
  DetruitObjet(this, nDrapeaux);
}

void CContexteExecution::AddRef() {
  AjouteReference(m_nReferences);
}
void CContexteExecution::Release() {
  if (nRetireReference(m_nReferences) == 0) Detruit(1);
}

void CContexteExecution::EmpileSauvegarde(const stParcours& parcours) {
  m_pstSauvegardes = new SBlocSauve{m_pstSauvegardes, parcours};
  ++m_nSauvegardes;
}

bool CContexteExecution::bDepileSauvegarde(stParcours& parcours) {
  SBlocSauve* const pstBloc = m_pstSauvegardes;
  if (!pstBloc) return false;
  parcours = pstBloc->parcours;
  m_pstSauvegardes = pstBloc->pstSuivant;
  delete pstBloc;
  return --m_nSauvegardes != 0;
}

int64_t CContexteExecution::i64GetIdentifiantObjet() {
  return m_pclModule->stCle().nObjet;
}
const SCleCode* CContexteExecution::pGetIdentite() {
  return &m_pclModule->stCle();
}
const char* CContexteExecution::pszGetNomElement() {
  return m_pclModule->pszNomElement();
}
const char* CContexteExecution::pszGetNomComplet() {
  return m_pclModule->pszNomComplet();
}
uint32_t CContexteExecution::nGetAttribut() {
  return m_pclModule->nAttribut();
}
uint32_t CContexteExecution::nGetIdentifiantCode() {
  return m_pclModule->stCle().nCode;
}
void CContexteExecution::ChargeTableLignes() {
  m_pclModule->ChargeTableLignes();
}
