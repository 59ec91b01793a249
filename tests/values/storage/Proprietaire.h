#pragma once

#include "values/ActionsTypes.h"

/// Puts an owner in the place of that of a type.
class Proprietaire {
 public:
  Proprietaire(uint16_t wCode, const SActionsType& st) : m_wCode(wCode), m_stAncien(ActionsType(wCode)) {
    SetActionsType(wCode, st);
  }
  ~Proprietaire() { SetActionsType(m_wCode, m_stAncien); }
  Proprietaire(const Proprietaire&) = delete;
  Proprietaire& operator=(const Proprietaire&) = delete;

 private:
  uint16_t m_wCode;
  SActionsType m_stAncien;
};
