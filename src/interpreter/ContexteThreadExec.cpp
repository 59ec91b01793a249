/*
 * Gives each thread context its number and folded name, and ties a parent's life to its children:
 * a parent already in state kTermine is deleted when its last child goes.
 */
#include "interpreter/ContexteThreadExec.h"

#include "foundation/strings/locale/Pliage.h"
#include "platform/waits.h"

namespace {
constinit std::atomic<uint32_t> gnNumeroThread = 0;
}  // namespace

CContexteThreadExec::CContexteThreadExec(const char* pszNom, CContexteThreadExec* pclParent)
    : m_wNumero(++gnNumeroThread), m_pclParent(pclParent), m_szNom(pszNom) {
  char szReplie[257];
  nNormaliseSz(256, PL_ACCENTS, szReplie, sizeof szReplie, m_szNom.psz(), true);
  m_szNomReplie.Affecte(szReplie);
  if (m_pclParent) ++m_pclParent->m_nEnfants;
}

CContexteThreadExec::~CContexteThreadExec() {
  if (m_hArret) platform::set(*m_hArret);
  // The delete runs this same destructor for the parent, so a chain of finished ancestors can go
  // in one sweep.
  if (m_pclParent && --m_pclParent->m_nEnfants == 0 && m_pclParent->m_nEtat == kTermine) delete m_pclParent;
}
