#include "foundation/errors/texts/TextesErreurPerso.h"

#include "foundation/errors/Messages.h"
#include "foundation/streams/paths/Chemins.h"
#include "foundation/streams/paths/Fichiers.h"
#include "platform/formats.h"
#include "platform/paths.h"
#include "platform/processes.h"
#include "platform/profiles.h"

namespace {

constexpr int kTailleValeur = 256;

/// The application's file for the errors of a module; empty: there can be none. The module's name may come
/// from another machine, and the file can start programs: only the last part of the name counts.
std::string CheminFichier(CXTextesErreurPerso& textes, const char* pszModule) {
  std::string nom = pszNomFichierDeChemin(pszModule);
  for (const char* pszServeur : {"KVQDSRV.DLL", "KVSQLSRV.DLL"}) {
    if (platform::compare_ascii(nom.c_str(), pszServeur) == 0) nom = "KV160QD.DLL";
  }
  if (nom.find('.') == std::string::npos) return {};
  ChangeExtension("ERR", nom);

  char szProgramme[platform::kMaxPath + 1], szRepertoire[platform::kMaxPath] = "";
  platform::program_path(szProgramme, sizeof szProgramme);
  const std::string chemin = std::string(DecoupeChemin(szProgramme).LecteurRepertoire()) + nom;
  if (bFichierExiste(chemin.c_str()) || !textes.bGetRepertoireRecherche(szRepertoire, sizeof szRepertoire))
    return chemin;
  std::string autre = szRepertoire;
  AjouteSeparateurFinal(autre);
  return autre + nom;
}

void ActionAide(CXTextesErreurPerso& textes, const char* pszSujet, uint32_t hFenetre) {
  textes.bAfficheAide(pszSujet, hFenetre);
}

void ActionLance(CXTextesErreurPerso&, const char* pszCommande, uint32_t) {
  platform::start_command(pszCommande);
}

void AjouteAides(CXTextesErreurPerso& textes, std::string_view sujets) {
  CXSz szModele;
  if (!bChargeMessage(sujets.starts_with('"') ? 28800 : 28392, szModele)) return;
  const std::string modele = szModele.psz();
  const size_t nInsert = modele.find("%s");
  while (!sujets.empty()) {
    const size_t nFin = std::min(sujets.find(','), sujets.size());
    std::string sujet(sujets.substr(0, nFin));
    sujets.remove_prefix(std::min(nFin + 1, sujets.size()));
    std::string libelle = modele;
    if (nInsert != std::string::npos) libelle.replace(nInsert, 2, sujet);
    if (sujet.starts_with('"')) sujet = sujet.size() > 2 ? sujet.substr(1, sujet.size() - 2) : "";
    textes.AjouteAction(sujet.c_str(), ActionAide);
    textes.AjouteActionAide(libelle.c_str());
  }
}

void AjouteLancement(CXTextesErreurPerso& textes, std::string_view arguments) {
  const std::string commande(arguments.substr(0, arguments.find(',')));
  CXSz szLibelle;
  if (!bChargeMessageFormate(28393, szLibelle, commande.c_str())) return;
  textes.AjouteAction(commande.c_str(), ActionLance);
  textes.AjouteActionLance(szLibelle.psz());
}

}  // namespace

CXTextesErreurPerso::~CXTextesErreurPerso() {
  for (int32_t i = 0; i < nActions(); ++i) delete m_tabActions.Element<SActionErreur*>(i);
}

void CXTextesErreurPerso::AjouteAction(const char* pszTexte, decltype(SActionErreur::pfnLance) pfnLance) {
  auto* pstAction = new SActionErreur{CXSz(pszTexte), pfnLance};
  m_tabActions.Ajoute(&pstAction);
}

void ChargeFichierErreurPerso(CXTextesErreurPerso& textes, const char* pszModule, int32_t nErreur) {
  const std::string chemin = CheminFichier(textes, pszModule);
  if (chemin.empty()) return;
  const std::string section = std::to_string(nErreur);
  char szValeur[kTailleValeur];
  const auto bLit = [&](const char* pszCle, int nCle) {
    const std::string cle = pszCle + std::to_string(nCle);
    return platform::read_text(section.c_str(), cle.c_str(), "", szValeur, sizeof szValeur, chemin.c_str()) >
           0;
  };
  for (int n = 1; bLit("MSG", n); ++n) {
    textes.m_bMessages = 1;
    textes.m_szMessage.Ajoute(szValeur);
    textes.m_szMessage.Ajoute("\r\n");
  }
  for (int n = 1; bLit("ACTION", n); ++n) {
    textes.m_bActions = 1;
    const std::string_view action = szValeur;
    const size_t nVirgule = std::min(action.find(','), action.size());
    const std::string_view cle = action.substr(0, nVirgule);
    const std::string_view arguments = action.substr(std::min(nVirgule + 1, action.size()));
    if (cle == "AIDE") AjouteAides(textes, arguments);
    if (cle == "LANCE") AjouteLancement(textes, arguments);
  }
}

void ComposeMessagePerso(CXSz& szTexte, const CXTextesErreurPerso& textes) {
  CXSz szTitre;
  bChargeMessage(25455, szTitre);
  for (const char* psz : {"\r\n\r\n", szTitre.psz(), "\r\n\r\n", textes.m_szMessage.psz(), "\r\n"})
    szTexte.Ajoute(psz);
}
