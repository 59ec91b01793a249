#pragma once

class CXError;
class CXSz;

// The texts that the error displays show.

/// For users: where, in which function, what, and what the system said. Replaces the target.
void ComposeMessageErreur(CXSz& szTexte, const CXError& erreur);
/// For developers, added to the target: the header (or null), a title, a complement (or null) and the whole
/// reports of the error and of the other one (or null).
void ComposeDetailErreur(const char* pszEntete, CXSz& szTexte, const char* pszComplement,
                         const CXError& erreur, const CXError* pclAutre);

/// Replaces the target by the call stacks of an error and of those nested in it. False: it has none.
bool bComposePileErreur(CXSz& szTexte, const CXError& erreur);
