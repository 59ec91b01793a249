#pragma once

#include "foundation/errors/Error.h"

/// What elements answer when they can't do what is asked. The error object may be null.
inline int32_t Refuse(CXError* pclErreur, uint32_t nErreur) {
  if (pclErreur) pclErreur->SetErreur(nErreur);
  return 0;
}
