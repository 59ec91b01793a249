#pragma once

#include "foundation/Interface.h"

class CXError;
class IComposantAutomation;
class IServicesValeur;
struct SValeurVM;
namespace platform {
struct Variant;
}

// What the engine and the automation module call of each other. Booleans answer 1 or 0 and fill the error of
// the call.

struct STAppelAutomation {
  uint32_t nTaille = sizeof(STAppelAutomation);
  IServicesValeur* piServices;  // of the machine that calls
  CXError* pclErreur;
  IComposantAutomation* piComposant;
};
static_assert(sizeof(STAppelAutomation) == 16);

/// A foreign object whose methods and properties are known by name: a value of type 32.
class IObjetAutomation : public IInterfaceModule {
 public:
  virtual void Release() = 0;  // 6
  // The arguments lie below the cell at pSommet. Results go to the cell below them, which is empty.
  virtual int32_t bAppelleMethode(const char* pszNom, SValeurVM* pSommet, uint32_t nArguments,
                                  const STAppelAutomation* pstAppel) = 0;  // 7
  virtual int32_t bLitPropriete(const char* pszNom, SValeurVM* pSommet, uint32_t nArguments,
                                const STAppelAutomation* pstAppel) = 0;  // 8
  /// The subscripts lie below pSommet.
  virtual int32_t bEcritPropriete(const char* pszNom, SValeurVM* pSommet, uint32_t nIndices,
                                  const SValeurVM* pclValeur, const STAppelAutomation* pstAppel) = 0;  // 9
  /// The result goes to the cell given, which is empty; the subscripts lie above it.
  virtual int32_t bLitProprieteIndicee(const char* pszNom, SValeurVM* pclResultat, uint32_t nIndices,
                                       const STAppelAutomation* pstAppel) = 0;  // 10
  virtual void Reserve11() {}
  virtual void Reserve12() {}
  virtual void AddRef() = 0;  // 13

 protected:
  ~IObjetAutomation() = default;
};

/// The automation module.
class IComposantAutomation : public IInterfaceModule {
 public:
  virtual void Reserve6() {}
  virtual void Reserve7() {}
  virtual void Reserve8() {}
  /// With a reference; null: there is no such class.
  virtual IObjetAutomation* piCreeObjet(const char* pszClasse) = 0;  // 9
  virtual void Reserve10() {}
  virtual void Reserve11() {}
  /// Into an empty variant.
  virtual int32_t bVersVariant(const SValeurVM* pclValeur, platform::Variant* pstVariant,
                               const STAppelAutomation* pstAppel) = 0;  // 12

 protected:
  ~IComposantAutomation() = default;
};
