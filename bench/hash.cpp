// A million names into the growing hash table and found again, beside the standard library's.

#include <chrono>
#include <cstdio>
#include <string>
#include <unordered_map>
#include <vector>

#include "foundation/containers/TableHachage.h"
#include "foundation/strings/Sz.h"

namespace {

// Puts the same names into both tables, each with the number of entries before it as its value,
// then looks them all up. Lookups in the standard map add the values to one sum and those in the
// engine's table subtract them, so equal answers bring it back to 0. Both tables live until the
// round ends, which keeps their destruction out of the times.
template <class Action>
double seconds(Action action) {
  const auto start = std::chrono::steady_clock::now();
  action();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

}  // namespace

int main() {
  std::vector<std::string> names;
  // From i = 542,363 on the product wraps at 32 bits, there to 5301; both tables get the same list
  // all the same.
  for (uint32_t i = 0; i < 1'000'000; ++i)
    names.push_back("client_" + std::to_string(i * 7919u % 10'000'019));
  for (int round = 0; round < 3; ++round) {
    uint32_t sum = 0;
    std::unordered_map<std::string, uint32_t> standard;
    const double standard_add = seconds([&] {
      // emplace leaves an existing entry alone, so a name that came twice would keep its first
      // number.
      for (const std::string& name : names) standard.emplace(name, standard.size());
    });
    const double standard_find = seconds([&] {
      for (const std::string& name : names) sum += standard.find(name)->second;
    });
    CXTableHachage<CXSz, uint32_t, ClesTexte> table;
    const double add = seconds([&] {
      for (const std::string& name : names) (void)table.bAjoute(CXSz(name.c_str()), table.nNombre());
    });
    const double find = seconds([&] {
      for (const std::string& name : names) sum -= *table.pCherche(name.c_str());
    });
    printf("add %.3f s, find %.3f s; unordered_map: add %.3f s, find %.3f s; together %.2f times%s\n", add,
           find, standard_add, standard_find, (add + find) / (standard_add + standard_find),
           sum ? " WRONG" : "");
  }
}
