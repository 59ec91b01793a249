// How component modules read the arguments of a call, hand back its result, and use the stack.

#include "elements/ContexteAppel.h"
#include "elements/Element.h"
#include "elements/ObjetNatif.h"
#include "elements/VarInterfaceExterne.h"
#include "foundation/strings/Chaine.h"
#include "interpreter/VM.h"
#include "interpreter/calls/AppelFonction.h"
#include "values/access/Lectures.h"
#include "values/access/PileValeurs.h"
#include "values/access/Setteurs.h"
#include "values/dynamic/ValeurDynamique.h"

namespace {

constexpr uint16_t kInterfaceVariable = 89;

/// Argument k of n, counted from 1; null: the call has no such argument.
SValeurVM* pclArgument(const CVM& vm, int32_t k, int32_t n) {
  return k >= 1 && k <= n ? &vm.Cellule(n - k + 1) : nullptr;
}

int32_t bSansArgument(CXError* pclErreur) {
  if (pclErreur && pclErreur->bErreur()) pclErreur->Vide();
  return 0;
}

/// The machine's own error for a caller with another one.
int32_t bRend(CVM& vm, bool bFait, CXError* pclErreur) {
  if (!bFait && pclErreur && pclErreur != &vm.m_clErreur) pclErreur->Copie(vm.m_clErreur);
  return bFait;
}

/// The variable that an argument is; null: it is another value.
CVarInterfaceExterne* piVariable(CVM& vm, const SValeurVM& argument) {
  CVarInterfaceExterne* piVariable = nullptr;
  if (argument.stType.wCode == zqReferenceElement) {
    piVariable = argument.Contenu<CElement*>()->piGetVariable(&vm);
  } else if (argument.stType.wCodeNu() == kInterfaceVariable) {
    piVariable = argument.Contenu<CVarInterfaceExterne*>();
  }
  if (piVariable) piVariable->AddRef();
  return piVariable;
}

void CopieCellules(const SValeurVM* pPremiere, uint32_t nCellules, CVM& cible) {
  for (uint32_t i = 0; i < nCellules; ++i) {
    *cible.pSommet() = {};
    SValeurVM::Copie(pPremiere[i], *cible.pSommet());
    cible.Empile();
  }
}

/// An object that a value of type 112 holds.
class IObjetDeMachine {
 public:
  virtual void Reserve0() = 0;
  virtual int32_t Release() = 0;
  virtual void SetVM(CVM* pclVM) = 0;  // 2

 protected:
  ~IObjetDeMachine() = default;
};

void SetResultat(CVM& vm, SValeurVM& resultat, void* pValeur, uint32_t nType) {
  const uint8_t nCode = nType & 0xFF;
  if (nCode == zqVariant || nCode == 73) {  // a holder that was left empty gives no result
    const auto& porteur = *static_cast<const CValeurDynamique*>(pValeur);
    if (porteur.bVide()) return;
  }
  resultat.Libere(&vm);
  bSetNatif(resultat, nType, pValeur);
  // Of an object the result has its own reference.
  if (nType == zqTypeAvancé) {
    if (auto* const piObjet = *static_cast<IObjetNatif**>(pValeur)) piObjet->Release();
  } else if (nType == 112) {
    if (auto* const piObjet = *static_cast<IObjetDeMachine**>(pValeur)) piObjet->SetVM(&vm);
  }
}

}  // namespace

int32_t CVM::bArgumentEstNull(int32_t k, int32_t n) {
  const SValeurVM* const pcl = pclArgument(*this, k, n);
  return pcl && pcl->stType.bNul();
}

int32_t CVM::bArgumentEstUnicode(int32_t k, int32_t n) {
  const SValeurVM* const pcl = pclArgument(*this, k, n);
  return pcl && pcl->stType.wCodeNu() == zqChaîneUnicode;
}

uint32_t CVM::nArgumentMotHaut(int32_t k, int32_t n) {
  const SValeurVM* const pcl = pclArgument(*this, k, n);
  return pcl ? pcl->Contenu<uint64_t>() >> 32 : 0;
}

int32_t CVM::bArgumentVersDynamique(int32_t k, int32_t n, CValeurDynamique* pclValeur, CXError* pclErreur) {
  SValeurVM* const pcl = pclArgument(*this, k, n);
  if (!pcl) return bSansArgument(pclErreur);
  if (bValeurVersDynamiqueDeref(*pcl, *pclValeur, this, pclErreur)) return 1;
  if (pclErreur) pclErreur->SetMessage(1190, k);
  return 0;
}

int32_t CVM::bArgumentVersDynamiqueNull(int32_t k, int32_t n, CValeurDynamique* pclValeur,
                                        CXError* pclErreur) {
  if (!bArgumentVersDynamique(k, n, pclValeur, pclErreur)) return 0;
  if (bArgumentEstNull(k, n)) (*pclValeur)->m_wCode |= kTypeNull;
  return 1;
}

int32_t CVM::bArgumentVersDynamiqueSimple(int32_t k, int32_t n, CValeurDynamique* pclValeur) {
  const SValeurVM* const pcl = pclArgument(*this, k, n);
  if (!pcl) return 0;
  if (pcl->stType.wCode == zqReferenceElement
          ? pcl->Contenu<CElement*>()->bGetValeurDyn(pclValeur, this, &m_clErreur)
          : __bValeurVersDynamique(*pcl, *pclValeur, &m_clErreur)) {
    return 1;
  }
  m_clErreur.Vide();
  return 0;
}

int32_t CVM::bArgumentVersNatif(int32_t k, int32_t n, uint32_t nType, void** ppValeur, CXError* pclErreur) {
  SValeurVM* const pcl = pclArgument(*this, k, n);
  *ppValeur = pcl ? pGetArgumentNatif(*this, *pcl, nType) : nullptr;
  if (!pcl) return bSansArgument(pclErreur);
  if (!*ppValeur) m_clErreur.SetMessage(1190, k);
  return bRend(*this, *ppValeur, pclErreur);
}

int32_t CVM::bArgumentDereference(int32_t k, int32_t n, CXError* pclErreur) {
  SValeurVM* const pcl = pclArgument(*this, k, n);
  return pcl ? pcl->bDereference(this, pclErreur) : bSansArgument(pclErreur);
}

int32_t CVM::bArgumentVersVariable(int32_t k, int32_t n, CVarInterfaceExterne** ppiVariable,
                                   CXError* pclErreur) {
  const SValeurVM* const pcl = pclArgument(*this, k, n);
  *ppiVariable = pcl ? piVariable(*this, *pcl) : nullptr;
  return pcl ? *ppiVariable != nullptr : bSansArgument(pclErreur);
}
int32_t CVM::bArgumentVersVariableEx(int32_t k, int32_t n, CVarInterfaceExterne** ppiVariable,
                                     CXError* pclErreur) {
  return bArgumentVersVariable(k, n, ppiVariable, pclErreur);
}

/// Texts name variables.
int32_t CVM::piArgumentVariable(int32_t k, int32_t n, CVarInterfaceExterne** ppiVariable, uint32_t,
                                CXError* pclErreur) {
  const SValeurVM* const pcl = pclArgument(*this, k, n);
  *ppiVariable = nullptr;
  if (!pcl) return bSansArgument(pclErreur);
  const bool bNom = pcl->stType.wCodeNu() == zqChaîne;
  *ppiVariable = bNom ? piGetVariable(pcl->Chaine().pszTexte(), 0, pclErreur) : piVariable(*this, *pcl);
  return *ppiVariable || !(bNom || pcl->stType.wCode == zqReferenceElement);
}

CVarInterfaceExterne* CVM::piGetVariable(const char* pszNom, uint32_t nReserve, CXError* pclErreur) {
  if (nReserve) return nullptr;
  CElement* pclElement = nullptr;
  if (!bChercheVariableParNom(pszNom, &pclElement, 1)) {
    bRend(*this, false, pclErreur);
    return nullptr;
  }
  if (!pclElement) {
    if (!pclErreur) return nullptr;
    pclErreur->SetErreur(1059, pszNom);
    pclErreur->AjouteInfoDevTexte("CVM::piGetVariable()");
    return nullptr;
  }
  CVarInterfaceExterne* const piVariable = pclElement->piGetVariable(this);
  if (piVariable) piVariable->AddRef();
  pclElement->Release();
  return piVariable;
}

int32_t CVM::pszArgumentNom(int32_t k, int32_t n, const char** ppszNom, uint32_t, CXError* pclErreur) {
  const SValeurVM* const pcl = pclArgument(*this, k, n);
  *ppszNom = nullptr;
  if (!pcl) return bSansArgument(pclErreur);
  if (pcl->stType.wCode == zqReferenceElement) {
    *ppszNom = pcl->Contenu<CElement*>()->pszGetNom();
  } else if (pcl->stType.wCodeNu() == zqChaîne) {
    *ppszNom = pcl->Chaine().pszTexte();
  } else if (pcl->stType.wCodeNu() == kInterfaceVariable && pcl->pContenu()) {
    *ppszNom = pcl->Contenu<CVarInterfaceExterne*>()->pszGetNom();
  }
  return 1;
}

/// The control that an argument designates; null: it is another value.
int32_t CVM::pclArgumentChamp(int32_t k, int32_t n, void** ppclChamp, CXError* pclErreur) {
  const SValeurVM* const pcl = pclArgument(*this, k, n);
  const bool bElement = pcl && pcl->stType.wCode == zqReferenceElement;
  *ppclChamp = bElement ? pcl->Contenu<CElement*>()->pclGetProprietaire() : nullptr;
  return pcl ? 1 : bSansArgument(pclErreur);
}

int32_t CVM::CopieArgumentVers(int32_t k, int32_t n, CVM* pclCible) {
  const SValeurVM* const pcl = pclArgument(*this, k, n);
  if (!pcl || pclCible->__nReserveCellules(1)) return 0;
  CopieCellules(pcl, 1, *pclCible);
  return 1;
}

int32_t CVM::nCopieArgumentsVers(int32_t k, int32_t n, CVM* pclCible, uint32_t) {
  const SValeurVM* const pcl = pclArgument(*this, k, n);
  const uint32_t nCellules = n - k + 1;
  if (!pcl || pclCible->__nReserveCellules(nCellules)) return 0;
  CopieCellules(pcl, nCellules, *pclCible);
  if (IControleHeberge* const piControle = pclCible->m_piControleHeberge) {
    piControle->nGetVersion() < 2 ? piControle->ArgumentsPresentsV1()
                                  : piControle->ArgumentsPresents(pclCible);
  }
  return nCellules;
}

int32_t CVM::bFormateArguments(const char* pszModele, int32_t k, int32_t n, CXSz* pszResultat,
                               CXError* pclErreur) {
  std::vector<void*> tabTextes(std::max(n - k + 1, 0));
  for (void*& pTexte : tabTextes) {
    if (!bArgumentVersNatif(k++, n, zqTexteAnsi, &pTexte, pclErreur)) return 0;
  }
  std::string texte;
  for (const char* p = pszModele; *p; ++p) {
    if (*p != '%') {
      texte += *p;
    } else if (p[1] == '%') {
      texte += *p++;
    } else if (p[1] >= '0' && p[1] <= '9') {
      size_t nArgument = 0;
      while (p[1] >= '0' && p[1] <= '9') nArgument = std::min<size_t>(nArgument * 10 + (*++p - '0'), 1000);
      if (nArgument >= 1 && nArgument <= tabTextes.size())
        texte += *static_cast<const char**>(tabTextes[nArgument - 1]);
    } else {
      texte += *p;
    }
  }
  *pszResultat = CXSz(texte.c_str());
  return 1;
}

// Results

void CVM::SetResultatNatif(int32_t n, void* pValeur, uint32_t nType) {
  SetResultat(*this, Cellule(n + 1), pValeur, nType);
}
void CVM::SetResultatNatifAppel(CContexteAppelModule* pclAppel, void* pValeur, uint32_t nType) {
  SetResultat(*this, *pclAppel->m_pclResultat, pValeur, nType);
}

// The stack

SValeurVM* CVM::pclEmpileValeurVide() {
  SValeurVM* const pclCellule = pSommet();
  EmpileScalaire(zqInconnu, 0);
  return pclCellule;
}

void CVM::DepileArguments(int32_t n) {
  if (n >= 0) Depile(n + 1);
}

int32_t CVM::bEmpileDynamique(CValeurDynamique* pclValeur, CXError* pclErreur) {
  *pSommet() = {};
  if (!pSommet()->bSetDepuisDynamique(pclValeur, pclErreur)) return 0;
  Empile();
  return 1;
}

int32_t CVM::bEmpileChaine(const char* pszTexte, CXError*) {
  EmpileChaineSz(*this, pszTexte);
  return 1;
}
int32_t CVM::bEmpileEntier(int32_t nValeur, CXError*) {
  EmpileScalaire(zqEntier_4, nValeur);
  return 1;
}
int32_t CVM::bEmpileBooleen(int32_t bValeur, CXError*) {
  EmpileScalaire(zqBooléen, bValeur != 0);
  return 1;
}
int32_t CVM::bEmpileVide(CXError*) {
  EmpileScalaire(zqInconnu, 0);
  return 1;
}
