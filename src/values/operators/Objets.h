#pragma once

#include <cstdint>
#include <mutex>

class CVM;
class CXError;
class IObjetNatif;
struct SValeurVM;

// What operators and conversions ask of objects whose classes lie above the values. Their owners fill these
// tables when the library loads; what is missing is not possible.

/// Native objects (111) by their wrappers, which are never null.
struct SObjetsNatifs {
  IObjetNatif* (*pfnObjet)(void* pWrapper) = nullptr;            // null: gone
  void* (*pfnEffectif)(void* pWrapper) = nullptr;                // whose lock counts; with a reference
  std::recursive_mutex& (*pfnVerrou)(void* pWrapper) = nullptr;  // held around every access to the object
};
extern SObjetsNatifs gstObjetsNatifs;

/// Objects of the .NET bridge (72).
struct SObjetsDotNet {
  bool (*pfnInit)(CXError* pclErreur) = nullptr;  // false: there is no bridge
  bool (*pfnEgaux)(void* pObjet, void* pAutre) = nullptr;
  /// The object as an integer; a CodeResultat.
  int32_t (*pfnVersEntier)(void* pObjet, int32_t& nEntier, CVM* pclVM, CXError* pclErreur) = nullptr;
};
extern SObjetsDotNet gstObjetsDotNet;
[[nodiscard]] bool bInitDotNet(CXError* pclErreur);  // false: error 2452 is set

/// Whether a native object equals another value, as its own class decides it. Answers as
/// IObjetNatif::nOperationDynamique; a failure may have set the error.
int32_t nOperationObjetsNatifs(const SValeurVM& objet, const SValeurVM& autre, int32_t& bEgaux, CVM* pclVM,
                               CXError* pclErreur);
