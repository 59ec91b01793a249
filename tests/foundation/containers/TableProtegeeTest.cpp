/*
 * Checks a map that finds reference-counted records by name and by path. Element counts its live
 * instances in a static counter, so that a test can prove that emptying or leaving the map
 * destroys what it held. The first test covers lookups and their filters, the second follows two
 * records through path changes, removal and renaming.
 */
#include "foundation/containers/TableProtegee.h"

#include "foundation/Operations.h"

namespace {

class Element : public CElementRegistre {
 public:
  Element(const char* name, const char* path) {
    m_szNom.Affecte(name);
    m_szChemin.Affecte(path);
    ++alive;
  }
  ~Element() { --alive; }
  void Detruit(uint32_t flags) override { DetruitObjet(this, flags); }

  static inline int alive = 0;
};

TEST(ProtectedMap, FindsByNameAndPathWithFilters) {
  CXTableProtegee map;
  auto* window = new Element("Fenêtre", "c:\\projet\\fenêtre.kvw");
  auto* query = new Element("Requête", "");
  query->m_nGenre = 5;
  query->m_bSansChemin = 1;
  query->m_bActif = 0;
  map.Ajoute(window);
  map.Ajoute(query);
  // The map takes one reference for the name and another for the path. The query has an empty
  // path, so it is held once.
  EXPECT_EQ(window->m_nReferences, 2);
  EXPECT_EQ(query->m_nReferences, 1);
  EXPECT_EQ(map.pclCherche("FENETRE", 0), window);
  EXPECT_EQ(map.pclChercheChemin("C:\\PROJET\\fenêtre.kvw", 0), window);
  EXPECT_EQ(map.pclCherche("requete", 0), nullptr);
  EXPECT_EQ(map.pclCherche("requete", OR_SANS_CHEMIN), query);
  // Filters add up: OR_SANS_CHEMIN admits the query, but its m_bActif of 0 makes OR_ACTIFS refuse
  // it.
  EXPECT_EQ(map.pclCherche("requete", OR_SANS_CHEMIN | OR_ACTIFS), nullptr);
  EXPECT_EQ(map.pclCherche("requete", OR_SANS_CHEMIN | OR_SAUF_REQUETES), nullptr);
  EXPECT_EQ(map.pclCherche("", OR_SANS_CHEMIN), nullptr);
  EXPECT_EQ(map.pclCherche(nullptr, OR_SANS_CHEMIN), nullptr);
  map.Vide();
  EXPECT_EQ(Element::alive, 0);
}

TEST(ProtectedMap, RecordsOnOnePathKeepTheirOwnReferences) {
  {
    CXTableProtegee map;
    auto* first = new Element("first", "same.kvw");
    auto* second = new Element("second", "same.kvw");
    map.Ajoute(first);
    map.Ajoute(second);
    map.ChangeChemin("first", "other.kvw");
    EXPECT_EQ(map.pclChercheChemin("same.kvw", 0), second);
    EXPECT_EQ(map.pclChercheChemin("other.kvw", 0), first);
    // Back on the shared path, the first record must still be told from the second when it is
    // removed by name.
    map.ChangeChemin("first", "same.kvw");

    EXPECT_EQ(map.pclRetire("first"), first);
    EXPECT_EQ(first->m_nReferences, 1);  // the caller's now
    EXPECT_EQ(map.pclChercheChemin("same.kvw", 0), second);
    first->Release();
    EXPECT_EQ(Element::alive, 1);
    EXPECT_EQ(map.pclRetire("first"), nullptr);

    map.Renomme("second", "third", "third.kvw");
    EXPECT_EQ(second->m_nReferences, 2);
    EXPECT_EQ(map.pclCherche("second", 0), nullptr);
    EXPECT_EQ(map.pclCherche("third", 0), second);
    EXPECT_EQ(map.pclChercheChemin("same.kvw", 0), nullptr);
    EXPECT_EQ(map.pclChercheChemin("third.kvw", 0), second);
    // Paths compare without case, so the spelling already stored stays.
    map.Renomme("third", "", "THIRD.kvw");  // the same path
    EXPECT_STREQ(second->m_szChemin.psz(), "third.kvw");
  }
  EXPECT_EQ(Element::alive, 0);
}

}  // namespace
