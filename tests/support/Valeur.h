#pragma once

#include <cstdint>
#include <iosfwd>
#include <string>
#include <variant>

struct SValeurVM;

/// A value of the language as tests write and compare it. Integers, booleans and characters hold a number,
/// reals a double, everything else its bytes.
struct Valeur {
  using Contenu = std::variant<int64_t, double, std::string>;

  Valeur() = default;  // none
  Valeur(int type, Contenu contenu) : type(type), contenu(std::move(contenu)) {}
  Valeur(int n) : Valeur(8, n) {}
  Valeur(long long n) : Valeur(9, n) {}
  Valeur(double r) : Valeur(12, r) {}
  Valeur(bool b) : Valeur(1, int{b}) {}
  Valeur(const char* texte) : Valeur(19, texte) {}

  explicit Valeur(const SValeurVM& cellule);
  void EcritDans(SValeurVM& cellule) const;  // which counts as empty

  bool operator==(const Valeur&) const = default;

  int type = 0;
  Contenu contenu = int64_t{0};
};

/// What a call gives that ended in an error.
inline Valeur Erreur(uint32_t nErreur) {
  return {-1, int64_t{nErreur}};
}

void PrintTo(const Valeur& valeur, std::ostream* flux);
