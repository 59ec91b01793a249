#include <algorithm>

#include "foundation/Partage.h"
#include "project/archives/RegistreKVL.h"
#include "project/contexts/ContexteVM.h"
#include "project/contexts/components/Composants.h"
#include "project/contexts/components/OrigineComposant.h"

CComposantsPartages::CComposantsPartages() = default;
CComposantsPartages::~CComposantsPartages() = default;

std::vector<CContexteVM*> CComposantsPartages::tabContextes() const {
  const VerrouPartage verrou(m_clVerrou);
  std::vector<CContexteVM*> tabContextes;
  for (const auto& pclOrigine : m_tabOrigines) tabContextes.push_back(pclOrigine->m_pclContexte);
  return tabContextes;
}

void CComposantsPartages::AjouteComposantPartage(std::unique_ptr<COrigineComposant> pclOrigine) {
  const VerrouPartage verrou(m_clVerrou);
  m_tabOrigines.push_back(std::move(pclOrigine));
}

COrigineComposant* CComposantsPartages::pclChercheComposantPartage(
    const STReferenceComposant& reference) const {
  const VerrouPartage verrou(m_clVerrou);
  const auto trouvee = std::ranges::find_if(
      m_tabOrigines, [&](const auto& pclOrigine) { return pclOrigine->bRepondA(reference); });
  return trouvee == m_tabOrigines.end() ? nullptr : trouvee->get();
}

std::unique_ptr<COrigine> CComposantsPartages::RetireComposantPartage(const COrigine& origine) {
  const VerrouPartage verrou(m_clVerrou);
  const auto trouvee = std::ranges::find(m_tabOrigines, &origine, &std::unique_ptr<COrigineComposant>::get);
  if (trouvee == m_tabOrigines.end()) return nullptr;
  std::unique_ptr<COrigine> pclRetiree = std::move(*trouvee);
  m_tabOrigines.erase(trouvee);
  return pclRetiree;
}

bool CComposantsPartages::bFermeComposantsPartages(CXError* pclErreur) {
  const auto tab = tabContextes();
  return std::all_of(tab.rbegin(), tab.rend(),
                     [&](CContexteVM* pclContexte) { return pclContexte->bExecuteFermeture(pclErreur); });
}

void CComposantsPartages::TermineComposantsPartages() {
  const auto tab = tabContextes();
  for (auto contexte = tab.rbegin(); contexte != tab.rend(); ++contexte) (*contexte)->Termine();
}

void CComposantsPartages::VideComposantsPartages() {
  while (!m_tabOrigines.empty()) {
    const std::unique_ptr<COrigineComposant> pclOrigine = std::move(m_tabOrigines.back());
    m_tabOrigines.pop_back();
    pclOrigine->DetruitContexte();
  }
}
