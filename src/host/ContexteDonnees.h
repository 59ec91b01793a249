#pragma once

#include <cstdint>

class CVM;

/// A data-access context: the engine's side of the database module. Its owners need no more than this yet.
class CQDCallback {
 public:
  virtual void* pclCreeEcrivainDump(void* pstMots) = 0;  // 0
  virtual int32_t AddRef() = 0;                          // 1
  virtual int32_t Release(CVM* pclVM) = 0;               // 2: the machine that it served
  /// One for another thread, with the same files. Null: the database module refuses.
  virtual CQDCallback* pclCreeContexteDerive(void* piObjet, CVM* pclVM, uint32_t nValeur) = 0;  // 3

 protected:
  ~CQDCallback() = default;
};
