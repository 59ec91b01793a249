#pragma once

#include <memory>
#include <string>

#include "foundation/streams/ObjectStream.h"
#include "foundation/strings/Sz.h"

/// An element of an archive read as a stream of its own, through a file handle of its own. Once the archive
/// is closed every operation fails.
class CXKVLElement final : public IElementStream {
 public:
  struct SElement {
    std::weak_ptr<void> pOuverture;  // expires when the archive closes
    std::string nomArchive, nom, nomPhysique;
    IXStream* piFlux;  // of an archive that is no file, else null
    uint64_t nDebut;
    uint32_t nTaille;
  };
  explicit CXKVLElement(SElement element);  // with one reference
  ~CXKVLElement() { m_piFlux->Release(); }

  int32_t Release() override;
  int32_t AddRef() override { return ++m_nReferences; }
  int32_t bOuvre(CXError* pclErreur, const char* pszNom, uint32_t, uint32_t, uint32_t, uint32_t,
                 int32_t*) override;
  void Ferme() override;
  int32_t bRouvre(CXError* pclErreur, uint32_t, uint32_t, uint32_t, uint32_t) override;
  int32_t bRead(CXError* pclErreur, void* pTampon, uint32_t nOctets, uint32_t* pnLus) override {
    return bReadAt(pclErreur, m_nPosition, pTampon, nOctets, pnLus);
  }
  int32_t bReadAt(CXError* pclErreur, uint64_t nPosition, void* pTampon, uint32_t nOctets,
                  uint32_t* pnLus) override;
  int32_t bSeek(CXError* pclErreur, int64_t nDeplacement, uint32_t nOrigine) override;  // not to the very end
  int64_t nGetTaille(CXError* pclErreur) override;
  int64_t nPositionneFin(CXError* pclErreur) override { return nGetTaille(pclErreur); }
  int32_t bLitLigne(CXError* pclErreur, char* pszLigne, uint32_t nCapacite, int32_t* pbCoupee,
                    uint32_t nOptions) override;
  const char* pszGetNom() override { return m_szNom.psz(); }
  int64_t nGetPosition() override { return m_nPosition; }
  CXError* pclGetErreur() override { return m_piFlux->pclGetErreur(); }
  int32_t bEstOuvert() override { return m_piFlux->bEstOuvert(); }

 private:
  bool bAttache(CXError* pclErreur);
  bool bEchecFlux(CXError* pclErreur);
  void DecritHorsElement(CXError& erreur, uint32_t nMessage, const char* pszOperation);

  int32_t m_nReferences = 1;
  SElement m_element;
  IXStream* m_piFlux;
  uint64_t m_nPosition = 0;
  CXSz m_szNom;  // given at the last opening
};
