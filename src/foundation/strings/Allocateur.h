#pragma once

#include <cstdint>

#include "foundation/Operations.h"

/// Free string blocks of the two small capacities. Each thread has one, so that short strings come and go
/// without a lock.
class CXCacheBloc {
 public:
  static constexpr uint32_t kPetite = 104;
  static constexpr uint32_t kMoyenne = 1000;
  static constexpr int32_t kMaximum = 20;  // blocks in each list

  // The operation table, shared with component modules. A block is named by its first text byte.
  virtual char* pPrendBloc(uint32_t nCapacite);                                // 0: null when there is none
  virtual int32_t bRendBloc(char* pTexte);                                     // 1: at 0 the caller frees it
  virtual void Vide();                                                         // 2
  virtual void Detruit(uint32_t nDrapeaux) { DetruitObjet(this, nDrapeaux); }  // 3

 private:
  char* m_pBlocs[2] = {};
  int32_t m_nBlocs[2] = {};
};
static_assert(sizeof(CXCacheBloc) == 20);

/// Makes, grows and takes back string blocks. Each block names its allocator, so that blocks travel between
/// the engine and its component modules. Its own lists serve while the process runs one engine thread.
class CXAllocateurChaine : public CXCacheBloc {
 public:
  // The operation table goes on. Results are a CodeResultat; a failure changes nothing.
  void Detruit(uint32_t) override { Vide(); }                         // 3: stands as long as the library
  virtual int32_t nDisponible() { return 1; }                         // 4
  virtual int32_t nAlloueBloc(char** ppTexte, uint32_t nCapacite);    // 5
  virtual int32_t nRealloueBloc(char** ppTexte, uint32_t nCapacite);  // 6: a private block, with its content
  virtual void RendBloc(char* pTexte);                                // 7: after the last reference
  virtual void LibereBloc(char* pTexte);                              // 8: to the heap

  void SetModule(void* hModule) { m_hModule = hModule; }
  CXCacheBloc* pclCache();  // where the calling thread finds free blocks; may be null

 private:
  const char* m_pszNom = "ZUDA";
  void* m_hModule = nullptr;
};
static_assert(sizeof(CXAllocateurChaine) == 28);

/// The engine's allocator: there before any string and after the last one.
extern CXAllocateurChaine gclAllocateurChaine;
