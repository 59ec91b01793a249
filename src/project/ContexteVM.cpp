#include "project/ContexteVM.h"

STBlocCode* CContexteVM::pclTrouveBlocCode(const SCleCode& stCle) {
  return m_clCode.pstChercheBloc(stCle);
}

ReponseCode CContexteVM::pclCreeContexteExecution(const SCleCode& stCle, CContexteExecution** ppclContexte,
                                                  CXError* pclErreur) {
  return nCreeContexteExecution(pclTrouveBlocCode(stCle), ppclContexte, pclErreur);
}
