#include "elements/Element.h"

#include "foundation/Partage.h"
#include "interpreter/VM.h"

CVM* pclVMDesServices(IServicesValeur* piServices) {
  return static_cast<CVM*>(piServices);
}

void CElement::AddRef() {
  AjouteReference(m_nReferences);
}

int32_t CElement::Release() {
  const int32_t nReste = nRetireReference(m_nReferences);
  if (nReste == 0) Detruit(1);
  return nReste;
}
