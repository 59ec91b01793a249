#pragma once

#include <cstdint>
#include <string>

class CXError;

// Files and folders. An error object that is given is cleared first and tells the system's error after a
// failure; the last error stays that of the failure.

bool bSupprimeFichier(const char* pszChemin, CXError* pclErreur = nullptr);
bool bCopieFichier(const char* pszDestination, const char* pszSource,
                   CXError* pclErreur = nullptr);                           // replaces
bool bCreeRepertoire(const char* pszChemin, CXError* pclErreur = nullptr);  // with all its parents

bool bGetAttributsFichier(const char* pszChemin, uint32_t& nAttributs, CXError* pclErreur = nullptr);
bool bFichierExiste(const char* pszChemin, CXError* pclErreur = nullptr);  // not for folders
bool bRepertoireExiste(const char* pszChemin, CXError* pclErreur = nullptr);

bool bGetRepertoireTemp(std::string& chemin, CXError* pclErreur = nullptr);
/// Creates an empty file whose name begins with the first three letters of the prefix.
bool bGetNomFichierTemp(std::string& chemin, const char* pszRepertoire, const char* pszPrefixe,
                        CXError* pclErreur = nullptr);
bool bCreeNomFichierTemp(std::string& chemin, const char* pszPrefixe, CXError* pclErreur = nullptr);

/// DRIVE_* of the drive of a path.
uint32_t nGetTypeLecteur(const char* pszChemin);
/// The path as other machines know it; unchanged on a drive of this one.
bool bGetNomUNC(const char* pszChemin, std::string& resultat, CXError* pclErreur = nullptr);
/// The path with the full names of its parts. False: it has no drive.
bool bNomLong(const char* pszChemin, std::string& resultat);
bool bNomLongComplet(const char* pszChemin, std::string& resultat);

/// Clears the object and after a failure begins the report of the system's error. True: there is one to
/// complete.
bool bSignaleErreurSysteme(CXError* pclErreur, bool bReussi);
