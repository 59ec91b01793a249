#include "interpreter/threads/VerrouThread.h"

#include <mutex>
#include <utility>

#include "interpreter/VM.h"
#include "interpreter/threads/ContexteThreadExec.h"
#include "interpreter/threads/GestionnaireThreads.h"
#include "platform/races.h"
#include "project/code/ModuleCode.h"

constinit std::atomic<uint32_t> gnEpoqueVerrous = 0;

// Nobody waits in most cases: owners then come and go with one atomic step. Whoever has to wait sets a bit in
// the owner word, and the owner hands the lock over under the queue lock.
namespace {

constexpr uint32_t kAttendu = stVerrouThread::kAttendu;

constinit std::mutex gVerrouFiles;  // of the queue, and of every owner word that has the bit
constinit CContexteThreadExec* gpclPremier = nullptr;  // who waits for any lock, oldest first

constinit stVerrouThread gstVerrouComposant{.nEpoque = 0};

/// The first who waits for the lock and can take it at once; null: nobody.
CContexteThreadExec* pclAttend(const stVerrouThread& stVerrou) {
  CContexteThreadExec* pclContexte = gpclPremier;
  while (pclContexte && (pclContexte->m_pstVerrouAttendu != &stVerrou || pclContexte->m_bSuspendu)) {
    pclContexte = pclContexte->m_pclAttenteSuivante;
  }
  return pclContexte;
}

void Enfile(CContexteThreadExec& contexte, stVerrouThread& stVerrou) {
  if (contexte.m_pstVerrouAttendu) return;
  contexte.m_pstVerrouAttendu = &stVerrou;
  CContexteThreadExec** ppclLien = &gpclPremier;
  while (*ppclLien) ppclLien = &(*ppclLien)->m_pclAttenteSuivante;
  *ppclLien = &contexte;
}

void Defile(CContexteThreadExec& contexte) {
  if (!contexte.m_pstVerrouAttendu) return;
  contexte.m_pstVerrouAttendu = nullptr;
  CContexteThreadExec** ppclLien = &gpclPremier;
  while (*ppclLien != &contexte) ppclLien = &(*ppclLien)->m_pclAttenteSuivante;
  *ppclLien = std::exchange(contexte.m_pclAttenteSuivante, nullptr);
}

/// Whether the owner of the lock waits for the thread, over any number of others.
bool bCroise(const stVerrouThread& stVerrou, uint32_t nThread) {
  const stVerrouThread* pstVerrou = &stVerrou;
  while (!pstVerrou->bPossede(nThread)) {
    const CContexteThreadExec* pclProprietaire = gpclPremier;
    while (pclProprietaire && !pstVerrou->bPossede(pclProprietaire->m_nThread)) {
      pclProprietaire = pclProprietaire->m_pclAttenteSuivante;
    }
    if (!pclProprietaire) return false;
    pstVerrou = pclProprietaire->m_pstVerrouAttendu;
  }
  return true;
}

/// kVerrouAttendu: the machine has to stop.
PriseVerrou nAttendVerrou(stVerrouThread& stVerrou, CVM& vm) {
  CContexteThreadExec& contexte = *vm.m_pclThread;
  PriseVerrou nPrise;
  while ((nPrise = nPrendVerrou(stVerrou, contexte)) == kVerrouAttendu) {
    if (!(vm.m_nDemandes & kDemandeEtat) && contexte.bAttendEvenementPropre()) continue;
    {
      const std::lock_guard verrou(gVerrouFiles);
      Defile(contexte);
    }
    // It may have become the owner just before.
    if (stVerrou.bPossede(contexte.m_nThread)) LibereVerrou(stVerrou);
    break;
  }
  return nPrise;
}

}  // namespace

PriseVerrou nPrendVerrou(stVerrouThread& stVerrou, CContexteThreadExec& contexte) {
  const uint32_t nThread = contexte.m_nThread;
  const auto Prend = [&] {
    platform::received(&stVerrou);
    ++stVerrou.nProfondeur;
    return kVerrouPris;
  };
  uint32_t nProprietaire = stVerrou.nProprietaire;
  if ((nProprietaire & ~kAttendu) == nThread) return Prend();
  if (!nProprietaire && !contexte.m_pstVerrouAttendu &&
      stVerrou.nProprietaire.compare_exchange_strong(nProprietaire, nThread)) {
    return Prend();
  }

  const std::lock_guard verrou(gVerrouFiles);
  do {
    if ((nProprietaire & ~kAttendu) == nThread) return Prend();
  } while (!stVerrou.nProprietaire.compare_exchange_weak(nProprietaire,
                                                         nProprietaire ? nProprietaire | kAttendu : nThread));
  if (nProprietaire && !bCroise(stVerrou, nThread)) {
    Enfile(contexte, stVerrou);
    return kVerrouAttendu;
  }
  Defile(contexte);  // where it still stood when it was suspended
  return nProprietaire ? kVerrouCroise : Prend();
}

void LibereVerrou(stVerrouThread& stVerrou) {
  uint32_t nProprietaire = stVerrou.nProprietaire;
  if (nProprietaire == 0) return;
  if (stVerrou.nProfondeur > 1) {
    --stVerrou.nProfondeur;
    return;
  }
  stVerrou.nProfondeur = 0;
  platform::published(&stVerrou);
  if (!(nProprietaire & kAttendu) && stVerrou.nProprietaire.compare_exchange_strong(nProprietaire, 0)) return;

  platform::Ref<platform::Event> hReveil;
  {
    const std::lock_guard verrou(gVerrouFiles);
    CContexteThreadExec* const pclSuivant = pclAttend(stVerrou);
    if (!pclSuivant) {
      stVerrou.nProprietaire = 0;
      return;
    }
    Defile(*pclSuivant);
    hReveil = pclSuivant->m_hPropre;
    stVerrou.nProprietaire = pclSuivant->m_nThread | kAttendu;
  }
  platform::set(*hReveil);
}

bool bAttendVerrouCode(CVM& vm, CModuleCode& module) {
  return vm.m_pclThread && !bThreadsParalleles() && nAttendVerrou(module.m_stVerrou, vm) == kVerrouPris;
}

bool bVerrouilleAppelComposant(CVM& vm) {
  return nAttendVerrou(gstVerrouComposant, vm) != kVerrouAttendu;
}

void DeverrouilleAppelComposant(CVM& vm) {
  if (gstVerrouComposant.bPossede(vm.m_pclThread->m_nThread)) LibereVerrou(gstVerrouComposant);
}

uint32_t nNiveauAppelComposant(CVM& vm) {
  return gstVerrouComposant.bPossede(vm.m_pclThread->m_nThread) ? gstVerrouComposant.nProfondeur : 0;
}

// The process can change its mode between the two: what is held counts, not the mode.
int32_t CVM::bPrendVerrouComposant() {
  const bool bInutile = !gbMultithread && !(m_pclThread && nNiveauAppelComposant(*this));
  return bInutile || bVerrouilleAppelComposant(*this);
}
void CVM::QuitteVerrouComposant() {
  if (m_pclThread) DeverrouilleAppelComposant(*this);
}
int32_t CVM::bPrendVerrouComposantEx(uint32_t, uint32_t) {
  return bPrendVerrouComposant();
}
