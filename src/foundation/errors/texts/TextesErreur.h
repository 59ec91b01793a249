#pragma once

class CXError;
class CXSz;

/// The texts that the error displays show. Each is added to the end of the target.

/// For users: where, in which function, what, and what the system said.
void ComposeMessageErreur(CXSz& szTexte, const CXError& erreur);
/// For developers: a title, a complement (or null) and the whole report; that of the other error when one is
/// given. The header (or null) comes first.
void ComposeDetailErreur(const char* pszEntete, CXSz& szTexte, const char* pszComplement,
                         const CXError& erreur, const CXError* pclAutre);

/// Replaces the target by the call stacks of an error and of those nested in it. False: it has none.
bool bComposePileErreur(CXSz& szTexte, const CXError& erreur);
