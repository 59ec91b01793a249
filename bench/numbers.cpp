// Numerics of 38 digits and of the size of money, with their texts, and currency.

#include <chrono>
#include <cstdio>

#include "values/numbers/AllocateurNumerique.h"
#include "values/numbers/Monetaire.h"

namespace {

/// Best of several rounds, in nanoseconds a step.
template <class Travail>
double mesure(Travail travail) {
  constexpr int nPas = 1000000;
  double meilleur = 1e30;
  for (int i = 0; i < 15; ++i) {
    const auto debut = std::chrono::steady_clock::now();
    for (int j = 0; j < nPas; ++j) travail();
    const std::chrono::duration<double, std::nano> duree = std::chrono::steady_clock::now() - debut;
    // The shortest round is the one least disturbed by the rest of the system.
    meilleur = std::min(meilleur, duree.count() / nPas);
  }
  return meilleur;
}

using Operation = int32_t (*)(const CNumerique&, const CNumerique&, CNumerique&);

// The operands are read once, outside the timed steps. A step takes a numeric from the pool, calls
// through the pointer and gives the numeric back, so the row for the pool alone, whose operation
// does nothing, shows what the other rows contain besides arithmetic.
void montre(const char* pszQuoi, Operation operation, const char* pszA, const char* pszB) {
  CNumerique a, b;
  a.nSetTexteA(pszA);
  b.nSetTexteA(pszB);
  const double ns = mesure([&] {
    CNumerique* const pclResultat = gclAllocateurNumerique.pclAlloue();
    operation(a, b, *pclResultat);
    gclAllocateurNumerique.Libere(pclResultat);
  });
  printf("%-34s %7.2f ns\n", pszQuoi, ns);
}

}  // namespace

int main() {
  constexpr char szA[] = "12345678901234567890123456789.012345678";
  constexpr char szB[] = "98765432109876543210.987654321098765432";
  montre(
      "pool alone", [](const CNumerique&, const CNumerique&, CNumerique&) { return 0; }, szA, szB);
  montre("addition, one scale", CNumerique::nAjoute, "12345678901234567890123456789.012345678",
         "99999999999999999999999999999.999999999");
  // An exact sum would need 29 digits before the point and 18 after it, 47 in all, more than the
  // 38 of either operand.
  montre("addition, 9 and 18 decimals", CNumerique::nAjoute, szA, szB);
  montre("multiplication, 38 digits", CNumerique::nMultiplie, szA, szB);
  montre("division, 38 digits", CNumerique::nDivise, szA, szB);
  montre("addition, money", CNumerique::nAjoute, "1234567.89", "0.5");
  montre("multiplication, money", CNumerique::nMultiplie, "1234567.89", "0.196");
  montre("division, money", CNumerique::nDivise, "1234567.89", "12");

  CNumerique n;
  char szTexte[99];
  printf("%-34s %7.2f ns\n", "text to numeric, 38 digits", mesure([&] { n.nSetTexteA(szA); }));
  // Formats the value that the measure before left in n, so the two must stay in this order.
  printf("%-34s %7.2f ns\n", "numeric to text, 38 digits", mesure([&] { n.nFormate(szTexte, {}, 99); }));

  SMonetaire a, b;
  if (!a.bDepuisReel(1234567.89) || !b.bDepuisReel(1.196)) return 1;
  const auto monnaie = [&](const char* pszQuoi, auto operation) {
    printf("%-34s %7.2f ns\n", pszQuoi, mesure([&] {
             // The operations change their object in place, so each step starts from a new copy;
             // otherwise a million multiplications by 1.196 would run on an ever larger amount.
             SMonetaire resultat = a;
             operation(resultat);
             // Keeps the compiler from dropping a result that nothing reads.
             asm volatile("" : : "r"(&resultat) : "memory");
           }));
  };
  monnaie("currency, addition", [&](SMonetaire& r) { return r.bAjoute(b); });
  monnaie("currency, multiplication", [&](SMonetaire& r) { return r.bMultiplie(b); });
  monnaie("currency, division", [&](SMonetaire& r) { return r.bDivise(b); });
}
