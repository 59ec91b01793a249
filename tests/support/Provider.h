#pragma once

#include <utility>

#include "interpreter/Interfaces.h"

/// A module's object for declared handlers. Keeps where the running code has its searches.
struct Provider final : IFournisseurTraitements {
  void Reserve0() override {}
  void Reserve1() override {}
  void Reserve2() override {}
  void Reserve3() override {}
  void Reserve4() override {}
  void Reserve5() override {}
  void Reserve6() override {}
  void SignaleCode2() override {}
  void Reserve8() override {}
  void Reserve9() override {}
  void Reserve10() override {}
  STCacheRecent* pstEchangeRecherches(STCacheRecent* searches) override {
    ++exchanges;
    return std::exchange(current, searches);
  }

  STCacheRecent* current = nullptr;
  int exchanges = 0;
};
