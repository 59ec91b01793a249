#pragma once

#include <cstdarg>
#include <cstdint>
#include <string_view>
#include <utility>

/// A small owned C text: a file name, a message, a key. Never shared; null and "" both mean empty. A text
/// handed to an operation may lie in the string itself. When memory is short the string stays as it was,
/// but a formatted text is empty.
class CXSz {
 public:
  CXSz() = default;
  explicit CXSz(const char* pszTexte) { Affecte(pszTexte); }
  CXSz(const char* pszTexte, int32_t nCaracteres) { AffecteN(pszTexte, nCaracteres); }
  CXSz(const CXSz& source) : CXSz(source.m_psz) {}
  CXSz(CXSz&& source) noexcept : m_psz(std::exchange(source.m_psz, nullptr)) {}
  CXSz& operator=(CXSz source) noexcept {
    std::swap(m_psz, source.m_psz);
    return *this;
  }
  ~CXSz() { Libere(); }
  static CXSz Formatee(const char* pszFormat, ...);

  void Libere();
  bool bEstVide() const { return !m_psz || !*m_psz; }
  const char* psz() const { return m_psz ? m_psz : ""; }
  char* pszNul() const { return m_psz; }  // null when there is no text
  int32_t nLongueur() const;
  std::string_view Vue() const { return psz(); }
  bool bEgal(const CXSz& autre) const { return Vue() == autre.Vue(); }
  bool bEgalSansCasse(const char* pszTexte) const;  // neither case nor accents count
  int32_t nCherche(int32_t nDebut, const char* pszTexte) const;
  int32_t nChercheSansCasse(int32_t nDebut, const char* pszTexte) const;

  void Affecte(const char* pszTexte);
  void AffecteN(const char* pszTexte, int32_t nCaracteres);
  void __AffecteNBrut(const char* pszTexte, int32_t nCaracteres);
  void AffecteConcatene(const char* pszPremier, const char* pszDeuxieme, const char* pszTroisieme = nullptr);
  void AffecteCar(char cCaractere);
  void AffecteSansAccent(const char* pszTexte);
  void Attache(char* pszTexte);  // takes over a malloc'd text
  char* Detache() { return std::exchange(m_psz, nullptr); }

  void Ajoute(const char* pszTexte);
  CXSz& operator+=(const char* pszTexte) {
    Ajoute(pszTexte);
    return *this;
  }
  void AjouteN(const char* pszTexte, int32_t nCaracteres);
  void AjouteCar(char cCaractere);
  void InsereCarDebut(char cCaractere);
  void Insere(int32_t nPosition, const char* pszTexte, int32_t nCaracteres = -1);
  bool Redimensionne(int32_t nCaracteres);  // room for n characters and the NUL; false when memory is short

  void Milieu(int32_t nDebut, int32_t nCaracteres, CXSz& resultat) const;
  void Gauche(int32_t nCaracteres, CXSz& resultat) const { Milieu(0, nCaracteres, resultat); }
  void Droite(int32_t nCaracteres, CXSz& resultat) const;
  /// Takes the text before the separator and answers what follows it; without a separator the string is
  /// emptied and the whole text answered. The text must not lie in the string.
  const char* pszExtraitJusqua(const char* pszTexte, char cSeparateur);
  bool bExtraitChamp(int32_t nIndice, const char* pszSeparateur, CXSz& resultat) const;

  void Remplace(const char* pszAncien, const char* pszNouveau, bool bSansCasse = false, int32_t nDebut = 0);
  void SupprimeEspacesFin();
  void Complete(int32_t nCaracteres, char cRemplissage);
  void Formate(const char* pszFormat, ...);
  void FormateV(const char* pszFormat, va_list pArguments);

 private:
  void Remplit(std::string_view texte);
  void InsereVue(size_t nPosition, std::string_view texte);

  char* m_psz = nullptr;
};
static_assert(sizeof(CXSz) == 4);

/// Finds field number nIndice (from 0) of a text whose fields the separator divides; 0 when there is none.
int32_t nCXSzChercheOccurrence(const CXSz& szTexte, int32_t nIndice, const char* pszSeparateur,
                               int32_t& nDebut, int32_t& nCaracteres);

/// A text with a number.
struct CXSzValeur {
  CXSz szTexte;
  int32_t nValeur = 0;
};
