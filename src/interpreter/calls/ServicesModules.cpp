// How component modules read the arguments of a call, hand back its result, and use the stack.

#include "builtins/Appel.h"
#include "elements/Element.h"
#include "foundation/errors/Messages.h"
#include "foundation/strings/Chaine.h"
#include "interpreter/VM.h"
#include "values/access/Lectures.h"
#include "values/access/PileValeurs.h"
#include "values/access/Setteurs.h"
#include "values/conversion/ArgumentsExternes.h"
#include "values/dynamic/ValeurDynamique.h"

namespace {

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

void SetResultat(CVM& vm, SValeurVM& resultat, void* pValeur, uint32_t nType) {
  const uint8_t nCode = nType & 0xFF;
  if (nCode == zqVariant || nCode == 73) {  // a holder that was left empty gives no result
    const auto& porteur = *static_cast<const CValeurDynamique*>(pValeur);
    if (porteur.bVide()) return;
  }
  resultat.Libere(&vm);
  bSetNatif(resultat, nType, pValeur);
  if (nType != zqTypeAvancé) return;
  if (auto* const piObjet = *static_cast<IObjetCompte**>(pValeur)) piObjet->Release();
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
  SValeurVM* const pcl = pclArgument(*this, k, n);
  if (!pcl) return 0;
  if (bValeurVersDynamique(*pcl, *pclValeur, this, &m_clErreur)) return 1;
  m_clErreur.Vide();
  return 0;
}

int32_t CVM::bArgumentVersNatif(int32_t k, int32_t n, uint32_t nType, void* pValeur, CXError* pclErreur) {
  SValeurVM* const pcl = pclArgument(*this, k, n);
  if (!pcl) return bSansArgument(pclErreur);
  SValeurVM copie;
  SValeurVM::Copie(*pcl, copie);
  const bool bFait = copie.bConvertit(nType, *this);
  if (bFait) {
    *static_cast<SValeurVM*>(pValeur) = copie;  // the module owns the content now
  } else {
    copie.Libere(this);
    m_clErreur.SetMessage(1190, k);
  }
  return bRend(*this, bFait, pclErreur);
}

int32_t CVM::bArgumentDereference(int32_t k, int32_t n, CXError* pclErreur) {
  SValeurVM* const pcl = pclArgument(*this, k, n);
  return pcl ? pcl->bDereference(this, pclErreur) : bSansArgument(pclErreur);
}

int32_t CVM::pszArgumentNom(int32_t k, int32_t n, const char** ppszNom, uint32_t, CXError*) {
  const SValeurVM* const pcl = pclArgument(*this, k, n);
  *ppszNom = nullptr;
  if (!pcl) return 0;
  if (pcl->stType.wCode == zqReferenceElement) {
    *ppszNom = pcl->Contenu<CElement*>()->pszGetNom();
  } else if (pcl->stType.wCodeNu() == zqChaîne) {
    *ppszNom = pcl->Chaine().pszTexte();
  }
  return 1;
}

int32_t CVM::CopieArgumentVers(int32_t k, int32_t n, CVM* pclCible) {
  return nCopieArgumentsVers(k, k <= n ? n : 0, pclCible, 1) != 0;
}

/// With nSeul only argument k.
int32_t CVM::nCopieArgumentsVers(int32_t k, int32_t n, CVM* pclCible, uint32_t nSeul) {
  if (k < 1 || k > n) return 0;
  const int32_t nDernier = nSeul == 1 ? k : n;
  if (pclCible->__nReserveCellules(nDernier - k + 1)) return 0;
  // The target may be this very machine, whose top moves.
  const SValeurVM* const pPremier = pclArgument(*this, k, n);
  for (int32_t i = k; i <= nDernier; ++i) {
    *pclCible->pSommet() = {};
    SValeurVM::Copie(pPremier[i - k], *pclCible->pSommet());
    pclCible->Empile();
  }
  return nDernier - k + 1;
}

int32_t CVM::bFormateArguments(const char* pszModele, int32_t k, int32_t n, CXSz* pszResultat,
                               CXError* pclErreur) {
  std::vector<CXChaine> tabTextes;
  for (int32_t i = k; i <= n; ++i) {
    SValeurVM copie;
    SValeurVM::Copie(*pclArgument(*this, i, n), copie);
    const bool bFait = copie.bConvertit(zqChaîne, *this);
    if (bFait) tabTextes.push_back(copie.Chaine());
    copie.Libere(this);
    if (!bFait) return bRend(*this, false, pclErreur);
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
      if (nArgument >= 1 && nArgument <= tabTextes.size()) texte += tabTextes[nArgument - 1].pszTexte();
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

// Values of their own

SValeurVM* CVM::pclNouvelleValeur() {
  return new (std::nothrow) SValeurVM;
}
void CVM::LibereValeur(SValeurVM* pclValeur) {
  if (!pclValeur) return;
  pclValeur->Libere(this);
  delete pclValeur;
}
int32_t CVM::bConvertitValeur(SValeurVM* pclValeur, uint16_t wType) {
  return pclValeur->bConvertit(wType, *this);
}
