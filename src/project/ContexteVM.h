#pragma once

#include "project/code/CacheCode.h"

class CContexteExecution;
class CContexteThreadExec;
class CDescriptionClasse;
class CXError;

/// What new dates and times of a program hold in place of the current ones.
struct SDateHeureParDefaut {
  bool bDefinie = false;
  char szDate[9] = {};
  char szHeure[10] = {};
};

/// The home of one body of compiled code: the project that runs, a component, what another program lends. It
/// owns the code and the machines that run it. So far it only finds code.
class CContexteVM {
 public:
  virtual STBlocCode* pclTrouveBlocCode(const SCleCode& stCle);  // null: not here
  /// A new frame for the code of a key.
  virtual ReponseCode pclCreeContexteExecution(const SCleCode& stCle, CContexteExecution** ppclContexte,
                                               CXError* pclErreur);

  virtual const char* pszGetNomComplet() { return ""; }               // of the component
  virtual CContexteVM* pclGetContexteComposant() { return nullptr; }  // itself, when it is a component
  /// Whether the context keeps the error for its caller. Its machines then get that state.
  virtual bool bFixeEtatVM(int32_t /*nEtat*/, const CXError& /*erreur*/) { return false; }

  /// The machine that runs the context's code on a thread, made on first need. Null: memory is short.
  CVM* pclGetVMPourCle(CContexteThreadExec* pclThread);

  /// The class of a qualified name, as the context's code sees it. Null: the error is set.
  CDescriptionClasse* pclResoutNomQualifie(const char* pszNom, CXError* pclErreur);

  CCacheCode m_clCode{this, nullptr};
  SDateHeureParDefaut m_stDateHeureParDefaut;

 protected:
  ~CContexteVM() = default;
};
