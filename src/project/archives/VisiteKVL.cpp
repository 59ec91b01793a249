/*
 * Leads a visitor through archives in one of two ways. The plain walk shows an archive, its
 * elements and, by option, the archives included in it and its component libraries. The rebuild
 * makes a new archive beside the old one, to which the visitor adds parts and annexes through the
 * element it is shown. CVisite carries what one call shares over all nested archives: the visitor,
 * its two words, the error and the list of archives seen. Nested archives are opened for the walk
 * and closed behind it.
 */
#include "project/archives/VisiteKVL.h"

#include <algorithm>

#include "foundation/streams/paths/Chemins.h"
#include "foundation/streams/paths/Fichiers.h"
#include "project/archives/KVL.h"
#include "project/archives/ReferencesComposants.h"

namespace {

// RV_CONTENU goes on, RV_FIN ends at the visitor's wish, and RV_ECHEC ends with the reason in
// m_erreur.
enum ReponseVisite : int32_t { RV_ECHEC, RV_CONTENU, RV_FIN };

// Holds borrowed texts and lives only while its archive is walked, so a visitor must not keep it.
class CArchiveVisitee final : public IArchiveVisitee {
 public:
  CArchiveVisitee(const char* pszNom, const char* pszFichier) : m_pszNom(pszNom), m_pszFichier(pszFichier) {}
  const char* pszGetNom() override { return m_pszNom; }
  const char* pszGetNomFichier() override { return m_pszFichier; }

 private:
  const char* m_pszNom;
  const char* m_pszFichier;
};

// Reads from the old archive and writes to the new one. In a plain walk there is no new one, and
// the methods that add answer 0.
class CElementVisite final : public IElementVisite {
 public:
  CElementVisite(CKVL& kvl, STElementKVL& element, CKVL* pclNouvelle)
      : m_kvl(kvl), m_element(element), m_pclNouvelle(pclNouvelle) {}
  const char* pszGetNom() override { return m_element.pszNom; }
  uint32_t nGetGenre() override { return m_element.nGenre; }
  int32_t bAParties() override { return !m_element.tabParties.empty(); }
  int32_t bAAnnexes() override { return !m_element.tabAnnexes.empty(); }
  int32_t bLitPartie(uint32_t nLangue, CXBlocMemoire* pclBloc) override {
    // A negative number means that the element has nothing in this language; the answer is then 0
    // and nothing is read.
    const int32_t nPartie = m_kvl.nCherchePartieLangue(&m_element, nLangue);
    return nPartie >= 0 && m_kvl.bLitPartie(&m_element, nPartie, pclBloc);
  }
  int32_t bLitAnnexe(uint32_t nLangue, CXBlocMemoire* pclBloc) override {
    const int32_t nAnnexe = m_kvl.nChercheAnnexeLangue(&m_element, nLangue);
    return nAnnexe >= 0 && m_kvl.bLitAnnexe(&m_element, nAnnexe, pclBloc);
  }
  int32_t bAjoutePartie(uint32_t nLangue, const void* pOctets, uint32_t nOctets) override {
    return bAjoutePartieOptions(nLangue, pOctets, nOctets, 0);
  }
  int32_t bAjouteAnnexe(uint32_t nLangue, const void* pOctets, uint32_t nOctets) override {
    return m_pclNouvelle && m_pclNouvelle->bAjouteAnnexe(Ajout(nLangue, 0), pOctets, nOctets);
  }
  int32_t bLitPartieIndice(uint32_t nPartie, CXBlocMemoire* pclBloc, uint32_t* pnLangue) override {
    const SPlaceKVL place = CKVL::Place(m_element, CKVL::PARTIES, nPartie);
    // The language is set before the part is read, so it is known even if reading fails. Without
    // such a part it stays untouched.
    if (place.pPartie) *pnLangue = place.pPartie->nLangue;
    return place.pPartie && m_kvl.bLitPartie(&m_element, nPartie, pclBloc);
  }
  int32_t bAjoutePartieOptions(uint32_t nLangue, const void* pOctets, uint32_t nOctets,
                               uint32_t nOptions) override {
    return m_pclNouvelle && m_pclNouvelle->bAjoutePartie(Ajout(nLangue, nOptions), pOctets, nOctets);
  }
  uint32_t nGetDrapeaux() override { return m_element.nDrapeaux; }

 private:
  // Name, kind, physical name and group come from the old element; the visitor chooses only the
  // language and the options.
  SAjoutKVL Ajout(uint32_t nLangue, uint32_t nOptions) const {
    return {m_element.pszNom,    m_element.nGenre, m_element.pszNomPhysique,
            m_element.pszGroupe, nLangue,          nOptions};
  }

  CKVL& m_kvl;
  STElementKVL& m_element;
  CKVL* m_pclNouvelle;  // null: nothing is rebuilt
};

/// A walk through an archive and those that belong to it.
class CVisite {
 public:
  CVisite(IVisiteurKVL& visiteur, uint32_t nMot1, uint32_t nMot2, CXError& erreur)
      : m_visiteur(visiteur), m_nMot1(nMot1), m_nMot2(nMot2), m_erreur(erreur) {}

  // The archive of the walk has level 1, what is included in it 2, its components 3, and all others more.
  int32_t nVisite(CKVL& kvl, const char* pszNom, uint32_t nNiveau);
  std::unique_ptr<CKVL> pclReconstruit(CKVL& kvl, const char* pszNom, uint32_t nNiveau);

 private:
  int32_t nPresente(IArchiveVisitee& archive, uint32_t nNiveau);
  int32_t nVisiteIncluse(STElementKVL& element, uint32_t nNiveau);
  int32_t nVisiteComposants(CKVL& kvl, uint32_t nNiveau);
  bool bReconstruitIncluse(STElementKVL& element, CKVL& nouvelle, uint32_t nNiveau);
  bool bNouvelle(const CKVL& kvl);
  bool bTropProfond(const CKVL& kvl, uint32_t nNiveau);

  IVisiteurKVL& m_visiteur;
  const uint32_t m_nMot1, m_nMot2;
  CXError& m_erreur;
  std::vector<std::pair<std::string, uint64_t>> m_tabVues;  // files and positions
};

/// Notes an archive. False: it was seen before; components use each other, and damaged archives may lie in
/// each other.
bool CVisite::bNouvelle(const CKVL& kvl) {
  // The position tells archives within one file apart: the same name at 0 and at 5000 counts as
  // two. Capitals make spellings that differ only in case count as one.
  std::pair vue(CopieMajuscules(kvl.pszGetNomFichier()), kvl.nGetDebut());
  if (std::ranges::find(m_tabVues, vue) != m_tabVues.end()) return false;
  m_tabVues.push_back(std::move(vue));
  return true;
}

// Bounds the recursion even where each archive is a new one. Components of components have levels
// 1, 3, 5 and so on, so 63 is still walked and 65 refused; a rebuild goes up by 1 and reaches 64.
bool CVisite::bTropProfond(const CKVL& kvl, uint32_t nNiveau) {
  constexpr uint32_t kNiveauMax = 64;
  if (nNiveau > kNiveauMax) m_erreur.SetErreur(1111, kvl.pszGetNomFichier());
  return nNiveau > kNiveauMax;
}

// The level decides only which method of the visitor is called; from 4 on they all share one.
int32_t CVisite::nPresente(IArchiveVisitee& archive, uint32_t nNiveau) {
  switch (nNiveau) {
    case 1:
      return m_visiteur.nArchive(&archive, m_nMot1, m_nMot2);
    case 2:
      return m_visiteur.nIncluse(&archive, m_nMot1, m_nMot2);
    case 3:
      return m_visiteur.nComposant(&archive, m_nMot1, m_nMot2);
    default:
      return m_visiteur.nAutreArchive(&archive, m_nMot1, m_nMot2);
  }
}

// Walks one archive and what hangs on it. RV_CONTENU also stands for an archive that was passed
// over, so the caller goes on with the next.
int32_t CVisite::nVisite(CKVL& kvl, const char* pszNom, uint32_t nNiveau) {
  const uint32_t nOptions = m_visiteur.nGetOptions();
  const bool bMarques = nOptions & OV_COMPAGNONS;
  if (bTropProfond(kvl, nNiveau)) return RV_ECHEC;
  // Passing over an archive leaves out all that it includes or uses as well.
  if (!bNouvelle(kvl) || (bMarques && !kvl.bCompagnon())) return RV_CONTENU;
  CArchiveVisitee archive(pszNom, kvl.pszGetNomFichier());
  const int32_t nReponse = nPresente(archive, nNiveau);
  // An answer other than these two skips the content of this archive but not the rest of the walk.
  // Even 0, which equals RV_ECHEC, is no failure when it comes from the visitor.
  if (nReponse != RV_CONTENU) return nReponse == RV_FIN ? RV_FIN : RV_CONTENU;

  int32_t nSuite = RV_CONTENU;
  // A failure further down stops the loop just as RV_FIN does.
  for (uint32_t i = 0; i < kvl.nGetNombre() && nSuite == RV_CONTENU; ++i) {
    STElementKVL& element = *kvl.pclGetElement(i);
    if (element.nGenre == kGenreKVL) {
      if (nOptions & OV_INCLUSES) nSuite = nVisiteIncluse(element, nNiveau);
    } else if (element.nGenre && !(nOptions & OV_SANS_ELEMENTS) &&
               (!bMarques || element.nDrapeaux & DE_VISITE)) {
      CElementVisite visite(kvl, element, nullptr);
      // Only RV_FIN counts here; after any other answer the next element follows.
      if (m_visiteur.nElement(&archive, &visite) == RV_FIN) nSuite = RV_FIN;
    }
  }
  if (nSuite == RV_CONTENU && nOptions & OV_COMPOSANTS) nSuite = nVisiteComposants(kvl, nNiveau);
  return nSuite;
}

int32_t CVisite::nVisiteIncluse(STElementKVL& element, uint32_t nNiveau) {
  CKVL incluse;
  if (!incluse.bOuvreElement(element, OK_PARTAGE | OK_SEULE, m_erreur)) return RV_ECHEC;
  // From 1 the level goes to 2, from 2 to 4 and from 3 to 5. Going up by 1 would make an archive
  // included in an included one look like a component, which has level 3.
  return nVisite(incluse, element.pszNom, nNiveau == 1 ? 2 : nNiveau + 2);
}

// Leads from level 1 to 3 and from 2 to 4, so only the direct components of the first archive are
// presented as components.
int32_t CVisite::nVisiteComposants(CKVL& kvl, uint32_t nNiveau) {
  const std::string dossier(DecoupeChemin(kvl.pszGetNomFichier()).LecteurRepertoire());
  if (dossier.empty()) return RV_CONTENU;  // it is no file
  std::vector<STReferenceComposant> tabReferences;
  if (!bLitListeComposants(tabReferences, kvl.Entete().tabBlocs[1])) {
    m_erreur.SetErreur(1111, kvl.pszGetNomFichier());
    return RV_ECHEC;
  }
  int32_t nSuite = RV_CONTENU;
  // Only the file name of the recorded path counts; the component is looked for in the folder of
  // the archive that uses it. Once the walk has ended, the remaining references run through
  // without being opened.
  for (const STReferenceComposant& st : tabReferences) {
    // A component may be missing: it is only needed when the program loads it.
    const std::string chemin = dossier + pszNomFichierDeChemin(st.szChemin.psz());
    if (nSuite != RV_CONTENU || !bFichierExiste(chemin.c_str())) continue;
    CKVL composant;
    const bool bOuvert = composant.bOuvre(chemin.c_str(), 0, OK_PARTAGE | OK_SEULE, m_erreur);
    nSuite = bOuvert ? nVisite(composant, st.szNom.psz(), nNiveau + 2) : RV_ECHEC;
  }
  return nSuite;
}

// The new archive has the same elements in the same order, and the same identity: it can accompany the old
// one and bring it further languages.
std::unique_ptr<CKVL> CVisite::pclReconstruit(CKVL& kvl, const char* pszNom, uint32_t nNiveau) {
  if (bTropProfond(kvl, nNiveau)) return nullptr;
  // The plain walk passes over an archive seen before. Here it is an error, since the caller needs
  // a rebuilt archive to put in its place.
  if (!bNouvelle(kvl)) {
    m_erreur.SetErreur(1111, kvl.pszGetNomFichier());
    return nullptr;
  }
  auto pclNouvelle = std::make_unique<CKVL>();
  if (!pclNouvelle->bCreeCopie(kvl)) {
    // The new archive goes away on return, and its error with it, so the error is copied first.
    m_erreur.Copie(*pclNouvelle->pclGetErreur());
    return nullptr;
  }
  CArchiveVisitee archive(pszNom, kvl.pszGetNomFichier());
  // The level passed on is 1 or 4 according to the flag, not the real depth, which serves only the
  // limit. RV_FIN gives up without setting an error, and for an included archive it gives up the
  // outer ones too.
  if (nPresente(archive, kvl.bDrapeau(DK_REFUSE_CHARGEMENT) ? 1 : 4) == RV_FIN) return nullptr;

  for (uint32_t i = 0; i < kvl.nGetNombre(); ++i) {
    STElementKVL& element = *kvl.pclGetElement(i);
    // Elements without the mark are not shown, and included archives without it are not rebuilt.
    if (!element.nGenre || !(element.nDrapeaux & DE_VISITE)) continue;
    if (element.nGenre == kGenreKVL) {
      if (!bReconstruitIncluse(element, *pclNouvelle, nNiveau + 1)) return nullptr;
      continue;
    }
    CElementVisite visite(kvl, element, pclNouvelle.get());
    // Unlike RV_FIN for the archive, this keeps what was built so far. In an included archive it
    // ends only that one; the outer rebuild goes on.
    if (m_visiteur.nElement(&archive, &visite) == RV_FIN) break;
  }
  return pclNouvelle;
}

// Rebuilds the included archive, saves it to a temporary file and adds that file to the outer new
// archive under the old element's names and kind.
bool CVisite::bReconstruitIncluse(STElementKVL& element, CKVL& nouvelle, uint32_t nNiveau) {
  CKVL incluse;
  if (!incluse.bOuvreElement(element, OK_PARTAGE | OK_SEULE, m_erreur)) return false;
  const std::unique_ptr<CKVL> pclRefaite = pclReconstruit(incluse, element.pszNom, nNiveau);
  std::string chemin;
  // The rebuild is tested first, so that no temporary file is created when it failed.
  if (!pclRefaite || !bCreeNomFichierTemp(chemin, "KVL", &m_erreur)) return false;
  const SAjoutKVL stAjout{element.pszNom, element.nGenre, element.pszNomPhysique};
  const bool bEnregistree = pclRefaite->bEnregistre(chemin.c_str());
  const bool bAjoutee = bEnregistree && nouvelle.bAjouteFichier(stAjout, chemin.c_str());
  // The error lies in the archive that failed: in the outer one if saving worked, otherwise in the
  // rebuilt one.
  if (!bAjoutee) m_erreur.Copie(*(bEnregistree ? nouvelle : *pclRefaite).pclGetErreur());
  // Reached after success and failure alike, which is why the results above are kept instead of
  // returned at once.
  bSupprimeFichier(chemin.c_str());
  return bAjoutee;
}

}  // namespace

// Each call starts with an empty list of seen archives. Errors from nested archives also end up in
// this archive's m_erreur.
int32_t CKVL::nVisite(IVisiteurKVL& visiteur, uint32_t nMot1, uint32_t nMot2) {
  m_erreur.Vide();
  return CVisite(visiteur, nMot1, nMot2, m_erreur)
      .nVisite(*this, pszNomFichierDeChemin(pszGetNomFichier()), 1);
}

// Null with an empty error means that the visitor declined; otherwise m_erreur holds the reason.
std::unique_ptr<CKVL> CKVL::pclReconstruit(IVisiteurKVL& visiteur, uint32_t nMot1, uint32_t nMot2) {
  m_erreur.Vide();
  return CVisite(visiteur, nMot1, nMot2, m_erreur)
      .pclReconstruit(*this, pszNomFichierDeChemin(pszGetNomFichier()), 1);
}
