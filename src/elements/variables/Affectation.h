#pragma once

#include <cstdint>

class CVM;
class CXError;
struct STypeVM;
struct SValeurVM;

/// How a value gets into a variable.
enum GenreAffectation : uint32_t {
  GA_VALEUR,     // an assignment
  GA_MEMBRES,    // the same, but objects of other classes may give their members
  GA_COPIE,      // the content is copied, never shared
  GA_REFERENCE,  // the object is shared, never copied
  GA_AJOUT,      // the value is added to a list
  GA_INITIALE,   // the object gets its first content again; there is no value
};

struct SAffectation {
  void* pStockage;
  const STypeVM& stType;
  const SValeurVM& valeur;
  GenreAffectation eGenre;
  const char* pszNom;  // of the variable
  CVM* pclVM;
  CXError* pclErreur;
};

/// What the owner of a type answers.
enum class ReponseAffectation {
  Faite,
  Refusee,  // the error is set
  Generale  // as with all objects: the value is shared, a null one empties the variable, others are refused
};

/// A value into a variable that holds an object, a container or a structure. The value may be what the
/// variable already holds. Refused: the variable is unchanged, except where a member failed half way.
[[nodiscard]] bool bAffecteObjet(const SAffectation& affectation);

/// The variable gives its object back and holds none.
void VideObjet(CVM* pclVM, const STypeVM& stType, void* pStockage);
