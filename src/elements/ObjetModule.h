#pragma once

#include <cstdint>

class CVM;

/// A window, a page, a report or a control in one, as the component module that has it shows it: what code
/// runs for, and what names in texts designate. What is answered carries a reference, except machines.
class IObjetModule {
 public:
  enum Famille : int32_t { kFenetre, kPage, kProprietes, kSerieGraphe };  // kProprietes: answers its own ones
  enum Recherche : int32_t { kMembre = 0, kDepuisCode = 2 };  // kDepuisCode: all that code in it can name

  // clang-format off
#define RESERVE(n) virtual int32_t nReserve##n() { return 0; }
  RESERVE(0)
  virtual void AddRef() = 0;                                                     // 1
  virtual void Release() = 0;                                                    // 2
  RESERVE(3)
  virtual const char* pszGetNom() = 0;                                           // 4
  RESERVE(5) RESERVE(6) RESERVE(7) RESERVE(8) RESERVE(9)
  virtual CVM* pclGetVM() = 0;                                                   // 10
  virtual IObjetModule* pclGetEnfant(const char* pszNom, int32_t nRecherche) = 0;  // 11; null: none
  virtual IObjetModule* piGetVueChamp() = 0;                                     // 12: the object for its family
  RESERVE(13) RESERVE(14)
  virtual IObjetModule* piGetVueProprietaire() = 0;                              // 15
  RESERVE(16)
  virtual IObjetModule* piGetVuePage() = 0;                                      // 17
  RESERVE(18) RESERVE(19)
  virtual int32_t nGetFamille() = 0;                                             // 20
  virtual int32_t nGetGenre() = 0;                                               // 21: 1 control, 31 window, 32 page
  RESERVE(22) RESERVE(23) RESERVE(24) RESERVE(25) RESERVE(26) RESERVE(27) RESERVE(28) RESERVE(29)
  RESERVE(30) RESERVE(31) RESERVE(32) RESERVE(33)
  virtual int32_t bEphemere() = 0;                                               // 34: its name may soon mean another
  RESERVE(35) RESERVE(36) RESERVE(37)
  virtual IObjetModule* piGetContexte() = 0;                                     // 38: of a view: what it lies in
  RESERVE(39)
  virtual IObjetModule* piGetContexteProprietaire() = 0;                         // 40: the same for kProprietes
#undef RESERVE
  // clang-format on

 protected:
  ~IObjetModule() = default;
};
