#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <type_traits>

/// A value for one insert of a message: a 32-bit word or an 8-bit text. Its kind is known, so no template,
/// wherever it comes from, can take a number for a text or read a value that nobody passed.
struct SInsert {
  SInsert(const char* pszTexte) : pszTexte(pszTexte ? pszTexte : "") {}
  template <class T>
  requires((std::integral<T> || std::is_enum_v<T>)&&sizeof(T) <= 4) SInsert(T nMot)
      : nMot(static_cast<uint32_t>(nMot)) {}

  const char* pszTexte = nullptr;
  uint32_t nMot = 0;
};

using Inserts = std::initializer_list<SInsert>;
