/*
 * Loads a program's stored code into the engine and runs its procedures, or the engine's built-in
 * functions, on a virtual machine. Programme creates the loaded context and the machine on first
 * use and keeps both; the machine points into the context, so the context has to outlive it. A
 * call pushes a result cell and the arguments, executes, copies the result out and lets Termine
 * restore the stack and clear the errors. Setup failures throw, while errors in a run come back as
 * an Erreur value.
 */
#include "support/Machine.h"

#include <algorithm>
#include <stdexcept>

#include "builtins/tables/Tables.h"
#include "foundation/serialisation/SerialBuffer.h"
#include "host/AffichageErreurs.h"
#include "host/Application.h"
#include "project/code/ContexteExecution.h"
#include "support/Hote.h"
#include "support/Programme.h"

namespace {

void Exige(bool bFait, const char* texte, const CXError& erreur) {
  if (bFait) return;
  CXSz szRapport;
  erreur.GetRapport(szRapport);
  throw std::runtime_error(std::string(texte) + "\n" + szRapport.psz());
}

}  // namespace

// Delegating first sets m_origine's pointer to this context before any code is loaded, and makes
// the object complete, so that a throw below still runs the destructor.
ContexteEssai::ContexteEssai(std::string_view fichier) : ContexteEssai() {
  CXSerialBuffer tampon(fichier.data(), fichier.size());
  if (m_clCode.nAjouteFichierCode(tampon, "Test", false, nullptr) < 0) {
    throw std::runtime_error("the engine refuses the code file");
  }
}

Machine::Machine(Programme& programme) : m_programme(programme), m_thread("Test", nullptr) {
  CApplication& hote = InitHote();
  Exige(hote.bCreeGestionnaireModulesDossier(nullptr), "no modules", hote.m_clErreur);
  auto* const pstLien = new STLienExecution;
  pstLien->pclOrigine = &programme.contexte().m_origine;
  m_pclVM = new CVM({.pclThread = &m_thread, .pstLien = pstLien});
  m_pclVM->AddRef();
  if (!gbSansAffichage) gbSansAffichage = true;  // threads may be reading it
  Exige(m_pclVM->__bReservePile(), "no memory for a stack", m_pclVM->m_clErreur);
}

Machine::~Machine() {
  m_pclVM->Release();
}

Valeur Machine::appelle(const std::string& procedure, const std::vector<Valeur>& arguments) {
  CVM& vm = *m_pclVM;
  // A machine made on another thread is bound to the calling one here.
  if (!m_thread.bThreadCourant()) m_thread.SetThread(platform::current_thread());
  m_erreur.Vide();
  CContexteExecution* pclContexte = nullptr;
  const ReponseCode eCode = nCreeContexteExecution(&m_programme.bloc(procedure), &pclContexte, &m_erreur);
  // A procedure without code gives an empty value, not an error.
  if (!pclContexte) return eCode == kCodeAbsent ? Valeur() : Erreur(m_erreur.m_nErreur);

  const SValeurVM* const pBase = vm.pSommet();
  // If the reservation fails, the context is not pushed; in either failure the reference is given
  // back below.
  bool bFait =
      !vm.__nReserveCellules(arguments.size() + 2) && vm.__EmpileExecution(kExecutionCode, pclContexte);
  if (!bFait) {
    pclContexte->Release();
  } else {
    SValeurVM& resultat = *vm.pSommet();
    vm.EmpileScalaire(0, 0);
    for (const Valeur& argument : arguments) {
      argument.EcritDans(*vm.pSommet());
      vm.Empile();
    }
    bFait = vm.__bExecuteContexte(arguments.size(), nullptr, *pclContexte, nullptr, nullptr, true, false,
                                  &resultat);
    // Success alone is not enough: a machine that has left kMarche takes the error path.
    if (bFait && vm.m_nEtat == kMarche) {
      const Valeur valeur(resultat);
      Termine(pBase);
      return valeur;
    }
  }
  const SFicheArret& stArret = m_thread.m_stArret;
  // The thread's stop record goes before the machine's own error. The copy is made here because
  // Termine clears both.
  m_erreur.Copie(stArret.clErreur.bErreur() ? stArret.clErreur : vm.m_clErreur);
  Termine(pBase);
  return Erreur(m_erreur.m_nErreur);
}

Valeur Machine::fonction(std::string_view nom, const std::vector<Valeur>& arguments) {
  constexpr uint32_t kChoisitSyntaxe = 255;
  CVM& vm = *m_pclVM;
  if (!m_thread.bThreadCourant()) m_thread.SetThread(platform::current_thread());
  m_erreur.Vide();
  // The entry's distance from the table's start is the function number passed below.
  const auto* const pstFonction = std::ranges::find_if(
      gtabFonctions, [=](const auto& st) { return nom == st.pszFrancais || nom == st.pszAnglais; });
  if (pstFonction == std::end(gtabFonctions)) throw std::logic_error("no function " + std::string(nom));

  const SValeurVM* const pBase = vm.pSommet();
  SValeurVM& resultat = *vm.pSommet();
  vm.EmpileScalaire(0, 0);
  for (const Valeur& argument : arguments) {
    argument.EcritDans(*vm.pSommet());
    vm.Empile();
  }
  const bool bFait = vm.__bAppelleFonctionComposant(0, pstFonction - gtabFonctions, kChoisitSyntaxe,
                                                    arguments.size(), 0, &m_erreur);
  const Valeur valeur = bFait ? Valeur(resultat) : Erreur(m_erreur.m_nErreur);
  Termine(pBase);
  return valeur;
}

/// Ready for the next call, whatever the last one left.
void Machine::Termine(const SValeurVM* pBase) {
  // Popping stops at pBase, the top taken before the call, so the result cell and arguments go
  // whether or not the call consumed them.
  CVM& vm = *m_pclVM;
  while (vm.pSommet() > pBase) vm.Depile();
  if (vm.m_stEtat.pstExecution) vm.__DepileExecution();
  vm.m_clErreur.Vide();
  vm.SetEtatExecution(kMarche);
  m_thread.m_stArret.clErreur.Vide();
  m_thread.m_stArret.nEtat = SFicheArret::kAucun;
}

ContexteEssai& Programme::contexte() {
  // Procedures added to the program after this first load are not seen by the engine.
  if (!m_pContexte) m_pContexte = std::make_shared<ContexteEssai>(fichier());
  return *m_pContexte;
}

void Programme::charge(std::string_view fichier) {
  // The machine goes first, since its link points at the context's m_origine.
  m_pMachine = nullptr;
  m_pContexte = nullptr;
  m_pContexte = std::make_shared<ContexteEssai>(fichier);
}

STBlocCode& Programme::bloc(const std::string& procedure) {
  const Procedure& trouvee = trouve(procedure);
  STBlocCode* const pstBloc = contexte().pclTrouveBlocCode({trouvee.m_nObjet, trouvee.m_nCode});
  if (!pstBloc) throw std::logic_error("the engine does not find " + procedure);
  return *pstBloc;
}

Machine& Programme::machine() {
  if (!m_pMachine) m_pMachine = std::make_shared<Machine>(*this);
  return *m_pMachine;
}

Valeur Programme::appelle(const std::string& procedure, const std::vector<Valeur>& arguments) {
  return machine().appelle(procedure, arguments);
}
