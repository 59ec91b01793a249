/*
 * Wraps the platform's calls for files, folders and drives so that they return success as a bool
 * and can fill an error object. A function that reports makes its call, hands the outcome to
 * bSignaleErreurSysteme and adds its message and paths only when that returns true. Path texts
 * come from the functions of Chemins; bNomLong also searches the disk for the name of each part.
 */
#include "foundation/streams/paths/Fichiers.h"

#include "foundation/streams/Rapport.h"
#include "foundation/streams/paths/Chemins.h"
#include "foundation/streams/paths/RechercheFichier.h"
#include "platform/errors.h"
#include "platform/folders.h"
#include "platform/formats.h"
#include "platform/paths.h"

// Must follow the failed call directly, because it reads the last error. False means success or
// merely that no object was given, so callers return their own bReussi and not this result.
bool bSignaleErreurSysteme(CXError* pclErreur, bool bReussi) {
  if (!pclErreur) return false;
  pclErreur->Vide();
  if (!bReussi) CommenceRapport(*pclErreur, platform::last_error());
  return !bReussi;
}

bool bSupprimeFichier(const char* pszChemin, CXError* pclErreur) {
  const bool bReussi = platform::remove_file(pszChemin);
  if (bSignaleErreurSysteme(pclErreur, bReussi)) {
    pclErreur->AjouteMessage(28123, pszChemin);
    pclErreur->SetInfo(EIT_SRCFILE, pszChemin);
  }
  return bReussi;
}

bool bCopieFichier(const char* pszDestination, const char* pszSource, CXError* pclErreur) {
  // The platform call takes the source first, this function the destination.
  const bool bReussi = platform::copy_file(pszSource, pszDestination);
  if (bSignaleErreurSysteme(pclErreur, bReussi)) {
    pclErreur->AjouteMessage(28125, pszDestination, pszSource);
    pclErreur->SetInfo(EIT_SRCFILE, pszSource);
    pclErreur->SetInfo(EIT_DSTFILE, pszDestination);
  }
  return bReussi;
}

bool bCreeRepertoire(const char* pszChemin, CXError* pclErreur) {
  std::string chemin = pszChemin;
  SupprimeSeparateurFinal(chemin);
  if (chemin.empty()) return bRepertoireExiste(pszChemin);  // only separators
  size_t nFin = nLongueurRacine(chemin);
  do {
    // For "C:\a\b" nFin starts at 2 and moves to 4 and 6, which creates "C:\a" and then "C:\a\b".
    // Searching from nFin + 1 steps over the separator found the time before.
    nFin = std::min(chemin.find_first_of("\\/", nFin + 1), chemin.size());
    const std::string dossier = chemin.substr(0, nFin);
    // A level that already exists counts as success only when it is a folder; a file of that name
    // ends the walk. Levels created before a failure stay on the disk.
    const bool bReussi =
        platform::create_folder(dossier.c_str()) ||
        (platform::last_error() == platform::kAlreadyExists && bRepertoireExiste(dossier.c_str()));
    if (bSignaleErreurSysteme(pclErreur, bReussi)) {
      pclErreur->AjouteMessage(28126, dossier.c_str());
      pclErreur->SetInfo(EIT_SRCFILE, dossier.c_str());
    }
    if (!bReussi) return false;
  } while (nFin < chemin.size());
  return true;
}

bool bGetAttributsFichier(const char* pszChemin, uint32_t& nAttributs, CXError* pclErreur) {
  nAttributs = platform::attributes(pszChemin);
  // UINT32_MAX marks a failure and stays in nAttributs with all bits set, so the result has to be
  // tested before any bit.
  const bool bReussi = nAttributs != UINT32_MAX;
  if (bSignaleErreurSysteme(pclErreur, bReussi)) {
    pclErreur->AjouteMessage(28130, nAttributs, pszChemin);
    pclErreur->SetInfo(EIT_SRCFILE, pszChemin);
  }
  return bReussi;
}

bool bFichierExiste(const char* pszChemin, CXError* pclErreur) {
  uint32_t nAttributs;
  // The order matters: nAttributs is unset until the call in the middle has run. For a folder the
  // result is false although the error object, if given, was only cleared.
  return pszChemin && bGetAttributsFichier(pszChemin, nAttributs, pclErreur) &&
         !(nAttributs & platform::kAttributeFolder);
}

bool bRepertoireExiste(const char* pszChemin, CXError* pclErreur) {
  uint32_t nAttributs;
  return bGetAttributsFichier(pszChemin, nAttributs, pclErreur) && (nAttributs & platform::kAttributeFolder);
}

bool bGetRepertoireTemp(std::string& chemin, CXError* pclErreur) {
  char szChemin[platform::kMaxPath + 1];
  const bool bReussi = platform::temporary_folder(szChemin, sizeof szChemin);
  if (bSignaleErreurSysteme(pclErreur, bReussi)) pclErreur->AjouteMessage(28133);
  // After a failure chemin keeps its text.
  if (bReussi) chemin = szChemin;
  return bReussi;
}

bool bGetNomFichierTemp(std::string& chemin, const char* pszRepertoire, const char* pszPrefixe,
                        CXError* pclErreur) {
  char szChemin[platform::kMaxPath + 1];
  const bool bReussi = platform::temporary_file(pszRepertoire, pszPrefixe, szChemin, sizeof szChemin);
  if (bSignaleErreurSysteme(pclErreur, bReussi)) pclErreur->AjouteMessage(28134, pszRepertoire, pszPrefixe);
  if (bReussi) chemin = szChemin;
  return bReussi;
}

bool bCreeNomFichierTemp(std::string& chemin, const char* pszPrefixe, CXError* pclErreur) {
  std::string dossier;
  // The test for the folder gets no error object, since a missing folder is no failure here; the
  // creation that follows reports its own.
  return bGetRepertoireTemp(dossier, pclErreur) &&
         (bRepertoireExiste(dossier.c_str()) || bCreeRepertoire(dossier.c_str(), pclErreur)) &&
         bGetNomFichierTemp(chemin, dossier.c_str(), pszPrefixe, pclErreur);
}

uint32_t nGetTypeLecteur(const char* pszChemin) {
  const std::string_view chemin = pszChemin;
  // "C:\a\b" asks about "C:\", a path without a root about "\" alone.
  return platform::drive_type((std::string(chemin.substr(0, nLongueurRacine(chemin))) + '\\').c_str());
}

bool bGetNomUNC(const char* pszChemin, std::string& resultat, CXError* pclErreur) {
  // The letter is tested first, so that an empty text is not read past its end.
  const bool bLecteur = platform::is_letter(pszChemin[0]) && pszChemin[1] == ':';
  // A drive is one of this machine's or does not exist: what is shared has a network path only.
  const bool bReussi = !bLecteur || nGetTypeLecteur(pszChemin) != platform::kDriveUnknown;
  if (bSignaleErreurSysteme(pclErreur, bReussi)) {
    pclErreur->AjouteMessage(28227, pszChemin);
    pclErreur->SetInfo(EIT_SRCFILE, pszChemin);
  }
  if (bReussi) resultat = pszChemin;
  return bReussi;
}

bool bNomLong(const char* pszChemin, std::string& resultat) {
  const std::string chemin = pszChemin;
  const size_t nRacine = nLongueurRacine(chemin);
  if (nRacine == 0) return false;
  const bool bRacine = nRacine == chemin.size();
  // Without "~" the text is copied and the disk is not searched. A bare root goes on, so that "c:"
  // comes out as "C:".
  if (!bRacine && chemin.find('~') == std::string::npos) {
    resultat = chemin;
    return true;
  }
  std::string nomLong = CopieMajuscules(chemin.substr(0, nRacine));
  // n stands at the separator before a part. For "c:\abc~1\x" the searches are for "c:\abc~1" and
  // then "c:\abc~1\x"; each adds the name of the entry it found.
  for (size_t n = nRacine; n < chemin.size();) {
    const size_t nFin = std::min(chemin.find_first_of("\\/", n + 1), chemin.size());
    STRechercheFichier stPartie;
    if (!bChercheFichierPremier(0, 0, chemin.substr(0, nFin).c_str(), stPartie)) {
      // The rest starts at n and so brings its own separator.
      nomLong += chemin.substr(n);  // what does not exist keeps its names
      break;
    }
    nomLong += '\\' + stPartie.nom;
    n = nFin;
  }
  resultat = std::move(nomLong);
  return true;
}

bool bNomLongComplet(const char* pszChemin, std::string& resultat) {
  std::string chemin;
  // The condition runs first and fills chemin before its text is taken. When it fails, the path is
  // used as given.
  return bNomLong(bGetNomUNC(pszChemin, chemin) ? chemin.c_str() : pszChemin, resultat);
}
