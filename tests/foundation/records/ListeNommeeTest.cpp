/*
 * Tests a tree of named nodes with counted references: children are found by name, and one that is
 * still referenced survives its parent.
 */
#include "foundation/records/ListeNommee.h"

namespace {

using Node = platform::Ref<CXListeNommee>;

TEST(CallbackTree, FindsTheFirstChildOfAName) {
  const Node root(new CXListeNommee(nullptr, nullptr, nullptr, nullptr));
  EXPECT_EQ(root->pclChercheFils(""), nullptr);
  CXListeNommee* const first = root->pclAjouteFils("ÉTÉ", nullptr, nullptr);
  root->pclAjouteFils("été", nullptr, nullptr);
  // Case and accents are both ignored, so the two children match and the one added first wins.
  EXPECT_EQ(root->pclChercheFils("ete"), first);
  EXPECT_EQ(root->pclChercheFils(""), nullptr);
  // Without its name the first child answers to the empty name, and "ete" now finds the second.
  first->m_szNom.Libere();
  EXPECT_EQ(root->pclChercheFils(""), first);
  EXPECT_NE(root->pclChercheFils("ete"), first);
}

TEST(CallbackTree, AChildInUseOutlivesItsParent) {
  int user = 0;
  Node root(new CXListeNommee(nullptr, nullptr, nullptr, nullptr));
  const Node child(root->pclAjouteFils("a", nullptr, &user));
  root->pclAjouteFils("b", nullptr, nullptr);
  root = nullptr;
  EXPECT_EQ(child->m_pUtilisateur, &user);
}

}  // namespace
