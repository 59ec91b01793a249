// Calls of functions that components offer.

#include <atomic>

#include "foundation/ModePlateforme.h"
#include "host/Application.h"
#include "host/VersionCode.h"
#include "instructions/Instruction.h"

namespace {

struct SAppel {
  uint32_t nComposant, nFonction, nSyntaxe;
};

SAppel LitAppel(CVM& vm) {
  SAppel st;
  st.nComposant = vm.Operande<uint8_t>();
  st.nFonction = vm.Operande<uint16_t>();
  st.nSyntaxe = vm.Operande<uint8_t>();
  return st;
}

/// Only newer code has this operand.
uint32_t nLitOptions(CVM& vm) {
  constexpr uint32_t kAvecOptions = 300;
  return vm.m_stEtat.nVersionCode >= kAvecOptions ? vm.Operande<uint32_t>() : 0;
}

constinit std::atomic<bool> gbTraces = false;

/// After a failure that the program goes on from, the call counts as done.
void Execute(CVM& vm, const SAppel& st, bool bResultat, uint32_t nOptions, uint32_t nArguments) {
  const bool bFait =
      gbTraces.load(std::memory_order_relaxed)
          ? vm.__bAppelleFonctionComposant(st.nComposant, st.nFonction, st.nSyntaxe, nArguments, nOptions,
                                           nullptr)
          : vm.__bExecuteFonctionComposant(st.nComposant, st.nFonction, st.nSyntaxe, nArguments, nOptions);
  if (!bFait && !vm.__bTraiteErreur(vm.m_clErreur)) return;
  vm.Depile(nArguments);
  if (!bResultat) return vm.Depile();
  if (vm.Cellule().stType.wCodeNu() || vm.m_nDrapeauxAppel & kAccepteVide || !vm.bMarche()) return;
  vm.m_clErreur.SetErreur(1005, vm.szNomFonction(st.nComposant, st.nFonction).psz());
  vm.m_clErreur.AjouteInfoDev("Fonction (%1!d!,%2!d!)", st.nComposant, st.nFonction);
  static_cast<void>(vm.__bTraiteErreur(vm.m_clErreur));
}

/// In an automated test: code behind the instruction may stand in for functions that this one leads to.
void ExecuteTest(CVM& vm, const SAppel& st, bool bResultat, uint32_t nOptions, uint32_t nArguments) {
  switch (vm.__nExecuteTraitementNumerote(st.nComposant, st.nFonction, bResultat, nArguments)) {
    case ReponseTraitement::Aucun:
      break;
    case ReponseTraitement::Fait:
      return;
    case ReponseTraitement::Erreur:
      static_cast<void>(vm.bEchec());
      return;
  }
  CContexteExecution& contexte = vm.Contexte();
  contexte.AddRef();
  FileTraitements tabSauves;
  if (contexte.nLitDeclarationsTraitements(tabSauves) || vm.bEchec()) {
    Execute(vm, st, bResultat, nOptions, nArguments);
  }
  contexte.RestaureTraitements(tabSauves);
  contexte.Release();
}

void Appelle(CVM& vm, const SAppel& st, bool bResultat, uint32_t nOptions) {
  const auto nArguments = vm.Cellule().Contenu<uint32_t>();
  if (!vm.bArgumentsPresents(nArguments)) LeveCodeRefuse();
  vm.Retire();
  // In older code the opcode of declarations is another instruction.
  const bool bTest = vm.m_piFournisseurTraitements && vm.m_stEtat.nVersionCode > 102;
  (bTest ? ExecuteTest : Execute)(vm, st, bResultat, nOptions, nArguments);
}

}  // namespace

void InstalleAppelsTraces() {
  gbTraces = true;
}

void InstrAppelFonction(CVM& vm) {
  const SAppel st = LitAppel(vm);
  const bool bResultat = vm.Operande<uint8_t>();
  Appelle(vm, st, bResultat, nLitOptions(vm));
}

void InstrAppelFonctionV7(CVM& vm) {
  const SAppel st = LitAppel(vm);
  vm.Operande<uint16_t>();
  Appelle(vm, st, true, 0);
}

void InstrAppelFonctionSansResultatV7(CVM& vm) {
  const SAppel st = LitAppel(vm);
  vm.Operande<uint16_t>();
  Appelle(vm, st, false, 0);
}

/// One call for programs with windows and one for those that a browser shows.
void InstrAppelFonctionDouble(CVM& vm) {
  constexpr uint8_t kRefuseWeb = 0x41;
  constexpr uint32_t kFenetres = 1, kPages = 31;
  if (vm.Operande<uint8_t>() > 1) {
    SignaleCodeTropRecent(&vm.m_clErreur, kNouvelleFonction, vm.m_stEtat.nVersionCode, 16);
    if (!vm.bEchec()) return;
  }
  const bool bResultat = vm.Operande<uint8_t>();
  const uint32_t nOptions = nLitOptions(vm);
  vm.Operande<uint8_t>();
  const SAppel stNormal = LitAppel(vm);
  const auto nDisponibilite = vm.Operande<uint8_t>();
  const SAppel stWeb = LitAppel(vm);
  if (gnModePlateforme != kModeWeb) return Appelle(vm, stNormal, bResultat, nOptions);
  if (nDisponibilite == kRefuseWeb && !(gnModeHote & kHoteFenetresWeb)) {
    if (stWeb.nComposant == kFenetres || stWeb.nComposant == kPages) {
      vm.m_clErreur.SetErreur(stWeb.nComposant == kFenetres ? 5002 : 5009);
    } else {
      vm.m_clErreur.SetErreur(5005, vm.szNomFonction(stWeb.nComposant, stWeb.nFonction).psz(),
                              gpclApplication->m_produitAffiche.c_str());
    }
    if (!vm.__bTraiteErreur(vm.m_clErreur)) return;
  }
  Appelle(vm, stWeb, bResultat, nOptions);
}

/// Jumps over code that needs what the host doesn't have.
void InstrSautFonctionnalite(CVM& vm) {
  const auto nMasque = vm.Operande<uint32_t>();
  const auto nDeplacement = vm.Operande<int32_t>();
  if (!(gpclApplication->m_nGenreHote & nMasque)) Saute(vm, nDeplacement);
}
