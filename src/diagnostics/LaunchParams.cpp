/*
 * Turns a launch text of /KEYWORD=value items into a filled structure, then works out from it
 * where the compiled code lies. The parser runs first, because the later steps read the project,
 * user and configuration that it stores. ComputeCPLFolder sets the configuration folder,
 * SelectConfigIdFolder looks below it for a numbered subfolder, and FichierCodeLancement joins
 * both with a file name. The state they share is in the caller's structure.
 */
#include "diagnostics/LaunchParams.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <variant>

#include "foundation/streams/paths/Chemins.h"
#include "foundation/strings/locale/Comparaison.h"
#include "platform/folders.h"
#include "platform/profiles.h"

namespace {

constexpr size_t kTexteMaximum = 260, kLigneMaximum = 1024;

using L = STLaunchParams;
using Champ = std::variant<std::string L::*, int32_t L::*, bool L::*, uint64_t L::*>;

/// Tried in this order: a keyword takes every item that begins with it.
const struct SMotCle {
  const char* pszNom;
  Champ champ;
} kMotsCles[] = {
    {"DBG", &L::debogueur},
    {"DUMP", &L::dump},
    {"ODUMP", &L::nPositionDump},
    {"PRJTEST", &L::projetTeste},
    {"PRJ", &L::projet},
    {"REPQD", &L::dossierDonnees},
    {"REPWEB", &L::dossierWeb},
    {"REP", &L::dossier},
    {"COMPO", &L::composant},
    {"GO", &L::premierElement},
    {"ELEM", &L::element},
    {"KVFILE", &L::nGenrePremierElement},
    {"CHP", &L::baseConfiguration},
    {"USER", &L::utilisateur},
    {"OPT", &L::zone},
    {"PDT", &L::produit},
    {"TR", &L::trace},
    {"REQ", &L::bRequete},
    {"LNG", &L::nLangue},
    {"LI", &L::nLI},
    {"CPDT", &L::nPlateforme},
    {"VPDT", &L::versionProduit},
    {"RESET", &L::bReset},
    {"WEB", &L::web},
    {"PROF", &L::profileur},
    {"INFOGO", &L::infoGo},
    {"CFGTEST", static_cast<int32_t L::*>(nullptr)},  // for the component, below
    {"CFG", &L::nConfiguration},
    {"TXM", &L::utilisateurTXM},
    {"MDP", &L::motDePasseTXM},
    {"TEST", &L::test},
    {"DLLTEST", &L::bibliothequeTestee},
    {"PV", &L::nVersion},
    {"VISTA", &L::bVista},
    {"PHP", &L::bPHP},
    {"ANDROID", &L::bAndroid},
    {"WINDOWSPHONE", &L::bWindowsPhone},
    {"SVC", &L::bService},
    {"ET", &L::bScenario},
    {"AUDIT", &L::bAudit},
    {"CCC", &L::ccc},
};

const char* pszSansBlancs(const char* psz) {
  return psz + strspn(psz, " ");
}

/// Goes past a value; false: there is none.
bool bLitValeur(const char*& psz, bool bGuillemets, std::string& valeur) {
  // The equals sign is searched from psz onward and need not follow the keyword directly. With
  // quotes allowed, ="a b" /GO gives a b and leaves psz at /GO; without them the value ends at the
  // first blank or at the end of the text.
  const char* pszDebut = strchr(psz, '=');
  const bool bCite = bGuillemets && pszDebut && pszDebut[1] == '"';
  if (pszDebut) pszDebut += 1 + bCite;
  const char* const pszFin = !pszDebut ? nullptr
                             : bCite   ? strchr(pszDebut, '"')
                                       : pszDebut + strcspn(pszDebut, " ");
  // Without an equals sign or a closing quote psz moves to the end of the text, which also ends
  // the caller's parse.
  if (!pszFin) {
    psz += strlen(psz);
    return false;
  }
  valeur.assign(pszDebut, pszFin);
  psz = pszSansBlancs(pszFin + bCite);
  return true;
}

}  // namespace

void ParseLaunchOptions(STLaunchParams& st, const char* pszOptions) {
  const char* psz = pszSansBlancs(pszOptions);
  int32_t nConfigurationTestee = -1;
  // A pass that consumes nothing ends the loop, so unknown text can't hold it forever. After a
  // match the later keywords go on from the new position: /PRJ=a /REP=b /DBG=c takes two passes,
  // the first for PRJ and REP, the second for DBG.
  for (const char* pszPasse = nullptr; *psz && psz != pszPasse;) {
    pszPasse = psz;
    for (const auto& [pszNom, champ] : kMotsCles) {
      const size_t nNom = strlen(pszNom);
      if (*psz != '/' || !bEgalSzCollationN(psz + 1, pszNom, nNom)) continue;
      psz += 1 + nNom;
      std::string valeur;
      if (const auto pbChamp = std::get_if<bool L::*>(&champ)) {
        st.*(*pbChamp) = true;
        psz = pszSansBlancs(psz);
      } else if (const auto pChamp = std::get_if<std::string L::*>(&champ)) {
        if (bLitValeur(psz, true, valeur)) st.*(*pChamp) = valeur.substr(0, kTexteMaximum);
      } else if (bLitValeur(psz, false, valeur)) {
        const int32_t nValeur = atoi(valeur.c_str());
        // The null member pointer of CFGTEST sends its number to the local variable; text that
        // isn't a number counts as 0.
        if (const auto pnChamp = std::get_if<int32_t L::*>(&champ)) {
          (*pnChamp ? st.*(*pnChamp) : nConfigurationTestee) = nValeur;
        } else {
          // The one 64-bit field. Going through uint32_t prevents sign extension: -1 gives
          // 4294967295.
          st.nPositionDump = static_cast<uint32_t>(nValeur);
        }
      }
    }
  }
  // With a component, the number of CFGTEST replaces what CFG gave; if CFGTEST is absent, the -1
  // set above means no configuration.
  if (!st.composant.empty()) st.nConfiguration = nConfigurationTestee;
  // LC is not in the table, so it stops the loop. What follows its equals sign, blanks and slashes
  // included, is the command line, which is why it has to be the last item.
  const char* const pszLigne = strchr(psz, '=');
  if (*psz == '/' && bEgalSzCollationN(psz + 1, "LC", 2) && pszLigne) {
    st.ligneCommande = std::string(pszLigne + 1).substr(0, kLigneMaximum);
  }
}

void ApplyProjectUnderTest(STLaunchParams& st) {
  if (st.projetTeste.empty()) return;
  st.projet = st.projetTeste;
  // These name parts of the project just replaced.
  st.premierElement = st.element = st.composant = "";
}

void ComputeCPLFolder(STLaunchParams& st, bool bBase, const char* pszSuite) {
  const SPartiesChemin projet = DecoupeChemin(st.projet);
  std::string dossier = st.baseConfiguration;
  // Outside the base, the folder is read from the project's .ENV file, under a section for the
  // user, and the project's name with .cpl is added below it.
  if (!bBase) {
    std::string reglages = st.projet;
    ChangeExtension(".ENV", reglages);
    char szDossier[kTexteMaximum + 1];
    platform::read_text(("CPL_" + st.utilisateur).c_str(), "LocalCPL",
                        std::string(projet.LecteurRepertoire()).c_str(), szDossier, sizeof szDossier,
                        reglages.c_str());
    dossier = szDossier;
  }
  AjouteSeparateurFinal(dossier);
  if (!bBase) dossier.append(projet.nom) += ".cpl\\";
  dossier += st.utilisateur.empty() ? "anonyme" : st.utilisateur;
  if (pszSuite) dossier += pszSuite;
  st.dossierConfiguration = dossier + "\\";
  if (st.nConfiguration == -1) return;
  char szNumero[9];
  snprintf(szNumero, sizeof szNumero, "%08X", st.nConfiguration);
  st.cheminConfiguration =
      st.dossierConfiguration + szNumero + "\\" + pszNomFichierDeChemin(st.projet.c_str());
}

void SelectConfigIdFolder(STLaunchParams& st, int32_t nConfiguration) {
  char szNumero[9];
  snprintf(szNumero, sizeof szNumero, "%08X", st.nConfiguration == -1 ? nConfiguration : st.nConfiguration);
  // Needs the folder from ComputeCPLFolder. The value ~0u has every bit set, the folder bit too,
  // so it must be ruled out before that bit is tested. If no such folder exists, dossierNumero
  // stays as it is.
  const uint32_t nAttributs = platform::attributes((st.dossierConfiguration + szNumero).c_str());
  if (nAttributs != ~0u && nAttributs & platform::kAttributeFolder) st.dossierNumero = szNumero;
}

std::string FichierCodeLancement(const STLaunchParams& st, const std::string& nom) {
  return st.dossierConfiguration + st.dossierNumero + (st.dossierNumero.empty() ? "" : "\\") + nom;
}
