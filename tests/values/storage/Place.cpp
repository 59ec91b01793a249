/*
 * Writes and reads native storage by way of a temporary cell: ecrit fills the cell and stores it,
 * texte loads it and converts it to a text. Each releases its cell before it returns.
 */
#include "Place.h"

#include "foundation/strings/Chaine.h"
#include "values/access/Lectures.h"
#include "values/storage/Stockage.h"
#include "values/storage/VieStockage.h"

Place::Place(const STypeVM& stType, uint32_t nombre)
    : m_stType(stType),
      m_nombre(nombre),
      m_octets(std::make_unique<uint8_t[]>(1 + nombre * stType.nGetTaille())) {}

Place::~Place() {
  // Runs before m_octets is freed, as releasing the values needs their bytes.
  LibereTableauStockage(nullptr, m_stType, p(), m_nombre);
}

std::string Place::octets() const {
  return {reinterpret_cast<const char*>(p()), m_nombre * m_stType.nGetTaille()};
}

int Place::ecrit(const Valeur& valeur, uint32_t n) {
  SValeurVM cellule;
  valeur.EcritDans(cellule);
  const int resultat = EcritStockage(p(n), m_stType, cellule, nullptr, nullptr);
  cellule.Libere(nullptr);
  return resultat;
}

std::string Place::texte(uint32_t n) const {
  SValeurVM cellule;
  CXChaine chaine;
  const bool lu =
      LitStockage(p(n), m_stType, cellule, nullptr) && bValeurVersChaine(cellule, chaine, nullptr);
  cellule.Libere(nullptr);
  return lu ? std::string(chaine.Vue()) : "?";
}
