#pragma once

#include <string>
#include <vector>

#include "foundation/strings/Sz.h"
#include "foundation/strings/codecs/Guid.h"

/// A component that a project uses, as the header of its library names it.
struct STReferenceComposant {
  CXSz szNom;
  SGuid guid;
  CXSz szChemin;             // of its library
  CXSz szDossier;            // of the context that loads it
  uint32_t nSurDemande = 0;  // 0: loaded with the project
  CXSz szVersionRequise;
  uint32_t nDeplacement = 0;  // of the context
  uint32_t nDrapeaux = 0;
};

/// Adds the references that a header lists. False: the list is damaged, and nothing was added.
bool bLitListeComposants(std::vector<STReferenceComposant>& tabReferences, const std::string& bloc);
