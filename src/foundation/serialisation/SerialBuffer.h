#pragma once

#include <cstdint>
#include <cstring>
#include <span>

#include "foundation/Operations.h"
#include "foundation/serialisation/Brouilleur.h"

class CXSz;
class IXStream;

/// The growable block in which every record of the engine's own formats is written and read: numbers, bytes
/// and texts at a position, and blocks that begin with their size, so that an older reader skips what it does
/// not know.
///
/// The part after a plain prefix can be compressed and scrambled: the content is then encoded, and the first
/// access that reaches into that part makes it plain again.
///
/// Reading past the end, or in content that does not decode, gives 0, null or false and never touches
/// anything outside. Writing throws std::bad_alloc when memory is short; the content stays as it was.
class CXSerialBuffer {
 public:
  // The operation table and the fields down to the position are shared with component modules.
  virtual void Detruit(uint32_t nDrapeaux) { DetruitObjet(this, nDrapeaux); }  // 0
  virtual int32_t Release();                                                   // 1
  virtual void Alloue(uint32_t nOctets);    // 2: a fresh block of so many bytes, which the caller fills
  virtual void Realloue(uint32_t nOctets);  // 3: the capacity; not below the size
  virtual void Libere();                    // 4
  virtual void Reserve5() {}                // 5 to 10: the transforms need nothing beforehand
  virtual void Reserve6() {}
  virtual void Reserve7() {}
  virtual void Reserve8() {}
  virtual void Reserve9() {}
  virtual void Reserve10() {}

  CXSerialBuffer() = default;
  explicit CXSerialBuffer(uint32_t nOctets) { Alloue(nOctets); }
  CXSerialBuffer(const void* pOctets, uint32_t nOctets);  // a copy, positioned at its start
  ~CXSerialBuffer();
  CXSerialBuffer(const CXSerialBuffer&) = delete;
  CXSerialBuffer& operator=(const CXSerialBuffer&) = delete;
  void AjouteReference() { ++m_nReferences; }

  // Writing at the position.
  void Ecrit(const void* pOctets, uint32_t nOctets) {
    if (nOctets) memcpy(pAvance(nOctets), pOctets, nOctets);
  }
  CXSerialBuffer& __FluxEcritU16(uint16_t nValeur) { return EcritNombre(nValeur); }
  CXSerialBuffer& __FluxEcritU32(uint32_t nValeur) { return EcritNombre(nValeur); }
  CXSerialBuffer& Ecrit64(uint64_t nValeur) { return EcritNombre(nValeur); }
  void EcritSz(const char* pszTexte);  // with its NUL; null as an empty text
  CXSerialBuffer& EcritCXSz(const CXSz& szTexte);
  bool EcritDepuisBuffer(CXSerialBuffer& source, uint32_t nOctets);  // false, nothing done: it has fewer left

  // Reading at the position. A number that is not there reads as 0 and moves to the end of the content.
  uint32_t nLit(void* pDestination, uint32_t nOctets);  // as many as are left
  [[nodiscard]] bool bLitExact(void* pDestination, uint32_t nOctets) {
    if (!bPeutLire(nOctets)) return false;
    if (nOctets) memcpy(pDestination, m_pPosition, nOctets);
    m_pPosition += nOctets;
    return true;
  }
  CXSerialBuffer& __FluxLitU16(uint16_t& nValeur) { return LitNombre(nValeur); }
  CXSerialBuffer& __FluxLitU32(uint32_t& nValeur) { return LitNombre(nValeur); }
  CXSerialBuffer& Lit64(uint64_t& nValeur) { return LitNombre(nValeur); }
  const char* pszLitSz();                  // in place; null, and the end of the content, when it has no NUL
  CXSerialBuffer& LitCXSz(CXSz& szTexte);  // a text without NUL ends with the content
  bool LitBuffer(CXSerialBuffer& source);  // this content becomes the bytes that follow their 32-bit count

  // Size and position.
  const uint8_t* pContenu() const { return m_pBloc; }  // as it is, plain or encoded
  uint32_t nTaille() const { return m_nTaille; }
  uint32_t nPosition() const { return static_cast<uint32_t>(m_pPosition - m_pBloc); }
  uint32_t nReste() const {
    return m_nEncodage == EN_CODE_ILLISIBLE ? nResteClair() : m_nTaille - nPosition();
  }
  void SetPosition(uint32_t nPosition);                      // at most the end of the content
  void Positionne(uint32_t nOrigine, int32_t nDeplacement);  // 0 start, 1 current, 2 end; grows the content
  uint32_t Rembobine();           // plain, at its start; the size, 0 when it does not decode
  uint32_t nEncodeEtRembobine();  // the same, encoded
  void SetTaille(uint32_t nOctets);
  void CopieContenu(CXSerialBuffer& source);  // keeps its own settings; both end at their start
  void Copie(CXSerialBuffer& source);         // with the source's settings

  // Blocks: a 32-bit size that counts itself, then the content.
  uint32_t DebutBloc();                   // answers the block's start, for EcritTailleBloc
  void EcritTailleBloc(uint32_t nDebut);  // ends the block at the position
  /// Answers where the block ends, for SetPosition: never before its content nor past the end of the buffer.
  uint32_t nLitTailleBloc(uint32_t* pnTaille = nullptr);

  // A header of three numbers that stays plain: its size, the version, the oldest version of a reader.
  void EcritEnteteVersion(uint32_t nVersion, uint32_t nVersionRequise);
  /// 0: accepted. 1: too short. 2: malformed. -1: wants a newer reader. -2: older than the lowest version.
  int32_t nLitEnteteVersion(uint32_t nVersionLecteur, uint32_t nVersionMinimale,
                            uint32_t* pnVersion = nullptr, uint32_t* pnVersionRequise = nullptr);
  int32_t nLitEnteteVersionDebut(uint32_t nVersionLecteur, uint32_t nVersionMinimale,
                                 uint32_t* pnVersion = nullptr, uint32_t* pnVersionRequise = nullptr);

  // Transforms. A change of the settings first makes the content plain. Only content that was received before
  // any transform was set stays as it is: the settings then say how it was written.
  void Encode();
  bool Decode();  // false: damaged, or written with another key; the content stays encoded
  bool bEncode() const { return m_nEncodage != EN_CLAIR; }
  void SetCompression(bool bActive);
  void SetModeBrouillage();                               // on, with the built-in key unless it is on already
  void SetCle(const char* pszCle);                        // turns scrambling on; null: the built-in key
  void ChangeCle(const char* pszCle);                     // only while scrambling is on
  void ChangeEtatCle(const uint8_t* pEtat);               // the same with a key state of 16 bytes
  void SetDebutTransforme(uint32_t nDebut);               // the length of the plain prefix
  void EcritCode(const void* pOctets, uint32_t nOctets);  // bytes that are encoded already

  // Files. Reports are in the stream's error object.
  [[nodiscard]] bool bEcritDansStream(IXStream& stream, uint64_t nPosition, uint32_t* pnEcrits = nullptr);
  /// Replaces the content by encoded bytes; without a count exactly so many must be there.
  [[nodiscard]] bool bLitDepuisStream(IXStream& stream, uint64_t nPosition, uint32_t nOctets,
                                      uint32_t* pnLus = nullptr);
  /// Adds encoded bytes from the stream's own position.
  [[nodiscard]] bool bLitCodeDepuisStream(IXStream& stream, uint32_t nOctets, uint32_t* pnLus = nullptr);

 private:
  enum Encodage : uint32_t { EN_CLAIR, EN_CODE, EN_CODE_ILLISIBLE };

  template <class T>
  CXSerialBuffer& EcritNombre(T nValeur) {
    memcpy(pAvance(sizeof nValeur), &nValeur, sizeof nValeur);
    return *this;
  }
  template <class T>
  CXSerialBuffer& LitNombre(T& nValeur) {
    if (!bLitExact(&nValeur, sizeof nValeur)) {
      nValeur = 0;
      m_pPosition = m_pBloc + m_nTaille;
    }
    return *this;
  }

  /// Room for so many bytes at the position, which moves behind them.
  uint8_t* pAvance(uint32_t nOctets) {
    if (m_nEncodage != EN_CLAIR && bAtteintCode(nOctets)) Decode();
    return pAvanceBrut(nOctets);
  }
  uint8_t* pAvanceBrut(uint32_t nOctets) {
    if (nOctets > m_nCapacite - nPosition()) Agrandit(static_cast<uint64_t>(nPosition()) + nOctets);
    uint8_t* pPlace = m_pPosition;
    m_pPosition += nOctets;
    if (nPosition() > m_nTaille) m_nTaille = nPosition();
    return pPlace;
  }
  bool bPeutLire(uint32_t nOctets) {
    if (m_nEncodage != EN_CLAIR && bAtteintCode(nOctets) && !Decode()) return false;
    return nOctets <= m_nTaille - nPosition();
  }
  uint32_t nResteClair() const;
  bool bAtteintCode(uint32_t nOctets) const {
    return static_cast<uint64_t>(nPosition()) + nOctets > m_nDebutTransforme;
  }
  void Agrandit(uint64_t nCapacite);
  void Vide();
  void AvantReglage();
  void MarqueCode();
  std::span<uint8_t> Transforme() const;  // what lies behind the plain prefix
  void RemplaceTransforme(std::span<const uint8_t> octets);
  bool bDecompresse();
  template <class Lecture>
  bool bRecoit(uint32_t nOctets, uint32_t* pnLus, Lecture bLitBloc);

  int32_t m_nReferences = 0;
  uint32_t m_nModeBrouillage = 0;
  uint32_t m_nModeCompression = 0;
  uint32_t m_bBrouille = 0;  // what the encoded content is known to have been written with
  uint32_t m_bCompresse = 0;
  uint32_t m_nEncodage = EN_CLAIR;
  uint32_t m_nCapacite = 0;
  uint32_t m_nTaille = 0;
  uint32_t m_nDebutTransforme = 0;
  uint32_t m_nPas = 100;  // the least growth
  uint8_t* m_pBloc = nullptr;
  uint8_t* m_pPosition = nullptr;
  CXBrouilleur m_brouilleur;  // with the key
};
static_assert(sizeof(CXSerialBuffer) == 76);

using CXSerialBufferEx = CXSerialBuffer;
