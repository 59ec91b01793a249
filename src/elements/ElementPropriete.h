#pragma once

#include "elements/Element.h"

/// The element of an object of windows, pages or reports, or of one of its properties.
class CElementPropriete : public CElement {
 public:
  /// 87: of a control or part, by its name; the searches are those of IObjetModule. With the filter only what
  /// code can name. Null: none.
  virtual CElementPropriete* pclGetElementFils(const char* pszNom, int32_t nRecherche, int32_t bFiltre) = 0;

 protected:
  ~CElementPropriete() = default;
};
