/*
 * Gives compiled code access to a value holder that belongs to a component module. Reads copy out
 * of the holder, while writes convert to its current type before replacing its content. Steps and
 * raw bytes work on the holder directly where its type allows it. The element keeps references and
 * owns neither holder nor flag, so both must outlive it and its clones.
 */
#include "elements/ElementParametre.h"

#include "elements/CelluleLocale.h"
#include "elements/Refus.h"
#include "foundation/Operations.h"
#include "values/access/Lectures.h"
#include "values/dynamic/ValeurDynamique.h"

uint16_t CElementParametre::wGetTypeValeur() {
  return m_porteur.nType();
}

int32_t CElementParametre::bSetValeur(const SValeurVM* pclValeur, CVM* pclVM, CXError* pclErreur, uint32_t) {
  const uint8_t nType = m_porteur.nType();
  // Conversion works in place, hence the copy of the caller's value. Holder and flag change after
  // both conversions have succeeded, so a refused value leaves the old one intact.
  CCelluleLocale copie(*pclValeur, pclVM);
  CValeurDynamique nouvelle;
  if (!copie.bConvertitSimple(nType, pclVM, pclErreur) ||
      !bValeurVersDynamique(copie, nouvelle, pclVM, pclErreur)) {
    return 0;
  }
  m_porteur = nouvelle;
  if (m_pbEcrit) *m_pbEcrit = 1;
  return 1;
}
int32_t CElementParametre::bGetValeur(SValeurVM* pclValeur, CVM*, CXError* pclErreur) {
  return pclValeur->bSetDepuisDynamique(&m_porteur, pclErreur);
}

int32_t CElementParametre::bIncremente(CVM* pclVM, CXError* pclErreur) {
  // If the holder can't step itself, the base version reads a copy, steps it and stores it through
  // bSetValeur, which converts back to the holder's type.
  return m_porteur->bIncremente() < CR_MEMOIRE || CElement::bIncremente(pclVM, pclErreur);
}
int32_t CElementParametre::bDecremente(CVM* pclVM, CXError* pclErreur) {
  return m_porteur->bDecremente() < CR_MEMOIRE || CElement::bDecremente(pclVM, pclErreur);
}

bool CElementParametre::bEcritOctets(const void* pOctets, uint32_t nOctets) {
  const uint8_t nType = m_porteur.nType();
  // Other types are refused, and the callers turn that into their own error number.
  if (nType != zqChaîne && nType != zqBuffer) return false;
  m_porteur.SetC(nType, pOctets, nOctets);
  return true;
}
bool CElementParametre::bLitOctets(const void*& pOctets, uint32_t& nOctets) const {
  const uint8_t nType = m_porteur.nType();
  if (nType != zqChaîne && nType != zqBuffer) return false;
  // An empty or null string answers "" and an empty buffer a null pointer, both with size 0 and
  // success.
  pOctets = nType == zqChaîne ? "" : nullptr;
  nOctets = 0;
  if (m_porteur->m_wCode != nType) return true;  // marked: it has no content
  const void* pContenu = nullptr;
  if (m_porteur->nGetAdresseC(pContenu) == CR_OK && pContenu) {
    // Points into the holder without a copy, so it must not be used after the holder changes.
    pOctets = pContenu;
    m_porteur->nGetTailleContenu(nOctets);
  }
  return true;
}
int32_t CElementParametre::bSetOctets(const void* pOctets, uint32_t nOctets, CXError* pclErreur) {
  return bEcritOctets(pOctets, nOctets) || Refuse(pclErreur, 2603);
}
int32_t CElementParametre::bGetOctets(const void** ppOctets, uint32_t* pnOctets, CXError* pclErreur) {
  return bLitOctets(*ppOctets, *pnOctets) || Refuse(pclErreur, 2603);
}
int32_t CElementParametre::bSetOctetsBis(const void* pOctets, uint32_t nOctets, CXError* pclErreur) {
  return bEcritOctets(pOctets, nOctets) || Refuse(pclErreur, 2604);
}
int32_t CElementParametre::bGetOctetsBis(const void** ppOctets, uint32_t* pnOctets, CXError* pclErreur) {
  return bLitOctets(*ppOctets, *pnOctets) || Refuse(pclErreur, 2604);
}

CElement* CElementParametre::pclClone() {
  // The clone shares holder and flag: a write through either element is seen by both. Null when
  // memory runs out.
  return new (std::nothrow) CElementParametre(m_porteur, m_pbEcrit);
}
void CElementParametre::Detruit(uint32_t nDrapeaux) {
  // Called with the concrete type, because the destructor of CElement is protected and not
  // virtual.
  DetruitObjet(this, nDrapeaux);
}
