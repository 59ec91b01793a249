#pragma once

#include "foundation/streams/Stream.h"
#include "foundation/strings/Sz.h"

/// A stream over a memory block: one of its own, which grows with what is written, or an attached one of the
/// caller, which it reads or overwrites in place.
///
/// Truncating, growing, formatted writing and copying to another stream answer true and do nothing.
class CXMemStream final : public IXStream {
 public:
  CXMemStream() = default;
  ~CXMemStream() { LibereDonnees(); }
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }
  /// kCreateAlways begins an empty block of its own, kOpenExisting opens the attached one.
  int32_t bOuvre(const char* pszNom, uint32_t nAcces, uint32_t nPartage, uint32_t nCreation,
                 uint32_t nOptions, int32_t* pbCree) override;
  void Ferme() override { m_etat = FERME; }  // the data stay
  int32_t bReouvre(uint32_t, uint32_t, uint32_t, uint32_t) override { return true; }
  int32_t bEcrit(const void* pDonnees, uint32_t nOctets, uint32_t* pnEcrits) override;
  int32_t bEcritA(uint64_t nPosition, const void* pDonnees, uint32_t nOctets, uint32_t* pnEcrits) override;
  int32_t bLit(void* pTampon, uint32_t nOctets, uint32_t* pnLus) override;
  int32_t bLitA(uint64_t nPosition, void* pTampon, uint32_t nOctets, uint32_t* pnLus) override;
  int32_t bPositionne(int64_t nDeplacement, uint32_t nOrigine) override;  // from the end always backwards
  int64_t nGetTaille() override { return m_nTaille; }
  int64_t nPositionneFin() override { return m_nTaille; }  // does not move
  int32_t bVideTampons() override { return true; }
  int32_t bTronque(int64_t, uint32_t) override { return true; }
  int32_t bAgrandit(uint64_t) override { return true; }
  int32_t bVPrintf(const char*, va_list) override { return true; }
  int32_t bLitLigne(char* pszLigne, uint32_t nCapacite, int32_t* pbCoupee, uint32_t nOptions) override;
  int32_t bCopieVers(IXStream*, int64_t) override { return true; }
  int32_t bVerrouille(uint64_t, uint64_t) override { return true; }
  int32_t bDeverrouille(uint64_t, uint64_t) override { return true; }
  int32_t bVerrouilleSansErreur(uint64_t, uint64_t) override { return true; }
  int32_t bDeverrouilleSansErreur(uint64_t, uint64_t) override { return true; }
  const char* pszGetNom() override { return m_szNom.psz(); }
  int64_t nGetPosition() override { return m_nPosition; }
  int32_t bEstOuvert() override { return m_etat >= OUVERT_NOUVEAU; }
  int32_t bSetNom(const char*) override { return true; }
  int32_t bLitLigneUnicode(char16_t* pwszLigne, uint32_t nCapacite, int32_t* pbCoupee,
                           uint32_t nOptions) override;
  uint32_t nGetModeAcces() override { return m_nAcces; }
  int32_t bGetCheminVolume(char*) override { return false; }
  int32_t bVerrouilleFichier(int32_t, int32_t) override { return true; }
  const char* pszLitLigneTamponnee(char*, uint32_t, CXSz*, const char*) override { return nullptr; }
  int32_t bReserve(uint64_t) override { return true; }

  /// Refused unless the stream is closed. The block stays the caller's.
  virtual int32_t bAttache(void* pBloc, uint32_t nTaille);  // 42
  virtual void* pGetDonnees() { return m_pBloc; }           // 43
  virtual void LibereDonnees();                             // 44: only a block of its own

 private:
  enum Etat : uint8_t { FERME, ATTACHE, OUVERT_NOUVEAU, OUVERT_ATTACHE };

  bool bPermet(uint32_t nAcces) { return bEstOuvert() && (m_nAcces & nAcces); }
  void SetBloc(void* pBloc, uint32_t nTaille, bool bPossede);

  Etat m_etat = FERME;
  bool m_bPossede = false;
  uint32_t m_nAcces = 0;
  uint8_t* m_pBloc = nullptr;
  uint32_t m_nPosition = 0;
  uint32_t m_nTaille = 0;
  CXSz m_szNom;
};
