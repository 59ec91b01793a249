/*
 * Assembles a project library in an archive, where an element is stored with its description and
 * the encoded code of a program. Both code and collection end in ajoute, and enregistre writes the
 * archive to disk. utiliseProjet has to come before code, which reads the name to describe the
 * linked project.
 */
#include "support/Projet.h"

#include "foundation/serialisation/SerialBuffer.h"
#include "project/Cles.h"
#include "support/Archives.h"
#include "support/Description.h"

namespace {

constexpr uint32_t kProjet = 0x1001, kFenetre = 2, kCollection = 7;
constexpr char kszIdentite[] = "0102030405060708090A0B0C0D0E0F10";

}  // namespace

std::string BlocCode(const Programme& programme) {
  const std::string fichier = programme.fichier();
  CXSerialBuffer buffer;
  // Encode works on what the buffer holds, so the key and the file go in first.
  buffer.SetCle(kszCleBlocCode);
  buffer.Ecrit(fichier.data(), fichier.size());
  buffer.Encode();
  // Copied by size, as the encoded bytes may contain zeros.
  return {reinterpret_cast<const char*>(buffer.pContenu()), buffer.nTaille()};
}

Projet::Projet(std::string nom) : m_nom(std::move(nom)) {
  Must(m_kvl.bCree(), "new archive");
  // The projects made here share this identity, which is how utilise can name a component without
  // opening its library.
  Must(bTexteVersGuid(kszIdentite, m_kvl.Entete().guid), "identity");
}

Projet& Projet::code(const Programme& programme, bool bFenetre) {
  Project project{.marked = false};
  if (bFenetre) project.entries = List({Entry("Main", "Main.kvw", kFenetre)});
  if (!m_projetUtilise.empty()) project.linked = List({Linked(m_projetUtilise.c_str(), List({}))});
  return ajoute(m_nom, kProjet, project.stream(), programme);
}

Projet& Projet::collection(const std::string& nom, const Programme& programme, const std::string& projet) {
  return ajoute(nom, kCollection, "", programme, projet);
}

Projet& Projet::utiliseProjet(std::string nom) {
  m_projetUtilise = std::move(nom);
  return *this;
}

Projet& Projet::utilise(const std::vector<Composant>& tabComposants) {
  Image liste;
  liste.u32(3).u32(tabComposants.size());
  for (const Composant& composant : tabComposants) {
    Image entree;
    entree.text(composant.nom).text(composant.chemin).text(composant.version).u32(composant.nSurDemande);
    liste.block(entree.u32(composant.nDrapeaux).u64(0).text(kszIdentite));
  }
  // Replaces the block, so a second call drops the components of the first.
  m_kvl.Entete().tabBlocs[1] = liste;
  return *this;
}

Projet& Projet::ajoute(const std::string& nom, uint32_t nGenre, const std::string& donnees,
                       const Programme& programme, const std::string& projet) {
  Must(m_kvl.bAjoutePartie({.pszNom = nom.c_str(), .nGenre = nGenre, .pszGroupe = projet.c_str()},
                           donnees.data(), donnees.size()),
       "element");
  const std::string code = BlocCode(programme);
  // The same name and kind tie the code to the part added above.
  Must(m_kvl.bSetCode(nom.c_str(), nGenre, code.data(), code.size()), "code");
  return *this;
}

void Projet::enregistre(const std::string& chemin) {
  Must(m_kvl.bEnregistre(chemin.c_str()), chemin.c_str());
}
