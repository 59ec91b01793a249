#pragma once

#include <string>

/// A settings text that begins with the name of a folder in angle brackets, with the folder in its place.
std::string RemplaceBaliseDossier(const char* pszTexte);
