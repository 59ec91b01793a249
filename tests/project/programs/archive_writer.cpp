// Saves an archive of so many elements: PATH COUNT.

#include <cstdlib>

#define ASSERT_TRUE(condition) \
  if (!(condition)) abort()
#include "../archives/Archives.h"

int main(int, char** arguments) {
  CKVL archive;
  ASSERT_TRUE(archive.bCree());
  Fill(archive, atoi(arguments[2]));
  return archive.bEnregistre(arguments[1]) ? 0 : 1;
}
