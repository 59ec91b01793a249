// Integers to texts and back through the conversion engine, beside the standard library's own conversions.

#include <charconv>
#include <chrono>
#include <cstdio>
#include <string>

#include "foundation/strings/Chaine.h"
#include "kovalin/conversion.h"

namespace {

/// Best of several rounds, in nanoseconds a step.
template <class Travail>
double mesure(Travail travail) {
  constexpr int kPas = 1000000;
  double meilleur = 1e30;
  for (int i = 0; i < 15; ++i) {
    const auto debut = std::chrono::steady_clock::now();
    // The factor spreads the values over the positive 32-bit range: the last one, 999,999 * 2147 =
    // 2,146,997,853, still fits an int, and with 2148 it would not.
    for (int n = 0; n < kPas; ++n) travail(n * 2147);
    const std::chrono::duration<double, std::nano> duree = std::chrono::steady_clock::now() - debut;
    meilleur = std::min(meilleur, duree.count() / kPas);
  }
  return meilleur;
}

template <class T>
void utilise(const T& valeur) {
  // The empty assembly takes the address and claims to touch memory, so the compiler must store
  // the value and cannot drop the work that made it.
  asm volatile("" : : "r"(&valeur) : "memory");
}

/// The text in a string block, as the engine's callers need it.
template <class Entier>
void standardVersTexte(Entier n) {
  char texte[24];
  CXChaine chaine;
  const auto fin = std::to_chars(texte, std::end(texte), n).ptr;
  if (chaine.nAlloue(fin - texte, texte, fin - texte)) return;
  utilise(chaine);
}

template <class Entier>
void compare(const char* pszType, uint16_t wType) {
  const auto versTexte = [=](Entier n) {
    // A new string for every step, because nConversion counts its target as empty; making and
    // releasing it is part of the time.
    CXChaine chaine;
    nConversion(&n, wType, &chaine, zqChaîne);
    utilise(chaine);
  };
  const double moteur = mesure(versTexte);
  const double standard = mesure(standardVersTexte<Entier>);
  printf("%s to text    %7.2f ns   std::to_chars   %7.2f ns   ratio %.2f\n", pszType, moteur, standard,
         moteur / standard);

  const CXChaine chaine("-123456789");
  const double lecture = mesure([&](int) {
    Entier n;
    nConversion(&chaine, zqChaîne, &n, wType);
    utilise(n);
  });
  const double lectureStandard = mesure([&](int) {
    Entier n;
    // The compiler must take the text as possibly changed here, so it cannot parse it once for all
    // steps.
    utilise(chaine);
    std::from_chars(chaine.pszTexte(), chaine.pszTexte() + chaine.nLongueur(), n);
    utilise(n);
  });
  printf("text to %s    %7.2f ns   std::from_chars %7.2f ns   ratio %.2f\n", pszType, lecture,
         lectureStandard, lecture / lectureStandard);
}

}  // namespace

int main() {
  // Type and code must agree, since nConversion sees only an address and learns the width from the
  // code.
  compare<int32_t>("4 bytes", zqEntier_4);
  compare<int64_t>("8 bytes", zqEntier_8);
}
