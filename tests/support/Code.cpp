/*
 * Appends bytes to one string and notes offsets in it for what gets its value later: note leaves
 * zeros to be filled for a name, ici names a place, and ligne and traitement tie lines and
 * handlers to the current end.
 */
#include "support/Code.h"

#include <cstring>
#include <stdexcept>

Code& Code::octets(std::string_view octets) {
  m_octets += octets;
  return *this;
}

Code& Code::note(Genre genre, std::string nom, size_t nOctets) {
  m_trous.push_back({genre, m_octets.size(), std::move(nom)});
  m_octets.append(nOctets, 0);
  return *this;
}

Code& Code::bloc(const std::function<void(Code&)>& contenu) {
  const size_t debut = m_octets.size();
  u32(0);
  contenu(*this);
  const uint32_t nTaille = m_octets.size() - debut - 4;
  // The size leaves out its own four bytes: ten bytes of content give 10. It is written through an
  // index because the content may have moved the string's buffer.
  std::memcpy(&m_octets[debut], &nTaille, 4);
  return *this;
}

Code& Code::ici(std::string place) {
  for (const Repere& repere : m_reperes) {
    if (repere.nom == place) throw std::logic_error("two places are named " + place);
  }
  m_reperes.push_back({std::move(place), m_octets.size()});
  return *this;
}

Code& Code::ligne(uint32_t nLigne) {
  m_lignes.push_back({nLigne, m_octets.size()});
  return *this;
}

Code& Code::traitement(int nRang) {
  m_traitements[nRang] = m_octets.size();
  return *this;
}

Code& Code::appelle(std::string procedure, int nArguments, bool bResultat) {
  // The argument count goes on the stack as an integer just before the call.
  entier(nArguments);
  if (m_nVersion <= 102) return op(bResultat ? 17 : 18).cle(std::move(procedure));
  return op(231).cle(std::move(procedure)).u32(bResultat ? 2 : 0);
}

Code& Code::fonction(int nComposant, int nFonction, int nSyntaxe, int nArguments, bool bResultat) {
  entier(nArguments).op(32).u8(nComposant).u16(nFonction).u8(nSyntaxe).u8(bResultat);
  return m_nVersion < 300 ? *this : u32(0);
}
