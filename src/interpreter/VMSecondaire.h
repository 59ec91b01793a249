#pragma once

#include "interpreter/VM.h"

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

  void* m_pclArgumentRestaure1 = nullptr;
  void* m_pclArgumentRestaure2 = nullptr;
};
