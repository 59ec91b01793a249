/*
 * Carries the other stream's failure into the window's own error object, and turns its positions
 * into relative ones.
 */
#include "foundation/streams/SubStream.h"

int32_t CXSubStream::bTransmet(int32_t bReussi) {
  if (!bReussi) m_pclErreur->Copie(*m_piStream->pclGetErreur());
  return bReussi;
}

int64_t CXSubStream::nRelatif(int64_t nPosition) {
  const bool bDedans = bTransmet(nPosition >= 0) && static_cast<uint64_t>(nPosition) >= m_nDebut;
  return bDedans ? nPosition - m_nDebut : -1;
}
