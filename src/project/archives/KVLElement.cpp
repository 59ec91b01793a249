/*
 * Presents one element of an archive as a stream running from 0 to the element's size, by adding
 * `nDebut` to the positions it hands to the stream underneath. That stream is either a file stream
 * made here, which opens the archive file again, or one supplied with the element. Operations on
 * the data first ask `bAttache` whether the archive is still open. Reads, seeks and lines share
 * `m_nPosition`. Failures of the stream are reported by `bEchecFlux`, ranges outside the element
 * with `DecritHorsElement`.
 */
#include "project/archives/KVLElement.h"

#include <algorithm>
#include <cstring>

#include "foundation/streams/FileStream.h"
#include "foundation/streams/Rapport.h"

CXKVLElement::CXKVLElement(SElement element) : m_element(std::move(element)) {
  m_piFlux = m_element.piFlux ? m_element.piFlux : new CXFileStream;
  // Balances the Release in the destructor, for a supplied stream as for one made here.
  m_piFlux->AjouteReference();
}

int32_t CXKVLElement::Release() {
  const int32_t nReferences = --m_nReferences;
  if (nReferences == 0) delete this;
  return nReferences;
}

/// Whether the archive is still there. Operations begin with it.
bool CXKVLElement::bAttache(CXError* pclErreur) {
  // An earlier error is cleared first, so that afterwards the object tells only of the current
  // operation.
  if (pclErreur && pclErreur->bErreur()) pclErreur->Vide();
  if (!m_element.pOuverture.expired()) return true;
  if (pclErreur) pclErreur->SetErreur(1109, m_element.nomArchive.c_str());
  return false;
}

bool CXKVLElement::bEchecFlux(CXError* pclErreur) {
  CXError& erreurFlux = *m_piFlux->pclGetErreur();
  if (!erreurFlux.bErreur()) {  // streams over memory make no report
    CommenceRapport(erreurFlux, 0);
    FinitRapport(erreurFlux, 28003, m_element.nomArchive.c_str());
  }
  // `pclGetErreur` hands out this very object, so a caller may pass it back in; it is not copied
  // onto itself then. The result is false in every case, so callers can return it directly.
  if (pclErreur && pclErreur != &erreurFlux) pclErreur->Copie(erreurFlux);
  return false;
}

int32_t CXKVLElement::bOuvre(CXError* pclErreur, const char* pszNom, uint32_t, uint32_t, uint32_t, uint32_t,
                             int32_t*) {
  // The name is a mere label, for `pszGetNom` and reports; what gets opened is `nomArchive`.
  m_szNom = CXSz(pszNom);
  return bRouvre(pclErreur, 0, 0, 0, 0);
}

int32_t CXKVLElement::bRouvre(CXError* pclErreur, uint32_t, uint32_t, uint32_t, uint32_t) {
  if (!bAttache(pclErreur)) return false;
  m_nPosition = 0;
  // A supplied stream counts as open already. The file is shared for writing too, so an element
  // being read does not keep others from writing the archive.
  return m_element.piFlux ||
         m_piFlux->bOuvre(m_element.nomArchive.c_str(), platform::kRead,
                          platform::kShareRead | platform::kShareWrite, platform::kOpenExisting, 0,
                          nullptr) ||
         bEchecFlux(pclErreur);
}

void CXKVLElement::Ferme() {
  if (!m_element.piFlux) m_piFlux->Ferme();
}

/// Begins the report of a position that the element does not have.
void CXKVLElement::DecritHorsElement(CXError& erreur, uint32_t nMessage, const char* pszOperation) {
  erreur.m_nNiveau = NE_ERREUR;
  erreur.AjouteMessage(nMessage, pszGetNom());
  erreur.AjouteInfoDev(pszOperation);
  erreur.AjouteInfoDev(" - nom physique : %1", m_element.nomPhysique.c_str());
  erreur.AjouteInfoDev(" - nom logique : %1", m_element.nom.c_str());
  erreur.AjouteInfoDev(" - taille de l'élément : %1!u!", m_element.nTaille);
}

int32_t CXKVLElement::bReadAt(CXError* pclErreur, uint64_t nPosition, void* pTampon, uint32_t nOctets,
                              uint32_t* pnLus) {
  if (pnLus) *pnLus = 0;
  if (!bAttache(pclErreur)) return false;
  // Clamping the position keeps the subtraction from wrapping: at 150 in an element of 100 bytes
  // the rest is 0.
  const uint64_t nReste = m_element.nTaille - std::min<uint64_t>(nPosition, m_element.nTaille);
  if (nOctets > nReste) {
    // Without `pnLus` the caller could not learn of a short read, so it fails. With 100 bytes, 20
    // asked at 90 fail here, but give 10 when `pnLus` is there.
    if (!pnLus) {
      if (pclErreur) {
        DecritHorsElement(*pclErreur, 28003, "CXKVLElement::bRead -> lecture dans un élément de KVL");
        pclErreur->AjouteInfoDev(" - offset de lecture : %1!u!", static_cast<uint32_t>(nPosition));
        pclErreur->AjouteInfoDev(" - taille à lire : %1!u!", nOctets);
      }
      return false;
    }
    nOctets = static_cast<uint32_t>(nReste);
  }
  if (nOctets && !m_piFlux->bLitA(m_element.nDebut + nPosition, pTampon, nOctets, pnLus))
    return bEchecFlux(pclErreur);
  // Reading at a position moves the shared one as well, so a following `bRead` goes on from here.
  m_nPosition = nPosition + (pnLus ? *pnLus : nOctets);
  return true;
}

int32_t CXKVLElement::bSeek(CXError* pclErreur, int64_t nDeplacement, uint32_t nOrigine) {
  if (!bAttache(pclErreur)) return false;
  const int64_t nTaille = m_element.nTaille;
  int64_t nCible = nDeplacement;
  // Origin 1 counts from the current position, 2 backwards from the end, any other from the start.
  // In 100 bytes, origin 2 with 10 leads to 90, and with 0 to 100, which is refused below.
  const bool bDeborde = (nOrigine == 1 && __builtin_add_overflow(nDeplacement, m_nPosition, &nCible)) ||
                        (nOrigine == 2 && __builtin_sub_overflow(nTaille, nDeplacement, &nCible));
  if (bDeborde || nCible < 0 || nCible >= nTaille) {
    if (pclErreur) {
      DecritHorsElement(*pclErreur, 28005, "CXKVLElement::bSeek -> position dans un élément de KVL");
      pclErreur->AjouteInfoDev(" - offset de position : %1!u!", static_cast<uint32_t>(nDeplacement));
    }
    return false;
  }
  m_nPosition = nCible;
  return true;
}

int64_t CXKVLElement::nGetTaille(CXError* pclErreur) {
  return bAttache(pclErreur) ? int64_t{m_element.nTaille} : -1;
}

int32_t CXKVLElement::bLitLigne(CXError* pclErreur, char* pszLigne, uint32_t nCapacite, int32_t* pbCoupee,
                                uint32_t nOptions) {
  if (!bAttache(pclErreur) || m_nPosition >= m_element.nTaille) return false;
  if (!m_piFlux->bPositionne(m_element.nDebut + m_nPosition, 0)) return bEchecFlux(pclErreur);
  if (!m_piFlux->bLitLigne(pszLigne, nCapacite, pbCoupee, nOptions)) return false;
  const uint64_t nReste = m_element.nTaille - m_nPosition;
  const uint64_t nLus = m_piFlux->nGetPosition() - m_element.nDebut - m_nPosition;
  // The stream knows nothing of the element's end and may read on. With 5 bytes left and a line of
  // 8, the text is cut after 5 and counts as complete.
  if (nLus > nReste) {  // what follows belongs to another element
    if (strlen(pszLigne) > nReste) pszLigne[nReste] = 0;
    *pbCoupee = false;
  }
  // Stops at the end of the element at the latest, where the next call returns false.
  m_nPosition += std::min(nLus, nReste);
  return true;
}
