#include "host/modules/ComposantMoteur.h"

#include <algorithm>
#include <cstring>

#include "builtins/tables/Tables.h"
#include "foundation/VersionMoteur.h"
#include "foundation/errors/Messages.h"
#include "foundation/records/ObjetListe.h"
#include "foundation/strings/locale/Locale.h"
#include "host/Application.h"
#include "host/modules/GestionnaireModules.h"
#include "interpreter/VM.h"
#include "platform/threads.h"
#include "project/archives/KVL.h"
#include "values/numbers/AllocateurNumerique.h"

namespace {

constexpr uint32_t kVersionVM = 0x570014, kVersionVMCompatible = 0x60013;

void Copie(const char* pszTexte, char* pszDestination, uint32_t nTaille) {
  if (!nTaille) return;
  const uint32_t nLongueur = std::min<uint32_t>(strlen(pszTexte), nTaille - 1);
  memcpy(pszDestination, pszTexte, nLongueur);
  pszDestination[nLongueur] = 0;
}

/// The version words of an archive.
bool bLitVersions(const char* pszArchive, uint32_t& nVersion, uint32_t& nMinimale) {
  CKVL kvl;
  CXError erreur;
  if (!pszArchive || !kvl.bOuvre(pszArchive, 0, OK_PARTAGE | OK_SEULE, erreur)) return false;
  nVersion = kvl.Entete().nDeploiement;
  nMinimale = kvl.Entete().nDeploiementMinimal;
  return true;
}

uint32_t nClasseVersionKVL(const char* pszArchive) {
  uint32_t nVersion, nMinimale;
  if (!bLitVersions(pszArchive, nVersion, nMinimale)) return 0;
  if (nVersion < kVersionDeploiementMinimale) return 10;
  if (nMinimale > kVersionDeploiement) return 11;
  return nVersion > kVersionDeploiement ? 2 : 1;
}

}  // namespace

int32_t CProxyComposant::Release() {
  delete this;
  return 0;
}

void CProxyComposant::GetNomComposant(char* pszNom, uint32_t nTaille) {
  Copie(gnLangue == kLangueFrancais ? "Machine virtuelle" : "Virtual machine", pszNom, nTaille);
}
void CProxyComposant::GetLibelleComposant(char* pszLibelle, uint32_t nTaille) {
  Copie("", pszLibelle, nTaille);
}

void CProxyComposant::GetTablesSupplementaires(void** ppTable1, void** ppTable2, void** ppTable3,
                                               uint16_t* pn1, uint16_t* pn2, uint16_t* pn3) {
  *ppTable1 = *ppTable2 = *ppTable3 = nullptr;
  *pn1 = *pn2 = *pn3 = 0;
}
void CProxyComposant::GetTablesSupplementaires2(void** ppTable1, void** ppTable2, void** ppTable3,
                                                uint16_t* pn1, uint16_t* pn2, uint16_t* pn3) {
  GetTablesSupplementaires(ppTable1, ppTable2, ppTable3, pn1, pn2, pn3);
}
void CProxyComposant::GetTablesObjets(void** ppTable1, void** ppTable2, uint16_t* pn1, uint16_t* pn2) {
  *ppTable1 = *ppTable2 = nullptr;
  *pn1 = *pn2 = 0;
}

int32_t CProxyComposant::bInitialiseComposant() {
  return m_pclGestionnaire->piVerifieInterface(m_pclGestionnaire, 0, 10, 1, "Vantor", &m_clErreur) != nullptr;
}

int32_t CProxyComposant::bSetJeuCaracteres(uint32_t nJeuCaracteres, const void* pstLocale) {
  SetLocaleCourante(nJeuCaracteres, static_cast<const SEnregistrementLocale*>(pstLocale));
  return 1;
}

uint32_t CProxyComposant::InfoComposante(uint32_t nCode, uint32_t nIndice) {
  return ::InfoComposante(nCode, nIndice);
}

STInfoAppelFonction* CProxyComposant::pSetContexteAppel(STInfoAppelFonction* pstAppel) {
  return std::exchange(m_pstAppel, pstAppel);
}

/// Variable 0 tells whether the last built-in call has left an error.
void* CProxyComposant::pLitVariable(const SAccesVariable* pstAcces) {
  if (pstAcces->nVariable != 0) return nullptr;
  m_bErreurDetectee = pstAcces->pclVM->m_nErreurEnAttente != 0;
  return &m_bErreurDetectee;
}

int32_t CProxyComposant::bEcritVariable(const SAccesVariable* pstAcces) {
  if (pstAcces->nVariable == 0) pstAcces->pclVM->m_nErreurEnAttente = m_bErreurDetectee != 0;
  return !m_clErreur.bErreur();
}

// Entries for other modules

void* pQueryProxy(uint32_t nService) try {
  platform::enter();
  CApplication* const pclHote = gpclApplication;
  switch (nService) {
    case 1:
      return static_cast<IApplication*>(pclHote);
    case 2: {
      CVM* const pclVM = pclHote ? pclHote->pclVM() : nullptr;
      if (pclVM) pclVM->AddRef();
      return static_cast<IVM*>(pclVM);
    }
    case 3:
      return pclHote ? static_cast<IApplicationRegistre*>(&pclHote->m_clRegistre) : nullptr;
    case 6:
      return pclHote ? static_cast<IGestionnaireModules*>(pclHote->m_pclModules.get()) : nullptr;
    case 13:
    case 113:
      return static_cast<IKVL*>(new (std::nothrow) CKVL);
    case 14:
      return new (std::nothrow) CXObjetListe;
    case 60:
      return static_cast<IComposantVM*>(new (std::nothrow) CProxyComposant);
    case 100:
      return static_cast<IApplicationServices*>(pclHote);
    case 102:
      return &gclAllocateurNumerique;
    default:
      return nullptr;
  }
} catch (const std::bad_alloc&) {
  return nullptr;
}

uint32_t Execution(uint32_t nMessage, uint32_t nArgument) {
  platform::enter();
  switch (nMessage) {
    case kExecutionTermine:
      return gpclParametresMoteur ? gpclParametresMoteur->bTermine(nArgument) : 0;
    case kExecutionParametre:
      return gpclParametresMoteur ? gpclParametresMoteur->nGetParametre(nArgument) : 0;
    case kExecutionSourceEx:
    case kExecutionFin:
      return 1;
    default:
      return 0;
  }
}

void DeclareProxy(const STInterfaceOfferte** ppstOffertes, uint16_t* pnOffertes,
                  const STInterfaceRequise** ppstRequises, uint16_t* pnRequises) {
  static constexpr STInterfaceOfferte ktabOffertes[] = {{1, 20, 19}, {2, kVersionVM, kVersionVMCompatible}};
  static constexpr STInterfaceRequise ktabRequises[] = {{7, 72, 0x75005E}};
  *ppstOffertes = ktabOffertes;
  *pnOffertes = std::size(ktabOffertes);
  *ppstRequises = ktabRequises;
  *pnRequises = std::size(ktabRequises);
}

uint32_t InfoVersionWeb(uint32_t nCode, const char* pszArchive, uint32_t* pnVersion1, uint32_t* pnVersion2) {
  platform::enter();
  switch (nCode) {
    case 5002:
      return kVersionDeploiement;
    case 5003:
      return kVersionDeploiementMinimale;
    case 5004:
      return bLitVersions(pszArchive, *pnVersion1, *pnVersion2);
    case 5005:
      return nClasseVersionKVL(pszArchive);
    default:
      return 0;
  }
}
