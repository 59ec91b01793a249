#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "foundation/Operations.h"
#include "foundation/Partage.h"
#include "foundation/containers/Liste.h"
#include "values/Valeur.h"

class CXError;
struct STBlocCode;

/// What component modules call on a procedure that they were given.
class IObjetEnregistre {
 public:
  virtual CVM* pGetCode() = 0;    // 0
  virtual int32_t Release() = 0;  // 1
  virtual int32_t Reserve2() { return 1; }
  virtual uint32_t nGetOptions() = 0;  // 3
  virtual void AddRef() = 0;           // 4

 protected:
  ~IObjetEnregistre() = default;
};

/// A procedure to be called later: what procedure references, timers and deferred calls hold. It names the
/// code, the machine that runs it, the object of a method and the values that were bound to parameters.
/// Records sit in rings; one that goes leaves its ring.
class CXObjetEnregistre final : public IObjetEnregistre, public CXNoeudListe {
 public:
  CVM* pGetCode() override { return m_pclVM; }
  int32_t Release() override;
  uint32_t nGetOptions() override { return m_bMarque; }
  void AddRef() override { AjouteReference(m_nReferences); }
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }

  CXObjetEnregistre() = default;
  CXObjetEnregistre(const CXObjetEnregistre& source);  // in no ring; bound values stay with the source
  CXObjetEnregistre& operator=(const CXObjetEnregistre&) = delete;
  ~CXObjetEnregistre();

  bool bMemeProcedure(const CXObjetEnregistre& autre) const;
  void SetObjetParent(CInstanceClasse* pclInstance);  // adds a reference; the record holds none yet
  void LibereInstance();
  /// Once. Moves the values out of the cells; element references are read first. False: one could not be
  /// read, or memory is short, and nothing is bound.
  [[nodiscard]] bool bLieArguments(std::span<SValeurVM> cellules, CVM* pclVM, CXError* pclErreur);

  int32_t m_nReferences = 1;
  uint32_t m_bCommun = 0;  // everybody who asks for the procedure gets this record
  uint64_t m_nObjet = 0;   // the code: its element's identifier, then its own
  uint32_t m_nCode = 0;
  CVM* m_pclVM = nullptr;
  void* m_pArgumentExecution = nullptr;
  uint32_t m_bMarque = 1;
  STBlocCode* m_pstBloc = nullptr;
  uint32_t m_nArguments = 0;
  std::unique_ptr<SValeurVM[]> m_ptabArguments;
  uint32_t m_nLiaison = 0;  // free for who binds the values
  CInstanceClasse* m_pclInstance = nullptr;
  uint32_t m_nReserve = 0;
};
static_assert(sizeof(CXObjetEnregistre) == 72);
struct LibereObjetEnregistre {
  void operator()(CXObjetEnregistre* pst) const { pst->Release(); }
};

/// The procedures that are known to the whole process. The list holds the first reference of each; who gives
/// that one back earlier takes the record out.
class CListeRefProcedures {
 public:
  CListeRefProcedures() = default;
  ~CListeRefProcedures() { Vide(); }
  CListeRefProcedures(const CListeRefProcedures&) = delete;
  CListeRefProcedures& operator=(const CListeRefProcedures&) = delete;

  CXObjetEnregistre* pstAjoute();  // an empty one; null when memory is short
  /// The common record of the model's procedure, without a further reference.
  CXObjetEnregistre* pstTrouveOuAjoute(const CXObjetEnregistre& modele);
  void LibereInstances();
  void Vide();

 private:
  CXObjetEnregistre* pstApres(const CXNoeudListe& noeud) const;

  CXNoeudListe m_ancre;
};
