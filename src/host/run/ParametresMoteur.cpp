#include "foundation/ModePlateforme.h"
#include "foundation/errors/Messages.h"
#include "host/Application.h"
#include "host/ServicesElements.h"
#include "host/modules/GestionnaireModules.h"

int32_t CParametresMoteur::bTermine(uint32_t) {
  if (bActif) {
    gpclApplication->TermineProjet();
    gpclApplication->LibereGestionnaireModules(false);
    bActif = 0;
  }
  return 1;
}

uint32_t CParametresMoteur::nGetParametre(uint32_t nCode) {
  CGestionnaireModules* const pclModules = gpclApplication->m_pclModules.get();
  switch (nCode) {
    case 1:
      return gnModePlateforme;
    case 2:
      return gnLangue;
    case 3:
      return reinterpret_cast<uint32_t>(gpszNomProduit);
    case 4:
      return gnModeHote;
    case 5:
      return gpclApplication->m_nGenreExecution;
    case 6:
      for (const uint32_t nModule : {20, 56, 64}) {
        const CModuleDeclare* const pclModule = pclModules ? pclModules->pclDeclare(nModule) : nullptr;
        if (pclModule && pclModule->wDrapeaux & kModuleListe) return 1;
      }
      return 0;
    case 7:
      return reinterpret_cast<uint32_t>(pclModules);
    case 8:
      return gnVersionMoteur;
    case 9:
      return reinterpret_cast<uint32_t>(gpiFabriqueElement);
    default:
      return 0;
  }
}
