/*
 * Gives the process-wide sharing flags their start values.
 */
#include "foundation/Partage.h"

int32_t gbMonoThread = 1;
int32_t gbMultithread = 0;

#ifdef __SANITIZE_ADDRESS__
bool gbGardeBlocs = false;
#else
bool gbGardeBlocs = true;
#endif
