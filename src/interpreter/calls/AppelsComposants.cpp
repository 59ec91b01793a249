// Calls of the functions that components offer, the engine's own among them.

#include <memory>
#include <vector>

#include "builtins/Appel.h"
#include "builtins/ChoixSyntaxe.h"
#include "builtins/FonctionComposant.h"
#include "builtins/tables/Tables.h"
#include "foundation/ModePlateforme.h"
#include "foundation/Partage.h"
#include "foundation/strings/Chaine.h"
#include "host/Application.h"
#include "host/run/FinProgramme.h"
#include "host/modules/Composants.h"
#include "host/modules/GestionnaireModules.h"
#include "interpreter/VM.h"
#include "interpreter/calls/AppelFonction.h"
#include "interpreter/threads/ContexteThreadExec.h"
#include "interpreter/threads/VerrouThread.h"
#include "values/access/Lectures.h"
#include "values/conversion/ArgumentsExternes.h"

namespace {

constexpr uint32_t kChoisit = 255;
constexpr uint32_t kFenetres = 1, kPages = 31;
constexpr int32_t kTrace = 12;  // function 12 of the engine throws the program's own exceptions

enum Statut { kEchec, kFait, kFini, kRappelle, kRechargeEtRappelle };

/// Levels of a component's error that ask for something.
enum NiveauComposant : int32_t {
  kNiveauRappelle = 0x40000001,
  kNiveauAbandon = 0x40000003,
  kNiveauFin = 0x40000004,
  kNiveauRelance = 0x40000008,
};

/// The components of the machine's thread; null: it has none.
CTableComposants* pclGetComposants(const CVM& vm) {
  return vm.m_pclThread ? static_cast<CTableComposants*>(vm.m_pclThread->pclGetComposants()) : nullptr;
}

/// Programs see which kind of module is missing.
void TraduitErreurChargement(CXError& erreur, uint32_t nComposant) {
  if (erreur.m_nErreur != 3005) return;
  if (nComposant == kPages) erreur.SetErreur(5009);
  if (nComposant == kFenetres) erreur.SetErreur(5002);
}

bool bTrouveFonction(CVM& vm, CAppelFonction& st) {
  CTableComposants* const pclComposants = pclGetComposants(vm);
  const void* pFonction = nullptr;
  if (!pclComposants) {
    vm.m_clErreur.SetErreur(3005, st.nComposant);
  } else if (pclComposants->bAppelleFonction(st.nComposant, st.nFonction, &st.piComposant, &pFonction,
                                             &vm.m_clErreur)) {
    st.pstFonction = static_cast<const STFonctionComposant*>(pFonction);
    return true;
  }
  TraduitErreurChargement(vm.m_clErreur, st.nComposant);
  return false;
}

bool __bVerifieSyntaxe(CVM& vm, const STFonctionComposant& stFonction, uint32_t nSyntaxe, uint32_t nComposant) {
  if (nSyntaxe >= stFonction.nSyntaxes) {
    const CModuleDeclare* const pclModule =
        gpclApplication->m_pclModules->pclGetModuleIndice(nComposant, 2, nullptr);
    vm.m_clErreur.SetErreur(3010, pclModule ? pclModule->fichier.c_str() : "");
    vm.m_clErreur.AjouteInfoDevTexte(
        "Appel d'une nouvelle syntaxe qui n'existe pas dans cette version du framework");
    return false;
  }
  if (stFonction.pstSyntaxes[nSyntaxe].pfnEntree) return true;
  vm.m_clErreur.SetErreur(5005, stFonction.pszNom(), gpclApplication->m_produitAffiche.c_str());
  return false;
}

/// The arguments as the parameters of a syntax want them. They stay valid for the time of the call.
class CArguments {
 public:
  /// False: the error is on the machine.
  bool bLie(CVM& vm, const STSyntaxeFonction& stSyntaxe, uint32_t nArguments, void** ppArguments) {
    m_tabPorteurs.clear();
    const uint32_t nDeclares = std::min(stSyntaxe.nParametres & STSyntaxeFonction::SF_NOMBRE, nArguments);
    for (uint32_t i = 0; i < nDeclares; ++i) {
      ppArguments[i] = pLie(vm, vm.Cellule(nArguments - i), stSyntaxe.pnSignature[i + 1]);
      if (ppArguments[i]) continue;
      vm.m_clErreur.SetMessage(1190, i + 1);
      return false;
    }
    return true;
  }

 private:
  void* pLie(CVM& vm, SValeurVM& argument, uint32_t nCode) {
    constexpr uint32_t kParAdresse = 0x4000, kValeurQuelconque = 0x4A, kAdresseSimple = 0x61, kTelleQuelle = 0x32;
    static const char* const kpszVide = "";
    static const char16_t* const kpwszVide = u"";
    const uint8_t nType = nCode & 0xFF;
    if (nCode & kParAdresse) {
      const bool bCellule = nType == kValeurQuelconque || nType == kAdresseSimple;
      return bCellule ? &argument : pGetAdresseArgument(vm, argument, nType);
    }
    switch (nType) {
      case kTelleQuelle:
        return &argument;
      case zqTexteAnsi:
      case 0x26:
      case 0x2F:
      case 0x31:
      case 0x43:
      case 0x44:
      case 0x55:
        if (!argument.bConvertit(zqChaîne, vm)) return nullptr;
        return argument.Contenu<const char*>() ? static_cast<void*>(&argument) : const_cast<const char**>(&kpszVide);
      case zqTexteUnicode:
        if (!argument.bConvertit(zqChaîneUnicode, vm)) return nullptr;
        return argument.Contenu<const char*>() ? static_cast<void*>(&argument)
                                               : const_cast<const char16_t**>(&kpwszVide);
      case zqVariant:
      case 0x49:
      case 0x5F: {
        CValeurDynamique& porteur = *m_tabPorteurs.emplace_back(std::make_unique<CValeurDynamique>());
        return bValeurVersDynamiqueDeref(argument, porteur, &vm, &vm.m_clErreur) ? &porteur : nullptr;
      }
      default:
        return argument.bConvertit(nType, vm) ? &argument : nullptr;
    }
  }

  std::vector<std::unique_ptr<CValeurDynamique>> m_tabPorteurs;
};

/// What the component has left. Its own error is cleared.
Statut __nTraiteErreurComposant(CVM& vm, CXError& erreur, const CAppelFonction& st) {
  if (erreur.m_nNiveau == NE_AUCUN) return kFait;
  CXError cause;
  cause.Copie(erreur);
  erreur.Vide();
  SValeurVM& resultat = vm.Cellule(st.nArguments + 1);
  if (vm.m_pclThread) {
    const uint32_t nEtat = vm.m_pclThread->m_stArret.nEtat;
    if (nEtat == SFicheArret::kVersTraitement || nEtat == SFicheArret::kVersBloc ||
        nEtat == SFicheArret::kNonTraitee) {
      return kFait;
    }
  }

  switch (cause.m_nNiveau) {
    case NE_AVERTISSEMENT:
    case NE_ERREUR:
      cause.AjouteInfoDev("Fonction (%1!d!,%2!d!)", st.nComposant, st.nFonction);
      if (st.nComposant != 0 || st.nFonction != kTrace) {
        cause.SetFonction(st.pstFonction->pszNom(), st.nSyntaxe);
      }
      if (cause.m_nNiveau == NE_ERREUR || st.nOptions & kRendErreurNonFatale) {
        TraduitErreurChargement(cause, st.nComposant);
        if (cause.m_nErreur == 5000 || cause.m_nErreur == 5001 || cause.m_nErreur == 5003 ||
            cause.m_nErreur == 5004) {
          cause.SetErreur(5005, st.pstFonction->pszNom(), gpclApplication->m_produitAffiche.c_str());
        }
        vm.m_clErreur.Copie(cause);
        return kEchec;
      }
      if (!vm.m_stEtat.pclContexte) return kFait;
      vm.EnregistreErreurNonFatale(cause, 1);
      if (st.nOptions & kGardeErreurNonFatale || vm.__TraiteErreurNonFatale() != 1) return kFait;
      resultat.Libere(&vm);
      return kRappelle;
    case kNiveauRappelle:
      resultat.Libere(&vm);
      return kRappelle;
    case kNiveauAbandon:
      vm.EleveEtatExecution(kAbandon);
      return kFini;
    case kNiveauFin:
    case kNiveauRelance:
      ArreteProgrammeAvecCode(vm, cause.m_nNiveau == kNiveauRelance, &cause);
      return kFini;
    case NE_REPRISE_APPEL:
      resultat.Libere(&vm);
      return kRechargeEtRappelle;
    default:
      return kFait;
  }
}

/// One run of a function: the component and the machine know of it until it ends, however it ends.
class CAppelEnCours {
 public:
  CAppelEnCours(CVM& vm, IComposantVM& composant, STInfoAppelFonction& st)
      : m_vm(vm), m_composant(composant), m_pstMachine(std::exchange(vm.m_pstAppel, &st)),
        m_pstComposant(composant.pSetContexteAppel(&st)) {}
  ~CAppelEnCours() {
    m_composant.pSetContexteAppel(m_pstComposant);
    m_vm.m_pstAppel = m_pstMachine;
    LiberePorteursTemporaires(m_vm);
  }
  CAppelEnCours(const CAppelEnCours&) = delete;
  CAppelEnCours& operator=(const CAppelEnCours&) = delete;

 private:
  CVM& m_vm;
  IComposantVM& m_composant;
  STInfoAppelFonction* const m_pstMachine;
  STInfoAppelFonction* const m_pstComposant;
};

/// Held around functions that are not safe on several threads. The function may give it up itself.
class CVerrouAppel {
 public:
  CVerrouAppel(CVM& vm, const STFonctionComposant& stFonction) : m_vm(vm) {
    constexpr uint32_t kSureEnThreads = 0x10000;
    if (!gbMultithread || stFonction.nDrapeaux & kSureEnThreads) return;
    m_nNiveau = nNiveauAppelComposant(vm);
    m_bPris = bVerrouilleAppelComposant(vm);
    m_bRefuse = !m_bPris;
  }
  ~CVerrouAppel() {
    if (m_bPris && nNiveauAppelComposant(m_vm) > m_nNiveau) DeverrouilleAppelComposant(m_vm);
  }
  CVerrouAppel(const CVerrouAppel&) = delete;
  CVerrouAppel& operator=(const CVerrouAppel&) = delete;

  bool bRefuse() const { return m_bRefuse; }

 private:
  CVM& m_vm;
  uint32_t m_nNiveau = 0;
  bool m_bPris = false, m_bRefuse = false;
};

}  // namespace

CXSz CVM::szNomFonction(uint32_t nComposant, uint32_t nFonction) {
  CXSz szNom;
  if (CTableComposants* const pclComposants = pclGetComposants(*this)) {
    pclComposants->pszGetNomElement(nComposant, nFonction, szNom);
  }
  return szNom;
}

bool CVM::__bExecuteFonctionComposant(uint32_t nComposant, uint32_t nFonction, uint32_t nSyntaxe,
                                      uint32_t nArguments, uint32_t nOptions) {
  CAppelFonction st;
  st.m_bTrace = m_nDrapeauxTrace & 1;
  st.nComposant = nComposant;
  st.nFonction = nFonction;
  st.nArguments = nArguments;
  st.nOptions = nOptions;
  if (!bTrouveFonction(*this, st)) return false;
  if (nSyntaxe == kChoisit && !bChoisitSyntaxe(*st.pstFonction, nArguments, *this, &m_clErreur, nSyntaxe)) return false;
  if (!__bVerifieSyntaxe(*this, *st.pstFonction, nSyntaxe, nComposant)) return false;
  st.nSyntaxe = nSyntaxe;
  if (!(st.pstFonction->pstSyntaxes[nSyntaxe].nParametres & STSyntaxeFonction::SF_OBJET)) {
    return m_piAppel->nAppelleSyntaxe(this, &st) < kAppelRefuse;
  }
  const SValeurVM& premier = Cellule(nArguments);
  st.pclObjet = premier.stType.wCodeNu() == zqTypeAvancé ? premier.pContenu() : nullptr;
  return m_piAppel->nAppelleSyntaxeObjet(this, &st) < kAppelRefuse;
}

bool CVM::__bAppelleFonctionComposant(uint32_t nComposant, uint32_t nFonction, uint32_t nSyntaxe,
                                      uint32_t nArguments, uint32_t nOptions, CXError* pclErreur) {
  nOptions = pclErreur ? nOptions | kRendErreurNonFatale : nOptions & ~kRendErreurNonFatale;
  if (__bExecuteFonctionComposant(nComposant, nFonction, nSyntaxe, nArguments, nOptions)) return true;
  if (pclErreur && pclErreur != &m_clErreur) pclErreur->Copie(m_clErreur);
  return false;
}

uint32_t CVM::nAppelleSyntaxe(CVM*, CMaillonParcours* pclAppel) {
  auto& st = *static_cast<CAppelFonction*>(pclAppel);
  for (;;) {
    const STSyntaxeFonction& stSyntaxe = st.pstFonction->pstSyntaxes[st.nSyntaxe];
    STInfoAppelFonction stAppel;  // only as many arguments as there are parameters are set
    stAppel.pclVM = this;
    stAppel.nComposant = st.nComposant;
    stAppel.nFonction = st.nFonction;
    stAppel.nSyntaxe = st.nSyntaxe;
    stAppel.nArguments = st.nArguments;
    CArguments arguments;
    if (!arguments.bLie(*this, stSyntaxe, st.nArguments, stAppel.tabArguments)) {
      if (st.nComposant != 0 || st.nFonction != kTrace) {
        m_clErreur.SetFonction(st.pstFonction->pszNom(), st.nSyntaxe);
      }
      return kAppelRefuse;
    }
    if (m_nEtat != kRepos) m_nErreurEnAttente = 0;
    auto& composant = *static_cast<IComposantVM*>(st.piComposant);
    {
      const CVerrouAppel verrou(*this, *st.pstFonction);
      if (verrou.bRefuse()) {
        m_clErreur.SetErreur(1063);
        return kAppelRefuse;
      }
      const CAppelEnCours appel(*this, composant, stAppel);
      reinterpret_cast<EntreeFonction*>(stSyntaxe.pfnEntree)(stAppel, composant, stAppel.tabArguments);
    }
    switch (__nTraiteErreurComposant(*this, *composant.pclGetErreur(), st)) {
      case kEchec:
        return kAppelRefuse;
      case kRappelle:
        continue;
      case kRechargeEtRappelle:  // with the numbers that the function has left
        st.nComposant = stAppel.nComposant;
        st.nFonction = stAppel.nFonction;
        if (!bTrouveFonction(*this, st) ||
            !__bVerifieSyntaxe(*this, *st.pstFonction, st.nSyntaxe, st.nComposant)) {
          return kAppelRefuse;
        }
        continue;
      default:
        return 0;
    }
  }
}
