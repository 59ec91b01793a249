/*
 * Shifts positions by m_nDebut and forwards reading, writing and locking to the other stream,
 * which it keeps alive by a reference. It has no position of its own: reading moves the other
 * stream, and other users of that stream move the window. It has no end either, so size and
 * copying the rest reach to the end of the other stream. Failed reads and writes pass through
 * bTransmet, which copies the report.
 */
#pragma once

#include "foundation/streams/Stream.h"

/// A window on another stream, from a position on: what is stored inside a larger file. Its error object
/// holds the reports of the other stream's failures.
class CXSubStream final : public IXStream {
 public:
  // Does not move the other stream. A first bLit reads where that stream stands; bPositionne(0, 0)
  // puts it at the window's start.
  CXSubStream(IXStream& stream, uint64_t nDebut) : m_piStream(&stream), m_nDebut(nDebut) {
    stream.AjouteReference();
  }
  ~CXSubStream() { m_piStream->Release(); }
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }
  // Opens nothing and leaves the creation flag unwritten; the other stream keeps the state it has.
  int32_t bOuvre(const char*, uint32_t, uint32_t, uint32_t, uint32_t, int32_t*) override { return true; }
  void Ferme() override {}
  int32_t bReouvre(uint32_t, uint32_t, uint32_t, uint32_t) override { return true; }
  int32_t bEcrit(const void* pDonnees, uint32_t nOctets, uint32_t* pnEcrits) override {
    return bTransmet(m_piStream->bEcrit(pDonnees, nOctets, pnEcrits));
  }
  int32_t bEcritA(uint64_t nPosition, const void* pDonnees, uint32_t nOctets, uint32_t* pnEcrits) override {
    return bTransmet(m_piStream->bEcritA(m_nDebut + nPosition, pDonnees, nOctets, pnEcrits));
  }
  int32_t bLit(void* pTampon, uint32_t nOctets, uint32_t* pnLus) override {
    return bTransmet(m_piStream->bLit(pTampon, nOctets, pnLus));
  }
  int32_t bLitA(uint64_t nPosition, void* pTampon, uint32_t nOctets, uint32_t* pnLus) override {
    return bTransmet(m_piStream->bLitA(m_nDebut + nPosition, pTampon, nOctets, pnLus));
  }
  int32_t bPositionne(int64_t nDeplacement, uint32_t nOrigine) override {
    return bTransmet(m_piStream->bPositionne(nAbsolu(nDeplacement, nOrigine), nOrigine));
  }
  // A stream of 1000 bytes with the window at 100 gives 900; one of 40 bytes gives -1, with no
  // report copied.
  int64_t nGetTaille() override { return nRelatif(m_piStream->nGetTaille()); }
  int64_t nPositionneFin() override { return nRelatif(m_piStream->nPositionneFin()); }
  int32_t bVideTampons() override { return bTransmet(m_piStream->bVideTampons()); }
  int32_t bTronque(int64_t nDeplacement, uint32_t nMode) override {
    return bTransmet(m_piStream->bTronque(nAbsolu(nDeplacement, nMode), nMode));
  }
  int32_t bAgrandit(uint64_t nOctets) override { return bTransmet(m_piStream->bAgrandit(nOctets)); }
  int32_t bVPrintf(const char* pszFormat, va_list pArguments) override {
    return bTransmet(m_piStream->bVPrintf(pszFormat, pArguments));
  }
  int32_t bLitLigne(char* pszLigne, uint32_t nCapacite, int32_t* pbCoupee, uint32_t nOptions) override {
    return bTransmet(m_piStream->bLitLigne(pszLigne, nCapacite, pbCoupee, nOptions));
  }
  int32_t bCopieVers(IXStream* piCible, int64_t nOctets) override {
    return bTransmet(m_piStream->bCopieVers(piCible, nOctets));
  }
  int32_t bVerrouille(uint64_t nPosition, uint64_t nLongueur) override {
    return bTransmet(m_piStream->bVerrouille(m_nDebut + nPosition, nLongueur));
  }
  int32_t bDeverrouille(uint64_t nPosition, uint64_t nLongueur) override {
    return bTransmet(m_piStream->bDeverrouille(m_nDebut + nPosition, nLongueur));
  }
  // Bypasses bTransmet: a lock refused here leaves the window's error object as it was.
  int32_t bVerrouilleSansErreur(uint64_t nPosition, uint64_t nLongueur) override {
    return m_piStream->bVerrouilleSansErreur(m_nDebut + nPosition, nLongueur);
  }
  int32_t bDeverrouilleSansErreur(uint64_t nPosition, uint64_t nLongueur) override {
    return m_piStream->bDeverrouilleSansErreur(m_nDebut + nPosition, nLongueur);
  }
  const char* pszGetNom() override { return m_piStream->pszGetNom(); }
  // Gives a negative number while the other stream stands before the window.
  int64_t nGetPosition() override { return m_piStream->nGetPosition() - m_nDebut; }
  int32_t bEstOuvert() override { return m_piStream->bEstOuvert(); }
  int32_t bSetNom(const char* pszNom) override { return m_piStream->bSetNom(pszNom); }
  int32_t bLitLigneUnicode(char16_t*, uint32_t, int32_t*, uint32_t) override { return true; }
  uint32_t nGetModeAcces() override { return m_piStream->nGetModeAcces(); }
  int32_t bGetCheminVolume(char*) override { return false; }
  int32_t bVerrouilleFichier(int32_t, int32_t) override { return true; }
  const char* pszLitLigneTamponnee(char*, uint32_t, CXSz*, const char*) override { return nullptr; }
  int32_t bReserve(uint64_t) override { return true; }

 private:
  // Only a displacement from the start (origin or mode 0) needs the shift: with m_nDebut 100, 20
  // from the start becomes 120, while 20 from the current position or the end stays 20.
  int64_t nAbsolu(int64_t nDeplacement, uint32_t nOrigine) const {
    return nOrigine == 0 ? m_nDebut + nDeplacement : nDeplacement;
  }
  int64_t nRelatif(int64_t nPosition);
  // Answers bReussi itself, so a forwarded call can be wrapped in it. Success does not clear an
  // older report.
  int32_t bTransmet(int32_t bReussi);

  IXStream* m_piStream;
  uint64_t m_nDebut;
};
