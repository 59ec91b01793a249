#pragma once

#include <condition_variable>
#include <cstdint>
#include <mutex>

/// A thread of its own for work that others post, such as the writer of a recorder. It can be started again
/// after it has stopped. Destroying it stops the work and waits for its end.
class CXFileTravail {
 public:
  /// Runs on the new thread and returns once a stop is requested; what it throws is lost.
  using Fonction = void (*)(CXFileTravail& file);

  CXFileTravail() = default;
  ~CXFileTravail() { Arrete(true); }
  CXFileTravail(const CXFileTravail&) = delete;
  CXFileTravail& operator=(const CXFileTravail&) = delete;

  /// Does nothing while the work runs; work that is stopping is waited for. With bRetenu it begins at
  /// LibereSignal. Throws error 2901 (a CXError) when the system refuses the thread.
  void Demarre(Fonction pfnTravail, void* pParametre, bool bRetenu = false);
  void LibereSignal();
  void Arrete(bool bAttend);

  void Poste();  // one more piece of work

  // For the work itself.
  void* pParametre() const { return m_pParametre; }
  bool bArretDemande();
  /// True: takes one posted piece, or a stop is requested. False: nothing came in so many milliseconds.
  bool bAttendTravail(uint32_t nDelai);

 private:
  enum Etat { FT_ARRETE, FT_TOURNE, FT_ARRET_DEMANDE };

  static void Execute(void* pFile);

  std::mutex m_verrou;
  std::condition_variable m_changement;
  Etat m_eEtat = FT_ARRETE;
  bool m_bRetenu = false;
  uint32_t m_nTravaux = 0;
  Fonction m_pfnTravail = nullptr;
  void* m_pParametre = nullptr;
};
