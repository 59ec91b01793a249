// Runs into an error, writes it with its causes into a file of the system, compressed and scrambled, and
// prints its report.

#include <cstdio>

#include "foundation/serialisation/SerialBuffer.h"
#include "foundation/streams/container/KVFile.h"
#include "foundation/strings/Sz.h"

int main(int, char** arguments) {
  CKVFile missing;
  missing.bOuvre("T:\\missing.kvw", platform::kRead, platform::kShareRead, platform::kOpenExisting);
  CXError loading(1029), project(1063);
  loading.AjouteErreurImbriquee(missing.pclGetErreur(), false, true);
  project.AjouteErreurImbriquee(&loading, false, false);

  CXSerialBuffer buffer;
  buffer.SetCompression(true);
  buffer.SetCle(arguments[2]);
  project.EcritDansStream(buffer);
  CKVFile file(0x110005);
  if (!file.bOuvre(arguments[1], platform::kWrite, 0, platform::kCreateAlways) ||
      !buffer.bEcritDansStream(file.Stream(), file.nGetPosition()))
    return 1;
  CXSz report;
  project.GetRapport(report);
  fputs(report.psz(), stdout);
}
