// Saves an archive of so many elements: PATH COUNT. With LIMIT no file may become longer: the save fails
// there, or the process is killed when "kill" follows.

#include <sys/resource.h>

#include <csignal>
#include <cstdlib>

#include "../../support/Archives.h"

int main(int count, char** arguments) {
  CKVL archive;
  Must(archive.bCree(), "start");
  archive.SetPatchs(true);
  Fill(archive, atoi(arguments[2]));
  if (count > 3) {
    const rlimit limit{rlim_t(atoi(arguments[3])), RLIM_INFINITY};
    setrlimit(RLIMIT_FSIZE, &limit);
    signal(SIGXFSZ, count > 4 ? SIG_DFL : SIG_IGN);
  }
  if (archive.bEnregistre(arguments[1])) return 0;
  return archive.pclGetErreur()->bErreur() ? 3 : 4;
}
