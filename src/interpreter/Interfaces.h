#pragma once

#include <cstdint>

#include "foundation/Interface.h"

class CContexteAppelModule;
class CElement;
class CMaillonParcours;
class CTableau;
class CValeurDynamique;
class CVarInterfaceExterne;
class CVM;
class CXError;
class CXObjetEnregistre;
class CXSz;
class IObjetDynamique;
class IObjetNatif;
class IRubriqueQD;
class ITextePosition;
struct STCacheRecent;
struct STDemandeChargement;
struct STDesignationProcedure;
struct STLienExecution;
struct STReferenceObjet;
struct SValeurVM;
struct VARIANT;

/// A machine as component modules see it: they run code, read their arguments and hand back results through
/// it.
class IVM : public IInterfaceModule {
 public:
#define OPERATION(nPosition, Resultat, Nom, Arguments) virtual Resultat Nom Arguments = 0;
#define RESERVE(nPosition)               \
  virtual int32_t Reserve##nPosition() { \
    return 0;                            \
  }
#include "interpreter/VMOperations.def"

 protected:
  ~IVM() = default;
};

/// Positions of the operations, which their order in the list must give.
namespace PositionVM {
enum : uint32_t {
  kTete = 5,
#define OPERATION(nPosition, Resultat, Nom, Arguments) Nom,
#define RESERVE(nPosition) Reserve##nPosition,
#include "interpreter/VMOperations.def"
  kNombre
};
#define OPERATION(nPosition, Resultat, Nom, Arguments) static_assert(Nom == nPosition);
#define RESERVE(nPosition) static_assert(Reserve##nPosition == nPosition);
#include "interpreter/VMOperations.def"
static_assert(kNombre == 234);
}  // namespace PositionVM

/// Cells and arrays for component modules; the second interface of every machine.
class IServicesValeur {
 public:
  virtual SValeurVM* pclNouvelleValeur() = 0;           // 0
  virtual void LibereValeur(SValeurVM* pclValeur) = 0;  // 1
  virtual CTableau* pclNouveauTableau(uint16_t wType, uint32_t nDimensions,
                                      const int32_t* pnDimensions) = 0;  // 2
  virtual uint32_t nGetTailleElementTableau(CTableau* pclTableau) = 0;   // 3
  virtual void* pGetAdresseElement(CTableau* pclTableau, uint32_t nIndices, const int32_t* pnIndices,
                                   uint32_t nMot) = 0;                         // 4
  virtual int32_t bConvertitValeur(SValeurVM* pclValeur, uint16_t wType) = 0;  // 5
  virtual void* pclGetAllocateurNumerique() = 0;                               // 6

 protected:
  ~IServicesValeur() = default;
};

/// Where a machine stands in its code, as a text; its fourth interface.
class ITextePosition {
 public:
  virtual void DecritPosition(CXSz* pszTexte) = 0;  // 0

 protected:
  ~ITextePosition() = default;
};

/// How a machine calls built-in functions and the objects of component modules; its fifth interface. Hooks
/// (profiler, recorders) are chained in front of the machine's own. A call answers less than 0x10000 when it
/// is done.
class IAppelModuleVM {
 public:
  virtual int32_t nGetPriorite() { return 0; }                                   // 0
  virtual uint32_t nPropageDrapeaux(uint32_t nDrapeaux) { return nDrapeaux; }    // 1
  virtual IAppelModuleVM* pclGetMaillon() { return nullptr; }                    // 2: itself, when a hook
  virtual void DetruitChaine() {}                                                // 3
  virtual uint32_t nAppelleSyntaxe(CVM* pclVM, CMaillonParcours* pclAppel) = 0;  // 4
  virtual uint32_t nAppelleSyntaxeObjet(CVM* pclVM, CMaillonParcours* pclAppel) = 0;  // 5
  virtual uint32_t nLitProprieteObjet(CVM* pclVM, CMaillonParcours* pclAppel) = 0;    // 6
  virtual uint32_t nEcritProprieteObjet(CVM* pclVM, CMaillonParcours* pclAppel) = 0;  // 7

 protected:
  ~IAppelModuleVM() = default;
};

/// A component module's object that is attached to the machine of a control and follows what it does.
class IControleHeberge {
 public:
  // clang-format off
#define RESERVE(n) virtual uint32_t nReserve##n() { return 0; }
  virtual uint32_t nGetVersion() = 0;              // 0
  RESERVE(1) RESERVE(2) RESERVE(3) RESERVE(4) RESERVE(5)
  virtual void ArgumentsPresentsV1() {}            // 6: as 15, before version 2
  RESERVE(7) RESERVE(8) RESERVE(9) RESERVE(10) RESERVE(11) RESERVE(12) RESERVE(13) RESERVE(14)
  virtual void ArgumentsPresents(CVM* pclVM) = 0;  // 15: arguments of a call lie on the machine's stack
#undef RESERVE
  // clang-format on

 protected:
  ~IControleHeberge() = default;
};

/// A component module's object that says for what object a handler was declared.
class IFournisseurTraitements {
 public:
  virtual void Reserve0() = 0;
  virtual void Reserve1() = 0;
  virtual void Reserve2() = 0;
  virtual void Reserve3() = 0;
  virtual void Reserve4() = 0;
  virtual void Reserve5() = 0;
  virtual void Reserve6() = 0;
  virtual void SignaleCode2() = 0;  // 7: code 2 of an object has run
  virtual void Reserve8() = 0;
  virtual void Reserve9() = 0;
  virtual void Reserve10() = 0;
  virtual STCacheRecent* pstEchangeRecherches(STCacheRecent* pstRecherches) = 0;  // 11: the former one

 protected:
  ~IFournisseurTraitements() = default;
};
