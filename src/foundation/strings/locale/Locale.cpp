#include "foundation/strings/locale/Locale.h"

#include <numeric>

#include "platform/collation.h"
#include "platform/formats.h"

namespace {

template <class Valeur>
using Table = std::array<Valeur, 256>;

/// What the engine adds to the character tables of the system layer.
struct TablesDefaut {
  Table<uint8_t> tabClasses;
  Table<uint8_t> tabTextes;
  Table<uint8_t> tabIdentifiants;
  SEnregistrementLocale locale;

  TablesDefaut()
      : locale{platform::upper_table(), platform::lower_table(),  platform::accentless_table(),
               tabClasses.data(),       platform::weight_table(), platform::kLocaleUser} {
    for (int c = 0; c < 256; ++c) {
      tabClasses[c] = nClasse(c);
      tabTextes[c] = locale.pSansAccent[locale.pMajuscules[c]];
      tabIdentifiants[c] = nIdentifiant(c);
    }
  }

  uint8_t nClasse(uint8_t c) const {
    constexpr std::string_view blancs = "\t\n\r \xA0";
    constexpr std::string_view sansClasse("\0\x83\x99ª²³¹º¼½¾ß", 12);
    if (platform::is_digit(c)) return CC_CHIFFRE;
    if (blancs.find(c) != blancs.npos) return CC_BLANC | CC_SYMBOLE;
    if (sansClasse.find(c) != sansClasse.npos) return 0;
    const bool bMinuscule = locale.pMajuscules[c] != c;
    if (!bMinuscule && locale.pMinuscules[c] == c) return CC_SYMBOLE;
    return (bMinuscule ? CC_MINUSCULE : 0) | (locale.pSansAccent[c] != c ? CC_ACCENTUEE : 0);
  }

  uint8_t nIdentifiant(uint8_t c) const {
    constexpr std::string_view inchanges = "×÷Þþß";
    if (c >= 0x80 && (c < 0xC0 || inchanges.find(c) != inchanges.npos)) return c;
    const auto cPlie = static_cast<char>(tabTextes[c]);
    return cPlie == 'Æ' ? 'A' : cPlie == 'Ð' ? 'D' : cPlie;
  }
};

const TablesDefaut& Tables() {
  static const TablesDefaut tables;
  return tables;
}

std::atomic<IFournisseurLocale*> gpiFournisseur;
std::atomic<const SEnregistrementLocale*> gpLocaleCourante;
std::atomic<uint32_t> gnCharsetCourant;

/// A record with its tables, filled from the system's mappings and order.
struct LocaleConstruite : SEnregistrementLocale {
  Table<uint8_t> tabMajuscules;
  Table<uint8_t> tabMinuscules;
  Table<uint8_t> tabSansAccent;
  Table<uint8_t> tabClasses;
  Table<uint16_t> tabPoids;

  explicit LocaleConstruite(uint32_t nLCIDVoulu) {
    static_cast<SEnregistrementLocale&>(*this) = {tabMajuscules.data(), tabMinuscules.data(),
                                                  tabSansAccent.data(), tabClasses.data(),
                                                  tabPoids.data(),      nLCIDVoulu};
    const bool bConnue = platform::compare(nLCID, 0, "a", 1, "a", 1) != 0;
    const uint32_t nLocale = bConnue ? nLCID : platform::kLocaleUser;
    RemplitTable(nLocale, platform::kMapUpper | platform::kMapLinguistic, tabMajuscules);
    RemplitTable(nLocale, platform::kMapLower | platform::kMapLinguistic, tabMinuscules);
    RemplitTable(nLocale, platform::kMapDropAccents, tabSansAccent);
    RemplitClasses(nLocale);
    RemplitPoids(nLocale);
  }

  static void RemplitTable(uint32_t nLocale, uint32_t nOptions, Table<uint8_t>& table) {
    for (int i = 0; i < 256; ++i) {
      const char c = static_cast<char>(i);
      char szResultat[4];
      const int n = platform::map(nLocale, nOptions, &c, 1, szResultat, sizeof szResultat);
      table[i] = n > 0 ? szResultat[0] : c;
    }
  }

  void RemplitClasses(uint32_t nLocale) {
    for (int i = 0; i < 256; ++i) {
      const char c = static_cast<char>(i);
      char szResultat[4];
      const bool bSymbole =
          c && platform::map(nLocale, platform::kMapDropSymbols, &c, 1, szResultat, sizeof szResultat) == 0;
      tabClasses[i] = (platform::is_digit(c) ? CC_CHIFFRE : 0) | (tabMajuscules[i] != i ? CC_MINUSCULE : 0) |
                      (tabSansAccent[i] != i ? CC_ACCENTUEE : 0) | (bSymbole ? CC_SYMBOLE : 0);
    }
  }

  /// The weight of a character is the number of those before it; that of the last one is fixed.
  void RemplitPoids(uint32_t nLocale) {
    const auto bAvant = [nLocale](char a, char b) {
      return platform::compare(nLocale, 0, &a, 1, &b, 1) == 1;
    };
    std::array<uint8_t, 255> tabOrdre;
    std::iota(tabOrdre.begin(), tabOrdre.end(), uint8_t());
    std::ranges::sort(tabOrdre, bAvant);
    for (size_t i = 0; i < tabOrdre.size(); ++i) {
      const bool bEgal = i > 0 && !bAvant(tabOrdre[i - 1], tabOrdre[i]);
      tabPoids[tabOrdre[i]] = bEgal ? tabPoids[tabOrdre[i - 1]] : i;
    }
    tabPoids[255] = 255;
  }
};

}  // namespace

const SEnregistrementLocale& LocaleDefaut() {
  return Tables().locale;
}

const SEnregistrementLocale& LocaleCourante() {
  IFournisseurLocale* piFournisseur = gpiFournisseur;
  const SEnregistrementLocale* pLocale =
      piFournisseur ? piFournisseur->pGetLocale() : gpLocaleCourante.load();
  return pLocale ? *pLocale : LocaleDefaut();
}

const uint8_t* pPliageTextes() {
  return Tables().tabTextes.data();
}

const uint8_t* pPliageIdentifiants() {
  return Tables().tabIdentifiants.data();
}

SEnregistrementLocale* pCreeEnregistrementLocale(uint32_t nLCID) {
  return new (std::nothrow) LocaleConstruite(nLCID);
}

void LibereEnregistrementLocale(SEnregistrementLocale* pLocale) {
  delete static_cast<LocaleConstruite*>(pLocale);
}

void SetFournisseurLocale(IFournisseurLocale* piFournisseur) {
  gpiFournisseur = piFournisseur;
}

void SetLocaleCourante(uint32_t nCharset, const SEnregistrementLocale* pLocale) {
  gnCharsetCourant = nCharset;
  gpLocaleCourante = pLocale;
}

uint32_t nGetCharsetCourant() {
  constexpr uint32_t kCharsetDefaut = 127;
  IFournisseurLocale* piFournisseur = gpiFournisseur;
  const uint32_t nCharset = piFournisseur ? piFournisseur->nGetCharset() : gnCharsetCourant.load();
  return nCharset == kCharsetDefaut ? 0 : nCharset;
}
