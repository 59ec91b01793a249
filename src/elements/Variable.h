#pragma once

#include "elements/Element.h"
#include "elements/variables/Affectation.h"
#include "interpreter/threads/ContexteThread.h"
#include "values/Valeur.h"

class CXPorteurDescripteurs;
class CXSerialBuffer;
class IContexteProprietaire;
class IExtremiteLiaison;
struct STDescripteurVariable;
namespace platform {
struct Variant;
}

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
  virtual IExtremiteLiaison* piGetVue() = 0;           // 7: with a reference added
  virtual void DetruitSource(uint32_t nDrapeaux) = 0;  // 8

 protected:
  ~ISourceElement() = default;
  IExtremiteLiaison* m_piVue = nullptr;  // made on first use
};

/// A variable as an object among the objects of component modules: its third interface. Of its 40 operations
/// most answer 0.
class IObjetVariable {
 public:
  int32_t m_nIndice = -1;  // 1-based; -1: none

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

 protected:
  ~IObjetVariable() = default;
  // clang-format on
};

/// An element that can stand for a property of its own value.
class CElementNumerote : public CElement {
 public:
  int32_t m_nPropriete = -1;  // -1: the value itself

 protected:
  ~CElementNumerote() = default;
};

enum DrapeauVariable : uint32_t {
  DV_INITIALISEE = 1,
  DV_STOCKAGE_EMPRUNTE = 2,  // never freed by the variable
  DV_OPTION_4 = 4,
  DV_ARGUMENT = 8,  // a parameter that was passed; set when it is bound
  /// A parameter that was not passed and got its default value: the property "Default". SetLocale sets it,
  /// which only the store of that default calls (CTableVariables::bAffecteLocale).
  DV_DEFAUT = 16,
};

/// The variable of the language: a named, typed place for a value. The storage belongs to who made the
/// variable; only Libere frees it, the destructor never does.
class CVariable : public CElementNumerote,
                  public ISourceElement,
                  public IObjetVariable,
                  public CDansPool<POOL_VARIABLE> {
 public:
  explicit CVariable(IContexteProprietaire* piProprietaire = nullptr) : m_piProprietaire(piProprietaire) {}
  CVariable(void* pStockage, const STypeVM& stType, IContexteProprietaire* piProprietaire = nullptr,
            CXPorteurDescripteurs* pclAttributs = nullptr);
  ~CVariable();

  // What it is
  int32_t eGetGenreElement() override { return GE_VARIABLE; }
  uint16_t wGetTypeValeur() override;
  STypeVM* pGetDescriptionType() override { return &m_stType; }
  uint16_t GetDescriptionType(STypeVM* pstType) override;
  void GetNomType(CXSz* pszNom, CVM* pclVM, CXError* pclErreur) override;
  void AjouteDescriptionType(SDefinition* pstDefinition) override;
  uint32_t nGetTailleValeur() override;
  int32_t nGetFamillePropriete() override;
  int32_t bSetNumeroPropriete(int32_t nPropriete, CXError* pclErreur) override;
  void ResetNumeroPropriete() override { m_nPropriete = -1; }
  int32_t bNumeroProprieteDefini() override { return m_nPropriete != -1; }
  const char* pszGetNom() override { return m_pszNom; }
  void AjouteNomComplet(CXSz* pszNom) override;
  uint32_t nGetIdentiteProprietaire() override;
  uint32_t nGetInfoProprietaire() override;
  CVM* pclGetVM() override;
  int32_t bOption4() override { return (m_nDrapeaux & DV_OPTION_4) != 0; }
  void SetLocale() override { m_nDrapeaux |= DV_DEFAUT; }
  int32_t bEstLocale() override { return (m_nDrapeaux & DV_DEFAUT) != 0; }
  CElement* pclClone() override;  // another variable over the same storage
  void Detruit(uint32_t nDrapeaux) override;

  // What it holds
  void* pGetStockage() override { return m_pStockage; }
  void* pGetStockageAux() override { return m_pStockage; }
  int32_t bAStockage() override { return m_pStockage != nullptr; }
  CTableau* pclGetTableau() override;
  CTableauAssociatif* pclGetTableauAssociatif() override;
  CConteneur* pclGetConteneur() override;
  void* pclGetAutomation() override;
  void* pclGetObjet() override;
  int32_t bGetNomClasseValeur(SValeurVM* pclValeur, CXError* pclErreur) override;
  int32_t bLibereObjet(CVM* pclVM) override;
  void* piGetInterface(CVM* pclVM, CXError* pclErreur) override;
  int32_t nAppelleFacade(uint32_t nMot) override;
  int32_t bEstVide(int32_t* pbVide, CVM* pclVM, CXError* pclErreur) override;
  int32_t bSetOctets(const void* pOctets, uint32_t nOctets, CXError* pclErreur) override;
  int32_t bGetOctets(const void** ppOctets, uint32_t* pnOctets, CXError* pclErreur) override;
  int32_t bSetOctetsBis(const void* pOctets, uint32_t nOctets, CXError* pclErreur) override;
  int32_t bGetOctetsBis(const void** ppOctets, uint32_t* pnOctets, CXError* pclErreur) override;
  void AjouteTexteAffichage(STTexteAffichage* pstTexte, CVM* pclVM, CXError* pclErreur) override;

  // Reading and writing
  int32_t bGetValeur(SValeurVM* pclValeur, CVM* pclVM, CXError* pclErreur) override;
  int32_t bSetValeur(const SValeurVM* pclValeur, CVM* pclVM, CXError* pclErreur, uint32_t nOption) override;
  int32_t bSetValeurCopie(SValeurVM* pclValeur, CVM* pclVM, CXError* pclErreur) override;
  int32_t bSetValeurReference(SValeurVM* pclValeur, CVM* pclVM, CXError* pclErreur) override;
  int32_t bSetValeurDyn(CValeurDynamique* pclValeur, CVM* pclVM, CXError* pclErreur) override;
  int32_t bSetValeurDyn0(CValeurDynamique* pclValeur, STDesignationCellule* pstCellule,
                         CXError* pclErreur) override;
  int32_t bGetValeurDyn0(CValeurDynamique* pclValeur, STDesignationCellule* pstCellule,
                         CXError* pclErreur) override;
  int32_t bGetReel(double* prValeur, STDesignationCellule* pstCellule, CXError* pclErreur) override;
  int32_t bGetChaine(CXChaine* pclValeur, STDesignationCellule* pstCellule, CXError* pclErreur) override;
  int32_t bGetChaineT28(CXChaine* pclValeur, CVM* pclVM, CXError* pclErreur) override;

  // Changing in place. Integers wrap.
  int32_t bIncremente(CVM* pclVM, CXError* pclErreur) override;
  int32_t bDecremente(CVM* pclVM, CXError* pclErreur) override;
  int32_t bAjoute(const SValeurVM* pclOperande, CVM* pclVM, CXError* pclErreur) override;
  int32_t bSoustrait(const SValeurVM* pclOperande, CVM* pclVM, CXError* pclErreur) override;

  // Parts
  CElement* pclGetSousElementIndice(stIndicesTableau* pstIndices, CVM* pclVM, CXError* pclErreur) override;
  CElement* pclGetMembre(const char* pszNom, CVM* pclVM, CXError* pclErreur) override;
  CElement* pclGetProprieteValeur(STDesignationPropriete* pstPropriete, CVM* pclVM,
                                  CXError* pclErreur) override;
  int32_t bSetValeurIndice(const SValeurVM* pclValeur, stIndicesTableau* pstIndices, CVM* pclVM,
                           CXError* pclErreur) override;
  int32_t bGetValeurIndice(SValeurVM* pclValeur, stIndicesTableau* pstIndices, CVM* pclVM,
                           CXError* pclErreur) override;
  int32_t bCreeInstance(STReferenceObjet* pstObjet, CVM* pclVM, CXError* pclErreur) override;
  int32_t bCreeInstanceIndice(STReferenceObjet* pstObjet, stIndicesTableau* pstIndices, CVM* pclVM,
                              CXError* pclErreur) override;
  int32_t bAppliqueOperation(CCallbackConteneur* pclOperation) override;
  int32_t pGetAdresse(void** ppAdresse, uint32_t nMot) override;
  CAccesseur* pclCreeAccesseur(void* pstChemin, uint32_t nMot1, uint32_t nMot2) override;

  int32_t bSauveBuffer(void* piOctets, void* pSerialiseur, CVM* pclVM, CXError* pclErreur,
                       int32_t* pnForme) override;
  int32_t bChargeBuffer(void* piOctets, void* pSerialiseur, CVM* pclVM, CXError* pclErreur,
                        int32_t* pnForme) override;

  // What variables have beyond other elements.
  /// 87: names the class in saved states; those of a table have numbers of their own.
  virtual int32_t nGetGenreSauvegarde() { return m_pstDescripteur ? 4 : 2; }
  virtual int32_t nEcritEtat(CXSerialBuffer* pclTampon);  // 88: 0 = done
  virtual int32_t nLitEtat(CXSerialBuffer* pclTampon);    // 89: 0 = done
  /// Adds an integer of 4 bytes, which leaves types that are no numbers as they are, or a real of 8 bytes,
  /// which only reals take.
  virtual int32_t bAjouteNombre(const SValeurVM& nombre, CVM* pclVM, CXError* pclErreur);

  // ISourceElement and IObjetVariable
  void SourceAddRef() override { AddRef(); }
  void SourceRelease() override { Release(); }
  void* piGetCollection() override { return piGetInterface(nullptr, nullptr); }
  IExtremiteLiaison* piGetVue() override;
  void DetruitSource(uint32_t nDrapeaux) override { Detruit(nDrapeaux); }
  void ObjetAddRef() override { AddRef(); }
  void ObjetRelease() override { Release(); }
  void* piObjetCollection() override { return piGetCollection(); }
  CElement* pclGetVariable() override;

  /// Gives back all that the variable holds, its value included; it can then be given another storage.
  void Libere(CVM* pclVM);

  const char* m_pszNom = "";  // belongs to the code or to the maker
  STypeVM m_stType;
  void* m_pStockage = nullptr;                      // the value as its type lays it out, at any address
  uint32_t m_nLiaison = 0;                          // how a call bound it: 1, 2 or 3
  CXPorteurDescripteurs* m_pclAttributs = nullptr;  // of the declaration
  uint32_t m_nDrapeaux = 0;                         // DrapeauVariable
  IContexteProprietaire* m_piProprietaire;
  platform::Variant* m_pstVariant = nullptr;  // of an automation value; from malloc
  SValeurVM* m_pclCelluleRetour = nullptr;    // gets the last value when the variable is released
  const STDescripteurVariable* m_pstDescripteur = nullptr;

 protected:
  template <class T>
  CElement* pclCreeAlias();
  void* pHandle() const;  // of the object that the storage holds
  int32_t __bGetPropriete(SValeurVM& valeur, CVM* pclVM, CXError* pclErreur);
  int32_t __bSetPropriete(const SValeurVM& valeur, CVM* pclVM, CXError* pclErreur);

 private:
  int32_t bAffecte(const SValeurVM& valeur, GenreAffectation eGenre, CVM* pclVM, CXError* pclErreur);
  int32_t bFaitPas(int32_t nPas, CVM* pclVM, CXError* pclErreur);
};
static_assert(sizeof(CVariable) == 76);

/// Makes an initialised value of the variable's type where there is none yet: 1. A variable that has its
/// value answers 2, or is reset to the initial one. 0: the error is on the machine.
int32_t bInitialiseVariable(CVariable& variable, CVM& vm, bool bConstruit, bool bRAZ);
/// Back to the initial value. bObjets: native objects too, instead of giving them back.
[[nodiscard]] bool bVariableRAZ(CVariable& variable, CVM& vm, CXError* pclErreur, bool bObjets);
/// The class that fits the type, over storage of the caller; null when memory is short.
CVariable* pclCreeVariable(const STypeVM& stType, CXPorteurDescripteurs* pclAttributs,
                           IContexteProprietaire* piProprietaire, void* pStockage);
