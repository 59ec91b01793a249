#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "foundation/Operations.h"
#include "foundation/containers/BlocMemoire.h"

class CContexteVM;
class CKVLChargee;
struct STElementKVL;

/// One object that a context has collected: of a library, or with data of its own.
struct STEntreeContexte {
  CContexteVM* pclContexte = nullptr;  // that reads it; null: the reader's
  CKVLChargee* pclKVL = nullptr;
  STElementKVL* pclElement = nullptr;
  CXBlocMemoire donnees;
};

/// Reads the objects of kind 9 or 10 that a context and its libraries have, for component modules.
class CLecteurEntrees {
 public:
  virtual void Detruit(uint32_t nDrapeaux) { DetruitObjet(this, nDrapeaux); }                   // 0
  virtual uint32_t nCharge(uint32_t nGenre);                                                    // 1: how many
  virtual int32_t bLitEntree(uint32_t nEntree, CXBlocMemoire* pclBloc, uint32_t nReserve);      // 2
  virtual int32_t nReserve3() { return 1; }

  /// The reading object is handed to the libraries; it may be null.
  CLecteurEntrees(CContexteVM& contexte, void* pLecteur) : m_contexte(contexte), m_pLecteur(pLecteur) {}
  ~CLecteurEntrees() = default;
  CLecteurEntrees(const CLecteurEntrees&) = delete;
  CLecteurEntrees& operator=(const CLecteurEntrees&) = delete;

 private:
  CContexteVM& m_contexte;
  void* const m_pLecteur;
  std::vector<std::unique_ptr<STEntreeContexte>> m_tabEntrees;
};
