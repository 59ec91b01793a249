#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

class CXSz;

/// What stands before a part of a qualified name.
enum SeparateurNom : uint32_t {
  SN_FIN = 0,         // the empty part that ends every split
  SN_POINT = 1,       // start of the name, "." or "::"
  SN_POINTS = 2,      // ".."
  SN_DEUXPOINTS = 3,  // ":"
  SN_INDICE = 4,      // "[", which belongs to the part
};

struct SPartieNom {
  std::string sTexte;
  SeparateurNom nSeparateur;

  bool operator==(const SPartieNom&) const = default;
};
using NomDecoupe = std::vector<SPartieNom>;

/// Appends the parts of a name such as a.b..c:d::e[1]; false, adding nothing, when one would be empty.
[[nodiscard]] bool bDecoupeNomQualifie(std::string_view nom, NomDecoupe& parties);

/// The name with "." for every separator. Answers the number of separators and subscripts, -1 for an empty
/// name.
int32_t nNormaliseNomQualifie(std::string_view nom, std::string& sNormalise);

/// Puts the replacement for the prefix when the name is the prefix or goes on with a point after it, case and
/// accents apart. Otherwise the result is the name.
void RemplacePrefixe(CXSz& szResultat, const char* pszNom, const char* pszPrefixe,
                     const char* pszRemplacement);

/// One pair of a table that maps qualified names to others.
struct CXDictionnaireChaines {
  std::string sNom;
  std::string sTete;  // first part of the name, when the table was read without a prefix
  NomDecoupe partiesNom;
  NomDecoupe partiesValeur;

  /// Reads lines of "name TAB value". With a prefix, names below it lose it, and names that only begin with
  /// the same letters are left out. False, with the table as it was, when a name does not split.
  [[nodiscard]] static bool bChargeTable(std::vector<CXDictionnaireChaines>& table, std::string_view texte,
                                         std::string_view prefixe);
};
