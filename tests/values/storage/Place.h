#pragma once

#include <cstring>
#include <memory>
#include <string>

#include "support/Valeur.h"
#include "values/Valeur.h"

/// Native storage for consecutive values of a type, all zeros: a heap block of exactly its size behind one
/// more byte, so that the sanitiser sees every access beyond it and nothing is aligned.
class Place {
 public:
  explicit Place(const STypeVM& stType, uint32_t nombre = 1);
  ~Place();  // releases the values

  uint8_t* p(uint32_t n = 0) const { return m_octets.get() + 1 + n * m_stType.nGetTaille(); }
  operator void*() const { return p(); }
  std::string octets() const;

  /// The bytes as another type, such as a handle's pointer.
  template <class T>
  T brut(uint32_t n = 0) const {
    T valeur;
    std::memcpy(&valeur, p(n), sizeof valeur);
    return valeur;
  }
  template <class T>
  void ecritBrut(T valeur, uint32_t n = 0) const {
    std::memcpy(p(n), &valeur, sizeof valeur);
  }

  int ecrit(const Valeur& valeur, uint32_t n = 0);  // a CodeResultat
  std::string texte(uint32_t n = 0) const;          // the value as a text; "?" when there is none

  const STypeVM m_stType;
  const uint32_t m_nombre;

 private:
  std::unique_ptr<uint8_t[]> m_octets;
};
