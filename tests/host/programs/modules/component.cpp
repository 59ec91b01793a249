// A component module that the tests load under several names. It writes down what the engine asks of it
// (COMPONENT_JOURNAL) and refuses the step that is named (COMPONENT_REFUSES).

#include <dlfcn.h>
#include <unistd.h>

#include <atomic>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <mutex>
#include <string>
#include <vector>

#include "builtins/Appel.h"
#include "builtins/FonctionComposant.h"
#include "foundation/errors/Error.h"
#include "foundation/records/ObjetEnregistre.h"
#include "host/ComposantsFramework.h"
#include "host/modules/ComposantVM.h"
#include "host/modules/GestionnaireDonnees.h"
#include "host/modules/ModulesHote.h"
#include "host/modules/Protocole.h"
#include "interpreter/VM.h"
#include "values/dynamic/ValeurDynamique.h"

#define EXPORTED extern "C" [[gnu::visibility("default")]]

namespace {

// Looks up which loaded file contains this very function. Copies of the module loaded from
// different files therefore get different names, although their code is the same. If the path has
// no slash, find_last_of gives npos, npos + 1 is 0, and the whole path is returned.
std::string OwnName() {
  Dl_info info;
  dladdr(reinterpret_cast<void*>(OwnName), &info);
  const std::string path = info.dli_fname;
  return path.substr(path.find_last_of('/') + 1);
}

/// Whether the module does what it is asked.
bool Accepts(const std::string& step) {
  // The step is written before the decision, so a refused step stands in the journal too. The
  // stream is a temporary that is closed at once, and several copies can thus append their lines
  // in the order of the calls.
  if (const char* const journal = getenv("COMPONENT_JOURNAL")) {
    std::ofstream(journal, std::ios::app) << OwnName() << ": " << step << '\n';
  }
  const char* const refused = getenv("COMPONENT_REFUSES");
  // The form is file name, colon and step without a blank, such as "KV160TEST.DLL:initialise". The
  // journal, in contrast, has a blank behind the colon.
  return !refused || refused != OwnName() + ":" + step;
}

// The component object that pQueryProxy creates for service 60. It must come from new, because
// Release deletes it, and it must not be used after that. Its error, its current call and its
// counters belong to the single object.
struct Component final : IComposantVM {
  uint32_t nGetVersion() override { return Accepts("version") ? 7 : 2; }
  uint32_t nGetModule() override { return 54; }
  int32_t Release() override {
    // Written down without looking at the answer: a release cannot be refused.
    Accepts("release");
    delete this;
    return 0;
  }
  uint32_t nGetVersionComposant() override { return 1; }
  uint32_t nGetVersionComposantCompatible() override { return 1; }
  void GetNomComposant(char*, uint32_t) override {}
  void GetLibelleComposant(char*, uint32_t) override {}
  const char* pszGetTexteComposant() override { return ""; }
  void GetTablesSupplementaires(void**, void**, void**, uint16_t*, uint16_t*, uint16_t*) override {}
  void GetTablesObjets(void**, void**, uint16_t*, uint16_t*) override {}
  CXError* pclGetErreur() override { return &error; }
  void SetGestionnaire(CGestionnaireModules*) override {}
  int32_t bSetParametre(uint32_t, const char*) override { return 1; }
  // On refusal the reason is left in error, where the engine gets it through pclGetErreur, and 0
  // is returned.
  int32_t bInitialiseComposant() override {
    if (Accepts("initialise")) return 1;
    Fail(NE_ERREUR, "The licence has ended.");
    return 0;
  }
  void TermineComposant() override { Accepts("end"); }
  int32_t bSetJeuCaracteres(uint32_t, const void*) override { return 1; }
  void GetTablesSupplementaires2(void**, void**, void**, uint16_t*, uint16_t*, uint16_t*) override {}
  // Defined further down, because the answer needs the tables of functions and variables.
  uint32_t InfoComposante(uint32_t code, uint32_t) override;
  // Returns the call that was set before. A nested call can thus put its own in place and the
  // earlier one can be restored afterwards; Nest checks this.
  STInfoAppelFonction* pSetContexteAppel(STInfoAppelFonction* next) override {
    return std::exchange(call, next);
  }
  // Hands out the address of counter itself, so the engine reads and writes the field directly.
  // Other variables have no address here.
  void* pLitVariable(const SAccesVariable* access) override {
    return access->nVariable == 0 ? &counter : nullptr;
  }
  // Judges the value that counter holds at this moment and not the access: 100 is accepted, 101 is
  // refused.
  int32_t bEcritVariable(const SAccesVariable*) override { return counter <= 100; }
  void Notifie(uint32_t) override {}

  // The level decides how the engine treats the error, the number is the same for each failure.
  void Fail(int32_t level, const char* text) {
    error.m_nErreur = 7000;
    error.m_nNiveau = level;
    error.InsereTexte(text);
  }

  CXError error;
  // Belongs to the engine and is not released here.
  STInfoAppelFonction* call = nullptr;
  // A start value other than 0, so that a saved or restored counter can be told from an empty one.
  int32_t counter = 40;
  int32_t attempts = 0;
};

// An argument arrives as a pointer to its value, here to 32 bits.
int32_t Number(void* argument) {
  return *static_cast<int32_t*>(argument);
}
uint32_t Answer(const STInfoAppelFonction& call, int32_t value) {
  // The result goes to the machine with the number of arguments of the call; the return value of
  // the function itself is 0.
  call.pclVM->SetResultatNatif(call.nArguments, &value, zqEntier_4);
  return 0;
}

uint32_t Sum(STInfoAppelFonction& call, IComposantVM&, void** arguments) {
  return Answer(call, Number(arguments[0]) + Number(arguments[1]));
}
uint32_t Greet(STInfoAppelFonction& call, IComposantVM&, void** arguments) {
  // The argument points to a pointer to the characters, hence the double step.
  const std::string name = *static_cast<const char**>(arguments[0]);
  Accepts("greet " + name);
  const std::string text = "Hello " + name + ", from " + OwnName();
  const char* result = text.c_str();
  // The result is handed over in the same form as the argument, as the address of a pointer to the
  // text.
  call.pclVM->SetResultatNatif(call.nArguments, &result, zqTexteAnsi);
  return 0;
}
/// Leaves an error of that level the first time, and tells how often it was called.
uint32_t Fail(STInfoAppelFonction& call, IComposantVM& object, void** arguments) {
  Component& component = static_cast<Component&>(object);
  // The count is set as the result before the error is left, so it is there in both cases: 1 for
  // the failing first call, 2 when the function is called again.
  Answer(call, ++component.attempts);
  if (component.attempts > 1) return 0;
  component.Fail(Number(arguments[0]), "The component has failed.");
  return 0;
}
/// Lets the machine call Sum in its place.
uint32_t Redirect(STInfoAppelFonction& call, IComposantVM& object, void**) {
  // 0 is the position of Sum in kFunctions. The level tells the machine to repeat the call, and
  // the arguments fit because both functions take two numbers.
  call.nFonction = 0;
  static_cast<Component&>(object).error.m_nNiveau = NE_REPRISE_APPEL;
  return 0;
}

/// Lets the program run in between, unless the value is 0: what the call has must still be there afterwards.
uint32_t Nest(STInfoAppelFonction& call, IComposantVM& object, void** arguments) {
  Component& component = static_cast<Component&>(object);
  int32_t number = 0;
  const auto& value = *static_cast<const CValeurDynamique*>(arguments[0]);
  value->nLitNative(&number);
  // Returns without a result, which lets the procedure "between" call this function again without
  // running itself endlessly.
  if (number == 0) return 0;
  // Plants a warning before the program runs. If a nested call shared this error or cleared it,
  // the level would be different afterwards.
  component.Fail(NE_AVERTISSEMENT, "Before.");
  int32_t ran = 0;
  // The reference to the procedure belongs to this function and is released after the run.
  CXObjetEnregistre* const between = call.pclVM->pstGetRefProcedure("between", nullptr, nullptr);
  call.pclVM->bExecuteRefProcedure(between, nullptr, 0, nullptr, &ran);
  between->Release();
  // Read a second time on purpose: a value that was moved or overwritten during the nested run
  // would give another number.
  value->nLitNative(&number);
  // Both must have survived: the current call, which a nested call replaces through
  // pSetContexteAppel, and the planted warning.
  const bool kept = component.call == &call && component.error.m_nNiveau == NE_AVERTISSEMENT;
  // Removes the planted warning, so that the machine does not take it for a result of this call.
  component.error.m_nNiveau = NE_AUCUN;
  // -1 tells the test that the procedure did not run or that something was lost.
  return Answer(call, ran && kept ? number : -1);
}

/// The component as the database module.
struct DataManager final : IGestionnaireDonnees {
  uint32_t nGetVersion() override { return 11; }
  int32_t Release() override { return Accepts("release"); }
  void SetApplication(IApplication*) override {}
  void SetFichierSecondModule(const char* file) override { Accepts(std::string("second module ") + file); }
  void Reserve9() override {}
  void SetGestionnaireModules(IGestionnaireModules*) override { Accepts("manager"); }
};

/// The timers of the window module. They tick while their thread waits for ticks on their machine.
struct Timers {
  struct Running {
    uint32_t handle;
    uint32_t period;
    CVM* machine;
    STTimer* record;
    // Filled in when the record is built, so it names the thread that called Start.
    uint32_t thread = gettid();
  };
  uint32_t Start(uint32_t period, CVM* machine, STTimer* record) {
    // 0 stands for a refused timer. It cannot be a real handle, because last is raised before it
    // is used and the first handle is 1.
    if (!Accepts("timer " + std::to_string(period))) return 0;
    const std::lock_guard guard(lock);
    running.push_back({++last, period, machine, record});
    return last;
  }
  void End(uint32_t handle) {
    Accepts("timer ended");
    const std::lock_guard guard(lock);
    std::erase_if(running, [handle](const Running& timer) { return timer.handle == handle; });
  }
  /// The next timer in turn; its record is null when there is none.
  Running Next(CVM* machine) {
    // Timers can be started and ended from several threads, so the list is read under the same
    // lock.
    const std::lock_guard guard(lock);
    for (size_t i = 0; i < running.size(); ++i) {
      // turn stays where the last search ended, so the timers take turns. With three timers and
      // turn at 0 the positions 1, 2 and 0 are tried, each of them once. An empty list skips the
      // loop, and with it the division by its size.
      const Running& timer = running[++turn % running.size()];
      // Returns a copy. The caller can go on using it while others change the list.
      if (timer.machine == machine && timer.thread == static_cast<uint32_t>(gettid())) return timer;
    }
    return {};
  }

  std::mutex lock;
  std::vector<Running> running;
  uint32_t last = 0, turn = 0;
  // Atomic because threads that wait at the same time add to it outside the lock.
  std::atomic<int32_t> ticks = 0;  // of the process
} timers;

/// Until so many timers have run their procedures since the start of the process, or nothing has for long.
uint32_t WaitForTicks(STInfoAppelFonction& call, IComposantVM&, void** arguments) {
  const int32_t wanted = Number(arguments[0]);
  CVM* const machine = call.pclVM;
  // The limit counts rounds, also those in which a timer ran: 5000 rounds with pauses of 1
  // millisecond make at least 5 seconds.
  for (int pause = 0; timers.ticks < wanted && pause < 5000; ++pause) {
    const Timers::Running timer = timers.Next(machine);
    CXError error;
    int32_t done = 0;
    // Runs without the lock of the timers, so the procedure may itself start or end a timer. done
    // is added to the ticks below, so a procedure that was not executed does not count.
    if (timer.record) machine->bExecuteTimer(timer.record, &error, 0, &done);
    timers.ticks += done;
    usleep(1000);
  }
  return Answer(call, timers.ticks);
}

/// The component as the window module.
struct Windows final : IModuleFenetres {
  uint32_t nLanceTimer(uint32_t period, CVM* machine, STTimer* record, CXError*) override {
    return timers.Start(period, machine, record);
  }
  uint32_t nLanceTimerSysteme(uint32_t period, CVM* machine, STTimer* record, CXError*) override {
    return timers.Start(period, machine, record);
  }
  void FinTimer(uint32_t handle) override { timers.End(handle); }
  void SetVM(CVM* machine) override { Accepts(machine ? "machine" : "no machine"); }
  void SetFinInitialisation(void*, void*) override {}
  void FinPremierElement() override { Accepts("closed"); }
  void SetGenrePremierElement(uint32_t) override {}
  void SetDescription(IDescriptionProjet*) override { Accepts("project"); }
  void Operation39(uint32_t, uint32_t) override {}
};
struct Gate final : IPorteFenetres {
  // The object is static in pQueryProxy; a release is noted but frees nothing.
  int32_t Release() override { return Accepts("release"); }
  void* piGetModuleFenetres() override { return static_cast<IModuleFenetres*>(&windows); }
  // Refusing "new" makes the module pose as version 14.99 instead of 15.10.
  const char* pszGetVersion() override { return Accepts("new") ? "15.10" : "14.99"; }
  int32_t bAccepte(const char*, const char*) override { return Accepts("engine"); }
  void SetGestionnaireModules(IGestionnaireModules*) override {}
  // Two fields of 8 bytes: "14.99" with three zeros, then "17.00" with its terminator, 8 + 6 = 14
  // bytes in total. The last zero is written with three digits because a shorter one would swallow
  // the following 17 as part of an octal number.
  void GetVersions(const char*, char* versions) override { memcpy(versions, "14.99\0\0\00017.00", 14); }

  // Part of the gate, so the pointer handed out above is valid as long as the gate is.
  Windows windows;
};

/// The component as the module of reports.
struct Reports final : IModuleEtats {
  uint32_t nGetVersion() override { return 5; }
  void Arrete() override { Accepts("stop"); }
  void SetMot(uint32_t) override {}
  void SetJeuCaracteres(uint32_t) override {}
  void SetGenrePremierElement(uint32_t) override {}
};

/// Writes down the call, for tests of who calls what (COMPONENT_RECORDS).
uint32_t Record(STInfoAppelFonction& call, IComposantVM&, void**) {
  std::string line = "function " + std::to_string(call.nFonction) + "/" + std::to_string(call.nSyntaxe);
  for (int32_t i = 0; i < call.nArguments; ++i) {
    // Cells are counted from the end: with three arguments the first is cell 3 and the last is
    // cell 1, so the line keeps the order of the call.
    const SValeurVM& argument = call.pclVM->Cellule(call.nArguments - i);
    // Type 0 is written as a dash and 8 as a number. Whatever else arrives is read as a pointer to
    // text, so the recorded functions may be called with these kinds of values alone.
    const uint16_t type = argument.stType.wCodeNu();
    line += type == 0   ? " -"
            : type == 8 ? " " + std::to_string(argument.Contenu<int32_t>())
                        : std::string(" ") + argument.Contenu<const char*>();
  }
  // For example "function 1/0 Main 21 Ann": number, syntax and arguments. The answer is ignored,
  // as the call has no result.
  Accepts(line);
  return 0;
}

template <class Function>
void* Entry(Function* function) {
  return reinterpret_cast<void*>(function);
}

// The list of types starts with the result, continues with the arguments and ends with 0. Sum has
// three times 8 for two arguments; Greet returns 0x13 and takes 0x12. The count given in the
// syntax leaves out the result.
constexpr uint32_t kTwoNumbers[] = {8, 8, 8, 0}, kText[] = {0x13, 0x12, 0}, kNumber[] = {8, 8, 0},
                   kAnyValue[] = {8, 31, 0};
const STSyntaxeFonction kSum{Entry(Sum), 0, kTwoNumbers, 2}, kGreet{Entry(Greet), 0, kText, 1},
    kFail{Entry(Fail), 0, kNumber, 1}, kRedirect{Entry(Redirect), 0, kTwoNumbers, 2},
    kWaitForTicks{Entry(WaitForTicks), 0, kNumber, 1}, kNest{Entry(Nest), 0, kAnyValue, 1};
constexpr uint32_t kOnAnyThread = 0x10000;
// The fourth field repeats the position in the table, and Redirect relies on Sum being at 0.
// Missing has neither a syntax nor code, so there is nothing that could be called.
const STFonctionComposant kFunctions[] = {{"Somme", "Sum", 0, 0, 54, 1, &kSum},
                                          {"Salue", "Greet", 0, 1, 54, 1, &kGreet},
                                          {"Echoue", "Fail", 0, 2, 54, 1, &kFail},
                                          {"Redirige", "Redirect", 0, 3, 54, 1, &kRedirect},
                                          {"Absente", "Missing", 0, 4, 54, 0, nullptr},
                                          {"Attend", "WaitForTicks", kOnAnyThread, 5, 54, 1, &kWaitForTicks},
                                          {"Imbrique", "Nest", 0, 6, 54, 1, &kNest}};
// A hundred functions without names, each with two syntaxes that lead to Record. Calls by number
// such as 19/1 or 39/0 thus arrive in the journal, whatever module the file plays.
const std::vector<STFonctionComposant>& Recorded() {
  constexpr uint16_t kFunctions = 100;
  static constexpr uint32_t kNothing[] = {0, 0};
  static const STSyntaxeFonction syntaxes[] = {{Entry(Record), 0, kNothing, 0},
                                               {Entry(Record), 0, kNothing, 0}};
  static std::vector<STFonctionComposant> functions;
  // Fills the list on the first call. Later calls find it complete and leave it alone, so the
  // address that Info gives out stays valid.
  while (functions.size() < kFunctions) {
    functions.push_back({"", "", 0, uint16_t(functions.size()), 54, std::size(syntaxes), syntaxes});
  }
  return functions;
}
// The positions match pLitVariable, which knows an address for 0 alone. The second variable is
// marked with 4, and the tests expect it not to be saved with a thread.
const SEntreeVariable kVariables[] = {{"Compteur", "Counter", 0, 0, 0, 8},
                                      {"Interdite", "Forbidden", 4, 1, 0, 8}};

uint32_t Info(uint32_t code) {
  // Recording replaces the table of functions and its length together; the versions and variables
  // are answered below as usual.
  if (getenv("COMPONENT_RECORDS")) {
    if (code == kInfoFonctions) return reinterpret_cast<uint32_t>(Recorded().data());
    if (code == kInfoNombreFonctions) return Recorded().size();
  }
  // Addresses are returned as 32-bit numbers, so the module has to be built for a platform with
  // pointers of that size. An unknown code gives 0.
  switch (code) {
    case kInfoVersion:
    case kInfoVersionCompatible:
      return 1;
    case kInfoVariables:
      return reinterpret_cast<uint32_t>(kVariables);
    case kInfoNombreVariables:
      return std::size(kVariables);
    case kInfoFonctions:
      return reinterpret_cast<uint32_t>(kFunctions);
    case kInfoNombreFonctions:
      return std::size(kFunctions);
    default:
      return 0;
  }
}
uint32_t Component::InfoComposante(uint32_t code, uint32_t) {
  return Info(code);
}

}  // namespace

// The exported function and the method of the component answer alike, so the engine learns the
// same before and after it has an object.
EXPORTED uint32_t InfoComposante(uint32_t code, uint32_t) {
  return Info(code);
}
// Three services are static objects, made on the first request and shared from then on. Service 60
// gives a new Component that the caller must release, or null when the step "component" is
// refused. The casts choose the interface before the type is lost in the pointer to void.
EXPORTED void* pQueryProxy(uint32_t service) {
  static DataManager data;
  static Gate gate;
  static Reports reports;
  if (service == 76) return static_cast<IGestionnaireDonnees*>(&data);
  if (service == 18) return static_cast<IPorteFenetres*>(&gate);
  if (service == 90) return static_cast<IModuleEtats*>(&reports);
  return service == 60 && Accepts("component") ? static_cast<IComposantVM*>(new Component) : nullptr;
}
// There is no return value, so a refusal changes nothing and the call is just written down.
EXPORTED void GeneralParam(uint32_t code, void*) {
  Accepts("parameter " + std::to_string(code));
}
EXPORTED void DeclareProxy(const STInterfaceOfferte** offered, uint16_t* offers,
                           const STInterfaceRequise** required, uint16_t* requirements) {
  static constexpr STInterfaceOfferte kOffered[] = {{300, 5, 3}, {72, 0x75005E, 0x75005E}};
  // Static, because the caller receives its address and reads it after the return. A refused step
  // sets the version to 21, and nothing sets it back while the module stays loaded.
  static STInterfaceRequise needed{0, 1, 20};
  if (!Accepts("interfaces")) needed.nVersion = 21;
  *offered = kOffered;
  *offers = std::size(kOffered);
  *required = &needed;
  *requirements = 1;
}
EXPORTED uint32_t Execution(uint32_t message, uint32_t) {
  // Both forms of the message are noted under one name, so the journal does not tell which of them
  // the engine used.
  if (message == kExecutionSourceEx || message == kExecutionSource) return Accepts("hand-shake");
  return Accepts("message " + std::to_string(message));
}
EXPORTED int32_t bInitZQConvFromVM(void*, uint32_t, uint32_t) {
  return Accepts("conversion");
}
// Reads through a null pointer to end the process. The read is volatile so that it is not
// optimised away, and the sanitizers are kept out so that the plain signal arises instead of their
// report.
[[gnu::no_sanitize("undefined", "address")]] static int32_t Crash() {
  return *static_cast<volatile int32_t*>(nullptr);
}
EXPORTED int32_t bInitZQCalcFromVM(void*, uint32_t, uint32_t) {
  // "crash" appears in the journal at each normal start. Refusing it brings the process down at
  // this point, while refusing "calculation" gives an ordinary failure.
  return Accepts("crash") ? Accepts("calculation") : Crash();
}
EXPORTED int module_entry(void*, int reason) {
  // Reason 1 is the loading of the module, which can be refused. For other reasons the answer is 1
  // and nothing is written.
  return reason != 1 || Accepts("load");
}
