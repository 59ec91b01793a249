/*
 * Decodes the block in which a header lists components: a version and a count, then one record per
 * component, whose size lets the reader pass over fields it does not know.
 */
#include "project/archives/ReferencesComposants.h"

#include <iterator>

#include "foundation/serialisation/SerialBuffer.h"

bool bLitListeComposants(std::vector<STReferenceComposant>& tabReferences, const std::string& bloc) {
  if (bloc.empty()) return true;
  CXSerialBuffer buffer(bloc.data(), bloc.size());
  uint32_t nVersion, nNombre;
  buffer.__FluxLitU32(nVersion).__FluxLitU32(nNombre);
  // Filled apart, so that a damaged record halfway leaves the caller's list as it was.
  std::vector<STReferenceComposant> tabLues;
  for (; nNombre; --nNombre) {
    // Stops a count that promises more records than the block holds.
    if (!buffer.nReste()) return false;
    const uint32_t nFin = buffer.nLitTailleBloc();
    STReferenceComposant& st = tabLues.emplace_back();
    buffer.LitCXSz(st.szNom).LitCXSz(st.szChemin).LitCXSz(st.szVersionRequise).__FluxLitU32(st.nSurDemande);
    // Version 1 ends before the flags; version 2 adds them, version 3 the guid.
    if (nVersion > 1) {
      uint64_t nReserve;
      buffer.__FluxLitU32(st.nDrapeaux).Lit64(nReserve);
    }
    if (nVersion > 2) {
      CXSz szGuid;
      buffer.LitCXSz(szGuid);
      if (!bTexteVersGuid(szGuid.psz(), st.guid)) st.guid = {};
    }
    if (buffer.nPosition() > nFin) return false;
    // Skips what a record holds beyond the known fields.
    buffer.SetPosition(nFin);
  }
  tabReferences.insert(tabReferences.end(), std::make_move_iterator(tabLues.begin()),
                       std::make_move_iterator(tabLues.end()));
  return true;
}
