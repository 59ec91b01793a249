#pragma once

#include <cstdint>
#include <vector>

#include "foundation/errors/Error.h"
#include "foundation/strings/Sz.h"

class CContexteExecution;
class CVM;
struct SEtatExecution;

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

/// Walks the machines that a thread has entered, from the innermost entry outwards. One machine can come more
/// than once, each time with the state in which it was left.
class CEntreesThread {
 public:
  explicit CEntreesThread(CVM& vm) { Choisit(vm); }
  CVM& vm() const { return *m_tabNiveaux[m_nCourante].pclVM; }
  const SEtatExecution& stEtat() const { return *m_tabNiveaux[m_nCourante].pstEtat; }
  bool bSuivante();

 private:
  struct SNiveau {
    CVM* pclVM;
    const SEtatExecution* pstEtat;
  };
  void Choisit(CVM& vm);

  std::vector<SNiveau> m_tabNiveaux;  // how far the walk has come in each machine
  size_t m_nCourante = 0;
};

/// The frames in which the machine's thread is, innermost first, over all machines that it has entered.
std::vector<CContexteExecution*> CollecteContextes(CVM& vm);

void RemplitInfoNiveau3(stInfoErreur& stInfo, CVM& vm, bool bPrise, const CXError& erreur);
void RemplitInfoNiveau2(stInfoErreur& stInfo, CVM& vm, bool bPrise, const CXError& erreur);
void RemplitInfoMessage(stInfoErreur& stInfo, CVM& vm, const char* pszTexte);
void RemplitInfoRapport(stInfoErreur& stInfo, CVM& vm, bool bPrise, const CXError& erreur);
