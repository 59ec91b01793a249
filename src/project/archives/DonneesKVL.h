#pragma once

#include <string>

#include "foundation/streams/FileStream.h"
#include "project/archives/EnteteKVL.h"

/// The data of an archive in the making, in a temporary file that goes with it.
class CDonneesKVL {
 public:
  CDonneesKVL() = default;
  ~CDonneesKVL();
  CDonneesKVL(const CDonneesKVL&) = delete;
  CDonneesKVL& operator=(const CDonneesKVL&) = delete;

  // A failure leaves the data as they were.
  bool bCree(CXError& erreur);
  bool bAjoute(const void* pOctets, uint32_t nOctets, SBlocKVL& bloc, CXError& erreur);
  bool bAjouteReste(IXStream& source, SBlocKVL& bloc, CXError& erreur);  // from its position on
  bool bCopieVers(IXStream& cible, CXError& erreur);
  uint64_t nTaille() const { return m_nTaille; }

 private:
  std::string m_chemin;
  CXFileStream m_fichier;
  uint64_t m_nTaille = 0;
};
