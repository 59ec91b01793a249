// Functions that cut, fill, trim and fold texts.

#include <algorithm>
#include <array>

#include "builtins/texts/Textes.h"
#include "foundation/strings/Conversions.h"
#include "foundation/strings/Sz.h"
#include "foundation/strings/locale/Nations.h"
#include "foundation/strings/locale/Pliage.h"
#include "host/Application.h"
#include "platform/collation.h"

namespace {

constexpr int32_t kJusquALaFin = INT32_MAX;

constexpr std::array<char, 256> Table(std::string_view de, std::string_view vers) {
  std::array<char, 256> tab{};
  for (int i = 0; i < 256; ++i) tab[i] = static_cast<char>(i);
  for (size_t i = 0; i < de.size(); ++i) tab[static_cast<uint8_t>(de[i])] = vers[i];
  return tab;
}
constexpr char kszMinuscules[] = "abcdefghijklmnopqrstuvwxyz", kszMajuscules[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZ";
// Only the accents of French get capitals, and those without accent.
constexpr auto ktabMajuscules =
    Table("abcdefghijklmnopqrstuvwxyzàâäçèéêëìíîïôõöùûü", "ABCDEFGHIJKLMNOPQRSTUVWXYZAAACEEEEIIIIOOOUUU");
constexpr auto ktabMinuscules = Table(kszMajuscules, kszMinuscules);

CXChaine Transpose(const CXChaine& texte, const std::array<char, 256>& tab) {
  std::string resultat(texte.Vue());
  for (char& c : resultat) c = tab[static_cast<uint8_t>(c)];
  return Texte(resultat, zqChaîne).texte;
}

/// Older programs may give negative numbers.
bool bAccepteNegatifs() {
  return gpclApplication->nGetMot12() & 1;
}

uint32_t nCaracteres(const STexteType& texte) {
  return texte.texte.nLongueur() >> (texte.wType == zqChaîneUnicode);
}

/// Counted in characters, as far as there are any.
STexteType Partie(const STexteType& texte, uint32_t nDebut, uint32_t nNombre) {
  const uint32_t nLongueur = nCaracteres(texte);
  nDebut = std::min(nDebut, nLongueur);
  nNombre = std::min(nNombre, nLongueur - nDebut);
  if (nNombre == nLongueur) return texte;
  const bool bLarge = texte.wType == zqChaîneUnicode;
  return Texte(texte.texte.Vue().substr(nDebut << bLarge, nNombre << bLarge), texte.wType);
}

bool bNombreRefuse(SAppelMoteur& appel, int32_t nNombre) {
  if (nNombre >= 0 || bAccepteNegatifs()) return false;
  appel.erreur.SetErreur(1100);
  return true;
}

STexteType Gauche(SAppelMoteur& appel, const STexteType& texte, int32_t nNombre) {
  if (bNombreRefuse(appel, nNombre)) return TexteEOT(zqChaîne);
  return Partie(texte, 0, std::max(nNombre, 0));
}
STexteType Droite(SAppelMoteur& appel, const STexteType& texte, int32_t nNombre) {
  if (bNombreRefuse(appel, nNombre)) return TexteEOT(zqChaîne);
  const uint32_t nLongueur = nCaracteres(texte);
  return Partie(texte, nLongueur - std::min<uint32_t>(std::max(nNombre, 0), nLongueur), nLongueur);
}
STexteType Milieu(SAppelMoteur& appel, const STexteType& texte, int32_t nDebut, int32_t nNombre) {
  if (bNombreRefuse(appel, nNombre)) return TexteEOT(zqChaîne);
  if (nDebut < 0 && !bAccepteNegatifs()) {
    appel.erreur.SetErreur(1101, nDebut);
    return TexteEOT(zqChaîne);
  }
  return Partie(texte, std::max(nDebut, 1) - 1, nNombre < 0 ? kJusquALaFin : nNombre);
}

enum Bouts { kDebut = 1, kFin = 2 };

template <class C>
Vue<C> Rogne(Vue<C> texte, Vue<C> caracteres, int nBouts) {
  if (nBouts & kFin) texte = texte.substr(0, texte.find_last_not_of(caracteres) + 1);
  if (nBouts & kDebut) texte.remove_prefix(std::min(texte.find_first_not_of(caracteres), texte.size()));
  return texte;
}
STexteType RogneBlancs(const STexteType& texte, int nBouts) {
  if (texte.wType == zqChaîneUnicode) {
    return Texte(Rogne(Caracteres<char16_t>(texte.texte), Vue<char16_t>(u" "), nBouts), texte.wType);
  }
  return Texte(Rogne(texte.texte.Vue(), Vue<char>(" "), nBouts), texte.wType);
}

STexteType SansCaractere(SAppelMoteur&, const STexteType& texte, const STexteType& caracteres) {
  constexpr int kBouts = kDebut | kFin;
  if (texte.wType == caracteres.wType || (texte.wType == zqBuffer && caracteres.wType == zqChaîne)) {
    return texte.wType == zqChaîneUnicode
               ? Texte(
                     Rogne(Caracteres<char16_t>(texte.texte), Caracteres<char16_t>(caracteres.texte), kBouts),
                     texte.wType)
               : Texte(Rogne(texte.texte.Vue(), caracteres.texte.Vue(), kBouts), texte.wType);
  }
  if (texte.wType != zqChaîneUnicode || caracteres.wType != zqChaîne) return {{}, texte.wType};
  CXChaine larges;
  if (CXChaine::nVersUnicode(larges, caracteres.texte, nCharsetVersCodePage(nGetCharsetCourant())) >=
      CR_MEMOIRE) {
    return {{}, texte.wType};
  }
  return Texte(Rogne(Caracteres<char16_t>(texte.texte), Caracteres<char16_t>(larges), kBouts), texte.wType);
}

template <class C>
bool bSeparateur(C c) {
  return c == '\\' || c == '/';
}
STexteType CompleteRep(SAppelMoteur&, const STexteType& texte) {
  return AvecCaracteres(
      [&]<class C>(uint16_t wType, Vue<C> caracteres) {
        constexpr C cBlanc = ' ';
        std::basic_string<C> chemin(Rogne(caracteres, Vue<C>(&cBlanc, 1), kDebut | kFin));
        if (!chemin.empty() && !bSeparateur(chemin.back())) chemin += '\\';
        return Texte(chemin, wType);
      },
      texte);
}
STexteType DecompleteRep(SAppelMoteur&, const STexteType& texte) {
  return AvecCaracteres(
      [&]<class C>(uint16_t wType, Vue<C> caracteres) {
        constexpr C cBlanc = ' ';
        Vue<C> chemin = Rogne(caracteres, Vue<C>(&cBlanc, 1), kDebut | kFin);
        if (!chemin.empty() && bSeparateur(chemin.back())) chemin.remove_suffix(1);
        return Texte(chemin, wType);
      },
      texte);
}

/// Exactly that many characters.
STexteType Complete(const STexteType& texte, int32_t nLongueur, char16_t cRemplissage) {
  if (nLongueur <= 0) return {{}, texte.wType};
  return AvecCaracteres(
      [&]<class C>(uint16_t wType, Vue<C> caracteres) {
        std::basic_string<C> resultat(caracteres.substr(0, nLongueur));
        resultat.resize(nLongueur, static_cast<C>(cRemplissage));
        return Texte(resultat, wType);
      },
      texte);
}
STexteType CompleteAvec(SAppelMoteur&, const STexteType& texte, int32_t nLongueur,
                        const STexteType& remplissage) {
  const bool bLarge = texte.wType == zqChaîneUnicode;
  CXChaine converti = remplissage.texte;
  if (bLarge != (remplissage.wType == zqChaîneUnicode) && !converti.bEstVide()) {
    const int nReponse = bLarge ? CXChaine::nVersUnicode(converti, remplissage.texte, nPageCodeCourante())
                                : CXChaine::nVersAnsi(converti, remplissage.texte, nPageCodeCourante());
    if (nReponse >= CR_MEMOIRE) throw std::bad_alloc();
  }
  return Complete(texte, nLongueur,
                  bLarge ? *converti.pwszTexte() : static_cast<uint8_t>(*converti.pszTexte()));
}

STexteType Repete(SAppelMoteur&, const STexteType& texte, int32_t nFois) {
  const std::string_view octets = texte.texte.Vue();
  if (nFois <= 0 || octets.empty()) return {{}, texte.wType};
  if (octets.size() > kTailleRefusee / nFois) throw std::bad_alloc();
  std::string resultat;
  resultat.reserve(octets.size() * nFois);
  while (nFois--) resultat += octets;
  return Texte(resultat, texte.wType);
}

STexteType Inverse(SAppelMoteur&, const STexteType& texte) {
  std::string octets(texte.texte.Vue());
  for (char& c : octets) c = ~c;
  return Texte(octets, texte.wType);
}

STexteType SansAccent(SAppelMoteur&, const STexteType& texte) {
  if (texte.wType == zqChaîneUnicode) {
    const Vue<char16_t> source = Caracteres<char16_t>(texte.texte);
    std::u16string resultat(source.size(), 0);
    if (!source.empty()) {
      resultat.resize(platform::map(platform::kLocaleSystem, platform::kMapDropAccents, source.data(),
                                    source.size(), resultat.data(), resultat.size()));
    }
    return Texte(resultat, texte.wType);
  }
  std::string resultat(texte.texte.Vue());
  const uint8_t* const pSansAccent = LocaleCourante().pSansAccent;
  for (char& c : resultat) c = pSansAccent[static_cast<uint8_t>(c)];
  return Texte(resultat, texte.wType);
}

/// As comparisons prepare it.
STexteType Formate(SAppelMoteur&, const STexteType& texte, uint32_t nOptions) {
  nOptions &= ~OC_CASSE;
  if (texte.wType == zqChaîneUnicode) {
    std::u16string resultat(texte.texte.nLongueur() / 2, 0);
    resultat.resize(nPrepareComparaisonW(Caracteres<char16_t>(texte.texte), nOptions, resultat.data()));
    return Texte(resultat, texte.wType);
  }
  std::string resultat(texte.texte.nLongueur(), 0);
  resultat.resize(nSupprimeEspacesA(texte.texte.Vue(), nOptions, resultat.data()));
  return Texte(resultat, texte.wType);
}

CXChaine Construit(SAppelMoteur& appel, const CXChaine& modele) {
  CXSz szResultat;
  const int32_t nArguments = appel.stContexte.nArguments;
  appel.vm.bFormateArguments(modele.pszTexte(), 2, nArguments, &szResultat, &appel.erreur);
  return CXChaine(szResultat.psz());
}

CXChaine Caract(SAppelMoteur& appel, int32_t nCode) {
  if (nCode < 0 || nCode > 255) {
    appel.erreur.SetErreur(2701, nCode);
    return {};
  }
  const char c = nCode;
  return Texte(Vue<char>(&c, 1), zqChaîne).texte;
}

}  // namespace

ENTREE(Gauche_1, [](SAppelMoteur&, const STexteType& texte) { return RogneBlancs(texte, kFin); })
ENTREE(Gauche_2, Gauche)
ENTREE(Droite_1, [](SAppelMoteur&, const STexteType& texte) { return RogneBlancs(texte, kDebut); })
ENTREE(Droite_2, Droite)
ENTREE(Milieu_1, [](SAppelMoteur& appel, const STexteType& texte, int32_t nDebut) {
  return Milieu(appel, texte, nDebut, kJusquALaFin);
})
ENTREE(Milieu_2, Milieu)

ENTREE(Majuscule_1, [](SAppelMoteur&, const CXChaine& texte) { return Transpose(texte, ktabMajuscules); })
ENTREE(Minuscule_1, [](SAppelMoteur&, const CXChaine& texte) { return Transpose(texte, ktabMinuscules); })
ENTREE(Inverse_1, Inverse)
ENTREE(SansAccent_1, SansAccent)
ENTREE(ChaîneFormate_1, [](SAppelMoteur& appel, const STexteType& texte) { return Formate(appel, texte, 0); })
ENTREE(ChaîneFormate_2, Formate)

ENTREE(Complète_1, [](SAppelMoteur&, const STexteType& texte, int32_t nLongueur) {
  return Complete(texte, nLongueur, ' ');
})
ENTREE(Complète_2, CompleteAvec)
ENTREE(Répète_1, Repete)

ENTREE(SansEspace_1, [](SAppelMoteur&, const STexteType& texte) { return RogneBlancs(texte, kDebut | kFin); })
ENTREE(SansCaractère_1, SansCaractere)
ENTREE(ComplèteRep_1, CompleteRep)
ENTREE(DécomplèteRep_1, DecompleteRep)

ENTREE(ChaîneConstruit_1, Construit)
ENTREE(Caract_1, Caract)
ENTREE(CaractUnicode_1, [](SAppelMoteur&, int32_t nCode) {
  const char16_t c = nCode;
  return Texte(Vue<char16_t>(&c, 1), zqChaîneUnicode);
})
ENTREE(Asc_1, [](SAppelMoteur&, const STexteType& texte) {
  if (texte.wType == zqChaîneUnicode) return int32_t{*texte.texte.pwszTexte()};
  return int32_t{static_cast<uint8_t>(*texte.texte.pszTexte())};
})
