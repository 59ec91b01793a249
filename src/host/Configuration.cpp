// What is set up before a project runs: component modules, folders, settings, the project's description.

#include "host/Application.h"
#include "host/modules/GestionnaireModules.h"

void CApplication::LibereGestionnaireModules(bool bGardeModules) {
  if (!m_pclModules) return;
  if (!bGardeModules) m_pclModules->DechargeModules();
  m_pclModules = nullptr;
}
