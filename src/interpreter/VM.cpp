/*
 * Builds, links and destroys machines and answers simple questions about their state. Each machine
 * stands in a global list and, if it has a parent, in that parent's ring of children; one lock
 * guards both. A machine holds references to its parent, its related machines and its thread, and
 * gives them back at the very end of its destructor. State changes spread down the rings or across
 * the list as requests, which the run loop of each machine takes up.
 */
#include "interpreter/VM.h"

#include "elements/ObjetModule.h"
#include "foundation/Partage.h"
#include "host/Application.h"
#include "host/LienExecution.h"
#include "host/Timers.h"
#include "instructions/Instruction.h"
#include "interpreter/Diagnostics.h"
#include "interpreter/VMSecondaire.h"
#include "interpreter/errors/InfoErreur.h"
#include "interpreter/threads/ContexteThreadExec.h"
#include "platform/memory.h"
#include "project/contexts/ContexteVM.h"
#include "project/contexts/Origine.h"
#include "values/conversion/ArgumentsExternes.h"

// The parts of the object that component modules rely on.
static_assert(sizeof(IVM) == 4 && sizeof(IServicesValeur) == 4 && sizeof(CLienVM) == 12 &&
              sizeof(ITextePosition) == 4 && sizeof(IAppelModuleVM) == 4);

SRappelsHote* gpstRappelsHote = nullptr;
IDiagnostics* gpiDiagnostics = nullptr;

namespace {

// Recursive because FixeEtatVMFilles and Visite call themselves for the children while they hold
// it.
constinit std::recursive_mutex gVerrouListeVM;  // also of the rings of children
CVM* gpclVMs = nullptr;

/// Modes of the machines that component modules ask for, for their windows, pages and controls.
bool bModePourModule(uint32_t nMode) {
  return nMode == 1 || nMode == 2 || nMode == 4 || nMode == 11;
}
/// Those whose link the host does not know.
bool bModeDuMoteur(uint32_t nMode) {
  return nMode == 0 || (nMode >= 5 && nMode <= 7) || nMode == 10;
}

}  // namespace

CVM::CVM(const SOrigine& stOrigine)
    : m_ptabSuite(&gtabInstructionsV8),
      m_pclParent(stOrigine.pclParent),
      m_pclParentDescripteur(stOrigine.pclParentDescripteur),
      m_pclAutre(stOrigine.nMode == 2 ? nullptr : stOrigine.pclAutre),
      m_pclThread(stOrigine.pclThread),
      m_pstLien(stOrigine.pstLien) {
  m_stEtat.ptabInstructions = &gtabInstructionsV8;
  // The excluded mode depends on whether the origin names another machine: with one, mode 2 gives
  // false; without one, mode 11 does. Other modes give true.
  m_bLiaisonReference = stOrigine.nMode != (stOrigine.pclAutre ? 2 : 11);
  // These references keep the related machines alive as long as this one; the destructor releases
  // them in reverse order.
  for (CVM* pclVM : {m_pclParent, m_pclParentDescripteur, m_pclAutre}) {
    if (pclVM) pclVM->AddRef();
  }
  if (m_pclThread) m_pclThread->AddRef();
  if (bModePourModule(stOrigine.nMode)) PrendRappels();

  if (m_pstLien) {
    if (gpclApplication && !bModeDuMoteur(stOrigine.nMode)) RetireLienExecution(m_pstLien);
    const STLienExecution* const pstParent = m_pclParent ? m_pclParent->m_pstLien : nullptr;
    // In these two modes a link without a text of its own takes over the text and the word of the
    // parent's link.
    if ((stOrigine.nMode == 4 || stOrigine.nMode == 11) && pstParent && m_pstLien->szTexte.bEstVide()) {
      m_pstLien->szTexte = pstParent->szTexte;
      m_pstLien->nMot = pstParent->nMot;
    }
    for (int i = 0; i < 2; ++i) {
      m_tabMotsDescripteur[i] = m_pstLien->tabMotsDescripteur[i];
      // The words pass to the new machine, so they are cleared where they stood. The origin's
      // pointer is used because m_pclAutre is null in mode 2.
      for (CVM* pclVM : {m_pclParent, stOrigine.pclAutre}) {
        if (pclVM) pclVM->m_tabMotsDescripteur[i] = 0;
      }
    }
  }

  // Entered last, when the fields are set: from here on other threads can reach the machine
  // through the list or its parent's ring.
  const VerrouPartage verrou(gVerrouListeVM);
  if (m_pclParent) CLienVM::Attache(m_pclParent->m_clFilles);
  m_pclSuivante = gpclVMs;
  if (gpclVMs) gpclVMs->m_pclPrecedente = this;
  gpclVMs = this;
}

CVM::~CVM() {
  // From now on bEstDisponible answers no to whoever still asks.
  m_nMarqueValide = 0;
  m_bFermeture = true;
  // Starting from 1, a balanced AddRef and Release goes to 2 and back, and does not reach 0, which
  // would destroy the object a second time.
  m_nReferences = 1;  // those who are told of the end may use it once more
  ArreteTimersVM(*this);
  {
    // Unlinked before its parts are freed, so that a walk over the list or the ring cannot meet a
    // half-destroyed machine.
    const VerrouPartage verrou(gVerrouListeVM);
    (m_pclPrecedente ? m_pclPrecedente->m_pclSuivante : gpclVMs) = m_pclSuivante;
    if (m_pclSuivante) m_pclSuivante->m_pclPrecedente = m_pclPrecedente;
    CLienVM::Detache();
  }
  m_piAppel->DetruitChaine();
  VideIdentifiantsMemorises();
  VideAppelsDifferes();
  LiberePorteursTemporaires(*this);
  for (IObjetCompte* piObjet : m_tabReferencesModules) {
    if (piObjet) piObjet->Release();
  }
  for (const SAttente& stAttente : {m_stException, m_stErreur}) {
    for (CContexteExecution* pclContexte : {stAttente.pclRetenu, stAttente.pclEnAttente}) {
      if (pclContexte) pclContexte->Release();
    }
  }
  while (m_pstEtatsLibres) delete std::exchange(m_pstEtatsLibres, m_pstEtatsLibres->pstSauve);
  delete m_pstLien;
  LiberePile();
  // Released after the machine's own parts, so that parent and related machines are still there
  // while those are taken down.
  for (CVM* pclVM : {m_pclAutre, m_pclParentDescripteur, m_pclParent}) {
    if (pclVM) pclVM->Release();
  }
  if (m_pclThread) m_pclThread->Release();
}

void CVM::PrendRappels() {
  SRappelsHote stAucun;
  SRappelsHote& stHote = gpstRappelsHote ? *gpstRappelsHote : stAucun;
  // The tree is moved out of the host's record: it serves one machine, and the next one finds none
  // unless the host sets another.
  m_pclRappels = std::move(stHote.pclArbre);
  if (m_pclRappels) {
    // A session given by the tree goes before the host's own.
    m_stRappel = {m_pclRappels->m_pfnRappel, m_pclRappels->m_pUtilisateur,
                  m_pclRappels->m_pclSession ? m_pclRappels->m_pclSession : stHote.pclSession};
    m_nDrapeauxCrochet |= 1;
  } else if (m_pclParent) {
    m_stRappel = m_pclParent->m_stRappel;
  }
  // Taken once like the tree: the exchange below leaves an empty callback in the host's record.
  if (!stHote.stCompatible.pfn) return;
  m_stRappelCompatible = std::exchange(stHote.stCompatible, {});
  m_stRappelCompatible.pclSession = stHote.pclSession;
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

// What component modules ask

int32_t CVM::bEstDisponible() {
  // The mark tells a living machine from one whose destructor has begun; the state must also be
  // the running one.
  return m_nMarqueValide == 0xFEDCBA98 && m_nEtat == kMarche;
}
int32_t CVM::nGetEtatExecution() {
  return m_nEtat;
}
CXError* CVM::pclGetErreur() {
  return &m_clErreur;
}
void* CVM::pclGetContexteBase() {
  return pclGetContexteBaseCourant(&m_clErreur);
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
void* CVM::pclCreeTableauSimple() {
  return pclCreeTableau(0);
}
int32_t CVM::bCrochetSansNotification() {
  return m_nDrapeauxCrochet & 1;
}

void CVM::EleveEtatExecution(int32_t nEtat) {
  // States only go up here, so a weaker request cannot undo a stronger one.
  if (nEtat > m_nEtat) SetEtatExecution(nEtat);
}

CVM* CVM::SetBitsOption(uint32_t nBits) {
  m_nOptions = nBits;
  return this;
}

void CVM::AbandonneAppel(uint32_t nArguments) {
  m_stOptions = {};
  Depile(nArguments);
}

uint32_t CVM::ActiveTraceProfil(uint32_t nPause) {
  // The argument works in reverse: 0 sets the trace bit, any other value clears it and leaves the
  // other bits alone.
  m_nDrapeauxTrace = nPause ? m_nDrapeauxTrace & ~1u : m_nDrapeauxTrace | 1;
  return 0;
}

// Relations

CContexteVM* CVM::pclContexteProjet() const {
  return m_pstLien && m_pstLien->pclOrigine ? m_pstLien->pclOrigine->m_pclContexte : nullptr;
}

STBlocCode* CVM::pclChercheBlocCodeContexte(const SCleCode& stCle) {
  // A search context set in the current state goes before the one of the project.
  CContexteVM* const pclContexte =
      m_stEtat.pclContexteRecherche ? m_stEtat.pclContexteRecherche : pclContexteProjet();
  return pclContexte ? pclContexte->pclTrouveBlocCode(stCle) : nullptr;
}

void CVM::FixeEtatVMFilles(int32_t nEtat, const CContexteThreadExec* pclThread) {
  const VerrouPartage verrou(gVerrouListeVM);
  // The ring closes on its head, m_clFilles, which is no machine: reaching it ends the loop, at
  // once when there are no children.
  for (CXNoeudListe* pclNoeud = m_clFilles.pclSuivant(); pclNoeud != &m_clFilles;
       pclNoeud = pclNoeud->pclSuivant()) {
    CVM& fille = static_cast<CVM&>(static_cast<CLienVM&>(*pclNoeud));
    // A child of another thread is passed over together with its own descendants.
    if (pclThread && fille.m_pclThread != pclThread) continue;
    fille.DemandeEtat(nEtat);
    // Null drops the thread condition: below a child that matched, every descendant gets the
    // state.
    fille.FixeEtatVMFilles(nEtat, nullptr);
  }
}

void CVM::DemandeThread(const CContexteThreadExec& thread, int32_t nEtat) {
  const VerrouPartage verrou(gVerrouListeVM);
  for (CVM* pclVM = gpclVMs; pclVM; pclVM = pclVM->m_pclSuivante) {
    if (pclVM->m_pclThread != &thread) continue;
    // With nEtat 0 no state is asked for; the machines of the thread are only made to call
    // platform::check at their next stop between instructions.
    if (nEtat) pclVM->DemandeEtat(nEtat);
    pclVM->PosteDemande(kDemandeThread);
  }
}

void CVM::Visite(CDumpVisitor& visiteur) {
  const VerrouPartage verrou(gVerrouListeVM);
  visiteur.VisiteLien(m_pstLien);
  visiteur.VisiteVM(*this);
  if (visiteur.bVisiteContextes()) {
    // Starts with the current state and follows the saved ones, so the innermost frame is visited
    // first.
    for (const SEtatContexte* pstEtat = &m_stEtat; pstEtat; pstEtat = pstEtat->pstSauve) {
      if (pstEtat->pclContexte) visiteur.VisiteContexte(*pstEtat->pclContexte);
    }
  }
  for (CXNoeudListe* pclNoeud = m_clFilles.pclSuivant(); pclNoeud != &m_clFilles;
       pclNoeud = pclNoeud->pclSuivant()) {
    static_cast<CVM&>(static_cast<CLienVM&>(*pclNoeud)).Visite(visiteur);
  }
}

// Errors

void CVM::SignaleAbsence(const char* pszOperation) {
  m_clErreur.SetErreur(1001);
  m_clErreur.AjouteInfoDevTexte(pszOperation);
  static_cast<void>(__bTraiteErreur(m_clErreur));
}

bool CVM::bEchec() {
  // A warning is raised to an error before it is processed; other levels stay as they are.
  if (m_clErreur.m_nNiveau == NE_AVERTISSEMENT) m_clErreur.m_nNiveau = NE_ERREUR;
  return __bTraiteErreur(m_clErreur);
}

int32_t CVMSecondaire::bInitContexteBase(int32_t) {
  // Only reports whether a data context is already there; none is created for a restored machine.
  return m_stEtat.pclContexteDonnees != nullptr;
}
void CVMSecondaire::Detruit(uint32_t nDrapeaux) {
  DetruitObjet(this, nDrapeaux);
}
