// The exported operators on numerics of 38 digits and on 8-byte reals.

#include <chrono>
#include <cstdio>

#include "kovalin/conversion.h"
#include "kovalin/operators.h"

namespace {

struct Valeur {
  Valeur(const char* pszTexte, uint16_t wType) : wType(wType) {
    nConversion(&pszTexte, zqTexteAnsi, tabContenu, wType);
  }
  ~Valeur() { FinConversion(tabContenu, wType); }

  alignas(4) uint8_t tabContenu[12] = {};
  uint16_t wType;
};

/// Best of several rounds, in nanoseconds for an operation and the release of its result.
double mesure(OperationArithmetique* operation, const char* pszB, uint16_t wType) {
  constexpr int nPas = 500000;
  const Valeur a("12345678901234567890123456789.012345678", wType), b(pszB, wType);
  double meilleur = 1e30;
  for (int i = 0; i < 15; ++i) {
    const auto debut = std::chrono::steady_clock::now();
    for (int j = 0; j < nPas; ++j) {
      alignas(4) uint8_t tabResultat[12];
      uint16_t wResultat;
      if (operation(a.tabContenu, wType, b.tabContenu, wType, tabResultat, &wResultat, nullptr)) return 0;
      FinConversion(tabResultat, wResultat);
    }
    const std::chrono::duration<double, std::nano> duree = std::chrono::steady_clock::now() - debut;
    meilleur = std::min(meilleur, duree.count() / nPas);
  }
  return meilleur;
}

}  // namespace

int main() {
  constexpr char szB[] = "98765432109876543210.987654321098765432";
  const struct {
    const char* pszNom;
    OperationArithmetique* operation;
    const char* pszB;
    int nLimite;
  } cas[] = {
      {"addition, same decimals", nAddition, "98765432109876543210987654321.098765432", 5},
      {"addition, other decimals", nAddition, szB, 5},
      {"multiplication", nMultiplication, szB, 20},
      {"division", nDivision, szB, 20},
  };
  for (const auto& [pszNom, operation, pszB, nLimite] : cas) {
    const double reels = mesure(operation, pszB, zqRéel_8), numeriques = mesure(operation, pszB, zqNumérique);
    printf("%-25s reals %6.2f ns, numerics %7.2f ns: %5.1f times (at most %d)\n", pszNom, reels, numeriques,
           numeriques / reels, nLimite);
  }
}
