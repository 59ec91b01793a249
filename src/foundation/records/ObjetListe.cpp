#include "foundation/records/ObjetListe.h"

#include <algorithm>
#include <new>

#include "foundation/containers/BlocMemoire.h"
#include "foundation/containers/Tableau.h"

namespace {

constexpr uint32_t kFormat = 5;  // of saved blocks; also the oldest one whose readers understand it
constexpr uint32_t kFormatTransforme = 4;
constexpr uint32_t kTailleVersion = 4;  // the version stays plain

void RegleTransformes(CXSerialBuffer& buffer, const uint8_t* pEtatCle) {
  buffer.SetCompression(true);
  buffer.SetModeBrouillage();
  if (pEtatCle) buffer.ChangeEtatCle(pEtatCle);
}

/// Answers 0 for what runs out of memory: nothing is thrown into a module.
template <class Action>
int32_t bSansException(Action action) {
  try {
    return action();
  } catch (const std::bad_alloc&) {
    return 0;
  }
}

}  // namespace

void CXObjetListe::CXBlocTextes::EcritEntree(int32_t nEntree, const char* pszTexte) {
  const uint32_t nSuite = entrees.nPosition();
  entrees.SetPosition(entrees.nTaille());
  const uint32_t nDebut = entrees.DebutBloc();
  entrees.__FluxEcritU32(nEntree).__FluxEcritU32(strlen(pszTexte)).EcritSz(pszTexte);
  entrees.EcritTailleBloc(nDebut);
  entrees.SetPosition(nSuite);
}

const char* CXObjetListe::CXBlocTextes::pszLitEntree(int32_t& nEntree) {
  if (!entrees.nReste()) return nullptr;
  const uint32_t nFin = entrees.nLitTailleBloc();
  uint32_t nNumeroEntree, nLongueur;
  entrees.__FluxLitU32(nNumeroEntree).__FluxLitU32(nLongueur);
  nEntree = nNumeroEntree;
  const char* pszTexte = entrees.pszLitSz();
  entrees.SetPosition(nFin);
  return pszTexte;
}

void CXObjetListe::CXBlocTextes::Ecrit(CXSerialBuffer& buffer) const {
  const uint32_t nDebut = buffer.DebutBloc();
  buffer.__FluxEcritU32(nIdentite).__FluxEcritU32(nIdentiteHaute).__FluxEcritU32(nNumero);
  buffer.__FluxEcritU32(nEntrees).__FluxEcritU32(nMot).__FluxEcritU32(nPlusGrande);
  buffer.EcritTailleBloc(nDebut);
  buffer.__FluxEcritU32(entrees.nTaille()).Ecrit(entrees.pContenu(), entrees.nTaille());
}

bool CXObjetListe::CXBlocTextes::bLit(CXSerialBuffer& buffer, uint32_t nVersion) {
  const bool bBlocs = nVersion > kFormatTransforme;  // blocks that begin with their size
  const uint32_t nFin = bBlocs ? buffer.nLitTailleBloc() : 0;
  uint32_t nGrande;
  buffer.__FluxLitU32(nIdentite).__FluxLitU32(nIdentiteHaute);
  if (nVersion > 2) buffer.__FluxLitU32(nNumero);
  buffer.__FluxLitU32(nEntrees);
  if (nVersion > 1) buffer.__FluxLitU32(nMot);
  buffer.__FluxLitU32(nGrande);
  nPlusGrande = nGrande;
  if (bBlocs) {
    buffer.SetPosition(nFin);
    return entrees.LitBuffer(buffer);
  }
  CXSerialBuffer anciennes;
  if (!anciennes.LitBuffer(buffer)) return false;
  while (anciennes.nReste()) {
    uint32_t nEntree, nLongueur;
    anciennes.__FluxLitU32(nEntree).__FluxLitU32(nLongueur);
    const char* pszTexte = anciennes.pszLitSz();
    if (!pszTexte) return false;
    EcritEntree(nEntree, pszTexte);
  }
  return true;
}

CXObjetListe::CXBlocTextes* CXObjetListe::pclCherche(uint32_t nBloc) const {
  for (const auto& pclBloc : m_tabBlocs) {
    if (pclBloc->nNumero == nBloc) return pclBloc.get();
  }
  return nullptr;
}

CXObjetListe::CXBlocTextes& CXObjetListe::AjouteBloc(uint32_t nIdentite, uint32_t nIdentiteHaute,
                                                     uint32_t nNumero, uint32_t nMot) {
  m_tabBlocs.push_back(std::make_unique<CXBlocTextes>(nIdentite, nIdentiteHaute, nNumero, nMot));
  return *m_tabBlocs.back();
}

int32_t CXObjetListe::bInit(uint32_t nIdentite, uint32_t nIdentiteHaute, uint32_t nMot,
                            const CXTableau* ptabSource) {
  m_nIdentite = nIdentite;
  m_nIdentiteHaute = nIdentiteHaute;
  m_tabBlocs.clear();
  return bSansException([&] {
    for (int32_t i = 0; i < ptabSource->nNombre(); ++i) {
      AjouteBloc(nIdentite, nIdentiteHaute, ptabSource->Element<uint32_t>(i), nMot);
    }
    return true;
  });
}

int32_t CXObjetListe::bAjouteTextes(int32_t nEntree, IFournisseurTextes* piFournisseur) {
  return bSansException([&] {
    for (const auto& pclBloc : m_tabBlocs) {
      const char* pszTexte = piFournisseur->pszGetTexte(pclBloc->nNumero);
      pclBloc->EcritEntree(nEntree, pszTexte ? pszTexte : "");
      ++pclBloc->nEntrees;
      pclBloc->nPlusGrande = std::max(pclBloc->nPlusGrande, nEntree);
    }
    return true;
  });
}

int32_t CXObjetListe::bSauveBloc(uint32_t nBloc, CXBlocMemoire* pclOctets, const uint8_t* pEtatCle) {
  const CXBlocTextes* pclBloc = pclCherche(nBloc);
  if (!pclBloc) return 0;
  return bSansException([&] {
    CXSerialBuffer buffer;
    buffer.SetDebutTransforme(kTailleVersion);
    RegleTransformes(buffer, pEtatCle);
    buffer.__FluxEcritU32(kFormat).__FluxEcritU32(kFormat);
    pclBloc->Ecrit(buffer);
    const uint32_t nOctets = buffer.nEncodeEtRembobine();
    return pclOctets->SetContenu(buffer.pContenu(), nOctets);
  });
}

int32_t CXObjetListe::Vide() {
  m_tabBlocs.clear();
  return 1;
}

// A block that cannot be read stays in the list as far as it was read.
int32_t CXObjetListe::bChargeBloc(uint32_t nBloc, const CXBlocMemoire* pclOctets, const uint8_t* pEtatCle) {
  if (pclCherche(nBloc)) return 0;
  return bSansException([&] {
    CXBlocTextes& bloc = AjouteBloc(-1, 0, nBloc, 0);
    CXSerialBuffer buffer;
    buffer.SetDebutTransforme(kTailleVersion);
    buffer.EcritCode(pclOctets->pDonnees(), pclOctets->nTaille());
    buffer.SetPosition(0);
    uint32_t nVersion, nVersionRequise = 0;
    buffer.__FluxLitU32(nVersion);
    if (nVersion >= kFormatTransforme) RegleTransformes(buffer, pEtatCle);
    if (nVersion > kFormatTransforme) buffer.__FluxLitU32(nVersionRequise);
    return nVersion && nVersionRequise <= kFormat && bloc.bLit(buffer, nVersion);
  });
}

void CXObjetListe::nGetInfo(uint32_t* pnEntrees, uint32_t* pnIdentite) {
  uint32_t nEntrees = 0, nIdentite = 0, nIdentiteHaute = 0;
  if (!m_tabBlocs.empty()) {
    const CXBlocTextes& premier = *m_tabBlocs.front();
    nEntrees = premier.nEntrees;
    nIdentite = m_nIdentite = premier.nIdentite;
    nIdentiteHaute = m_nIdentiteHaute = premier.nIdentiteHaute;
  }
  if (pnEntrees) *pnEntrees = nEntrees;
  if (pnIdentite) {
    pnIdentite[0] = nIdentite;
    pnIdentite[1] = nIdentiteHaute;
  }
}

int32_t CXObjetListe::nParcourt(IRecepteurTextes* piRecepteur) {
  int32_t nEntree = -1;
  for (size_t i = 0; i < m_tabBlocs.size(); ++i) {
    const uint32_t nBloc = m_tabBlocs[i]->nNumero;
    piRecepteur->RecoitTexte(nBloc, m_tabBlocs[i]->pszLitEntree(nEntree));
  }
  return nEntree;
}
