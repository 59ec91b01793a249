#pragma once

#include <string>
#include <string_view>

// Texts of paths; nothing here looks at a disk. Separators are "\" and "/". Results of more than 260
// characters are refused.

/// The parts of a path. They lie in the text given.
struct SPartiesChemin {
  std::string_view lecteur;     // "X:" or "\\server\share"
  std::string_view repertoire;  // with its final separator
  std::string_view nom;
  std::string_view extension;  // with its dot

  std::string_view LecteurRepertoire() const { return {lecteur.data(), lecteur.size() + repertoire.size()}; }
  std::string_view NomExtension() const { return {nom.data(), nom.size() + extension.size()}; }
};
/// All parts of a path of more than 260 characters are empty.
SPartiesChemin DecoupeChemin(std::string_view chemin);

size_t nLongueurRacine(std::string_view chemin);  // of "X:" or "\\server\share"; 0: none
const char* pszNomFichierDeChemin(const char* pszChemin);

void AjouteSeparateurFinal(std::string& chemin);  // not to an empty text
void SupprimeSeparateurFinal(std::string& chemin);
void ChangeExtension(std::string_view extension, std::string& chemin);  // with or without its dot
void SupprimeExtension(std::string& chemin);

std::string CopieMajuscules(std::string_view texte);  // accented letters too
bool bMemeChemin(std::string_view a, std::string_view b);

/// A path as seen from a folder: ".\" or one "..\" for each level up. False: another drive, or the root was
/// reached and is not allowed.
bool bCheminRelatif(std::string_view base, std::string& destination, std::string_view chemin,
                    bool bArretRacine = false);
/// A path that begins with "." as seen from a folder; others stay as they are. False: there is no such
/// folder.
bool bCheminAbsolu(std::string_view base, std::string_view chemin, std::string& destination);
