/*
 * Calls built-in functions by name on a test machine and compares the value or error that comes
 * back. Where a function reads the state of the run, the test sets that global or VM field through
 * a guard that puts the old value back. The last test goes below the names: it builds call records
 * by hand for two functions defined here, to see how arguments and results pass through
 * nExecuteEntree.
 */
#include "builtins/Assertions.h"
#include "builtins/Entree.h"
#include "foundation/ModePlateforme.h"
#include "host/Application.h"
#include "host/JournalService.h"
#include "host/Timers.h"
#include "interpreter/calls/AppelFonction.h"
#include "support/Machine.h"
#include "support/Programme.h"

namespace {

class Entrees : public testing::Test {
 protected:
  Entrees() {
    programme.procedure("rien").code([](Code& c) { c.op(1); });
  }

  Programme programme;
  // Must stay behind programme, which its initializer uses; members are initialized in the order
  // of their declaration.
  Machine& machine = programme.machine();
};

/// Gives a word another value for a while.
template <class T>
class Pendant {
 public:
  // T is deduced from both arguments, so they must have the same type; hence the casts and typed
  // constants where guards are made. The exchange saves the old value and sets the new one in one
  // step.
  Pendant(T& mot, T valeur) : m_mot(mot), m_avant(std::exchange(mot, valeur)) {}
  // Runs at the end of the scope even when a test returns early. Several guards in one scope are
  // undone in reverse order.
  ~Pendant() { m_mot = m_avant; }

 private:
  T& m_mot;
  T m_avant;
};

}  // namespace

TEST_F(Entrees, ValuesArriveInTheirForms) {
  EXPECT_EQ(machine.fonction("Taille", {"abcd"}), 4);
  // Texts of type 16 count 16-bit units: six bytes make 3, and a surrogate pair makes 2. In type
  // 28 the zero byte counts like any other, and the number 12345 is measured as its five digits.
  EXPECT_EQ(machine.fonction("Length", {Valeur(16, std::string("a\0b\0c\0", 6))}), 3);
  EXPECT_EQ(machine.fonction("Taille", {Valeur(16, std::string("\x3D\xD8\x00\xDE", 4))}), 2);
  EXPECT_EQ(machine.fonction("Taille", {Valeur(28, std::string("a\0b", 3))}), 3);
  EXPECT_EQ(machine.fonction("Taille", {""}), 0);
  EXPECT_EQ(machine.fonction("Taille", {12345}), 5);

  for (const auto& [valeur, nType] : std::vector<std::pair<Valeur, int>>{
           {true, 17}, {5, 3}, {1.5, 8}, {"a", 12}, {5LL, 0}, {Valeur(16, std::string("a\0", 2)), 0}}) {
    EXPECT_EQ(machine.fonction("TypeVariable", {valeur}), nType) << valeur.type;
  }
}

TEST_F(Entrees, ModesOfTheRun) {
  EXPECT_EQ(machine.fonction("EnModeService"), false);
  {
    const Pendant mode(gpclApplication->m_nModeExecution, uint32_t{kExecService | kExecDebogueur});
    EXPECT_EQ(machine.fonction("InServiceMode"), true);
    EXPECT_EQ(machine.fonction("EnModeTest"), true);
    EXPECT_EQ(machine.fonction("EnModeQuarbel"), false);
  }
  // Sets the two bits 0x200 and 0x80, for which the Android and simulator questions answer yes.
  // The web question follows the other word, gnModePlateforme, and so stays false until that is
  // set too.
  const Pendant plateforme(gnModeHote, 0x280u);
  EXPECT_EQ(machine.fonction("EnModeAndroid"), true);
  EXPECT_EQ(machine.fonction("EnModeSimulateur"), true);
  EXPECT_EQ(machine.fonction("EnModePocket"), false);
  EXPECT_EQ(machine.fonction("EnModeWeb"), false);
  const Pendant web(gnModePlateforme, kModeWeb);
  EXPECT_EQ(machine.fonction("EnModeWeb"), true);
}

TEST_F(Entrees, TheTimerThatRuns) {
  EXPECT_EQ(machine.fonction("Timer"), -1);
  // Declared ahead of the guards, so the VM has let go of its address before it ends.
  STTimer stTimer{};
  stTimer.nNumero = 7;
  // The mark and the current object are set together: the mark says what the untyped pointer below
  // is to be read as.
  const Pendant marque(machine.vm().m_nMarqueExecution, 3u);
  const Pendant timer(machine.vm().m_stEtat.pclObjetCourant, static_cast<void*>(&stTimer));
  EXPECT_EQ(machine.fonction("TimerSys"), 7);
}

TEST_F(Entrees, TheProgramRaisesErrors) {
  // Number 1001 is refused with an error of its own, whereas 1000 is stored with its text as a
  // non-fatal error and the call gives no value.
  EXPECT_EQ(machine.fonction("ErreurDéclenche", {1001, "x"}), Erreur(1128));
  EXPECT_EQ(machine.fonction("ErrorThrow", {1000, "too late"}), Valeur());
  EXPECT_EQ(machine.vm().m_clErreurNonFatale.m_nErreur, 1000u);
  EXPECT_STREQ(machine.vm().m_clErreurNonFatale.m_pszMessage, "too late");
}

TEST_F(Entrees, AssertionsAreSwitched) {
  // The answer is the state before the call, and a call without argument changes nothing. The
  // calls therefore depend on their order: on, asked, off.
  EXPECT_EQ(machine.fonction("dbgActiveAssertion", {true}), false);
  EXPECT_EQ(machine.fonction("dbgActiveAssertion"), true);
  EXPECT_EQ(machine.fonction("dbgActiveAssertion", {false}), true);
  EXPECT_FALSE(gbAssertions);
}

TEST_F(Entrees, ServiceEventLog) {
  struct Journal final : IJournalService {
    void Reserve0() override {}
    void Reserve1() override {}
    void Ecrit(uint32_t nType, uint32_t nCategorie, const char* pszTexte) override {
      lignes += std::to_string(nType) + " " + std::to_string(nCategorie) + " " + pszTexte + "\n";
    }
    std::string lignes;
  } journal;
  // Without a service attached the call does nothing and is no error.
  EXPECT_EQ(machine.fonction("ServiceEcritEvénementJournal", {"nobody listens"}), Valeur());
  // The slot is an untyped pointer read back as IJournalService*, so the address has to be that of
  // the interface and not just of the object.
  const Pendant ecoute(gpclApplication->m_piJournalService,
                       static_cast<void*>(static_cast<IJournalService*>(&journal)));
  machine.fonction("ServiceEcritEvénementJournal", {"a"});
  machine.fonction("ServiceWriteEventLog", {"b", 1});
  // Categories 0 and 101 are written as 1, while 100 is kept. Left out, the type is 4 and the
  // category 1, as the first line shows.
  for (const int nCategorie : {0, 100, 101}) machine.fonction("ServiceWriteEventLog", {"c", 2, nCategorie});
  EXPECT_EQ(journal.lignes, "4 1 a\n1 1 b\n2 1 c\n2 100 c\n2 1 c\n");
}

TEST_F(Entrees, WhatIsNotBuiltIsNotAvailable) {
  EXPECT_EQ(machine.fonction("ListeInfo", {1, 1}), Erreur(5005));
  EXPECT_EQ(machine.fonction("__EmplacementLibre__1__"), Valeur());
}

// Functions of the test itself, called as the machine calls all others.

namespace {

// One code ahead of the parameter, the parameter's own code and the closing zero; the syntax
// counts 1 for these three. Code 0x804D takes numbers as well as texts.
constexpr uint32_t kRendTexte[] = {0x4B, 0x804D, 0};
uint32_t RendTexte(STInfoAppelFonction& stAppel, IComposantVM& composant, void** ppArguments) {
  return nExecuteEntree<kRendTexte>(
      +[](SAppelMoteur&, const STexteType& texte) { return texte; }, stAppel, composant, ppArguments);
}

constexpr uint32_t kRendEntier[] = {8, 8, 0};
/// Its argument is an error that it leaves.
uint32_t RendEntier(STInfoAppelFonction& stAppel, IComposantVM& composant, void** ppArguments) {
  return nExecuteEntree<kRendEntier>(
      +[](SAppelMoteur& appel, uint32_t nErreur) {
        // The function still returns 5, so the caller can see whether the result outlives what was
        // left here.
        if (nErreur) appel.erreur.SetErreur(nErreur);
        return 5;
      },
      stAppel, composant, ppArguments);
}

}  // namespace

TEST_F(Entrees, TextsKeepTheirKindAndResultsSurviveWarnings) {
  CProxyComposant composant;
  const auto Appelle = [&](EntreeFonction& entree, const uint32_t* pnSignature, const Valeur& argument) {
    CVM& vm = machine.vm();
    const STSyntaxeFonction stSyntaxe{reinterpret_cast<void*>(&entree), 0, pnSignature, 1};
    const STFonctionComposant stFonction{"Essai", "Trial", 0x10000, 0, 0, 1, &stSyntaxe};
    CAppelFonction stAppel;
    stAppel.nComposant = stAppel.nFonction = stAppel.nSyntaxe = 0;
    stAppel.piComposant = static_cast<IComposantVM*>(&composant);
    stAppel.pstFonction = &stFonction;
    stAppel.nArguments = 1;
    stAppel.nOptions = 0;
    // The result's cell lies under the argument. After the call it is the second from the top,
    // hence Cellule(2), and both cells are dropped once the result is copied.
    vm.EmpileScalaire(0, 0);
    argument.EcritDans(*vm.pSommet());
    vm.Empile();
    const bool bFait = vm.nAppelleSyntaxe(&vm, &stAppel) < kAppelRefuse;
    const Valeur resultat(vm.Cellule(2));
    vm.Depile(2);
    // The call must be refused exactly when a real error is left. A warning does not count as one,
    // and is cleared here so that it cannot reach the next call.
    EXPECT_EQ(bFait, !vm.m_clErreur.bErreur());
    vm.m_clErreur.Vide();
    return resultat;
  };
  for (const Valeur& texte :
       {Valeur("é"), Valeur(16, std::string("\x3D\xD8\x00\xDE", 4)), Valeur(28, "ab")}) {
    EXPECT_EQ(Appelle(RendTexte, kRendTexte, texte), texte);
  }
  EXPECT_EQ(Appelle(RendTexte, kRendTexte, 12), "12");
  EXPECT_EQ(Appelle(RendEntier, kRendEntier, 0), 5);
  EXPECT_EQ(Appelle(RendEntier, kRendEntier, 1168), 5);         // a warning
  EXPECT_EQ(Appelle(RendEntier, kRendEntier, 1128), Valeur());  // an error
}
