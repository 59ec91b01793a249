/*
 * Steps through the entries of a folder search and converts their times. Both public searches end
 * in bEntreeSuivante: the first opens the search and stores the filters in the record, the second
 * goes on with what the record holds, so the same record must be passed each time.
 */
#include "foundation/streams/paths/RechercheFichier.h"

#include "foundation/errors/Error.h"
#include "foundation/streams/paths/Fichiers.h"
#include "platform/clock.h"
#include "platform/errors.h"

namespace {

/// Takes the next entry that fits; a failure with another error than nFin is reported.
bool bEntreeSuivante(STRechercheFichier& st, uint32_t nMessage, CXError* pclErreur) {
  if (pclErreur) pclErreur->Vide();
  platform::FolderEntry entree;
  while (st.pRecherche && st.pRecherche->next(entree)) {
    if (entree.name == "." || entree.name == "..") continue;
    // All required bits must be set, while a single excluded one is enough to skip: with 3
    // required, an entry with 1 is passed over. Requiring 0 lets all through.
    if ((entree.attributes & st.nAttributsRequis) != st.nAttributsRequis) continue;
    if (entree.attributes & st.nAttributsExclus) continue;
    st.nom = std::move(entree.short_name.empty() ? entree.name : entree.short_name);
    st.nAttributs = entree.attributes;
    st.nTaille = entree.size;
    bDateFichierLocale(st.stEcriture, entree.written);
    return true;
  }
  // Taking the pointer out closes the search. A further call then finds none open and returns
  // false without an error.
  if (!std::exchange(st.pRecherche, nullptr)) return false;
  const uint32_t nErreur = platform::last_error();
  // No match and the end of the list are normal ends; passed on as success, they leave the error
  // object empty.
  const bool bFinie = nErreur == platform::kFileMissing || nErreur == platform::kNoMoreFiles;
  if (bSignaleErreurSysteme(pclErreur, bFinie)) pclErreur->AjouteMessage(nMessage);
  return false;
}

}  // namespace

bool bDateFichierLocale(STDateFichier& stDate, uint64_t nDateFichier) {
  platform::Time t;
  if (!platform::file_time(nDateFichier, t)) return false;
  stDate = {t.year, t.month, t.day, t.hour, t.minute, t.second, t.millisecond};
  return true;
}

bool bChercheFichierPremier(uint32_t nRequis, uint32_t nExclus, const char* pszModele,
                            STRechercheFichier& stRecherche, CXError* pclErreur) {
  // A search still open in the record is closed by this assignment.
  stRecherche.pRecherche = std::make_unique<platform::Search>(pszModele);
  stRecherche.nAttributsRequis = nRequis;
  stRecherche.nAttributsExclus = nExclus;
  return bEntreeSuivante(stRecherche, 28135, pclErreur);
}

bool bChercheFichierSuivant(STRechercheFichier& stRecherche, CXError* pclErreur) {
  return bEntreeSuivante(stRecherche, 28136, pclErreur);
}
