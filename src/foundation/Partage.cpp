#include "foundation/Partage.h"

int32_t gbMonoThread = 1;
int32_t gbMultithread = 0;
