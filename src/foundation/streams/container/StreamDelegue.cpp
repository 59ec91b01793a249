/*
 * Passes operations on to a stream made on demand or attached from outside. bPrepareStream and
 * Attache provide it; LibereStream takes it away and keeps its error object if that holds a
 * report, so a caller can still ask why an opening failed.
 */
#include "foundation/streams/container/StreamDelegue.h"

#include "foundation/streams/FileStream.h"
#include "foundation/streams/Transferts.h"

CXStreamDelegue::~CXStreamDelegue() {
  CXStreamDelegue::LibereStream();
  if (m_pclErreur) m_pclErreur->Release();
}

int32_t CXStreamDelegue::bOuvre(const char* pszNom, uint32_t nAcces, uint32_t nPartage, uint32_t nCreation,
                                uint32_t nOptions, int32_t* pbCree) {
  return bPrepareStream() && m_piStream->bOuvre(pszNom, nAcces, nPartage, nCreation, nOptions, pbCree);
}

void CXStreamDelegue::Ferme() {
  if (!m_piStream) return;
  m_piStream->Ferme();
  // A stream made here stays for the next opening.
  if (!m_bPossede) LibereStream();
}

int32_t CXStreamDelegue::bPrintf(const char* pszFormat, ...) {
  va_list pArguments;
  va_start(pArguments, pszFormat);
  const int32_t bEcrit = bVPrintf(pszFormat, pArguments);
  va_end(pArguments);
  return bEcrit;
}

int32_t CXStreamDelegue::bCopieVers(CXStreamDelegue& cible, int64_t nOctets) {
  return bCopieOctets(*this, cible, nOctets);
}

void CXStreamDelegue::LibereStream() {
  if (!m_piStream) return;
  CXError* pclErreur = m_piStream->pclGetErreur();
  if (pclErreur->bErreur()) {
    // Must come before the Release below, which may destroy the stream and with it the stream's
    // own reference.
    pclErreur->AjouteReference();
  } else {
    pclErreur = nullptr;
  }
  if (m_pclErreur) m_pclErreur->Release();
  m_pclErreur = pclErreur;
  m_bPossede = false;
  std::exchange(m_piStream, nullptr)->Release();
}

IXStream* CXStreamDelegue::pclCreeStream() {
  return new (std::nothrow) CXFileStream;
}

void CXStreamDelegue::Attache(IXStream& stream) {
  // Taken first, because stream may be the one attached already, and LibereStream could then
  // destroy it.
  stream.AjouteReference();
  LibereStream();
  m_piStream = &stream;
}

bool CXStreamDelegue::bPrepareStream() {
  if (m_piStream) return true;
  IXStream* const piStream = pclCreeStream();
  if (!piStream) return false;
  Attache(*piStream);
  m_bPossede = true;
  return true;
}
