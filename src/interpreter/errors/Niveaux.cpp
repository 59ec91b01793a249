// Which reports the audit records. They do not stop the code.

#include "interpreter/Diagnostics.h"
#include "interpreter/VM.h"

#define NIVEAU(Nom, nOptions)                                              \
  int32_t CVM::Nom() {                                                     \
    return gpiDiagnostics && gpiDiagnostics->bEnregistre(*this, nOptions); \
  }
NIVEAU(bEnregistreNiveau1, 0x80000)
NIVEAU(bEnregistreNiveau2, 0x100000)
NIVEAU(bEnregistreNiveau3, 0x400000)
NIVEAU(bEnregistreNiveau20001, 0x1000010)
