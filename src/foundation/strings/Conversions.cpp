/*
 * Converts texts between code pages, UTF-16 and UTF-8 on top of platform::to_wide and
 * platform::from_wide. Results go into a string through nRemplit or into malloc memory through
 * bRemplitTexte; both can call the conversion with capacity 0 to learn the size. The CXChaine
 * members take the end marker off before converting and append it again in the width of the new
 * kind.
 */
#include "foundation/strings/Conversions.h"

#include <cstdlib>

#include "foundation/strings/locale/Locale.h"
#include "foundation/strings/locale/Nations.h"
#include "platform/codepages.h"

namespace {

// A length of -1 means that the text ends with a NUL and is measured here, in units of T. A null
// text has length 0 whatever was passed.
template <class T>
int32_t nLongueurTexte(const T* pTexte, int32_t nLongueur) {
  if (!pTexte) return 0;
  return nLongueur == -1 ? static_cast<int32_t>(std::char_traits<T>::length(pTexte)) : nLongueur;
}

/// Fills a string through a conversion (place, capacity) that answers the characters written, or needed when
/// the capacity is 0. Short texts are converted at once into the most room that they can need.
template <class T, class Conversion>
int nRemplit(CXChaine& destination, int64_t nMaximum, Conversion convertit) {
  // The input may lie in the destination's own block, so the result is built apart and moved in
  // once the conversion has read everything.
  CXChaine resultat;
  int nErreur = CR_OK;
  if (nMaximum > 0) {
    // Below 1000 the upper bound itself serves as the capacity and one call is enough. For UTF-16
    // input the bound is three bytes a unit: 300 units convert directly into 900 bytes, while 400
    // units are measured first.
    const uint32_t nPlace = nMaximum < 1000 ? nMaximum : convertit(static_cast<T*>(nullptr), 0);
    nErreur = nPlace < kTailleRefusee / sizeof(T) ? resultat.nAlloue(nPlace * sizeof(T)) : CR_TAILLE;
    const uint32_t nEcrits = resultat.pBloc() ? convertit(reinterpret_cast<T*>(resultat.pBloc()), nPlace) : 0;
    if (nEcrits) {
      resultat.SetLongueur(nEcrits * sizeof(T));
    } else {
      // Input that yields no characters is an error, but a size or memory error found earlier is
      // kept. The destination then ends up empty.
      if (!nErreur) nErreur = CR_OPERATION_REFUSEE;
      resultat.Libere();
    }
  }
  destination = std::move(resultat);
  return nErreur;
}

/// The same into a C text.
template <class T, class Conversion>
bool bRemplitTexte(T*& pResultat, int32_t& nLongueur, Conversion convertit) {
  nLongueur = convertit(static_cast<T*>(nullptr), 0);
  // Keeps the size computed for malloc from overflowing, including the extra character for the
  // closing zero. A measured length of 0 counts as a failure.
  const bool bPossible = nLongueur > 0 && nLongueur < static_cast<int32_t>(kTailleRefusee / sizeof(T));
  pResultat = bPossible ? static_cast<T*>(malloc((nLongueur + 1) * sizeof(T))) : nullptr;
  if (!pResultat) {
    nLongueur = 0;
    return false;
  }
  convertit(pResultat, nLongueur);
  pResultat[nLongueur] = 0;
  return true;
}

/// Whether a text ends with the end marker of its kind. UTF-8 knows none.
bool bMarquee(const CXChaine& chaine, std::string_view marqueur, uint32_t nPage) {
  // The bit alone is not enough: callers shorten the text by one unit, so the marker bytes must
  // really be there.
  return (chaine.nGenre() & GC_MARQUEUR) && nPage != platform::kPageUtf8 && chaine.Vue().ends_with(marqueur);
}

void* pCopie(const CXChaine& chaine) {
  // The size includes the two closing NUL bytes, so the copy is terminated both as ANSI and as
  // Unicode. The memory comes from malloc and must be released with free.
  void* const pTexte = chaine.bEstVide() ? nullptr : malloc(chaine.nGetTailleOctets());
  return pTexte ? memcpy(pTexte, chaine.pszTexte(), chaine.nGetTailleOctets()) : nullptr;
}

}  // namespace

int nMultiByteVersChaineUnicode(CXChaine& destination, const char* pszTexte, int32_t nOctets,
                                uint32_t nPage) {
  nOctets = nLongueurTexte(pszTexte, nOctets);
  const int nErreur = nRemplit<char16_t>(destination, nOctets, [=](char16_t* pPlace, int nCapacite) {
    return platform::to_wide(nPage, pszTexte, nOctets, pPlace, nCapacite);
  });
  // nRemplit allocates its block as ANSI, so the kind is corrected here.
  destination.SetTypeChaine(zqChaîneUnicode);
  return nErreur;
}

int nUnicodeVersChaineAnsi(CXChaine& destination, const char16_t* pwszTexte, int32_t nUnites, uint32_t nPage,
                           const char* pszDefaut, bool* pbDefautUtilise) {
  nUnites = nLongueurTexte(pwszTexte, nUnites);
  // Three bytes a unit are enough for UTF-8, where a surrogate pair takes four bytes for two
  // units. The product is 64 bits wide because it could overflow an int32_t.
  return nRemplit<char>(destination, int64_t{nUnites} * 3, [=](char* pPlace, int nCapacite) {
    return platform::from_wide(nPage, pwszTexte, nUnites, pPlace, nCapacite, pszDefaut, pbDefautUtilise);
  });
}

int nUnicodeVersOctets(CXChaine& destination, const char16_t* pwszTexte, int32_t nUnites, uint32_t nPage,
                       const char* pszDefaut, bool* pbDefautUtilise) {
  const int nErreur =
      nUnicodeVersChaineAnsi(destination, pwszTexte, nUnites, nPage, pszDefaut, pbDefautUtilise);
  destination.SetTypeChaine(zqBuffer);
  return nErreur;
}

bool bAnsiVersUnicodeAlloue(uint32_t nPage, const char* pszTexte, int32_t nOctets, char16_t*& pwszResultat,
                            int32_t& nUnites) {
  return bRemplitTexte(pwszResultat, nUnites, [=](char16_t* pPlace, int nCapacite) {
    return platform::to_wide(nPage, pszTexte, nOctets, pPlace, nCapacite);
  });
}

bool bUnicodeVersAnsiAlloue(uint32_t nPage, const char16_t* pwszTexte, int32_t nUnites, char*& pszResultat,
                            int32_t& nOctets) {
  return bRemplitTexte(pszResultat, nOctets, [=](char* pPlace, int nCapacite) {
    return platform::from_wide(nPage, pwszTexte, nUnites, pPlace, nCapacite);
  });
}

bool bAnsiVersUnicodeCourant(const char* pszTexte, char16_t*& pwszResultat, int32_t& nUnites) {
  pwszResultat = nullptr;
  nUnites = 0;
  // A null text is a success with a null result, so callers must check the pointer as well.
  return !pszTexte || bAnsiVersUnicodeAlloue(nPageCodeCourante(), pszTexte, -1, pwszResultat, nUnites);
}

bool bUnicodeVersAnsiCourant(const char16_t* pwszTexte, int32_t nUnites, char*& pszResultat,
                             int32_t& nOctets) {
  return bUnicodeVersAnsiAlloue(nPageCodeCourante(), pwszTexte, nUnites, pszResultat, nOctets);
}

char* pszUTF8VersAnsi(const char* pszTexte) {
  char16_t* pwszTexte = nullptr;
  char* pszResultat = nullptr;
  int32_t nLongueur = 0;
  if (bAnsiVersUnicodeAlloue(platform::kPageUtf8, pszTexte, -1, pwszTexte, nLongueur)) {
    // nLongueur goes in by value as the number of units and comes back by reference as the number
    // of bytes.
    bUnicodeVersAnsiAlloue(platform::kPageDefault, pwszTexte, nLongueur, pszResultat, nLongueur);
    free(pwszTexte);
  }
  return pszResultat;
}

uint32_t nPageCodeCourante() {
  return nCharsetVersCodePage(nGetCharsetCourant());
}

int CXChaine::nVersUnicode(CXChaine& destination, const CXChaine& source, uint32_t nPage) {
  // Converted as text, the marker byte would become an ordinary character. A marked text of 6
  // bytes in a single-byte page is converted as 5, and the 0xFFFF added afterwards brings the
  // result to 12 bytes.
  const bool bMarqueur = bMarquee(source, "\xFF", nPage);
  int nErreur =
      nMultiByteVersChaineUnicode(destination, source.pszTexte(), source.nLongueur() - bMarqueur, nPage);
  if (bMarqueur && !nErreur) {
    nErreur = destination.nAjouteMarqueurUnicode();
    // Appending the marker left it as the only kind bit; this puts the type back beside it.
    destination.SetTypeChaine(zqChaîneUnicode);
  }
  return nErreur;
}

int CXChaine::nVersAnsi(CXChaine& destination, const CXChaine& source, uint32_t nPage, const char* pszDefaut,
                        bool* pbDefautUtilise) {
  const bool bMarqueur = bMarquee(source, "\xFF\xFF", nPage);
  // The marker takes one whole unit here: 12 marked bytes are 6 units, of which 5 are converted.
  int nErreur = nUnicodeVersChaineAnsi(destination, source.pwszTexte(), source.nLongueur() / 2 - bMarqueur,
                                       nPage, pszDefaut, pbDefautUtilise);
  if (bMarqueur && !nErreur) {
    nErreur = destination.nAjouteMarqueur();
    destination.SetTypeChaine(zqChaîne);
  }
  return nErreur;
}

int CXChaine::nVersOctets(CXChaine& destination, const CXChaine& source, uint32_t nPage,
                          const char* pszDefaut, bool* pbDefautUtilise) {
  const int nErreur = nVersAnsi(destination, source, nPage, pszDefaut, pbDefautUtilise);
  destination.SetTypeChaine(zqBuffer);
  return nErreur;
}

int CXChaine::nVersUTF8(CXChaine& destination, const char* pszTexte, int32_t nOctets, uint32_t nPage) {
  nOctets = nLongueurTexte(pszTexte, nOctets);
  const std::string_view texte(pszTexte, std::max(nOctets, 0));
  // Bytes below 0x80 are the same in UTF-8, so such a text is copied without a conversion. The
  // type is set afterwards because a private destination keeps its former kind.
  if (nPage == platform::kPageUtf8 || std::ranges::none_of(texte, [](char c) { return c & 0x80; })) {
    const int nErreur = destination.nSetBuffer(texte.data(), texte.size());
    destination.SetTypeChaine(zqChaîne);
    return nErreur;
  }
  if (const int nErreur = nMultiByteVersChaineUnicode(destination, pszTexte, nOctets, nPage)) return nErreur;
  // The destination holds the UTF-16 text in between and is source and target at once, which works
  // because nRemplit replaces it last.
  return nUnicodeVersChaineAnsi(destination, destination.pwszTexte(), destination.nLongueur() / 2,
                                platform::kPageUtf8);
}

char16_t* CXChaine::pwszCopieUnicode() const {
  CXChaine unicode;
  return nVersUnicode(unicode, *this, nPageCodeCourante()) ? nullptr
                                                           : static_cast<char16_t*>(pCopie(unicode));
}

// Reads the bytes as UTF-16 whatever kind the block has.
char* CXChaine::pszCopieAnsi() const {
  CXChaine ansi;
  return nVersAnsi(ansi, *this, nPageCodeCourante()) ? nullptr : static_cast<char*>(pCopie(ansi));
}
