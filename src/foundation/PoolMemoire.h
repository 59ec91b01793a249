#pragma once

#include <cstdint>

/// Memory for short-lived records that are freed in about the reverse order of their making. Belongs to one
/// thread.
class CXPoolMemoire {
 public:
  CXPoolMemoire() = default;
  ~CXPoolMemoire() { Vide(); }
  CXPoolMemoire(const CXPoolMemoire&) = delete;
  CXPoolMemoire& operator=(const CXPoolMemoire&) = delete;

  [[nodiscard]] void* pAlloue(uint32_t nOctets);  // aligned to 8; null when memory is short
  void Libere(void* pBloc);
  void Vide();

 private:
  struct Tranche;

  Tranche* m_pCourante = nullptr;
};
