#include "elements/TableVariables.h"

#include <utility>

#include "elements/Variable.h"

struct CTableVariables::IndexNoms {};
struct CTableVariables::BlocSupplementaire {};

CTableVariables::CTableVariables() = default;
CTableVariables::~CTableVariables() = default;

void CTableVariables::LibereInstances(CVM& vm) {
  for (uint32_t i = 0; i < m_nObjets; ++i) {
    if (m_pclObjets[i].m_stType.wCodeNu() == zqInstance) m_pclObjets[i].Libere(&vm);
  }
}

CElement* CTableVariables::pclRemplaceLocale(uint32_t nPlace, CElement* pclElement) {
  m_ppStockages[nPlace] = pclElement ? pclElement->pGetStockage() : nullptr;
  m_pwTypesDirects[nPlace] = 0;
  return std::exchange(m_ppclVariables[nPlace], pclElement);
}
