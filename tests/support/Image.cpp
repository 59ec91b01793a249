// The stored form of a compiled procedure.

#include <cstring>
#include <map>
#include <stdexcept>

#include "support/Programme.h"

// Builds the image in one pass from the constructor: a zeroed header first, then the sections
// appended behind it, with their offsets written back into the header. Texts are not stored where
// they are used; Lien only notes the place, and EcritLiens chains the places at the end, so it
// must run after the other writers.
class ImageModule {
 public:
  ImageModule(const Programme& programme, const Procedure& procedure)
      : m_programme(programme),
        m_procedure(procedure),
        m_nVersion(programme.m_nVersion),
        m_nDecalage(m_nVersion < 400 ? 0 : 4),
        m_octets(68 + m_nDecalage, 0) {
    Pose(0, 0x0CB1, 2);
    Pose(2, m_nVersion, 2);
    Lien(28, programme.m_module);
    Pose(44 + m_nDecalage, procedure.m_nObjet, 8);
    Section(24, 0x1BC0);
    EcritCode();
    EcritLignes();
    EcritTable(20, 0xD1CA, procedure.m_nExternes, procedure.m_externes);
    EcritTable(52 + m_nDecalage, 0xD1FF, procedure.m_nElements, procedure.m_elements);
    EcritLiens();
  }

  std::string octets() { return std::move(m_octets); }

 private:
  // Overwrites bytes that already exist, so the range must lie within m_octets. Copying from the
  // start of nValeur keeps its low bytes only on a little-endian host.
  void Pose(size_t position, uint64_t nValeur, size_t nOctets) {
    std::memcpy(&m_octets[position], &nValeur, nOctets);
  }
  void Ajoute(uint64_t nValeur, size_t nOctets) {
    m_octets.append(reinterpret_cast<const char*>(&nValeur), nOctets);
  }
  void AjouteLien(const std::string& texte) {
    // The place is noted before the zeros are appended, while size() is still the link's own
    // position.
    Lien(m_octets.size(), texte);
    Ajoute(0, 4 + m_nDecalage);
  }
  void Lien(size_t position, const std::string& texte) { m_liens[texte].push_back(position); }

  /// Begins a section at the end of the image and notes its offset in the header.
  void Section(size_t enTete, uint16_t wMarque) {
    Pose(enTete, m_octets.size(), 4);
    Ajoute(wMarque, 2);
  }

  void EcritCode() {
    const Code& code = m_procedure.m_code;
    Section(4, 0xDEC0);
    Ajoute(code.m_octets.size() + 6, 4);
    Place(code);
    // These three positions fill the header's end: with m_nDecalage 4 they lie at 60, 64 and 68,
    // and the last ends at byte 72, the header's size.
    for (int i = 0; i < 3; ++i) Pose(56 + m_nDecalage + 4 * i, code.m_traitements[i], 4);
    Ajoute(0xFAFA, 2);

    const int nGenre = m_procedure.m_nGenre;
    Ajoute(m_procedure.m_locales.size(), 2);
    Ajoute(0, 4);  // totals, which the loader counts itself
    Ajoute(m_procedure.m_secondaires.size(), 2);
    Ajoute(0, 4);
    Ajoute(m_procedure.m_nMinimum, 1);
    Ajoute(m_procedure.m_nMaximum, 1);
    Ajoute(nGenre, 1);
    Ajoute(0xAEAE, 2);
    for (const auto& variable : m_procedure.m_locales) {
      AjouteLien(variable.nom);
      Ajoute(0, 4);
      EcritDescription(variable);
    }
    Ajoute(0xADAD, 2);
    if (!(nGenre & 1)) return;
    for (const auto& variable : m_procedure.m_secondaires) {
      Ajoute(0, 2);
      AjouteLien(variable.nom);
      EcritDescription(variable);
    }
  }

  void EcritDescription(const Procedure::Variable& variable) {
    const bool bDescripteurs = m_nVersion >= 402;
    Ajoute(variable.nMot, 2);
    // Counts the bytes behind this field: 4 + 1 + 2 for the next three values, then the type's
    // suffix and the descriptor list. A type with a 4-byte number takes 7 + 4 + 16 = 27 from
    // version 402 on.
    Ajoute(7 + variable.type.suite.size() + (bDescripteurs ? 16 : 0), 4);
    Ajoute(0, 4);
    Ajoute(variable.nDrapeaux, 1);
    Ajoute(variable.type.nCode, 2);
    m_octets += variable.type.suite;
    if (!bDescripteurs) return;
    Ajoute(16, 4);  // an empty list: size, version, an empty block, count
    Ajoute(1, 4);
    Ajoute(4, 4);
    Ajoute(0, 4);
  }

  void EcritLignes() {
    Section(16, 0xB0DE);
    for (const Code::Ligne& ligne : m_procedure.m_code.m_lignes) {
      Ajoute(ligne.nLigne, 4);
      Ajoute(ligne.position, 4);
    }
    Ajoute(0xFFFFFFFF, 4);
    Ajoute(m_procedure.m_nObjet, 8);
    Ajoute(m_procedure.m_nCode, 4);
    Ajoute(0, 4);
    AjouteLien(m_procedure.m_nom);
    AjouteLien(m_programme.m_module + ".PROCEDURE." + m_procedure.m_nom);
  }

  void EcritTable(size_t enTete, uint16_t wMarque, uint16_t nNombre, const Code& entrees) {
    // Without entries the header keeps a zero offset for the table.
    if (!nNombre) return;
    Section(enTete, wMarque);
    Ajoute(nNombre, 2);
    Place(entrees);
  }

  /// Adds written code with its names filled in.
  void Place(const Code& code) {
    const size_t debut = m_octets.size();
    m_octets += code.m_octets;
    for (const Code::Trou& trou : code.m_trous) {
      const size_t position = debut + trou.position;
      switch (trou.genre) {
        case Code::kSaut:
          // Relative to the end of the 4-byte operand: from a hole at 10 to a place at 30 gives
          // 16. A jump back wraps around, and its low 4 bytes are the negative distance in two's
          // complement.
          Pose(position, nRepere(code, trou.nom) - trou.position - 4, 4);
          break;
        case Code::kPosition:
          Pose(position, nRepere(code, trou.nom), 4);
          break;
        case Code::kVariable:
          Pose(position, nVariable(trou.nom), 2);
          break;
        case Code::kCle: {
          const Procedure& procedure = m_programme.trouve(trou.nom);
          Pose(position, procedure.m_nObjet, 8);
          Pose(position + 8, procedure.m_nCode, 4);
          break;
        }
        case Code::kTexte:
          Lien(position, trou.nom);
          break;
      }
    }
  }

  size_t nRepere(const Code& code, const std::string& nom) const {
    for (const Code::Repere& repere : code.m_reperes) {
      if (repere.nom == nom) return repere.position;
    }
    throw std::logic_error(m_procedure.m_nom + " has no place named " + nom);
  }
  // The index counts parameters and locals together in order of declaration; secondary variables
  // are not searched.
  size_t nVariable(const std::string& nom) const {
    const auto& locales = m_procedure.m_locales;
    for (size_t i = 0; i < locales.size(); ++i) {
      if (locales[i].nom == nom) return i;
    }
    throw std::logic_error(m_procedure.m_nom + " has no variable named " + nom);
  }

  /// Each text with the chain of the places that get its address.
  void EcritLiens() {
    const int nLien = 4 + m_nDecalage;
    Section(12, 0xDADA);
    for (const auto& [texte, places] : m_liens) {
      for (size_t i = 0; i < places.size(); ++i) {
        // Each place holds the next one's position and the last holds 0: places 28, 100 and 240
        // get 100, 240 and 0, and the entry below stores 28. Zero can end a chain because position
        // 0 belongs to the header's mark.
        Pose(places[i], i + 1 < places.size() ? places[i + 1] : 0, nLien);
      }
      Ajoute(texte.size() + 1, 2);
      Ajoute(places[0], 4);
      m_octets.append(texte.c_str(), texte.size() + 1);
    }
    Ajoute(0xADAD, 2);
  }

  const Programme& m_programme;
  const Procedure& m_procedure;
  // Must stay declared before m_nDecalage and m_octets, whose initial values are computed from it
  // in this order.
  const int m_nVersion;
  const int m_nDecalage;  // of the header behind the module's name, and of each link's width
  std::string m_octets;
  std::map<std::string, std::vector<size_t>> m_liens;
};

std::string Programme::image(const Procedure& procedure) const {
  return ImageModule(*this, procedure).octets();
}
