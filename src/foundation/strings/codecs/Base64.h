#pragma once

#include <string>
#include <string_view>

/// With bLignes, CR LF follows every 72 characters.
std::string Base64Encode(std::string_view octets, bool bLignes);

/// Blanks and line ends do not count. Never fails: a character outside the alphabet gives wrong bytes.
std::string Base64Decode(std::string_view texte);
