#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "platform/folders.h"

class CXError;

/// A local date and time.
struct STDateFichier {
  uint16_t nAnnee, nMois, nJour, nHeure, nMinute, nSeconde, nMilliseconde;
};
bool bDateFichierLocale(STDateFichier& stDate, uint64_t nDateFichier);

/// A search for files and the entry that it found last. It closes with its record, or when nothing is left.
struct STRechercheFichier {
  std::unique_ptr<platform::Search> pRecherche;  // null: no search is open
  uint32_t nAttributsRequis = 0;
  uint32_t nAttributsExclus = 0;
  std::string nom;  // opens the entry
  uint32_t nAttributs = 0;
  uint64_t nTaille = 0;
  STDateFichier stEcriture{};
};

/// Looks for entries with all of the first and none of the second attributes, never "." and "..". An error
/// object is cleared first. False without an error: there is no further one.
bool bChercheFichierPremier(uint32_t nRequis, uint32_t nExclus, const char* pszModele,
                            STRechercheFichier& stRecherche, CXError* pclErreur = nullptr);
bool bChercheFichierSuivant(STRechercheFichier& stRecherche, CXError* pclErreur = nullptr);
