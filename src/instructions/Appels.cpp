// Calls of procedures and methods. Instructions that seek their target by a key or a name find it once: they
// then become the resolved form of the same length, which has the target's number in its module.

#include "composites/NiveauClasse.h"
#include "elements/CelluleLocale.h"
#include "foundation/Partage.h"
#include "foundation/errors/texts/NomsTypes.h"
#include "instructions/Instruction.h"
#include "platform/threads.h"
#include "project/contexts/ContexteVM.h"

namespace {

enum OpcodeResolu : uint8_t {
  kMethodeResolue = 227,
  kMethodeResolue64 = 79,
  kProcedureResolue = 230,
  kProcedureResolueV7 = 131,
};

/// The number of arguments of the call, which lies above them.
uint32_t nArguments(CVM& vm) {
  const auto nNombre = vm.Cellule().Contenu<uint32_t>();
  if (!vm.bArgumentsPresents(nNombre)) LeveCodeRefuse();
  return nNombre;
}

/// After a failure that the program goes on from, the result is empty.
void Conclut(CVM& vm, bool bFait, bool bResultat) {
  if (!bFait && vm.bEchec() && bResultat) vm.EmpileScalaire(zqInconnu, 0);
}
void Abandonne(CVM& vm, uint32_t nDrapeaux) {
  vm.Depile(nArguments(vm) + 2);
  Conclut(vm, false, nDrapeaux & kAppelResultat);
}

void Appelle(CVM& vm, const STReferenceObjet* pstObjet, STBlocCode* pstBloc, uint32_t nDrapeaux) {
  const uint32_t nNombre = nArguments(vm);
  if (!pstObjet && vm.bAppelleDirect(pstBloc, nDrapeaux)) return;
  const bool bResultat = nDrapeaux & kAppelResultat;
  Conclut(vm, vm.nAppelleProcedure(pstObjet, pstBloc, nNombre, bResultat, nDrapeaux) != kAppelErreur,
          bResultat);
}

SCleCode LitCle(CVM& vm) {
  const auto nObjet = vm.Operande<uint64_t>();
  return {nObjet, vm.Operande<uint32_t>()};
}
const char* LitTexte(CVM& vm) {
  return vm.Contexte().Module().pszTexte(vm.Operande<uint32_t>());
}
const char* LitTexte64(CVM& vm) {
  return vm.Contexte().Module().pszTexte(vm.Operande<uint64_t>());
}
void Ignore(CVM& vm, uint32_t nOctets) {
  if (!pOperandes(vm, nOctets)) LeveCodeRefuse();
}
/// Native code can still call the handler of an instruction that has been resolved since.
bool bResolue(const CVM& vm, OpcodeResolu eOpcode) {
  return vm.pPosition()[-1] == eOpcode;
}

/// Changes an instruction whose operands have all been read into its resolved form, unless another thread may
/// be reading it.
void Resout(CVM& vm, Position pOpcode, const CModuleCode::SCible& stCible, OpcodeResolu eOpcode,
            std::initializer_list<uint32_t> mots = {}) {
  CModuleCode& module = vm.Contexte().Module();
  if (gbMultithread && !module.m_stVerrou.bSeul(platform::thread_id())) return;
  const uint32_t nPosition = pOpcode - module.pCode();
  uint8_t* p = module.pCode() + nPosition + 1;
  const auto Ecrit = [&p](uint32_t nMot) {
    memcpy(p, &nMot, sizeof nMot);
    p += sizeof nMot;
  };
  Ecrit(module.nAjouteCible(stCible));
  for (const uint32_t nMot : mots) Ecrit(nMot);
  module.SetOpcode(nPosition, eOpcode);
}

/// The target of a resolved instruction. Null: error 1134 is set.
const CModuleCode::SCible* pstLitCible(CVM& vm) {
  const CModuleCode::SCible* const pst = vm.Contexte().Module().pstCible(vm.Operande<uint32_t>());
  if (!pst) vm.m_clErreur.SetErreur(1134);
  return pst;
}

/// The object that an instruction before has left for this one.
struct Objet : STReferenceObjet {
  explicit Objet(CVM& vm) : STReferenceObjet(std::exchange(vm.m_stObjetEnAttente, {})) {}
  ~Objet() {
    if (nGenre != GR_AUCUNE) nLibereReference(*this);
  }
  Objet(const Objet&) = delete;
  Objet& operator=(const Objet&) = delete;
};

/// The object as an instance of the class that the method belongs to. False: the error is set.
bool bVoitCommeClasse(CVM& vm, STReferenceObjet& stObjet, CDescriptionClasse& classe) {
  auto* const pstNiveau = static_cast<STNiveauClasse*>(stObjet.pNiveau);
  stObjet.pNiveau = pstNiveau ? pclTrouveBaseParDescription(*pstNiveau, classe) : nullptr;
  if (!stObjet.pNiveau) {
    vm.m_clErreur.SetErreur(2403, "");
    return false;
  }
  CContexteVM* const pclContexte = pclGetContexteClasse(classe);
  if (pclContexte != vm.pclContexteProjet()) vm.m_stEtat.pclContexteRecherche = pclContexte;
  return true;
}

void AppelleResolue(CVM& vm, const CModuleCode::SCible* pstCible, uint32_t nDrapeaux) {
  Objet objet(vm);
  if (pstCible && pstCible->pstBloc->nDrapeaux & kBlocMort) {  // the class has gone with its code
    vm.m_clErreur.SetErreur(1134);
    pstCible = nullptr;
  }
  if (!pstCible || !bVoitCommeClasse(vm, objet, *pstCible->pclClasse)) return Abandonne(vm, nDrapeaux);
  Appelle(vm, &objet, pstCible->pstBloc, nDrapeaux);
}

void LitResolue(CVM& vm, uint32_t nReserves) {
  const CModuleCode::SCible* pstCible = pstLitCible(vm);
  if (pstCible && !pstCible->pclClasse) {  // a procedure's
    vm.m_clErreur.SetErreur(1134);
    pstCible = nullptr;
  }
  Ignore(vm, nReserves);
  const auto nDrapeaux = vm.Operande<uint32_t>();
  Ignore(vm, vm.Operande<uint32_t>());
  AppelleResolue(vm, pstCible, nDrapeaux);
}

/// A method of a class that the code names. All operands have been read.
void AppelleQualifiee(CVM& vm, Position pOpcode, const SCleCode& stCle, const char* pszClasse,
                      uint32_t nGarde, uint32_t nDrapeaux, bool bLarge) {
  Objet objet(vm);
  CContexteVM* const pclProjet = vm.pclContexteProjet();
  CDescriptionClasse* const pclClasse =
      pclProjet ? pclProjet->pclResoutNomQualifie(pszClasse, &vm.m_clErreur) : nullptr;
  if (!pclClasse || !bVoitCommeClasse(vm, objet, *pclClasse)) return Abandonne(vm, nDrapeaux);
  STBlocCode* const pstBloc = vm.pclChercheBlocCodeContexte(stCle);
  if (!pstBloc) {
    vm.m_stEtat.pclContexteRecherche = nullptr;
    vm.m_clErreur.SetErreur(1134);
    return Abandonne(vm, nDrapeaux);
  }
  const uint32_t nLongueur = vm.pPosition() - pOpcode;
  if (bLarge) {
    Resout(vm, pOpcode, {pstBloc, pclClasse}, kMethodeResolue64,
           {0, 0, 0, nGarde, nDrapeaux, nLongueur - 29});
  } else {
    Resout(vm, pOpcode, {pstBloc, pclClasse}, kMethodeResolue, {0, nGarde, nDrapeaux, nLongueur - 21});
  }
  Appelle(vm, &objet, pstBloc, nDrapeaux);
}

void AppelleNommee(CVM& vm, const char* pszMethode, uint32_t nSignature, uint32_t nDrapeaux) {
  const Objet objet(vm);
  nArguments(vm);
  Conclut(vm, vm.nAppelleMethodeReference(objet, pszMethode, nSignature, nDrapeaux),
          nDrapeaux & kAppelResultat);
}

void AppelleCleV7(CVM& vm, uint32_t nDrapeaux) {
  const Position pOpcode = vm.pPosition() - 1;
  STBlocCode* const pstBloc = vm.pclChercheBlocCodeContexte(LitCle(vm));
  if (!pstBloc) {
    vm.m_clErreur.SetErreur(1052);
    return Abandonne(vm, nDrapeaux);
  }
  Resout(vm, pOpcode, {pstBloc, nullptr}, kProcedureResolueV7, {nDrapeaux});
  Appelle(vm, nullptr, pstBloc, nDrapeaux);
}

void AppelleFenetreV7(CVM& vm, bool bResultat) {
  STBlocCode* const pstBloc = vm.pclChercheBlocCodeContexte(LitCle(vm));
  CCelluleLocale fenetre(&vm);
  SValeurVM::Deplace(fenetre, vm.Retire());
  const uint32_t nNombre = nArguments(vm);
  bool bFait = false;
  if (fenetre.stType.wCode == zqReferenceElement && fenetre.pContenu()) {
    bFait = vm.nAppelleProcedureFenetre(*static_cast<CElement*>(fenetre.pContenu()), pstBloc, nNombre,
                                        bResultat, 0);
  } else {
    vm.m_clErreur.SetErreur(1060, "");
    vm.Depile(nNombre + 2);
  }
  fenetre.Libere(&vm);
  Conclut(vm, bFait, bResultat);
}

}  // namespace

void AppelleProcedure(CVM& vm) {
  const CModuleCode::SCible* const pstCible = pstLitCible(vm);
  Ignore(vm, 8);
  const auto nDrapeaux = vm.Operande<uint32_t>();
  if (!pstCible) return Abandonne(vm, nDrapeaux);
  Appelle(vm, nullptr, pstCible->pstBloc, nDrapeaux);
}

Position InstrAppelProcedure(CVM& vm, Position p) {
  const Position pOperandes = p;
  const CModuleCode::SCible* const pstCible = vm.Contexte().Module().pstCible(Lit<uint32_t>(p));
  p += 8;
  const auto nDrapeaux = Lit<uint32_t>(p);
  vm.SetPosition(p);
  if (!pstCible || !bSautPermis(vm, p, 0) || !vm.bAppelleDirect(pstCible->pstBloc, nDrapeaux))
    return Passe<AppelleProcedure>(vm, pOperandes);
  return vm.bMarche() ? Suite(vm, vm.pPosition()) : vm.pPosition();
}

void InstrAppelProcedureCle(CVM& vm) {
  if (bResolue(vm, kProcedureResolue)) return AppelleProcedure(vm);
  const Position pOpcode = vm.pPosition() - 1;
  const SCleCode stCle = LitCle(vm);
  const auto nDrapeaux = vm.Operande<uint32_t>();
  STBlocCode* const pstBloc = vm.pclChercheBlocCodeContexte(stCle);
  if (!pstBloc) {
    vm.m_clErreur.SetErreur(1134);
    return Abandonne(vm, nDrapeaux);
  }
  Resout(vm, pOpcode, {pstBloc, nullptr}, kProcedureResolue);
  Appelle(vm, nullptr, pstBloc, nDrapeaux);
}

void InstrAppelMethodeQualifiee(CVM& vm) {
  const Position pOpcode = vm.pPosition() - 1;
  const SCleCode stCle = LitCle(vm);
  const char* const pszClasse = LitTexte(vm);
  const auto nGarde = vm.Operande<uint32_t>();
  AppelleQualifiee(vm, pOpcode, stCle, pszClasse, nGarde, vm.Operande<uint32_t>(), false);
}
void InstrAppelMethodeQualifieeReserve(CVM& vm) {
  const Position pOpcode = vm.pPosition() - 1;
  const SCleCode stCle = LitCle(vm);
  const char* const pszClasse = LitTexte(vm);
  const auto nGarde = vm.Operande<uint32_t>();
  Ignore(vm, 4);
  AppelleQualifiee(vm, pOpcode, stCle, pszClasse, nGarde, vm.Operande<uint32_t>(), false);
}
void InstrAppelMethodeQualifiee64(CVM& vm) {
  if (bResolue(vm, kMethodeResolue64)) return LitResolue(vm, 16);
  const Position pOpcode = vm.pPosition() - 1;
  const SCleCode stCle = LitCle(vm);
  const char* const pszClasse = LitTexte64(vm);
  const auto nGarde = vm.Operande<uint32_t>();
  Ignore(vm, 12);
  AppelleQualifiee(vm, pOpcode, stCle, pszClasse, nGarde, vm.Operande<uint32_t>(), true);
}
void InstrAppelMethodeQualifieeMots(CVM& vm) {
  if (bResolue(vm, kMethodeResolue64)) return LitResolue(vm, 16);
  const Position pOpcode = vm.pPosition() - 1;
  const SCleCode stCle = LitCle(vm);
  const char* const pszClasse = LitTexte64(vm);
  const auto nMots = vm.Operande<uint8_t>();
  // The resolved form would not fit in fewer bytes.
  if (!nMots) LeveCodeRefuse();
  const auto nGarde = vm.Operande<uint32_t>();
  Ignore(vm, 4 * (nMots - 1));
  AppelleQualifiee(vm, pOpcode, stCle, pszClasse, nGarde, vm.Operande<uint32_t>(), true);
}

void InstrAppelMethodeResolue(CVM& vm) {
  LitResolue(vm, 8);
}
void InstrAppelMethodeResolue64(CVM& vm) {
  LitResolue(vm, 16);
}

void InstrAppelMethodeNommee(CVM& vm) {
  const char* const pszMethode = LitTexte(vm);
  const auto nSignature = vm.Operande<uint32_t>();
  AppelleNommee(vm, pszMethode, nSignature, vm.Operande<uint32_t>());
}
void InstrAppelMethodeNommee64(CVM& vm) {
  const char* const pszMethode = LitTexte64(vm);
  const auto nSignature = vm.Operande<uint32_t>();
  AppelleNommee(vm, pszMethode, nSignature, vm.Operande<uint32_t>());
}
void InstrAppelMethodeNommeeReserve(CVM& vm) {
  const char* const pszMethode = LitTexte64(vm);
  Ignore(vm, 24);
  const auto nSignature = vm.Operande<uint32_t>();
  AppelleNommee(vm, pszMethode, nSignature, vm.Operande<uint32_t>());
}

void InstrAppelConstructeur(CVM& vm) {
  const Objet objet(vm);
  const auto nNiveau = vm.Operande<int32_t>();
  const int32_t nReponse = vm.nAppelleConstructeur(objet, nNiveau, nArguments(vm));
  if (nReponse == kAppelSansEffet) vm.m_clErreur.SetErreur(2408, pszNomClasse(objet));
  Conclut(vm, nReponse == kAppelFait, false);
}

// Code of format 102 and below

void InstrAppelProcedureV7(CVM& vm) {
  const CModuleCode::SCible* const pstCible = pstLitCible(vm);
  const uint32_t nDrapeaux = vm.Operande<uint32_t>() ? +kAppelResultat : 0;
  Ignore(vm, 4);
  if (!pstCible) return Abandonne(vm, nDrapeaux);
  Appelle(vm, nullptr, pstCible->pstBloc, nDrapeaux);
}
void InstrAppelProcedureCleV7(CVM& vm) {
  AppelleCleV7(vm, kAppelResultat);
}
void InstrAppelProcedureCleSansResultatV7(CVM& vm) {
  AppelleCleV7(vm, 0);
}
void InstrAppelProcedureFenetreV7(CVM& vm) {
  AppelleFenetreV7(vm, true);
}
void InstrAppelProcedureFenetreSansResultatV7(CVM& vm) {
  AppelleFenetreV7(vm, false);
}
void InstrAppelProcedureNommeeV7(CVM& vm) {
  const char* const pszProcedure = LitTexte(vm);
  Conclut(vm, vm.bAppelleProcedureParNom(pszProcedure, nArguments(vm), true, 0), true);
}
