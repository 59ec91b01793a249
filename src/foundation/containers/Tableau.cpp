#include "foundation/containers/Tableau.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace {

/// A source that may be one of the elements: found again after they have moved.
class Source {
 public:
  Source(const void* pSource, const uint8_t* pDebut, size_t nOctets)
      : m_pSource(pSource),
        m_nPosition(reinterpret_cast<uintptr_t>(pSource) - reinterpret_cast<uintptr_t>(pDebut)),
        m_bDedans(pDebut && m_nPosition < nOctets) {}
  const void* pDans(const uint8_t* pDebut) const { return m_bDedans ? pDebut + m_nPosition : m_pSource; }

 private:
  const void* m_pSource;
  uintptr_t m_nPosition;
  bool m_bDedans;
};

}  // namespace

CXTableau::CXTableau(uint32_t nTailleElement, int32_t nPas, int32_t nJeu)
    : m_nTailleElement(nTailleElement), m_nPas(nPas), m_nJeu(nJeu) {}

CXTableau::~CXTableau() {
  free(m_pDonnees);
}

void CXTableau::InitPointeurs(int32_t nPas, int32_t nJeu) {
  Vide();
  m_nTailleElement = 4;
  m_nPas = nPas;
  m_nJeu = nJeu;
}

bool CXTableau::bSetCapacite(int64_t nCapacite) {
  const int64_t nOctets = nCapacite * m_nTailleElement;
  if (nCapacite > INT32_MAX || nOctets > INT32_MAX) return false;
  void* pDonnees = realloc(m_pDonnees, static_cast<size_t>(nOctets));
  if (!pDonnees) return false;
  m_pDonnees = static_cast<uint8_t*>(pDonnees);
  m_nCapacite = static_cast<int32_t>(nCapacite);
  return true;
}

int32_t CXTableau::Agrandit() {
  const bool bGrandPas = m_nPas == 1 && m_nCapacite > 100 && m_nTailleElement <= 256;
  bSetCapacite(int64_t{m_nCapacite} + (bGrandPas ? 20 : m_nPas));
  return m_nCapacite;
}

int32_t CXTableau::Copie(const void* pElements, int32_t nNombre) {
  CXTableau ancien;
  ancien.m_pDonnees = std::exchange(m_pDonnees, nullptr);
  m_nNombre = m_nCapacite = 0;
  if (nNombre < 1 || !bSetCapacite(nNombre)) return 0;
  memcpy(m_pDonnees, pElements, static_cast<size_t>(nNombre) * m_nTailleElement);
  return m_nNombre = nNombre;
}

int32_t CXTableau::CopieElements(const void* pElements, int32_t nNombre) {
  return Copie(pElements, nNombre);
}

int32_t CXTableau::Compacte() {
  if (m_nNombre == 0) {
    Vide();
  } else if (m_nNombre < m_nCapacite) {
    bSetCapacite(m_nNombre);
  }
  return m_nNombre;
}

int32_t CXTableau::Ajoute(const void* pElement) {
  if (m_nNombre == m_nCapacite) {
    const Source source(pElement, m_pDonnees, static_cast<size_t>(m_nNombre) * m_nTailleElement);
    if (Agrandit() <= m_nNombre) return 0;
    pElement = source.pDans(m_pDonnees);
  }
  memcpy(this->pElement(m_nNombre), pElement, m_nTailleElement);
  return ++m_nNombre;
}

int32_t CXTableau::Insere(int32_t nIndice, const void* pElement) {
  const int32_t nNombre = Ajoute(pElement);
  if (nNombre) Deplace(nNombre - 1, nIndice);
  return nNombre;
}

int32_t CXTableau::SetElement(int32_t nIndice, const void* pElement, const void* pRemplissage) {
  if (nIndice == m_nNombre) return Ajoute(pElement);
  if (nIndice >= m_nCapacite) {
    const size_t nOctets = static_cast<size_t>(m_nNombre) * m_nTailleElement;
    const Source element(pElement, m_pDonnees, nOctets);
    const Source remplissage(pRemplissage, m_pDonnees, nOctets);
    if (!bSetCapacite(int64_t{nIndice} + m_nPas)) return 0;
    pElement = element.pDans(m_pDonnees);
    pRemplissage = remplissage.pDans(m_pDonnees);
  }
  for (; m_nNombre <= nIndice; ++m_nNombre) memcpy(this->pElement(m_nNombre), pRemplissage, m_nTailleElement);
  memmove(this->pElement(nIndice), pElement, m_nTailleElement);
  return m_nNombre;
}

bool CXTableau::Reserve(int32_t nNombre) {
  const int64_t nManque = int64_t{nNombre} + m_nNombre - m_nCapacite;
  if (nNombre < 1 || nManque < 1) return true;
  const int64_t nPas = ((nManque - 1) / m_nPas + 1) * m_nPas;
  if (nPas > INT32_MAX) return false;
  const int32_t nAncienPas = std::exchange(m_nPas, static_cast<int32_t>(nPas));
  const int32_t nCapacite = Agrandit();
  m_nPas = nAncienPas;
  return nCapacite - m_nNombre >= nNombre;
}

void CXTableau::Echange(int32_t nPremier, int32_t nSecond) {
  if (nPremier == nSecond) return;
  uint8_t* pPremier = static_cast<uint8_t*>(pElement(nPremier));
  std::swap_ranges(pPremier, pPremier + m_nTailleElement, static_cast<uint8_t*>(pElement(nSecond)));
}

void CXTableau::Deplace(int32_t nDepuis, int32_t nVers) {
  if (nDepuis == nVers) return;
  // The elements between both places turn round by one, a large element in several slices.
  uint8_t tranche[256];
  uint8_t* const pDebut = static_cast<uint8_t*>(pElement(std::min(nDepuis, nVers)));
  const size_t nOctets = (static_cast<size_t>(std::abs(nDepuis - nVers)) + 1) * m_nTailleElement;
  for (size_t nReste = m_nTailleElement; nReste;) {
    const size_t n = std::min(nReste, sizeof tranche);
    if (nDepuis < nVers) {
      memcpy(tranche, pDebut, n);
      memmove(pDebut, pDebut + n, nOctets - n);
      memcpy(pDebut + nOctets - n, tranche, n);
    } else {
      memcpy(tranche, pDebut + nOctets - n, n);
      memmove(pDebut + n, pDebut, nOctets - n);
      memcpy(pDebut, tranche, n);
    }
    nReste -= n;
  }
}

void CXTableau::Supprime(int32_t nIndice, int32_t nNombre) {
  if (nNombre <= 0) return;
  memmove(pElement(nIndice), pElement(nIndice + nNombre),
          static_cast<size_t>(m_nNombre - nIndice - nNombre) * m_nTailleElement);
  m_nNombre -= nNombre;
}

int32_t CXTableau::SupprimeUn(int32_t nIndice) {
  Supprime(nIndice, 1);
  return m_nCapacite - m_nNombre > m_nJeu ? Compacte() : m_nNombre;
}

void* CXTableau::pCherche(const void* pCle,
                          int32_t (*pfnCompare)(const void* pCle, const void* pElement)) const {
  for (int32_t i = 0; i < m_nNombre; ++i) {
    void* pValeur = Element<void*>(i);
    if (pfnCompare(pCle, pValeur) == 0) return pValeur;
  }
  return nullptr;
}

void CXTableau::Vide() {
  free(std::exchange(m_pDonnees, nullptr));
  m_nNombre = m_nCapacite = 0;
}
