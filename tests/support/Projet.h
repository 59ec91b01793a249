#pragma once

#include <string>

#include "project/archives/KVL.h"
#include "support/Programme.h"

/// The code of a program as elements keep it.
std::string BlocCode(const Programme& programme);

/// A project in the making, as the editor deploys it: a library with its description and code. The project's
/// own code starts with the procedure of code `kDemarrage` and ends with that of `kFermeture`:
///
///   Programme p;
///   p.procedure("start").cle(0, Projet::kDemarrage).code(...);
///   Projet("Demo").code(p).enregistre("T:\\Demo.KVL");
class Projet {
 public:
  enum Code : uint32_t { kDemarrage = 0x30000, kFermeture = 0x30002 };
  /// Of a collection, whose procedures name it as their container.
  enum CodeCollection : uint32_t { kInitialisation = 0xB0000, kTerminaison = 0xB0002 };

  explicit Projet(std::string nom);
  Projet& code(const Programme& programme, bool bFenetre = false);  // with "Main" as its first window
  /// Of the project itself, or of one that it uses.
  Projet& collection(const std::string& nom, const Programme& programme, const std::string& projet = "");
  Projet& utiliseProjet(std::string nom);  // told before the code
  struct Composant {
    std::string nom, chemin;
    std::string version = "";
    uint32_t nSurDemande = 1;
    uint32_t nDrapeaux = 0;  // 1: the component lies in this project's library
  };
  Projet& utilise(
      const std::vector<Composant>& tabComposants);  // by the identity that all projects here have
  void enregistre(const std::string& chemin);

  CKVL& kvl() { return m_kvl; }

 private:
  Projet& ajoute(const std::string& nom, uint32_t nGenre, const std::string& donnees,
                 const Programme& programme, const std::string& projet = "");

  std::string m_nom, m_projetUtilise;
  CKVL m_kvl;
};
