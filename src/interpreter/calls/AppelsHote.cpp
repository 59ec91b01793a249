/*
 * Lets the host launch windows, pages, reports, code and single built-ins on a machine by laying
 * out an ordinary call on its stack. The cell for the result goes first, then the element's name,
 * then parameters read from a shared memory zone or, for reports, a text file. The call helper
 * pops the frame once the built-in has answered; the launch functions also hold a guard that takes
 * the stack back to its height on entry when a step gives up halfway. The member function on
 * numbered treatments works the other way round: it can answer a built-in call in place of the
 * component.
 */
#include "interpreter/calls/AppelsHote.h"

#include <algorithm>

#include "foundation/system/ZoneMemoirePartagee.h"
#include "host/VersionCode.h"
#include "interpreter/VM.h"
#include "interpreter/calls/CodeExterne.h"
#include "interpreter/errors/InfoErreur.h"
#include "platform/files.h"
#include "platform/folders.h"
#include "project/code/ContexteExecution.h"
#include "values/access/PileValeurs.h"
#include "values/dynamic/ValeurDynamique.h"

namespace {

constexpr uint32_t kFenetres = 1, kDonnees = 7, kImpression = 9, kEtats = 21, kPages = 31;
// Must differ from 0, which is a valid count: an element without parameters is still called, while
// a refusal prevents the call.
constexpr int32_t kRefuse = -1;

/// Whatever happens, the cells of a call in the making go with it.
class CPileRendue {
 public:
  // The height is taken here, so the guard has to be declared before the first push of the call it
  // covers.
  explicit CPileRendue(CVM& vm) : m_vm(vm), m_pBase(vm.pSommet()) {}
  ~CPileRendue() {
    while (m_vm.pSommet() > m_pBase) m_vm.Depile();
  }
  CPileRendue(const CPileRendue&) = delete;
  CPileRendue& operator=(const CPileRendue&) = delete;

 private:
  CVM& m_vm;
  SValeurVM* const m_pBase;
};

bool bReserve(CVM& vm, size_t nCellules, CXError* pclErreur) {
  // __nReserveCellules answers non-zero when it fails, hence the reversed test. Its error is on
  // the machine and is copied only if the caller passed another object.
  if (!vm.__nReserveCellules(nCellules)) return true;
  if (pclErreur && pclErreur != &vm.m_clErreur) pclErreur->Copie(vm.m_clErreur);
  return false;
}

/// Pushes what the editor has left for the element; their number, or kRefuse.
int32_t EmpileParametresZone(CVM& vm, const CXZoneMemoirePartagee& zone, CXError* pclErreur) {
  const uint32_t nValeurs = zone.Valeurs(0).size();
  if (!bReserve(vm, nValeurs, pclErreur)) return kRefuse;
  for (uint32_t i = 0; i < nValeurs; ++i) {
    CValeurDynamique valeur;
    zone.ChargeValeurZone(0, i, valeur);
    // An empty value still takes a cell, so the parameters after it keep their rank: 5, empty, 7
    // makes three cells, not two.
    if (valeur.bVide()) {
      vm.EmpileScalaire(zqInconnu, 0);
    } else if (!vm.bEmpileDynamique(&valeur, pclErreur)) {
      // The cells already pushed stay where they are; the CPileRendue of the calling launch
      // function removes them.
      return kRefuse;
    }
  }
  return nValeurs;
}

/// Pushes the lines of a file, which then goes; their number, or kRefuse.
int32_t EmpileParametresFichier(CVM& vm, const char* pszFichier, CXError* pclErreur) {
  // Counted in bytes for each line. A longer line is cut to this length and still counts as one
  // parameter.
  constexpr size_t kLigneMaximum = 100;
  platform::Ref<platform::File> fichier =
      *pszFichier ? platform::open(pszFichier, platform::kRead, platform::kShareRead | platform::kShareWrite,
                                   platform::kOpenExisting)
                  : nullptr;
  if (!fichier) return 0;
  std::string texte;
  char tabOctets[4096];
  // The text is gathered whole before it is split, because a line may straddle two blocks of 4096
  // bytes.
  for (uint32_t nLus; platform::read(*fichier, tabOctets, sizeof tabOctets, nLus) && nLus;) {
    texte.append(tabOctets, nLus);
  }
  platform::close(fichier);
  int32_t nLignes = 0;
  for (size_t nDebut = 0; nDebut < texte.size(); ++nLignes) {
    // The last line may have no line feed; find then gives npos, which min brings back to the end
    // of the text. "ab\r\n\ncd" gives nFin 3, 4 and 7, so three parameters: "ab", an empty one and
    // "cd". A line feed at the very end adds no empty parameter.
    const size_t nFin = std::min(texte.find('\n', nDebut), texte.size());
    std::string ligne = texte.substr(nDebut, nFin - nDebut);
    if (ligne.ends_with('\r')) ligne.pop_back();
    if (!bReserve(vm, 1, pclErreur)) return kRefuse;
    EmpileChaineSz(vm, ligne.substr(0, kLigneMaximum).c_str());
    nDebut = nFin + 1;
  }
  // Reached only once each line is on the stack; a refusal in the loop leaves the file in place.
  platform::remove_file(pszFichier);
  return nLignes;
}

/// Calls the function that shows an element, with its name and what the zone holds for it. A function that
/// fails without an error has shown it.
bool bOuvrePremier(CVM& vm, const CXZoneMemoirePartagee* pclZone, const char* pszNom, uint32_t nComposant,
                   uint32_t nFonction, CXError* pclErreur) {
  // From the bottom up: result, name, values. With three values the call has 1 + 3 arguments and
  // five cells are popped after it.
  vm.EmpileScalaire(zqInconnu, 0);
  EmpileChaineSz(vm, pszNom);
  const int32_t nParametres = pclZone ? EmpileParametresZone(vm, *pclZone, pclErreur) : 0;
  // After a refusal nothing is called and the cells are left to the caller's guard. Without an
  // error object a failure cannot be told from an element that was shown, so it counts as a
  // failure.
  return nParametres != kRefuse &&
         (bAppelleFonctionZQ(vm, nComposant, nFonction, 0, pclErreur, 1 + nParametres, 1) ||
          (pclErreur && !pclErreur->bErreur()));
}

bool bPremier(CVM& vm, const char* pszZone, const char* pszNom, uint32_t nComposant, uint32_t nFonction,
              uint32_t nMot, const char* pszOperation, CXError* pclErreur) {
  const CPileRendue pile(vm);
  const bool bZone = pszZone && *pszZone;
  CXZoneMemoirePartagee zone(bZone ? pszZone : "");
  // A zone that was named but does not open prevents the call; without a name the element is
  // called with its name alone.
  if (!bZone || zone.bOuvre()) {
    vm.m_tabMotsDescripteur[0] = nMot;
    if (bOuvrePremier(vm, bZone ? &zone : nullptr, pszNom, nComposant, nFonction, pclErreur)) return true;
  }
  if (pclErreur) {
    // One message serves the zone, the parameters and the call alike; pszOperation tells which
    // launch function was at work.
    pclErreur->SetMessage(1319, pszNom);
    pclErreur->m_nNiveau = NE_ERREUR;
    pclErreur->AjouteInfoDevTexte(pszOperation);
  }
  return false;
}

/// Where the reports of the launch are printed: the first character of its text.
bool bChoisitDestination(CVM& vm, char cDestination, CXError* pclErreur) {
  constexpr uint32_t kChoisit = 19;
  constexpr struct {
    char c;
    int32_t nDestination;
  } kDestinations[] = {{'A', 100}, {'C', 5}, {'F', 7}, {'H', 4}, {'P', 12352}};
  for (const auto& st : kDestinations) {
    // A letter that is not in the table ends the loop without a call and counts as success, so the
    // destination stays as it is. 'C' calls the function with 5.
    if (st.c != cDestination) continue;
    vm.EmpileScalaire(zqInconnu, 0);
    vm.EmpileScalaire(zqEntier_4, st.nDestination);
    return bAppelleFonctionZQ(vm, kImpression, kChoisit, 1, pclErreur, 1, 1);
  }
  return true;
}

/// A report can take its parameters from a file.
bool bDonneParametresEtat(CVM& vm, const char* pszEtat, const char* pszFichier, CXError* pclErreur) {
  constexpr uint32_t kParametres = 4;
  vm.EmpileScalaire(zqInconnu, 0);
  EmpileChaineSz(vm, pszEtat);
  const int32_t nLignes = EmpileParametresFichier(vm, pszFichier, pclErreur);
  // A file that is absent or empty gives 0 lines, and the call is still made with the report's
  // name alone. Three lines make four arguments.
  return nLignes != kRefuse && bAppelleFonctionZQ(vm, kEtats, kParametres, 0, pclErreur, 1 + nLignes, 1);
}

}  // namespace

bool bAppelleFonctionZQ(CVM& vm, uint32_t nComposant, uint32_t nFonction, uint32_t nSyntaxe,
                        CXError* pclErreur, uint32_t nArguments, uint32_t nCellules) {
  const bool bFait =
      vm.__bAppelleFonctionComposant(nComposant, nFonction, nSyntaxe, nArguments, 0, pclErreur);
  // Done after a failure too, so callers have no arguments left to pop. A caller that wants the
  // result passes 0 for nCellules and pops that cell itself.
  vm.Depile(nArguments + nCellules);
  return bFait;
}

bool bFirstWindow(CVM& vm, const char* pszZone, const char* pszFenetre, CXError* pclErreur) {
  return bPremier(vm, pszZone, pszFenetre, kFenetres, 1, 2,
                  "Echec de __bAppelleFonctionZQ() dans CVM::bFirstWindow()", pclErreur);
}

bool bFirstPage(CVM& vm, const char* pszZone, const char* pszPage, CXError* pclErreur) {
  return bPremier(vm, pszZone, pszPage, kPages, 86, 1,
                  "Echec de __bAppelleFonctionZQ() dans CVM::bFirstPage()", pclErreur);
}

bool bFirstReport(CVM& vm, const char* pszZone, const char* pszEtat, CXError* pclErreur) {
  const CPileRendue pile(vm);
  const bool bZone = pszZone && *pszZone;
  CXZoneMemoirePartagee zone(bZone ? pszZone : "");
  bool bPret = !bZone || zone.bOuvre();
  if (bZone && bPret) {
    CXSz szLancement;
    // A zone without this text launches nothing, and that is no error.
    if (!zone.bLitTexteZone(TZ_ETAT, szLancement)) return true;
    const std::string lancement = szLancement.psz();
    bPret = lancement.empty() || bChoisitDestination(vm, lancement[0], pclErreur);
    // The text is a destination letter, then optionally 'R' and a file name. "PRliste.txt" selects
    // 12352 and reads liste.txt; "P" alone only selects the destination.
    if (bPret && lancement.size() > 1 && lancement[1] == 'R') {
      bPret = bDonneParametresEtat(vm, pszEtat, lancement.c_str() + 2, pclErreur);
    }
  }
  if (bPret && bOuvrePremier(vm, bZone ? &zone : nullptr, pszEtat, kEtats, 0, pclErreur)) return true;
  if (pclErreur) {
    pclErreur->SetMessage(1320, pszEtat);
    pclErreur->m_nNiveau = NE_ERREUR;
  }
  return false;
}

/// Without a zone that names the code there is nothing to run. The program shows the errors of its code
/// itself.
bool bFirstCode(CVM& vm, const char* pszZone, CXError* pclErreur) {
  constexpr uint32_t kContextePrincipal = 3;
  CXZoneMemoirePartagee zone(pszZone ? pszZone : "");
  CXSz szNom;
  if (!zone.bOuvre() || !zone.bLitTexteZone(TZ_CODE, szNom)) return true;
  const CPileRendue pile(vm);
  SValeurVM& resultat = *vm.pclEmpileValeurVide();
  const int32_t nParametres = EmpileParametresZone(vm, zone, pclErreur);
  if (nParametres == kRefuse) return false;
  // The parameters lie directly above the result cell, so the span starts at &resultat + 1. The
  // run copies them into a frame of its own, and the guard pops these originals.
  if (!bExecuteProcedureNomVM(vm, kContextePrincipal, szNom.psz(), {&resultat + 1, size_t(nParametres)},
                              &resultat)) {
    vm.__AfficheErreurExecution(vm.m_clErreur);
  }
  // A run that failed has been displayed by now, so the answer is true; false is kept for
  // parameters that could not be pushed.
  return true;
}

/// The code of a test declares it for the calls that what it tests will make.
ReponseTraitement CVM::__nExecuteTraitementNumerote(uint32_t nComposant, uint32_t nFonction, bool bResultat,
                                                    uint32_t nArguments) {
  constexpr uint32_t kActionInconnue = 53;
  const std::vector<CContexteExecution*> tabContextes = CollecteContextes(*this);
  // Only the first context that has a treatment counts. If its first treatment is for another
  // function the answer is Aucun, without trying later contexts, so treatments are used in their
  // order.
  const auto trouve = std::ranges::find_if(
      tabContextes, [](const CContexteExecution* pcl) { return pcl->pclPremierTraitement() != nullptr; });
  if (trouve == tabContextes.end()) return ReponseTraitement::Aucun;
  CContexteExecution* const pclContexte = *trouve;
  if (!pclContexte->pclPremierTraitement()->bCorrespond(nComposant, nFonction))
    return ReponseTraitement::Aucun;
  // Taken from its context before it acts, and owned here so that the error returns free it too.
  const std::unique_ptr<CTraitementNumerote, LibereTraitement> pclTraitement(
      static_cast<CTraitementNumerote*>(pclContexte->pclDepileTraitement()));
  switch (pclTraitement->nAction()) {
    case CTraitementNumerote::kIgnore:
      // An ignored call has no value to give, so a caller that expects one gets error 1005.
      if (bResultat) {
        m_clErreur.SetErreur(1005, szNomFonction(nComposant, nFonction).psz());
        m_clErreur.AjouteInfoDev("Fonction (%1!d!,%2!d!)", nComposant, nFonction);
        return ReponseTraitement::Erreur;
      }
      break;
    case CTraitementNumerote::kExecute:
    case CTraitementNumerote::kExecuteAussi:
      // Cells are numbered from 1 at the top: with two arguments the result is Cellule(3).
      pclTraitement->nExecute(bResultat ? &Cellule(nArguments + 1) : nullptr);
      break;
    default:
      SignaleCodeTropRecent(&m_clErreur, kNouvelleFonction, pclContexte->Module().nVersion(),
                            kActionInconnue);
      return ReponseTraitement::Erreur;
  }
  // Only this answer pops the frame; Aucun and Erreur leave it as it was. With two arguments, two
  // cells go if the result is wanted, three if not.
  Depile(nArguments + !bResultat);
  return ReponseTraitement::Fait;
}

void AfficheEtArrete(CVM& vm, const char* pszTexte) {
  constexpr uint32_t kAffiche = 91;
  // The display call runs in kMarche; afterwards the machine is in kArret whatever the call
  // answered, and its former state is not restored.
  vm.SetEtatExecution(kMarche);
  vm.EmpileScalaire(zqInconnu, 0);
  EmpileChaineSz(vm, pszTexte);
  bAppelleFonctionZQ(vm, kFenetres, kAffiche, 0, nullptr, 1, 1);
  vm.SetEtatExecution(kArret);
}

bool bDemandeTexte(CVM& vm, const char* pszTexte1, const char* pszTexte2, CXError* pclErreur) {
  constexpr uint32_t kDemande = 66;
  const uint32_t nArguments = pszTexte2 ? 2 : 1;
  vm.EmpileScalaire(zqInconnu, 0);
  EmpileChaineSz(vm, pszTexte1);
  if (pszTexte2) EmpileChaineSz(vm, pszTexte2);
  const bool bAppel =
      bAppelleFonctionZQ(vm, kDonnees, kDemande, pszTexte2 != nullptr, pclErreur, nArguments, 0);
  // The answer is in the upper 32 bits: 0x100000000 means yes, 0xFFFFFFFF means no. The cell is
  // read only after a successful call but popped in both cases.
  const bool bReponse = bAppel && vm.Cellule().Contenu<uint64_t>() >> 32;
  vm.Depile();
  if (!bReponse && pclErreur) pclErreur->m_nNiveau = NE_ERREUR;
  return bReponse;
}

void AppelleFonctionDemarrage(CVM& vm) {
  constexpr uint32_t kDemarrage = 39;
  vm.EmpileScalaire(zqInconnu, 0);
  bAppelleFonctionZQ(vm, kImpression, kDemarrage, 0, nullptr, 0, 1);
}

void AppelleProcedureHote(CVM& vm, const char* pszNom, int32_t nValeur1, const char* pszTexte,
                          int32_t nValeur2) {
  vm.m_stOptions.nListeVariable = 1;
  vm.EmpileScalaire(zqInconnu, 0);
  vm.EmpileScalaire(zqEntier_4, nValeur1);
  EmpileChaineSz(vm, pszTexte);
  vm.EmpileScalaire(zqEntier_4, nValeur2);
  // A procedure, unlike a built-in, finds its argument count on top of the arguments.
  vm.EmpileScalaire(zqEntier_4, 3);
  if (!vm.bAppelleProcedureParNom(pszNom, 3, false, 0)) vm.__AfficheErreurExecution(vm.m_clErreur);
}
