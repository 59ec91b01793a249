#pragma once

#include <cstdint>

// What a launcher calls, in this order: its settings, the project's library, the run. Texts are bytes of code
// page 1252, paths those of the engine ("C:\folder\file"). 0: it failed, and the reason was shown.

extern "C" {
#define KOVALIN_ENTRY __attribute__((visibility("default")))

/// A list of component modules, and the folder in which they lie; both may be null. Without a list the one of
/// the installation counts.
KOVALIN_ENTRY int32_t ZQ_ListeDLL(const void* pstListe, const char* pszDossier);
KOVALIN_ENTRY int32_t ZQ_CheminDLL(const char* pszDossier);
/// Further libraries: {a word, the scrambled list of their names, its size}. The list is their number, then
/// their names, each with a NUL.
KOVALIN_ENTRY int32_t ZQ_ListeKVL(const void* pstListe, uint32_t nReserve);
/// The library of the project. It may lie inside of the file: the position says where, and -1 twice lets the
/// program file tell.
KOVALIN_ENTRY int32_t ZQ_DonneKVL(const char* pszFichier, uint32_t nPositionBas, uint32_t nPositionHaut);
KOVALIN_ENTRY void ZQ_DonneREP(const char* pszDossier);  // of the data
KOVALIN_ENTRY void ZQ_DonneFinInit(void* pfnRappel, void* pUtilisateur);
KOVALIN_ENTRY int32_t ZQ_DonneTXM(const char* pszTexte1, const char* pszTexte2);
KOVALIN_ENTRY void ZQ_InitGoRequete(void* pfnRappel);
KOVALIN_ENTRY uint32_t ZQ_SetParam(uint32_t nCode, void* pValeur);

/// Runs the project and comes back at its end: 1, whatever the project did. Its closing code writes the
/// result, so one that is untouched tells that the project did not run to its end.
KOVALIN_ENTRY int32_t ZQ_Run(const char* pszProjet, const char* pszLigneCommande);
KOVALIN_ENTRY int32_t ZQ_Run_Res(const char* pszProjet, const char* pszLigneCommande, int32_t* pnResultat);
/// From the editor, with its launch options.
KOVALIN_ENTRY int32_t ZQ_Test(const char* pszLancement);
KOVALIN_ENTRY int32_t ZQ_TestEx(const char* pszLancement, int32_t* pnResultat);
KOVALIN_ENTRY int32_t ZQ_Test_Res(const char* pszLancement, int32_t* pnResultat);

/// A service; the end of one.
KOVALIN_ENTRY int32_t ZQ_Run_Service(const char* pszProjet, const char* pszLigneCommande, void* pService);
KOVALIN_ENTRY int32_t ZQ_Term_Service();
/// Files through which the program can be warned or stopped from elsewhere.
KOVALIN_ENTRY int32_t bZQ_RemoteControl(const char* pszFichier);
KOVALIN_ENTRY int32_t bZQ_MultiRemoteControl(const char* pszFichier, uint32_t nPlace);

#undef KOVALIN_ENTRY
}
