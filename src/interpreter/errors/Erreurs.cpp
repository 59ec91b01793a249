// What an error means for the running program.

#include <mutex>

#include "foundation/Partage.h"
#include "host/AffichageErreurs.h"
#include "host/run/FinProgramme.h"
#include "interpreter/Diagnostics.h"
#include "interpreter/VM.h"
#include "interpreter/errors/InfoErreur.h"
#include "interpreter/threads/ContexteThreadExec.h"
#include "project/code/ContexteExecution.h"
#include "project/contexts/ContexteVM.h"

namespace {

constexpr int32_t kFinProgramme = 0x40000004, kRelanceProgramme = 0x40000008;  // levels that ask for it

/// One thread at a time shows an error and ends the program.
constinit std::recursive_mutex gVerrouAffichage;

/// Code of processes, of which an error ends just the one.
bool bProcessus(const CVM& vm) {
  if (!vm.m_stEtat.pclContexte) return false;
  const uint32_t nGenre = vm.Contexte().Module().stCle().nGenre();
  return nGenre >= 23 && nGenre <= 26;
}

bool bTraitementsCherches(const CVM& vm) {
  return !(vm.m_nDrapeauxAppel & kAppelExterne) || gbTraitementsAppelExterne;
}

void Notifie(CVM& vm, bool bPrise, const CXError& erreur) {
  if (!gpiDiagnostics) return;
  stInfoErreur stInfo;
  RemplitInfoNiveau3(stInfo, vm, bPrise, erreur);
  gpiDiagnostics->__NotifieErreur(vm, stInfo);
}

/// Ends the outside call, or the program.
void Termine(CVM& vm, CXError& erreur) {
  if (vm.m_nDrapeauxAppel & kAppelExterne) {
    if (SErreurAppelExterne* const pst = gpstErreurAppelExterne) {
      pst->nErreur = erreur.m_nErreur;
      erreur.GetRapport(pst->szRapport);
    }
    erreur.Vide();
    vm.SetEtatExecution(kArret);
    return;
  }
  if (vm.m_pclThread) {
    SFicheArret& stArret = vm.m_pclThread->m_stArret;
    stArret.clErreur.Copie(erreur);
    stArret.nEtat = SFicheArret::kNonTraitee;
    stArret.pclVM = nullptr;
    stArret.pclContexteTraitement = nullptr;
  }
  erreur.Vide();
  vm.SetEtatExecution(kArret);
  ArreteProgramme(vm);
}

/// Whether the thread drops errors: it is on its way to a handler, or at its end.
bool bEnDeroulement(CVM& vm) {
  if (!vm.m_pclThread) return false;
  const SFicheArret& stArret = vm.m_pclThread->m_stArret;
  switch (stArret.nEtat) {
    case SFicheArret::kVersTraitement:
    case SFicheArret::kTerminee:
      if (vm.m_nEtat == kMarche && stArret.pclVM && stArret.pclVM != &vm) vm.SetEtatExecution(kVersAutreVM);
      return true;
    case SFicheArret::kVersBloc:
    case SFicheArret::kNonTraitee:
      return true;
    default:
      return false;
  }
}

}  // namespace

bool CVM::__bTraiteErreur(CXError& erreur) {
  switch (erreur.m_nNiveau) {
    case NE_AVERTISSEMENT:
      EnregistreErreurNonFatale(erreur, 1);
      return true;
    case kFinProgramme:
    case kRelanceProgramme:
      ArreteProgrammeAvecCode(*this, erreur.m_nNiveau == kRelanceProgramme, &erreur);
      return true;
  }
  if (m_nEtat == kRepos) {
    SetEtatExecution(kErreurAuRepos);
    return false;
  }
  if (bEnDeroulement(*this) || m_nEtat != kMarche) return false;

  __PositionErreur(erreur, true);
  const bool bSeulProcessus = bProcessus(*this);
  if (bSeulProcessus) {
    erreur.SetMessage(4201);
  } else {
    bool bPrise = bTraitementsCherches(*this) && bChercheTraitementException(&erreur, nullptr);
    if (!bPrise && m_nEtat == kArret) return false;
    CContexteVM* const pclContexteVM = pclContexteProjet();
    if (!bPrise && pclContexteVM) bPrise = pclContexteVM->bFixeEtatVM(kArretHote, erreur);
    if (bPrise) {
      Notifie(*this, true, erreur);
      return false;
    }
  }

  Notifie(*this, false, erreur);
  const VerrouPartage verrou(gVerrouAffichage);
  if (__AfficheException(erreur, false, false, bSeulProcessus) == IAffichageErreurs::kDebogue) {
    __DemandeDebogueur(1);
  }
  if (bSeulProcessus) {
    SetEtatExecution(kAbandon);
    erreur.Vide();
  } else {
    Termine(*this, erreur);
  }
  return false;
}

void CVM::__AfficheErreurExecution(CXError& erreur) {
  const uint32_t nArret = m_pclThread ? m_pclThread->m_stArret.nEtat : 0;
  if (m_nEtat != kMarche || nArret == SFicheArret::kVersTraitement || nArret == SFicheArret::kVersBloc ||
      nArret == SFicheArret::kNonTraitee) {
    return;
  }
  erreur.AjouteInfoDevTexte("Erreur hors exécution");
  const bool bPrise = bTraitementsCherches(*this) && bChercheTraitementException(&erreur, nullptr);
  Notifie(*this, bPrise, erreur);
  if (bPrise) return;
  const VerrouPartage verrou(gVerrouAffichage);
  __AfficheException(erreur, false, true, false);
  Termine(*this, erreur);
}

int32_t CVM::__AfficheException(const CXError& erreur, bool bOutils, bool bRelance, bool bProcessus) {
  m_bDialogue = true;
  const int32_t nReponse = nAfficheException(*this, erreur, bOutils, bRelance, bProcessus);
  m_bDialogue = false;
  return nReponse;
}

void CVM::__PropageException(const char* pszMessage) {
  CXError& erreur = m_pclThread ? m_pclThread->m_stArret.clErreur : m_clErreur;
  if (pszMessage) erreur.RemplaceTexte(&erreur.m_pszMessage, pszMessage);
  if (bChercheTraitementException(nullptr, nullptr)) return;
  CXError clErreur(erreur);
  __AfficheException(clErreur, true, true, false);
  Termine(*this, clErreur);
}

void CVM::RelanceException() {
  __PropageException(nullptr);
}

void CVM::DemandeDebogueurErreur(const CXError& erreur) {
  if (nQuestionErreur(*this, erreur) == IAffichageErreurs::kDebogue) __DemandeDebogueur(1);
}

// Handler code

void CVM::__EntreTraitement() {
  CContexteExecution& contexte = Contexte();
  contexte.m_bDansTraitement = true;
  if (!m_pclThread) return;
  SFicheArret& stArret = m_pclThread->m_stArret;
  // What the failed code has left open.
  if (stArret.nEtat == SFicheArret::kVersTraitement || stArret.nEtat == SFicheArret::kVersBloc) {
    while (contexte.nBoucles() > contexte.BlocRepris().nSauvegardes) bTermineParcours(false);
  }
  if (stArret.nEtat == SFicheArret::kVersBloc) {
    const SValeurVM* const pclFin = m_pBase + contexte.BlocRepris().nProfondeurPile;
    while (pSommet() > pclFin) Depile();
  }
  stArret.pclVMTraitement = this;
  stArret.pclContexteTraitement = &contexte;
  stArret.pPositionTraitement = contexte.m_pPosition - 2;
  stArret.nEtat = SFicheArret::kDansTraitement;
}

void CVM::__QuitteTraitement() {
  Contexte().m_bDansTraitement = false;
  m_pstInfoErreur = nullptr;
  if (!m_pclThread) return;
  SFicheArret& stArret = m_pclThread->m_stArret;
  stArret.pclVMTraitement = nullptr;
  stArret.pclContexteTraitement = nullptr;
  stArret.pPositionTraitement = nullptr;
  stArret.clErreur.Vide();
  stArret.nEtat = SFicheArret::kAucun;
  stArret.pclVM = nullptr;

  // The handler code from which this one was called goes on with its own error.
  for (CContexteExecution* const pclContexte : CollecteContextes(*this)) {
    if (!pclContexte->m_bDansTraitement || !pclContexte->TraitementInterrompu()) continue;
    const auto pstInterrompu = std::exchange(pclContexte->TraitementInterrompu(), nullptr);
    stArret = pstInterrompu->stArret;
    pclContexte->pclVM()->m_pstInfoErreur = pstInterrompu->pstInfo;
    return;
  }
}
