// How and where the program runs, as it can ask.

#include "builtins/Entree.h"
#include "foundation/ModePlateforme.h"
#include "foundation/system/Systeme.h"
#include "host/Application.h"

namespace {

template <uint32_t nModes>
bool bLance(SAppelMoteur&) {
  return (gpclApplication->m_nModeExecution & nModes) != 0;
}

/// Platforms that the editor tests projects for. The launch sets them among the host's flags.
enum Plateforme : uint32_t {
  kPocket = 2,
  kAndroid = 0x80,
  kPHP = 0x100,
  kSimulateur = 0x200,
  kWindowsPhone = 0x400,
  kWebservice = 0x800,
};
template <Plateforme nPlateforme>
bool bSimule(SAppelMoteur&) {
  return (gnModeHote & nPlateforme) != 0;
}

bool bJamais(SAppelMoteur&) {
  return false;
}

bool bComposant(SAppelMoteur& appel) {
  CContexteVM* const pclContexte = appel.vm.pclContexteProjet();
  return pclContexte && pclContexte->pclGetContexteComposant();
}

}  // namespace

ENTREE(EnModeTest_1, bLance<kExecTest | kExecDebogueur>)
ENTREE(EnModeQuarbel_1, bLance<kExecTestAutomatique>)
ENTREE(EnModeTestAutomatique_1, bLance<kExecElement17 | kExecScenarioEnregistre>)
ENTREE(EnModeProcédureStockée_1, bLance<kExecServeur>)
ENTREE(EnModeService_1, bLance<kExecService>)

ENTREE(EnModePocket_1, bSimule<kPocket>)
ENTREE(EnModeSimulateurPocket_1, bSimule<kPocket>)
ENTREE(EnModeAndroid_1, bSimule<kAndroid>)
ENTREE(EnModeSimulateurAndroid_1, bSimule<kAndroid>)
ENTREE(EnModePHP_1, bSimule<kPHP>)
ENTREE(EnModeSimulateurPHP_1, bSimule<kPHP>)
ENTREE(EnModeSimulateur_1, bSimule<kSimulateur>)
ENTREE(EnModeWindowsPhone_1, bSimule<kWindowsPhone>)
ENTREE(EnModeSimulateurWindowsPhone_1, bSimule<kWindowsPhone>)
ENTREE(EnModeWebservice_1, bSimule<kWebservice>)

ENTREE(EnModeWeb_1, [](SAppelMoteur&) { return gnModePlateforme == kModeWeb; })
ENTREE(EnModeAJAX_1, [](SAppelMoteur&) { return gpclApplication->m_bAppelAjax; })
ENTREE(EnModeComposant_1, bComposant)
ENTREE(EnModeMCU_1, [](SAppelMoteur& appel) { return (appel.vm.m_nDrapeauxGenre & 1) != 0; })
ENTREE(EnModeTSE_1, [](SAppelMoteur&) { return bEstServeurTerminal(); })

// Nothing in this engine runs programs in these ways.
ENTREE(EnModeVZT_1, bJamais)
ENTREE(EnModeFabrique_1, bJamais)
ENTREE(EnModeJava_1, bJamais)
ENTREE(EnModeEmulateurAndroid_1, bJamais)
ENTREE(EnModeEmulateurWindowsPhone_1, bJamais)
ENTREE(EnMode64bits_1, bJamais)
