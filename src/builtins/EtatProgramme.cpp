// Small questions about the run, and switches of it.

#include "builtins/Assertions.h"
#include "builtins/Entree.h"
#include "elements/Element.h"
#include "foundation/strings/locale/Nations.h"
#include "host/Application.h"
#include "host/JournalService.h"
#include "platform/locale.h"
#include "platform/modules.h"
#include "platform/processes.h"

namespace {

/// The old numbers of types, which programs compare with.
int32_t nTypeVariable(SAppelMoteur&, const SValeurVM& valeur) {
  const bool bElement = valeur.stType.wCode == zqReferenceElement;
  const uint16_t wType = bElement ? valeur.Contenu<CElement*>()->wGetTypeValeur() : valeur.stType.wCode;
  switch (wType & 0xFF) {
    case zqBooléen:
    case zqEntierSansSigne_1:
      return 17;
    case zqEntierSansSigne_2:
      return 2;
    case zqEntierSansSigne_4:
      return 4;
    case zqEntier_2:
      return 1;
    case zqEntier_4:
    case zqHandle:
      return 3;
    case zqMonétaire:
      return 18;
    case zqRéel_4:
      return 6;
    case zqRéel_8:
      return 8;
    case zqCaractère:
    case zqTexteAnsi:
    case zqChaîne:
    case zqSourceDeDonnées:
    case zqChaînePascal:
    case zqChaîneFixe:
    case zqChaîneASCIIZ:
    case zqDate:
    case zqHeure:
      return 12;
    case zqVariableComposée:
      return 13;
    case zqStructure:
    case zqInstance:
      return 20;
    default:
      return 0;
  }
}

bool bActiveLog(SAppelMoteur& appel, const char* pszFichier, uint32_t nOptions) {
  return gpclApplication->m_clTrace.StartLog(pszFichier, nOptions, &appel.erreur);
}
bool bActiveAudit(SAppelMoteur& appel, const char* pszFichier, uint32_t nOptions) {
  return gpclApplication->m_clTrace.StartAudit(pszFichier, nOptions, &appel.erreur, &appel.vm);
}

void EcritJournal(SAppelMoteur&, const char* pszTexte, uint32_t nType, int32_t nCategorie) {
  auto* const piJournal = static_cast<IJournalService*>(gpclApplication->m_piJournalService);
  if (piJournal) piJournal->Ecrit(nType, nCategorie < 1 || nCategorie > 100 ? 1 : nCategorie, pszTexte);
}

}  // namespace

ENTREE(__EmplacementLibre__1___1, [](SAppelMoteur&) {})

ENTREE(_SignalAttendPlusieurs_1, [](SAppelMoteur&) { return 0; })

ENTREE(TypeVariable_1, nTypeVariable)
ENTREE(Taille_1, [](SAppelMoteur&, const STexteType& valeur) {
  return valeur.texte.nLongueur() >> (valeur.wType == zqChaîneUnicode);
})

ENTREE(Instance_1, [](SAppelMoteur&) { return platform::loaded(nullptr); })
ENTREE(DéchargeDLL_1, [](SAppelMoteur&, void* hModule) { platform::unload(hModule); })
ENTREE(dbgSortieStandard_1,
       [](SAppelMoteur&, const char* pszTexte) { return platform::write_output(pszTexte); })
ENTREE(ChangeClavier_1, [](SAppelMoteur&) { return platform::user_language() & 0x3FF; })
ENTREE(ChangeAlphabet_2, [](SAppelMoteur&) { return gpclApplication->m_clTrace.m_nJeuCaracteres; })
ENTREE(LangueVersAlphabet_1, [](SAppelMoteur&, uint32_t nLangue) { return nLangueVersCharset(nLangue); })
ENTREE(LangueVersAlphabet_2, [](SAppelMoteur&, uint32_t nLangue, uint32_t nSousLangue) {
  return nLangueVersCharset(static_cast<uint16_t>(nSousLangue << 10 | nLangue));
})
ENTREE(ModeExécution_2, [](SAppelMoteur&) { return gpclApplication->nGetMot12(); })
ENTREE(DateHeureParDéfaut_1, [](SAppelMoteur& appel) {
  if (CContexteVM* const pclContexte = appel.vm.pclContexteProjet()) pclContexte->m_stDateHeureParDefaut = {};
})

ENTREE(dbgActiveAssertion_1, [](SAppelMoteur&) { return gbAssertions; })
ENTREE(dbgActiveAssertion_2, [](SAppelMoteur&, bool bActive) { return std::exchange(gbAssertions, bActive); })
ENTREE(dbgActiveLog_1, [](SAppelMoteur& appel) { return bActiveLog(appel, nullptr, 0); })
ENTREE(dbgActiveLog_2,
       [](SAppelMoteur& appel, const char* pszFichier) { return bActiveLog(appel, pszFichier, 0); })
ENTREE(dbgActiveLog_3, bActiveLog)
ENTREE(dbgActiveAudit_1, [](SAppelMoteur& appel) { return bActiveAudit(appel, nullptr, 0); })
ENTREE(dbgActiveAudit_2,
       [](SAppelMoteur& appel, const char* pszFichier) { return bActiveAudit(appel, pszFichier, 0); })
ENTREE(dbgActiveAudit_3, bActiveAudit)
// None of these records can be started yet, so none runs.
ENTREE(dbgEtatLog_1, [](SAppelMoteur&) { return 0; })
ENTREE(dbgOptionLog_1, [](SAppelMoteur&) { return 0; })
ENTREE(dbgEtatAudit_1, [](SAppelMoteur&) { return 0; })
ENTREE(dbgOptionAudit_1, [](SAppelMoteur&) { return 0; })
ENTREE(dbgFinEnregistrement_1, [](SAppelMoteur&) {})

ENTREE(ServiceEcritEvénementJournal_1, [](SAppelMoteur& appel, const char* pszTexte) {
  EcritJournal(appel, pszTexte, kEvenementInformation, 1);
})
ENTREE(ServiceEcritEvénementJournal_2, [](SAppelMoteur& appel, const char* pszTexte, uint32_t nType) {
  EcritJournal(appel, pszTexte, nType, 1);
})
ENTREE(ServiceEcritEvénementJournal_3, EcritJournal)
