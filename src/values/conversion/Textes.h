#pragma once

#include <string>

#include "values/conversion/Donnees.h"

// Values written as 8-bit texts, and texts put into targets of every kind.

/// Room for the text of any value but a real, whose digits have no limit.
class CTexteValeur {
 public:
  template <Entier T>
  explicit CTexteValeur(T nValeur);  // of 4 or 8 bytes
  explicit CTexteValeur(const SMonetaire& stValeur);
  explicit CTexteValeur(const CNumerique& valeur);
  explicit CTexteValeur(const SDateHeure& stValeur);
  explicit CTexteValeur(SDuree duree);

  operator std::string_view() const { return {m_szTexte, m_nLongueur}; }

 private:
  static constexpr int32_t kTaille = 99;

  char m_szTexte[kTaille];
  uint32_t m_nLongueur;
};

template <class S>
CTexteValeur Texte(const S& source) {
  return CTexteValeur(source);
}
template <Entier S>
CTexteValeur Texte(const S& nValeur) {
  return CTexteValeur(+nValeur);
}
inline CTexteValeur Texte(SHandle handle) {
  return CTexteValeur(handle.nValeur);
}
std::string Texte(float fValeur);
std::string Texte(double fValeur);
template <size_t nChiffres>
std::string_view Texte(const SChiffres<nChiffres>& chiffres) {
  return chiffres.szTexte;
}
inline std::string_view Texte(const char& cCaractere) {
  return {&cCaractere, 1};
}
inline std::string_view Texte(std::string_view octets) {
  return octets;
}
inline std::string_view Texte(const char* pszTexte) {
  return pszTexte ? std::string_view(pszTexte) : std::string_view();
}

// A target of that type: a string, a C text, a character or a buffer.
template <uint16_t wCible>
int32_t nPoseTexte(void* pCible, std::string_view texte);
template <uint16_t wCible>
int32_t nPoseTexteLarge(void* pCible, std::u16string_view texte);

#define CIBLE(wCible)                                         \
  template <>                                                 \
  int32_t nPoseTexte<wCible>(void* pCible, std::string_view); \
  template <>                                                 \
  int32_t nPoseTexteLarge<wCible>(void* pCible, std::u16string_view)
CIBLE(zqChaîneUnicode);
CIBLE(zqCaractère);
CIBLE(zqTexteAnsi);
CIBLE(zqChaîne);
CIBLE(zqBuffer);
CIBLE(zqTexteUnicode);
#undef CIBLE

/// Gives the target the string that a function fills; after a failure it is empty.
template <class Remplit>
int32_t nPoseChaine(void* pCible, Remplit remplit) {
  CXChaine chaine;
  const int32_t nResultat = remplit(chaine);
  EcritDonnee(pCible, chaine.pBloc());
  chaine.Init();
  return nResultat;
}
/// Gives it a C text from malloc, null when memory was short.
inline int32_t nPoseTexteC(void* pCible, void* pTexte) {
  EcritDonnee(pCible, pTexte);
  return pTexte ? CR_OK : CR_MEMOIRE;
}
