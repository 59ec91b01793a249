#pragma once

class CDescriptionClasse;

/// Whether a class is another one or derives from it.
bool bDeriveDe(const CDescriptionClasse& classe, const CDescriptionClasse& base);
