#pragma once

#include <cstdint>

class CVM;
struct STBlocCode;
struct STReferenceObjet;

/// Starts a thread of the language, which gets a name of its own, for a procedure. Its arguments are the last
/// cells on the machine's stack, where they stay. False: the error is on the machine.
[[nodiscard]] bool nThreadExecuteNomAuto(CVM& vm, uint32_t nOptions, STBlocCode& stBloc,
                                         const STReferenceObjet* pstObjet, uint32_t nArguments);
/// Asks the thread that runs the procedure to end.
void ArreteThreadProcedure(CVM& vm, const STBlocCode& stBloc);
