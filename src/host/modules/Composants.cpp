#include "host/modules/Composants.h"

#include <algorithm>
#include <atomic>

#include "elements/Variable.h"
#include "foundation/ModePlateforme.h"
#include "foundation/Partage.h"
#include "foundation/errors/Messages.h"
#include "host/Application.h"
#include "host/modules/GestionnaireModules.h"
#include "values/access/Lectures.h"
#include "values/dynamic/ValeurDynamique.h"
#include "values/storage/ValeursSauvees.h"

namespace {

constexpr uint32_t kNumeroMaximum = 0xFFFF;

const char* pszNom(const STFonctionComposant& st) {
  return gnLangue == kLangueFrancais ? st.pszFrancais : st.pszAnglais;
}
const char* pszNom(const SEntreeVariable& st) {
  return gnLangue == kLangueFrancais ? st.pszNomFrancais : st.pszNomAnglais;
}

/// Something that this version of the component doesn't have.
int32_t nNouveaute(CXError* pclErreur, uint32_t nComposant, const char* pszInfo) {
  if (!pclErreur) return 0;
  CGestionnaireModules* const pclModules = gpclApplication->m_pclModules.get();
  const CModuleDeclare* const pclModule =
      pclModules ? pclModules->pclGetModuleIndice(nComposant, 2, nullptr) : nullptr;
  pclErreur->SetErreur(3010, pclModule ? pclModule->fichier.c_str() : "");
  pclErreur->AjouteInfoDevTexte(pszInfo);
  return 0;
}

int32_t nIndisponible(CXError* pclErreur, uint32_t nErreur, const char* pszElement) {
  if (pclErreur) pclErreur->SetErreur(nErreur, pszElement, gpclApplication->m_produitAffiche.c_str());
  return 0;
}

/// The bit that forbids a variable on the platform that runs.
uint32_t nInterdiction() {
  switch (gnModePlateforme) {
    case 6:
      return 0x200;
    case 20:
      return 0x80;
    case kModeWeb:
      return 8;
    default:
      return 4;
  }
}

std::atomic<bool> gbPartages = true;

}  // namespace

CTableComposants::CTableComposants() : m_bPropres(!gbPartages.exchange(false)) {}

CTableComposants::~CTableComposants() {
  for (const SComposant& st : m_tabComposants) {
    if (st.piComposant) Rend(*st.piComposant);
  }
  if (!m_bPropres) gbPartages = true;
}

void CTableComposants::Rend(IComposantVM& composant) const {
  if (!m_bPropres) return;
  composant.TermineComposant();
  composant.Release();
}

CComposantsFramework* pclCreeComposants() {
  return new (std::nothrow) CTableComposants;
}

void CTableComposants::Detruit(uint32_t nDrapeaux) {
  DetruitObjet(this, nDrapeaux);
}

CTableComposants::SComposant* CTableComposants::pstComposant(uint32_t nComposant, void* piDemandeur,
                                                             CXError* pclErreur) {
  if (nComposant > kNumeroMaximum) {
    if (pclErreur) pclErreur->SetErreur(3005, nComposant);
    return nullptr;
  }
  if (nComposant >= m_tabComposants.size()) m_tabComposants.resize(nComposant + 50);
  if (SComposant& st = m_tabComposants[nComposant]; st.piComposant) return &st;

  CApplication& hote = *gpclApplication;
  CGestionnaireModules* const pclModules = hote.m_pclModules.get();
  IComposantVM* piComposant = nullptr;
  CXError erreur;
  if (pclModules) {
    const VerrouPartage verrou(hote.m_clVerrouModules);
    hote.m_clErreur.Vide();
    if (hote.bPrepareComposant(nComposant)) {
      piComposant = pclModules->piGetInterfaceBibliotheque(nComposant, m_bPropres, 0, &hote.m_clErreur);
      if (piComposant && !hote.bTermineLiaisonComposant(piComposant, nComposant, piDemandeur)) {
        Rend(*std::exchange(piComposant, nullptr));
      }
    }
    erreur.Copie(hote.m_clErreur);
    hote.m_clErreur.Vide();
  } else {
    erreur.SetErreur(3005, nComposant);
  }
  if (!piComposant) {
    if (pclErreur) pclErreur->Copie(erreur);
    return nullptr;
  }
  // Binding may have asked for components itself, even for this one.
  SComposant& st = m_tabComposants[nComposant];
  if (st.piComposant) {
    Rend(*piComposant);
    return &st;
  }
  st.piComposant = piComposant;
  const CModuleDeclare* const pclModule = pclModules->pclGetModuleIndice(nComposant, 2, nullptr);
  if (const EntreeInfoComposante pInfo = pclModule ? pclModule->pInfoComposante : nullptr) {
    st.ptabFonctions = reinterpret_cast<const STFonctionComposant*>(pInfo(kInfoFonctions, 0));
    st.nFonctions = st.ptabFonctions ? pInfo(kInfoNombreFonctions, 0) : 0;
  }
  st.ptabVariables = reinterpret_cast<const SEntreeVariable*>(piComposant->InfoComposante(kInfoVariables, 0));
  st.nVariables = st.ptabVariables ? piComposant->InfoComposante(kInfoNombreVariables, 0) : 0;
  return &st;
}

IComposantVM* CTableComposants::pGetComposant(uint32_t nComposant, void* piDemandeur, CXError* pclErreur) {
  const SComposant* const pst = pstComposant(nComposant, piDemandeur, pclErreur);
  return pst ? pst->piComposant : nullptr;
}
void* CTableComposants::pGetComposant(uint32_t nComposant, CXError* pclErreur) {
  return pGetComposant(nComposant, nullptr, pclErreur);
}

int32_t CTableComposants::bAppelleFonction(uint32_t nComposant, uint32_t nFonction, void** ppiComposant,
                                           const void** ppstFonction, CXError* pclErreur) {
  constexpr uint32_t kSansAjax = 0x4000;
  const SComposant* const pst = pstComposant(nComposant, nullptr, pclErreur);
  *ppiComposant = pst ? pst->piComposant : nullptr;
  if (!pst) return 0;
  if (nFonction >= pst->nFonctions) {
    return nNouveaute(pclErreur, nComposant,
                      "Appel d'une nouvelle fonction qui n'existe pas dans cette version du framework");
  }
  const STFonctionComposant& stFonction = pst->ptabFonctions[nFonction];
  *ppstFonction = &stFonction;
  if (!stFonction.pstSyntaxes) return nIndisponible(pclErreur, 5005, pszNom(stFonction));
  if (gpclApplication->m_bAppelAjax && stFonction.nDrapeaux & kSansAjax) {
    if (pclErreur) pclErreur->SetErreur(5010, pszNom(stFonction));
    return 0;
  }
  return 1;
}

int32_t CTableComposants::bVerifieVariable(uint32_t nComposant, uint32_t nVariable, void** ppiComposant,
                                           const SEntreeVariable** ppstVariable, CXError* pclErreur) {
  const SComposant* const pst = pstComposant(nComposant, nullptr, pclErreur);
  *ppiComposant = pst ? pst->piComposant : nullptr;
  if (!pst) return 0;
  const SEntreeVariable* const pFin = pst->ptabVariables + pst->nVariables;
  const SEntreeVariable* const pstVariable =
      std::find_if(pst->ptabVariables, pFin, [=](const auto& st) { return st.wNumero == nVariable; });
  if (pstVariable == pFin) {
    return nNouveaute(pclErreur, nComposant,
                      "Utilisation d'une nouvelle variable qui n'existe pas dans cette version du framework");
  }
  if (pstVariable->nDrapeaux & nInterdiction()) return nIndisponible(pclErreur, 5008, pszNom(*pstVariable));
  *ppstVariable = pstVariable;
  return 1;
}

void* CTableComposants::bLitVariable(const SAccesVariable* pstAcces, const SEntreeVariable** ppstVariable,
                                     CXError* pclErreur) {
  void* pComposant = nullptr;
  if (!bVerifieVariable(pstAcces->nComposant, pstAcces->nVariable, &pComposant, ppstVariable, pclErreur)) {
    return nullptr;
  }
  auto& composant = *static_cast<IComposantVM*>(pComposant);
  if (void* const pStockage = composant.pLitVariable(pstAcces)) return pStockage;
  if (pclErreur && composant.pclGetErreur()->bErreur()) {
    pclErreur->Copie(*composant.pclGetErreur());
  } else {
    nIndisponible(pclErreur, 5008, pszNom(**ppstVariable));
  }
  return nullptr;
}

int32_t CTableComposants::bEcritVariable(const SAccesVariable* pstAcces, CXError* pclErreur) {
  void* pComposant = nullptr;
  const SEntreeVariable* pstVariable = nullptr;
  if (!bVerifieVariable(pstAcces->nComposant, pstAcces->nVariable, &pComposant, &pstVariable, pclErreur))
    return 0;
  auto& composant = *static_cast<IComposantVM*>(pComposant);
  if (composant.bEcritVariable(pstAcces)) return 1;
  if (pclErreur && composant.pclGetErreur()->bErreur()) {
    pclErreur->Copie(*composant.pclGetErreur());
    return 0;
  }
  return nIndisponible(pclErreur, 5008, pszNom(*pstVariable));
}

bool CTableComposants::pszGetNomElement(uint32_t nComposant, uint32_t nFonction, CXSz& szNom) {
  const SComposant* const pst = pstComposant(nComposant, nullptr, nullptr);
  if (!pst || nFonction >= pst->nFonctions) return false;
  szNom = CXSz(pszNom(pst->ptabFonctions[nFonction]));
  return true;
}

void CTableComposants::NotifieComposants(uint32_t nMot) {
  for (size_t i = 0; i < m_tabComposants.size(); ++i) {
    IComposantVM* const piComposant = m_tabComposants[i].piComposant;
    if (piComposant && piComposant->nGetVersion() >= 7) piComposant->Notifie(nMot);
  }
}

bool CTableComposants::bSauveVariable(CTamponValeurs& tampon, uint32_t nComposant, uint32_t nVariable) {
  const SAccesVariable stAcces{&tampon.m_vm, nComposant, nVariable};
  const SEntreeVariable* pstVariable = nullptr;
  void* const pStockage = bLitVariable(&stAcces, &pstVariable, &tampon.m_clErreur);
  if (!pStockage) return false;
  CValeurDynamique valeur;
  const bool bPorteur = pstVariable->nType == zqVariant || pstVariable->nType == kToutType;
  if (!bPorteur) {
    CVariable variable(pStockage, {pstVariable->nType});
    SValeurVM cellule;
    const bool bLue = variable.bGetValeur(&cellule, &tampon.m_vm, &tampon.m_clErreur) &&
                      bValeurVersDynamique(cellule, valeur, &tampon.m_vm, &tampon.m_clErreur);
    cellule.Libere(&tampon.m_vm);
    if (!bLue || valeur.nConvertit(pstVariable->nType) >= CR_MEMOIRE) return false;
  }
  const uint32_t nDebut = tampon.DebutBloc();
  tampon.__FluxEcritU32(nVariable);
  (bPorteur ? *static_cast<const CValeurDynamique*>(pStockage) : valeur).Serialise(tampon);
  tampon.EcritTailleBloc(nDebut);
  return true;
}

int32_t CTableComposants::nSauveVariables(CTamponValeurs& tampon) {
  const auto Remplace = [&](uint32_t nPosition, uint32_t nMot1, uint32_t nMot2) {
    const uint32_t nFin = tampon.nPosition();
    tampon.SetPosition(nPosition);
    tampon.__FluxEcritU32(nMot1).__FluxEcritU32(nMot2);
    tampon.SetPosition(nFin);
  };
  const uint32_t nDebut = tampon.DebutBloc(), nEntete = tampon.nPosition();
  uint32_t nComposants = 0;
  tampon.__FluxEcritU32(0).__FluxEcritU32(m_tabComposants.size());
  for (uint32_t i = 0; i < m_tabComposants.size(); ++i) {
    if (!m_tabComposants[i].piComposant) continue;
    tampon.__FluxEcritU32(i);
    const uint32_t nDebutVariables = tampon.DebutBloc(), nEnteteVariables = tampon.nPosition();
    uint32_t nVariables = 0;
    int32_t nPlusGrande = -1;
    tampon.__FluxEcritU32(0).__FluxEcritU32(0);
    for (uint32_t j = 0; j < m_tabComposants[i].nVariables; ++j) {
      const int32_t nVariable = m_tabComposants[i].ptabVariables[j].wNumero;
      if (!bSauveVariable(tampon, i, nVariable)) continue;
      ++nVariables;
      nPlusGrande = std::max(nPlusGrande, nVariable);
    }
    Remplace(nEnteteVariables, nVariables, nPlusGrande);
    tampon.EcritTailleBloc(nDebutVariables);
    ++nComposants;
  }
  Remplace(nEntete, nComposants, m_tabComposants.size());
  tampon.EcritTailleBloc(nDebut);
  return 0;
}
