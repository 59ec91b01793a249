/*
 * Answers questions about a loaded module out of the tables in its image: which local takes a
 * parameter, where an entry lies, whether an argument count fits, and how lines and code positions
 * map to each other. The lookups copy nothing and return pointers into the image or the
 * descriptors, so the results last no longer than the module. A failed lookup gives null or a
 * reserved number.
 */
#include "project/code/ModuleCode.h"

#include "project/code/ContexteExecution.h"

#include <cstring>

#include "foundation/errors/Error.h"
#include "foundation/records/Descripteurs.h"

// Defined here because the header only declares CXPorteurDescripteurs, and the unique_ptr member
// needs the complete type to destroy it.
STDescripteurVariable::STDescripteurVariable() = default;
STDescripteurVariable::~STDescripteurVariable() {
  stType.Libere();
}

CModuleCode::~CModuleCode() {
  CContexteExecution::Vide(*this);
}

// Only the margin is zeroed; the first nOctets bytes are uninitialised until the caller fills
// them.
std::shared_ptr<uint8_t[]> pAlloueImages(size_t nOctets) {
  constexpr size_t kMarge = 16;  // an image has 21 bytes behind its code
  std::shared_ptr<uint8_t[]> pDonnees(new uint8_t[nOctets + kMarge]);
  std::memset(pDonnees.get() + nOctets, 0, kMarge);
  return pDonnees;
}

const STDescripteurVariable* CModuleCode::pstParametre(uint32_t nRang) const {
  const uint16_t wLocale = nRang < m_tabParametres.size() ? m_tabParametres[nRang] : 0xFFFF;
  return wLocale == 0xFFFF ? nullptr : &m_stLocales.ptab[wLocale];
}

// The product is taken in 64 bits: index 0x20000000 with size 8 would wrap to 0 in 32 bits and
// pass for the first entry. The whole entry must end by pFin, so index 3 with size 8 needs 32
// bytes.
uint8_t* CModuleCode::STable::pEntree(uint32_t nIndice, uint32_t nTaille, const uint8_t* pFin) const {
  const uint64_t nPosition = uint64_t{nIndice} * nTaille;
  if (nIndice >= nNombre || nPosition + nTaille > static_cast<size_t>(pFin - pEntrees)) return nullptr;
  return pEntrees + nPosition;
}
uint8_t* CModuleCode::pReferenceExterne(uint32_t nIndice, uint32_t nTaille) const {
  return m_stReferencesExternes.pEntree(nIndice, nTaille, m_pFinImage);
}
uint8_t* CModuleCode::pReferenceElement(uint32_t nIndice, uint32_t nTaille) const {
  return m_stReferencesElements.pEntree(nIndice, nTaille, m_pFinImage);
}

bool CModuleCode::bVerifieNbParametres(uint32_t nArguments, bool bListeVariable, bool bDetail,
                                       CXError* pclErreur) const {
  constexpr uint8_t kNombreLibre = 4, kGenreElement = 43, kGenreTraitement = 139;
  if (nArguments >= m_nParametresMinimum && nArguments <= m_nParametresMaximum) return true;
  if (bListeVariable || m_nGenre & kNombreLibre) return true;
  if (!pclErreur) return false;
  // Picks the error by kind: a module of kind 139 that takes exactly 1 argument and gets 3 reports
  // 1064 with the module's name; with a range of 1 to 2 it reports 1078.
  const int nRang = m_nGenre == kGenreElement ? 0 : m_nGenre == kGenreTraitement ? 1 : 2;
  const char* const pszNom = nRang < 2 ? m_pszNomModule : m_pszNomElement;
  constexpr uint32_t kErreurs[] = {1002, 1064, 1003}, kErreursIntervalle[] = {1077, 1078, 1079};
  if (m_nParametresMinimum == m_nParametresMaximum) {
    pclErreur->SetErreur(kErreurs[nRang], pszNom, m_nParametresMinimum, nArguments);
  } else {
    pclErreur->SetErreur(kErreursIntervalle[nRang], pszNom, m_nParametresMinimum, m_nParametresMaximum,
                         nArguments);
  }
  if (bDetail && m_nGenre == kGenreTraitement) pclErreur->AjouteMessage(5389);
  return false;
}

namespace {

struct SLigne {
  uint32_t nLigne;
  uint32_t nPosition;
};
SLigne LitLigne(const uint8_t* pLignes, uint32_t nRang) {
  SLigne stLigne;
  // Copied bytewise, since a pair may lie at any alignment in the image.
  std::memcpy(&stLigne, pLignes + nRang * sizeof stLigne, sizeof stLigne);
  return stLigne;
}

}  // namespace

uint16_t CModuleCode::nGetLigne(uint32_t nPosition) const {
  if (!m_pLignes) return 0xFFFF;
  for (uint32_t i = m_nLignes; i-- > 0;) {
    const SLigne stLigne = LitLigne(m_pLignes, i);
    if (stLigne.nPosition <= nPosition) return stLigne.nLigne;
  }
  return 0;
}

uint32_t CModuleCode::nGetPositionLigne(uint32_t nLigne) const {
  if (m_pLignes && nLigne == 0) return 0;
  for (uint32_t i = 0; i < m_nLignes; ++i) {
    const SLigne stLigne = LitLigne(m_pLignes, i);
    if (stLigne.nLigne >= nLigne) return stLigne.nPosition;
  }
  return ~0u;
}
