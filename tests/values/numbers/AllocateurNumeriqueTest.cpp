/*
 * Checks that the numeric allocator copies a model, reuses a place that was given back and keeps
 * the places of concurrent threads apart. The fixture sets the global gbGardeBlocs for each test
 * and resets the globals afterwards.
 */
#include "values/numbers/AllocateurNumerique.h"

#include "foundation/Partage.h"

namespace {

class AllocateurNumerique : public testing::Test {
 protected:
  AllocateurNumerique() { gbGardeBlocs = true; }
  ~AllocateurNumerique() override {
    gbGardeBlocs = m_former;
    gbMonoThread = 1;
  }

 private:
  // This initializer runs before the constructor body, so it catches the flag before it is set to
  // true.
  const bool m_former = gbGardeBlocs;
};

}  // namespace

TEST_F(AllocateurNumerique, CopiesAndReusesPlaces) {
  CNumerique model;
  model.nSetTexteA("-12.5");
  CNumerique* const first = gclAllocateurNumerique.pclAlloue(&model);
  CNumerique* const second = gclAllocateurNumerique.pclAlloue();
  EXPECT_EQ(CNumerique::nCompare(*first, model), 0);
  EXPECT_EQ(second->nGetPrecision(), 38);
  EXPECT_TRUE(second->bEstNul());
  gclAllocateurNumerique.Libere(first);
  EXPECT_EQ(gclAllocateurNumerique.pclAlloue(), first);
  gclAllocateurNumerique.Libere(first);
  gclAllocateurNumerique.Libere(second);
  gclAllocateurNumerique.Libere(nullptr);
}

// More than one chunk of 128, given back in another order, by several threads.
TEST_F(AllocateurNumerique, ManyNumericsInSeveralThreads) {
  gbMonoThread = 0;
  const auto work = [](int thread) {
    for (int round = 0; round < 5; ++round) {
      std::vector<CNumerique*> numerics;
      for (int i = 0; i < 700; ++i) {
        numerics.push_back(gclAllocateurNumerique.pclAlloue());
        // The numbers differ between threads and places, so a place handed out twice shows up as a
        // wrong value.
        numerics.back()->nDepuisEntier64(thread * 1000 + i);
      }
      for (int i = 0; i < 700; ++i) {
        // 37 shares no factor with 700, so each index comes up exactly once; i = 19 gives 703 %
        // 700 = 3.
        const int chosen = i * 37 % 700;
        int32_t value = 0;
        numerics[chosen]->nVersEntier32(value);
        EXPECT_EQ(value, thread * 1000 + chosen);
        gclAllocateurNumerique.Libere(numerics[chosen]);
      }
    }
  };
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i) threads.emplace_back(work, i);
  for (std::thread& thread : threads) thread.join();
}
