#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

#include "values/Types.h"

class CDescriptionType;
class CElement;
class CInstanceClasse;
class CValeurDynamique;
class CVM;
class CWrapperObjet;
class CXChaine;
class CXError;
class CXSz;
struct SDefinition;
struct STDesignationPropriete;

/// A full type in 6 bytes: the code and a word that depends on it: a counted description (classes,
/// structures, arrays, containers), an owned name (107, 4203), the format of a numeric (scale, then
/// precision), a declared length, or 0.
#pragma pack(push, 1)
struct STypeVM {
  uint16_t wCode = 0;
  uint32_t nDescription = 0;  // unaligned inside a cell: read and write it by value

  void Libere();  // releases what the description word holds; the code stays
  void Vide();
  static void Copie(const STypeVM& source, STypeVM& cible);  // releases what the target held
  void SetDescription(CDescriptionType* pclDescription);     // adds a reference
  uint32_t nGetTaille() const;                               // bytes in native storage
  uint32_t nGetTailleCible(uint32_t nDisposition) const;     // in memory layout 0 to 5
  static bool bEgal(const STypeVM& a, const STypeVM& b);
  /// Whether a value of the second type may stand where the first is declared.
  static bool bCompatible(const STypeVM& declare, const STypeVM& donne);

  uint16_t wCodeNu() const { return wCode & kMasqueType; }
  bool bNul() const { return (wCode & kTypeNull) != 0; }
  uint8_t nPrecision() const { return nDescription >> 8; }
  uint8_t nEchelle() const { return nDescription; }
  template <class T>
  T* pDescription() const {
    return reinterpret_cast<T*>(nDescription);
  }
};

/// A value of the language: on the evaluation stack, in locals, parameters and results, and as other modules
/// receive it. A cell owns its content exactly when its release flag is set. Setters treat a cell as empty;
/// who reuses a cell clears it first.
struct alignas(4) SValeurVM {
  uint8_t tabContenu[12] = {};  // the value in place, or a pointer to its content
  STypeVM stType;
  uint16_t wReserve = 0;
  uint32_t nLiberation = 0;

  template <class T>
  T Contenu(size_t nPosition = 0) const {
    T valeur;
    std::memcpy(&valeur, tabContenu + nPosition, sizeof valeur);
    return valeur;
  }
  template <class T>
  void SetContenu(T valeur, size_t nPosition = 0) {
    static_assert(sizeof valeur <= sizeof tabContenu);
    std::memcpy(tabContenu + nPosition, &valeur, sizeof valeur);
  }
  void* pContenu() const { return Contenu<void*>(); }
  CXChaine& Chaine() { return reinterpret_cast<CXChaine&>(tabContenu); }  // types 16, 19 and 28
  const CXChaine& Chaine() const { return reinterpret_cast<const CXChaine&>(tabContenu); }

  /// Leaves the cell without type, description and release flag. The content is out of the cell before it is
  /// released: a release can run program code that meets this cell.
  void Libere(CVM* pclVM) {
    if (nLiberation) {
      LibereContenu(pclVM);
    } else {
      stType = {};
    }
  }
  static void Copie(const SValeurVM& source, SValeurVM& cible);       // the target counts as empty
  static void CopieBrute(const SValeurVM& source, SValeurVM& cible);  // content not shared or duplicated
  static void Deplace(SValeurVM& cible, SValeurVM& source) {
    if (&cible == &source) return;
    cible = source;
    source.stType = {};
    source.nLiberation = 0;
  }
  static void Remplace(SValeurVM& cible, SValeurVM& source, CVM* pclVM);

  /// A value of a type without description; the release flag is the type's.
  template <class T>
  void Set(uint16_t wCode, T valeur) {
    *this = {};
    SetContenu(valeur);
    stType.wCode = wCode;
    nLiberation = ProprietesType(wCode).bLiberation;
  }
  /// The same for a type whose values own nothing.
  template <class T>
  void SetScalaire(uint16_t wCode, T valeur) {
    SetContenu(valeur);
    SetTypeScalaire(wCode);
  }
  void SetTypeScalaire(uint16_t wCode) {
    auto* const pnMots = reinterpret_cast<uint32_t*>(this);  // whole words are fastest to write and to read
    pnMots[3] = wCode;
    pnMots[4] = 0;
    pnMots[5] = 0;
  }
  void SetBooleen(bool bValeur) { SetScalaire<int32_t>(zqBooléen, bValeur); }
  void SetEntier(int32_t nValeur) { SetScalaire(zqEntier_4, nValeur); }
  void SetEntier8(int64_t nValeur) { SetScalaire(zqEntier_8, nValeur); }
  void SetReel8(double rValeur) { SetScalaire(zqRéel_8, rValeur); }
  void SetChaine(const CXChaine& chaine, uint16_t wCode = zqChaîne);  // shared

  /// Without a level the instance is seen as its own class. A null instance, or one without class, gives an
  /// empty value of type 37.
  void SetInstance(CInstanceClasse* pclInstance, CDescriptionType** ppclNiveau = nullptr);
  void SetStructure(CDescriptionType* pclDescription, void* pStockage);
  void SetObjet(CWrapperObjet* pclObjet);  // takes over the caller's reference
  /// An empty holder gives a null integer, none at all an empty cell. False: no value can be made of it.
  [[nodiscard]] bool bSetDepuisDynamique(const CValeurDynamique* pclPorteur, CXError* pclErreur);

  // Values that stand for others, or have parts. What is answered carries a reference for the caller; null or
  // false after a failure. More of them in access/Acces.h.
  // Objects and element references become what they stand for; with bLitElement only the latter.
  [[nodiscard]] bool bDereference(CVM* pclVM, CXError* pclErreur);
  [[nodiscard]] bool bLitElement(CVM* pclVM, CXError* pclErreur);
  [[nodiscard]] bool bConvertitSimple(uint16_t wCible, CVM* pclVM, CXError* pclErreur);
  /// Also to the types that only parameters of modules have. After a failure, which is told in the machine's
  /// own error object, an element reference may have become its value.
  [[nodiscard]] bool bConvertit(uint16_t wCible, CVM& vm);
  void* pclGetObjet() const;  // native object, without reference
  CElement* pclGetMembre(const char* pszNom, CVM* pclVM, CXError* pclErreur);
  CElement* pclGetPropriete(CElement* pclVariable, STDesignationPropriete* pstPropriete, CVM* pclVM,
                            CXError* pclErreur);
  void* piGetObjet61(CVM* pclVM, CXError* pclErreur);  // the interface of a procedure reference
  void* pclGetAdaptateur(uint32_t nDemande, CVM* pclVM, CXError* pclErreur);  // for loops over the elements
  void GetTexte(CXSz& szNom, CVM* pclVM, CXError* pclErreur);                 // the name of its type
  SDefinition DecritType() const;  // what programs can learn about it (DefinitionsTypes.h)

 private:
  void LibereContenu(CVM* pclVM);
};
#pragma pack(pop)
static_assert(sizeof(STypeVM) == 6 && offsetof(STypeVM, nDescription) == 2);
static_assert(sizeof(SValeurVM) == 24 && offsetof(SValeurVM, stType) == 12 &&
              offsetof(SValeurVM, nLiberation) == 20);

/// Plain type records with an address, such as gstTypeVMStatique<zqEntier_4>.
template <uint16_t wCode>
inline constexpr STypeVM gstTypeVMStatique{wCode};
