#pragma once

#include <cstdint>

/// What the value of an information field is.
enum FormeInfo : uint8_t { FI_AUCUNE, FI_TEXTE, FI_UNICODE, FI_MOT, FI_MOT64, FI_OBJET, FI_POINTEUR };

struct SGenreInfo {
  FormeInfo forme;
  const char* pszFormat;  // its line in a report; null: none
};

/// FI_AUCUNE for a kind that does not exist.
const SGenreInfo& GenreInfo(uint32_t nGenre);
