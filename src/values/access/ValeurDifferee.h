#pragma once

#include <cstdint>

/// A value that its maker computes when it is first read: a text (native type 58), a 4-byte integer (64) or a
/// holder (82).
template <class T>
class CValeurDifferee {
 public:
  virtual void Calcule() = 0;  // 0: sets the value and the count

  const T& Utilise() {
    if (m_nCalculs < 1) Calcule();
    if (m_nUtilisations < 1) m_nUtilisations = 1;
    if (m_pbUtilisee) *m_pbUtilisee = 1;
    return m_valeur;
  }

 protected:
  ~CValeurDifferee() = default;

  int32_t m_nCalculs = 0;
  int32_t m_nUtilisations = 0;
  int32_t* m_pbUtilisee = nullptr;
  T m_valeur{};
};
