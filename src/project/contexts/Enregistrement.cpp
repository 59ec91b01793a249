// Registration of the classes and collections that a project or a library brings.

#include <deque>

#include "foundation/errors/Error.h"
#include "project/archives/RegistreKVL.h"
#include "project/contexts/Collections.h"
#include "project/contexts/ContexteVM.h"
#include "project/contexts/Origine.h"
#include "project/description/DescriptionProjet.h"
#include "project/loading/Chargement.h"

namespace {

constexpr uint32_t kClasse = 4, kCollection = 7;
constexpr uint32_t kAvecClasses = 0x4000000;  // header flag of libraries

// kAilleurs is no failure: the source holds no element of that name, and bChargeCollections passes
// on to the next name. Only kEchec stops a registration.
enum Resultat { kEchec, kEnregistree, kAilleurs };

/// Classes cannot be read yet.
bool bSansClasses(const std::vector<const char*>& tabNoms, CXError* pclErreur) {
  // A source without classes passes. One class name is enough to fail with 1001, and as classes
  // come before collections, no collection is loaded then.
  if (tabNoms.empty()) return true;
  if (pclErreur) {
    pclErreur->SetErreur(1001);
    pclErreur->AjouteInfoDev("CCatalogueTypes::pclChargeClasse, %1", tabNoms.front());
  }
  return false;
}

Resultat nChargeCollectionKVL(CContexteVM& contexte, CKVLChargee& kvl, const char* pszNom, COrigine& origine,
                              CXError* pclErreur) {
  const STElementKVL* const pclElement =
      kvl.pclChercheParGenre(pszNom, nullptr, kCollection, origine.m_szProjet.psz());
  if (!pclElement) return kAilleurs;
  // An abandoned entry is revived and tied to this library, and its code is loaded again below. An
  // entry still in use is left as it is and counts as registered.
  if (stCollectionContexte* const pst = pstChercheCollection(contexte, pclElement->pszNom)) {
    if (!pst->bAbandonnee) return kEnregistree;  // who came first stays
    pst->bAbandonnee = false;
    pst->pclBibliotheque = &kvl;
  } else {
    pstAjouteCollection(contexte, &kvl, pclElement->pszNom);
  }
  STDemandeChargement stDemande{.pszNom = pclElement->pszNom, .nGenre = kCollection};
  // An element without code fails before the loader is called. 1082 is set only when the loader
  // has left no error, so that its more exact reason survives.
  if (!pclElement->code.nTaille ||
      nChargeCodeObjetKVL(kvl, contexte, stDemande, origine, false, pclErreur) != kCharge) {
    if (pclErreur && !pclErreur->bErreur()) pclErreur->SetErreur(1082, pclElement->pszNom);
    return kEchec;
  }
  // Registration needs the code loaded but doesn't run it through this link, so a link that the
  // loader hands back is given up at once.
  if (stDemande.pstLien) SupprimeLienExecution(stDemande.pstLien);
  return kEnregistree;
}

Resultat nChargeCollectionProjet(CContexteVM& contexte, CEltDescriptionProjet& description,
                                 const char* pszNom, CXError* pclErreur) {
  if (pstChercheCollection(contexte, pszNom)) return kEnregistree;
  CEntreeElementProjet* pclEntree = nullptr;
  // Every answer other than these two goes on to the code below, which reads pclEntree without a
  // test. Such an answer must therefore come with an entry.
  switch (nChercheElementConfiguration(&description, pszNom, &pclEntree, pclErreur)) {
    case kChargementAbsent:
      return kAilleurs;
    case kChargementEchec:
      return kEchec;
  }
  // The entry has no library, since the code comes from the description. It has to be in the
  // context's list on success, because bChargeCollections looks it up there by name.
  pstAjouteCollection(contexte, nullptr, pszNom);
  STDemandeChargement stDemande{.pszNom = pszNom, .nGenre = kCollection, .pstFiche = &pclEntree->stCharge};
  if (contexte.nChargeCodeElement(stDemande, pclErreur) == kCharge) {
    if (stDemande.pstLien) SupprimeLienExecution(stDemande.pstLien);
    return kEnregistree;
  }
  // Unlike the library variant, this adds 1082 to whatever the load has already reported.
  if (pclErreur) pclErreur->AjouteErreur(1082, pszNom);
  return kEchec;
}

// Loads the named collections through the given function and notes each registered one in the
// record, including those that were there before. bEnregistre later creates their objects from
// that list, in the order of the names. The first failure ends the loop.
bool bChargeCollections(CEnregistrementOrigine& record, const std::vector<const char*>& tabNoms,
                        auto charge) {
  CContexteVM& contexte = *record.m_origine.m_pclContexte;
  for (const char* const pszNom : tabNoms) {
    const Resultat eResultat = charge(contexte, pszNom);
    if (eResultat == kEchec) return false;
    if (eResultat == kEnregistree) record.m_tabCollections.push_back(pstChercheCollection(contexte, pszNom));
  }
  return true;
}

/// Each context is asked for its classes, then for its collections: those below first, itself last. What was
/// collected is initialised in the same order.
bool bEnregistre(CContexteVM& contexte, auto classes, auto collections, CXError* pclErreur) {
  // A deque builds its records in place and doesn't move them as it grows, so the reference to the
  // last one stays good and its address can identify it.
  std::deque<CEnregistrementOrigine> tabRecords;
  for (const auto& pclEnfant : contexte.m_tabEnfants) tabRecords.emplace_back(*pclEnfant);
  CEnregistrementOrigine& propre = tabRecords.emplace_back(*contexte.m_pclOrigine);
  // With contexts A and B below C, the calls run classes A, B, C, then collections A, B, C. So all
  // classes are dealt with before the first collection is loaded. The std::function wrappers give
  // the two lambdas one type, which the list needs.
  for (const auto& etape : {std::function<bool(CEnregistrementOrigine&, bool)>(classes),
                            std::function<bool(CEnregistrementOrigine&, bool)>(collections)}) {
    for (CEnregistrementOrigine& record : tabRecords) {
      if (!etape(record, &record == &propre)) return false;
    }
  }
  // Reached only when both rounds have succeeded for every record, so no collection object is
  // created while a later context could still fail to load.
  for (CEnregistrementOrigine& record : tabRecords) {
    CContexteVM& cible = *record.m_origine.m_pclContexte;
    for (stCollectionContexte* const pstCollection : record.m_tabCollections) {
      if (!bCreeObjetCollection(cible, *pstCollection, pclErreur)) return false;
    }
    // A project context starts after its own collection objects exist. The test of m_bDemarre
    // keeps a context that already runs from being started again when a further library is
    // registered.
    if (record.m_origine.m_nCode == kOrigineProjet && !cible.m_bDemarre && !cible.bDemarre(pclErreur))
      return false;
  }
  return true;
}

}  // namespace

bool bChargeClassesProjet(CEnregistrementOrigine&, CEltDescriptionProjet& description, CXError* pclErreur) {
  std::vector<const char*> tabNoms;
  description.ListeNoms(tabNoms, kClasse);
  return bSansClasses(tabNoms, pclErreur);
}

bool bChargeClassesKVL(CEnregistrementOrigine& origine, CKVLChargee& kvl, CXError* pclErreur) {
  std::vector<const char*> tabNoms;
  // The names are asked for with the project of the record's origin, so each context below queries
  // the same library under its own project.
  kvl.ListeNomsGroupe(kClasse, origine.m_origine.m_szProjet.psz(), tabNoms);
  return bSansClasses(tabNoms, pclErreur);
}

bool bChargeCollectionsProjet(CEnregistrementOrigine& origine, CEltDescriptionProjet& description,
                              CXError* pclErreur) {
  std::vector<const char*> tabNoms;
  description.ListeNoms(tabNoms, kCollection);
  return bChargeCollections(origine, tabNoms, [&](CContexteVM& contexte, const char* pszNom) {
    return nChargeCollectionProjet(contexte, description, pszNom, pclErreur);
  });
}

bool bChargeCollectionsKVL(CEnregistrementOrigine& origine, CKVLChargee& kvl, CXError* pclErreur) {
  std::vector<const char*> tabNoms;
  kvl.ListeNomsGroupe(kCollection, origine.m_origine.m_szProjet.psz(), tabNoms);
  return bChargeCollections(origine, tabNoms, [&](CContexteVM& contexte, const char* pszNom) {
    return nChargeCollectionKVL(contexte, kvl, pszNom, origine.m_origine, pclErreur);
  });
}

// Only the context itself is read from the given description. Those below go through their
// origins, which receive no description from here.
bool bEnregistreProjet(CContexteVM& contexte, CDescriptionProjet& description, CXError* pclErreur) {
  return bEnregistre(
      contexte,
      [&](CEnregistrementOrigine& record, bool bPropre) {
        return bPropre ? bChargeClassesProjet(record, description, pclErreur)
                       : record.m_origine.bChargeClassesProjet(record, pclErreur);
      },
      [&](CEnregistrementOrigine& record, bool bPropre) {
        return bPropre ? bChargeCollectionsProjet(record, description, pclErreur)
                       : record.m_origine.bChargeCollectionsProjet(record, pclErreur);
      },
      pclErreur);
}

// Registers what one library brings, for the context and for those below, which all receive the
// same library. The project code is loaded first, and a failure there returns before the flag is
// touched.
bool bEnregistreKVL(CContexteVM& contexte, CKVLChargee& kvl, CXError* pclErreur) {
  if (!bChargeCodeProjetKVL(contexte, kvl, pclErreur)) return false;
  // The flag becomes 1 for a library whose header lacks kAvecClasses and 0 for one that has it.
  // The result is kept in a variable so that the former value comes back after a failure too.
  const uint32_t bAvant = std::exchange(contexte.m_bTypesSansClasse, !kvl.bDrapeau(kAvecClasses));
  const bool bFait = bEnregistre(
      contexte,
      [&](CEnregistrementOrigine& record, bool bPropre) {
        return bPropre ? bChargeClassesKVL(record, kvl, pclErreur)
                       : record.m_origine.bChargeClassesKVL(record, kvl, pclErreur);
      },
      [&](CEnregistrementOrigine& record, bool bPropre) {
        return bPropre ? bChargeCollectionsKVL(record, kvl, pclErreur)
                       : record.m_origine.bChargeCollectionsKVL(record, kvl, pclErreur);
      },
      pclErreur);
  contexte.m_bTypesSansClasse = bAvant;
  return bFait;
}
