#pragma once

#include <cstdint>

class CDescriptionType;
class CInstanceClasse;
class CVM;
class CXError;
class CXPorteurDescripteurs;
struct STypeVM;

// The life of native storage (Stockage.h): its first value, copies, its end.
//
// Storage of zeros can be released at any time, and so can all of a block whose initialisation or copy failed
// half way, if it was zeros before.

/// A program's option: every instance that a variable makes ends with the variable.
inline bool gbForceDestructeurObjetNonDynamique = false;

/// First step: what needs no name and no program code.
[[nodiscard]] bool bValeurInitiale(CVM& vm, const STypeVM& stType, void* pStockage);
/// Second step, for storage after the first one or of zeros: objects and containers are made. bConstruit:
/// also native objects, and constructors run. Errors are on the machine.
[[nodiscard]] bool bInitVariableType(CVM& vm, const STypeVM& stType, void* pStockage, bool bConstruit,
                                     const char* pszNom, const CXPorteurDescripteurs* pclAttributs);
/// Both steps for consecutive elements, which are constructed. bZeros: the storage is not zeros yet.
[[nodiscard]] bool bInitTableauStockage(CVM& vm, const STypeVM& stType, void* pStockage, uint32_t nNombre,
                                        bool bZeros, const char* pszNom,
                                        const CXPorteurDescripteurs* pclAttributs);

/// Leaves storage that holds nothing, before anything is released: a release can run program code. The
/// members of a structure stay unless bMembres.
void LibereStockage(CVM* pclVM, const STypeVM& stType, void* pStockage, bool bMembres = true);
void LibereTableauStockage(CVM* pclVM, const STypeVM& stType, void* pStockage, uint32_t nNombre);

/// Makes an initialised element a copy of another, which may be itself. Objects are copied or shared as their
/// owners do it.
[[nodiscard]] bool bAffecteStockage(void* pCible, const void* pSource, const STypeVM& stType, CVM* pclVM,
                                    CXError* pclErreur);
/// The same for consecutive elements into storage that holds nothing, whatever its bytes.
[[nodiscard]] bool bCopieTableauStockage(CVM& vm, const STypeVM& stType, void* pCible, const void* pSource,
                                         uint32_t nNombre, const char* pszNom,
                                         const CXPorteurDescripteurs* pclAttributs, CXError* pclErreur);

/// The storage of types 37, 4133 and 16421.
struct STStockageInstance {
  enum Drapeau : uint32_t {
    SI_SANS_PROPRIETE = 1,  // does not keep the instance alive
    SI_DETRUIT = 2,         // its end is the end of the instance, whoever else has it
  };

  CInstanceClasse* pclInstance = nullptr;
  CDescriptionType** ppclNiveau = nullptr;  // through which the instance is seen
  uint32_t nDrapeaux = 0;
};
static_assert(sizeof(STStockageInstance) == 12);
