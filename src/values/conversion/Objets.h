#pragma once

#include <cstdint>

class CValeurDynamique;
class CXError;

// What conversions ask of objects that component modules make.

constexpr uint16_t kObjetTexte = 69;

/// The object of a value of type 69 or 70.
struct IObjetTexte {
  virtual const char* pszTexte() = 0;  // 0: null when empty

 protected:
  ~IObjetTexte() = default;
};

/// Where the content of a binary memo is that has no text: value 3 of its record.
struct ISourceMemo {
  /// 0: fills the holder with a buffer or a block; 0 when it cannot. The keys are texts 2 and 3 and the pair.
  virtual int32_t bLitMemo(const char* pszCle1, const char* pszCle2, int32_t nCle3, int32_t nCle4,
                           CValeurDynamique* pclContenu) = 0;
  virtual const CXError* pclDerniereErreur() = 0;  // 1

 protected:
  ~ISourceMemo() = default;
};
