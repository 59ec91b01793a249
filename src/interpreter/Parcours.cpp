#include "interpreter/Parcours.h"

#include "interpreter/VM.h"

CElement* IParcours::pclGetElement(CXError* pclErreur) {
  if (pclErreur) pclErreur->SetErreur(1150);
  return nullptr;
}

CElement* IParcours::pclGetElementPosition(uint32_t, uint32_t, CXError* pclErreur) {
  if (pclErreur) pclErreur->SetErreur(1149);
  return nullptr;
}

int32_t IParcours::bGetIndice(int32_t nCompteur, SValeurVM* pclCellule, CVM*, CXError*) {
  CVM::EcritScalaire(*pclCellule, 8, nCompteur);
  return 1;
}
