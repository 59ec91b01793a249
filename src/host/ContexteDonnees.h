#pragma once

#include <cstdint>

class CElement;
class CVM;

/// A data-access context: the engine's side of the database module. Its users need no more than this yet.
class CQDCallback {
 public:
  virtual void* pclCreeEcrivainDump(void* pstMots) = 0;  // 0
  virtual int32_t AddRef() = 0;                          // 1
  virtual int32_t Release(CVM* pclVM) = 0;               // 2: the machine that it served
  /// One for another thread, with the same files. Null: the database module refuses.
  virtual CQDCallback* pclCreeContexteDerive(void* piObjet, CVM* pclVM, uint32_t nValeur) = 0;  // 3
  // clang-format off
#define RESERVE(n) virtual int32_t nReserve##n() { return 0; }
  RESERVE(4) RESERVE(5) RESERVE(6) RESERVE(7) RESERVE(8) RESERVE(9) RESERVE(10) RESERVE(11) RESERVE(12)
  RESERVE(13) RESERVE(14) RESERVE(15) RESERVE(16) RESERVE(17) RESERVE(18) RESERVE(19) RESERVE(20) RESERVE(21)
  RESERVE(22)
#undef RESERVE
  /// An item of a data file as a variable, with a reference. Null: there is none of that name.
  virtual CElement* pclCreeVariableRubrique(const char* /*pszFichier*/, const char* /*pszRubrique*/,
                                            CVM* /*pclVM*/) { return nullptr; }  // 23
  // clang-format on

 protected:
  ~CQDCallback() = default;
};
