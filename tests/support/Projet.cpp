#include "support/Projet.h"

#include "foundation/serialisation/SerialBuffer.h"
#include "project/Cles.h"
#include "support/Archives.h"
#include "support/Description.h"

namespace {

constexpr uint32_t kProjet = 0x1001, kFenetre = 2, kCollection = 7;

}  // namespace

std::string BlocCode(const Programme& programme) {
  const std::string fichier = programme.fichier();
  CXSerialBuffer buffer;
  buffer.SetCle(kszCleBlocCode);
  buffer.Ecrit(fichier.data(), fichier.size());
  buffer.Encode();
  return {reinterpret_cast<const char*>(buffer.pContenu()), buffer.nTaille()};
}

Projet::Projet(std::string nom) : m_nom(std::move(nom)) {
  Must(m_kvl.bCree(), "new archive");
}

Projet& Projet::code(const Programme& programme, bool bFenetre) {
  Project project{.marked = false};
  if (bFenetre) project.entries = List({Entry("Main", "Main.kvw", kFenetre)});
  return ajoute(m_nom, kProjet, project.stream(), programme);
}

Projet& Projet::collection(const std::string& nom, const Programme& programme) {
  return ajoute(nom, kCollection, "", programme);
}

Projet& Projet::ajoute(const std::string& nom, uint32_t nGenre, const std::string& donnees,
                       const Programme& programme) {
  Must(m_kvl.bAjoutePartie({.pszNom = nom.c_str(), .nGenre = nGenre}, donnees.data(), donnees.size()), "element");
  const std::string code = BlocCode(programme);
  Must(m_kvl.bSetCode(nom.c_str(), nGenre, code.data(), code.size()), "code");
  return *this;
}

void Projet::enregistre(const std::string& chemin) {
  Must(m_kvl.bEnregistre(chemin.c_str()), chemin.c_str());
}
