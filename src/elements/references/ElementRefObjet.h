#pragma once

#include "elements/Element.h"
#include "elements/ObjetNatif.h"
#include "values/Valeur.h"

/// The value of an object as an element: what holders carry to other modules and to the debugger in place of
/// the object itself.
class CElementRefObjet : public CElement {
 public:
  uint16_t wGetTypeValeur() override { return m_valeur.stType.wCode; }
  int32_t bGetValeur(SValeurVM* pclValeur, CVM* pclVM, CXError* pclErreur) override;
  int32_t bGetReferenceObjet(SValeurVM* pclValeur) override;
  int32_t bCreeInstance(STReferenceObjet* pstObjet, CVM* pclVM, CXError* pclErreur) override;
  CElement* pclClone() override;  // there is nothing to change in it
  void* piGetInterface(CVM* pclVM, CXError* pclErreur) override;

 protected:
  CElementRefObjet() = default;
  ~CElementRefObjet() { m_valeur.Libere(nullptr); }

  SValeurVM m_valeur;

 private:
  /// The element as an object among others.
  class CObjet final : public IObjetDynamique {
   public:
    explicit CObjet(CElementRefObjet& element) : m_element(element) {}

    int32_t AddRef() override;
    int32_t Release() override { return m_element.Release(); }
    IObjetDynamique* piGetObjetPrincipal() override;
    int32_t nGetGenreObjet() override { return 7; }
    IObjetNatif* piGetObjetNatif() override { return nullptr; }
    int32_t nReserve24() override;  // the element, with a reference
    int32_t bEstMemeObjet(IObjetDynamique* piAutre) override;

   private:
    CElementRefObjet& m_element;
  };

  CObjet m_objet{*this};
};

class CElementRefInstance final : public CElementRefObjet {
 public:
  /// Without a level the instance is seen as its own class.
  explicit CElementRefInstance(CInstanceClasse* pclInstance, CDescriptionType** ppclNiveau = nullptr) {
    m_valeur.SetInstance(pclInstance, ppclNiveau);
  }
  int32_t eGetGenreElement() override { return GE_REFERENCE_INSTANCE; }
  void Detruit(uint32_t nDrapeaux) override;
};

/// An object of the .NET bridge, by its handle.
class CElementRefObjetExterne final : public CElementRefObjet {
 public:
  explicit CElementRefObjetExterne(void* pPoignee);  // duplicated; may be null
  int32_t eGetGenreElement() override { return GE_REFERENCE_EXTERNE; }
  void Detruit(uint32_t nDrapeaux) override;
};
