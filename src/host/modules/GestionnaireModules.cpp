#include "host/modules/GestionnaireModules.h"

CGestionnaireModules* gpclGestionnaireModules = nullptr;

CGestionnaireModules::~CGestionnaireModules() {
  gpclGestionnaireModules = nullptr;
}

int32_t CGestionnaireModules::Release() {
  return --m_nReferences;
}
