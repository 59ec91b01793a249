#include "project/archives/IndexKVL.h"

#include <algorithm>
#include <mutex>

#include "foundation/Partage.h"
#include "foundation/streams/paths/Chemins.h"
#include "foundation/strings/locale/Comparaison.h"

namespace {

std::mutex g_verrouCaches;  // the caches of several contexts load from one element

/// Reads the fields of a record, and notes whether all of them were there.
class CLectureIndex {
 public:
  explicit CLectureIndex(CXSerialBuffer& buffer) : m_buffer(buffer) {}

  bool bComplete() const { return m_bComplete; }
  template <class T>
  void Lit(T& nValeur) {
    m_bComplete &= m_buffer.bLitExact(&nValeur, sizeof nValeur);
  }
  void Lit(const char*& pszTexte) {
    const char* pszLu = m_buffer.pszLitSz();
    m_bComplete &= pszLu != nullptr;
    if (pszLu) pszTexte = pszLu;
  }
  void Lit(SBlocKVL& bloc) {
    Lit(bloc.nPosition);
    Lit(bloc.nTaille);
  }
  void Lit(std::vector<STPartieKVL>& tabParties) {
    uint32_t nNombre = 0;
    Lit(nNombre);
    m_bComplete &= nNombre <= m_buffer.nReste() / sizeof(STPartieKVL);
    if (!m_bComplete) return;
    tabParties.resize(nNombre);
    m_buffer.nLit(tabParties.data(), nNombre * sizeof(STPartieKVL));
  }

 private:
  CXSerialBuffer& m_buffer;
  bool m_bComplete = true;
};

bool bLitElement(CXSerialBuffer& buffer, STElementKVL& element, uint32_t nVersion) {
  CLectureIndex lecture(buffer);
  lecture.Lit(element.pszNom);
  lecture.Lit(element.pszNomPhysique);
  if (nVersion == 2) {
    STPartieKVL stPartie{};
    lecture.Lit(stPartie.nTaille);
    lecture.Lit(stPartie.nPosition);
    lecture.Lit(element.nGenre);
    element.tabParties.push_back(stPartie);
    return lecture.bComplete();
  }
  lecture.Lit(element.nGenre);
  lecture.Lit(element.nDrapeaux);
  lecture.Lit(element.tabParties);
  if (nVersion > 3) {
    lecture.Lit(element.nIdentifiant);
    lecture.Lit(element.tabAnnexes);
  }
  if (nVersion > 5) lecture.Lit(element.code);
  if (nVersion > 7) lecture.Lit(element.extra1);
  if (nVersion >= 201) lecture.Lit(element.nMot);
  if (nVersion >= 202) {
    lecture.Lit(element.extra2.nTaille);
    lecture.Lit(element.extra2.nPosition);
  }
  if (nVersion >= 401) lecture.Lit(element.pszGroupe);
  return lecture.bComplete();
}

void EcritParties(CXSerialBuffer& buffer, const std::vector<STPartieKVL>& tabParties) {
  buffer.__FluxEcritU32(tabParties.size());
  buffer.Ecrit(tabParties.data(), tabParties.size() * sizeof(STPartieKVL));
}

void EcritElement(CXSerialBuffer& buffer, const STElementKVL& element) {
  buffer.EcritSz(element.pszNom);
  buffer.EcritSz(element.pszNomPhysique);
  buffer.__FluxEcritU32(element.nGenre).__FluxEcritU32(element.nDrapeaux);
  EcritParties(buffer, element.tabParties);
  buffer.Ecrit64(element.nIdentifiant);
  EcritParties(buffer, element.tabAnnexes);
  buffer.Ecrit64(element.code.nPosition).__FluxEcritU32(element.code.nTaille);
  buffer.Ecrit64(element.extra1.nPosition).__FluxEcritU32(element.extra1.nTaille);
  buffer.__FluxEcritU32(element.nMot);
  buffer.__FluxEcritU32(element.extra2.nTaille).Ecrit64(element.extra2.nPosition);
  buffer.EcritSz(element.pszGroupe);
}

/// Whether it is that path, or ends with it after a whole folder name.
bool bMemeCheminPhysique(const STElementKVL& element, std::string_view chemin) {
  const std::string_view physique = element.pszNomPhysique;
  if (physique.size() == chemin.size())
    return nCompareSzLocale(3, element.pszNomPhysique, chemin.data()) == 0;
  if (physique.size() < chemin.size()) return false;
  const size_t nDebut = physique.size() - chemin.size();
  return physique[nDebut - 1] == '\\' && nCompareSzLocale(1, &physique[nDebut], chemin.data()) == 0;
}

}  // namespace

bool STElementKVL::bDansGroupe(const char* pszAutre) const {
  if (!pszAutre || !*pszAutre || !*pszGroupe) return (!pszAutre || !*pszAutre) && !*pszGroupe;
  return nCompareSzLocale(3, pszGroupe, pszAutre) == 0;
}

void STElementKVL::AjouteIndexCache(uint32_t nCle, int32_t nIndice) {
  const VerrouPartage verrou(g_verrouCaches);
  m_tabCaches.insert(m_tabCaches.begin(), {nCle, nIndice});
}

int32_t STElementKVL::nGetIndexCache(uint32_t nCle) const {
  const VerrouPartage verrou(g_verrouCaches);
  const auto p = std::ranges::find(m_tabCaches, nCle, &SIndexCache::nCle);
  if (p != m_tabCaches.end()) return p->nIndice;
  return m_bRelu ? -2 : -1;
}

int32_t STElementKVL::nRetireIndexCache(uint32_t nCle) {
  const VerrouPartage verrou(g_verrouCaches);
  const auto p = std::ranges::find(m_tabCaches, nCle, &SIndexCache::nCle);
  if (p == m_tabCaches.end()) return -1;
  const int32_t nIndice = p->nIndice;
  m_tabCaches.erase(p);
  return nIndice;
}

void STElementKVL::OublieCaches() {
  const VerrouPartage verrou(g_verrouCaches);
  m_tabCaches.clear();
}

bool CIndexKVL::bLit(std::unique_ptr<CXSerialBuffer> pOctets, uint32_t nVersion, CKVL& kvl, bool bRelu) {
  m_pOctets = std::move(pOctets);
  CXSerialBuffer& buffer = *m_pOctets;
  uint32_t nNombre;
  buffer.__FluxLitU32(nNombre);
  constexpr uint32_t kPlusPetit = 14;
  const uint32_t nPlaces = std::min(nNombre, buffer.nReste() / kPlusPetit) + 1;
  m_tableNoms.Vide(nPlaces);
  m_tableFichiers.Vide(nPlaces);
  for (; nNombre; --nNombre) {
    STElementKVL& element = m_tabElements.emplace_back();
    const uint32_t nFin = nVersion >= 30 ? buffer.nLitTailleBloc() : buffer.nTaille();
    if (!bLitElement(buffer, element, nVersion) || buffer.nPosition() > nFin) return false;
    if (nVersion >= 30) buffer.SetPosition(nFin);
    element.pclKVL = &kvl;
    element.m_bRelu = bRelu;
    Range(element);
  }
  return true;
}

void CIndexKVL::Ecrit(CXSerialBuffer& buffer) const {
  buffer.__FluxEcritU32(nNombre());
  for (const STElementKVL& element : m_tabElements) {
    const uint32_t nDebut = buffer.DebutBloc();
    EcritElement(buffer, element);
    buffer.EcritTailleBloc(nDebut);
  }
}

STElementKVL& CIndexKVL::Ajoute(const char* pszNom, const char* pszNomPhysique, const char* pszGroupe,
                                uint32_t nGenre, CKVL& kvl) {
  const auto pszGarde = [&](const char* pszTexte) {
    return pszTexte ? m_tabTextes.emplace_back(pszTexte).c_str() : "";
  };
  const char* pszTextes[] = {pszGarde(pszNom), pszGarde(pszNomPhysique), pszGarde(pszGroupe)};
  STElementKVL& element = m_tabElements.emplace_back();
  element.pszNom = pszTextes[0];
  element.pszNomPhysique = pszTextes[1];
  element.pszGroupe = pszTextes[2];
  element.nGenre = nGenre;
  element.pclKVL = &kvl;
  Range(element);
  return element;
}

CIndexKVL::Place CIndexKVL::PlaceDuGenre(uint32_t nGenre) {
  if (bGenreProjet(nGenre)) return PROJET;
  return nGenre == 9 ? GENRE_9 : nGenre == 10 ? GENRE_10 : PREMIER;
}

void CIndexKVL::Range(STElementKVL& element) {
  const Place place = PlaceDuGenre(element.nGenre);
  if (place != PREMIER || (element.nGenre && *element.pszNom && !tabPlaces[PREMIER]))
    tabPlaces[place] = &element;
  element.pclIndex = this;
  element.pszNomFichier = pszNomFichierDeChemin(element.pszNomPhysique);
  Indexe(m_tableNoms, element.pszNom, element, &STElementKVL::m_pMemeNom);
  if (*element.pszNomFichier) {
    Indexe(m_tableFichiers, element.pszNomFichier, element, &STElementKVL::m_pMemeFichier);
  }
}

void CIndexKVL::Indexe(Table& table, const char* pszCle, STElementKVL& element,
                       STElementKVL* STElementKVL::*pSuivant) {
  if (SListe* pListe = table.pCherche(pszCle)) {
    pListe->pDernier->*pSuivant = &element;
    pListe->pDernier = &element;
  } else if (!table.bAjoute(pszCle, {&element, &element})) {
    throw std::bad_alloc();
  }
}

STElementKVL* CIndexKVL::pPremier(Table& table, const char* pszCle) {
  const SListe* pListe = table.pCherche(pszCle);
  return pListe ? pListe->pPremier : nullptr;
}

STElementKVL* CIndexKVL::pclChercheParNom(const char* pszNom, const char* pszGroupe) {
  if (!*pszNom) return nullptr;
  STElementKVL* p = pPremier(m_tableNoms, pszNom);
  while (p && (!p->nGenre || PlaceDuGenre(p->nGenre) != PREMIER || !p->bDansGroupe(pszGroupe)))
    p = p->m_pMemeNom;
  return p;
}

STElementKVL* CIndexKVL::pclChercheParChemin(const char* pszChemin) {
  STElementKVL* const pCandidat = pPremier(m_tableFichiers, pszNomFichierDeChemin(pszChemin));
  for (STElementKVL* p = pCandidat; p; p = p->m_pMemeFichier) {
    if (bMemeCheminPhysique(*p, pszChemin)) return p;
  }
  return pCandidat;
}

STElementKVL* CIndexKVL::pclChercheParIdentifiant(uint64_t nIdentifiant) {
  if (nIdentifiant == 0) return tabPlaces[PROJET];
  if (nIdentifiant == kSansIdentifiant) return nullptr;
  const auto p = std::ranges::find(m_tabElements, nIdentifiant, &STElementKVL::nIdentifiant);
  return p == m_tabElements.end() ? nullptr : &*p;
}

STElementKVL* CIndexKVL::pclChercheNomGenre(const char* pszNom, uint32_t nGenre, const char* pszNomPhysique) {
  if (bGenreProjet(nGenre)) {
    const auto p = std::ranges::find_if(m_tabElements, bGenreProjet, &STElementKVL::nGenre);
    return p == m_tabElements.end() ? nullptr : &*p;
  }
  STElementKVL* p = pPremier(m_tableNoms, pszNom);
  const auto convient = [&] {
    return p->nGenre == nGenre && (!pszNomPhysique || !strcmp(p->pszNomPhysique, pszNomPhysique));
  };
  while (p && !convient()) p = p->m_pMemeNom;
  return p;
}
