#pragma once

#include <cstdint>

/// Classes of characters: bits of a locale's class table.
enum ClasseCaractere : uint8_t {
  CC_CHIFFRE = 1,
  CC_MINUSCULE = 2,
  CC_ACCENTUEE = 4,
  CC_SYMBOLE = 8,  // neither letter nor digit
  CC_BLANC = 16,
};

/// The character tables that comparisons and foldings of 8-bit texts go by. Shared with component modules.
struct SEnregistrementLocale {
  const uint8_t* pMajuscules;
  const uint8_t* pMinuscules;
  const uint8_t* pSansAccent;
  const uint8_t* pClasses;
  const uint16_t* pPoids;  // sort weights
  uint32_t nLCID;
};
static_assert(sizeof(SEnregistrementLocale) == 24);

/// Option of comparisons and foldings: the current locale instead of the default one.
constexpr uint32_t kLocaleCourante = 0x10000000;

const SEnregistrementLocale& LocaleDefaut();
const SEnregistrementLocale& LocaleCourante();
inline const SEnregistrementLocale& Locale(uint32_t nOptions) {
  return nOptions & kLocaleCourante ? LocaleCourante() : LocaleDefaut();
}

/// Upper case without accents, for texts and for identifiers (which also fold Æ and Ð). 256 entries.
const uint8_t* pPliageTextes();
const uint8_t* pPliageIdentifiants();

/// The tables of another locale, for the host, which frees them after publishing others.
SEnregistrementLocale* pCreeEnregistrementLocale(uint32_t nLCID);
void LibereEnregistrementLocale(SEnregistrementLocale* pLocale);

/// Gives the character set and the locale of the moment, when the host installs one.
struct IFournisseurLocale {
  virtual int32_t nReserve0() = 0;
  virtual uint32_t nGetCharset() = 0;  // 1
  virtual int32_t nReserve2() = 0;
  virtual const SEnregistrementLocale* pGetLocale() = 0;  // 3

 protected:
  ~IFournisseurLocale() = default;
};
void SetFournisseurLocale(IFournisseurLocale* piFournisseur);

/// What holds without a provider. Null: the default locale.
void SetLocaleCourante(uint32_t nCharset, const SEnregistrementLocale* pLocale);

uint32_t nGetCharsetCourant();
