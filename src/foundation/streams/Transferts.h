#pragma once

#include <algorithm>
#include <memory>
#include <new>

#include "foundation/streams/Stream.h"

// What several kinds of streams do alike.

/// Reads a line of 8- or 16-bit text. CR LF, CR or LF ends it, or CR LF alone. A longer line than fits is
/// cut, and the next call reads on. False: nothing was left.
template <class Car>
int32_t bLitLigneTexte(IXStream& stream, Car* pLigne, uint32_t nCapacite, int32_t* pbCoupee, bool bSeulCRLF);
extern template int32_t bLitLigneTexte(IXStream&, char*, uint32_t, int32_t*, bool);
extern template int32_t bLitLigneTexte(IXStream&, char16_t*, uint32_t, int32_t*, bool);

/// Copies from one position to the other; a negative count means all the rest. A source that ends early is no
/// failure.
template <class Source, class Cible>
int32_t bCopieOctets(Source& source, Cible& cible, int64_t nOctets) {
  if (nOctets < 0) {
    const int64_t nTaille = source.nGetTaille();
    if (nTaille < 0) return false;
    nOctets = nTaille - source.nGetPosition();
  }
  if (nOctets <= 0) return true;
  constexpr uint32_t kBloc = 65536;
  const std::unique_ptr<char[]> pBloc(new (std::nothrow) char[kBloc]);
  if (!pBloc) return false;
  for (uint32_t nDemande, nLus; nOctets > 0; nOctets -= nLus) {
    nDemande = static_cast<uint32_t>(std::min<int64_t>(nOctets, kBloc));
    if (!source.bLit(pBloc.get(), nDemande, &nLus) || !cible.bEcrit(pBloc.get(), nLus, nullptr)) return false;
    if (nLus < nDemande) break;
  }
  return true;
}
