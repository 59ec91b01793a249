/*
 * Forwards a formatted write to bVPrintf, so a stream implements just that one.
 */
#include "foundation/streams/Stream.h"

int32_t IXStream::bPrintf(const char* pszFormat, ...) {
  va_list pArguments;
  va_start(pArguments, pszFormat);
  const int32_t bEcrit = bVPrintf(pszFormat, pArguments);
  va_end(pArguments);
  return bEcrit;
}
