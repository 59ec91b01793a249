/*
 * Runs a work function on its own thread, with one mutex and one condition guarding the state, the
 * hold flag and the count of posted work. Starting moves the state from stopped to running, a stop
 * request makes it stopping, and only the end of the thread, or a failed start, makes it stopped
 * again.
 */
#include "foundation/system/FileTravail.h"

#include <chrono>

#include "foundation/errors/Error.h"
#include "platform/errors.h"
#include "platform/threads.h"

namespace {

constexpr size_t kPile = 0x10000;
constexpr int kEssais = 11;
constexpr uint32_t kPause = 40;  // ms between them

bool bDemarreThread(void (*pfnEntree)(void*), void* pArgument) {
  for (int nEssai = 1; !platform::start(pfnEntree, pArgument, kPile); ++nEssai) {
    // Eleven attempts with ten pauses: about 400 ms before giving up.
    if (nEssai == kEssais) return false;
    platform::sleep(kPause);
  }
  return true;
}

}  // namespace

void CXFileTravail::Demarre(Fonction pfnTravail, void* pParametre, bool bRetenu) {
  {
    std::unique_lock verrou(m_verrou);
    // The work itself must not call this once a stop is requested: it would wait for its own end.
    m_changement.wait(verrou, [&] { return m_eEtat != FT_ARRET_DEMANDE; });
    if (m_eEtat == FT_TOURNE) return;
    // Set before the thread exists, so that a second call meanwhile returns at once.
    m_eEtat = FT_TOURNE;
    m_bRetenu = bRetenu;
    m_pfnTravail = pfnTravail;
    m_pParametre = pParametre;
  }
  if (bDemarreThread(Execute, this)) return;

  // Read first, before the calls below can change it.
  const uint32_t nErreurSysteme = platform::last_error();
  {
    const std::lock_guard verrou(m_verrou);
    m_eEtat = FT_ARRETE;
    m_changement.notify_all();
  }
  CXError erreur(2901);
  erreur.SetErreurSysteme(nErreurSysteme);
  throw erreur;
}

void CXFileTravail::Execute(void* pFile) {
  CXFileTravail& file = *static_cast<CXFileTravail*>(pFile);
  {
    std::unique_lock verrou(file.m_verrou);
    file.m_changement.wait(verrou, [&] { return !file.m_bRetenu; });
  }
  try {
    file.m_pfnTravail(file);
  } catch (...) {
  }
  const std::lock_guard verrou(file.m_verrou);
  file.m_eEtat = FT_ARRETE;
  file.m_changement.notify_all();  // the object may go as soon as the lock is free
}

void CXFileTravail::LibereSignal() {
  const std::lock_guard verrou(m_verrou);
  m_bRetenu = false;
  m_changement.notify_all();
}

void CXFileTravail::Arrete(bool bAttend) {
  std::unique_lock verrou(m_verrou);
  if (m_eEtat == FT_ARRETE) return;
  m_eEtat = FT_ARRET_DEMANDE;
  // A thread still held must wake to end; its function is then called and finds the stop already
  // requested.
  m_bRetenu = false;
  m_changement.notify_all();
  if (bAttend) m_changement.wait(verrou, [&] { return m_eEtat == FT_ARRETE; });
}

void CXFileTravail::Poste() {
  const std::lock_guard verrou(m_verrou);
  ++m_nTravaux;
  m_changement.notify_all();
}

bool CXFileTravail::bArretDemande() {
  const std::lock_guard verrou(m_verrou);
  return m_eEtat == FT_ARRET_DEMANDE;
}

bool CXFileTravail::bAttendTravail(uint32_t nDelai) {
  std::unique_lock verrou(m_verrou);
  const bool bVenu = m_changement.wait_for(verrou, std::chrono::milliseconds(nDelai),
                                           [&] { return m_nTravaux || m_eEtat == FT_ARRET_DEMANDE; });
  // Posts are counted, not queued, and starting does not reset the count: work posted before a
  // start, or left by a former run, is still taken.
  if (m_nTravaux) --m_nTravaux;
  return bVenu;
}
