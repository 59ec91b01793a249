#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "values/numbers/EntierLarge.h"

struct SMonetaire;

/// What the operations of numerics answer: 0, or these bits together.
enum StatutNumerique : int32_t {
  SN_ARRONDI = 1,      // digits were dropped
  SN_DEPASSEMENT = 2,  // the result does not fit and was cut to its width
  SN_REFUS = 4,        // division by zero, or a negative value for an unsigned integer: nothing is written
};

/// How a numeric is written; by default with all its decimals.
struct SFormatNumerique {
  enum : uint16_t { GAUCHE = 1, ZEROS = 2, PLUS = 8, GROUPES = 16 };

  uint16_t wDrapeaux = GAUCHE;
  char cConversion = 'f';  // d, e, o or x, in either case; any other letter: fixed-point
  int32_t nLargeur = 0;
  int32_t nPrecision = -1;  // decimals; -1: all
};
static_assert(sizeof(SFormatNumerique) == 12 && offsetof(SFormatNumerique, nLargeur) == 4);

/// A decimal number of up to 38 digits: mantissa x 10^-scale. A value of type 13 owns one of the pool
/// (AllocateurNumerique.h); others may live anywhere.
///
/// Digits that find no place are dropped toward minus infinity, those of products toward zero. The virtual
/// operations are called by component modules: their order is fixed.
class CNumerique final {
 public:
  static constexpr int32_t kPrecisionMax = 38;

  explicit CNumerique(int32_t nPrecision = kPrecisionMax, int32_t nEchelle = 0) {
    SetFormat(nPrecision, nEchelle);
  }

  virtual void* pGetMantisse() { return &m_nMantisse; }  // 0
  virtual int32_t nGetTailleMantisse() const;            // 1: bytes that hold the digits of the precision
  virtual void SetMantisse(int32_t nPrecision, int32_t nEchelle, const void* pOctets);  // 2: as nImporte
  virtual void CopieMantisseUtile(void* pOctets) const;  // 3: nGetTailleMantisse() bytes
  virtual void CopieMantisse(void* pOctets) const;       // 4: 16 bytes
  virtual void EcritCompact(void* pOctets) const;        // 5: 18 bytes: u8 precision, u8 scale, mantissa
  virtual void LitCompact(const void* pOctets);          // 6
  virtual int32_t nEcritCleTri(void* pOctets) const;     // 7: 32 bytes; keys compare like their values
  virtual int32_t nLitCleTri(const void* pOctets);       // 8: at this numeric's scale
  virtual void Affecte(const CNumerique& source) { *this = source; }  // 9
  /// 10: a text of at most nTaille - 1 characters and a NUL; the end of one that is longer.
  virtual int32_t nFormate(char* pszTampon, const SFormatNumerique& stFormat, int32_t nTaille) const;
  virtual int32_t nValeurAbsolue();               // 11
  virtual int32_t nArrondit(int32_t nDecimales);  // 12: half up
  virtual int32_t nSetEchelle(int32_t nEchelle);  // 13
  virtual int32_t nPartieDecimale();              // 14: without its sign
  virtual int32_t nVersDecimal96(uint32_t& nBas, uint32_t& nMilieu, uint32_t& nHaut, int32_t& bNegatif,
                                 uint8_t& nEchelle) const;  // 15
  virtual int32_t nOppose();                                // 16
  virtual int32_t nGetGenre() const { return 6; }           // 17
  virtual int32_t nSetTexteA(const char* pszTexte);         // 18: null reads as empty
  /// 19, 20: native storage. With a precision the bytes of its digits, with precision 0 the compact form. A
  /// value that does not fit is not written and stays as it is.
  virtual int32_t nExporte(void* pOctets, int32_t nPrecision, int32_t nEchelle);
  virtual int32_t nImporte(const void* pOctets, int32_t nPrecision, int32_t nEchelle);
  virtual int32_t nGetPrecision() const { return m_nPrecision; }               // 21
  virtual int32_t nGetEchelle() const { return m_nEchelle; }                   // 22
  virtual int32_t bEstNegatif() const { return m_nMantisse.bNegatif(); }       // 23
  virtual int32_t nSetPrecisionEchelle(int32_t nPrecision, int32_t nEchelle);  // 24: unchanged if too large
  virtual void SetMinimum();                                                   // 25: of the precision's bytes
  virtual void SetMaximum();                                                   // 26
  virtual int32_t nVersReel8(double& fValeur) const;                           // 27
  /// 28: mode 0 rounds half up, 1 down, 2 up when the first dropped digit is not 0.
  virtual int32_t nReduitEchelle(int32_t nEchelle, int32_t nMode);
  virtual int32_t nSetTexteW(const char16_t* pwszTexte);  // 29

  bool bEstNul() const { return m_nMantisse.bNul(); }

  // The result may be one of the operands. The remainder is that of the integer parts.
  static int32_t nAjoute(const CNumerique& a, const CNumerique& b, CNumerique& resultat);
  static int32_t nRetranche(const CNumerique& a, const CNumerique& b, CNumerique& resultat);
  static int32_t nMultiplie(const CNumerique& a, const CNumerique& b, CNumerique& resultat);
  static int32_t nDivise(const CNumerique& a, const CNumerique& b, CNumerique& resultat);
  static int32_t nReste(const CNumerique& a, const CNumerique& b, CNumerique& resultat);
  static int32_t nCompare(const CNumerique& a, const CNumerique& b);  // -1, 0, 1
  int32_t nIncremente();                                              // by one whole unit
  int32_t nDecremente();

  // From integers: the first two keep the scale, the others set precision and scale to those of the integer.
  int32_t nSetEntier64(int64_t nValeur);
  int32_t nSetNonSigne64(uint64_t nValeur);
  int32_t nDepuisEntier64(int64_t nValeur);
  int32_t nDepuisNonSigne64(uint64_t nValeur);

  // The integer part, toward zero.
  int32_t nVersEntier32(int32_t& nValeur) const;
  int32_t nVersEntier64(int64_t& nValeur) const;
  int32_t nVersNonSigne32(uint32_t& nValeur) const;
  int32_t nVersNonSigne64(uint64_t& nValeur) const;
  int32_t nVersReel4(float& fValeur) const;
  int32_t nVersMonetaire(SMonetaire& stValeur) const;

 private:
  void SetFormat(int32_t nPrecision, int32_t nEchelle) {
    m_nEchelle = std::clamp(nEchelle, 0, kPrecisionMax);
    m_nPrecision = std::clamp(nPrecision, m_nEchelle, kPrecisionMax);
  }
  template <bool bRetranche>
  static int32_t nSomme(const CNumerique& a, const CNumerique& b, CNumerique& resultat);
  template <class C>
  int32_t nSetTexte(const C* pTexte);

  int32_t m_nPrecision;  // never below the scale
  int32_t m_nEchelle;
  Entier128 m_nMantisse;  // two's complement
};
static_assert(sizeof(CNumerique) == 28);
