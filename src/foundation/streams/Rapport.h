#pragma once

#include "foundation/errors/Error.h"

/// Begins the report of a failed file operation. Error 0: the system is not the cause.
inline void CommenceRapport(CXError& erreur, uint32_t nErreurSysteme) {
  erreur.m_nNiveau = NE_ERREUR;
  erreur.EstampilleModule(true);
  erreur.SetErreurSysteme(nErreurSysteme);
}

/// Ends it with a message about the file.
template <class... T>
void FinitRapport(CXError& erreur, uint32_t nMessage, const char* pszNom, T... inserts) {
  erreur.SetMessage(nMessage, pszNom, inserts...);
  erreur.SetInfo(EIT_SRCFILE, pszNom);
}
