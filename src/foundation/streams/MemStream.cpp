/*
 * Reads and writes a memory block through a position that stays between 0 and the block's size,
 * which is why the remaining space can be computed by plain unsigned subtraction. A small state
 * decides what is allowed: a block must be attached before kOpenExisting, while kCreateAlways
 * starts afresh from any state. The ownership flag decides whether writing may enlarge the block
 * and whether it is freed.
 */
#include "foundation/streams/MemStream.h"

#include <cstdlib>

#include "foundation/streams/Transferts.h"

int32_t CXMemStream::bOuvre(const char* pszNom, uint32_t nAcces, uint32_t, uint32_t nCreation, uint32_t,
                            int32_t* pbCree) {
  const bool bNouveau = nCreation == platform::kCreateAlways;
  const bool bAcces = nAcces && !(nAcces & ~(platform::kRead | platform::kWrite));
  if (!bAcces || (!bNouveau && (nCreation != platform::kOpenExisting || m_etat != ATTACHE))) return false;
  m_szNom = CXSz(pszNom);
  if (bNouveau) {
    // Frees a block of its own; an attached one is merely forgotten by SetBloc.
    LibereDonnees();
    SetBloc(nullptr, 0, true);
  }
  m_nAcces = nAcces;
  m_etat = bNouveau ? OUVERT_NOUVEAU : OUVERT_ATTACHE;
  if (pbCree) *pbCree = bNouveau;
  return true;
}

int32_t CXMemStream::bAttache(void* pBloc, uint32_t nTaille) {
  if (m_etat != FERME) return false;
  LibereDonnees();
  SetBloc(pBloc, nTaille, false);
  m_etat = ATTACHE;
  return true;
}

void CXMemStream::LibereDonnees() {
  // An attached block belongs to the caller and must not reach free.
  if (!m_bPossede) return;
  free(m_pBloc);
  SetBloc(nullptr, 0, true);
}

void CXMemStream::SetBloc(void* pBloc, uint32_t nTaille, bool bPossede) {
  m_pBloc = static_cast<uint8_t*>(pBloc);
  m_nTaille = nTaille;
  m_nPosition = 0;
  m_bPossede = bPossede;
}

int32_t CXMemStream::bEcrit(const void* pDonnees, uint32_t nOctets, uint32_t* pnEcrits) {
  if (!bPermet(platform::kWrite)) return false;
  if (nOctets > m_nTaille - m_nPosition) {
    if (m_bPossede) {
      // Grows to just the size needed: 5 bytes at position 8 of 10 give 13. The sum is made in 64
      // bits so that it cannot wrap.
      const uint64_t nTaille = uint64_t{m_nPosition} + nOctets;
      void* const pBloc = nTaille <= INT32_MAX ? realloc(m_pBloc, nTaille) : nullptr;
      // A failed realloc leaves the old block valid, so m_pBloc is replaced only after this test.
      if (!pBloc) return false;
      m_pBloc = static_cast<uint8_t*>(pBloc);
      m_nTaille = static_cast<uint32_t>(nTaille);
    } else {
      // An attached block cannot grow. A caller that passes pnEcrits gets a shortened write,
      // others a refusal with nothing written.
      if (!pnEcrits) return false;
      nOctets = m_nTaille - m_nPosition;
    }
  }
  if (nOctets) memcpy(m_pBloc + m_nPosition, pDonnees, nOctets);
  m_nPosition += nOctets;
  if (pnEcrits) *pnEcrits = nOctets;
  return true;
}

int32_t CXMemStream::bLit(void* pTampon, uint32_t nOctets, uint32_t* pnLus) {
  if (!bPermet(platform::kRead)) return false;
  if (nOctets > m_nTaille - m_nPosition) {
    if (!pnLus) return false;
    nOctets = m_nTaille - m_nPosition;
  }
  if (nOctets) memcpy(pTampon, m_pBloc + m_nPosition, nOctets);
  m_nPosition += nOctets;
  if (pnLus) *pnLus = nOctets;
  return true;
}

int32_t CXMemStream::bEcritA(uint64_t nPosition, const void* pDonnees, uint32_t nOctets, uint32_t* pnEcrits) {
  return bPositionne(nPosition, 0) && bEcrit(pDonnees, nOctets, pnEcrits);
}

int32_t CXMemStream::bLitA(uint64_t nPosition, void* pTampon, uint32_t nOctets, uint32_t* pnLus) {
  return bPositionne(nPosition, 0) && bLit(pTampon, nOctets, pnLus);
}

int32_t CXMemStream::bPositionne(int64_t nDeplacement, uint32_t nOrigine) {
  // These limits keep the sums and std::abs below within 64 bits.
  if (nDeplacement < -int64_t{UINT32_MAX} || nDeplacement > UINT32_MAX) return false;
  int64_t nPosition = 0;
  if (nOrigine == 0) nPosition = nDeplacement;
  if (nOrigine == 1) nPosition = m_nPosition + nDeplacement;
  // The sign does not matter here: 4 and -4 both lead to 6 in a block of 10.
  if (nOrigine == 2) nPosition = m_nTaille - std::abs(nDeplacement);
  if (nPosition < 0 || nPosition > m_nTaille) return false;
  m_nPosition = static_cast<uint32_t>(nPosition);
  return true;
}

int32_t CXMemStream::bLitLigne(char* pszLigne, uint32_t nCapacite, int32_t* pbCoupee, uint32_t) {
  return bLitLigneTexte(*this, pszLigne, nCapacite, pbCoupee, false);
}

int32_t CXMemStream::bLitLigneUnicode(char16_t* pwszLigne, uint32_t nCapacite, int32_t* pbCoupee, uint32_t) {
  return bLitLigneTexte(*this, pwszLigne, nCapacite, pbCoupee, false);
}
