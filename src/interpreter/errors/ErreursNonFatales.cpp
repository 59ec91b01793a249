// Errors that do not stop the code. They wait until the call that has left them returns; its caller's
// handlers then say what happens.

#include <algorithm>

#include "host/AffichageErreurs.h"
#include "host/run/FinProgramme.h"
#include "interpreter/Diagnostics.h"
#include "interpreter/errors/InfoErreur.h"
#include "interpreter/errors/RechercheTraitement.h"
#include "project/code/ContexteExecution.h"

namespace {

enum DrapeauErreur : uint32_t { kAMontrer = 1, kSansTraitement = 2 };  // of EIT_XINFO
constexpr uint32_t kErreurLevee = 1;                                   // the pending word of a raised error

/// How the dialogue is shown before what the handler asks for.
enum GenreDialogue : uint32_t {
  kAvantTraitement = 1,
  kPuisSuite,
  kPuisFinTraitement,
  kPuisFinProgramme,
  kPuisRelance
};

void Notifie(CVM& vm, bool bPrise) {
  if (!gpiDiagnostics) return;
  stInfoErreur stInfo;
  RemplitInfoNiveau2(stInfo, vm, bPrise, vm.m_clErreurNonFatale);
  gpiDiagnostics->__NotifieErreur(vm, stInfo);
}

/// What the user wants, as a code of the search.
uint32_t nDialogue(GenreDialogue eGenre, CVM& vm) {
  switch (nDialogueErreur(eGenre, vm, vm.m_clErreurNonFatale)) {
    case IAffichageErreurs::kReessaye:
      return SRechercheTraitement::kRappelle;
    case IAffichageErreurs::kFinTraitement:
      return kEpAfficheFinTraitement;
    case IAffichageErreurs::kFinProgramme:
      return kEpAfficheFinProgramme;
    case IAffichageErreurs::kRelance:
      return kEpAfficheRelance;
    case IAffichageErreurs::kVaDeboguer:
      vm.__DemandeDebogueur(1);
      return kEpCode;
    default:
      return kEpCode;
  }
}

/// Frames that leave the error to their caller pass it on; the first other one decides.
void Cherche(CVM& vm, SRechercheTraitement& st) {
  const auto Trouve = [&st](CContexteExecution& contexte, uint32_t nCode, bool bRetenu) {
    st = {nCode, contexte.pclVM(), &contexte, contexte.m_pstTraitementsErreur, bRetenu};
  };
  uint32_t nGenre = kEpCode;
  for (CContexteExecution* const pclContexte : CollecteContextes(vm)) {
    if (pclContexte->m_bDansTraitement) continue;
    nGenre = nGenreActif(pclContexte->m_pstTraitementsErreur);
    if (nGenre == kEpAppelant) continue;
    if (nGenre & kEpDansLeContexte) {
      if (!bDirigeContexte(*pclContexte, nGenre, false)) return;
      QuitteContextesInternes(vm, *pclContexte, kSortieErreur);
    }
    return Trouve(*pclContexte, nGenre, false);
  }
  if (nGenre != kEpAppelant) return;
  std::vector<const CVM*> tabVues;  // machines can call one another in turn
  for (CVM* pclVM = &vm; pclVM && pclVM->m_pclThread == vm.m_pclThread; pclVM = pclVM->m_pclAutre) {
    if (std::ranges::find(tabVues, pclVM) != tabVues.end()) return;
    tabVues.push_back(pclVM);
    CContexteExecution* const pclRetenu = pclVM->m_stErreur.pclRetenu;
    const uint32_t nRetenu = pclRetenu ? nGenreActif(pclRetenu->m_pstTraitementsErreur) : +kEpCode;
    if (nRetenu >= kEpExecuteProcedure) return Trouve(*pclRetenu, nRetenu, true);
    if (nRetenu == kEpGotoCas && pclRetenu->Module().nTraitement(1)) {
      Trouve(*pclRetenu, kEpGotoCas, true);
      return FaitAttendre(vm, st, false);
    }
  }
}

}  // namespace

void CVM::EnregistreErreurNonFatale(const CXError& erreur, uint32_t nMot) {
  if (m_nEtat == kRepos) return;
  if (&erreur != &m_clErreurNonFatale) m_clErreurNonFatale.Copie(erreur);
  __PositionErreur(m_clErreurNonFatale, true);
  m_nErreurEnAttente = nMot;
  if (!gbMontreErreursNonFatales || !erreur.bTesteInfo30(kAMontrer)) return;
  switch (nAfficheErreurNonFatale(*this, erreur)) {
    case IAffichageErreurs::kDebogue:
      return __DemandeDebogueur(1);
    case IAffichageErreurs::kTermine:
      SetEtatExecution(kArret);
      return ArreteProgramme(*this);
  }
}

int32_t CVM::__TraiteErreurNonFatale() {
  CXError& erreur = m_clErreurNonFatale;
  if (!m_stEtat.pclContexte || Contexte().m_bDansTraitement || erreur.bTesteInfo30(kSansTraitement)) return 0;
  if (Contexte().m_eSortie == kSortieErreur) {  // the frame that takes it stands further out
    m_nErreurEnAttente = kErreurLevee;
    return 0;
  }
  SRechercheTraitement st;
  Cherche(*this, st);
  if (st.nCode == kEpGotoCas && st.pclContexte == &Contexte() && Contexte().bBouclesOuvertes()) {
    TermineParcoursContexte();  // none goes on in the error case
  }
  bool bMessage = st.pstTraitement && st.pstTraitement->nGenre & kEpAvecMessage;
  if (st.pstTraitement && !st.pstTraitement->szTexte.bEstVide()) {
    erreur.RemplaceTexte(&erreur.m_pszMessage, st.pstTraitement->szTexte.psz());
  }
  const auto MontreAvant = [&] {
    if (std::exchange(bMessage, false)) nDialogue(kAvantTraitement, *this);
  };
  for (bool bMontree = false;;) {
    const uint32_t nCode = st.nCode;
    Notifie(*this, nCode != kEpCode);
    switch (nCode) {
      case kEpExecuteProcedure:
        MontreAvant();
        st.nCode = kEpCode;
        if (!bAppelleProcedureTraitement(*this, st) || st.nCode == kEpExecuteProcedure) return 0;
        bDirigeApresProcedure(*this, st, false);
        break;
      case kEpAffiche:
        st.nCode = nDialogue(kPuisSuite, *this);
        bMontree = true;
        break;
      case kEpAfficheFinTraitement:
        if (bMontree) {
          SetEtatExecution(kAbandon);
          return 0;
        }
        st.nCode = nDialogue(kPuisFinTraitement, *this);
        bMontree = true;
        break;
      case kEpAfficheFinProgramme:
      case kEpAfficheRelance: {
        const bool bRelance = nCode == kEpAfficheRelance;
        if (bMontree) {
          if (bRelance) gstFinProgramme.bRelance = true;
          SetEtatExecution(kArret);
          ArreteProgramme(*this);
          return 0;
        }
        st.nCode = nDialogue(bRelance ? kPuisRelance : kPuisFinProgramme, *this);
        bMontree = true;
        break;
      }
      case kEpRetourErreur:
      case kEpRenvoyerErreur:
        if (bMessage) erreur.ModifieInfo30(kAMontrer, false);
        MontreAvant();
        m_nErreurEnAttente = kErreurLevee;
        return 0;
      case SRechercheTraitement::kRappelle:
        return 1;
      default:
        MontreAvant();
        return 0;
    }
  }
}

bool CVM::bDeclencheErreur(CXError* pclErreur, uint32_t nErreur, const char* pszMessage) {
  if (nErreur < 1 || nErreur > 1000) {
    if (pclErreur) pclErreur->SetErreur(1128);
    return false;
  }
  m_clErreurNonFatale.Vide();
  m_clErreurNonFatale.m_nNiveau = NE_AVERTISSEMENT;
  m_clErreurNonFatale.m_nErreur = nErreur;
  if (pszMessage) m_clErreurNonFatale.AjouteTexte(pszMessage);
  m_nErreurEnAttente = m_nErreurDeclenchee = kErreurLevee;
  __CompleteInfoErreur(m_clErreurNonFatale);
  return true;
}
