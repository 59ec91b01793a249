#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "foundation/Operations.h"

class CElement;
class CVariable;
class CVM;
struct STDescripteurVariable;
struct STListeDescripteurs;
struct SValeurVM;

/// Variables by number and by name: the locals and parameters of a frame, the globals of a machine, a module
/// or a collection. The objects and values of one call lie in one block, which the table owns; a slot can
/// also hold the caller's own element, which it does not own.
class CTableVariables {
 public:
  enum Etat : uint32_t { kVide, kEnCours, kLiee, kAvecSupplements };

  virtual void Detruit(uint32_t nDrapeaux) { DetruitObjet(this, nDrapeaux); }  // 0

  CTableVariables();
  ~CTableVariables();
  CTableVariables(const CTableVariables&) = delete;
  CTableVariables& operator=(const CTableVariables&) = delete;

  /// One block for the variables and the bytes of their values. False: error 1063 on the machine.
  [[nodiscard]] bool bAlloue(const STListeDescripteurs& stListe, CVM& vm);
  /// Fills a slot: from the argument's cell, or with the initial value when there is none.
  [[nodiscard]] bool bLieVariable(const STDescripteurVariable& stDescripteur, uint32_t nPlace,
                                  SValeurVM* pclArgument, CVM& vm, uint32_t nModeLiaison);
  /// An argument beyond the declared ones.
  [[nodiscard]] bool bAjouteVariableSupplementaire(const STDescripteurVariable& stDescripteur,
                                                   SValeurVM* pclArgument, CVM& vm);
  /// All slots are filled.
  void TermineLiaison() {
    if (m_eEtat == kEnCours) m_eEtat = kLiee;
  }
  /// A local that gets its type with its first value.
  [[nodiscard]] bool bAffecteLocale(uint32_t nPlace, SValeurVM& valeur, CVM& vm);
  /// The same variables in a second table, for handler code that runs in a frame of its own.
  [[nodiscard]] bool bCopieDisposition(const CTableVariables& source, CVM& vm);
  /// Releases every variable that the table owns; it can be laid out anew.
  void LibereLocales(CVM* pclVM);

  CElement* pclChercheLocale(const char* pszNom);  // with a reference added, or null
  const char* pszLocaleSuivante();                 // null at the end, then from the start again
  void CreeIndexNoms();

  uint32_t nNombre() const { return m_nLocales; }
  Etat eEtat() const { return m_eEtat; }
  CElement* pclLocale(uint32_t nPlace) const { return m_ppclVariables[nPlace]; }  // null: not bound
  /// The value of a local, for the instructions that know its type from the compiler.
  template <class T>
  T& Locale(uint32_t nPlace) const {
    return *static_cast<T*>(m_ppStockages[nPlace]);
  }
  /// The type whose cells can be copied to and from that place as they are; 0: only the element knows how.
  uint16_t wTypeDirect(uint32_t nPlace) const { return m_pwTypesDirects[nPlace]; }

 protected:
  void* pAlloueDonnees(uint32_t nOctets);  // null when the block has none left

  struct IndexNoms;
  struct BlocSupplementaire;

  uint32_t m_nLocales = 0;
  CElement** m_ppclVariables = nullptr;  // by slot
  void** m_ppStockages = nullptr;        // by slot: the value of each
  uint16_t* m_pwTypesDirects = nullptr;  // by slot: of initialised booleans, integers and reals, else 0
  const char** m_ppszNoms = nullptr;     // by slot
  uint8_t* m_pDonnees = nullptr;         // values; those without a fixed place come from the tail
  uint32_t m_nDonnees = 0;
  uint32_t m_nDonneesPrises = 0;
  CVariable* m_pclObjets = nullptr;  // the table's own variables, in the order of their making
  uint32_t m_nObjets = 0;
  Etat m_eEtat = kVide;
  uint16_t m_wCurseur = 0;
  std::unique_ptr<IndexNoms> m_pclIndex;  // from the folded name; made on request
  std::vector<std::unique_ptr<BlocSupplementaire>> m_tabSupplements;
};
