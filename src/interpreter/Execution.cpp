#include "foundation/Partage.h"
#include "instructions/Instruction.h"
#include "interpreter/VM.h"

namespace {

constexpr int32_t kProfondeurMaximale = 600;

/// Takes the place of every opcode while the run loop wants to see each instruction.
[[gnu::regparm(2)]] Position Retour(CVM&, Position p) {
  return p - 1;
}
constinit const TableInstructions gtabRetour = [] {
  TableInstructions tab{};
  for (auto& pfn : tab) pfn = Retour;
  return tab;
}();

}  // namespace

void CVM::SetEtatExecution(int32_t nEtat) {
  m_nEtat = nEtat;
  if (nEtat >= kFinContexte && m_stEtat.pclContexte) m_stEtat.pclContexte->m_bRepriseApresArret = false;
}

void CVM::PosteDemande(uint32_t nDemandes) {
  m_nDemandes |= nDemandes;
  m_ptabSuite = &gtabRetour;
}

bool CVM::bTraiteDemandes() {
  if (m_nDemandes.load(std::memory_order_relaxed)) {
    const uint32_t nDemandes = m_nDemandes.exchange(0);
    if (nDemandes & kDemandeEtat) EleveEtatExecution(m_nEtatDemande);
  }
  return bMarche();
}

void CVM::__Execute(void* pclArgument1, void* pclArgument2, void*) {
  CContexteExecution& contexte = Contexte();
  bool bVerrou = false;
  if (gbMultithread && !bAttendVerrouCode(*this, contexte.Module(), bVerrou)) {
    static_cast<void>(__bTraiteErreur(m_clErreur));
    return;
  }
  m_stEtat.pclArgument1 = pclArgument1;
  m_stEtat.pclArgument2 = pclArgument2;
  SValeurVM* const pEntree = pSommet();
  const TableInstructions* const ptabSuite = m_ptabSuite.load(std::memory_order_relaxed);

  const bool bTropProfond = m_nProfondeur > kProfondeurMaximale;
  if (bTropProfond || (pEntree >= m_pLimite && __nAgranditPile(1))) {
    m_clErreur.SetErreur(1058);
    m_clErreur.AjouteInfoDev("%1, %2!d!", "vm", 978);
    if (bTropProfond) m_clErreur.AjouteInfoDevTexte("LIMITE_NB_MAX_APPEL_PROCEDURE");
    static_cast<void>(__bTraiteErreur(m_clErreur));
    if (bVerrou) LibereVerrou(contexte.Module().m_stVerrou);
    return;
  }
  ++m_nProfondeur;

  m_stEtat.nVersionCode = contexte.Module().nVersion();
  m_stEtat.ptabInstructions = m_stEtat.nVersionCode > 102 ? &gtabInstructionsV8 : &gtabInstructionsV7;
  do {
    try {
      const TableInstructions& tab = *m_stEtat.ptabInstructions;
      if (m_ptabSuite.load(std::memory_order_relaxed) != &tab) m_ptabSuite = &tab;
      Position p = contexte.m_pPosition;
      while (bMarche() && !m_nDemandes.load(std::memory_order_relaxed)) p = tab[*p](*this, p + 1);
      contexte.m_pPosition = p;
    } catch (CXError& erreur) {
      m_clErreur.Copie(erreur);
      static_cast<void>(__bTraiteErreur(m_clErreur));
    }
  } while (bTraiteDemandes());

  --contexte.m_pPosition;
  if (m_nEtat == kFinContexte) SetEtatExecution(kMarche);
  if (contexte.bBouclesOuvertes()) TermineParcoursContexte();
  while (pSommet() > pEntree) Depile();
  if (m_ptabSuite.load(std::memory_order_relaxed) != ptabSuite) m_ptabSuite = ptabSuite;
  --m_nProfondeur;
  if (bVerrou) LibereVerrou(contexte.Module().m_stVerrou);
}
