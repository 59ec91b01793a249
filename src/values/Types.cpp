/*
 * Builds, at compile time, the table of fixed properties that the rest of the engine reads through
 * ProprietesType. The rows are listed by type code in free order, then spread over 256 entries so
 * that a lookup is a plain index by the low byte of a code. Dynamic types and flagged codes
 * therefore share the row of their basic type.
 */
#include "values/Types.h"

namespace {

// The code is a single byte, and brace initialisation rejects a constant above 255, so a code with
// high flags cannot get a row by mistake.
struct SLigne {
  uint8_t nCode;
  SProprietesType st;
};

constexpr TaillesCible Partout(uint8_t n) {
  return {n, n, n, n, n, n};
}
constexpr TaillesCible kPointeur{4, 4, 8, 8, 4, 8}, kVariant{20, 32, 32, 32, 20, 32};
// 2 + 4 + 8 = 14; kObjet adds the initial value and makes 15.
constexpr uint8_t kContenu = BS_LIBERATION | BS_REFERENCE | BS_PARTAGE;
constexpr uint8_t kObjet = BS_INITIALISATION | kContenu;

// The release flag and BS_LIBERATION are separate answers: zqDate has flag 1 for cells, yet its
// storage needs just an initial value. Empty layout sizes read as 0, which STypeVM::nGetTaille
// takes as a sign to use the storage size instead.
constexpr SLigne gtabLignes[] = {
    // type, release flag, bytes in storage, on the machine stack, needs of the storage, bytes in the layouts
    {zqBooléen, {0, 4, 4, 0, Partout(4)}},
    {zqEntierSansSigne_1, {0, 1, 4, 0, Partout(1)}},
    {zqEntierSansSigne_2, {0, 2, 4, 0, Partout(2)}},
    {zqEntierSansSigne_4, {0, 4, 4, 0, Partout(4)}},
    {zqEntierSansSigne_8, {0, 8, 8, 0, Partout(8)}},
    {zqEntier_1, {0, 1, 4, 0, Partout(1)}},
    {zqEntier_2, {0, 2, 4, 0, Partout(2)}},
    {zqEntier_4, {0, 4, 4, 0, Partout(4)}},
    {zqEntier_8, {0, 8, 8, 0, Partout(8)}},
    {zqMonétaire, {0, 10, 0, 0, Partout(10)}},
    {zqRéel_4, {0, 4, 4, 0, Partout(4)}},
    {zqRéel_8, {0, 8, 8, 0, Partout(8)}},
    {zqNumérique, {1, 0, 0, 0, {}}},
    {zqEntierSystème, {0, 4, 4, 0, kPointeur}},
    {zqHandle, {0, 4, 0, 0, {}}},
    {zqChaîneUnicode, {1, 4, 4, kContenu, kPointeur}},
    {zqCaractère, {1, 1, 4, 0, {1, 2, 1, 2, 1, 1}}},
    {zqChaîne, {1, 4, 4, kContenu, kPointeur}},
    {zqSourceDeDonnées, {1, 4, 0, kObjet, kPointeur}},
    {zqChaînePascal, {1, 0, 0, 0, {}}},
    {zqChaîneFixe, {1, 0, 0, 0, {}}},
    {zqChaîneASCIIZ, {1, 0, 0, 0, {}}},
    {zqDate, {1, 9, 0, BS_INITIALISATION, {9, 18, 9, 18, 9, 9}}},
    {zqHeure, {1, 10, 0, BS_INITIALISATION, {10, 20, 10, 10, 10, 10}}},
    {zqDateHeure, {1, 8, 0, BS_INITIALISATION, Partout(8)}},
    {zqDurée, {1, 8, 0, 0, Partout(8)}},
    {zqBuffer, {1, 4, 0, kContenu, kPointeur}},
    {zqBloc, {1, 8, 0, 0, {}}},
    {zqMémoBinaire, {1, 4, 0, BS_LIBERATION, {}}},
    {zqVariant, {1, 20, 0, BS_INITIALISATION | BS_LIBERATION, kVariant}},
    {zqAutomation, {1, 4, 0, kContenu, kPointeur}},
    {zqTableau, {1, 0, 0, kObjet, {}}},
    {zqVariableComposée, {1, 0, 0, BS_INITIALISATION | BS_LIBERATION, {}}},
    {zqStructure, {1, 0, 0, kObjet, {}}},
    {zqInstance, {1, 0, 0, BS_INITIALISATION | BS_LIBERATION, {}}},
    {50, {0, 20, 0, 0, kVariant}},
    {zqDescriptionFichier, {1, 4, 0, kObjet, kPointeur}},
    {zqDescriptionRubrique, {1, 4, 0, kObjet, kPointeur}},
    {zqDescriptionLiaison, {1, 4, 0, kObjet, kPointeur}},
    {58, {1, 0, 0, 0, {}}},
    {zqReferenceProcedure, {1, 4, 0, kObjet, kPointeur}},
    {zqTableauAssociatif, {1, 0, 0, kObjet, {}}},
    {64, {1, 0, 0, 0, {}}},
    {zqPolice, {1, 4, 0, kObjet, kPointeur}},
    {zqConnexion, {1, 4, 0, kObjet, kPointeur}},
    {zqVariantAlloue, {1, 4, 0, 0, {}}},
    {zqObjetDotNet, {1, 4, 0, BS_LIBERATION, kPointeur}},
    {82, {1, 0, 0, 0, {}}},
    {zqBlocPorteurs, {1, 0, 0, 0, {}}},
    {103, {1, 0, 0, kObjet, {}}},
    {zqTypeAvancé, {1, 4, 0, BS_INITIALISATION | BS_LIBERATION, kPointeur}},
    {112, {1, 0, 0, 0, {}}},
    {zqConteneur, {1, 0, 0, kObjet, {}}},
};

}  // namespace

// Codes without a row keep zeros: no release flag, no size, no needs. If a code were listed twice,
// the later row would win. The extern declaration in Types.h gives this constant external linkage,
// which constexpr alone would not.
constexpr std::array<SProprietesType, 256> gtabProprietesTypes = [] {
  std::array<SProprietesType, 256> tab{};
  for (const SLigne& ligne : gtabLignes) tab[ligne.nCode] = ligne.st;
  return tab;
}();

// Compares the low byte, so kInstanceDynamique and kInstanceQuelconque answer like zqInstance.
bool bTypeAMembres(uint16_t wCode) {
  const uint8_t nCode = wCode & 0xFF;
  return nCode == zqStructure || nCode == zqInstance || nCode == zqObjetDotNet || nCode == zqTypeAvancé;
}
