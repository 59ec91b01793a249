#pragma once

#include "builtins/texts/Enumerations.h"
#include "foundation/errors/Error.h"
#include "host/modules/ComposantVM.h"
#include "host/modules/Protocole.h"

/// The engine as framework component 0: what its own built-in functions see of their call.
class CProxyComposant final : public IComposantVM {
 public:
  uint32_t nGetVersion() override { return 7; }
  uint32_t nGetVersionCompatible() override { return 2; }
  int32_t Release() override;
  uint32_t nGetVersionComposant() override { return 890; }
  uint32_t nGetVersionComposantCompatible() override { return 1; }
  void GetNomComposant(char* pszNom, uint32_t nTaille) override;
  void GetLibelleComposant(char* pszLibelle, uint32_t nTaille) override;
  const char* pszGetTexteComposant() override { return ""; }
  void GetTablesSupplementaires(void** ppTable1, void** ppTable2, void** ppTable3, uint16_t* pn1,
                                uint16_t* pn2, uint16_t* pn3) override;
  void GetTablesObjets(void** ppTable1, void** ppTable2, uint16_t* pn1, uint16_t* pn2) override;
  CXError* pclGetErreur() override { return &m_clErreur; }
  void SetGestionnaire(CGestionnaireModules* pclGestionnaire) override {
    m_pclGestionnaire = pclGestionnaire;
  }
  int32_t bSetParametre(uint32_t, const char*) override { return 1; }  // the engine knows them
  int32_t bInitialiseComposant() override;
  void TermineComposant() override {}
  int32_t bSetJeuCaracteres(uint32_t nJeuCaracteres, const void* pstLocale) override;
  void GetTablesSupplementaires2(void** ppTable1, void** ppTable2, void** ppTable3, uint16_t* pn1,
                                 uint16_t* pn2, uint16_t* pn3) override;
  uint32_t InfoComposante(uint32_t nCode, uint32_t nIndice) override;
  STInfoAppelFonction* pSetContexteAppel(STInfoAppelFonction* pstAppel) override;
  void* pLitVariable(const SAccesVariable* pstAcces) override;
  int32_t bEcritVariable(const SAccesVariable* pstAcces) override;
  void Notifie(uint32_t) override {}

  ~CProxyComposant() = default;

  STInfoAppelFonction* m_pstAppel = nullptr;  // the call that runs
  CXError m_clErreur;
  CEnumerations m_clEnumerations;

 private:
  CGestionnaireModules* m_pclGestionnaire = nullptr;
  int32_t m_bErreurDetectee = 0;
};

// The engine's entries for other modules.
extern "C" {
__attribute__((visibility("default"))) void* pQueryProxy(uint32_t nService);
__attribute__((visibility("default"))) void DeclareProxy(const STInterfaceOfferte** ppstOffertes,
                                                         uint16_t* pnOffertes,
                                                         const STInterfaceRequise** ppstRequises,
                                                         uint16_t* pnRequises);
/// A MessageExecution.
__attribute__((visibility("default"))) uint32_t Execution(uint32_t nMessage, uint32_t nArgument);
__attribute__((visibility("default"))) uint32_t InfoVersionWeb(uint32_t nCode, const char* pszArchive,
                                                               uint32_t* pnVersion1, uint32_t* pnVersion2);
__attribute__((visibility("default"))) int32_t InitDLL(void* hModule);
__attribute__((visibility("default"))) int32_t InitDLLEx(void* hModule, uint32_t nDrapeaux);
__attribute__((visibility("default"))) void TermDLL(void* hModule);
}
