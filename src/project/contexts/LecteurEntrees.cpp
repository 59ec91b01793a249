/*
 * Gives component modules the objects of kind 9 or 10 from a context's libraries, and finds
 * library elements by name or identifier. nCharge has the context collect one entry for each
 * library that holds such an object, and bLitEntree then reads an entry by its index, so nCharge
 * has to come first. The collection and the searches hold the library lock while they walk
 * m_tabKVL.
 */
#include "project/contexts/LecteurEntrees.h"

#include "foundation/errors/Error.h"
#include "project/archives/RegistreKVL.h"
#include "project/contexts/Bibliotheques.h"
#include "project/contexts/ContexteVM.h"

uint32_t CLecteurEntrees::nCharge(uint32_t nGenre) {
  // A new collection replaces the old one, so indexes from an earlier call no longer apply.
  m_tabEntrees.clear();
  SDemandeCollecte stDemande{nGenre, &m_tabEntrees};
  m_contexte.CollecteObjetsKVL(stDemande);
  return m_tabEntrees.size();
}

int32_t CLecteurEntrees::bLitEntree(uint32_t nEntree, CXBlocMemoire* pclBloc, uint32_t) {
  if (nEntree >= m_tabEntrees.size()) return false;
  STEntreeContexte& st = *m_tabEntrees[nEntree];
  // Entries with data of their own are answered here, because bLitElementKVL uses the library
  // without a test.
  if (!st.pclKVL) return pclBloc->SetContenu(st.donnees.pDonnees(), st.donnees.nTaille());
  CContexteVM& contexte = st.pclContexte ? *st.pclContexte : m_contexte;
  return contexte.bLitElementKVL(st, *pclBloc, m_pLecteur, nullptr);
}

void CContexteVM::CollecteObjetsKVL(SDemandeCollecte& stDemande) {
  const CIndexKVL::Place place = CIndexKVL::PlaceDuGenre(stDemande.nGenre);
  // Other kinds add nothing, and nCharge then answers 0.
  if (place != CIndexKVL::GENRE_9 && place != CIndexKVL::GENRE_10) return;
  const VerrouBibliotheques verrou;
  for (const SEntreeKVL& stKVL : m_tabKVL) {
    STElementKVL* const pclElement = stKVL.pclKVL ? stKVL.pclKVL->Index().tabPlaces[place] : nullptr;
    if (!pclElement) continue;
    auto& pstEntree = stDemande.ptabEntrees->emplace_back(std::make_unique<STEntreeContexte>());
    pstEntree->pclContexte = this;
    pstEntree->pclKVL = stKVL.pclKVL;
    pstEntree->pclElement = pclElement;
  }
}

bool CContexteVM::bLitElementKVL(STEntreeContexte& stEntree, CXBlocMemoire& bloc, void*, CXError* pclErreur) {
  // A local error is needed since callers may pass null, as bLitEntree does.
  CXError erreur;
  if (stEntree.pclKVL->bLitPartie(*stEntree.pclElement, 0, bloc, erreur)) return true;
  if (pclErreur) pclErreur->Copie(erreur);
  return false;
}

uint32_t CContexteVM::pclChercheElementNomProjet(const char* pszNom) {
  const VerrouBibliotheques verrou;
  // The first library that knows the name decides. Free places hold null and are skipped.
  for (const SEntreeKVL& stKVL : m_tabKVL) {
    const STElementKVL* const pclElement =
        stKVL.pclKVL ? stKVL.pclKVL->pclChercheElement(pszNom, nullptr, pszGetNomProjet()) : nullptr;
    if (pclElement) return pclElement->nGenre;
  }
  return 0;
}

bool CContexteVM::bChercheElementKVL(uint64_t nIdentifiant, SPlaceElementKVL& stPlace) {
  const VerrouBibliotheques verrou;
  for (const SEntreeKVL& stKVL : m_tabKVL) {
    STElementKVL* const pclElement =
        stKVL.pclKVL ? stKVL.pclKVL->pclChercheParIdentifiant(nIdentifiant) : nullptr;
    if (!pclElement) continue;
    stPlace = {stKVL.pclKVL, stKVL.pclKVL->pszGetNomFichier(), pclElement,
               stKVL.pclKVL->nGetPositionCode(pclElement)};
    return true;
  }
  return false;
}
