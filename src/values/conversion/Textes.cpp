/*
 * Writes values as 8-bit texts, and puts 8-bit or 16-bit texts into each kind of target. Strings
 * and buffers are filled in a local CXChaine whose block is then handed to the target, while C
 * texts are allocated and handed over as pointers. Where the widths differ, the current code page
 * converts, except into a buffer. Nothing here releases what a target held before.
 */
#include "values/conversion/Textes.h"

#include <charconv>

#include "foundation/strings/Conversions.h"
#include "foundation/strings/TexteC.h"
#include "foundation/strings/codecs/TexteNumerique.h"
#include "platform/codepages.h"
#include "values/calendar/Duree.h"

template <Entier T>
CTexteValeur::CTexteValeur(T nValeur)
    : m_nLongueur(std::to_chars(m_szTexte, std::end(m_szTexte), nValeur).ptr - m_szTexte) {}
// The template's body is only in this file, so other files can link to these four types alone.
// Texte widens smaller integers with a unary plus to reach them.
template CTexteValeur::CTexteValeur(int32_t);
template CTexteValeur::CTexteValeur(uint32_t);
template CTexteValeur::CTexteValeur(int64_t);
template CTexteValeur::CTexteValeur(uint64_t);

CTexteValeur::CTexteValeur(const SMonetaire& stValeur)
    : m_nLongueur(strlen(stValeur.pszVersTexte(m_szTexte))) {}
CTexteValeur::CTexteValeur(const CNumerique& valeur) {
  valeur.nFormate(m_szTexte, {}, kTaille);
  m_nLongueur = strlen(m_szTexte);
}
CTexteValeur::CTexteValeur(const SDateHeure& stValeur) {
  stValeur.FormateTexte(m_szTexte);
  m_nLongueur = strlen(m_szTexte);
}
CTexteValeur::CTexteValeur(SDuree duree) {
  FormateDureeTexte(duree.nValeur, m_szTexte);
  m_nLongueur = strlen(m_szTexte);
}

std::string Texte(float fValeur) {
  return Reel4VersTexte(fValeur);
}
std::string Texte(double fValeur) {
  return Reel8VersTexte(fValeur);
}

// 8-bit texts

template <>
int32_t nPoseTexte<zqChaîne>(void* pCible, std::string_view texte) {
  return nPoseChaine(
      pCible, [=](CXChaine& chaine) { return chaine.nAlloue(texte.size(), texte.data(), texte.size()); });
}

template <>
int32_t nPoseTexte<zqChaîneUnicode>(void* pCible, std::string_view texte) {
  return nPoseChaine(pCible, [=](CXChaine& chaine) {
    return nMultiByteVersChaineUnicode(chaine, texte.data(), texte.size(), nPageCodeCourante());
  });
}

template <>
int32_t nPoseTexte<zqBuffer>(void* pCible, std::string_view texte) {
  return nPoseChaine(pCible, [=](CXChaine& buffer) { return buffer.nSetOctets(texte.data(), texte.size()); });
}

template <>
int32_t nPoseTexte<zqTexteAnsi>(void* pCible, std::string_view texte) {
  return nPoseTexteC(pCible, SzDupliqueN(texte.data(), texte.size()));
}

template <>
int32_t nPoseTexte<zqTexteUnicode>(void* pCible, std::string_view texte) {
  char16_t* pwszTexte = nullptr;
  // A view without data is not the same as an empty one. Its null must be written here, since
  // nPoseTexteC would report a null as CR_MEMOIRE.
  if (!texte.data()) {  // no text stays none
    EcritDonnee(pCible, pwszTexte);
    return CR_OK;
  }
  if (texte.empty()) return nPoseTexteLarge<zqTexteUnicode>(pCible, {});
  int32_t nUnites;
  bAnsiVersUnicodeAlloue(nPageCodeCourante(), texte.data(), texte.size(), pwszTexte, nUnites);
  return nPoseTexteC(pCible, pwszTexte);
}

template <>
int32_t nPoseTexte<zqCaractère>(void* pCible, std::string_view texte) {
  // Writes two bytes, the first character and a zero, so the target needs room for both. An empty
  // text gives two zeros.
  const char tabCaractere[2] = {texte.empty() ? '\0' : texte.front(), '\0'};
  memcpy(pCible, tabCaractere, sizeof tabCaractere);
  return CR_OK;
}

// 16-bit texts

template <>
int32_t nPoseTexteLarge<zqChaîne>(void* pCible, std::u16string_view texte) {
  return nPoseChaine(pCible, [=](CXChaine& chaine) {
    return nUnicodeVersChaineAnsi(chaine, texte.data(), texte.size(), nPageCodeCourante());
  });
}

template <>
int32_t nPoseTexteLarge<zqChaîneUnicode>(void* pCible, std::u16string_view texte) {
  return nPoseChaine(pCible, [=](CXChaine& chaine) {
    // nSetBuffer counts bytes, so 5 units are 10, and the string must then be marked as a wide
    // one.
    const int32_t nResultat = chaine.nSetBuffer(texte.data(), texte.size() * 2);
    chaine.SetTypeChaine(zqChaîneUnicode);
    return nResultat;
  });
}

template <>
int32_t nPoseTexteLarge<zqBuffer>(void* pCible, std::u16string_view texte) {
  // The buffer gets the 16-bit units as they are, two bytes each, without a code page.
  return nPoseTexte<zqBuffer>(pCible, {reinterpret_cast<const char*>(texte.data()), texte.size() * 2});
}

template <>
int32_t nPoseTexteLarge<zqTexteAnsi>(void* pCible, std::u16string_view texte) {
  if (texte.empty()) return nPoseTexte<zqTexteAnsi>(pCible, {});
  char* pszTexte;
  int32_t nOctets;
  bUnicodeVersAnsiCourant(texte.data(), texte.size(), pszTexte, nOctets);
  return nPoseTexteC(pCible, pszTexte);
}

template <>
int32_t nPoseTexteLarge<zqTexteUnicode>(void* pCible, std::u16string_view texte) {
  return nPoseTexteC(pCible, WszDupliqueN(texte.data(), texte.size()));
}

template <>
int32_t nPoseTexteLarge<zqCaractère>(void* pCible, std::u16string_view texte) {
  // One unit can become several bytes in the code page, hence the room. For an empty text the
  // zeros make an empty view, and so a character 0.
  char tabCaractere[4] = {};  // the first byte counts
  if (!texte.empty()) platform::from_wide(nPageCodeCourante(), texte.data(), 1, tabCaractere, 4);
  return nPoseTexte<zqCaractère>(pCible, tabCaractere);
}
