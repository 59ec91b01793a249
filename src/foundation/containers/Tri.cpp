#include "foundation/containers/Tri.h"

#include <array>
#include <numeric>
#include <utility>

CXTriIndexe::CXTriIndexe(int32_t nNombre) : m_indices(nNombre) {
  std::iota(m_indices.begin(), m_indices.end(), 0);
}

bool CXTriIndexe::bCompare(int32_t nPremier, int32_t nSecond, int32_t& nOrdre) {
  if (!bCompareElements(m_indices[nPremier], m_indices[nSecond], nOrdre)) return false;
  if (nOrdre == 0) nOrdre = m_indices[nPremier] - m_indices[nSecond];
  return true;
}

bool CXTriIndexe::bEchange(int32_t nPremier, int32_t nSecond) {
  std::swap(m_indices[nPremier], m_indices[nSecond]);
  return true;
}

bool TrieInterfaceIndexee(IXTriable& elements) {
  const int32_t nNombre = elements.nGetNombre();
  if (nNombre < 0) return false;
  struct Plage {
    int32_t nPremier, nDernier;
  };
  std::array<Plage, 32> plages{{{0, nNombre - 1}}};
  for (int nPlages = 1; nPlages > 0;) {
    const auto [nPremier, nDernier] = plages[--nPlages];
    if (nDernier - nPremier < 8) {
      if (!TrieSelection(elements, nPremier, nDernier)) return false;
      continue;
    }
    // The middle element goes to the front and parts the rest.
    if (!elements.bEchange(nPremier + (nDernier - nPremier + 1) / 2, nPremier)) return false;
    int32_t i = nPremier, j = nDernier + 1, nOrdre = 0;
    for (;;) {
      while (++i <= nDernier) {
        if (!elements.bCompare(i, nPremier, nOrdre)) return false;
        if (nOrdre > 0) break;
      }
      while (--j > nPremier) {
        if (!elements.bCompare(j, nPremier, nOrdre)) return false;
        if (nOrdre < 0) break;
      }
      if (i > j) break;
      if (!elements.bEchange(i, j)) return false;
    }
    if (j != nPremier && !elements.bEchange(nPremier, j)) return false;
    // The smaller part comes first, so that few others ever wait.
    Plage petite{nPremier, j - 1}, grande{i, nDernier};
    if (petite.nDernier - petite.nPremier >= grande.nDernier - grande.nPremier) std::swap(petite, grande);
    plages[nPlages++] = grande;
    plages[nPlages++] = petite;
  }
  return true;
}

bool TrieSelection(IXTriable& elements, int32_t nPremier, int32_t nDernier) {
  for (; nDernier > nPremier; --nDernier) {
    int32_t nPlusGrand = nPremier;
    for (int32_t i = nPremier + 1; i <= nDernier; ++i) {
      int32_t nOrdre = 0;
      if (!elements.bCompare(i, nPlusGrand, nOrdre)) return false;
      if (nOrdre > 0) nPlusGrand = i;
    }
    if (nPlusGrand != nDernier && !elements.bEchange(nPlusGrand, nDernier)) return false;
  }
  return true;
}

int nChercheDichotomie(IXRecherchable& elements, int32_t& nIndice, bool bVerifieOrdre) {
  nIndice = -1;
  int32_t nPremier = 0, nDernier = elements.nGetNombre() - 1, nOrdre = 0;
  while (nPremier <= nDernier) {
    if (bVerifieOrdre) {
      if (!elements.bCompare(nPremier, nDernier, nOrdre)) return 2;
      if (nOrdre > 0) return 1;
    }
    const int32_t nMilieu = nPremier + (nDernier - nPremier) / 2;
    if (!elements.bCompareCle(nMilieu, nOrdre)) return 2;
    if (nOrdre == 0) {
      nIndice = nMilieu;
      return 0;
    }
    (nOrdre < 0 ? nDernier : nPremier) = nOrdre < 0 ? nMilieu - 1 : nMilieu + 1;
  }
  return 0;
}

bool bChercheSequentiel(IXRecherchable& elements, int32_t nDebut, bool bEnAvant, int32_t& nIndice) {
  nIndice = -1;
  const int32_t nPas = bEnAvant ? 1 : -1;
  const int32_t nFin = bEnAvant ? elements.nGetNombre() : -1;
  for (int32_t i = nDebut; bEnAvant ? i < nFin : i > nFin; i += nPas) {
    int32_t nOrdre = 0;
    if (!elements.bCompareCle(i, nOrdre)) return false;
    if (nOrdre == 0) {
      nIndice = i;
      break;
    }
  }
  return true;
}
