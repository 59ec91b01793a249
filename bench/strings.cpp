// Strings of the engine beside std::string: copy and drop, and appending.

#include <chrono>
#include <cstdio>
#include <string>

#include "foundation/strings/CachesBlocs.h"
#include "foundation/strings/Chaine.h"

namespace {

/// Best of several rounds, in nanoseconds a step.
template <class Travail>
double mesure(int nPas, Travail travail) {
  double meilleur = 1e30;
  for (int i = 0; i < 15; ++i) {
    const auto debut = std::chrono::steady_clock::now();
    // travail runs all the steps itself, so it can keep one string growing from step to step.
    travail(nPas);
    const std::chrono::duration<double, std::nano> duree = std::chrono::steady_clock::now() - debut;
    meilleur = std::min(meilleur, duree.count() / nPas);
  }
  return meilleur;
}

template <class T>
void utilise(const T& valeur) {
  asm volatile("" : : "r"(&valeur) : "memory");
}

void montre(const char* pszQuoi, double moteur, double standard) {
  printf("%-34s %7.2f ns   std::string %7.2f ns   ratio %.2f\n", pszQuoi, moteur, standard,
         moteur / standard);
}

}  // namespace

int main() {
  const std::string texte(60, 'x');
  const CXChaine chaine(texte.c_str());
  const auto copieMoteur = [&](int nPas) {
    // The copy is a temporary that dies with the statement, so each step pays for making and for
    // releasing it.
    for (int i = 0; i < nPas; ++i) utilise(CXChaine(chaine));
  };
  const auto copieStandard = [&](int nPas) {
    // 60 bytes are more than the common libraries keep inside a std::string, so each copy
    // allocates.
    for (int i = 0; i < nPas; ++i) utilise(std::string(texte));
  };
  const auto creeMoteur = [&](int nPas) {
    for (int i = 0; i < nPas; ++i) utilise(CXChaine(texte.c_str()));
  };
  const auto creeStandard = [&](int nPas) {
    for (int i = 0; i < nPas; ++i) utilise(std::string(texte.c_str()));
  };
  const auto ajouteMoteur = [&](int nPas) {
    // Empty at the start of each round and 20 MB long at its end, so the cost of growing is spread
    // over the million steps.
    CXChaine longue;
    for (int i = 0; i < nPas; ++i) {
      if (longue.nAjouteBuffer("01234567890123456789", 20)) return;
    }
    utilise(longue);
  };
  const auto ajouteStandard = [&](int nPas) {
    std::string longue;
    for (int i = 0; i < nPas; ++i) longue.append("01234567890123456789", 20);
    utilise(longue);
  };

  // The standard figures are taken once, before the switch to several threads, and serve both
  // halves of the table.
  const double copie = mesure(1000000, copieStandard);
  const double cree = mesure(1000000, creeStandard);
  const double ajoute = mesure(1000000, ajouteStandard);
  montre("copy and drop, 60 bytes", mesure(1000000, copieMoteur), copie);
  montre("make and drop, 60 bytes", mesure(1000000, creeMoteur), cree);
  montre("append 20 bytes, a million times", mesure(1000000, ajouteMoteur), ajoute);
  bInitCachesBlocs();
  // The flags stay set until the end, so the rows for one thread must come before them. main
  // starts no second thread itself: the rows below show what the mode costs, not threads competing
  // for a string.
  gbMonoThread = 0;
  gbMultithread = 1;
  montre("copy and drop, several threads", mesure(1000000, copieMoteur), copie);
  montre("make and drop, several threads", mesure(1000000, creeMoteur), cree);
  montre("append, several threads", mesure(1000000, ajouteMoteur), ajoute);
}
