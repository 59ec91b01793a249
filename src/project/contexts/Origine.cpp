#include "project/contexts/Origine.h"

const char* COrigine::pszGetNom() {
  return nullptr;
}
