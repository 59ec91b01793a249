#include "values/conversion/Conversion.h"

#include <cstdlib>

#include "foundation/strings/Chaine.h"
#include "values/numbers/AllocateurNumerique.h"

// No pair of types is converted yet.
int32_t nConversionDepassementEx(void*, uint16_t, void*, uint16_t, uint32_t) {
  return CR_TYPES_REFUSES;
}
int32_t nConversionTypeC(const void*, uint16_t, void*, uint16_t, uint32_t, uint32_t, bool) {
  return CR_TYPES_REFUSES;
}

void FinConversion(void* pCible, uint16_t wCible) {
  void* pContenu;
  memcpy(&pContenu, pCible, sizeof pContenu);
  if (!pContenu) return;
  switch (wCible) {
    case zqNumérique:
      return gclAllocateurNumerique.Libere(static_cast<CNumerique*>(pContenu));
    case zqChaîneUnicode:
    case zqChaîne:
    case zqBuffer:
      memset(pCible, 0, sizeof pContenu);
      return CXChaine::__LibereBloc(static_cast<char*>(pContenu));
    case zqTexteAnsi:
    case zqTexteUnicode:
      return free(pContenu);
    default:
      return;
  }
}
