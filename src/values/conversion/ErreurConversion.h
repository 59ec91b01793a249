#pragma once

#include <cstdint>

#include "values/Valeur.h"

class CXError;

/// What a failed conversion or operation reports: the types that it met. Made and raised in one expression:
///
///     SErreurConversion::InitValeur(valeur, stCible).Signale(pclErreur);
///
/// Every report does nothing without an error object.
class SErreurConversion {
 public:
  // Those with one type name only the source.
  static SErreurConversion InitUnCode(uint16_t wCode) { return {{wCode}, nullptr, {wCode}, 1}; }
  static SErreurConversion InitUnType(const STypeVM& stType) { return {stType, nullptr, stType, 1}; }
  static SErreurConversion InitOperande(const SValeurVM& valeur) {
    return {valeur.stType, valeur.tabContenu, valeur.stType, 1};
  }
  static SErreurConversion InitCodes(uint16_t wSource, uint16_t wCible) {
    return {{wSource}, nullptr, {wCible}, 2};
  }
  static SErreurConversion InitCodeEtType(uint16_t wSource, const STypeVM& stCible) {
    return {{wSource}, nullptr, stCible, 2};
  }
  static SErreurConversion InitTypeEtCode(const STypeVM& stSource, uint16_t wCible) {
    return {stSource, nullptr, {wCible}, 2};
  }
  static SErreurConversion InitTypes(const STypeVM& stSource, const STypeVM& stCible) {
    return {stSource, nullptr, stCible, 2};
  }
  static SErreurConversion InitValeurCode(const SValeurVM& valeur, uint16_t wCible) {
    return {valeur.stType, valeur.tabContenu, {wCible}, 2};
  }
  static SErreurConversion InitValeur(const SValeurVM& valeur, const STypeVM& stCible) {
    return {valeur.stType, valeur.tabContenu, stCible, 2};
  }
  SErreurConversion(const SErreurConversion&) = delete;
  SErreurConversion& operator=(const SErreurConversion&) = delete;
  ~SErreurConversion();

  void Signale(CXError* pclErreur) const;  // 1143, 1127 or 1021
  void SignaleCode(CXError* pclErreur, uint32_t nErreur) const;
  void SignaleOperande(CXError* pclErreur, uint32_t nErreur, const char* pszNom) const;

  const void* pSource;  // the value's data, or null: names composite types more precisely
  bool bDepassement = false;

 private:
  SErreurConversion(const STypeVM& stSource, const void* pSource, const STypeVM& stCible, int nTypes);

  STypeVM m_stSource, m_stCible;
  int m_nTypes;  // how many the report names
};

// The property of a variable (Proprietes.def) that does not take a value, or the type or range it wants.
void ErreurTypeInvalideCode(CXError* pclErreur, uint32_t nPropriete, uint16_t wDonne);
void ErreurTypeInvalide(CXError* pclErreur, uint32_t nPropriete, const STypeVM& stDonne);
void ErreurHorsBornes(CXError* pclErreur, uint32_t nPropriete, int32_t nValeur, int32_t nMinimum,
                      int32_t nMaximum);

void ErreurValeurInvalide(CXError* pclErreur, const char* pszNom, const STypeVM* pstType);
void ErreurTexte(CXError* pclErreur, uint32_t nErreur, const char* pszTexte);

/// A value that an operator met: its type, and its data or null.
struct SOperande {
  const STypeVM& stType;
  const void* pDonnees = nullptr;
};
void ErreurOperandes(CXError* pclErreur, const char* pszOperation, const SOperande& a, const SOperande& b);
void ErreurOperande(CXError* pclErreur, const char* pszOperation, const SOperande& operande);

/// Operators that errors name by their place in a table of messages.
enum NomOperateur : uint32_t { NO_ET, NO_OU, NO_NON, NO_MODULO };

// Report the CodeResultat of an operator; answer whether the program may go on.
bool __bSignaleResultatBinaire(const char* pszOperateur, int32_t nResultat, CXError* pclErreur,
                               const SOperande& a, const SOperande& b);
bool __bSignaleResultatUnaire(const char* pszOperateur, int32_t nResultat, CXError* pclErreur,
                              const SOperande& operande);
bool bSignaleResultatBinaire(uint32_t nOperateur, int32_t nResultat, CXError* pclErreur, const SOperande& a,
                             const SOperande& b);
bool bSignaleResultatUnaire(uint32_t nOperateur, int32_t nResultat, CXError* pclErreur,
                            const SOperande& operande);
