#pragma once

#include <cstdint>
#include <vector>

#include "foundation/errors/Error.h"
#include "foundation/strings/Sz.h"

class CVM;

/// One frame of a call stack.
struct SAppelPile {
  int64_t nObjet = -1;
  uint32_t nCode = 0xFFFFFFFF;
  uint32_t nAttribut = 0xFFFFFFFF;
  uint16_t wLigne = 0xFFFF;  // none
  CXSz szNom;
};

/// What is kept of an error for displays, debugger and audit: the error, where it happened and the call
/// stack. Outlives the frame that raised it; belongs to who filled it.
struct stInfoErreur {
  enum Genre : uint32_t { kVide, kNiveau3, kNiveau2, kMessage, kLocalisee };

  uint32_t nGenre = kVide;
  bool bPrise = false;  // a handler took it
  CXError clErreur;
  int64_t nObjet = -1;
  uint32_t nCode = 0xFFFFFFFF;
  uint32_t nAttribut = 0;
  uint16_t wLigne = 0xFFFF;
  CXSz szNomComplet;
  std::vector<SAppelPile> tabPile;  // innermost first
};

void RemplitInfoNiveau3(stInfoErreur& stInfo, CVM& vm, bool bPrise, const CXError& erreur);
void RemplitInfoNiveau2(stInfoErreur& stInfo, CVM& vm, bool bPrise, const CXError& erreur);
void RemplitInfoMessage(stInfoErreur& stInfo, CVM& vm, const char* pszTexte);
void RemplitInfoRapport(stInfoErreur& stInfo, CVM& vm, bool bPrise, const CXError& erreur);
