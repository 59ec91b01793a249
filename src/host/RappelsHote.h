#pragma once

#include "foundation/records/ListeNommee.h"

/// A function of the program that embeds the engine, with what it is called with.
struct SRappel {
  void* pfn = nullptr;
  void* pUtilisateur = nullptr;
  CSessionZQE* pclSession = nullptr;
};

/// What such a program has left for the next machine that is made.
struct SRappelsHote {
  platform::Ref<CXListeNommee> pclArbre;
  SRappel stCompatible;  // its session is the current one
  CSessionZQE* pclSession = nullptr;
};

/// The host's; null: the engine is not embedded.
extern SRappelsHote* gpstRappelsHote;
