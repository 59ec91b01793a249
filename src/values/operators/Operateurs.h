#pragma once

#include <cstdint>

class CVM;
class CXError;
struct SValeurVM;

// The operators as the machine runs them, on whole values. False: the error is set; warnings let the program
// go on. An object that an operator does not take is replaced in its cell by what it stands for.

/// The operator's text is for the error. bNul: one of the values is null; their contents are compared all the
/// same, and it is for the caller to decide what that means. Only the first three tell it.
using OperateurComparaison = bool(SValeurVM& gauche, SValeurVM& droite, const char* pszOperateur,
                                  bool& bResultat, bool& bNul, CVM* pclVM, CXError* pclErreur);
OperateurComparaison bOpEgalite, bOpSuperieur, bOpInferieur;
OperateurComparaison bOpPresqueEgal, bOpSoupleEgal, bOpCommencePar, bOpCommenceParSouple,
    bOpCommenceParTresSouple;
/// Below, equal to or above 0.
[[nodiscard]] bool bOpComparaison(SValeurVM& gauche, SValeurVM& droite, int32_t& nOrdre, bool& bNul,
                                  CVM* pclVM, CXError* pclErreur);

/// A null operand leaves the other one's truth; two of them are true.
using OperateurLogique = bool(SValeurVM& gauche, SValeurVM& droite, bool& bResultat, CVM* pclVM,
                              CXError* pclErreur);
OperateurLogique bOpETLogique, bOpOULogique;
[[nodiscard]] bool bOpNONLogique(SValeurVM& operande, bool& bResultat, CVM* pclVM, CXError* pclErreur);

/// Into an empty cell, which stays empty after a failure. An addition may use up its left operand.
using OperateurArithmetique = bool(SValeurVM& gauche, SValeurVM& droite, SValeurVM& resultat, CVM* pclVM,
                                   CXError* pclErreur);
OperateurArithmetique bOpAddition, bOpSoustraction, bOpMultiplication, bOpDivision, bOpModulo;
[[nodiscard]] bool bOpNegation(SValeurVM& operande, SValeurVM& resultat, CVM* pclVM, CXError* pclErreur);
