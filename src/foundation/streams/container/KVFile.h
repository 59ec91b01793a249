#pragma once

#include "foundation/streams/container/StreamDelegue.h"

/// The header in front of the system's own files.
struct SEnteteKV {
  uint32_t nSignature;
  uint32_t nTaille;
  uint32_t nType;
  uint16_t wZero;
  uint8_t nMajeure;
  uint8_t nMineure;
  uint16_t wMot;
  uint16_t wLangue;
};
static_assert(sizeof(SEnteteKV) == 20);
constexpr uint32_t kSignatureKV = 0x565242;  // "BRV" and a NUL

/// The minor version of the headers written. A writer with one of its own sets it for that time.
extern constinit thread_local uint8_t gnVersionMineureEntete;

/// A file of the system: a header that tells its type, then the content. Reports are in the error object of
/// the stream.
class CKVFile : public CXStreamDelegue {
 public:
  // After the operations of the stream. Positions are moved behind the header.
  virtual int32_t bLitEntete(uint64_t& nPosition);                         // 43
  virtual int32_t bEcritEnteteDefaut(uint64_t& nPosition);                 // 44
  virtual int32_t bEcritEntete(uint64_t& nPosition, SEnteteKV& stEntete);  // 45

  explicit CKVFile(uint32_t nType = 0) : m_nType(nType) {}  // 0: any
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }

  /// Writes the header of a new file, or of any with bNouvelEntete, and reads the one of an existing file.
  bool bOuvre(const char* pszNom, uint32_t nAcces, uint32_t nPartage, uint32_t nCreation,
              uint32_t nOptions = 0, uint16_t wMot = 0, bool bNouvelEntete = false);

  uint32_t nGetType() const { return m_nType; }
  const SEnteteKV& Entete() const { return m_stEntete; }  // the last one read or written

 private:
  template <class... T>
  bool bRefuse(const char* pszInfoDev, uint32_t nAttendu, uint32_t nLu, uint32_t nMessage, T... inserts);

  uint32_t m_nType;
  SEnteteKV m_stEntete{};
};

/// A result file of the profiler.
class CKVFileProfileur final : public CKVFile {
 public:
  CKVFileProfileur() : CKVFile(0x110001) {}
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }
};
