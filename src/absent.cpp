// What the headers declare and the engine can't do yet: it fails with the engine's own error, which names the
// operation. All bodies here are weak. They give way by themselves as soon as the real ones exist; this file
// goes when the last one does.

#include "composites/NiveauClasse.h"
#include "composites/Tableau.h"
#include "elements/RubriqueQD.h"
#include "elements/VariableNative.h"
#include "elements/WrapperObjet.h"
#include "foundation/errors/Error.h"
#include "host/Application.h"
#include "host/modules/GestionnaireModules.h"
#include "host/settings/FichierParametres.h"
#include "instructions/Instruction.h"
#include "interpreter/VMSecondaire.h"
#include "interpreter/calls/AppelsHote.h"
#include "interpreter/calls/RechercheProcedure.h"
#include "interpreter/errors/InfoErreur.h"
#include "interpreter/errors/Traitement.h"
#include "interpreter/threads/ContexteThreadExec.h"
#include "interpreter/threads/ThreadsLangage.h"
#include "project/contexts/Collections.h"
#include "project/contexts/ContexteVM.h"
#include "values/operators/Objets.h"
#include "values/storage/Stockage.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

namespace {

// Absente serves the members of CVM, which have a machine to report to. SignaleAbsence runs first;
// if it comes back, the caller gets an empty result of its own type, so a stub needs no return
// value written out for it.
template <class T>
T Absente(CVM* pclVM, const char* pszNom) {
  // The name is the text that the macros make with #, a string literal, so the pointer stays valid
  // however long the report keeps it.
  pclVM->SignaleAbsence(pszNom);
  // T() is zero for a number, false for bool and null for a pointer. For void it is a valid
  // expression of type void, so operations without a result use the same template. A result type
  // that is a reference or has no default constructor would not compile here.
  return T();
}

/// Where no machine is at hand: the run loop catches it.
[[noreturn]] void Leve(const char* pszNom) {
  // The absent name travels as developer text beside error 1001. The object is thrown by value, so
  // a handler has to catch CXError. Because the function is [[noreturn]], the bodies made by
  // ABSENTE may have any result type, even one without a default constructor, and still need no
  // return statement.
  CXError erreur(1001);
  erreur.AjouteInfoDevTexte(pszNom);
  throw erreur;
}

}  // namespace

// Nom may be qualified, and #Nom keeps the qualification: ABSENTE(void, CVM::RendDonnees, ...)
// throws with the text "CVM::RendDonnees". The parameter list must match the header exactly. For a
// member a difference fails to compile, but for a free function it silently defines another
// overload, and the declared one stays undefined. Overloads share one text, so the two
// ConstruitNomCompletObjet can't be told apart by the message.
#define ABSENTE(Resultat, Nom, ...)        \
  [[gnu::weak]] Resultat Nom __VA_ARGS__ { \
    Leve(#Nom);                            \
  }

// Instructions
#define Simple(pfn)                 \
  [[gnu::weak]] void pfn(CVM& vm) { \
    vm.SignaleAbsence(#pfn);        \
  }
// A handler of this form gets its position as a parameter, so it stores p in the machine before it
// reports; otherwise the report would find the machine at an older position. The position is read
// back from the machine afterwards and not taken from p, so that a change made during the report
// counts. Simple needs neither step, as its handlers take and return no position.
#define Directe(pfn)                                \
  [[gnu::weak]] Position pfn(CVM& vm, Position p) { \
    vm.SetPosition(p);                              \
    vm.SignaleAbsence(#pfn);                        \
    return vm.pPosition();                          \
  }
// Each table entry names its form in the second column, and that word is expanded as a macro: an
// entry with Directe as Forme and pfn as its handler becomes Directe(pfn). Opcode and further
// columns are dropped. A handler may be listed only once across both tables, since a second entry
// would define the same function again.
#define INSTRUCTION(nOpcode, Forme, pfn, ...) Forme(pfn)
#include "instructions/Instructions.def"
// This table has exactly three columns, so the macro takes no further ones, and an entry with a
// fourth would not compile. The forms are those defined above, so a handler from here reports its
// absence in the same way as one from the first table.
#define INSTRUCTION(nOpcode, Forme, pfn) Forme(pfn)
#include "instructions/InstructionsV7.def"

// Operations of the machine and its other interfaces
#define OPERATION(nPosition, Resultat, Nom, Arguments) \
  [[gnu::weak]] Resultat CVM::Nom Arguments {          \
    return Absente<Resultat>(this, #Nom);              \
  }
// Reserved positions have no function behind them, so they expand to nothing. OPERATION ignores
// its position as well: the stubs are bound by name alone, and the order of the table has no
// influence here.
#define RESERVE(nPosition)
#include "interpreter/VMOperations.def"

// The same body as OPERATION, for members that are written out below instead of coming from a
// table. The macro adds CVM:: itself, so Nom must be given bare, and the report names it without
// its class, unlike the members defined through ABSENTE.
#define SERVICE(Resultat, Nom, ...)             \
  [[gnu::weak]] Resultat CVM::Nom __VA_ARGS__ { \
    return Absente<Resultat>(this, #Nom);       \
  }
// The parameters are unnamed, so no stub can write to what a pointer leads to. If the report
// returns, DecritPosition leaves its text untouched, the three property and syntax calls answer 0,
// and bChercheVariableParNom below answers false without setting its CElement*.
SERVICE(void, DecritPosition, (CXSz*))
SERVICE(uint32_t, nAppelleSyntaxeObjet, (CVM*, CMaillonParcours*))
SERVICE(uint32_t, nLitProprieteObjet, (CVM*, CMaillonParcours*))
SERVICE(uint32_t, nEcritProprieteObjet, (CVM*, CMaillonParcours*))

// Services of the machine
SERVICE(bool, bChercheVariableParNom, (const char*, CElement**, uint32_t))
SERVICE(void, __TraiteToucheEnAttente, ())
ABSENTE(CQDCallback*, CVM::pclPrendDonnees, (void*, void*, void*))
ABSENTE(void, CVM::RendDonnees, (CQDCallback*))

// Elements
#define ABSTRAITE(nPosition, Resultat, Nom, Arguments)
#define CONSTANTE(nPosition, Resultat, Nom, Arguments, Reponse)
#define COMPTE(nPosition, Resultat, Nom, Arguments)
#define DEFAUT(nPosition, Resultat, Nom, Arguments) ABSENTE(Resultat, CElement::Nom, Arguments)
#include "elements/ElementOperations.def"

ABSENTE(CElement*, CVariable::pclGetSousElementIndice,
        (stIndicesTableau * pstIndices, CVM* pclVM, CXError* pclErreur))
ABSENTE(CElement*, CVariable::pclGetMembre, (const char* pszNom, CVM* pclVM, CXError* pclErreur))
ABSENTE(CElement*, CVariable::pclGetProprieteValeur,
        (STDesignationPropriete * pstPropriete, CVM* pclVM, CXError* pclErreur))
ABSENTE(int32_t, CVariable::bSetValeurIndice,
        (const SValeurVM* pclValeur, stIndicesTableau* pstIndices, CVM* pclVM, CXError* pclErreur))
ABSENTE(int32_t, CVariable::bGetValeurIndice,
        (SValeurVM * pclValeur, stIndicesTableau* pstIndices, CVM* pclVM, CXError* pclErreur))
ABSENTE(int32_t, CVariable::bCreeInstance, (STReferenceObjet * pstObjet, CVM* pclVM, CXError* pclErreur))
ABSENTE(int32_t, CVariable::bCreeInstanceIndice,
        (STReferenceObjet * pstObjet, stIndicesTableau* pstIndices, CVM* pclVM, CXError* pclErreur))
ABSENTE(int32_t, CVariable::bAppliqueOperation, (CCallbackConteneur * pclOperation))
ABSENTE(int32_t, CVariable::pGetAdresse, (void** ppAdresse, uint32_t nMot))
ABSENTE(CAccesseur*, CVariable::pclCreeAccesseur, (void* pstChemin, uint32_t nMot1, uint32_t nMot2))
ABSENTE(int32_t, CVariable::bSauveBuffer,
        (void* piOctets, void* pSerialiseur, CVM* pclVM, CXError* pclErreur, int32_t* pnForme))
ABSENTE(int32_t, CVariable::bChargeBuffer,
        (void* piOctets, void* pSerialiseur, CVM* pclVM, CXError* pclErreur, int32_t* pnForme))
ABSENTE(int32_t, CVariable::nEcritEtat, (CXSerialBuffer * pclTampon))
ABSENTE(int32_t, CVariable::nLitEtat, (CXSerialBuffer * pclTampon))
ABSENTE(int32_t, CVariable::__bGetPropriete, (SValeurVM & valeur, CVM* pclVM, CXError* pclErreur))
ABSENTE(int32_t, CVariable::__bSetPropriete, (const SValeurVM& valeur, CVM* pclVM, CXError* pclErreur))
ABSENTE(void, DetacheElement, (CVarInterfaceExterne*))

ABSENTE(CXObjetEnregistre*, pstGetSeuleProcedure, (void*))
ABSENTE(CWrapperObjet*, pclGetWrapperObjet, (IObjetNatif*))
ABSENTE(CElement*, pclCreeRubriqueCopie, (IRubriqueQD&, int32_t, CXError*))

// Arrays
ABSENTE(CTableau*, pclCreeTableauDimensionne, (CVM&, const STypeVM&, std::span<const int32_t>))
ABSENTE(uint32_t, nGetTailleElement, (const CTableau&))
ABSENTE(void*, pGetAdresseElementTableau, (CTableau&, std::span<const int32_t>, int32_t, CVM&, CXError*))

// Code and frames
ABSENTE(void, CContexteExecution::pGetDescriptionOrigine, (void*))
ABSENTE(const char*, CTraitementNumerote::pszGetNom, ())

// Classes, windows and threads, as calls need them
ABSENTE(bool, bDeriveDe, (const CDescriptionClasse&, const CDescriptionClasse&))
ABSENTE(STBlocCode*, pclGetConstructeur, (CDescriptionClasse&))
ABSENTE(STBlocCode*, pclGetDestructeur, (CDescriptionClasse&))
ABSENTE(CContexteVM*, pclGetContexteClasse, (CDescriptionClasse&))
ABSENTE(bool, bDemandeContexteBase, (CDescriptionClasse&))
ABSENTE(bool, bLieInstance, (const STReferenceObjet&, CVM&))
ABSENTE(STBlocCode*, pclTrouveMethode, (STReferenceObjet&, const char*, uint32_t, CXError*))
ABSENTE(bool, bChercheMethodeClasse, (CDescriptionClasse&, const char*, SMethodeClasse&))
ABSENTE(bool, bLibereReferencesMembres, (STReferenceObjet&, CVM&))
ABSENTE(CDescriptionClasse*, CContexteVM::pclResoutNomQualifie, (const char*, CXError*))
ABSENTE(CVM*, pclGetVMElement, (CElement&))
ABSENTE(void, ConstruitNomCompletObjet, (CElement&, CXSz&))
ABSENTE(void, ConstruitNomCompletObjet, (IObjetModule&, CXSz&))

// Reports and references
ABSENTE(int32_t, nLibereReference, (STReferenceObjet&))
ABSENTE(void, TermineParcoursFichier, (CVM&, stParcours&, bool))
ABSENTE(void, CopieReferenceObjet, (const STReferenceObjet&, STReferenceObjet&))
ABSENTE(bool, bGetDonneesInstance, (const STReferenceObjet&, CQDCallback**, CXError*))

// Contexts and their libraries
ABSENTE(bool, CContexteVM::bOuvreAnalyse, (CQDCallback*, CXError*))
ABSENTE(bool, CContexteVM::bRestaureEtat, (CXSerialBuffer*, CXError*))
ABSENTE(bool, CContexteVM::bRestaureEtatPartage, (CXSerialBuffer*, CXError*))
ABSENTE(bool, CContexteVM::bSauveEtat, (CXSerialBuffer*, CXError*))
ABSENTE(bool, CContexteVM::bSauveEtatPartage, (CXSerialBuffer*, CXError*))
ABSENTE(bool, COrigine::bRestaure, (CXSerialBuffer*, CXError*))
ABSENTE(bool, COrigine::bSauve, (CXSerialBuffer*, CXError*))

// The host
ABSENTE(void*, CApplication::PrepareIndexBibliotheque, (void*))
ABSENTE(void, CApplication::SetDossierWeb, (const char*))
ABSENTE(void, CApplication::SetNomApplication, (const char*))
ABSENTE(void, CApplication::SetSansPremierElement, (uint32_t))
ABSENTE(int32_t, CApplication::bArreteProjet, (uint32_t))
ABSENTE(int32_t, CApplication::bDemarreModeWeb, (void*, uint32_t, CXError*, uint32_t))
ABSENTE(int32_t, CApplication::bDemarreModeWebDefaut, (void*, CXError*))
ABSENTE(int32_t, CApplication::bDemarreProjetHeberge, (const char*, CXError*))
ABSENTE(int32_t, CApplication::bDemarreProjetPrincipal, (const char*, const char*, CXError*))
ABSENTE(int32_t, CApplication::bLanceProjet, (CXError*))
ABSENTE(int32_t, CApplication::bOuvreCanalDebogueur, (const char*, uint32_t))
ABSENTE(int32_t, CApplication::bSetParametreWeb, (uint32_t, uint32_t))
ABSENTE(int32_t, CApplication::nChargePartieExecutionInterface, (void*, CXError*))
ABSENTE(void*, CApplication::nChercheCodeElement, (uint32_t))
ABSENTE(int32_t, CApplication::nCompileCode, (void*, void*))
ABSENTE(uint32_t, CApplication::nGetLanguesProjet, (uint32_t*, uint32_t))
ABSENTE(CXError*, CApplication::pclChargePartieExecutionDemande, (void*))
ABSENTE(void*, CApplication::pclGetListeElements, (uint32_t, uint32_t))
ABSENTE(void*, CApplication::pclResoutElement, (const char*))
ABSENTE(bool, CContexteApplication::bOuvreAnalyse, (CQDCallback*, CXError*))
ABSENTE(uint32_t, CContexteApplication::nGetPropriete, (uint32_t))
ABSENTE(int32_t, CTraceApplication::StartAudit, (const char*, uint32_t, CXError*, CVM*))
ABSENTE(int32_t, CTraceApplication::StartLog, (const char*, uint32_t, CXError*))

// Component modules
