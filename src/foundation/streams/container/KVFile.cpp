/*
 * Opens files that begin with a header: bOuvre opens the stream underneath, then either writes a
 * header or reads and checks the one there, and closes the file again if that fails. Both ways go
 * through virtual methods, so a derived class can add to the header. Values that fail a check end
 * in bRefuse, which reports them in the stream's error object.
 */
#include "foundation/streams/container/KVFile.h"

#include "foundation/streams/Rapport.h"
#include "platform/locale.h"

// One value per thread: a writer that changes it does not affect headers written by other threads.
constinit thread_local uint8_t gnVersionMineureEntete = 0;

namespace {

constexpr uint8_t kVersionMajeure = 16;

}  // namespace

bool CKVFile::bOuvre(const char* pszNom, uint32_t nAcces, uint32_t nPartage, uint32_t nCreation,
                     uint32_t nOptions, uint16_t wMot, bool bNouvelEntete) {
  int32_t bCree = false;
  if (!CXStreamDelegue::bOuvre(pszNom, nAcces, nPartage, nCreation, nOptions, &bCree)) return false;
  uint64_t nPosition = 0;
  // Set before the header is written, since bEcritEntete takes the word from m_stEntete; reading
  // replaces it with the file's.
  m_stEntete.wMot = wMot;
  const bool bEcrit = bCree || bNouvelEntete || nCreation == platform::kCreateAlways;
  if (bEcrit ? bEcritEnteteDefaut(nPosition) : bLitEntete(nPosition)) return true;
  // The report outlives this: a stream made here stays, and an attached one hands over its error
  // object in LibereStream.
  Ferme();
  return false;
}

int32_t CKVFile::bLitEntete(uint64_t& nPosition) {
  SEnteteKV stEntete{};
  uint32_t nLus = 0;
  if (!bLitA(nPosition, &stEntete, sizeof stEntete, &nLus)) return false;
  if (nLus < sizeof stEntete || stEntete.nSignature != kSignatureKV) {
    return bRefuse("##(CKVFile)-Signature gérée=<%1!u!>, signature lue=<%2!u!>##", kSignatureKV,
                   stEntete.nSignature, 28555, "16.0", pszGetNom());
  }
  if (stEntete.nMajeure > kVersionMajeure) {
    return bRefuse("##(CKVFile)-Version gérée=<%1!u!>, version lue=<%2!u!>##", kVersionMajeure,
                   stEntete.nMajeure, 28555, "16.0", pszGetNom());
  }
  if (m_nType && m_nType != stEntete.nType) {
    return bRefuse("##(CKVFile)-Type demandé=<%1!u!>, type lu=<%2!u!>##", m_nType, stEntete.nType, 28259,
                   pszGetNom());
  }
  if (stEntete.nTaille < sizeof stEntete) {
    return bRefuse("##(CKVFile)-Taille entête attendue=<%1!u!>, Taille entête lue=<%2!u!>##", sizeof stEntete,
                   stEntete.nTaille, 28011, pszGetNom());
  }
  m_stEntete = stEntete;
  // An object made with type 0 takes on the type read; unless that is 0 too, a later opening
  // accepts no other.
  m_nType = stEntete.nType;
  // Goes by the size in the file, which may exceed the structure: a header of 32 bytes moves
  // nPosition by 32.
  nPosition += stEntete.nTaille;
  return true;
}

int32_t CKVFile::bEcritEnteteDefaut(uint64_t& nPosition) {
  SEnteteKV stEntete;
  return bEcritEntete(nPosition, stEntete);
}

// stEntete is only filled here: what the caller put in it is lost.
int32_t CKVFile::bEcritEntete(uint64_t& nPosition, SEnteteKV& stEntete) {
  stEntete = {.nSignature = kSignatureKV,
              .nTaille = sizeof stEntete,
              .nType = m_nType,
              .wZero = 0,
              .nMajeure = kVersionMajeure,
              .nMineure = gnVersionMineureEntete,
              .wMot = m_stEntete.wMot,
              .wLangue = platform::user_language()};
  uint32_t nEcrits = 0;
  if (!bEcritA(nPosition, &stEntete, sizeof stEntete, &nEcrits)) return false;
  if (nEcrits != sizeof stEntete) {
    return bRefuse("##(IXStream)-A écrire=<%1!u!>, écrit=<%2!u!>##", sizeof stEntete, nEcrits, 28009,
                   pszGetNom());
  }
  m_stEntete = stEntete;
  nPosition += sizeof stEntete;
  return true;
}

/// Reports a value that is not the one expected.
template <class... T>
bool CKVFile::bRefuse(const char* pszInfoDev, uint32_t nAttendu, uint32_t nLu, uint32_t nMessage,
                      T... inserts) {
  CXError& erreur = *pclGetErreurBis();
  if (erreur.bErreur()) erreur.Vide();
  CommenceRapport(erreur, 0);
  erreur.AjouteInfoDev(pszInfoDev, nAttendu, nLu);
  erreur.SetMessage(nMessage, inserts...);
  erreur.SetInfo(EIT_SRCFILE, pszGetNom());
  return false;
}
