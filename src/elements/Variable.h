#pragma once

#include "elements/Element.h"
#include "interpreter/ContexteThread.h"
#include "values/Valeur.h"

class CExtremiteLiaison;
class CXPorteurDescripteurs;
class CXSerialBuffer;
class IContexteProprietaire;
struct STDescripteurVariable;
struct VARIANT;

/// Through which the host's element factory reaches a variable: its second interface.
class ISourceElement {
 public:
  virtual void SourceAddRef() = 0;                     // 0
  virtual void SourceRelease() = 0;                    // 1
  virtual void* piGetCollection() = 0;                 // 2
  virtual int32_t bSource3() { return 1; }             // 3
  virtual void Source4() {}                            // 4
  virtual void Source5() {}                            // 5
  virtual int32_t bSource6() { return 1; }             // 6
  virtual CExtremiteLiaison* piGetVue() = 0;           // 7: with a reference added
  virtual void DetruitSource(uint32_t nDrapeaux) = 0;  // 8

 protected:
  ~ISourceElement() = default;
  CExtremiteLiaison* m_piVue = nullptr;  // made on first use
};

/// A variable as an object among the objects of component modules: its third interface. Of its 40 operations
/// most answer 0.
class IObjetVariable {
 public:
  // clang-format off
#define ZERO(n) virtual int32_t nObjet##n() { return 0; }
  virtual void ObjetAddRef() = 0;                               // 0
  virtual void ObjetRelease() = 0;                              // 1
  virtual void* piObjetCollection() = 0;                        // 2
  virtual int32_t nObjet3() { return 1; }                       // 3
  ZERO(4) ZERO(5)
  virtual int32_t nGenreObjet() { return 6; }                   // 6
  ZERO(7) ZERO(8) ZERO(9) ZERO(10) ZERO(11) ZERO(12) ZERO(13)
  ZERO(14) ZERO(15) ZERO(16) ZERO(17) ZERO(18) ZERO(19) ZERO(20)
  virtual CElement* pclGetVariable() = 0;                       // 21: with a reference added
  ZERO(22) ZERO(23) ZERO(24)
  virtual int32_t nObjet25() { return 9; }                      // 25
  virtual int32_t nObjet26(uint32_t /*nMot*/) { return 0; }     // 26
  ZERO(27) ZERO(28) ZERO(29) ZERO(30) ZERO(31) ZERO(32) ZERO(33)
  ZERO(34) ZERO(35) ZERO(36) ZERO(37) ZERO(38) ZERO(39)
#undef ZERO
      // clang-format on

      protected : ~IObjetVariable() = default;
  int32_t m_nIndice = -1;  // 1-based; -1: none
};

/// An element that can stand for a property of its own value.
class CElementNumerote : public CElement {
 protected:
  int32_t m_nPropriete = -1;  // -1: the value itself
};

enum DrapeauVariable : uint32_t {
  DV_INITIALISEE = 1,
  DV_STOCKAGE_EMPRUNTE = 2,  // never freed by the variable
  DV_OPTION_4 = 4,
  DV_ARGUMENT = 8,  // a parameter that was passed
  DV_LOCALE = 16,
};

/// The variable of the language: a named, typed place for a value. The storage belongs to who made the
/// variable; only Libere frees it, the destructor never does.
class CVariable : public CElementNumerote,
                  public ISourceElement,
                  public IObjetVariable,
                  public CDansPool<POOL_VARIABLE> {
 public:
  explicit CVariable(IContexteProprietaire* piProprietaire = nullptr) : m_piProprietaire(piProprietaire) {}
  CVariable(void* pStockage, const STypeVM& stType, IContexteProprietaire* piProprietaire,
            CXPorteurDescripteurs* pclAttributs);
  ~CVariable();

  // CElement
  int32_t eGetGenreElement() override { return GE_VARIABLE; }
  uint16_t wGetTypeValeur() override;
  STypeVM* pGetDescriptionType() override { return &m_stType; }
  void* pGetStockage() override { return m_pStockage; }
  void* pGetStockageAux() override { return m_pStockage; }
  const char* pszGetNom() override { return m_pszNom; }
  CElement* pclClone() override;  // another variable over the same storage
  int32_t bOption4() override { return (m_nDrapeaux & DV_OPTION_4) != 0; }
  int32_t bAStockage() override { return m_pStockage != nullptr; }
  void SetLocale() override { m_nDrapeaux |= DV_LOCALE; }
  int32_t bEstLocale() override { return (m_nDrapeaux & DV_LOCALE) != 0; }
  void Detruit(uint32_t nDrapeaux) override;

  // What variables have beyond other elements.
  virtual int32_t nGetGenreSauvegarde() { return 2; }     // 87
  virtual int32_t nEcritEtat(CXSerialBuffer* pclTampon);  // 88: 0 = done
  virtual int32_t nLitEtat(CXSerialBuffer* pclTampon);    // 89: 0 = done

  // ISourceElement and IObjetVariable
  void SourceAddRef() override { AddRef(); }
  void SourceRelease() override { Release(); }
  void* piGetCollection() override;
  CExtremiteLiaison* piGetVue() override;
  void DetruitSource(uint32_t nDrapeaux) override { Detruit(nDrapeaux); }
  void ObjetAddRef() override { AddRef(); }
  void ObjetRelease() override { Release(); }
  void* piObjetCollection() override { return piGetCollection(); }
  CElement* pclGetVariable() override;

  /// Gives back all that the variable holds, its value included; it can then be given another storage.
  void Libere(CVM* pclVM);

  const char* m_pszNom = "";  // belongs to the code or to the maker
  STypeVM m_stType;
  void* m_pStockage = nullptr;                      // the value as its type lays it out
  uint32_t m_nLiaison = 0;                          // how a call bound it: 1, 2 or 3
  CXPorteurDescripteurs* m_pclAttributs = nullptr;  // of the declaration
  uint32_t m_nDrapeaux = 0;                         // DrapeauVariable
  IContexteProprietaire* m_piProprietaire;
  VARIANT* m_pstVariant = nullptr;          // of an automation value
  SValeurVM* m_pclCelluleRetour = nullptr;  // gets the last value when the variable is released
  const STDescripteurVariable* m_pstDescripteur = nullptr;
};
static_assert(sizeof(CVariable) == 76);

/// Makes an initialised value of the variable's type where there is none yet: 1. A variable that has its
/// value answers 2, or is reset to the initial one.
int32_t bInitialiseVariable(CVariable& variable, CVM& vm, uint32_t nArgument, bool bRAZ);
/// The class that fits the type, over storage of the caller; null when memory is short.
CVariable* pclCreeVariable(const STypeVM& stType, CXPorteurDescripteurs* pclAttributs,
                           IContexteProprietaire* piProprietaire, void* pStockage);
