#pragma once

#include "foundation/Interface.h"

class CVM;
class CXError;
struct IDescriptionProjet;
struct STTimer;
class IGestionnaireModules;

// The component modules that the host binds for itself, as far as it calls them.

// clang-format off
#define RESERVE(n) virtual void Reserve##n() {}

/// Where the window module lets the engine in, once each accepts the other's version.
class IPorteFenetres {
 public:
  virtual int32_t Release() = 0;             // 0
  virtual void* piGetModuleFenetres() = 0;   // 1
  RESERVE(2) RESERVE(3) RESERVE(4)
  virtual const char* pszGetVersion() = 0;   // 5
  virtual int32_t bAccepte(const char* pszMoteur, const char* pszVersion) = 0;
  virtual void SetGestionnaireModules(IGestionnaireModules* piGestionnaire) = 0;
  RESERVE(8)
  /// 9: its own version and the one that it wants, of 8 bytes each.
  virtual void GetVersions(const char* pszMoteur, char* pszVersions) = 0;

 protected:
  ~IPorteFenetres() = default;
};

class IModuleFenetres : public IInterfaceModule {
 public:
  virtual void SetVM(CVM* pclVM) = 0;        // 6
  RESERVE(7) RESERVE(8) RESERVE(9) RESERVE(10) RESERVE(11)
  /// 12: on the calling thread, which runs CVM::bExecuteTimer at each tick. 0: failure.
  virtual uint32_t nLanceTimerSysteme(uint32_t nMillisecondes, CVM* pclVM, STTimer* pstTimer,
                                      CXError* pclErreur) = 0;
  virtual void FinTimer(uint32_t hTimer) = 0;
  RESERVE(14) RESERVE(15)
  virtual void FinPremierElement() = 0;      // 16: what the first window has opened is closed
  RESERVE(17) RESERVE(18) RESERVE(19) RESERVE(20)
  virtual uint32_t nLanceTimer(uint32_t nMillisecondes, CVM* pclVM, STTimer* pstTimer,
                               CXError* pclErreur) = 0;  // 21: as 12
  RESERVE(22) RESERVE(23) RESERVE(24) RESERVE(25) RESERVE(26) RESERVE(27) RESERVE(28)
  virtual void SetFinInitialisation(void* pfnRappel, void* pUtilisateur) = 0;  // 29
  RESERVE(30) RESERVE(31) RESERVE(32) RESERVE(33)
  virtual void SetGenrePremierElement(uint32_t nGenre) = 0;                    // 34: of those that are no window
  RESERVE(35) RESERVE(36) RESERVE(37)
  virtual void SetDescription(IDescriptionProjet* piDescription) = 0;          // 38
  virtual void Operation39(uint32_t nMot1, uint32_t nMot2) = 0;

 protected:
  ~IModuleFenetres() = default;
};

/// The manager of reports, version 5.
class IModuleEtats : public IInterfaceModule {
 public:
  virtual void Arrete() = 0;                           // 6: the program ends
  RESERVE(7) RESERVE(8) RESERVE(9)
  virtual void SetMot(uint32_t nMot) = 0;              // 10
  virtual void SetJeuCaracteres(uint32_t nJeuCaracteres) = 0;
  RESERVE(12) RESERVE(13) RESERVE(14) RESERVE(15) RESERVE(16) RESERVE(17) RESERVE(18) RESERVE(19)
  virtual void SetGenrePremierElement(uint32_t nGenre) = 0;  // 20

 protected:
  ~IModuleEtats() = default;
};
#undef RESERVE
// clang-format on
