// Texts in other encodings, and numbers read from texts.

#include "builtins/texts/Textes.h"
#include "foundation/strings/Conversions.h"
#include "foundation/strings/locale/Locale.h"
#include "foundation/strings/locale/Nations.h"
#include "platform/codepages.h"
#include "platform/processor.h"
#include "values/numbers/Numerique.h"

namespace {

constexpr uint32_t kAlphabetCourant = 255, kAlphabetDefaut = 127;
constexpr uint32_t kPageWindows = 1252;

/// Programs name an alphabet, or the code page itself.
uint32_t nPage(uint32_t nAlphabet) {
  if (nAlphabet == 3 || nAlphabet == kAlphabetCourant) nAlphabet = nGetCharsetCourant();
  if (nAlphabet == kAlphabetDefaut) nAlphabet = 0;
  const uint32_t nTrouvee = nCharsetVersCodePage(nAlphabet);
  return nTrouvee ? nTrouvee : nAlphabet;
}

CXChaine Oem(const char* pszTexte, void (*pfnConversion)(char*, size_t)) {
  std::string texte = pszTexte;
  pfnConversion(texte.data(), texte.size());
  return Texte(texte, zqChaîne).texte;
}

STexteType VersUnicode(SAppelMoteur&, const STexteType& texte, uint32_t nAlphabet, uint32_t) {
  STexteType resultat{{}, zqChaîneUnicode};
  const int nReponse = texte.wType == zqBuffer
                           ? nMultiByteVersChaineUnicode(resultat.texte, texte.texte.pszTexte(),
                                                         texte.texte.nLongueur(), nPage(nAlphabet))
                           : CXChaine::nVersUnicode(resultat.texte, texte.texte, nPage(nAlphabet));
  return nReponse < CR_MEMOIRE ? resultat : TexteEOT(zqChaîneUnicode);
}

STexteType VersAnsi(SAppelMoteur&, const STexteType& texte, uint32_t nAlphabet, const STexteType& defaut,
                    uint32_t) {
  const uint32_t nPageCode = nPage(nAlphabet);
  const char* const pszDefaut =
      defaut.texte.bEstVide() || nPageCode == platform::kPageUtf8 ? nullptr : defaut.texte.pszTexte();
  STexteType resultat{{}, texte.wType == zqBuffer ? zqBuffer : zqChaîne};
  const int nReponse = texte.wType == zqBuffer
                           ? CXChaine::nVersOctets(resultat.texte, texte.texte, nPageCode, pszDefaut)
                           : CXChaine::nVersAnsi(resultat.texte, texte.texte, nPageCode, pszDefaut);
  return nReponse < CR_MEMOIRE ? resultat : TexteEOT(zqChaîne);
}

STexteType VersUTF8(SAppelMoteur&, const STexteType& texte, uint32_t nAlphabet) {
  if (texte.texte.bEstVide()) return {{}, zqChaîne};
  STexteType resultat{{}, zqChaîne};
  const int nReponse = texte.wType == zqChaîneUnicode
                           ? CXChaine::nVersAnsi(resultat.texte, texte.texte, platform::kPageUtf8)
                           : CXChaine::nVersUTF8(resultat.texte, texte.texte.pszTexte(),
                                                 texte.texte.nLongueur(), nPage(nAlphabet));
  return nReponse < CR_MEMOIRE ? resultat : TexteEOT(zqChaîne);
}

STexteType DepuisUTF8(SAppelMoteur&, const STexteType& texte, uint32_t nAlphabet) {
  if (texte.texte.bEstVide()) return {{}, zqChaîne};
  STexteType resultat{{}, zqChaîne};
  const bool bFait = nMultiByteVersChaineUnicode(resultat.texte, texte.texte.pszTexte(),
                                                 texte.texte.nLongueur(), platform::kPageUtf8) < CR_MEMOIRE &&
                     CXChaine::nVersAnsi(resultat.texte, resultat.texte, nPage(nAlphabet)) < CR_MEMOIRE;
  return bFait ? resultat : TexteEOT(zqChaîne);
}

template <class C>
bool bLongueurEn(const C* pTexte, size_t& nLongueur) {
  return platform::guarded([&] {
    for (nLongueur = 0; static_cast<const volatile C&>(pTexte[nLongueur]); ++nLongueur) {
    }
  });
}

/// The text at an address of the program's, which may be wrong.
void Recupere(SAppelMoteur& appel, const void* pAdresse, int32_t nMode) {
  enum { kAnsi, kUnicodeVersAnsi, kUnicode };
  const auto* const pszTexte = static_cast<const char*>(pAdresse);
  const auto* const pwszTexte = static_cast<const char16_t*>(pAdresse);
  STexteType resultat{{}, zqChaîne};
  size_t nLongueur = 0;
  if (nMode == kAnsi) {
    resultat = bLongueurEn(pszTexte, nLongueur) ? Texte(Vue<char>(pszTexte, nLongueur), zqChaîne)
                                                : TexteEOT(zqChaîne);
  } else if (nMode == kUnicodeVersAnsi || nMode == kUnicode) {
    if (!bLongueurEn(pwszTexte, nLongueur)) {
      resultat = TexteEOT(zqChaîne);
    } else if (nMode == kUnicode) {
      resultat = Texte(Vue<char16_t>(pwszTexte, nLongueur), zqChaîneUnicode);
    } else if (nLongueur &&
               nUnicodeVersChaineAnsi(resultat.texte, pwszTexte, nLongueur, kPageWindows) >= CR_MEMOIRE) {
      resultat.texte.Libere();
    }
  }
  constexpr uint32_t kTexteQuelconque = 0x4B;
  RendResultat<kTexteQuelconque>(appel, std::move(resultat));
}

// Numbers

template <class T>
CValeurDynamique Nombre(uint16_t wType, T valeur) {
  CValeurDynamique resultat;
  resultat.SetNative(wType, &valeur);
  return resultat;
}

CValeurDynamique Decimal(const CXChaine& texte) {
  constexpr size_t kChiffresEntier8 = 18;
  std::string_view chiffres = texte.pszTexte();
  const bool bNegatif = chiffres.starts_with('-');
  if (bNegatif) chiffres.remove_prefix(1);
  if (!chiffres.empty() && chiffres.find_first_not_of("0123456789") == chiffres.npos) {
    if (chiffres.size() <= kChiffresEntier8)
      return Nombre(zqEntier_8, int64_t{strtoll(texte.pszTexte(), nullptr, 10)});
    CNumerique numerique;
    if (numerique.nSetTexteA(texte.pszTexte()) < CR_MEMOIRE) {
      int64_t nEntier;
      uint64_t nNonSigne;
      if (numerique.nVersEntier64(nEntier) == CR_OK) return Nombre(zqEntier_8, nEntier);
      if (!bNegatif && numerique.nVersNonSigne64(nNonSigne) == CR_OK)
        return Nombre(zqEntierSansSigne_8, nNonSigne);
      CValeurDynamique resultat;
      resultat.SetNumerique(numerique);
      return resultat;
    }
  }
  CValeurDynamique resultat;
  resultat.SetChaineSz(texte.pszTexte());
  if (resultat.nConvertit(zqRéel_8) >= CR_MEMOIRE) resultat.SetReel8(0);
  return resultat;
}

CValeurDynamique Val(SAppelMoteur&, const STexteType& texte, uint32_t nBase) {
  CXChaine chiffres = texte.texte;
  if (texte.wType == zqChaîneUnicode && CXChaine::nVersAnsi(chiffres, chiffres, kPageWindows) >= CR_MEMOIRE) {
    throw std::bad_alloc();
  }
  if (nBase == 10) return Decimal(chiffres);
  uint64_t nValeur = 0;
  for (const char c : chiffres.Vue()) {
    const uint32_t nChiffre = c >= '0' && c <= '9'   ? c - '0'
                              : c >= 'a' && c <= 'z' ? c - 'a' + 10
                              : c >= 'A' && c <= 'Z' ? c - 'A' + 10
                                                     : UINT32_MAX;
    if (nChiffre >= nBase) break;
    nValeur = nValeur * nBase + nChiffre;
  }
  return nValeur <= INT32_MAX ? Nombre(zqEntier_4, static_cast<int32_t>(nValeur))
                              : Nombre(zqEntier_8, nValeur);
}

}  // namespace

ENTREE(AnsiVersOem_1, [](SAppelMoteur&, const char* pszTexte) { return Oem(pszTexte, platform::to_oem); })
ENTREE(OemVersAnsi_1, [](SAppelMoteur&, const char* pszTexte) { return Oem(pszTexte, platform::from_oem); })

ENTREE(AnsiVersUnicode_1, [](SAppelMoteur& appel, const STexteType& texte) {
  return VersUnicode(appel, texte, kAlphabetCourant, 0);
})
ENTREE(AnsiVersUnicode_2, [](SAppelMoteur& appel, const STexteType& texte, uint32_t nAlphabet) {
  return VersUnicode(appel, texte, nAlphabet, 0);
})
ENTREE(AnsiVersUnicode_3, VersUnicode)
ENTREE(UnicodeVersAnsi_1, [](SAppelMoteur& appel, const STexteType& texte) {
  return VersAnsi(appel, texte, kAlphabetCourant, {}, 0);
})
ENTREE(UnicodeVersAnsi_2, [](SAppelMoteur& appel, const STexteType& texte, uint32_t nAlphabet) {
  return VersAnsi(appel, texte, nAlphabet, {}, 0);
})
ENTREE(UnicodeVersAnsi_3,
       [](SAppelMoteur& appel, const STexteType& texte, uint32_t nAlphabet, const STexteType& defaut) {
         return VersAnsi(appel, texte, nAlphabet, defaut, 0);
       })
ENTREE(UnicodeVersAnsi_4, VersAnsi)
ENTREE(ChaîneVersUTF8_1,
       [](SAppelMoteur& appel, const STexteType& texte) { return VersUTF8(appel, texte, kAlphabetCourant); })
ENTREE(ChaîneVersUTF8_2, VersUTF8)
ENTREE(UTF8VersChaîne_1, [](SAppelMoteur& appel, const STexteType& texte) {
  return DepuisUTF8(appel, texte, kAlphabetCourant);
})
ENTREE(UTF8VersChaîne_2, DepuisUTF8)
ENTREE(ChaîneRécupère_1, Recupere)

ENTREE(Val_1, [](SAppelMoteur& appel, const STexteType& texte) { return Val(appel, texte, 10); })
ENTREE(Val_2, [](SAppelMoteur& appel, const STexteType& texte, const char* pszBase) {
  const char c = *pszBase | 0x20;
  return Val(appel, texte, c == 'x' ? 16 : c == 'o' ? 8 : 10);
})
ENTREE(Val_3, Val)
