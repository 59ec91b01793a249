#pragma once

#include "project/code/CacheCode.h"

class CContexteExecution;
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

  CCacheCode m_clCode{this, nullptr};
  SDateHeureParDefaut m_stDateHeureParDefaut;

 protected:
  ~CContexteVM() = default;
};
