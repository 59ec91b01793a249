/*
 * Lets a reference-counted archive element be used wherever a stream is expected. Reading, seeking
 * and line calls go straight to the element along with the stream's error object, so its failures
 * show up as the stream's own. Calls that would change the content are refused with a report, and
 * locking and flushing simply succeed. The stream holds one reference to the element for its whole
 * life.
 */
#pragma once

#include "foundation/streams/Stream.h"

/// An element of a library archive that is read as a stream; archives make them. Failures are told in the
/// error object given. The order of the operations is part of the contract.
class IElementStream {
 public:
  // Gives back one reference. Since the destructor is protected, this is how a holder lets go of
  // an element.
  virtual int32_t Release() = 0;             // 0
  virtual int32_t AddRef() = 0;              // 1
  // This and the next entry hold places 2 and 3, so that bOuvre stays at 4. Removing them would
  // shift every later operation.
  virtual int32_t nReserve2() { return 1; }  // 2
  virtual void Reserve3() {}                 // 3
  // The error object belongs to the caller and comes with each operation that can report a
  // failure.
  virtual int32_t bOuvre(CXError* pclErreur, const char* pszNom, uint32_t nAcces, uint32_t nPartage,
                         uint32_t nCreation, uint32_t nOptions, int32_t* pbCree) = 0;  // 4
  virtual void Ferme() = 0;                                                            // 5
  virtual int32_t bRouvre(CXError* pclErreur, uint32_t nAcces, uint32_t nPartage, uint32_t nCreation,
                          uint32_t nOptions) = 0;                                                   // 6
  virtual int32_t bRead(CXError* pclErreur, void* pTampon, uint32_t nOctets, uint32_t* pnLus) = 0;  // 7
  // Takes the position along with the read. What becomes of the current position is up to the
  // element.
  virtual int32_t bReadAt(CXError* pclErreur, uint64_t nPosition, void* pTampon, uint32_t nOctets,
                          uint32_t* pnLus) = 0;                                            // 8
  virtual int32_t bSeek(CXError* pclErreur, int64_t nDeplacement, uint32_t nOrigine) = 0;  // 9
  virtual int64_t nGetTaille(CXError* pclErreur) = 0;                                      // 10
  virtual int64_t nPositionneFin(CXError* pclErreur) = 0;                                  // 11
  virtual int32_t bLitLigne(CXError* pclErreur, char* pszLigne, uint32_t nCapacite, int32_t* pbCoupee,
                            uint32_t nOptions) = 0;  // 12
  virtual const char* pszGetNom() = 0;               // 13
  virtual int64_t nGetPosition() = 0;                // 14
  virtual CXError* pclGetErreur() = 0;               // 15
  virtual int32_t bEstOuvert() = 0;                  // 16

 protected:
  // Protected and not virtual: deleting through the interface does not compile, and the destructor
  // takes no place among the numbered operations.
  ~IElementStream() = default;
};

/// An element of a library archive as a stream. It can only be read.
class CXObjectStream final : public IXStream {
 public:
  // Takes a reference of its own, so the caller keeps the one it had and may release it while the
  // stream lives on.
  explicit CXObjectStream(IElementStream& element) : m_piElement(&element) { element.AddRef(); }
  // Matches the AddRef of the constructor. The element is not closed here explicitly; Ferme does
  // that.
  ~CXObjectStream() { m_piElement->Release(); }
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }
  int32_t bOuvre(const char* pszNom, uint32_t nAcces, uint32_t nPartage, uint32_t nCreation,
                 uint32_t nOptions, int32_t* pbCree) override;
  // Closes the element but keeps the reference, so bReouvre can still be called.
  void Ferme() override { m_piElement->Ferme(); }
  int32_t bReouvre(uint32_t nAcces, uint32_t nPartage, uint32_t nCreation, uint32_t nOptions) override;
  int32_t bEcrit(const void*, uint32_t, uint32_t*) override { return bRefuseEcriture(); }
  int32_t bEcritA(uint64_t, const void*, uint32_t, uint32_t*) override { return bRefuseEcriture(); }
  int32_t bLit(void* pTampon, uint32_t nOctets, uint32_t* pnLus) override {
    // Whether a short read counts as success is decided by the element, which receives pnLus
    // unchanged, null included.
    return m_piElement->bRead(m_pclErreur, pTampon, nOctets, pnLus);
  }
  int32_t bLitA(uint64_t nPosition, void* pTampon, uint32_t nOctets, uint32_t* pnLus) override {
    return m_piElement->bReadAt(m_pclErreur, nPosition, pTampon, nOctets, pnLus);
  }
  int32_t bPositionne(int64_t nDeplacement, uint32_t nOrigine) override {
    return m_piElement->bSeek(m_pclErreur, nDeplacement, nOrigine);
  }
  int64_t nGetTaille() override { return m_piElement->nGetTaille(m_pclErreur); }
  int64_t nPositionneFin() override { return m_piElement->nPositionneFin(m_pclErreur); }
  // Nothing can be written through this stream, so there is nothing to flush.
  int32_t bVideTampons() override { return true; }
  int32_t bTronque(int64_t, uint32_t) override { return bRefuseEcriture(); }
  int32_t bAgrandit(uint64_t) override { return bRefuseEcriture(); }
  int32_t bVPrintf(const char*, va_list) override { return bRefuseEcriture(); }
  int32_t bLitLigne(char* pszLigne, uint32_t nCapacite, int32_t* pbCoupee, uint32_t nOptions) override {
    return m_piElement->bLitLigne(m_pclErreur, pszLigne, nCapacite, pbCoupee, nOptions);
  }
  // Answers false without touching the error object, so a caller finds no new report to show.
  int32_t bCopieVers(IXStream*, int64_t) override { return false; }
  // The four range locks answer true without locking anything, so callers that lock before reading
  // can go on.
  int32_t bVerrouille(uint64_t, uint64_t) override { return true; }
  int32_t bDeverrouille(uint64_t, uint64_t) override { return true; }
  int32_t bVerrouilleSansErreur(uint64_t, uint64_t) override { return true; }
  int32_t bDeverrouilleSansErreur(uint64_t, uint64_t) override { return true; }
  const char* pszGetNom() override { return m_piElement->pszGetNom(); }
  // Position, name and open state are asked of the element each time and not stored here, so there
  // is no second copy to keep in step.
  int64_t nGetPosition() override { return m_piElement->nGetPosition(); }
  int32_t bEstOuvert() override { return m_piElement->bEstOuvert(); }
  int32_t bSetNom(const char*) override { return true; }
  int32_t bLitLigneUnicode(char16_t*, uint32_t, int32_t*, uint32_t) override { return true; }
  // Constant, because both ways of opening pass kRead to the element whatever else was asked.
  uint32_t nGetModeAcces() override { return platform::kRead; }
  int32_t bGetCheminVolume(char*) override { return false; }
  int32_t bVerrouilleFichier(int32_t, int32_t) override { return true; }
  const char* pszLitLigneTamponnee(char*, uint32_t, CXSz*, const char*) override { return nullptr; }
  int32_t bReserve(uint64_t) override { return true; }

 private:
  // Shared by all the writing calls. It answers false, so they can return it directly, and the
  // report names the element.
  bool bRefuseEcriture() { return bRefuse(28881, pszGetNom()); }
  bool bRefuse(uint32_t nMessage, const char* pszNom);

  // Never null, as it comes from a reference, and not changed after construction.
  IElementStream* m_piElement;
};
