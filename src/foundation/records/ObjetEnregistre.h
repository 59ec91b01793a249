#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "values/Valeur.h"

class CXError;
class CXListeEnregistrements;
struct STBlocCode;

/// A procedure to be called later: what procedure references, timers and deferred calls hold. It names the
/// code, the machine that runs it, the object of a method and values that were bound to the parameters.
class CXObjetEnregistre {
 public:
  // The operation table, shared with component modules.
  virtual CVM* pGetCode() { return m_pclVM; }           // 0
  virtual int32_t Release();                            // 1
  virtual int32_t Reserve2() { return 1; }              // 2
  virtual uint32_t nGetOptions() { return m_bMarque; }  // 3
  virtual int32_t AddRef();                             // 4

  CXObjetEnregistre() = default;
  CXObjetEnregistre(const CXObjetEnregistre& source);  // bound values stay with the source
  CXObjetEnregistre& operator=(const CXObjetEnregistre&) = delete;

  void SetObjetParent(CInstanceClasse* pclInstance);  // the record holds none yet
  void LibereInstance();
  /// Moves the values out of the cells. Element references are replaced by what they give; false when one
  /// cannot be read: nothing is bound then.
  [[nodiscard]] bool bLieArguments(std::span<SValeurVM> cellules, CVM* pclVM, CXError* pclErreur);
  std::span<const SValeurVM> Arguments() const { return {m_ptabArguments.get(), m_nArguments}; }

 private:
  friend CXListeEnregistrements;
  ~CXObjetEnregistre();

  CXListeEnregistrements* m_pclListe = nullptr;  // the list that it leaves when it goes
  CXObjetEnregistre* m_pclPrecedent = nullptr;
  CXObjetEnregistre* m_pclSuivant = nullptr;
  int32_t m_nReferences = 1;
  uint32_t m_bCommun = 0;  // stands for its procedure in the list

 public:
  uint64_t m_nObjet = 0;  // the code: its element's identifier, then its own
  uint32_t m_nCode = 0;
  CVM* m_pclVM = nullptr;
  void* m_pArgumentExecution = nullptr;  // of the run
  uint32_t m_bMarque = 1;
  STBlocCode* m_pstBloc = nullptr;
  uint32_t m_nArguments = 0;
  std::unique_ptr<SValeurVM[]> m_ptabArguments;
  uint32_t m_nLiaison = 0;  // for who binds the values
  CInstanceClasse* m_pclInstance = nullptr;
  uint32_t m_nReserve = 0;
};
static_assert(sizeof(CXObjetEnregistre) == 72);

/// Records that belong together, the latest first. The list holds the first reference of each, which its user
/// may give back earlier: the record then leaves the list.
class CXListeEnregistrements {
 public:
  CXListeEnregistrements() = default;
  ~CXListeEnregistrements() { Vide(); }
  CXListeEnregistrements(const CXListeEnregistrements&) = delete;
  CXListeEnregistrements& operator=(const CXListeEnregistrements&) = delete;

  CXObjetEnregistre* pstAjoute();  // null when memory is short
  /// The record that stands for the model's procedure; no reference is added.
  CXObjetEnregistre* pstTrouveOuAjoute(const CXObjetEnregistre& modele);

  void LibereInstances();
  void Vide();
  void Prend(CXListeEnregistrements& source);  // all of its records, before those here
  CXObjetEnregistre* pstPremier() const { return m_pstPremier; }

 private:
  friend CXObjetEnregistre;
  void Insere(CXObjetEnregistre* pstEnregistrement);
  void Retire(CXObjetEnregistre* pstEnregistrement);

  CXObjetEnregistre* m_pstPremier = nullptr;
};
