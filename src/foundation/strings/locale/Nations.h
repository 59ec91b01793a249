#pragma once

#include <cstdint>

class CXSz;

// The host, archives and the run language speak of nation numbers (1 to 64, French 1); programs and component
// modules of nation constants (1 to 49 and 201 to 215, French 5).

struct SNation {
  uint8_t nNumero;
  uint16_t nMessage;  // its name
  uint8_t nConstante;
  char szCode[3];
  char szCulture[9];  // empty for the fifteen user languages, whose code is their number
  uint16_t nLCID;
};
const SNation* pGetNation(int32_t nNation);  // null when unknown

uint32_t nNationVersLCID(int32_t nNation);         // 1024 when unknown
int32_t nNationVersConstante(int32_t nNation);     // 0 when there is none
int32_t nConstanteVersNation(int32_t nConstante);  // -1 when there is none
void GetNomNation(int32_t nNation, CXSz& szNom);   // empty when unknown

/// Character sets (0 to 255, and 65001 for UTF-8), code pages and language identifiers; 0 when unknown.
uint32_t nCharsetVersCodePage(uint32_t nCharset);
uint16_t nCharsetVersLangue(uint32_t nCharset);
uint32_t nLangueVersCharset(uint32_t nLangue);

/// Activates the keyboard of a language; answers the former one, 0 when there is none for the language.
uint32_t hActiveClavier(uint32_t nLangue);
