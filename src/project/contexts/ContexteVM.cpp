/*
 * Holds what one program context needs to run: a machine and data context per thread, its code,
 * its libraries and the contexts below it. bCreeMoteur makes the first machine and has to succeed
 * before code can run; VMCourante then picks the machine of the calling thread and makes one on
 * first need. bExecuteFermeture runs the closing code, while LibereTout frees things in a fixed
 * order: objects and globals, data and children, machines, libraries. A lock common to all
 * contexts guards the lookups by thread.
 */
#include "project/contexts/ContexteVM.h"

#include <algorithm>
#include <atomic>
#include <mutex>

#include "foundation/Partage.h"
#include "foundation/errors/Error.h"
#include "host/Application.h"
#include "host/ContexteDonnees.h"
#include "host/LienExecution.h"
#include "interpreter/Diagnostics.h"
#include "interpreter/VM.h"
#include "interpreter/calls/RechercheProcedure.h"
#include "interpreter/threads/ContexteThreadExec.h"
#include "interpreter/threads/GestionnaireThreads.h"
#include "project/archives/RegistreKVL.h"
#include "project/code/DescripteurElement.h"
#include "project/contexts/Collections.h"
#include "project/contexts/MessagesTraduits.h"
#include "project/contexts/Origine.h"
#include "project/contexts/components/Composants.h"
#include "project/description/DescriptionProjet.h"

namespace {

// The first context gets 1; with its 16 bits the counter wraps to 0 after 65535.
std::atomic<uint16_t> gwInstances = 0;
// Recursive because pszGetNomComplet asks the parent for its name while holding it.
constinit std::recursive_mutex gVerrouContextes;  // of the tables of threads, names and contexts

constexpr uint32_t kCodeFermeture = 0x30002;

template <class T>
void Libere(T*& pObjet) {
  // The pointer is null before Release runs, so code that it triggers does not meet a dying object
  // here.
  if (T* const pAncien = std::exchange(pObjet, nullptr)) pAncien->Release();
}

}  // namespace

CContexteVM::CContexteVM(COrigine* pclOrigine, CContexteVM* pclParent)
    : m_pclOrigine(pclOrigine),
      m_pclParent(pclParent),
      m_clTypes(this),
      m_bSansDemarrage(pclParent && pclParent->m_bSansDemarrage),
      m_wInstance(++gwInstances) {}

// Releases none of the raw references such as m_pclVM; LibereTout does that and has to run before.
CContexteVM::~CContexteVM() = default;

// What it is

CDescriptionProjet* CContexteVM::pclGetDescription() {
  return m_pclDescription.get();
}

/// Every error asks for it, on whatever thread it happens.
const char* CContexteVM::pszGetNomComplet() {
  const VerrouPartage verrou(gVerrouContextes);
  // Built once and then kept: parent "A" and own name "B" give "A.B", and without a parent name
  // just "B". While both are empty nothing is kept, so a name that is set later is still picked
  // up.
  if (m_szNomComplet.bEstVide()) {
    const char* const pszParent = m_pclParent ? m_pclParent->pszGetNomComplet() : "";
    const char* const pszNom = pszGetNom();
    if (*pszParent || *pszNom) m_szNomComplet.AffecteConcatene(pszParent, *pszParent ? "." : "", pszNom);
  }
  return m_szNomComplet.psz();
}

void CContexteVM::GetIdentifiantLibrairie(CXSz& szIdentifiant) {
  szIdentifiant = {};
}

const char* CContexteVM::pszGetRepertoire() {
  return gpclApplication ? gpclApplication->m_clContexte.m_repertoire.c_str() : "";
}

void CContexteVM::GetInfoProjet(uint32_t nInfo, CValeurDynamique& info) {
  if (gpclApplication) gpclApplication->m_clContexte.GetInfoProjet(nInfo, info);
}

void* CContexteVM::pGetInfo(uint32_t nInfo, void* pArgument) {
  // The option's value itself travels in the pointer, which must not be dereferenced. A context
  // without a description passes even this question to its parent.
  if (nInfo == 1 && m_pclDescription) return reinterpret_cast<void*>(m_pclDescription->nOptionTXW);
  return m_pclParent ? m_pclParent->pGetInfo(nInfo, pArgument) : nullptr;
}

platform::Ref<CParametresRegionaux> CContexteVM::pclGetObjetAnnexe(uint32_t nNation) {
  if (m_pclParent) return m_pclParent->pclGetObjetAnnexe(nNation);
  CDescriptionProjet* const pclDescription =
      gpclApplication ? gpclApplication->m_clContexte.pclGetDescription() : nullptr;
  return pclDescription ? pclDescription->pclChercheParametresRegionaux(nNation) : nullptr;
}

bool CContexteVM::bSetOption(uint32_t nOption, uint32_t nValeur) {
  if (nOption != 5) return false;
  m_nOption = nValeur;
  return true;
}

// Its code

STBlocCode* CContexteVM::pclTrouveBlocCode(const SCleCode& stCle) {
  return m_clCode.pstChercheBloc(stCle);
}

ReponseCode CContexteVM::pclCreeContexteExecution(const SCleCode& stCle, CContexteExecution** ppclContexte,
                                                  CXError* pclErreur) {
  return nCreeContexteExecution(pclTrouveBlocCode(stCle), ppclContexte, pclErreur);
}

/// Its own code first, then that of the contexts below.
bool CContexteVM::bChercheBlocProcedure(STRechercheProcedure& stRecherche) {
  const char* const pszPrefixe = stRecherche.pszPrefixe ? stRecherche.pszPrefixe : "";
  stRecherche.pstBloc = m_clCode.pstChercheBlocQualifie(stRecherche.pszNom, pszPrefixe);
  stRecherche.pclContexte = this;
  if (stRecherche.pstBloc) return true;
  // The false leaves shared components out. The first child that knows the procedure wins, in list
  // order, and the mark lets the caller tell its code from the context's own.
  for (CContexteVM* const pclContexte : tabContextesEnfants(false)) {
    if (!pclContexte->bChercheBlocCodeCle(stRecherche)) continue;
    stRecherche.pclContexte = pclContexte;
    stRecherche.bDansComposant = true;
    return true;
  }
  return false;
}

void CContexteVM::InitialiseBrouilleur(const char* pszNom) {
  CXSz szIdentifiant;
  GetIdentifiantLibrairie(szIdentifiant);
  char szCle[512];
  // Instance 10 appears as 0A. snprintf cuts the text to 511 characters and ends it with a zero,
  // so a very long name loses its tail.
  snprintf(szCle, sizeof szCle, "ctx:%s-%02X/%s.", szIdentifiant.psz(), nGetNumeroInstance(), pszNom);
  m_clBrouilleur.DeriveEtatPropre(szCle);
}

void CContexteVM::ListeComposantsContexte(CXSz& szListe) {
  std::string liste;
  for (STReferenceComposant& reference : m_tabComposants) {
    LitLocalisationComposant(nullptr, *this, reference, "General");
    if (!liste.empty()) liste += "\r\n";
    liste.append(reference.szNom.psz()).append("\t").append(reference.szChemin.psz()).append("\t");
  }
  szListe = CXSz(liste.c_str());
}

// Its life

bool CContexteVM::bCreeMoteur(void* pclTrace, CXError* pclErreur) try {
  CContexteThreadExec* const pclThread = gpclApplication->m_pclThread;
  auto pstLien = std::make_unique<STLienExecution>();
  pstLien->pclOrigine = m_pclOrigine;
  pstLien->piLien = m_pclOrigine->pGetInterfaceLien();
  pstLien->pclCollections = &m_tabObjetsCollections;
  pstLien->pclTrace = pclTrace;
  // With room made in advance, the insertion in AjouteVMPourCle needs no memory.
  m_tabThreads.reserve(4);
  m_pclVM = new CVM({.pclThread = pclThread, .nMode = 7, .pstLien = pstLien.release()});
  // This reference is m_pclVM's own; AjouteVMPourCle takes a second one for the table.
  // __LibereObjets gives back both.
  m_pclVM->AddRef();
  AjouteVMPourCle(*m_pclVM, *pclThread);
  if (m_pclVM->__bReservePile()) return true;
  if (pclErreur) pclErreur->Copie(m_pclVM->m_clErreur);
  return false;
} catch (const std::bad_alloc&) {
  if (pclErreur) pclErreur->SetErreur(1058);
  return false;
}

bool CContexteVM::bDemarre(CXError* pclErreur) {
  if (m_bSansDemarrage) return true;
  CVM& vm = VMCourante();
  int32_t bExecute = 0;
  if (!vm.bExecuteCode(0, 0, m_nCodeDemarrage, pclErreur, 0, &bExecute)) return false;
  m_bDemarre = true;
  if (vm.bExecuteAppelsDifferes(2)) return true;
  if (pclErreur && pclErreur != &vm.m_clErreur) pclErreur->Copie(vm.m_clErreur);
  return false;
}

/// The end of the program has stopped the machine.
bool CContexteVM::bExecuteCodeFermeture(CXError* pclErreur) {
  if (!gstFinProgramme.bCodeFermeture) return true;
  m_pclVM->SetEtatExecution(kMarche);
  int32_t bExecute = 0;
  return m_pclVM->bExecuteCode(0, 0, kCodeFermeture, pclErreur, 0, &bExecute);
}

bool CContexteVM::bExecuteFermeture(CXError* pclErreur) {
  // The flag is set first, so closing code that asks for the closing again does not start a second
  // round; a later call answers true at once.
  if (std::exchange(m_bFermeture, true) || !m_pclVM) return true;
  const auto bEnfants = [&](auto pfnEtape) { return bFermeOriginesEnfants(pfnEtape, pclErreur); };
  if (!bExecuteCodeFermeture(pclErreur)) return false;
  m_pclVM->__ReinitialiseEtat();
  // Each step runs only if the one before succeeded: collections end before classes, and the
  // children go through their own steps in between, last child first.
  return bTermineCollections(*this, nullptr, pclErreur) && bEnfants(&COrigine::bFermeEtape1) &&
         m_clTypes.bTermineClassesModule(nullptr, *m_pclVM, pclErreur) && bEnfants(&COrigine::bFermeEtape2) &&
         bEnfants(&COrigine::bFermeContexte) && bEnfants(&COrigine::bFermeEtape3);
}

void CContexteVM::Termine() {
  if (std::exchange(m_bTermine, true)) return;
  for (IObjetCompte*& piObjet : m_tabObjets) Libere(piObjet);
  // Globals and types go while m_pclVM still exists, as LibereLocales is given the machine.
  DetruitObjetsCollections(*this, nullptr);
  m_clTypes.RetireTypes(nullptr);
  TermineEnfants();
}

/// Its machine is still needed for this, so it goes first.
void CContexteVM::__LibereRessources() {
  if (CQDCallback* const pclDonnees = std::exchange(m_pclDonnees, nullptr)) pclDonnees->Release(m_pclVM);
  // These are plain pointers, which may lead to the children destroyed below, so they go first.
  m_tabAccessibles.clear();
  while (!m_tabEnfants.empty()) {
    const std::unique_ptr<COrigine> pclEnfant = std::move(m_tabEnfants.back());
    // Out of the list before it is destroyed, so that a walk over the children no longer meets it.
    m_tabEnfants.pop_back();
    pclEnfant->DetruitContexte();
  }
  m_tabComposants.clear();
  m_tabCollections.clear();
  m_tabMessages.clear();
}

void CContexteVM::__LibereObjets() {
  Libere(m_pclVM);
  while (!m_tabThreads.empty()) {
    const SEntreeThread stEntree = m_tabThreads.back();
    m_tabThreads.pop_back();
    if (stEntree.pclDonnees) stEntree.pclDonnees->Release(stEntree.pclVM);
    stEntree.pclVM->Release();
  }
}

/// Destructors and objects still find the code, the code its libraries.
void CContexteVM::LibereTout() {
  Termine();
  __LibereRessources();
  __LibereObjets();
  LibereBibliotheques();
}

// Its threads

SEntreeThread* CContexteVM::pstEntree(const CContexteThreadExec& thread) {
  // The lock has to be held as long as the pointer is used, since an insertion or removal can move
  // the entries.
  const auto trouvee = std::ranges::find(m_tabThreads, &thread, &SEntreeThread::pclThread);
  return trouvee == m_tabThreads.end() ? nullptr : &*trouvee;
}

CVM* CContexteVM::pclGetVMPourCle(CContexteThreadExec* pclThread) try {
  const VerrouPartage verrou(gVerrouContextes);
  if (const SEntreeThread* const pstTrouvee = pstEntree(*pclThread)) return pstTrouvee->pclVM;
  if (!m_pclVM) return nullptr;
  // Reserved before the machine exists: if memory for the table runs out, it does so here, and the
  // insertion below cannot lose a finished machine.
  m_tabThreads.reserve(m_tabThreads.size() + 1);
  CVM* const pclVM = pclCreeVMThread(*m_pclVM, *pclThread);
  if (!pclVM) return nullptr;
  pclVM->m_pclVariables = m_pclVM->m_pclVariables;
  // No AddRef, unlike in AjouteVMPourCle: the table takes over the reference of the new machine,
  // which RetireCle or __LibereObjets gives back.
  m_tabThreads.push_back({pclThread, pclVM});
  return pclVM;
} catch (const std::bad_alloc&) {
  return nullptr;
}

// bCreeMoteur must have made m_pclVM. That machine serves in single-thread mode, without a thread
// manager and on its own thread, and is the fallback when the calling thread is unknown or gets no
// machine.
CVM& CContexteVM::VMCourante() {
  CGestionnaireThreads* const pclThreads = gpclGestionnaireThreads;
  if (gbMonoThread || !pclThreads || m_pclVM->m_pclThread->bThreadCourant()) return *m_pclVM;
  CContexteThreadExec* pclThread = nullptr;
  {
    // Left before pclGetVMPourCle takes gVerrouContextes, so this method does not hold both locks
    // at once.
    const std::lock_guard verrou(pclThreads->m_clVerrou);
    const auto trouve =
        std::ranges::find_if(pclThreads->m_tabThreads, [](const auto* pcl) { return pcl->bThreadCourant(); });
    if (trouve != pclThreads->m_tabThreads.end()) pclThread = *trouve;  // it stays while it runs this
  }
  CVM* const pclVM = pclThread ? pclGetVMPourCle(pclThread) : nullptr;
  return pclVM ? *pclVM : *m_pclVM;
}

void CContexteVM::AjouteVMPourCle(CVM& vm, CContexteThreadExec& thread) {
  const VerrouPartage verrou(gVerrouContextes);
  if (pstEntree(thread)) return;
  m_tabThreads.push_back({&thread, &vm});
  vm.AddRef();
}

void CContexteVM::RetireCle(const CContexteThreadExec& thread) {
  SEntreeThread stEntree;
  {
    const VerrouPartage verrou(gVerrouContextes);
    SEntreeThread* const pstTrouvee = pstEntree(thread);
    if (!pstTrouvee) return;
    // Copied and erased under the lock, then released outside it: the data context first, because
    // its Release still needs the machine.
    stEntree = *pstTrouvee;
    m_tabThreads.erase(m_tabThreads.begin() + (pstTrouvee - m_tabThreads.data()));
  }
  if (stEntree.pclDonnees) stEntree.pclDonnees->Release(stEntree.pclVM);
  stEntree.pclVM->Release();
}

void CContexteVM::RetireCleArbre(const CContexteThreadExec& thread) {
  for (CContexteVM* const pclContexte : tabContextesEnfants(true)) pclContexte->RetireCleArbre(thread);
  RetireCle(thread);
}

// The result is borrowed: a caller that keeps it adds a reference. The thread's entry in this
// context comes first, then the children in depth, which are asked after the lock is left.
CQDCallback* CContexteVM::pclChercheObjetPourCle(const CContexteThreadExec& thread, bool) {
  {
    const VerrouPartage verrou(gVerrouContextes);
    const SEntreeThread* const pstTrouvee = pstEntree(thread);
    if (pstTrouvee && pstTrouvee->pclDonnees) return pstTrouvee->pclDonnees;
  }
  for (CContexteVM* const pclContexte : tabContextesEnfants(false)) {
    if (auto* const pclDonnees = pclContexte->pclChercheObjetPourCle(thread, false)) return pclDonnees;
  }
  return nullptr;
}

/// The database module is never called under the lock.
CQDCallback* CContexteVM::pclGetObjetPourCle(CContexteThreadExec& thread, CXError* pclErreur) {
  CVM* pclVM = nullptr;
  CQDCallback* pclParent = nullptr;
  {
    const VerrouPartage verrou(gVerrouContextes);
    if (const SEntreeThread* const pstTrouvee = pstEntree(thread)) {
      if (pstTrouvee->pclDonnees) return pstTrouvee->pclDonnees;
      pclVM = pstTrouvee->pclVM;
    }
    // Climbs to the nearest parent thread with data. For C below B below A, where only A has data,
    // C's are derived from A's.
    for (const auto* pcl = thread.m_pclParent; pclVM && pcl && !pclParent; pcl = pcl->m_pclParent) {
      const SEntreeThread* const pstParent = pstEntree(*pcl);
      if (pstParent) pclParent = pstParent->pclDonnees;
    }
  }
  if (!pclVM) {  // the thread runs none of this code: the first one serves
    // This relies on the entry that bCreeMoteur made for the machine's own thread: with it the
    // inner call goes past this branch, and pclGardeDonnees can fill m_pclDonnees.
    if (!m_pclDonnees && m_pclVM) pclGetObjetPourCle(*m_pclVM->m_pclThread, pclErreur);
    return m_pclDonnees;
  }
  CQDCallback* pclDonnees = pclChercheObjetPourCle(thread, true);
  if (pclDonnees) {
    // Shared with the context below that holds it, so the table here needs a reference of its own.
    pclDonnees->AddRef();
  } else if (pclParent) {
    pclDonnees = pclParent->pclCreeContexteDerive(nullptr, pclVM, 0);
  } else {
    pclDonnees = pclCreeObjetPourCle(thread, pclErreur);
  }
  return pclDonnees ? pclGardeDonnees(thread, pclDonnees) : nullptr;
}

/// Takes over the reference. The first one also serves the context's own machine.
CQDCallback* CContexteVM::pclGardeDonnees(const CContexteThreadExec& thread, CQDCallback* pclDonnees) {
  const VerrouPartage verrou(gVerrouContextes);
  pstEntree(thread)->pclDonnees = pclDonnees;
  if (!m_pclDonnees) {
    // A second reference, for m_pclDonnees, which __LibereRessources gives back.
    pclDonnees->AddRef();
    m_pclDonnees = pclDonnees;
    m_pclVM->m_stEtat.pclContexteDonnees = pclDonnees;
  }
  return pclDonnees;
}

CQDCallback* CContexteVM::pclCreeObjetPourCle(CContexteThreadExec& thread, CXError* pclErreur) {
  return gpclApplication->pclCreeContexteQD(pclGetDescription(), this, &thread, pclErreur);
}

void CContexteVM::VisiteVMContexte(CDumpVisitor& visiteur) {
  VisiteVM(visiteur);
}

void CContexteVM::VisiteVM(CDumpVisitor& visiteur) {
  if (visiteur.bVisiteVM() && m_pclVM) m_pclVM->Visite(visiteur);
  for (CContexteVM* const pclContexte : tabContextesEnfants(true)) pclContexte->VisiteVMContexte(visiteur);
}

void CContexteVM::FixeEtatVM(int32_t nEtat) {
  for (CContexteVM* const pclContexte : tabContextesEnfants(true)) pclContexte->FixeEtatVM(nEtat);
  if (!m_pclVM) return;
  m_pclVM->FixeEtatVMFilles(nEtat, nullptr);
  m_pclVM->DemandeEtat(nEtat);
}

// The contexts below

std::vector<CContexteVM*> CContexteVM::tabContextesEnfants(bool bPartages) const {
  // The answer is a copy, so callers can call into the contexts without holding the lock. Only the
  // application's context adds the shared components. Origins that lead back to this context are
  // left out, as they would make the walks down the tree endless.
  std::vector<CContexteVM*> tabContextes;
  if (bPartages && gpclApplication && this == &gpclApplication->m_clContexte) {
    tabContextes = gpclApplication->m_clComposantsPartages.tabContextes();
  }
  const VerrouPartage verrou(gVerrouContextes);
  for (const auto& pclEnfant : m_tabEnfants) {
    if (pclEnfant->m_pclContexte != this) tabContextes.push_back(pclEnfant->m_pclContexte);
  }
  return tabContextes;
}

COrigine& CContexteVM::AjouteOrigine(std::unique_ptr<COrigine> pclOrigine) {
  const VerrouPartage verrou(gVerrouContextes);
  m_tabAccessibles.push_back(pclOrigine.get());
  return *m_tabEnfants.emplace_back(std::move(pclOrigine));
}

std::unique_ptr<COrigine> CContexteVM::RetireOrigine(const COrigine& origine) {
  const VerrouPartage verrou(gVerrouContextes);
  // Removed from here even when it is no child, in which case the answer is null. Otherwise the
  // caller becomes the owner.
  std::erase(m_tabAccessibles, &origine);
  const auto trouvee = std::ranges::find(m_tabEnfants, &origine, &std::unique_ptr<COrigine>::get);
  if (trouvee == m_tabEnfants.end()) return nullptr;
  std::unique_ptr<COrigine> pclRetiree = std::move(*trouvee);
  m_tabEnfants.erase(trouvee);
  return pclRetiree;
}

void CContexteVM::AjouteAccessible(COrigine& origine) {
  const VerrouPartage verrou(gVerrouContextes);
  m_tabAccessibles.push_back(&origine);
}

void CContexteVM::OublieAccessible(const COrigine& origine) {
  // AjouteAccessible may have put the pointer into contexts further down, so the whole tree drops
  // it.
  for (CContexteVM* const pclContexte : tabContextesEnfants(true)) pclContexte->OublieAccessible(origine);
  const VerrouPartage verrou(gVerrouContextes);
  std::erase(m_tabAccessibles, &origine);
}

COrigine* CContexteVM::pclChercheComposantCharge(const char* pszNom) {
  {
    const VerrouPartage verrou(gVerrouContextes);
    for (COrigine* const pclOrigine : m_tabAccessibles) {
      if (pclOrigine->m_szNom.bEgalSansCasse(pszNom)) return pclOrigine;
    }
  }
  return bEstNomme(pszNom) ? m_pclOrigine : nullptr;
}

bool CContexteVM::bPrepareEnfants(void* pArgument) {
  return std::ranges::all_of(m_tabEnfants, [&](const auto& pclEnfant) {
    return pclEnfant->m_pclContexte == this || pclEnfant->m_pclContexte->bPrepare(pArgument, 1);
  });
}

bool CContexteVM::bFermeOriginesEnfants(bool (COrigine::*pfnEtape)(CXError*), CXError* pclErreur) {
  return std::all_of(m_tabEnfants.rbegin(), m_tabEnfants.rend(),
                     [&](const auto& pclEnfant) { return ((*pclEnfant).*pfnEtape)(pclErreur); });
}

void CContexteVM::TermineEnfants() {
  for (auto enfant = m_tabEnfants.rbegin(); enfant != m_tabEnfants.rend(); ++enfant) {
    if ((*enfant)->m_pclContexte) (*enfant)->m_pclContexte->Termine();
  }
}

// Its libraries

uint32_t CContexteVM::AjouteKVL(CKVLChargee& kvl, COrigine& origine, uint32_t nSource) {
  // Appended, without looking for a free entry as nPlace does; in an empty list it becomes number
  // 0, the context's own library.
  m_tabKVL.push_back({&kvl, &origine, nSource});
  OublieObjetKVL();
  return m_tabKVL.size() - 1;
}

/// An archive that others still use forgets what it knew of the context's code.
void CContexteVM::LibereBibliotheques() {
  const uint32_t nCle = reinterpret_cast<uint32_t>(&m_clCode);
  for (const SEntreeKVL& stKVL : std::exchange(m_tabKVL, {})) {
    if (!stKVL.pclKVL) continue;
    // The key is an address that a later context can get again, so no index may stay behind under
    // it.
    for (STElementKVL* const pclElement : stKVL.pclKVL->tabElements()) pclElement->nRetireIndexCache(nCle);
    LibereKVL(stKVL.pclKVL);
  }
}

void CContexteVM::OublieObjetKVL() {
  // Slot 0 holds an object that depends on the list of libraries, hence the call after each change
  // of that list.
  Libere(m_tabObjets[0]);
}

bool CContexteVM::bLitListeComposants(CKVLChargee& kvl, CXError* pclErreur) {
  // The leading :: picks the free function; without it the name would mean this method.
  if (::bLitListeComposants(m_tabComposants, kvl.Entete().tabBlocs[1])) return true;
  if (pclErreur) pclErreur->SetErreur(1029, kvl.pszGetNomFichier());
  return false;
}
