#include "project/description/settings/ParametresRegionaux.h"

#include <algorithm>
#include <string>

#include "foundation/strings/locale/Nations.h"
#include "platform/locale.h"
#include "project/description/LectureChamps.h"

namespace {

constexpr uint32_t kFrance = 1, kCanadaFrancais = 6;
constexpr int kResultatMaximal = 4096;

/// "99 999 999"
std::string Chiffres(const char* pszSeparateur, uint32_t nGroupes) {
  constexpr uint32_t kGroupes = 6;
  std::string masque = "99";
  for (uint32_t i = 1; i < std::min(nGroupes, kGroupes); ++i) {
    if (*pszSeparateur) masque += *pszSeparateur;
    masque += "999";
  }
  return masque;
}

/// Puts the digits in the place of the "1".
std::string Place(std::string motif, const std::string& chiffres) {
  return motif.replace(motif.find('1'), 1, chiffres);
}

/// The pattern of an order that a damaged description may have made up.
template <size_t N>
const char* pszMotif(const char* const (&tabMotifs)[N], uint32_t nOrdre) {
  return tabMotifs[nOrdre < N ? nOrdre : 0];
}

template <class Format>
platform::NumberFormat FormatSysteme(const Format& format) {
  return {.digits = format.nChiffres,
          .leading_zero = format.nZeroInitial != 0,
          .grouping = format.nGroupement,
          .decimal = format.szSeparateurDecimal.psz(),
          .thousands = format.szSeparateurMilliers.psz(),
          .negative_order = format.nOrdreNegatif};
}

}  // namespace

CXSz CParametresRegionaux::MasqueNombre(uint32_t nGroupes) {
  static constexpr const char* kMotifs[] = {"(1)", "+1", "+ 1", "1+", "1 +"};
  const uint32_t nOrdre = m_nombre.nOrdreNegatif < std::size(kMotifs) ? m_nombre.nOrdreNegatif : 1;
  return CXSz(Place(kMotifs[nOrdre], Chiffres(m_nombre.szSeparateurMilliers.psz(), nGroupes)).c_str());
}

CXSz CParametresRegionaux::MasqueMonetaire(uint32_t nGroupes) {
  static constexpr const char* kPositifs[] = {"$1", "1$", "$ 1", "1 $"};
  static constexpr const char* kNegatifs[] = {"($1)", "-$1",  "$-1",   "$1-",  "(1$)", "-1$",
                                              "1-$",  "1$-",  "-1 $",  "-$ 1", "1 $-", "$ 1-",
                                              "$ -1", "1- $", "($ 1)", "(1 $)"};
  const std::string chiffres = Chiffres(m_monetaire.szSeparateurMilliers.psz(), nGroupes);
  const std::string masque = Place(pszMotif(kPositifs, m_monetaire.nOrdrePositif), chiffres) + ';' +
                             Place(pszMotif(kNegatifs, m_monetaire.nOrdreNegatif), chiffres);
  return CXSz(masque.c_str());
}

CXSz CParametresRegionaux::FormateNombre(const char* pszValeur) {
  char szResultat[kResultatMaximal];
  const int nLongueur = platform::format_number(nNationVersLCID(m_nNation), pszValeur,
                                                FormatSysteme(m_nombre), szResultat, sizeof szResultat);
  return CXSz(nLongueur ? szResultat : "");
}

CXSz CParametresRegionaux::FormateMonetaire(const char* pszValeur) {
  const platform::CurrencyFormat format{FormatSysteme(m_monetaire), m_monetaire.szSymbole.psz(),
                                        m_monetaire.nOrdrePositif};
  char szResultat[kResultatMaximal];
  const int nLongueur =
      platform::format_currency(nNationVersLCID(m_nNation), pszValeur, format, szResultat, sizeof szResultat);
  return CXSz(nLongueur ? szResultat : "");
}

const char* CParametresRegionaux::pszSetTexte(CXSz* pszChamp, const char* pszTexte) {
  CXSz szCopie(pszTexte);
  if (pszTexte && !szCopie.pszNul()) return nullptr;
  *pszChamp = std::move(szCopie);
  return pszChamp->psz();
}

void CParametresRegionaux::VideGroupe(uint32_t nGroupe) {
  const auto concerne = [&](uint32_t nAutre) { return nGroupe == VG_TOUT || nGroupe == nAutre; };
  if (concerne(VG_NOMBRE)) m_nombre = {};
  if (concerne(VG_MONETAIRE)) m_monetaire = {};
  if (concerne(VG_TEXTES)) m_textes = {};
  if (concerne(VG_DATES) || nGroupe == VG_DATES_BIS) m_dates = {};
  if (concerne(VG_TEXTE)) m_szTexte.Libere();
  if (nGroupe == VG_TOUT) m_szUnitesTaille.Libere();
}

void CParametresRegionaux::Lit(CLectureChamps& flux) {
  flux.Bloc([&] {
    uint32_t nVersion;
    auto& v = m_tabEntete;
    flux.Lit(nVersion, m_nNation, m_nValeurNation1, m_nValeurNation2, v[0], v[1], v[2], v[3], v[4]);
    flux.Bloc([&] {
      flux.Lit(m_nombre.nZeroInitial, m_nombre.nGroupement, m_nombre.nOrdreNegatif, m_nombre.nChiffres,
               m_nombre.szSeparateurDecimal, m_nombre.szSeparateurMilliers, m_nombre.szSigneNegatif);
    });
    flux.Bloc([&] {
      flux.Lit(m_monetaire.nValeur, m_monetaire.nZeroInitial, m_monetaire.nGroupement,
               m_monetaire.nOrdreNegatif, m_monetaire.nOrdrePositif, m_monetaire.nChiffres,
               m_monetaire.szSeparateurDecimal, m_monetaire.szSeparateurMilliers, m_monetaire.szSymbole);
    });
    flux.Bloc([&] { flux.Lit(m_textes.tabTextes, m_textes.szTexte3, m_textes.szTexte1, m_textes.szTexte2); });
    m_nombre.bDefini = m_monetaire.bDefini = m_textes.bDefini = m_dates.bDefini = 1;

    uint32_t nTailleDates, nReserve;  // the size is not reliable
    flux.Lit(nTailleDates, m_dates.tabTextes1, m_dates.tabTextes2, m_dates.szMasque, m_dates.szTexte);
    if (nVersion >= 2) flux.Lit(nReserve, m_dates.nValeur, m_dates.szNomsJours, m_dates.szNomsMois);
    const bool bFrancais = m_nNation == kFrance || m_nNation == kCanadaFrancais;
    m_szUnitesTaille.Affecte(bFrancais ? "o;Ko;Mo;Go;To" : "B;KB;MB;GB;TB");
    if (nVersion >= 3) flux.Lit(m_szUnitesTaille);
    if (nVersion >= 4) {
      flux.Bloc([&] {
        CXTableauTrie tabIgnores;
        flux.Lit(tabIgnores, m_szTexte);
      });
    }
    if (nVersion >= 5) flux.Lit(m_llValeur);
    if (nVersion < 6 && m_nNation == kFrance && m_tabEntete[3] == 1) {
      m_dates.szNomsJours.Affecte("Lundi;Mardi;Mercredi;Jeudi;Vendredi;Samedi;Dimanche");
      m_dates.szNomsMois.Affecte(
          "Janvier;Février;Mars;Avril;Mai;Juin;Juillet;Août;Septembre;Octobre;Novembre;Décembre");
      m_dates.szMasque.Affecte("JJ/MM/AAAA");
    }
  });
}
