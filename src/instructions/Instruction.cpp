#include "instructions/Instruction.h"

#include <initializer_list>

namespace {

// A handler as the tables hold it, whatever its form.
template <FormeDirecte* pfn>
constexpr FormeDirecte* Entree() {
  return pfn;
}
template <FormeSimple* pfn>
constexpr FormeDirecte* Entree() {
  return Passe<pfn>;
}

consteval uint32_t nDisposition(std::initializer_list<uint32_t> genres) {
  uint32_t nResultat = 0, nRang = 0;
  for (const uint32_t nGenre : genres) nResultat |= nGenre << 4 * nRang++;
  return nResultat;
}

consteval TableInstructions TableV7() {
  TableInstructions tab = {
#define INSTRUCTION(nOpcode, Forme, pfn, ...) Entree<pfn>(),
#include "instructions/Instructions.def"
  };
#define INSTRUCTION(nOpcode, Forme, pfn) tab[nOpcode] = Entree<pfn>();
#define INSTRUCTION_COMME(nOpcode, pfn) tab[nOpcode] = Entree<pfn>();
#include "instructions/InstructionsV7.def"
  return tab;
}

}  // namespace

constinit const TableInstructions gtabInstructionsV8 = {
#define INSTRUCTION(nOpcode, Forme, pfn, ...) Entree<pfn>(),
#include "instructions/Instructions.def"
};
constinit const TableInstructions gtabInstructionsV7 = TableV7();

#define LISTE(...) \
  { __VA_ARGS__ }
constinit const std::array<SDescriptionInstruction, 256> gtabDescriptionsInstructions = {{
#define INSTRUCTION(nOpcode, Forme, pfn, Operandes, nClasse, wDrapeaux, Natif) \
  {std::initializer_list<uint32_t> LISTE Operandes.size(),                     \
   nDisposition(LISTE Operandes),                                              \
   wDrapeaux,                                                                  \
   nClasse,                                                                    \
   Natif,                                                                      \
   #pfn},
#include "instructions/Instructions.def"
}};
#undef LISTE

static_assert(
    [] {
      const int tabOpcodes[] = {
#define INSTRUCTION(nOpcode, ...) nOpcode,
#include "instructions/Instructions.def"
      };
      int nRang = 0;
      for (const int nOpcode : tabOpcodes) {
        if (nOpcode != nRang++) return false;
      }
      return nRang == 256;
    }(),
    "a row for each opcode, in order");
