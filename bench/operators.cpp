// The exported operators on numerics of 38 digits and on 8-byte reals.

#include <chrono>
#include <cstdio>
#include <cstdlib>

#include "kovalin/conversion.h"
#include "kovalin/operators.h"

namespace {

// Times each operator twice on the same two texts, turned first into 8-byte reals and then into
// numerics, and prints how many times longer the numerics take. Valeur owns one operand: its
// constructor converts the text and its destructor releases the content, so a copy would release
// the same numeric twice. mesure makes both operands before the clock starts. The limit beside
// each ratio is printed, not enforced.
struct Valeur {
  Valeur(const char* pszTexte, uint16_t wType) : wType(wType) {
    // The data of a zqTexteAnsi is the pointer itself, hence the address of pszTexte.
    nConversion(&pszTexte, zqTexteAnsi, tabContenu, wType);
  }
  ~Valeur() { FinConversion(tabContenu, wType); }

  alignas(4) uint8_t tabContenu[12] = {};
  uint16_t wType;
};

/// Best of several rounds, in nanoseconds for an operation and the release of its result.
double mesure(OperationArithmetique* operation, const char* pszA, const char* pszB, uint16_t wType) {
  constexpr int nPas = 500000;
  const Valeur a(pszA, wType), b(pszB, wType);
  double meilleur = 1e30;
  for (int i = 0; i < 15; ++i) {
    const auto debut = std::chrono::steady_clock::now();
    for (int j = 0; j < nPas; ++j) {
      alignas(4) uint8_t tabResultat[12];
      uint16_t wResultat;
      // Warnings below 100 stop the program too, so a result that was cut never enters the times.
      if (operation(a.tabContenu, wType, b.tabContenu, wType, tabResultat, &wResultat, nullptr)) {
        fprintf(stderr, "%s and %s give no exact result\n", pszA, pszB);
        exit(1);
      }
      // The operator chooses the type of its result, so the release goes by wResultat and not by
      // wType.
      FinConversion(tabResultat, wResultat);
    }
    const std::chrono::duration<double, std::nano> duree = std::chrono::steady_clock::now() - debut;
    meilleur = std::min(meilleur, duree.count() / nPas);
  }
  return meilleur;
}

}  // namespace

int main() {
  constexpr char szA[] = "12345678901234567890123456789.012345678";
  const struct {
    const char* pszNom;
    OperationArithmetique* operation;
    const char *pszA, *pszB;
    int nLimite;
  } cas[] = {
      {"addition, same decimals", nAddition, szA, "98765432109876543210987654321.098765432", 5},
      {"addition, other decimals", nAddition, szA, "98765432109876543210.987654321098765432", 5},
      {"multiplication", nMultiplication, "1.2345678901234567890123456789012345678",
       "9.8765432109876543210987654321098765432", 20},
      {"division", nDivision, szA, "98765432109876543210.987654321098765432", 20},
  };
  for (const auto& [pszNom, operation, pszA, pszB, nLimite] : cas) {
    const double reels = mesure(operation, pszA, pszB, zqRéel_8);
    const double numeriques = mesure(operation, pszA, pszB, zqNumérique);
    printf("%-25s reals %6.2f ns, numerics %7.2f ns: %5.1f times (at most %d)\n", pszNom, reels, numeriques,
           numeriques / reels, nLimite);
  }
}
