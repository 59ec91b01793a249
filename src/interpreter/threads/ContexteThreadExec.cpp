/*
 * Lets other threads suspend, resume, wake or stop a thread that runs compiled code, and lets that
 * thread wait without missing them. PosteCommande sets an event, posts a command message and
 * resumes the thread; nAttend, on which the thread's waits are built, takes that message and
 * returns early. A suspension is kept in m_bSuspendu, apart from m_nEtat, so that it does not
 * overwrite what the thread was doing.
 */
#include "interpreter/threads/ContexteThreadExec.h"

#include <algorithm>
#include <chrono>
#include <new>
#include <string>
#include <vector>

#include "foundation/strings/locale/Pliage.h"
#include "host/ComposantsFramework.h"
#include "interpreter/VM.h"
#include "interpreter/threads/GestionnaireThreads.h"
#include "platform/errors.h"
#include "platform/messages.h"

using platform::Event;
using platform::Ref;
using platform::Waitable;

namespace {

constinit std::atomic<uint32_t> gnNumeroThread = 0;

Ref<Event> hEvenement(bool bReste) {
  Ref<Event> hEvenement = platform::event(bReste, false);
  if (!hEvenement) throw std::bad_alloc();
  return hEvenement;
}

/// After a refusal of the system.
bool bRefuse(CXError* pclErreur) {
  // Read first, since the calls below could change the system's last error.
  const uint32_t nErreurSysteme = platform::last_error();
  if (pclErreur) {
    pclErreur->SetErreur(2901);
    pclErreur->SetErreurSysteme(nErreurSysteme);
  }
  return false;
}

}  // namespace

CContexteThreadExec::CContexteThreadExec(const char* pszNom, CContexteThreadExec* pclParent)
    : m_wNumero(++gnNumeroThread),
      m_pclParent(pclParent),
      m_szNom(pszNom),
      m_hArret(hEvenement(true)),
      m_hCommande(hEvenement(false)),
      m_hPropre(hEvenement(false)) {
  std::string nomReplie(m_szNom.nLongueur() + 1, 0);
  nNormaliseSz(-1, PL_ACCENTS | PL_CASSE, nomReplie.data(), nomReplie.size(), m_szNom.psz(), true);
  m_szNomReplie.Affecte(nomReplie.c_str());
  // Last in the constructor: if something above throws, the destructor does not run, and a
  // reference taken earlier would keep the parent alive for good.
  if (m_pclParent) m_pclParent->AddRef();
}

CContexteThreadExec::~CContexteThreadExec() {
  if (m_pclComposants) m_pclComposants->Detruit(1);
  platform::set(*m_hArret);
  if (m_pclParent) m_pclParent->Release();
}

void CContexteThreadExec::Termine() {
  // State and event come before Release, which may delete the object.
  m_nEtat = kTermine;
  platform::set(*m_hArret);
  Release();
}

void CContexteThreadExec::SetThread(Ref<platform::Thread> hThread) {
  m_nThread = platform::thread_id(*hThread);
  m_hThread = std::move(hThread);
}

// From other threads

bool CContexteThreadExec::bSuspend(CXError* pclErreur) {
  if (m_bSuspendu.exchange(true)) return true;
  if (!platform::suspend(*m_hThread)) {
    m_bSuspendu = false;
    return bRefuse(pclErreur);
  }
  CVM::DemandeThread(*this, 0);
  return true;
}

bool CContexteThreadExec::bReprend(CXError* pclErreur) {
  if (!m_bSuspendu) return true;
  if (!platform::resume(*m_hThread)) return bRefuse(pclErreur);
  m_bSuspendu = false;
  platform::set(*m_hPropre);  // it was passed over in the queues of locks
  return true;
}

bool CContexteThreadExec::bFixePriorite(uint32_t nPriorite, CXError* pclErreur) {
  if (nPriorite == m_nPriorite) return true;
  if (!platform::priority(*m_hThread, static_cast<int>(nPriorite) - 1)) return bRefuse(pclErreur);
  m_nPriorite = nPriorite;
  return true;
}

void CContexteThreadExec::PosteCommande() {
  if (bThreadCourant()) return;
  platform::set(*m_hCommande);
  platform::post(m_nThread, {.number = nMessageCommandeThread()});
  // A suspended thread could not take the message, so a command also ends a suspension.
  static_cast<void>(bReprend(nullptr));
}

void CContexteThreadExec::DemandeArret() {
  if (m_bArretDemande.exchange(true)) return;
  CVM::DemandeThread(*this, kArret);
  PosteCommande();
}

void CContexteThreadExec::Reveille(uint32_t nValeur) {
  uint32_t nEtat = kPause;
  if (m_nEtat != nEtat) return;
  // The value goes in before the state changes, because nAttendCommande may read it as soon as it
  // sees kMarche. If a command has ended the pause meanwhile, the exchange fails and no event is
  // set.
  m_nValeurReveil = nValeur;
  if (m_nEtat.compare_exchange_strong(nEtat, kMarche)) platform::set(*m_hPropre);
}

// Waits

uint32_t CContexteThreadExec::nAttend(uint32_t nCentiemes, std::span<const Ref<Waitable>> objets) {
  using Horloge = std::chrono::steady_clock;
  std::vector<Ref<Waitable>> tabObjets(objets.begin(), objets.end());
  // Messages count as one object more, after the caller's: with two objects, these answer 0 and 1,
  // and 2 means that a message came. If it was no command, the loop waits again for the time that
  // is left.
  tabObjets.push_back(platform::arrival());
  const auto fin = Horloge::now() + std::chrono::milliseconds(uint64_t{nCentiemes} * 10);
  for (;;) {
    uint32_t nDuree = platform::kForever;
    if (nCentiemes != platform::kForever) {
      const auto reste = std::chrono::ceil<std::chrono::milliseconds>(fin - Horloge::now()).count();
      // Rounded up so as not to end early, and held below kForever so that a long but limited wait
      // does not become endless.
      nDuree = static_cast<uint32_t>(std::clamp<int64_t>(reste, 0, platform::kForever - 1));
    }
    const uint32_t nReponse = platform::wait(tabObjets, nDuree);
    if (nReponse != objets.size()) return nReponse;
    if (PompeMessagesThread()) return platform::kWaitTimeout;
  }
}

uint32_t CContexteThreadExec::nAttendObjetsSync(uint32_t nCentiemes, std::span<const Ref<Waitable>> objets) {
  m_nEtat = kAttend;
  const uint32_t nReponse = nAttend(nCentiemes, objets);
  m_nEtat = kMarche;
  return nReponse == platform::kWaitTimeout ? 0 : nReponse + 1;
}

bool CContexteThreadExec::bAttendEvenementPropre() {
  const Ref<Waitable> hPropre = m_hPropre;
  m_nEtat = kAttend;
  const uint32_t nReponse = nAttend(platform::kForever, {&hPropre, 1});
  m_nEtat = kMarche;
  return nReponse != platform::kWaitFailed;
}

uint32_t CContexteThreadExec::nAttendCommande() {
  const Ref<Waitable> hPropre = m_hPropre;
  // Cleared before the state says kPause, as Reveille may store its value from then on.
  m_nValeurReveil = 0;
  m_nEtat = kPause;
  // bReprend sets the same event without ending the pause, so the state decides whether to wait
  // again; a command makes nAttend return kWaitTimeout, which ends the loop.
  while (m_nEtat == kPause && nAttend(platform::kForever, {&hPropre, 1}) == 0) {
  }
  m_nEtat = kMarche;
  return m_nValeurReveil;
}

bool CContexteThreadExec::PompeMessagesThread() {
  const uint32_t nCommande = nMessageCommandeThread();
  platform::Message message;
  bool bCommande = false;
  while (platform::take(nCommande, nCommande, message)) bCommande = true;
  return bCommande;
}
