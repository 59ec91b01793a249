#pragma once

#include <cstdint>

#include "foundation/strings/Sz.h"

class COrigine;

/// Ties a machine to the context that its code comes from. The machine owns it.
struct STLienExecution {
  CXSz szTexte;
  uint32_t nMot = 0;
  uint32_t tabMotsDescripteur[2] = {};
  COrigine* pclOrigine = nullptr;
  void* piLien = nullptr;          // the origin's link interface
  void* pclCollections = nullptr;  // the context's collection objects
  void* pclTrace = nullptr;        // the host's trace object
  int32_t nMotAppelant = -1;
};
static_assert(sizeof(STLienExecution) == 36);

// Links that were made with loaded code. The host owns them until a machine takes one.
STLienExecution* pstEnregistreLienExecution(COrigine& origine, int32_t nMot = -1);
void RetireLienExecution(STLienExecution* pstLien);  // it is the caller's now
void SupprimeLienExecution(STLienExecution* pstLien);
