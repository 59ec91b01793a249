/*
 * Rebuilds one saved object from nested blocks, then answers lookups on it by name and by property
 * number. Reading fills only the name and the properties. Children arrive afterwards through
 * pclAjouteFils, which makes the parent their owner, while a link stays a bare pointer that owns
 * nothing.
 */
#include "elements/ItemNomme.h"

#include "foundation/records/Descripteurs.h"
#include "foundation/serialisation/SerialBuffer.h"
#include "foundation/strings/locale/Comparaison.h"

bool CItemNomme::bLit(CXSerialBuffer& buffer) {
  const uint32_t nFin = buffer.nLitTailleBloc();
  buffer.SetPosition(buffer.nLitTailleBloc());
  const uint32_t nFinNom = buffer.nLitTailleBloc();
  buffer.nLitTailleBloc();
  const char* const pszNom = buffer.pszLitSz();
  m_szNom.Affecte(pszNom);
  // The text must end inside its block and that block inside the record. The jumps go to stored
  // block ends, so content behind the known fields is passed over.
  bool bLu = pszNom && buffer.nPosition() <= nFinNom && nFinNom <= nFin;
  buffer.SetPosition(nFinNom);
  buffer.SetPosition(buffer.nLitTailleBloc());

  const uint32_t nFinProprietes = buffer.nLitTailleBloc();
  uint32_t nProprietes, nPlusGrande;
  buffer.__FluxLitU32(nProprietes).__FluxLitU32(nPlusGrande);
  m_tabProprietes.clear();
  // The first bad property ends the loop; those read before it stay in the map.
  for (; bLu && nProprietes; --nProprietes) {
    const uint32_t nFinPropriete = buffer.nLitTailleBloc();
    uint16_t wPropriete;
    bLu = buffer.bLitExact(&wPropriete, sizeof wPropriete);
    if (bLu) LitValeurDurable(buffer, m_tabProprietes[wPropriete]);
    bLu = bLu && buffer.nPosition() <= nFinPropriete && nFinPropriete <= nFinProprietes;
    buffer.SetPosition(nFinPropriete);
  }
  bLu = bLu && nFinProprietes <= nFin;
  buffer.SetPosition(nFin);
  return bLu;
}

CItemNomme* CItemNomme::pclAjouteFils(std::unique_ptr<CItemNomme> pclFils, CItemNomme* pclLien) {
  // An object can be its own link.
  pclFils->m_pclLien = pclLien == pclFils.get() ? nullptr : pclLien;
  return m_tabFils.emplace_back(std::move(pclFils)).get();
}

CItemNomme* CItemNomme::pclCherche(const char* pszNom, bool bLiens) {
  // Only a null link ends this walk, so links must not form a circle.
  for (CItemNomme* pclItem = this; pclItem; pclItem = bLiens ? pclItem->m_pclLien : nullptr) {
    if (nCompareSzSansCasse(pclItem->m_szNom.psz(), pszNom) == 0) return pclItem;
    for (const auto& pclFils : pclItem->m_tabFils) {
      if (nCompareSzSansCasse(pclFils->m_szNom.psz(), pszNom) == 0) return pclFils.get();
    }
  }
  return nullptr;
}

const CValeurDynamique* CItemNomme::pclGetPropriete(uint16_t wPropriete) const {
  const auto trouvee = m_tabProprietes.find(wPropriete);
  return trouvee == m_tabProprietes.end() ? nullptr : &trouvee->second;
}
