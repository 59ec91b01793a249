#pragma once

#include <cstdint>

enum TypeEvenement : uint32_t {
  kEvenementErreur = 1,
  kEvenementAvertissement = 2,
  kEvenementInformation = 4
};

/// Writes into the event log of a service. The launcher gives it to the host.
class IJournalService {
 public:
  virtual void Reserve0() = 0;
  virtual void Reserve1() = 0;
  virtual void Ecrit(uint32_t nType, uint32_t nCategorie, const char* pszTexte) = 0;  // 2

 protected:
  ~IJournalService() = default;
};
