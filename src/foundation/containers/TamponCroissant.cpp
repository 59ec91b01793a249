#include "foundation/containers/TamponCroissant.h"

#include <cstdlib>
#include <utility>

#include "foundation/strings/Chaine.h"

void CXTamponCroissant::Libere() {
  free(std::exchange(m_pDonnees, nullptr));
  m_nUtilises = m_nCapacite = 0;
}

bool CXTamponCroissant::bAgrandit(uint32_t nOctets) {
  if (!m_bCroissant || nOctets >= kTailleRefusee) return false;
  uint32_t nCapacite = m_nCapacite ? m_nCapacite : nOctets;
  while (nCapacite < nOctets) nCapacite *= 2;
  void* const pDonnees = realloc(m_pDonnees, nCapacite);
  if (!pDonnees) return false;
  m_pDonnees = static_cast<uint8_t*>(pDonnees);
  m_nCapacite = nCapacite;
  return true;
}

bool CXTamponCroissant::bAjouteAuDela(const void* pOctets, uint32_t nOctets) {
  CXChaine copie;  // of a part of this buffer, which moves when it grows
  if (static_cast<uint32_t>(static_cast<const uint8_t*>(pOctets) - m_pDonnees) < m_nUtilises) {
    if (copie.nSetOctets(pOctets, nOctets)) return false;
    pOctets = copie.pBloc();
  }
  if (nOctets >= kTailleRefusee || !bAgrandit(m_nUtilises + nOctets)) return false;
  memcpy(m_pDonnees + m_nUtilises, pOctets, nOctets);
  m_nUtilises += nOctets;
  return true;
}

bool CXTamponCroissant::bAjouteTexteUTF8(const char* pszTexte) {
  CXChaine utf8;
  if (CXChaine::nVersUTF8(utf8, pszTexte, -1, 1252)) return false;
  const uint32_t nDebut = m_nUtilises;
  const uint32_t nLongueur = utf8.nLongueur();
  if (bAjoute(&nLongueur, 4) && bAjoute(utf8.pszTexte(), nLongueur + 1)) {
    --m_nUtilises;  // the next addition overwrites the NUL
    return true;
  }
  m_nUtilises = nDebut;
  return false;
}
