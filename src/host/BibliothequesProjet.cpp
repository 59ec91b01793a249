// The library archives of the project that runs, and the code files that it loads by name.

#include "host/Application.h"
#include "project/archives/RegistreKVL.h"

void CApplication::LibereKVLProjet() {
  for (const SEntreeKVL& stEntree : std::exchange(m_clContexte.m_tabKVL, {})) {
    if (stEntree.pclKVL) LibereKVL(stEntree.pclKVL);
  }
}

void CApplication::LibereFichiersCode() {
  m_tabFichiersCode.clear();
}
