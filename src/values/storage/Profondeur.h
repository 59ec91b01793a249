#pragma once

#include <cstdint>

/// Counts the levels of data inside data, on a thread. Nobody nests so deep; damaged input would use up the
/// machine stack.
class CProfondeur {
 public:
  CProfondeur() { ++s_nNiveaux; }
  ~CProfondeur() { --s_nNiveaux; }
  CProfondeur(const CProfondeur&) = delete;
  CProfondeur& operator=(const CProfondeur&) = delete;

  bool bTrop() const { return s_nNiveaux > kMaximum; }

 private:
  static constexpr uint32_t kMaximum = 100;
  static inline thread_local uint32_t s_nNiveaux = 0;
};
