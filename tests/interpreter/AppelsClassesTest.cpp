/*
 * Checks calls that leave the plain path: methods, constructors and destructors of objects, code
 * of another machine or a window, comparison by a procedure, and lookup by name. Small
 * replacements for the class and object functions answer from a hand-built CDescriptionClasse and
 * count references and name lookups. The Classes fixture builds a derived object over a base,
 * hands it to the machine as the waiting object, and checks after each test that no reference is
 * left. The other tests push the cells of a call themselves and compare the stack with its base
 * afterwards.
 */
#include "composites/NiveauClasse.h"
#include "elements/Variable.h"
#include "foundation/records/ObjetEnregistre.h"
#include "interpreter/calls/RechercheProcedure.h"
#include "project/code/ContexteExecution.h"
#include "support/Machine.h"
#include "support/Programme.h"

/// A class as calls see it.
class CDescriptionClasse {
 public:
  STBlocCode* constructor = nullptr;
  STBlocCode* destructor = nullptr;
  STBlocCode* method = nullptr;
  CContexteVM* context = nullptr;
};

namespace {
// Shared by the replacements below and the fixture. references must be back at 0 when a test ends,
// and resolutions is reset by the test that reads it.
int references, resolutions;
CDescriptionClasse* named;
}  // namespace

// Stand-ins for classes and objects.
[[gnu::weak]] void CopieReferenceObjet(const STReferenceObjet& source, STReferenceObjet& target) {
  target = source;
  ++references;
}
[[gnu::weak]] int32_t nLibereReference(STReferenceObjet& reference) {
  // The caller's reference is emptied as well as counted down, so a second release through the
  // same variable would still lower the count and show up in TearDown.
  reference = {};
  return --references;
}
[[gnu::weak]] bool bGetDonneesInstance(const STReferenceObjet&, CQDCallback**, CXError*) {
  return true;
}
[[gnu::weak]] STBlocCode* pclGetConstructeur(CDescriptionClasse& classe) {
  return classe.constructor;
}
[[gnu::weak]] STBlocCode* pclGetDestructeur(CDescriptionClasse& classe) {
  return classe.destructor;
}
[[gnu::weak]] CContexteVM* pclGetContexteClasse(CDescriptionClasse& classe) {
  return classe.context;
}
[[gnu::weak]] bool bDemandeContexteBase(CDescriptionClasse&) {
  return false;
}
[[gnu::weak]] bool bLibereReferencesMembres(STReferenceObjet&, CVM&) {
  return true;
}
[[gnu::weak]] STBlocCode* pclTrouveMethode(STReferenceObjet& reference, const char* name, uint32_t,
                                           CXError* error) {
  // The search looks at the level that the reference points to and does not walk on to the base,
  // so a test that calls by name must set the method on that level's class.
  const auto* const level = static_cast<STNiveauClasse*>(reference.pNiveau);
  if (strcmp(name, "Method") == 0) return level->pclClasse->method;
  error->SetErreur(2404, name, "Class");
  return nullptr;
}
[[gnu::weak]] CDescriptionClasse* CContexteVM::pclResoutNomQualifie(const char* name, CXError* error) {
  // Failed lookups count too. The single name known here is Class, which stands for whatever named
  // points to.
  ++resolutions;
  if (strcmp(name, "Class") == 0) return named;
  error->SetErreur(2411, name);
  return nullptr;
}

namespace {
/// A window or one of its controls, with the machine that runs its code.
struct Window final : CElement {
  explicit Window(CVM* vm) : vm(vm) {}
  int32_t eGetGenreElement() override { return GE_PROPRIETE_CHAMP; }
  uint16_t wGetTypeValeur() override { return 0; }
  const char* pszGetNom() override { return "W"; }
  CElement* pclClone() override { return nullptr; }
  void Detruit(uint32_t) override {}
  CVM* vm;
};
}  // namespace

[[gnu::weak]] CVM* pclGetVMElement(CElement& element) {
  // The cast is unchecked: an element that reaches this function must be a Window. Its machine may
  // be null, which the tests use for a window that has none.
  return static_cast<Window&>(element).vm;
}
[[gnu::weak]] void ConstruitNomCompletObjet(CElement&, CXSz& name) {
  name.Affecte("W.Field");
}

namespace {

struct Classes : testing::Test {
  /// An object of a class that has another one as its base.
  STReferenceObjet object() {
    // The new reference is counted here because its taker owns it. Whoever receives the object,
    // the machine or the test, has to release it through nLibereReference.
    ++references;
    return {GR_INSTANCE, this, &derived, &levels[0]};
  }
  void define(Programme& p) {
    // Both classes share the programme's context, so that their code is found there. The procedure
    // m must exist before this is called.
    for (CDescriptionClasse* const one : {&base, &derived}) one->context = &p.contexte();
    base.method = base.constructor = &p.bloc("m");
    named = &base;
  }
  void TearDown() override { EXPECT_EQ(references, 0); }

  CDescriptionClasse base, derived;
  // The first level is the derived class and points to the second; the second is the base and
  // points back. The levels hold addresses within the fixture, so the object lives no longer than
  // the test.
  STNiveauClasse levels[2] = {{&derived, nullptr, &levels[1], 1}, {&base, &levels[0], nullptr, 0}};
};

TEST_F(Classes, MethodsAreResolvedOnce) {
  // Calls that name a class and a key are rewritten in place to a resolved opcode, such as 226 to
  // 227 or 91 to 79. Calls that give a method's name keep their opcode, because the method depends
  // on the object at hand.
  const struct {
    int version;
    uint8_t opcode, resolved;
    void (*operands)(Code&);
  } cases[] = {
      {300, 226, 227, [](Code& c) { c.cle("m").texte("Class").u32(1).u32(2); }},
      {300, 251, 227, [](Code& c) { c.cle("m").texte("Class").u32(1).u32(9).u32(2); }},
      {500, 78, 79, [](Code& c) { c.cle("m").texte("Class").u32(1).octets(std::string(12, 'r')).u32(2); }},
      {500, 91, 79, [](Code& c) { c.cle("m").texte("Class").u8(1).u32(1).u32(2); }},
      {500, 91, 79, [](Code& c) { c.cle("m").texte("Class").u8(3).u32(1).u32(1).u32(1).u32(2); }},
      {300, 229, 229, [](Code& c) { c.texte("Method").u32(0).u32(2); }},
      {500, 18, 18, [](Code& c) { c.texte("Method").u32(0).u32(2); }},
      {500, 105, 105, [](Code& c) { c.texte("Method").octets(std::string(24, 'r')).u32(0).u32(2); }},
  };
  for (const auto& test : cases) {
    Programme p(test.version);
    p.procedure("m").parametre("n", 8).code([](Code& c) { c.lis("n").entier(2).op(136).renvoie(); });
    p.procedure("f").code([&](Code& c) {
      // The stack holds room for the result, the argument 21 and the argument count 1. m doubles
      // its argument, hence 42.
      c.vide().entier(21).entier(1).op(test.opcode);
      test.operands(c);
      c.renvoie();
    });
    define(p);
    // The calls by name begin at the derived level, so that class must have the method as well.
    derived.method = base.method;
    resolutions = 0;
    for (int i = 0; i < 3; ++i) {
      // A call uses up the waiting object, so it has to be set again before the next one.
      p.machine().vm().m_stObjetEnAttente = object();
      EXPECT_EQ(p.appelle("f"), 42) << int{test.opcode};
    }
    // Three runs may look the class up once at most; calls by method name do not look it up at
    // all.
    EXPECT_LE(resolutions, 1);
    // The call's opcode sits at offset 11: one byte for vide and five for each of the two entier.
    EXPECT_EQ(p.bloc("f").pclModule.load()->pCode()[11], test.resolved);
    EXPECT_EQ(p.appelle("f"), Erreur(2403));  // without an object
  }
}

TEST_F(Classes, AFailedResolutionIsTriedAgain) {
  Programme p(300);
  p.procedure("m").code([](Code& c) { c.entier(1).renvoie(); });
  // Three ways to fail: a class nobody knows gives 2411, a known class with a key that no
  // procedure has gives 1134, and an unknown method gives 2404.
  p.procedure("class").code(
      [](Code& c) { c.vide().entier(0).op(226).cle("m").texte("Nobody").u32(0).u32(2).renvoie(); });
  p.procedure("code").code(
      [](Code& c) { c.vide().entier(0).op(226).u64(1).u32(1).texte("Class").u32(0).u32(2).renvoie(); });
  p.procedure("method").code(
      [](Code& c) { c.vide().entier(0).op(229).texte("Nothing").u32(0).u32(2).renvoie(); });
  define(p);
  for (const auto& [name, error] : {std::pair("class", 2411), {"code", 1134}, {"method", 2404}}) {
    p.machine().vm().m_stObjetEnAttente = object();
    EXPECT_EQ(p.appelle(name), Erreur(error));
    // A failed call must still drop the waiting object and its reference, or a later call would
    // run on the wrong object.
    EXPECT_EQ(p.machine().vm().m_stObjetEnAttente.nGenre, GR_AUCUNE);
    EXPECT_GE(p.bloc(name).pclModule.load()->pCode()[6], 226);
    // The context to search in is cleared as well; left set, it would steer the next lookup into
    // the class's context.
    EXPECT_EQ(p.machine().vm().m_stEtat.pclContexteRecherche, nullptr);
  }
}

TEST_F(Classes, ConstructorsAndDestructorsRunByLevel) {
  Programme p;
  p.procedure("m").parametre("n", 8).code([](Code& c) { c.lis("n").entier(0).op(137).fin(); });
  p.procedure("d").code([](Code& c) { c.op(2); });
  p.procedure("nothing").code([](Code& c) { c.fin(); });
  // The operand of opcode 67 picks the level: -1 is the object's own class and 0 is its base.
  p.procedure("own").code([](Code& c) { c.vide().entier(0).entier(1).op(67).u32(-1).entier(1).renvoie(); });
  p.procedure("base").code([](Code& c) { c.vide().entier(0).entier(1).op(67).u32(0).entier(1).renvoie(); });
  define(p);
  CVM& vm = p.machine().vm();
  vm.m_stObjetEnAttente = object();
  EXPECT_EQ(p.appelle("own"), Erreur(2408));  // the derived class has none
  vm.m_stObjetEnAttente = object();
  // 1085 comes from the division by zero in m, which proves that the base's constructor was the
  // one that ran.
  EXPECT_EQ(p.appelle("base"), Erreur(1085));
  base.constructor = &p.bloc("nothing");
  vm.m_stObjetEnAttente = object();
  EXPECT_EQ(p.appelle("base"), 1);

  STReferenceObjet one = object();
  // Neither class has a destructor yet, and that counts as success.
  EXPECT_TRUE(vm.AppelleDestructeurs(one));
  base.destructor = &p.bloc("d");
  // The destructor fails on its opcode, yet the answer is still true. The error is found on the
  // thread, and the machine is left stopped.
  EXPECT_TRUE(vm.AppelleDestructeurs(one));
  EXPECT_EQ(p.machine().thread().m_stArret.clErreur.m_nErreur, 1001u);
  EXPECT_EQ(vm.m_nEtat, kArret);  // nobody has taken its error
  // Running destructors does not release the object; the test still owns its reference.
  nLibereReference(one);
}

TEST(OtherMachines, RunTheCodeOfTheirContext) {
  Programme p, q;
  q.procedure("g").parametre("n", 8, Procedure::kParReference).code([](Code& c) {
    c.op(216).variable("n").lis("n").renvoie();
  });
  q.procedure("fails").code([](Code& c) { c.fin(); });
  CVM& vm = p.machine().vm();
  CVM* const other = &q.machine().vm();
  // Ties the second machine to the first one's thread, so that a call into this context can find a
  // machine to run on.
  q.contexte().AjouteVMPourCle(*other, p.machine().thread());
  const auto call = [&](const char* name, int32_t arguments) {
    vm.EmpileScalaire(0, 0);
    for (int32_t i = 0; i < arguments; ++i) vm.EmpileScalaire(8, 41);
    vm.EmpileScalaire(8, arguments);
    // This has to be set before each call, since the call clears it.
    vm.m_stEtat.pclContexteRecherche = &q.contexte();
    return vm.nAppelleProcedure(nullptr, &q.bloc(name), arguments, true, 0);
  };
  EXPECT_EQ(call("g", 1), kAppelFait);
  // The argument 41 crosses to the other machine, is incremented there, and the result comes back
  // on the caller's stack.
  EXPECT_EQ(Valeur(vm.Cellule()), 42);
  vm.Depile();
  EXPECT_EQ(call("fails", 0), kAppelErreur);
  EXPECT_EQ(vm.m_clErreur.m_nErreur, 1005u);
  EXPECT_EQ(call("g", 0), kAppelErreur);
  EXPECT_EQ(vm.m_clErreur.m_nErreur, 1003u);
  vm.EmpileScalaire(0, 0);
  EXPECT_FALSE(vm.bAppelleProcedureEntier(&q.contexte(), "nobody", 0, false));
  EXPECT_EQ(vm.m_stEtat.pclContexteRecherche, nullptr);
  // Failed calls must clean up too: neither machine may keep a cell, including the room for the
  // result pushed before the lookup of nobody.
  for (const CVM* const one : {&vm, other}) EXPECT_EQ(one->pSommet(), one->m_pBase);
  EXPECT_EQ(other->m_nGenresEmpiles, 0u);
  q.contexte().__LibereObjets();
}

TEST(Windows, RunTheirProceduresOnTheirOwnMachine) {
  Programme p(102), unrelated;
  p.procedure("g").conteneur("W").parametre("n", 8).code(
      [](Code& c) { c.op(216).variable("n").lis("n").renvoie(); });
  Machine own(p);
  Window window(&own.vm()), none(nullptr), foreign(&unrelated.machine().vm());
  p.machine().thread().AddRef();
  // The second machine joins the first one's thread. The reference is added before the swap, and
  // the thread it had before is released after it.
  std::exchange(own.vm().m_pclThread, &p.machine().thread())->Release();
  CVM& vm = p.machine().vm();
  const auto call = [&](CElement& element, const char* name) {
    vm.EmpileScalaire(0, 0);
    vm.EmpileScalaire(8, 41);
    vm.EmpileScalaire(8, 1);
    // A failure takes the result's cell, the argument and the count off the stack; a success
    // leaves just the result for the caller to remove.
    if (vm.nAppelleProcedureQualifiee(element, name, 1, true, 0) == kAppelErreur) {
      EXPECT_EQ(vm.pSommet(), vm.m_pBase);
      return Erreur(vm.m_clErreur.m_nErreur);
    }
    const Valeur result(vm.Cellule());
    vm.Depile();
    return result;
  };
  EXPECT_EQ(call(window, "g"), 42);
  EXPECT_EQ(call(window, "h"), Erreur(1027));
  EXPECT_EQ(call(none, "g"), Erreur(1131));
  // Another thread's machine only lends its variables, and only inside the project.
  Machine beside(p);
  window.vm = &beside.vm();
  EXPECT_EQ(call(window, "g"), 42);
  // Each of the two calls takes two cells, the room for its result and an argument count of 0.
  for (int i = 0; i < 4; ++i) vm.EmpileScalaire(0, 0);  // two calls without arguments
  EXPECT_FALSE(vm.nAppelleProcedureFenetre(none, &p.bloc("g"), 0, false, 0));
  EXPECT_EQ(vm.m_clErreur.m_nErreur, 1060u);
  EXPECT_FALSE(vm.nAppelleProcedureFenetre(foreign, &p.bloc("g"), 0, false, 0));
  EXPECT_EQ(vm.m_clErreur.m_nErreur, 1141u);
}

TEST(Comparisons, CallAProcedureOfTheProgram) {
  Programme p;
  p.procedure("less").parametre("a", 8).parametre("b", 8).code(
      [](Code& c) { c.lis("a").lis("b").op(135).renvoie(); });
  p.procedure("text").parametre("a", 8).parametre("b", 8).code([](Code& c) { c.chaine("x").renvoie(); });
  p.procedure("none").parametre("a", 8).parametre("b", 8).code([](Code& c) { c.vide().fin(); });
  CVM& vm = p.machine().vm();
  int32_t numbers[] = {5, 8}, result = 0;
  CVariable a(&numbers[0], {8}), b(&numbers[1], {8});
  CXObjetEnregistre procedure;
  procedure.m_pstBloc = &p.bloc("less");
  EXPECT_TRUE(vm.bCompareParProcedure(procedure, a, b, result));
  // The procedure answers with a difference whose sign gives the order: 5 - 8 is -3, and with the
  // values exchanged 8 - 5 is 3.
  EXPECT_EQ(result, -3);
  EXPECT_EQ(vm.nCompareValeursParProcedure(procedure, {8}, &numbers[1], &numbers[0]), 3);
  for (const char* const name : {"text", "none"}) {
    procedure.m_pstBloc = &p.bloc(name);
    EXPECT_FALSE(vm.bCompareParProcedure(procedure, a, b, result));
    EXPECT_EQ(vm.m_clErreur.m_nErreur, 2319u);
    // This form returns the order itself and has no room for a failure, so it throws where the
    // other returns false.
    EXPECT_THROW(vm.nCompareValeursParProcedure(procedure, {8}, &numbers[1], &numbers[0]), CXError);
  }
  EXPECT_EQ(vm.pSommet(), vm.m_pBase);
}

TEST(Names, AreSoughtFromTheRunningElement) {
  Programme p(102);
  // All three are called P and differ in container and key, and each returns a number that tells
  // which one was found.
  const auto answers = [&](const char* container, int32_t answer) {
    p.procedure("P").conteneur(container).cle(answer, 1).code([=](Code& c) { c.entier(answer).renvoie(); });
  };
  answers("", 1);
  answers("W", 2);
  answers("V", 3);
  const auto calls = [&](const char* name, const char* container, const char* called) {
    p.procedure(name).conteneur(container).code(
        [=](Code& c) { c.vide().entier(0).op(69).texte(called).renvoie(); });
  };
  // inside finds the P of its own container W, whatever the case of the name. X has no P, so
  // outside falls back on the one without a container. V.P names its container and passes over W's
  // own.
  calls("inside", "W", "p");
  calls("outside", "X", "P");
  calls("named", "W", "V.P");
  calls("missing", "W", "Q");
  EXPECT_EQ(p.appelle("inside"), 2);
  EXPECT_EQ(p.appelle("outside"), 1);
  EXPECT_EQ(p.appelle("named"), 3);
  EXPECT_EQ(p.appelle("missing"), Erreur(1027));
}

}  // namespace
