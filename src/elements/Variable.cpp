#include "elements/Variable.h"

#include "foundation/Operations.h"

CVariable::CVariable(void* pStockage, const STypeVM& stType, IContexteProprietaire* piProprietaire,
                     CXPorteurDescripteurs* pclAttributs)
    : m_pStockage(pStockage), m_pclAttributs(pclAttributs), m_piProprietaire(piProprietaire) {
  STypeVM::Copie(stType, m_stType);
}

CVariable::~CVariable() {
  m_stType.Vide();
}

uint16_t CVariable::wGetTypeValeur() {
  return m_stType.wCodeNu();
}

void CVariable::Detruit(uint32_t nDrapeaux) {
  DetruitObjet(this, nDrapeaux);
}

CElement* CVariable::pclGetVariable() {
  AddRef();
  return this;
}
