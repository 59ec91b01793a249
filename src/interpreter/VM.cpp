#include "interpreter/VM.h"

#include "foundation/Partage.h"
#include "instructions/Instruction.h"
#include "interpreter/VMSecondaire.h"
#include "platform/memory.h"

// The parts of the object that component modules rely on.
static_assert(sizeof(IVM) == 4 && sizeof(IServicesValeur) == 4 && sizeof(CLienVM) == 12 &&
              sizeof(ITextePosition) == 4 && sizeof(IAppelModuleVM) == 4);

namespace {
constinit std::mutex gVerrouListeVM;
CVM* gpclVMs = nullptr;
}  // namespace

CVM::CVM(const SOrigine& stOrigine)
    : m_ptabSuite(&gtabInstructionsV8),
      m_pclParent(stOrigine.pclParent),
      m_pclParentDescripteur(stOrigine.pclParentDescripteur),
      m_pclAutre(stOrigine.nMode == 2 ? nullptr : stOrigine.pclAutre),
      m_pclThread(stOrigine.pclThread),
      m_pstLien(stOrigine.pstLien) {
  m_stEtat.ptabInstructions = &gtabInstructionsV8;
  m_bLiaisonReference = stOrigine.nMode != (stOrigine.pclAutre ? 2 : 11);
  for (CVM* pclVM : {m_pclParent, m_pclParentDescripteur, m_pclAutre}) {
    if (pclVM) pclVM->AddRef();
  }
  if (m_pclParent) CLienVM::Attache(m_pclParent->m_clFilles);

  const VerrouPartage verrou(gVerrouListeVM);
  m_pclSuivante = gpclVMs;
  if (gpclVMs) gpclVMs->m_pclPrecedente = this;
  gpclVMs = this;
}

CVM::~CVM() {
  m_nMarqueValide = 0;
  {
    const VerrouPartage verrou(gVerrouListeVM);
    (m_pclPrecedente ? m_pclPrecedente->m_pclSuivante : gpclVMs) = m_pclSuivante;
    if (m_pclSuivante) m_pclSuivante->m_pclPrecedente = m_pclPrecedente;
  }
  platform::release(m_pBase);
  CLienVM::Detache();
  for (CVM* pclVM : {m_pclAutre, m_pclParentDescripteur, m_pclParent}) {
    if (pclVM) pclVM->Release();
  }
}

uint32_t CVM::nGetVersion() {
  return 0x570014;
}
uint32_t CVM::nGetVersionCompatible() {
  return 0x60013;
}

void CVM::AddRef() {
  AjouteReference(m_nReferences);
}

int32_t CVM::Release() {
  const int32_t nReste = nRetireReference(m_nReferences);
  if (nReste == 0) Detruit(1);
  return nReste;
}

void CVM::Detruit(uint32_t nDrapeaux) {
  DetruitObjet(this, nDrapeaux);
}

int32_t CVM::bEstDisponible() {
  return m_nMarqueValide == 0xFEDCBA98 && m_nEtat == kMarche;
}
int32_t CVM::nGetEtatExecution() {
  return m_nEtat;
}
CXError* CVM::pclGetErreur() {
  return &m_clErreur;
}
STLienExecution* CVM::pclGetLienExecution() {
  return m_pstLien;
}
int32_t CVM::bMultithread() {
  return gbMultithread;
}
ITextePosition* CVM::piGetTextePosition() {
  return this;
}

void CVM::EleveEtatExecution(int32_t nEtat) {
  if (nEtat > m_nEtat) SetEtatExecution(nEtat);
}

CVM* CVM::SetBitsOption(uint32_t nBits) {
  m_nOptions = nBits;
  return this;
}

void CVM::SignaleAbsence(const char* pszOperation) {
  m_clErreur.SetErreur(1001);
  m_clErreur.AjouteInfoDevTexte(pszOperation);
  static_cast<void>(__bTraiteErreur(m_clErreur));
}

bool CVM::bEchec() {
  if (m_clErreur.m_nNiveau == NE_AVERTISSEMENT) m_clErreur.m_nNiveau = NE_ERREUR;
  return __bTraiteErreur(m_clErreur);
}

int32_t CVMSecondaire::bInitContexteBase(int32_t) {
  return m_stEtat.pclContexteDonnees != nullptr;
}
void CVMSecondaire::Detruit(uint32_t nDrapeaux) {
  DetruitObjet(this, nDrapeaux);
}
