#pragma once

#include <string>

#include "foundation/streams/Stream.h"
#include "foundation/strings/Sz.h"

/// A stream over a file.
class CXFileStream final : public IXStream {
 public:
  CXFileStream() = default;
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }
  /// An empty name opens the file of the last time again.
  int32_t bOuvre(const char* pszNom, uint32_t nAcces, uint32_t nPartage, uint32_t nCreation,
                 uint32_t nOptions, int32_t* pbCree) override;
  void Ferme() override;
  int32_t bReouvre(uint32_t nAcces, uint32_t nPartage, uint32_t nCreation, uint32_t nOptions) override;
  int32_t bEcrit(const void* pDonnees, uint32_t nOctets, uint32_t* pnEcrits) override;
  int32_t bEcritA(uint64_t nPosition, const void* pDonnees, uint32_t nOctets, uint32_t* pnEcrits) override;
  int32_t bLit(void* pTampon, uint32_t nOctets, uint32_t* pnLus) override;
  int32_t bLitA(uint64_t nPosition, void* pTampon, uint32_t nOctets, uint32_t* pnLus) override;
  int32_t bPositionne(int64_t nDeplacement, uint32_t nOrigine) override;
  int64_t nGetTaille() override;
  int64_t nPositionneFin() override;
  int32_t bVideTampons() override;
  int32_t bTronque(int64_t nDeplacement, uint32_t nMode) override;
  int32_t bAgrandit(uint64_t nOctets) override;
  int32_t bVPrintf(const char* pszFormat, va_list pArguments) override;  // at most 1,025 characters
  int32_t bLitLigne(char* pszLigne, uint32_t nCapacite, int32_t* pbCoupee, uint32_t nOptions) override;
  int32_t bCopieVers(IXStream* piCible, int64_t nOctets) override;
  int32_t bVerrouille(uint64_t nPosition, uint64_t nLongueur) override;
  int32_t bDeverrouille(uint64_t nPosition, uint64_t nLongueur) override;
  int32_t bVerrouilleSansErreur(uint64_t nPosition, uint64_t nLongueur) override;
  int32_t bDeverrouilleSansErreur(uint64_t nPosition, uint64_t nLongueur) override;
  const char* pszGetNom() override { return m_szChemin; }  // also after closing
  int64_t nGetPosition() override { return m_nPosition; }
  int32_t bEstOuvert() override { return static_cast<bool>(m_hFichier); }
  int32_t bSetNom(const char* pszNom) override;  // how reports name the file, until it closes
  int32_t bLitLigneUnicode(char16_t* pwszLigne, uint32_t nCapacite, int32_t* pbCoupee,
                           uint32_t nOptions) override;
  uint32_t nGetModeAcces() override { return m_nAcces; }
  int32_t bGetCheminVolume(char* pszChemin) override;
  /// Waits for other processes. Unlocking always succeeds.
  int32_t bVerrouilleFichier(int32_t bVerrou, int32_t bExclusif) override;
  /// Reads ahead: the position is then that of the data read, and any other use drops what is left of it.
  const char* pszLitLigneTamponnee(char* pszLigne, uint32_t nCapacite, CXSz* pszLongue,
                                   const char* pszSeparateur) override;
  int32_t bReserve(uint64_t nTaille) override;

  /// Saves a range as a new file.
  virtual int32_t bSauvePartie(uint64_t nPosition, const char* pszChemin, int64_t nOctets);  // 42
  /// Adds a range of a file at the end.
  virtual int32_t bAjouteDepuisFichier(const char* pszChemin, uint64_t nPosition, int64_t nOctets);  // 43
  virtual int32_t Reserve44() { return 0; }
  virtual int32_t Reserve45() { return 0; }
  virtual const char* Reserve46() { return ""; }
  virtual int32_t Reserve47() { return 0; }
  virtual int32_t Reserve48() { return 0; }
  virtual int32_t Reserve49() { return 0; }
  virtual void Reserve50() {}
  virtual void Reserve51() {}
  virtual void Reserve52() {}
  virtual void Reserve53() {}
  virtual void Reserve54() {}
  virtual void Reserve55() {}
  virtual void Reserve56() {}
  virtual void Reserve57() {}

 private:
  const char* pszNomAffiche() const { return m_szNom.bEstVide() ? m_szChemin : m_szNom.psz(); }
  bool bTient() const;
  void EffaceErreur() {
    if (m_pclErreur->bErreur()) m_pclErreur->Vide();
  }
  void CommenceRapportFichier(uint32_t nErreurSysteme);
  template <class... T>
  bool bEchec(uint32_t nMessage, T... inserts);
  bool bTransmetErreur(IXStream& autre);

  /// What was read ahead for lines. Stale once the position is not where it ended.
  struct SAvance {
    std::string texte;
    size_t nDebut = 0;  // of the next line
    uint64_t nPositionFin = 0;
  };

  char m_szChemin[264] = "";
  platform::Ref<platform::File> m_hFichier;
  uint64_t m_nPosition = 0;
  SAvance m_avance;
  uint32_t m_nAcces = 0;
  CXSz m_szNom;
};
