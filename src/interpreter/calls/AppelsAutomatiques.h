#pragma once

#include <cstdint>

#include "interpreter/VM.h"
#include "project/code/CacheCode.h"

class CXObjetEnregistre;
struct STTimer;

/// Procedures that run by themselves, in the ways that STBlocCode::nAutomatismes names.
inline uint32_t nAutomatismes(const STBlocCode& stBloc) {
  constexpr uint32_t kAppels = kAutoThread | kAutoTimer | kAutoFinContexte | kAutoFinTraitement;
  return stBloc.nAutomatismes ? stBloc.nAutomatismes & kAppels & gnMasqueAutomatismes : 0;
}

enum class ReponseAutomatique { Refusee, Faite, Normale };
/// Arranges for the procedure to run. The cells of the call stay on the stack; the arguments are empty when
/// the answer is Faite.
ReponseAutomatique __nAppelleProcedureAutomatique(CVM& vm, STBlocCode& stBloc,
                                                  const STReferenceObjet* pstObjet, uint32_t nArguments,
                                                  bool bResultat);

/// Has a timer run the procedure that runs now once more, after that time, with the arguments that lie on the
/// stack under their number, and takes them off. False: the error is on the machine.
[[nodiscard]] bool bRelanceProcedure(CVM& vm, uint32_t nPeriode);

/// Pushes copies of the bound values. False: the error is on the machine.
[[nodiscard]] bool nEmpileArgumentsDifferes(CVM& vm, const CXObjetEnregistre& appel);

/// The timer for which the machine runs code; null: for none.
const STTimer* pstTimerCourant(const CVM& vm);
