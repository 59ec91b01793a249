/*
 * Reads a text line in blocks of 80 characters, since its end is not known beforehand.
 * ChercheFinLigne looks for the end in a block; the text is copied, and what was read beyond the
 * line is given back by moving the position, so the stream must be able to go backwards.
 */
#include "foundation/streams/Transferts.h"

namespace {

constexpr uint32_t kBloc = 80;

struct SFinLigne {
  uint32_t nTexte;  // length of the line's text
  uint32_t nSuite;  // where the next line begins
  bool bTrouvee;
};

template <class Car>
SFinLigne ChercheFinLigne(const Car* pBloc, uint32_t nCaracteres, bool bSeulCRLF) {
  for (uint32_t i = 0; i < nCaracteres; ++i) {
    if (pBloc[i] == '\n' && !bSeulCRLF) return {i, i + 1, true};
    if (pBloc[i] != '\r') continue;
    if (i + 1 == kBloc) return {i, i, false};  // what follows is needed: the next block begins with it
    if (i + 1 < nCaracteres && pBloc[i + 1] == '\n') return {i, i + 2, true};
    if (!bSeulCRLF) return {i, i + 1, true};
  }
  return {nCaracteres, nCaracteres, false};
}

}  // namespace

template <class Car>
int32_t bLitLigneTexte(IXStream& stream, Car* pLigne, uint32_t nCapacite, int32_t* pbCoupee, bool bSeulCRLF) {
  *pbCoupee = 0;
  if (nCapacite == 0) return false;
  *pLigne = 0;
  for (uint32_t nLongueur = 0;;) {
    Car bloc[kBloc];
    uint32_t nOctets = 0;
    if (!stream.bLit(bloc, sizeof bloc, &nOctets)) return false;
    const uint32_t nLus = nOctets / sizeof(Car);
    // Earlier full blocks may already have given text, which then counts as the last line.
    if (nLus == 0) return nLongueur > 0;

    const SFinLigne fin = ChercheFinLigne(bloc, nLus, bSeulCRLF);
    // One character stays free for the NUL.
    const uint32_t nTexte = std::min(fin.nTexte, nCapacite - 1 - nLongueur);
    const bool bCoupee = nTexte < fin.nTexte;
    std::copy_n(bloc, nTexte, pLigne + nLongueur);
    nLongueur += nTexte;
    pLigne[nLongueur] = 0;

    // With "ab", CR LF and "cd" in 8-bit text, 6 bytes are read, 4 used and 2 given back; with
    // nCapacite 2 only "a" fits and 5 go back.
    const int64_t nRendus = nOctets - (bCoupee ? nTexte : fin.nSuite) * sizeof(Car);
    if (nRendus > 0 && !stream.bPositionne(-nRendus, 1)) return false;
    *pbCoupee = bCoupee;
    if (bCoupee || fin.bTrouvee || nLus < kBloc) return true;
  }
}

template int32_t bLitLigneTexte(IXStream&, char*, uint32_t, int32_t*, bool);
template int32_t bLitLigneTexte(IXStream&, char16_t*, uint32_t, int32_t*, bool);
