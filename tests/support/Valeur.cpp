/*
 * Carries values between the interpreter's cells and the plain form in which tests compare them.
 * Reading a cell picks the variant's alternative from the type code, and writing does the reverse,
 * so a value keeps its code both ways. Printing relies on the same pairing.
 */
#include "support/Valeur.h"

#include <cstring>
#include <ostream>
#include <stdexcept>

#include "foundation/strings/Chaine.h"
#include "values/Valeur.h"

namespace {

// Not the engine's tables: what they say is under test.
int nOctets(int type) {
  // Gives 0 where no fixed size is known, as for 13 or 16.
  static constexpr int tailles[] = {0, 4, 1, 2, 4, 8, 1, 2, 4, 8, 10, 4, 8, 0, 4, 4, 0, 1};
  return type < 18 ? tailles[type] : type == 25 ? 9 : type >= 24 && type <= 27 ? 8 : 0;
}
bool bSigne(int type) {
  return (type >= 6 && type <= 9) || type == 14;
}
bool bChaine(int type) {
  return type == 16 || type == 19 || type == 28;
}

}  // namespace

Valeur::Valeur(const SValeurVM& cellule) : type(cellule.stType.wCode) {
  // Clears the 0x0100 flag. For 0x0108 the result differs from the type, so the code is kept and
  // the content stays the number 0.
  const int code = type & 0xFEFF;
  if (type != code || code == 0) return;  // a null or empty value has no content
  const char* const octets = reinterpret_cast<const char*>(cellule.tabContenu);
  if (bChaine(code)) {
    contenu = std::string(cellule.Chaine().Vue());
  } else if (code == 11) {
    contenu = double{cellule.Contenu<float>()};
  } else if (code == 12) {
    contenu = cellule.Contenu<double>();
  } else if (code < 18 && code != 10 && code != 13) {
    // Filling with the sign first lets a short copy finish the extension: type 7 with bytes FE FF
    // gives -2. This relies on little-endian order.
    int64_t n = bSigne(code) && octets[nOctets(code) - 1] < 0 ? -1 : 0;
    std::memcpy(&n, octets, nOctets(code));
    contenu = n;
  } else {
    // Without a known size, the first 4 bytes stand for the content.
    contenu = std::string(octets, nOctets(code) ? nOctets(code) : 4);
  }
}

void Valeur::EcritDans(SValeurVM& cellule) const {
  // Overwrites without freeing, so the cell must own nothing beforehand.
  cellule = {};
  cellule.stType.wCode = type;
  if (const auto* texte = std::get_if<std::string>(&contenu)) {
    if (bChaine(type)) {
      cellule.nLiberation = 1;
      const int nResultat = type == 28 ? cellule.Chaine().nInitOctets(texte->data(), texte->size())
                                       : cellule.Chaine().nInitBuffer(texte->data(), texte->size());
      if (nResultat) throw std::bad_alloc();
      if (type == 16) cellule.Chaine().SetTypeChaine(16);
    } else if (texte->size() <= sizeof cellule.tabContenu) {
      std::memcpy(cellule.tabContenu, texte->data(), texte->size());
    } else {
      throw std::logic_error("no value of this type can be made of bytes");
    }
  } else if (type == 11) {
    cellule.SetContenu(static_cast<float>(std::get<double>(contenu)));
  } else if (const auto* reel = std::get_if<double>(&contenu)) {
    cellule.SetContenu(*reel);
  } else {
    cellule.SetContenu(std::get<int64_t>(contenu));
  }
}

void PrintTo(const Valeur& valeur, std::ostream* flux) {
  if (valeur.type == -1) {
    *flux << "error " << std::get<int64_t>(valeur.contenu);
    return;
  }
  *flux << "type " << valeur.type << ": ";
  std::visit([flux](const auto& contenu) { *flux << contenu; }, valeur.contenu);
}
