/*
 * Works on path texts alone: takes them apart, edits their endings and turns them from absolute to
 * relative and back. nLongueurRacine decides where the drive or share ends; splitting and both
 * conversions build on it, so that climbing from folder to folder stops at the root. The
 * conversions hand their results to bDonne, which checks the length, except for an empty base,
 * where the path is copied directly.
 */
#include "foundation/streams/paths/Chemins.h"

#include "foundation/strings/locale/Pliage.h"
#include "platform/paths.h"

namespace {

constexpr char kSeparateurs[] = "\\/";

bool bSeparateur(char c) {
  return c == '\\' || c == '/';
}

/// Where the last extension begins, with its dot; the whole length when there is none.
size_t nDebutExtension(std::string_view chemin) {
  const size_t n = chemin.find_last_of(".\\/");
  return n != std::string_view::npos && chemin[n] == '.' ? n : chemin.size();
}

std::string_view SansSeparateurFinal(std::string_view chemin) {
  return chemin.substr(0, chemin.find_last_not_of(kSeparateurs) + 1);
}

// After a refusal destination keeps its old text.
bool bDonne(std::string chemin, std::string& destination) {
  if (chemin.size() > platform::kMaxPath) return false;
  destination = std::move(chemin);
  return true;
}

}  // namespace

// "\\srv\share\dir" gives 11, the place of the separator after the share. "\\srv" alone gives 0,
// and so does a start with two different separators.
size_t nLongueurRacine(std::string_view chemin) {
  if (chemin.size() < 2) return 0;
  if (chemin[1] == ':') return 2;
  if (!bSeparateur(chemin[0]) || chemin[1] != chemin[0]) return 0;
  const size_t nServeur = chemin.find_first_of(kSeparateurs, 2);
  if (nServeur == std::string_view::npos) return 0;
  return std::min(chemin.find_first_of(kSeparateurs, nServeur + 1), chemin.size());
}

SPartiesChemin DecoupeChemin(std::string_view chemin) {
  if (chemin.size() > platform::kMaxPath) chemin = {};
  const size_t nRacine = nLongueurRacine(chemin);
  // Without a separator find_last_of gives npos, and npos + 1 wraps to 0. The maximum keeps
  // "\\srv\share" whole as the root; otherwise its share would become the name.
  const size_t nNom = std::max(nRacine, chemin.find_last_of(kSeparateurs) + 1);
  const size_t nExtension = std::max(nNom, nDebutExtension(chemin));
  return {chemin.substr(0, nRacine), chemin.substr(nRacine, nNom - nRacine),
          chemin.substr(nNom, nExtension - nNom), chemin.substr(nExtension)};
}

const char* pszNomFichierDeChemin(const char* pszChemin) {
  const std::string_view chemin = pszChemin;
  const size_t nLecteur = chemin.size() >= 2 && chemin[1] == ':' ? 2 : 0;
  return pszChemin + std::max(nLecteur, chemin.find_last_of(kSeparateurs) + 1);
}

void AjouteSeparateurFinal(std::string& chemin) {
  if (!chemin.empty() && chemin.back() != '\\') chemin += '\\';
}

void SupprimeSeparateurFinal(std::string& chemin) {
  chemin.resize(SansSeparateurFinal(chemin).size());
}

void ChangeExtension(std::string_view extension, std::string& chemin) {
  // The old extension is cut before the new one is read, so extension must not lie in chemin.
  SupprimeExtension(chemin);
  if (!extension.starts_with('.')) chemin += '.';
  chemin += extension;
}

void SupprimeExtension(std::string& chemin) {
  chemin.resize(nDebutExtension(chemin));
}

std::string CopieMajuscules(std::string_view texte) {
  std::string copie(texte);
  SzMajuscules(copie.data());
  return copie;
}

bool bMemeChemin(std::string_view a, std::string_view b) {
  return a.size() == b.size() && CopieMajuscules(a) == CopieMajuscules(b);
}

bool bCheminRelatif(std::string_view base, std::string& destination, std::string_view chemin,
                    bool bArretRacine) {
  if (base.empty()) {
    destination = chemin;
    return true;
  }
  const std::string cherche = CopieMajuscules(chemin);
  std::string dossier = CopieMajuscules(base);
  AjouteSeparateurFinal(dossier);
  const std::string racine = dossier.substr(0, nLongueurRacine(dossier)) + '\\';
  // DecoupeChemin gives empty parts for a text that is too long, and an empty dossier would match
  // any path in the loop below. As both texts begin with racine, the loop ends there at the
  // latest.
  if (base.size() > platform::kMaxPath || !dossier.starts_with(racine) || !cherche.starts_with(racine))
    return false;

  std::string relatif;
  // From "C:\a\b" to "C:\a\c.txt": "C:\A\B\" does not fit, "C:\A\" one level up does, which gives
  // "..\c.txt". The tail comes from chemin and so keeps its case.
  while (!cherche.starts_with(dossier)) {
    dossier = DecoupeChemin(SansSeparateurFinal(dossier)).LecteurRepertoire();
    if (bArretRacine && dossier == racine) return false;
    relatif += "..\\";
  }
  if (relatif.empty()) relatif = ".\\";
  relatif += chemin.substr(dossier.size());
  return bDonne(std::move(relatif), destination);
}

bool bCheminAbsolu(std::string_view base, std::string_view chemin, std::string& destination) {
  if (chemin == ".") return bDonne(std::string(base), destination);
  if (!chemin.starts_with('.')) return bDonne(std::string(chemin), destination);
  base = SansSeparateurFinal(base);
  if (chemin.starts_with(".\\")) chemin.remove_prefix(2);
  while (chemin.starts_with("..\\")) {
    const size_t nParent = base.find_last_of(kSeparateurs);
    // "C:\a" still has a parent, as its separator at 2 is not before the root's end; "C:" has
    // none. In "\\srv\share" the last separator, at 5, lies inside the root of 11.
    if (nParent == std::string_view::npos || nParent < nLongueurRacine(base)) return false;
    base = SansSeparateurFinal(base.substr(0, nParent));
    chemin.remove_prefix(3);
  }
  return bDonne(std::string(base) + '\\' + std::string(chemin), destination);
}
