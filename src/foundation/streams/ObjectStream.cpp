/*
 * Opens and reopens an archive element for reading only. Write access is refused before the
 * element is touched; otherwise the caller's sharing and creation modes give way to full sharing
 * and kOpenExisting. Refusals and the element's own failures land in the same error object.
 */
#include "foundation/streams/ObjectStream.h"

#include "foundation/streams/Rapport.h"
#include "platform/errors.h"

namespace {

constexpr uint32_t kPartageTout = platform::kShareRead | platform::kShareWrite;

/// Answers of an opening; the last error tells that the element was there, as after "open or create".
int32_t bOuvert(int32_t bReussi, uint32_t nCreation) {
  // Tells a kOpenAlways caller that nothing was created, in line with pbCree staying false.
  if (bReussi && nCreation == platform::kOpenAlways) platform::set_last_error(platform::kAlreadyExists);
  return bReussi;
}

}  // namespace

bool CXObjectStream::bRefuse(uint32_t nMessage, const char* pszNom) {
  if (m_pclErreur->bErreur()) m_pclErreur->Vide();
  // The refusal is the stream's own decision, so no system error goes with it.
  CommenceRapport(*m_pclErreur, 0);
  m_pclErreur->SetMessage(nMessage, pszNom);
  return false;
}

int32_t CXObjectStream::bOuvre(const char* pszNom, uint32_t nAcces, uint32_t, uint32_t nCreation, uint32_t,
                               int32_t* pbCree) {
  if (pbCree) *pbCree = false;
  if (nAcces & platform::kWrite) return bRefuse(28996, pszNom);
  return bOuvert(m_piElement->bOuvre(m_pclErreur, pszNom, platform::kRead, kPartageTout,
                                     platform::kOpenExisting, 0, nullptr),
                 nCreation);
}

int32_t CXObjectStream::bReouvre(uint32_t nAcces, uint32_t, uint32_t nCreation, uint32_t) {
  if (nAcces & platform::kWrite) return bRefuse(28996, pszGetNom());
  return bOuvert(m_piElement->bRouvre(m_pclErreur, platform::kRead, kPartageTout, platform::kOpenExisting, 0),
                 nCreation);
}
