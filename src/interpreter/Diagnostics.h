#pragma once

#include <cstdint>

class CContexteExecution;
class CContexteThreadExec;
class CVM;
class CXError;
struct STLienExecution;
struct SValeurVM;
struct stInfoErreur;

/// The debugger of a project while an editor is connected, as the machines see it that run the project's
/// code.
class IDialogueDBG {
 public:
  virtual bool bArretEntree(const CContexteThreadExec* pclThread) = 0;  // whether code that is entered stops
  virtual bool bArretInstruction(const CContexteThreadExec* pclThread) = 0;  // whether the next one does
  virtual bool bEspionsActifs() = 0;
  virtual bool bVerifieEspions(CVM& vm) = 0;  // false: the error is set on the machine
  virtual void DemandeArretGeneral() = 0;     // every thread stops at its next instruction
  /// Returns when the editor lets the thread go; 0: failure.
  virtual int32_t nTraiteArret(CContexteThreadExec* pclThread, uint32_t nRaison, int32_t nEspion,
                               int32_t bMarque) = 0;
  virtual CXError& Erreur() = 0;
  virtual bool bOccupe() = 0;         // no code may start from outside
  virtual void FinCodeExterne() = 0;  // code that was started from outside has ended

 protected:
  ~IDialogueDBG() = default;
};

/// What looks at code while it runs: debugger, profiler, recorders.
class IDiagnostics {
 public:
  virtual IDialogueDBG* pclGetDialogueDBG(const CVM& vm) = 0;  // null: not connected
  virtual void NotifieThread(const CContexteThreadExec& /*thread*/, bool /*bDebut*/) {}  // it starts or ends
  /// Before each run of the loop. What it answers is handed to the call after the run; null: no such call.
  virtual void* __NotifieDebutExecution(CVM& vm, void* pCrochet) = 0;
  virtual void __NotifieFinExecution(CVM& vm, void* pSuivi) = 0;
  /// While calls of built-in functions are traced, before each one: chains the hooks that the machine has not
  /// yet.
  virtual void AjouteCrochets(CVM& /*vm*/) {}
  /// A built-in function has answered; the debugger shows what.
  virtual void NotifieAppelFonction(CVM& /*vm*/, uint32_t /*nComposant*/, uint32_t /*nFonction*/,
                                    const SValeurVM& /*resultat*/) {}
  /// An error or exception has been processed: for the debugger, the audit and the collector.
  virtual void __NotifieErreur(CVM& /*vm*/, const stInfoErreur& /*stInfo*/) {}
  /// Whether the audit of the machine's project records what one of these options asks for.
  virtual bool bEnregistre(const CVM& /*vm*/, uint32_t /*nOptions*/) { return false; }

 protected:
  ~IDiagnostics() = default;
};

/// Null while nothing looks: running code then costs nothing more.
extern IDiagnostics* gpiDiagnostics;

/// Walks what runs: contexts, their machines, the frames of these.
class CDumpVisitor {
 public:
  virtual void VisiteApplication(void* /*pclHote*/) {}              // 0
  virtual void VisiteComposant(void* /*pclContexte*/) {}            // 1
  virtual void VisiteProjet(void* /*pclContexte*/) {}               // 2
  virtual void VisiteContexteExterne(void* /*pclContexte*/) {}      // 3
  virtual void VisiteContexteHeberge(void* /*pclContexte*/) {}      // 4
  virtual void VisiteAutreContexte(void* /*pclContexte*/) {}        // 5
  virtual bool bVisiteVM() { return true; }                         // 6
  virtual void VisiteVM(CVM& /*vm*/) {}                             // 7
  virtual void VisiteLien(STLienExecution* /*pstLien*/) {}          // 8
  virtual bool bVisiteContextes() { return false; }                 // 9
  virtual void VisiteContexte(CContexteExecution& /*contexte*/) {}  // 10

 protected:
  ~CDumpVisitor() = default;
};
