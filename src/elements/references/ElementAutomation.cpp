/*
 * Pairs a value variant with a reference variant that points at it, and passes what comes back on
 * to the target element.
 */
#include "elements/references/ElementAutomation.h"

#include "foundation/Operations.h"
#include "values/Types.h"

CElementAutomation::CElementAutomation() {
  platform::init(m_stValeur);
  platform::init(m_stReference);
  m_stReference.kind = platform::kByReference | platform::kVariant;
  // This is the address of a member, so the element must not be moved or copied bytewise.
  m_stReference.value = &m_stValeur;
}

CElementAutomation::~CElementAutomation() {
  platform::clear(m_stValeur);
  if (m_pclCible) m_pclCible->Release();
}

uint16_t CElementAutomation::wGetTypeValeur() {
  return zqVariantAlloue;
}

int32_t CElementAutomation::bSetValeur(const SValeurVM* pclValeur, CVM* pclVM, CXError* pclErreur,
                                       uint32_t nOption) {
  // Without a target the answer is still 1.
  return !m_pclCible || m_pclCible->bSetValeur(pclValeur, pclVM, pclErreur, nOption);
}

void CElementAutomation::Detruit(uint32_t nDrapeaux) {
  DetruitObjet(this, nDrapeaux);
}
