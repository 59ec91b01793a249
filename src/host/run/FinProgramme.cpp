#include "host/run/FinProgramme.h"

#include "foundation/errors/Messages.h"
#include "host/AffichageErreurs.h"
#include "host/Application.h"
#include "host/LienExecution.h"
#include "host/ServicesElements.h"
#include "host/modules/ModulesHote.h"
#include "interpreter/VM.h"
#include "interpreter/threads/ContexteThreadExec.h"
#include "interpreter/threads/GestionnaireThreads.h"
#include "platform/display.h"
#include "platform/messages.h"
#include "platform/processes.h"
#include "project/description/DescriptionProjet.h"

SFinProgramme gstFinProgramme;

namespace {

constexpr uint32_t kMessageFin = 6034;
constexpr uint32_t kQuitte = 0x12;

std::string TexteFin(const char* pszTexte) {
  CXSz szMessage;
  bChargeMessage(kMessageFin, szMessage);
  std::string texte = szMessage.psz();
  if (pszTexte && *pszTexte) (texte += texte.empty() ? "" : "\r\n") += pszTexte;
  return texte.empty() ? "FinProgramme" : texte;
}

/// Those of the run. A launcher that has taken some for itself gets all of its own again.
std::string ArgumentsRelance(const std::string& ligneCommande) {
  const std::string processus = platform::command_line();
  const bool bCite = processus.starts_with('"');
  const size_t nProgramme = processus.find(bCite ? '"' : ' ', bCite);
  const auto SansGuillemets = [](std::string texte) {
    std::erase(texte, '"');
    return texte;
  };
  if (nProgramme == processus.npos || !SansGuillemets(processus).ends_with(SansGuillemets(ligneCommande))) {
    return ligneCommande;
  }
  return processus.substr(nProgramme + 1);
}

}  // namespace

void ArreteProgramme(const char* pszTexte, bool bCodeFermeture, bool bSilencieux) {
  // Noted first: the run reads it as soon as its machines have stopped.
  if (!gstFinProgramme.bDemandee.exchange(true)) {
    gstFinProgramme.bCodeFermeture = bCodeFermeture;
    if (pszTexte) gstFinProgramme.texte = pszTexte;
  }
  if (CApplication* const pclHote = gpclApplication) {
    pclHote->m_clContexte.FixeEtatVM(kArret);
    if (pclHote->m_pclThread && !pclHote->m_pclThread->bThreadCourant()) pclHote->m_pclThread->DemandeArret();
    if (pclHote->m_piEtats) pclHote->m_piEtats->Arrete();
    if (pclHote->m_bBoucleMessages && pclHote->m_pclThread) {
      platform::post(pclHote->m_pclThread->m_nThread, {.number = kQuitte});
    }
  }
  if (const auto pfnRappel = std::exchange(gstFinProgramme.pfnRappelTexte, nullptr)) {
    pfnRappel(bSilencieux ? nullptr : TexteFin(pszTexte).c_str(), gstFinProgramme.pUtilisateurTexte, 0);
  }
}

void ArreteProgramme(CVM& vm) {
  CVM* pclRacine = &vm;
  while (pclRacine->m_pclParent) pclRacine = pclRacine->m_pclParent;
  pclRacine->DemandeEtat(kArret);
  pclRacine->FixeEtatVMFilles(kArret, nullptr);
  ArreteProgramme(nullptr, false, false);
}

void ArreteProgrammeAvecCode(CVM& vm, bool bRelance, const CXError* pclCause) {
  gstFinProgramme.bRelance = bRelance;
  if (gstFinProgramme.pfnRappel) gstFinProgramme.pfnRappel(pclCause, gstFinProgramme.pUtilisateur, 0);
  ArreteProgramme(vm);
}

void CApplication::AfficheTexteFin() {
  if (gstFinProgramme.texte.empty() || gbSansAffichage) return;
  std::string nom = m_fichierProjet.size() > 260 ? "" : m_fichierProjet;
  nom.erase(0, nom.find_last_of("\\/:") + 1);
  if (const size_t nPoint = nom.rfind('.'); nPoint != nom.npos) nom.resize(nPoint);
  platform::display().message_box(
      {.text = gstFinProgramme.texte, .caption = nom, .icon = platform::kIconError});
}

/// Instances and objects first: their destructors are code of the program, which still finds its machines,
/// modules and libraries.
void CApplication::TermineProjet() {
  if (!bArreteThreadsProgramme()) return;
  m_clContexte.Termine();
  m_clComposantsPartages.TermineComposantsPartages();
  m_clProcedures.LibereInstances();
  m_clContexte.__LibereRessources();
  ArreteTimers();
  m_clComposantsPartages.VideComposantsPartages();
  DelieModules();
  m_clContexte.__LibereObjets();
  gpclVMPrincipale = nullptr;
  LibereFichiersCode();
  m_clProcedures.Vide();
  m_tabLiens.clear();
  m_clContexte.LibereBibliotheques();
  m_clContexte.m_pclDescription = nullptr;
  if (CContexteThreadExec* const pclThread = std::exchange(m_pclThread, nullptr)) {
    if (CGestionnaireThreads* const pclThreads = gpclGestionnaireThreads) {
      const std::lock_guard verrou(pclThreads->m_clVerrou);
      pclThreads->m_pclPrincipal = nullptr;
    }
    pclThread->Termine();
  }
}

void CApplication::RedemarreSiDemande() {
  if (!gstFinProgramme.bRelance || m_executable.empty()) return;
  platform::start_program(m_executable.c_str(), ArgumentsRelance(m_ligneCommande).c_str(), nullptr);
}
