#pragma once

#include "foundation/streams/Stream.h"

/// A stream that works through another one: a file that it makes itself when it is opened, or any stream that
/// was attached. Without one it can be opened and closed, and asked for its name (null), whether it is open,
/// its access mode and its error object (null).
class CXStreamDelegue {
 public:
  virtual void Detruit(uint32_t nDrapeaux) { DetruitObjet(this, nDrapeaux); }  // 0
  virtual int32_t bOuvre(const char* pszNom, uint32_t nAcces, uint32_t nPartage, uint32_t nCreation,
                         uint32_t nOptions, int32_t* pbCree);  // 1
  virtual void Ferme();                                        // 2: releases an attached stream
  virtual int32_t bReouvre(uint32_t nAcces, uint32_t nPartage, uint32_t nCreation, uint32_t nOptions) {
    return m_piStream->bReouvre(nAcces, nPartage, nCreation, nOptions);
  }
  virtual int32_t bEcrit(const void* pDonnees, uint32_t nOctets, uint32_t* pnEcrits) {
    return m_piStream->bEcrit(pDonnees, nOctets, pnEcrits);
  }
  virtual int32_t bEcritA(uint64_t nPosition, const void* pDonnees, uint32_t nOctets, uint32_t* pnEcrits) {
    return m_piStream->bEcritA(nPosition, pDonnees, nOctets, pnEcrits);
  }
  virtual int32_t bLit(void* pTampon, uint32_t nOctets, uint32_t* pnLus) {
    return m_piStream->bLit(pTampon, nOctets, pnLus);
  }
  virtual int32_t bLitA(uint64_t nPosition, void* pTampon, uint32_t nOctets, uint32_t* pnLus) {
    return m_piStream->bLitA(nPosition, pTampon, nOctets, pnLus);
  }
  virtual int32_t bPositionne(int64_t nDeplacement, uint32_t nOrigine) {
    return m_piStream->bPositionne(nDeplacement, nOrigine);
  }
  virtual int64_t nGetTaille() { return m_piStream->nGetTaille(); }
  virtual int64_t nPositionneFin() { return m_piStream->nPositionneFin(); }  // 10
  virtual int32_t bVideTampons() { return m_piStream->bVideTampons(); }
  virtual int32_t bTronque(int64_t nDeplacement, uint32_t nMode) {
    return m_piStream->bTronque(nDeplacement, nMode);
  }
  virtual int32_t bAgrandit(uint64_t nOctets) { return m_piStream->bAgrandit(nOctets); }
  virtual int32_t bPrintf(const char* pszFormat, ...);
  virtual int32_t bVPrintf(const char* pszFormat, va_list pArguments) {
    return m_piStream->bVPrintf(pszFormat, pArguments);
  }
  virtual int32_t bLitLigne(char* pszLigne, uint32_t nCapacite, int32_t* pbCoupee) {
    return m_piStream->bLitLigne(pszLigne, nCapacite, pbCoupee, 0);
  }
  virtual int32_t bCopieVers(CXStreamDelegue& cible, int64_t nOctets);
  virtual int32_t bVerrouille(uint64_t nPosition, uint64_t nLongueur) {
    return m_piStream->bVerrouille(nPosition, nLongueur);
  }
  virtual int32_t bDeverrouille(uint64_t nPosition, uint64_t nLongueur) {
    return m_piStream->bDeverrouille(nPosition, nLongueur);
  }
  virtual int32_t bVerrouilleSansErreur(uint64_t nPosition, uint64_t nLongueur) {  // 20
    return m_piStream->bVerrouilleSansErreur(nPosition, nLongueur);
  }
  virtual int32_t bDeverrouilleSansErreur(uint64_t nPosition, uint64_t nLongueur) {
    return m_piStream->bDeverrouilleSansErreur(nPosition, nLongueur);
  }
  virtual const char* pszGetNom() { return m_piStream ? m_piStream->pszGetNom() : nullptr; }
  virtual int64_t nGetPosition() { return m_piStream->nGetPosition(); }
  virtual int32_t bEstOuvert() { return m_piStream && m_piStream->bEstOuvert(); }
  /// After a failed opening also the report of the attached stream that was released.
  virtual CXError* pclGetErreur() { return m_piStream ? m_piStream->pclGetErreur() : m_pclErreur; }
  virtual void LibereStream();        // 26
  virtual IXStream* pclCreeStream();  // 27: null when memory is short
  virtual CXError* pclGetErreurBis() { return m_piStream ? m_piStream->pclGetErreurBis() : m_pclErreur; }
  virtual int32_t bLitLigneUnicode(char16_t* pwszLigne, uint32_t nCapacite, int32_t* pbCoupee) {
    return m_piStream->bLitLigneUnicode(pwszLigne, nCapacite, pbCoupee, 0);
  }
  virtual uint32_t nGetModeAcces() { return m_piStream ? m_piStream->nGetModeAcces() : 0; }  // 30
  virtual void Reserve31() {}
  virtual void Reserve32() {}
  virtual void Reserve33() {}
  virtual void Reserve34() {}
  virtual void Reserve35() {}
  virtual void Reserve36() {}
  virtual void Reserve37() {}
  virtual void Reserve38() {}
  virtual void Reserve39() {}
  virtual void Reserve40() {}
  virtual void Reserve41() {}
  virtual void Reserve42() {}

  CXStreamDelegue() = default;
  ~CXStreamDelegue();
  CXStreamDelegue(const CXStreamDelegue&) = delete;
  CXStreamDelegue& operator=(const CXStreamDelegue&) = delete;

  void Attache(IXStream& stream);
  IXStream& Stream() { return *m_piStream; }

 protected:
  bool bPrepareStream();  // makes a file stream when there is none

 private:
  IXStream* m_piStream = nullptr;
  bool m_bPossede = false;         // made here, not attached
  CXError* m_pclErreur = nullptr;  // of a released stream
};
