/*
 * Calls the methods of a globals descriptor by their numbered positions, so that the order of the
 * methods is tested along with their answers. A second descriptor on the same owner checks that
 * the numbers run on, and that the owner's use count falls back to 0 whichever base class the
 * descriptor is ended through.
 */
#include "project/code/DescripteurElement.h"

#include "support/Machine.h"
#include "support/Operations.h"
#include "support/Programme.h"

namespace {

using support::call;

struct Project final : ContexteEssai {
  const char* pszGetNomComplet() override { return "PRJ"; }
};

TEST(CollectionGlobals, SayWhereTheyBelong) {
  Programme p;
  CVM& vm = p.machine().vm();
  Project project;
  vm.m_pstLien->pclOrigine->m_pclContexte = &project;
  SProprietaireCode owner{CXSz("Tools.Part")};
  auto* const globals = new CDescripteurCodeVariables(owner, vm);
  CDescripteurElement* const descriptor = globals;
  EXPECT_EQ(owner.nUtilisations, 1);
  EXPECT_STREQ(call<const char*>(descriptor, 0), "Tools.Part");
  EXPECT_STREQ(call<const char*>(descriptor, 1), "Tools.Part");
  EXPECT_STREQ(call<const char*>(descriptor, 2), "PRJ:Tools");
  CXSz name;
  call<void>(descriptor, 3, &name);
  EXPECT_STREQ(name.psz(), "Tools.Part");
  EXPECT_EQ(call<uint32_t>(descriptor, 5), 0u);
  call<void>(descriptor, 6);
  globals->m_tabMots[0] = 8;
  globals->m_tabMots[1] = 3;
  // Indexed by position minus 4. Position 6 is skipped because it was called above: position 5
  // answered 0 before that call and 1 now.
  const uint32_t answers[] = {7, 1, 0, 8, 3, 0, 7, 10};
  for (int position : {4, 5, 7, 8, 9, 10, 11}) {
    EXPECT_EQ(call<uint32_t>(descriptor, position), answers[position - 4]) << position;
  }
  const uint32_t number = globals->m_nNumero;
  call<void>(descriptor, 12, 1);
  EXPECT_EQ(owner.nUtilisations, 0);

  auto* const next = new CDescripteurCodeVariables(owner, vm);
  EXPECT_EQ(next->m_nNumero, number + 1);
  call<void>(static_cast<CTableVariables*>(next), 0, 1);
  EXPECT_EQ(owner.nUtilisations, 0);
}

}  // namespace
