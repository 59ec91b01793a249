/*
 * Defines the interface that streams share, with a reference count and an error object as their
 * common part. Callers work through the virtual operations, and one that keeps a stream pairs
 * AjouteReference with Release; the Release that brings the count to zero destroys the stream
 * through Detruit. A failing operation answers false or a negative number, and the caller then
 * asks pclGetErreur for the reason.
 */
#pragma once

#include <cstdarg>
#include <cstdint>

#include "foundation/Operations.h"
#include "foundation/errors/Error.h"
#include "platform/files.h"

class CXSz;

/// A byte stream with a 64-bit position. Every failing operation leaves its report in the stream's own error
/// object. One thread uses a stream at a time. Access, share and creation modes are those of the platform's
/// files. The order of the operations is part of the contract.
class IXStream {
 public:
  virtual void Detruit(uint32_t nDrapeaux) = 0;  // 0
  // A new stream has the count 0, so its first keeper must call AjouteReference: a Release
  // straight after construction would give -1 and destroy nothing.
  virtual int32_t Release() {                    // 1
    // Kept in a local, because after Detruit the member may no longer exist.
    const int32_t nReferences = --m_nReferences;
    if (nReferences == 0) Detruit(1);
    return nReferences;
  }
  // pbCree may be null, as nGetTypeFichier passes it; CKVFile uses it to learn whether a header
  // must be written.
  virtual int32_t bOuvre(const char* pszNom, uint32_t nAcces, uint32_t nPartage, uint32_t nCreation,
                         uint32_t nOptions, int32_t* pbCree) = 0;  // 2
  virtual void Ferme() = 0;                                        // 3
  virtual int32_t bReouvre(uint32_t nAcces, uint32_t nPartage, uint32_t nCreation,
                           uint32_t nOptions) = 0;                                         // 4
  virtual int32_t bEcrit(const void* pDonnees, uint32_t nOctets, uint32_t* pnEcrits) = 0;  // 5
  virtual int32_t bEcritA(uint64_t nPosition, const void* pDonnees, uint32_t nOctets,
                          uint32_t* pnEcrits) = 0;                             // 6
  virtual int32_t bLit(void* pTampon, uint32_t nOctets, uint32_t* pnLus) = 0;  // 7: null count = exact read
  // CKVFileTextes reads on with bLit right after this call, so the position must be left behind
  // the bytes read.
  virtual int32_t bLitA(uint64_t nPosition, void* pTampon, uint32_t nOctets, uint32_t* pnLus) = 0;  // 8
  virtual int32_t bPositionne(int64_t nDeplacement, uint32_t nOrigine) = 0;  // 9: 0 start, 1 current, 2 end
  virtual int64_t nGetTaille() = 0;                                          // 10
  virtual int64_t nPositionneFin() = 0;                                      // 11
  virtual int32_t bVideTampons() = 0;                                        // 12
  virtual int32_t bTronque(int64_t nDeplacement, uint32_t nMode) = 0;  // 13: 0 from the start, 1 from the end
  virtual int32_t bAgrandit(uint64_t nOctets) = 0;                     // 14
  virtual int32_t bPrintf(const char* pszFormat, ...);                 // 15
  virtual int32_t bVPrintf(const char* pszFormat, va_list pArguments) = 0;  // 16
  virtual int32_t bLitLigne(char* pszLigne, uint32_t nCapacite, int32_t* pbCoupee,
                            uint32_t nOptions) = 0;                           // 17
  virtual int32_t bCopieVers(IXStream* piCible, int64_t nOctets) = 0;         // 18: negative = all the rest
  virtual int32_t bVerrouille(uint64_t nPosition, uint64_t nLongueur) = 0;    // 19
  virtual int32_t bDeverrouille(uint64_t nPosition, uint64_t nLongueur) = 0;  // 20
  virtual int32_t bVerrouilleSansErreur(uint64_t nPosition, uint64_t nLongueur) = 0;    // 21
  virtual int32_t bDeverrouilleSansErreur(uint64_t nPosition, uint64_t nLongueur) = 0;  // 22
  virtual const char* pszGetNom() = 0;                                                  // 23
  virtual int64_t nGetPosition() = 0;                                                   // 24
  virtual int32_t bEstOuvert() = 0;                                                     // 25
  virtual CXError* pclGetErreur() { return m_pclErreur; }                               // 26
  virtual CXError* pclGetErreurBis() { return m_pclErreur; }                            // 27
  virtual int32_t bSetNom(const char* pszNom) = 0;                                      // 28
  virtual int32_t bLitLigneUnicode(char16_t* pwszLigne, uint32_t nCapacite, int32_t* pbCoupee,
                                   uint32_t nOptions) = 0;                     // 29
  virtual uint32_t nGetModeAcces() = 0;                                        // 30
  virtual int32_t bGetCheminVolume(char* pszChemin) = 0;                       // 31: at least 260 characters
  virtual int32_t bVerrouilleFichier(int32_t bVerrou, int32_t bExclusif) = 0;  // 32
  virtual const char* pszLitLigneTamponnee(char* pszLigne, uint32_t nCapacite, CXSz* pszLongue,
                                           const char* pszSeparateur) = 0;  // 33
  virtual int32_t bReserve(uint64_t nTaille) = 0;                           // 34
  // Empty slots: an operation that takes one over leaves the numbers of the others as they are.
  virtual void Reserve1() {}                                                // 35
  virtual void Reserve2() {}
  virtual void Reserve3() {}
  virtual void Reserve4() {}
  virtual void Reserve5() {}
  virtual void Reserve6() {}
  virtual void Reserve7() {}  // 41

  // A copy would release an error object for which it holds no reference.
  IXStream(const IXStream&) = delete;
  IXStream& operator=(const IXStream&) = delete;
  void AjouteReference() { ++m_nReferences; }

 protected:
  // The stream holds one reference to its error object. A holder with a reference of its own, such
  // as CXStreamDelegue, can still read the report when the stream is gone.
  IXStream() : m_pclErreur(new CXError) { m_pclErreur->AjouteReference(); }
  // Protected and not virtual: a delete through IXStream* does not compile, so a counted stream
  // goes through the Detruit of its actual class.
  ~IXStream() { m_pclErreur->Release(); }

  int32_t m_nReferences = 0;
  CXError* m_pclErreur;
};
// Three members of 4 bytes: the pointer to the virtual table, the count and the error pointer.
// This holds only where pointers have 32 bits.
static_assert(sizeof(IXStream) == 12);
