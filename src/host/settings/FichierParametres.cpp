#include "host/settings/FichierParametres.h"

#include "platform/folders.h"

int32_t CFichierParametres::bExiste() {
  return !(platform::attributes(m_chemin.c_str()) & platform::kAttributeFolder);
}
