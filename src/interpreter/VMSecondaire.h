#pragma once

#include <vector>

#include "elements/ElementPropriete.h"
#include "interpreter/VM.h"
#include "values/dynamic/ValeurDynamique.h"

/// The machine of a context that was rebuilt from a debug dump. It opens no data and binds no variable, and
/// finds elements among what was restored. Belongs to the restored context.
class CVMSecondaire final : public CVM {
 public:
  CVMSecondaire(CContexteThreadExec* pclThread, STLienExecution* pstLien)
      : CVM({.pclThread = pclThread, .pstLien = pstLien}) {}

  int32_t bInitContexteBase(int32_t bSignale) override;
  CElement* pclCreeVariableComposante(uint32_t nComposant, uint32_t nVariable, uint32_t nType) override;
  CElement* pclGetElementIdentifiant(const char* pszNom, uint32_t nOption) override;
  void Detruit(uint32_t nDrapeaux) override;

  // What the dump has kept; the reader of dumps fills it.
  CElementPropriete* m_pclArgumentRestaure1 = nullptr;  // the objects for which the code ran
  CElementPropriete* m_pclArgumentRestaure2 = nullptr;
  std::vector<std::vector<CValeurDynamique>> m_tabVariablesComposants;  // by component and variable

 private:
  CCacheIdentifiants<CElementPropriete> m_clElements;
};
