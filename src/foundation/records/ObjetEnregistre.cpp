#include "foundation/records/ObjetEnregistre.h"

#include <mutex>
#include <new>
#include <vector>

namespace {

constinit std::recursive_mutex gVerrouReferences;
using VerrouReferences = VerrouPartage<std::recursive_mutex>;

/// The instance as a value that owns one reference on it.
SValeurVM CelluleInstance(CInstanceClasse* pclInstance) {
  SValeurVM valeur;
  valeur.SetContenu(pclInstance);
  valeur.stType.wCode = zqInstance;
  valeur.nLiberation = 1;
  return valeur;
}

}  // namespace

int32_t CXObjetEnregistre::Release() {
  const int32_t nReferences = nRetireReference(m_nReferences);
  if (nReferences == 0) Detruit(1);
  return nReferences;
}

CXObjetEnregistre::CXObjetEnregistre(const CXObjetEnregistre& source)
    : IObjetEnregistre(),
      CXNoeudListe(),
      m_nObjet(source.m_nObjet),
      m_nCode(source.m_nCode),
      m_pclVM(source.m_pclVM),
      m_pArgumentExecution(source.m_pArgumentExecution),
      m_bMarque(source.m_bMarque),
      m_pstBloc(source.m_pstBloc) {
  SetObjetParent(source.m_pclInstance);
}

CXObjetEnregistre::~CXObjetEnregistre() {
  {
    const VerrouReferences verrou(gVerrouReferences);
    Detache();
  }
  for (uint32_t i = 0; i < m_nArguments; ++i) m_ptabArguments[i].Libere(m_pclVM);
  LibereInstance();
}

bool CXObjetEnregistre::bMemeProcedure(const CXObjetEnregistre& autre) const {
  return m_nObjet == autre.m_nObjet && m_nCode == autre.m_nCode && m_pclVM == autre.m_pclVM &&
         m_pArgumentExecution == autre.m_pArgumentExecution && m_pclInstance == autre.m_pclInstance;
}

void CXObjetEnregistre::SetObjetParent(CInstanceClasse* pclInstance) {
  m_pclInstance = pclInstance;
  SValeurVM partagee;  // its reference becomes the record's
  if (pclInstance) SValeurVM::Copie(CelluleInstance(pclInstance), partagee);
}

void CXObjetEnregistre::LibereInstance() {
  if (m_pclInstance) CelluleInstance(std::exchange(m_pclInstance, nullptr)).Libere(m_pclVM);
}

bool CXObjetEnregistre::bLieArguments(std::span<SValeurVM> cellules, CVM* pclVM, CXError* pclErreur) {
  std::unique_ptr<SValeurVM[]> ptabArguments(new (std::nothrow) SValeurVM[cellules.size()]);
  if (!ptabArguments) return false;
  for (SValeurVM& cellule : cellules) {
    if (cellule.stType.wCode == zqReferenceElement && !cellule.bLitElement(pclVM, pclErreur)) return false;
  }
  for (size_t i = 0; i < cellules.size(); ++i) SValeurVM::Deplace(ptabArguments[i], cellules[i]);
  m_ptabArguments = std::move(ptabArguments);
  m_nArguments = cellules.size();
  return true;
}

/// Null behind the last one.
CXObjetEnregistre* CListeRefProcedures::pstApres(const CXNoeudListe& noeud) const {
  CXNoeudListe* const pclSuivant = noeud.pclSuivant();
  return pclSuivant == &m_ancre ? nullptr : static_cast<CXObjetEnregistre*>(pclSuivant);
}

CXObjetEnregistre* CListeRefProcedures::pstAjoute() {
  auto* const pstNouveau = new (std::nothrow) CXObjetEnregistre;
  const VerrouReferences verrou(gVerrouReferences);
  if (pstNouveau) pstNouveau->Attache(m_ancre);
  return pstNouveau;
}

CXObjetEnregistre* CListeRefProcedures::pstTrouveOuAjoute(const CXObjetEnregistre& modele) {
  const VerrouReferences verrou(gVerrouReferences);
  for (CXObjetEnregistre* pstAutre = pstApres(m_ancre); pstAutre; pstAutre = pstApres(*pstAutre)) {
    if (pstAutre->m_bCommun && pstAutre->bMemeProcedure(modele)) return pstAutre;
  }
  auto* const pstNouveau = new (std::nothrow) CXObjetEnregistre(modele);
  if (!pstNouveau) return nullptr;
  pstNouveau->m_bCommun = 1;
  pstNouveau->Attache(m_ancre);
  return pstNouveau;
}

void CListeRefProcedures::LibereInstances() {
  std::vector<std::pair<CInstanceClasse*, CVM*>> tabInstances;
  {
    const VerrouReferences verrou(gVerrouReferences);
    for (CXObjetEnregistre* pst = pstApres(m_ancre); pst; pst = pstApres(*pst)) {
      if (pst->m_pclInstance)
        tabInstances.emplace_back(std::exchange(pst->m_pclInstance, nullptr), pst->m_pclVM);
    }
  }
  for (const auto& [pclInstance, pclVM] : tabInstances) CelluleInstance(pclInstance).Libere(pclVM);
}

void CListeRefProcedures::Vide() {
  for (;;) {
    CXObjetEnregistre* pstPremier;
    {
      const VerrouReferences verrou(gVerrouReferences);
      pstPremier = pstApres(m_ancre);
      if (!pstPremier) return;
      pstPremier->Detache();
    }
    pstPremier->Release();
  }
}
