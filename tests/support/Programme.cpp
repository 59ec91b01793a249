/*
 * Collects procedures through chained calls and writes them out as a code file. A Procedure only
 * gathers variables, code and reference tables; its image is not built until fichier or a caller
 * asks for it. Names are resolved at that point, so procedures may refer to ones added later and
 * may change their key until then. The file holds a head, one record per procedure and then the
 * images, with fields that depend on the file version.
 */
#include "support/Programme.h"

#include <cstring>
#include <stdexcept>

#include "foundation/serialisation/SerialBuffer.h"
#include "values/storage/TypesSauves.h"

namespace {

template <class T>
void Ajoute(std::string& octets, T valeur) {
  octets.append(reinterpret_cast<const char*>(&valeur), sizeof valeur);
}
void AjouteTexte(std::string& octets, const std::string& texte) {
  octets.append(texte.c_str(), texte.size() + 1);
}

}  // namespace

// Texts and buffers of a fixed capacity have codes of their own in the stored form.
Type::Type(int nCode, uint32_t nTaille)
    : nCode(nCode == 19   ? 78
            : nCode == 16 ? 79
            : nCode == 28 ? 77
                          : nCode) {
  Ajoute(suite, nTaille);
}
Type::Type(int nCode, const std::string& nom) : nCode(nCode) {
  AjouteTexte(suite, nom);
}

Procedure& Procedure::parametre(std::string nom, Type type, int nDrapeaux) {
  // The two counts are equal only while no optional parameter exists. After one required and one
  // optional they are 1 and 2, and another required one is refused.
  if (m_nMinimum != m_nMaximum) throw std::logic_error(nom + " stands behind an optional parameter");
  ++m_nMinimum;
  return optionnel(std::move(nom), std::move(type), nDrapeaux);
}
Procedure& Procedure::optionnel(std::string nom, Type type, int nDrapeaux) {
  // The slot is the count before this parameter, so the first gets 0.
  m_locales.push_back({std::move(nom), std::move(type), m_nMaximum++, nDrapeaux});
  return *this;
}
Procedure& Procedure::locale(std::string nom, Type type, int nDrapeaux) {
  m_locales.push_back({std::move(nom), std::move(type), 0xFFFF, nDrapeaux});
  return *this;
}
Procedure& Procedure::code(const std::function<void(Code&)>& ecrit) {
  ecrit(m_code);
  return *this;
}

Procedure& Procedure::genre(int nGenre) {
  // Replaces the whole byte, including the bit that secondaire sets, so call it before secondaire.
  m_nGenre = nGenre;
  return *this;
}
Procedure& Procedure::secondaire(std::string nom, Type type, int nMot, int nDrapeaux) {
  m_nGenre |= 1;
  m_secondaires.push_back({std::move(nom), std::move(type), nMot, nDrapeaux});
  return *this;
}
Procedure& Procedure::cle(uint64_t nObjet, uint32_t nCode) {
  m_nObjet = nObjet;
  m_nCode = nCode;
  return *this;
}
Procedure& Procedure::conteneur(std::string nom) {
  m_conteneur = std::move(nom);
  return *this;
}
Procedure& Procedure::automatisme(uint32_t nBits, uint32_t nPeriode, uint32_t nOptionsThread) {
  // Words 2 and 3 keep their initial 100 and 1.
  m_automatisme[0] = nBits;
  m_automatisme[1] = nPeriode;
  m_automatisme[4] = nOptionsThread;
  return *this;
}

// Newer code has room for an address of 8 bytes in each operand.
Procedure& Procedure::referenceExterne(uint32_t nGenre, Operande premier, Operande nom) {
  ++m_nExternes;
  m_externes.u32(nGenre);
  for (const Operande& operande : {premier, nom}) {
    if (const auto* texte = std::get_if<std::string>(&operande)) {
      m_externes.texte(*texte);
    } else {
      m_externes.mot(std::get<int>(operande));
    }
  }
  return *this;
}
Procedure& Procedure::referenceElement(const std::function<void(Code&)>& ecrit) {
  // Counts one entry per call, so the callback has to write exactly one.
  ++m_nElements;
  ecrit(m_elements);
  return *this;
}

Programme::Programme(int nVersion, std::string module) : m_nVersion(nVersion), m_module(std::move(module)) {}

Procedure& Programme::procedure(std::string nom) {
  constexpr uint32_t kCodeProcedure = 29 << 16;
  const uint32_t nRang = m_procedures.size() + 1;
  // The object is built here because the constructor is private and emplace_back could not call
  // it. The list keeps the returned reference valid as further procedures are added.
  return m_procedures.emplace_back(
      Procedure(std::move(nom), 0x100000001, kCodeProcedure + nRang, m_nVersion));
}

const Procedure& Programme::trouve(std::string_view nom) const {
  for (const Procedure& procedure : m_procedures) {
    if (procedure.m_nom == nom) return procedure;
  }
  throw std::logic_error("there is no procedure named " + std::string(nom));
}

std::string Programme::fichier(int nVersionFichier) const {
  std::string fiches, images;
  for (const Procedure& procedure : m_procedures) {
    const std::string octets = image(procedure.m_nom);
    std::string fiche;
    Ajoute(fiche, procedure.m_nObjet);
    Ajoute(fiche, procedure.m_nCode);
    AjouteTexte(fiche, procedure.m_nom);
    AjouteTexte(fiche, procedure.m_conteneur);
    // Measured from the start of the images, before this one is added: the first gets 0, and the
    // second the first one's size.
    Ajoute<uint32_t>(fiche, images.size());
    Ajoute<uint32_t>(fiche, octets.size());
    if (nVersionFichier >= 8) {
      for (const uint32_t nMot : procedure.m_automatisme) Ajoute(fiche, nMot);
      Ajoute<uint32_t>(fiche, 0);
    }
    if (nVersionFichier >= 11) Ajoute<uint64_t>(fiche, 0);  // no extra data
    if (nVersionFichier >= 12) Ajoute<uint16_t>(fiche, 0);
    if (nVersionFichier >= 13) Ajoute<uint32_t>(fiche, 0);
    if (nVersionFichier >= 14) Ajoute<uint32_t>(fiche, 0);
    if (nVersionFichier >= 15) {  // an empty list of descriptors
      for (const uint32_t nMot : {16, 1, 4, 0}) Ajoute(fiche, nMot);
    }
    // The size counts itself: in version 15 a procedure "twice" without a container has a record
    // of 85 bytes and stores 89.
    if (nVersionFichier >= 8) Ajoute<uint32_t>(fiches, fiche.size() + 4);
    fiches += fiche;
    images += octets;
  }

  std::string fichier;
  Ajoute<uint16_t>(fichier, 0xDEC0);
  Ajoute<uint16_t>(fichier, nVersionFichier);
  if (nVersionFichier >= 11) Ajoute<uint16_t>(fichier, 15);
  if (nVersionFichier >= 7) Ajoute<uint32_t>(fichier, 0);
  Ajoute<uint32_t>(fichier, m_procedures.size());
  Ajoute<uint32_t>(fichier, fiches.size());
  fichier += fiches;
  if (nVersionFichier >= 9) Ajoute<uint32_t>(fichier, 0);  // no type descriptions
  return fichier + images;
}
