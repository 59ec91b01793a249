#pragma once

#include <cstdint>
#include <span>

/// One numbered text, in both languages of the engine. The rows lie in messages/*.def, by number.
struct SMessage {
  uint16_t nNumero;
  const char* pszFrancais;
  const char* pszAnglais;
};

std::span<const SMessage> TableMessages();
/// The template in the engine's language; null: there is no such message.
const char* pszModeleIntegre(uint32_t nMessage);
