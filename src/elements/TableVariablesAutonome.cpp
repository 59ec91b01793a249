/*
 * Creates and empties the tables of variables that component modules keep; creation answers null
 * when memory is short, and an emptied table can be laid out anew.
 */
#include "elements/TableVariablesAutonome.h"

#include "interpreter/VM.h"

void* CVM::pclCreeTableVariablesAutonome(uint32_t nMot) {
  return new (std::nothrow) CTableVariablesAutonome(nMot);
}
void* CVM::pclCreeTableVariablesAutonome2(uint32_t nMot) {
  return pclCreeTableVariablesAutonome(nMot);
}

int32_t CVM::VideTableVariablesAutonome(void* pclTable, uint32_t) {
  if (auto* const pclVariables = static_cast<CTableVariablesAutonome*>(pclTable)) {
    // Comes before LibereLocales, which takes away the slots this walk needs.
    pclVariables->LibereInstances(*this);
    pclVariables->LibereLocales(this);
  }
  return 1;
}
int32_t CVM::VideTableVariablesAutonome2(void* pclTable, uint32_t nMot) {
  return VideTableVariablesAutonome(pclTable, nMot);
}
