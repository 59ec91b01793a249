#include "foundation/strings/Sz.h"

#include <cstdlib>

#include "foundation/strings/locale/Comparaison.h"
#include "platform/formats.h"

namespace {

/// Room for a text of that length, its NUL already written; null when memory is short.
char* pszAlloue(size_t nCaracteres) {
  char* psz = static_cast<char*>(malloc(nCaracteres + 1));
  if (psz) psz[nCaracteres] = 0;
  return psz;
}

std::string_view VueBornee(const char* pszTexte, int32_t nCaracteres) {
  return {pszTexte, nCaracteres > 0 ? strnlen(pszTexte, nCaracteres) : 0};
}

char* pszCopie(char* pszDestination, std::string_view texte) {
  memcpy(pszDestination, texte.data(), texte.size());
  return pszDestination + texte.size();
}

}  // namespace

void CXSz::Libere() {
  free(std::exchange(m_psz, nullptr));
}

void CXSz::Attache(char* pszTexte) {
  if (pszTexte != m_psz) free(std::exchange(m_psz, pszTexte));
}

void CXSz::Remplit(std::string_view texte) {
  if (m_psz && strlen(m_psz) == texte.size()) {
    memmove(m_psz, texte.data(), texte.size());
  } else if (char* pszNouveau = pszAlloue(texte.size())) {
    pszCopie(pszNouveau, texte);
    Attache(pszNouveau);
  }
}

int32_t CXSz::nLongueur() const {
  return m_psz ? static_cast<int32_t>(strlen(m_psz)) : 0;
}

int32_t CXSz::nCherche(int32_t nDebut, const char* pszTexte) const {
  if (bEstVide() || !pszTexte) return -1;
  const size_t nPosition = Vue().find(pszTexte, std::max(nDebut, 0));
  return nPosition == std::string_view::npos ? -1 : static_cast<int32_t>(nPosition);
}

int32_t CXSz::nChercheSansCasse(int32_t nDebut, const char* pszTexte) const {
  nDebut = std::max(nDebut, 0);
  if (bEstVide() || !pszTexte || nDebut > nLongueur()) return -1;
  const char* pszTrouve = pszChercheSansCasse(m_psz + nDebut, pszTexte);
  return pszTrouve ? static_cast<int32_t>(pszTrouve - m_psz) : -1;
}

bool CXSz::bEgalSansCasse(const char* pszTexte) const {
  constexpr uint32_t kSansCasseNiAccents = 3;
  if (bEstVide() || !pszTexte || !*pszTexte) return bEstVide() && (!pszTexte || !*pszTexte);
  return nCompareSzLocale(kSansCasseNiAccents, m_psz, pszTexte) == 0;
}

void CXSz::Affecte(const char* pszTexte) {
  if (!pszTexte) {
    Libere();
  } else if (pszTexte != m_psz) {
    Remplit(pszTexte);
  }
}

void CXSz::AffecteN(const char* pszTexte, int32_t nCaracteres) {
  if (!pszTexte) return Libere();
  Remplit(VueBornee(pszTexte, nCaracteres));
}

void CXSz::__AffecteNBrut(const char* pszTexte, int32_t nCaracteres) {
  if (!pszTexte) return Libere();
  Remplit({pszTexte, static_cast<size_t>(std::max(nCaracteres, 0))});
}

void CXSz::AffecteConcatene(const char* pszPremier, const char* pszDeuxieme, const char* pszTroisieme) {
  const std::string_view premier = pszPremier ? pszPremier : "";
  const std::string_view deuxieme = pszDeuxieme ? pszDeuxieme : "";
  const std::string_view troisieme = pszTroisieme ? pszTroisieme : "";
  char* pszNouveau = pszAlloue(premier.size() + deuxieme.size() + troisieme.size());
  if (!pszNouveau) return;
  pszCopie(pszCopie(pszCopie(pszNouveau, premier), deuxieme), troisieme);
  Attache(pszNouveau);
}

void CXSz::AffecteCar(char cCaractere) {
  if (!cCaractere) return Libere();
  Remplit({&cCaractere, 1});
}

void CXSz::AffecteSansAccent(const char* pszTexte) {
  Affecte(pszTexte);
  if (!m_psz) return;
  const uint8_t* pPliage = pPliageTextes();
  for (char* psz = m_psz; *psz; ++psz) *psz = pPliage[static_cast<uint8_t>(*psz)];
}

void CXSz::InsereVue(size_t nPosition, std::string_view texte) {
  if (texte.empty()) return;
  const size_t nLongueurAvant = nLongueur();
  const bool bEstDedans = m_psz && texte.data() >= m_psz && texte.data() <= m_psz + nLongueurAvant;
  if (bEstDedans) {
    const CXSz szCopie(texte.data(), static_cast<int32_t>(texte.size()));
    if (szCopie.m_psz) InsereVue(nPosition, szCopie.Vue());
    return;
  }
  char* pszNouveau = static_cast<char*>(realloc(m_psz, nLongueurAvant + texte.size() + 1));
  if (!pszNouveau) return;
  m_psz = pszNouveau;
  char* pszPlace = m_psz + nPosition;
  memmove(pszPlace + texte.size(), pszPlace, nLongueurAvant - nPosition);
  pszCopie(pszPlace, texte);
  m_psz[nLongueurAvant + texte.size()] = 0;
}

void CXSz::Ajoute(const char* pszTexte) {
  if (pszTexte) InsereVue(nLongueur(), pszTexte);
}

void CXSz::AjouteN(const char* pszTexte, int32_t nCaracteres) {
  if (pszTexte && nCaracteres > 0) InsereVue(nLongueur(), VueBornee(pszTexte, nCaracteres));
}

void CXSz::AjouteCar(char cCaractere) {
  if (cCaractere) InsereVue(nLongueur(), {&cCaractere, 1});
}

void CXSz::InsereCarDebut(char cCaractere) {
  if (cCaractere) InsereVue(0, {&cCaractere, 1});
}

void CXSz::Insere(int32_t nPosition, const char* pszTexte, int32_t nCaracteres) {
  if (!pszTexte || !*pszTexte || nCaracteres < -1) return;
  InsereVue(std::clamp(nPosition, 0, nLongueur()),
            nCaracteres == -1 ? std::string_view(pszTexte) : VueBornee(pszTexte, nCaracteres));
}

bool CXSz::Redimensionne(int32_t nCaracteres) {
  nCaracteres = std::max(nCaracteres, 0);
  char* pszNouveau = static_cast<char*>(realloc(m_psz, static_cast<size_t>(nCaracteres) + 1));
  if (!pszNouveau) return false;
  if (!m_psz) *pszNouveau = 0;
  m_psz = pszNouveau;
  m_psz[nCaracteres] = 0;
  return true;
}

void CXSz::Milieu(int32_t nDebut, int32_t nCaracteres, CXSz& resultat) const {
  nDebut = std::max(nDebut, 0);
  if (bEstVide() || nDebut > nLongueur()) return resultat.Libere();
  resultat.AffecteN(m_psz + nDebut, nCaracteres);
}

void CXSz::Droite(int32_t nCaracteres, CXSz& resultat) const {
  const int32_t nGarde = std::clamp(nCaracteres, 0, nLongueur());
  resultat.AffecteN(psz() + nLongueur() - nGarde, nGarde);
}

const char* CXSz::pszExtraitJusqua(const char* pszTexte, char cSeparateur) {
  const char* pszFin = pszTexte && cSeparateur ? strchr(pszTexte, cSeparateur) : nullptr;
  if (!pszFin) {
    Libere();
    return pszTexte;
  }
  Remplit({pszTexte, pszFin});
  return pszFin + 1;
}

int32_t nCXSzChercheOccurrence(const CXSz& szTexte, int32_t nIndice, const char* pszSeparateur,
                               int32_t& nDebut, int32_t& nCaracteres) {
  if (!szTexte.pszNul() || nIndice < 0) return 0;
  const size_t nSeparateur = strlen(pszSeparateur);
  const char* pszChamp = szTexte.psz();
  for (;; --nIndice) {
    const char* pszFin = nSeparateur ? strstr(pszChamp, pszSeparateur) : nullptr;
    if (nIndice == 0) {
      nDebut = static_cast<int32_t>(pszChamp - szTexte.psz());
      nCaracteres = static_cast<int32_t>(pszFin ? pszFin - pszChamp : strlen(pszChamp));
      return 1;
    }
    if (!pszFin) return 0;
    pszChamp = pszFin + nSeparateur;
  }
}

bool CXSz::bExtraitChamp(int32_t nIndice, const char* pszSeparateur, CXSz& resultat) const {
  int32_t nDebut, nCaracteres;
  if (!nCXSzChercheOccurrence(*this, nIndice, pszSeparateur, nDebut, nCaracteres)) return false;
  resultat.AffecteN(m_psz + nDebut, nCaracteres);
  return true;
}

void CXSz::Remplace(const char* pszAncien, const char* pszNouveau, bool bSansCasse, int32_t nDebut) {
  if (bEstVide() || !pszAncien || !*pszAncien) return;
  const auto pszCherche = [&](const char* psz) {
    return bSansCasse ? pszChercheSansCasse(psz, pszAncien) : strstr(psz, pszAncien);
  };
  const auto nAncien = static_cast<int64_t>(strlen(pszAncien));
  const std::string_view nouveau = pszNouveau ? pszNouveau : "";
  const char* const pszDepart = m_psz + std::clamp(nDebut, 0, nLongueur());

  int64_t nTaille = nLongueur();
  int32_t nOccurrences = 0;
  for (const char* psz = pszDepart; (psz = pszCherche(psz)); psz += nAncien) {
    nTaille += static_cast<int64_t>(nouveau.size()) - nAncien;
    ++nOccurrences;
  }
  if (!nOccurrences || nTaille > INT32_MAX) return;

  char* const pszResultat = pszAlloue(nTaille);
  if (!pszResultat) return;
  char* pszFin = pszCopie(pszResultat, {m_psz, pszDepart});
  const char* pszSuite = pszDepart;
  for (; nOccurrences > 0; --nOccurrences) {
    const char* pszTrouve = pszCherche(pszSuite);
    pszFin = pszCopie(pszCopie(pszFin, {pszSuite, pszTrouve}), nouveau);
    pszSuite = pszTrouve + nAncien;
  }
  pszCopie(pszFin, pszSuite);
  Attache(pszResultat);
}

void CXSz::SupprimeEspacesFin() {
  for (int32_t n = nLongueur(); n > 0 && m_psz[n - 1] == ' '; --n) m_psz[n - 1] = 0;
}

void CXSz::Complete(int32_t nCaracteres, char cRemplissage) {
  const int32_t nAvant = nLongueur();
  if (Redimensionne(nCaracteres) && nCaracteres > nAvant) {
    memset(m_psz + nAvant, cRemplissage, nCaracteres - nAvant);
  }
}

void CXSz::Formate(const char* pszFormat, ...) {
  va_list pArguments;
  va_start(pArguments, pszFormat);
  FormateV(pszFormat, pArguments);
  va_end(pArguments);
}

void CXSz::FormateV(const char* pszFormat, va_list pArguments) {
  Remplit(platform::vprinted(pszFormat, pArguments));
}

CXSz CXSz::Formatee(const char* pszFormat, ...) {
  CXSz sz;
  va_list pArguments;
  va_start(pArguments, pszFormat);
  sz.FormateV(pszFormat, pArguments);
  va_end(pArguments);
  return sz;
}
