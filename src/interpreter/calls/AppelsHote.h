#pragma once

#include <cstdint>

class CVM;
class CXError;
struct SValeurVM;

// What the host has a machine do without an instruction behind it. The arguments of a zone are those that the
// editor left in a shared memory zone of that name; null or empty: none.

/// Calls a built-in of a component with the last cells as its arguments. They go with nCellules more cells
/// below them, whatever the answer.
bool bAppelleFonctionZQ(CVM& vm, uint32_t nComposant, uint32_t nFonction, uint32_t nSyntaxe,
                        CXError* pclErreur, uint32_t nArguments, uint32_t nCellules);
bool bFirstWindow(CVM& vm, const char* pszZone, const char* pszFenetre, CXError* pclErreur);
bool bFirstPage(CVM& vm, const char* pszZone, const char* pszPage, CXError* pclErreur);
bool bFirstReport(CVM& vm, const char* pszZone, const char* pszEtat, CXError* pclErreur);
bool bFirstCode(CVM& vm, const char* pszZone, CXError* pclErreur);

void AfficheEtArrete(CVM& vm, const char* pszTexte);
bool bDemandeTexte(CVM& vm, const char* pszTexte1, const char* pszTexte2, CXError* pclErreur);
void AppelleFonctionDemarrage(CVM& vm);
void AppelleProcedureHote(CVM& vm, const char* pszNom, int32_t nValeur1, const char* pszTexte,
                          int32_t nValeur2);
