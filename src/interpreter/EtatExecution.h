#pragma once

#include <cstdint>

#include "instructions/Forme.h"

class CContexteExecution;
class CContexteVM;
class CQDCallback;
class CValeurDynamique;
struct SValeurVM;
struct VARIANT;

constexpr int32_t kProfondeurMaximale = 600;  // of runs and calls of a machine

/// Run states. A machine runs code while its state is below kFinContexte.
enum EtatVM : int32_t {
  kRepos = 0,
  kErreurAuRepos = 1,
  kMarche = 10,
  kFinContexte = 11,  // the frame has ended
  kAbandon = 12,      // back to the caller of the current execution
  kVersAutreVM = 13,  // unwinding towards the machine that took the error
  kArret = 14,        // the program, thread or outside call ends
  kArretMessage = 15,
  kArretHote = 16,          // asked by a hosted context or by the machine above
  kErreurAilleurs = 20,     // a handler of another machine is pending: of an error,
  kExceptionAilleurs = 21,  // of an exception
  kErreurModule = 22,       // a component module took the error,
  kErreurLien = 23,         // or the external link did
};

/// Kinds of executions: how code of a machine was entered.
enum GenreExecution : uint32_t {
  kExecutionEmbarquee,
  kExecutionFinInitialisation,
  kExecutionAppelZQ,
  kExecutionAppelRequete,
  kExecutionCode,
  kExecutionCallback,
  kExecutionException,
  kExecutionErreur,
  kExecutionExterne,
  kExecutionTraitement,
  kExecutionProcedure,
  kExecutionDebogueur,
  kExecutionStockee,
};

/// The part of a machine's state that entering a frame saves.
struct SEtatContexte {
  CContexteExecution* pclContexte = nullptr;  // the current frame; null: the machine is idle
  uint32_t nVersionCode = 0;
  const TableInstructions* ptabInstructions = nullptr;
  SValeurVM* pclResultat = nullptr;                // result cell of the call in progress
  CValeurDynamique* pclResultatExterne = nullptr;  // where the result of an outside call goes instead
  VARIANT* pstResultatExterne = nullptr;
  CVM* pclVMPrecedente = nullptr;  // that ran on the thread before
  uint32_t nMotSauvegarde = 0;     // cleared by every save
  void* pclArgument1 = nullptr;    // run arguments: objects for which the code runs
  void* pclArgument2 = nullptr;
  uint32_t nMots[4] = {};
  SEtatContexte* pstSauve = nullptr;  // the saved states, newest first
};

/// All of the state that an execution kind saves.
struct SEtatExecution : SEtatContexte {
  SValeurVM* pSommet = nullptr;  // the next free cell of the stack
  void* pclObjetCourant = nullptr;
  CQDCallback* pclContexteDonnees = nullptr;  // data-access context
  uint32_t nMotsObjet[3] = {};
  CContexteVM* pclContexteRecherche = nullptr;  // where procedures are sought first; null: the project's
  struct SExecution* pstExecution = nullptr;    // the execution kinds, newest first
};
static_assert(sizeof(SEtatContexte) == 15 * 4 && sizeof(SEtatExecution) == 23 * 4);

/// One level of execution: what the machine goes back to, and what runs.
struct SExecution {
  SEtatExecution stEtat;
  uint32_t nGenre;  // GenreExecution
  void* pDetail;    // frame, module or block, by kind
};

/// Set by outside callers before a call, which takes and clears them.
struct SOptionsAppel {
  uint32_t nRepriseApresArret = 0;
  uint32_t nListeVariable = 0;
  void* pclObjet = nullptr;         // becomes the run arguments
  void* pclContexteBase = nullptr;  // whose call-back becomes the data-access context
  CValeurDynamique* pclResultat = nullptr;
  VARIANT* pstResultat = nullptr;
};

/// Call flags of a machine.
enum DrapeauExecution : uint32_t {
  kAppelExterne = 1,           // an outside caller waits for the code, and for its errors
  kAccepteVide = 2,            // a procedure may give no result
  kAffichageAppelExterne = 4,  // the outside caller lets errors be shown
};

enum DrapeauAppel : uint32_t {
  kAppelResultat = 0x2,
  kAppelGardeErreur = 0x4,  // the caller processes what the called code leaves
  kAppelResultatExterne = 0x10,
  kAppelBaseInstance = 0x4000000,  // the instance's data-access context first
  kAppelSansCode = 0x40000000,     // a procedure without code may be called for a result
};

/// What comes of a handler that stands in for a function.
enum class ReponseTraitement : int32_t { Aucun, Fait, Erreur };

/// What a procedure call answers: kAppelSansEffet for a procedure without code.
enum ReponseAppel : int32_t { kAppelFait, kAppelSansEffet, kAppelErreur };
