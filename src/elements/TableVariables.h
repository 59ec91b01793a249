#pragma once

#include <cstdint>
#include <memory>

#include "foundation/Operations.h"

class CElement;
class CModuleCode;
class CVariable;
class CVM;
class CXPoolMemoire;
struct STDescripteurVariable;
struct STListeDescripteurs;
struct STypeVM;
struct SValeurVM;

/// Variables by number and by name: the locals and parameters of a frame, the globals of a machine, a module
/// or a collection. Their values lie in one block, which the table owns. The variable objects of a frame are
/// made when something wants an element; they hold no value any more once the table has released them. A slot
/// can also hold the caller's own element.
class CTableVariables {
 public:
  enum Etat : uint32_t { kVide, kEnCours, kLiee };

  virtual void Detruit(uint32_t nDrapeaux) { DetruitObjet(this, nDrapeaux); }  // 0

  CTableVariables();
  ~CTableVariables();
  CTableVariables(const CTableVariables&) = delete;
  CTableVariables& operator=(const CTableVariables&) = delete;

  /// Makes the slots of a frame, with more behind them for arguments beyond the declared ones. False: error
  /// 1063 on the machine.
  [[nodiscard]] bool bAlloue(const STListeDescripteurs& stListe, CVM& vm, uint32_t nSupplements = 0);
  /// The same for the globals that a module declares: they outlive its run, and other threads use them.
  [[nodiscard]] bool bAlloueGlobales(CModuleCode& module, CVM& vm);
  /// Fills a slot: from the argument's cell, or with the initial value when there is none. The cell may give
  /// its content away.
  [[nodiscard]] bool bLieVariable(uint32_t nPlace, SValeurVM* pclArgument, CVM& vm, uint32_t nModeLiaison);
  /// All slots are filled.
  void TermineLiaison();
  /// A local that gets its type with its first value.
  [[nodiscard]] bool bAffecteLocale(uint32_t nPlace, SValeurVM& valeur, CVM& vm);
  /// The same variables in a second table, for handler code that runs in a frame of its own.
  [[nodiscard]] bool bCopieDisposition(const CTableVariables& source, CVM& vm);
  /// The instances of classes go while their frame still stands: their destructors are code of the program.
  void LibereInstances(CVM& vm);
  /// Releases every variable that the table owns; it can be laid out anew.
  void LibereLocales(CVM* pclVM);

  CElement* pclChercheLocale(const char* pszNom);  // with a reference added, or null
  const char* pszLocaleSuivante();                 // null at the end, then from the start again
  void CreeIndexNoms();                            // for tables whose variables are often sought by name
  const CModuleCode* pclModule() const { return m_pclModule; }  // that declares globals; it is kept

  uint32_t nNombre() const { return m_nLocales; }
  Etat eEtat() const { return m_eEtat; }
  /// Null: not bound.
  CElement* pclLocale(uint32_t nPlace) const {
    const SPlace& stPlace = m_tabPlaces[nPlace];
    return stPlace.pclElement || !stPlace.pStockage ? stPlace.pclElement : pclFaitVariable(nPlace);
  }
  /// Another element stands for a local, as in loops; answers the one before. No reference changes hands.
  CElement* pclRemplaceLocale(uint32_t nPlace, CElement* pclElement);
  /// The value of a local, for the instructions that know its type from the compiler.
  template <class T>
  T& Locale(uint32_t nPlace) const {
    return *static_cast<T*>(m_tabPlaces[nPlace].pStockage);
  }
  /// Parameters by reference may lie there in another type than the declared one.
  const STypeVM& stType(uint32_t nPlace) const;
  /// The type whose cells can be copied to and from that place as they are; 0: only the element knows how.
  uint16_t wTypeDirect(uint32_t nPlace) const { return m_tabPlaces[nPlace].nTypeDirect; }
  /// The type of a value that lies there but is more than such a cell, as texts are; 0: only the element knows.
  uint16_t wTypeEnPlace(uint32_t nPlace) const { return m_tabPlaces[nPlace].nTypeEnPlace; }
  /// Whether all locals are still numbers and booleans that nothing but typed instructions has touched.
  bool bIntacte() const;
  /// Gives them the values of the next call. False: an argument has another type.
  bool bReprend(const SValeurVM* pclArguments, uint32_t nArguments);
  /// Whether the local is a plain value, which needs no initialisation.
  bool bPrete(uint32_t nPlace) const { return m_tabPlaces[nPlace].nDrapeaux & kPrete; }

 protected:
  bool m_bDurable = false;  // the block does not come from the machine's pool

 private:
  /// Beside the flags that the variable gets (DrapeauVariable) when it is made.
  enum DrapeauPlace : uint8_t {
    kPrete = 1,
    kPropre = 64,    // the element is a variable of this table
    kContenu = 128,  // without an element the table releases the value
  };
  struct SPlace {
    CElement* pclElement;
    void* pStockage;
    uint8_t nTypeDirect;
    uint8_t nTypeEnPlace;
    uint8_t nDrapeaux;
  };
  struct IndexNoms;

  bool bAlloueBloc(const STListeDescripteurs& stListe, CVM& vm, uint32_t nSupplements);
  uint8_t* pDonnees() const { return reinterpret_cast<uint8_t*>(m_tabPlaces + m_nLocales); }
  void* pAlloueDonnees(uint32_t nOctets);
  void LieElement(SPlace& stPlace, const STDescripteurVariable& stDescripteur, SValeurVM& reference);
  [[nodiscard]] bool bLieSimple(SPlace& stPlace, const STDescripteurVariable& stDescripteur,
                                SValeurVM* pclArgument, CVM& vm);
  [[nodiscard]] bool bLieTypee(uint32_t nPlace, SValeurVM* pclArgument, CVM& vm, bool bCopie, bool bStricte);
  [[nodiscard]] bool bLieGenerique(uint32_t nPlace, SValeurVM& valeur, CVM& vm, bool bCopie);
  CVariable* pclNouvelleVariable(uint32_t nPlace, const STypeVM& stType) const;
  CElement* pclFaitVariable(uint32_t nPlace) const;
  const STDescripteurVariable& stDescripteur(uint32_t nPlace) const;

  SPlace* m_tabPlaces = nullptr;  // by slot; behind them in the same block lie the values
  uint32_t m_nLocales = 0;
  Etat m_eEtat = kVide;
  uint32_t m_nDonnees = 0;
  uint32_t m_nDonneesPrises = 0;   // values without a fixed place come from the tail
  void* m_pSupplements = nullptr;  // blocks for values that the tail has no room for
  const STListeDescripteurs* m_pstListe = nullptr;
  CXPoolMemoire* m_pclPool = nullptr;     // the block is from there; null: from the heap
  CModuleCode* m_pclModule = nullptr;     // that declares globals; one reference held
  std::unique_ptr<IndexNoms> m_pclIndex;  // from the folded name; made on request
  uint16_t m_wCurseur = 0;
};
