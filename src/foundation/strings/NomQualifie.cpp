#include "foundation/strings/NomQualifie.h"

#include "foundation/strings/Sz.h"
#include "foundation/strings/locale/Comparaison.h"

namespace {

constexpr uint32_t kSansCasseNiAccents = 3;

/// Reads the parts of a name, an empty one included.
bool bAjouteNom(std::string_view nom, NomDecoupe& parties) {
  if (!nom.empty()) return bDecoupeNomQualifie(nom, parties);
  parties.push_back({{}, SN_FIN});
  return true;
}

bool bRemplit(CXDictionnaireChaines& entree, std::string_view nom, std::string_view valeur, int nRetire) {
  entree.sNom = nom;
  NomDecoupe& parties = entree.partiesNom;
  if (!bAjouteNom(nom, parties) || !bAjouteNom(valeur, entree.partiesValeur)) return false;
  if (nRetire < 0) {
    nRetire = !nom.empty();
    if (nRetire) entree.sTete = std::move(parties.front().sTexte);
  }
  parties.erase(parties.begin(), parties.begin() + std::min<size_t>(nRetire, parties.size()));
  return true;
}

/// Takes the text up to the separator off the front; all of it when there is none.
std::string_view PrendJusqua(std::string_view& texte, std::string_view separateur) {
  const size_t nFin = texte.find(separateur);
  const std::string_view debut = texte.substr(0, nFin);
  texte = nFin == texte.npos ? std::string_view() : texte.substr(nFin + separateur.size());
  return debut;
}

bool bCommencePar(const std::string& sNom, const std::string& sPrefixe) {
  return nCompareSzLocaleN(kSansCasseNiAccents, sNom.c_str(), sPrefixe.c_str(), sPrefixe.size()) == 0;
}

}  // namespace

bool bDecoupeNomQualifie(std::string_view nom, NomDecoupe& parties) {
  if (nom.starts_with(':')) nom.remove_prefix(1);
  const size_t nAvant = parties.size();
  SeparateurNom nSeparateur = SN_POINT;
  size_t nDebut = 0;
  for (size_t i = 0;; ++i) {
    const char c = i < nom.size() ? nom[i] : 0;
    if (c && c != '.' && c != ':' && c != '[') continue;
    const std::string_view partie = nom.substr(nDebut, i - nDebut);
    if (partie.empty()) {
      parties.resize(nAvant);
      return false;
    }
    parties.push_back({std::string(partie), nSeparateur});
    if (!c) break;
    if (c == '[') {
      nSeparateur = SN_INDICE;
      nDebut = i;
      continue;
    }
    const bool bDouble = i + 1 < nom.size() && nom[i + 1] == c;
    i += bDouble;
    nSeparateur = c == '.' ? (bDouble ? SN_POINTS : SN_POINT) : (bDouble ? SN_POINT : SN_DEUXPOINTS);
    nDebut = i + 1;
  }
  parties.push_back({{}, SN_FIN});
  return true;
}

int32_t nNormaliseNomQualifie(std::string_view nom, std::string& sNormalise) {
  sNormalise.clear();
  if (nom.empty()) return -1;
  int32_t nSeparateurs = 0;
  for (size_t i = nom.starts_with(':'); i < nom.size() && nom[i]; ++i) {
    char c = nom[i];
    if (c == '.' || c == ':') {
      if (i + 1 < nom.size() && nom[i + 1] == c) ++i;
      c = '.';
    }
    nSeparateurs += c == '.' || c == '[';
    sNormalise += c;
  }
  return nSeparateurs;
}

void RemplacePrefixe(CXSz& szResultat, const char* pszNom, const char* pszPrefixe,
                     const char* pszRemplacement) {
  std::string sNom, sPrefixe;
  nNormaliseNomQualifie(pszNom ? pszNom : "", sNom);
  nNormaliseNomQualifie(pszPrefixe ? pszPrefixe : "", sPrefixe);
  if (sPrefixe.empty() || !bCommencePar(sNom, sPrefixe) ||
      (sNom.size() > sPrefixe.size() && sNom[sPrefixe.size()] != '.')) {
    return szResultat.Affecte(pszNom);
  }
  szResultat.AffecteConcatene(pszRemplacement, sNom.c_str() + sPrefixe.size());
}

bool CXDictionnaireChaines::bChargeTable(std::vector<CXDictionnaireChaines>& table, std::string_view texte,
                                         std::string_view prefixe) {
  std::vector<CXDictionnaireChaines> nouvelle;
  std::string sPrefixe, sNom;
  const int nSeparateurs = nNormaliseNomQualifie(prefixe, sPrefixe);
  while (!texte.empty()) {
    std::string_view ligne = PrendJusqua(texte, "\r\n");
    const std::string_view nom = PrendJusqua(ligne, "\t");
    const std::string_view valeur = PrendJusqua(ligne, "\t");
    int nRetire = -1;
    if (!sPrefixe.empty()) {
      nNormaliseNomQualifie(nom, sNom);
      nRetire = bCommencePar(sNom, sPrefixe) ? nSeparateurs + 1 : 0;
      if (nRetire && sNom.size() > sPrefixe.size() && sNom[sPrefixe.size()] != '.') continue;
    }
    if (!bRemplit(nouvelle.emplace_back(), nom, valeur, nRetire)) return false;
  }
  table = std::move(nouvelle);
  return true;
}
