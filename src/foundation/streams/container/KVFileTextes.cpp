/*
 * Finds texts by number through an index inside the file. Opening calls bLitEntete, which only
 * notes where the index lies; the first request for a text loads it into memory. bChercheTexte
 * then leaves the position at the text, and the two reading methods take it from there.
 */
#include "foundation/streams/container/KVFileTextes.h"

#include <algorithm>
#include <new>
#include <span>

#include "foundation/strings/Sz.h"

int32_t CKVFileTextes::bLitEntete(uint64_t& nPosition) {
  // Forgets the index of a file opened before with the same object.
  m_pIndex = nullptr;
  m_bEssaye = false;
  uint32_t nombres[2];  // the second is the length of what lies before the index
  if (!CKVFile::bLitEntete(nPosition) || !bLitA(nPosition, nombres, sizeof nombres, nullptr)) return false;
  nPosition += sizeof nombres;
  // Behind a header of 20 bytes and these two numbers, nPosition is 28; with 100 as the second
  // number the index begins at 128.
  m_nPositionIndex = nPosition + nombres[1];
  return true;
}

bool CKVFileTextes::bCharge(const char* pszChemin) {
  const bool bCharge = bOuvre(pszChemin, platform::kRead, platform::kShareRead | platform::kShareWrite,
                              platform::kOpenExisting) &&
                       bChargeIndex();
  Ferme();
  return bCharge;
}

bool CKVFileTextes::bChargeIndex() {
  // Marks the attempt at once, so a failure below is final until the next opening.
  if (m_pIndex || std::exchange(m_bEssaye, true)) return m_pIndex != nullptr;
  const int64_t nTaille = nGetTaille();
  uint32_t nEntrees = 0;
  if (nTaille < 0 || !bLitA(m_nPositionIndex, &nEntrees, sizeof nEntrees, nullptr)) return false;
  const uint64_t nReste = nTaille - nGetPosition();
  // An entry has 12 bytes: if 100 remain, 8 entries pass and 9 are refused, before memory is asked
  // for.
  if (nEntrees > nReste / sizeof(SEntree)) return false;
  std::unique_ptr<SEntree[]> pIndex(new (std::nothrow) SEntree[nEntrees]);
  if (!pIndex || !bLit(pIndex.get(), nEntrees * sizeof(SEntree), nullptr)) return false;
  m_pIndex = std::move(pIndex);
  m_nEntrees = nEntrees;
  return true;
}

/// Leaves the file at the start of the text. Its length is never more than the file still holds.
bool CKVFileTextes::bChercheTexte(uint32_t nNumero, uint32_t& nLongueur) {
  if (!bChargeIndex()) return false;
  const std::span index(m_pIndex.get(), m_nEntrees);
  // The binary search relies on the file storing its entries by rising number.
  const auto pEntree = std::ranges::lower_bound(index, nNumero, {}, &SEntree::nNumero);
  if (pEntree == index.end() || pEntree->nNumero != nNumero) return false;
  // Index at 128 with 2 entries and an nPosition of 10: 128 + 4 + 24 + 10 = 166 holds the
  // attribute, 167 the length, 171 the text.
  const uint64_t nDebut =
      m_nPositionIndex + sizeof(uint32_t) + m_nEntrees * uint64_t{sizeof(SEntree)} + pEntree->nPosition;
  return bLitA(nDebut + 1, &nLongueur, sizeof nLongueur, nullptr) &&  // behind an attribute
         nLongueur <= nGetTaille() - nGetPosition();
}

// pszTampon needs room for nCapacite + 1 characters. An empty text answers 0 too.
uint32_t CKVFileTextes::nLitTexte(uint32_t nNumero, char* pszTampon, uint32_t nCapacite) {
  uint32_t nLongueur;
  if (!bChercheTexte(nNumero, nLongueur)) return 0;
  const uint32_t nLus = std::min(nLongueur, nCapacite);
  if (!bLit(pszTampon, nLus, nullptr)) return 0;
  pszTampon[nLus] = 0;
  return nLongueur;
}

bool CKVFileTextes::bLitTexte(uint32_t nNumero, CXSz& szTexte) {
  uint32_t nLongueur;
  // Read aside, so szTexte keeps its value on failure.
  CXSz szLu;
  if (!bChercheTexte(nNumero, nLongueur) || nLongueur > INT32_MAX || !szLu.Redimensionne(nLongueur) ||
      !bLit(szLu.pszNul(), nLongueur, nullptr))
    return false;
  szTexte = std::move(szLu);
  return true;
}
