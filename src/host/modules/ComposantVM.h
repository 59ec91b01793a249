#pragma once

#include <cstdint>

#include "foundation/Interface.h"

class CGestionnaireModules;
class CXError;
struct STInfoAppelFonction;

/// What a machine wants of a variable of a component.
struct SAccesVariable;

/// A framework component as the engine drives it: what a module answers for service 60. Each thread has its
/// own object of each component. It knows the call that runs, and it holds the error that the call leaves.
class IComposantVM : public IInterfaceModule {
 public:
  virtual int32_t Release() = 0;  // 6
  virtual uint32_t nReserve7(uint32_t) { return 0; }
  virtual void Reserve8() {}
  virtual uint32_t nReserve9() { return 0; }
  virtual uint32_t nGetVersionComposant() = 0;  // 10
  virtual uint32_t nGetVersionComposantCompatible() = 0;
  virtual void GetNomComposant(char* pszNom, uint32_t nTaille) = 0;
  virtual void GetLibelleComposant(char* pszLibelle, uint32_t nTaille) = 0;
  virtual const char* pszGetTexteComposant() = 0;
  virtual void GetTablesSupplementaires(void** ppTable1, void** ppTable2, void** ppTable3, uint16_t* pn1,
                                        uint16_t* pn2, uint16_t* pn3) = 0;  // 15
  virtual void GetTablesObjets(void** ppTable1, void** ppTable2, uint16_t* pn1, uint16_t* pn2) = 0;
  virtual CXError* pclGetErreur() = 0;  // 17
  virtual void SetGestionnaire(CGestionnaireModules* pclGestionnaire) = 0;
  virtual int32_t bSetParametre(uint32_t nMot, const char* pszTexte) = 0;  // 19: the host's option
  virtual int32_t bInitialiseComposant() = 0;                              // 20
  virtual void TermineComposant() = 0;                                     // 21
  virtual uint32_t nReserve22(uint32_t) { return 0; }
  virtual uint32_t nReserve23(uint32_t, uint32_t) { return 0; }
  virtual uint32_t nReserve24(uint32_t, uint32_t, uint32_t) { return 0; }
  virtual int32_t bSetJeuCaracteres(uint32_t nJeuCaracteres, const void* pstLocale) = 0;  // 25
  virtual void GetTablesSupplementaires2(void** ppTable1, void** ppTable2, void** ppTable3, uint16_t* pn1,
                                         uint16_t* pn2, uint16_t* pn3) = 0;
  virtual uint32_t nReserve27(uint32_t, uint32_t) { return 0; }
  virtual uint32_t nReserve28(uint32_t) { return 0; }
  virtual void Reserve29(uint32_t) {}
  virtual uint32_t InfoComposante(uint32_t nCode, uint32_t nIndice) = 0;  // 30
  /// The call that runs, or null; answers the one before.
  virtual STInfoAppelFonction* pSetContexteAppel(STInfoAppelFonction* pstAppel) = 0;  // 31
  virtual void* pLitVariable(const SAccesVariable* pstAcces) = 0;
  virtual int32_t bEcritVariable(const SAccesVariable* pstAcces) = 0;
  virtual void Notifie(uint32_t nMot) = 0;  // 34: since version 7
  virtual void Reserve35() {}
  virtual void Reserve36() {}  // 36

 protected:
  ~IComposantVM() = default;
};
