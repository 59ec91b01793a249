/*
 * Maps a shared zone into the process and takes the view back, keeping pointer and size in step so
 * that a refused mapping counts as zero bytes.
 */
#include "foundation/system/VueMappee.h"

#include <cstring>
#include <utility>

#include "platform/processor.h"

bool CXVueMappee::bMappe(const platform::Ref<platform::Zone>& zone, bool bEcriture) {
  Demappe();
  if (!zone) return false;
  const uint32_t nTaille = platform::size(*zone);
  m_pVue = static_cast<uint8_t*>(platform::view(*zone, !bEcriture));
  m_nTaille = m_pVue ? nTaille : 0;
  return m_pVue != nullptr;
}

void CXVueMappee::Demappe() {
  if (m_pVue) platform::unview(std::exchange(m_pVue, nullptr));
  m_nTaille = 0;
}

bool CXVueMappee::bLit(uint32_t nPosition, void* pDestination, uint32_t nOctets) const {
  // The position is tested first so that the unsigned subtraction cannot wrap; a sum of both
  // numbers could overflow.
  return nPosition <= m_nTaille && nOctets <= m_nTaille - nPosition &&
         platform::guarded([&] { memcpy(pDestination, m_pVue + nPosition, nOctets); });
}
