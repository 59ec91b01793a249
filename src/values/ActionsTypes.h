#pragma once

#include <cstdint>

class CDescriptionType;
class CElement;
class CTamponValeurs;
class CValeurDynamique;
class CVM;
class CXError;
class CXPorteurDescripteurs;
class IMembres;
class IObjetReference;
class IVisiteurElements;
enum class ReponseAffectation;
struct SAffectation;
struct STDesignationCellule;
struct SValeurVM;
struct STReferenceObjet;
struct STypeVM;
struct stIndicesTableau;

/// What only the owner of a type can do with its values. Owners give their rows when the library loads; the
/// engine's plain types have theirs from the start. What is missing is not possible with values of the type.
/// Objects are never null where nothing else is said.
struct SActionsType {
  /// Releases the content of a cell that nobody else can reach any more.
  void (*pfnLibere)(SValeurVM& valeur, CVM* pclVM) = nullptr;
  /// Gives a copied cell, whose payload still is the source's, its own part in the content.
  void (*pfnPartage)(SValeurVM& copie) = nullptr;
  /// Whether two descriptions make the same type; without it only the same description does.
  bool (*pfnMemeType)(const STypeVM& a, const STypeVM& b) = nullptr;
  /// For instances (37), structure instances (4132) and native objects (111): the place that holds the
  /// description of the object's own class or structure; null when it has none.
  CDescriptionType** (*pfnPlaceDescription)(void* pObjet) = nullptr;
  /// Whether an object that references still hold has not been freed or gone; null is none either.
  bool (*pfnVerifie)(void* pObjet, CXError* pclErreur) = nullptr;

  // Answers carry a reference for the caller.

  /// For native objects (111): what the object stands for, into an empty cell.
  bool (*pfnLitValeur)(void* pObjet, SValeurVM& valeur, CVM* pclVM, CXError* pclErreur) = nullptr;
  /// Of any value of the type, also one without content.
  CElement* (*pfnMembre)(const SValeurVM& valeur, const char* pszNom, CVM* pclVM,
                         CXError* pclErreur) = nullptr;
  CElement* (*pfnSousElement)(void* pObjet, stIndicesTableau* pstIndices, CXError* pclErreur) = nullptr;
  void* (*pfnAdaptateur)(const SValeurVM& valeur, uint32_t nDemande, CVM* pclVM,
                         CXError* pclErreur) = nullptr;
  /// The element that answers for an object or container; without reference. Lists, stacks and queues (113)
  /// answer adapters and operations through it, all of them the debugger.
  CElement* (*pfnElement)(void* pConteneur) = nullptr;
  void (*pfnReference)(const SValeurVM& valeur, STReferenceObjet& stReference) = nullptr;
  /// For structure instances (4132): the structure itself, as values of type 36 have it.
  void* (*pfnDonnees)(void* pObjet) = nullptr;
  /// The interface through which holders carry the value; bExterne: one for other modules.
  IObjetReference* (*pfnInterface)(const SValeurVM& valeur, bool bExterne, CVM* pclVM,
                                   CXError* pclErreur) = nullptr;
  /// Whether an object has no content; without it none is empty. False: the error is set.
  bool (*pfnEstVide)(void* pObjet, bool& bVide, CXError* pclErreur) = nullptr;

  // Native storage, as the operations of storage/VieStockage.h. The handle of an object needs only the first:
  // it is released and shared as in cells.

  /// Makes the object of a new value, or what lies in its storage. Instances are constructed afterwards.
  bool (*pfnInitialiseStockage)(CVM& vm, const STypeVM& stType, void* pStockage, bool bConstruit,
                                const char* pszNom, const CXPorteurDescripteurs* pclAttributs) = nullptr;
  /// For what lies in the storage; for data sources (20), which are closed before their name goes.
  void (*pfnLibereStockage)(CVM* pclVM, const STypeVM& stType, void* pStockage) = nullptr;
  /// For values that are copied in depth.
  bool (*pfnAffecteStockage)(void* pCible, const void* pSource, const STypeVM& stType, CVM* pclVM,
                             CXError* pclErreur) = nullptr;

  // Saved states (storage/ValeursSauvees.h). Errors end the saving or the reading; 0: none.

  /// The members of structures and living instances, and native objects in a form of their own.
  int32_t (*pfnEcritSauve)(CTamponValeurs& tampon, const void* pStockage, const STypeVM& stType) = nullptr;
  int32_t (*pfnLitSauve)(CTamponValeurs& tampon, void* pStockage, const STypeVM& stType) = nullptr;
  int32_t (*pfnVisiteElements)(void* pObjet, IVisiteurElements& visiteur) = nullptr;
  /// A new element of that key or, without one, at the end; null after a failure.
  void* (*pfnAjouteElement)(void* pObjet, const CValeurDynamique* pclCle, const STypeVM*& pstType,
                            CVM& vm) = nullptr;

  // Variables of the type. Their storage is given; it may hold no object.

  /// What assignments do (elements/variables/Affectation.h) beyond sharing the object of a value.
  ReponseAffectation (*pfnAffecteValeur)(const SAffectation& affectation) = nullptr;
  /// The program ends an object that others may still hold. False: the error is set.
  bool (*pfnTermine)(void* pObjet, CVM* pclVM, CXError* pclErreur) = nullptr;
  /// A cell of an array, a member of a structure or an object, as component modules name them.
  CElement* (*pfnPartie)(void* pStockage, const STypeVM& stType, const STDesignationCellule& stCellule,
                         CXError* pclErreur) = nullptr;
  /// What takes part in transfers between types, and where it lies: for structures, also without an object of
  /// their own, instances and native objects. Null: the type has no members.
  IMembres* (*pfnMembres)(void* pObjet, CDescriptionType* pclDescription, void*& pDonnees) = nullptr;
  /// The elements of an array, the bytes of an object.
  uint32_t (*pfnTaille)(const void* pStockage, const STypeVM& stType) = nullptr;
};

void SetActionsType(uint16_t wCode, const SActionsType& stActions);
const SActionsType& ActionsType(uint16_t wCode);  // the null bit does not count

/// A property as compiled code names it, as in `value..Name`: by its name, or by its number in each family of
/// elements (-1: none).
struct STDesignationPropriete {
  const char* pszNom;
  const int16_t* pnNumeros;  // null: only the name is known
  uint32_t nNumeros;
};

/// What the elements make for values; set when the library loads.
struct SFabriqueElements {
  /// The property of a variable's value, or of a value that stands alone. Null: it has none of that name.
  CElement* (*pfnPropriete)(const SValeurVM& valeur, CElement* pclVariable,
                            const STDesignationPropriete& stPropriete, CVM* pclVM,
                            CXError* pclErreur) = nullptr;
  /// The objects that code names without saying which: the current one (0), its field (1) ... Null: none.
  CElement* (*pfnObjetImplicite)(CVM& vm, uint32_t nGenre) = nullptr;
  /// An element of its own that holds a copy of the value.
  CElement* (*pfnValeur)(const SValeurVM& valeur) = nullptr;
};
extern SFabriqueElements gstFabriqueElements;
