#pragma once

#include <memory>

#include "elements/Element.h"

class CTableVariables;
struct STReferenceObjet;

// How instructions reach elements. Null or false: the error is set on the machine.

/// The element of a variable, without reference. A missing table has none.
CElement* pclElementTable(CVM& vm, const CTableVariables* pclTable, uint32_t nPlace);
CElement* pclLocale(CVM& vm, uint32_t nLocale);
/// The same once it has a value: a local without one gets the initial value, with bRAZ one that has it too.
CElement* pclGetLocaleInitialisee(CVM& vm, uint32_t nLocale, bool bRAZ = false);
/// The same for a variable that the running code shares with other code.
CElement* pclGetVariableGlobale(CVM& vm, uint32_t nGlobale, bool bRAZ = false);

struct LibereElement {
  void operator()(CElement* pclElement) const { pclElement->Release(); }
};
/// An element with the reference that the instruction holds.
using ElementPris = std::unique_ptr<CElement, LibereElement>;
/// Takes the element out of a cell, which is empty afterwards.
ElementPris PrendElement(CVM& vm, SValeurVM& cellule);

/// The object for the next instruction, in place of one that still waits.
void SetObjetEnAttente(CVM& vm, const STReferenceObjet& stObjet);
