/*
 * Tests the records that describe a callable procedure: the instance they hold, the argument
 * values bound to them, and the list that shares one record among equal requests. The fixture
 * replaces the sharing and release functions of class instances with ones that count, so a
 * reference lost or released twice shows up as a wrong number.
 */
#include "foundation/records/ObjetEnregistre.h"

#include "foundation/strings/Chaine.h"
#include "values/ActionsTypes.h"

namespace {

CVM* const kVM = reinterpret_cast<CVM*>(0x100);  // only handed on

/// Class instances whose references are counted here.
class Procedures : public testing::Test {
 protected:
  Procedures() {
    SetActionsType(zqInstance, {.pfnLibere =
                                    [](SValeurVM& value, CVM* vm) {
                                      EXPECT_EQ(vm, kVM);
                                      --*value.Contenu<int*>();
                                    },
                                .pfnPartage = [](SValeurVM& copy) { ++*copy.Contenu<int*>(); }});
  }
  ~Procedures() {
    // Runs after the locals of each test are gone, so every reference must have been given back by
    // then.
    EXPECT_EQ(m_references, 0);
    SetActionsType(zqInstance, {});
  }
  CInstanceClasse* Instance() { return reinterpret_cast<CInstanceClasse*>(&m_references); }

  int m_references = 0;
};

TEST_F(Procedures, HoldTheirObject) {
  CXObjetEnregistre record;
  record.m_pclVM = kVM;
  record.SetObjetParent(Instance());
  {
    const CXObjetEnregistre copy(record);
    EXPECT_EQ(m_references, 2);
  }
  EXPECT_EQ(m_references, 1);
  record.LibereInstance();
  // The second call must do nothing; otherwise the counter would fall to -1.
  record.LibereInstance();
  EXPECT_EQ(m_references, 0);
}

TEST_F(Procedures, TakeTheBoundValues) {
  SValeurVM cells[2];
  cells[0].SetChaine(CXChaine("a text"));
  cells[1].SetEntier(5);
  auto* const record = new CXObjetEnregistre;
  record->m_pclVM = kVM;
  ASSERT_TRUE(record->bLieArguments(cells, kVM, nullptr));
  // The values were moved into the record: the cell has nothing left to release.
  EXPECT_EQ(cells[0].nLiberation, 0u);
  // A copy of the record does not take the bound arguments along.
  EXPECT_EQ(CXObjetEnregistre(*record).m_nArguments, 0u);
  ASSERT_EQ(record->m_nArguments, 2u);
  EXPECT_STREQ(record->m_ptabArguments[0].Chaine().pszTexte(), "a text");
  EXPECT_EQ(record->m_ptabArguments[1].Contenu<int32_t>(), 5);
  EXPECT_EQ(record->Release(), 0);
}

TEST_F(Procedures, HaveOneCommonRecord) {
  CListeRefProcedures list;
  CXObjetEnregistre model;
  model.m_pclVM = kVM;
  model.m_nObjet = 0x100000002;
  CXObjetEnregistre* const own = list.pstAjoute();  // a timer's, which may go at any time
  own->m_pclVM = kVM;
  own->m_nObjet = model.m_nObjet;

  CXObjetEnregistre* const common = list.pstTrouveOuAjoute(model);
  // The record from pstAjoute describes the same object but is not shared, since its owner may
  // release it while others still use the common one.
  EXPECT_NE(common, own);
  EXPECT_EQ(own->Release(), 0);
  EXPECT_EQ(list.pstTrouveOuAjoute(model), common);
  model.SetObjetParent(Instance());
  CXObjetEnregistre* const method = list.pstTrouveOuAjoute(model);
  EXPECT_NE(method, common);
  // One reference belongs to model and one to the new record in the list.
  EXPECT_EQ(m_references, 2);
  list.LibereInstances();
  EXPECT_EQ(m_references, 1);
  // This reference carries the record past Vide, which gives up the list's own; the Release below
  // is then the last.
  method->AddRef();
  list.Vide();
  EXPECT_EQ(method->Release(), 0);
}

}  // namespace
