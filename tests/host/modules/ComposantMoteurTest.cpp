/*
 * Checks the engine as a module that others use: the services pQueryProxy hands out, the positions
 * of their operations, and the work the host does for a module that runs the engine itself. The
 * first two tests go through objects obtained by number from a host made by InitHote. The last one
 * sets up the engine without a project, saves the variables of its components, loads elements of a
 * library and finally ends the module manager.
 */
#include "host/modules/ComposantMoteur.h"

#include <filesystem>

#include "foundation/errors/Messages.h"
#include "foundation/records/ObjetListe.h"
#include "host/Application.h"
#include "host/modules/Composants.h"
#include "host/modules/GestionnaireModules.h"
#include "interpreter/VM.h"
#include "interpreter/threads/ContexteThreadExec.h"
#include "support/Hote.h"
#include "support/Operations.h"
#include "support/Projet.h"
#include "support/Sandbox.h"
#include "values/dynamic/ValeurDynamique.h"
#include "values/storage/ValeursSauvees.h"

namespace {

TEST(EngineModule, HasServicesForOthers) {
  // Has to be asked before InitHote, since the same number answers with the host afterwards.
  EXPECT_EQ(pQueryProxy(100), nullptr) << "no host yet";
  CApplication& host = InitHote();
  // The casts matter: the two interfaces can lie at different addresses within the host, and a
  // pointer to void is compared by its address.
  EXPECT_EQ(pQueryProxy(1), static_cast<IApplication*>(&host));
  EXPECT_EQ(pQueryProxy(100), static_cast<IApplicationServices*>(&host));
  EXPECT_EQ(pQueryProxy(2), nullptr) << "no machine yet";
  for (const uint32_t none : {0, 7, 61}) EXPECT_EQ(pQueryProxy(none), nullptr) << none;

  // Service 60 makes a new component for each request, so both have to be released.
  auto* const first = static_cast<IComposantVM*>(pQueryProxy(60));
  auto* const second = static_cast<IComposantVM*>(pQueryProxy(60));
  EXPECT_NE(first, second);
  char name[] = "xxxxxxxxxxxx";
  // "Machine" and its terminator fill the 8 bytes exactly. With a size of 0 nothing is written, so
  // the name from the first call remains.
  first->GetNomComposant(name, 8);
  EXPECT_STREQ(name, "Machine");
  first->GetNomComposant(name, 0);
  EXPECT_STREQ(name, "Machine");
  first->Release();
  second->Release();

  // The caller owns this list too, but gives it back with Detruit instead of Release.
  auto* const list = static_cast<CXObjetListe*>(pQueryProxy(14));
  EXPECT_EQ(list->nParcourt(nullptr), -1);
  list->Detruit();

  EXPECT_EQ(Execution(3985, 0), 1u);
  EXPECT_EQ(Execution(3986, 0), 0u);
  EXPECT_EQ(Execution(3053, 2), kLangueFrancais);
  EXPECT_EQ(InfoVersionWeb(5002, nullptr, nullptr, nullptr), 10u);
  EXPECT_EQ(InfoVersionWeb(5005, "T:\\none.kvl", nullptr, nullptr), 0u);
}

/// Modules know operations by their positions.
TEST(EngineModule, KeepsThePositionsOfItsOperations) {
  using support::call;
  CApplication& host = InitHote();
  host.m_executable = "T:\\Shop.exe";
  host.m_nMotFenetre = 33;
  void* const application = pQueryProxy(1);
  // The second argument of call is the position of the operation. Adding, removing or moving a
  // virtual method in one of these interfaces shifts the positions behind it, and modules that
  // were built earlier would then reach the wrong operation.
  EXPECT_EQ(call<int>(application, 0), 20);
  EXPECT_STREQ(call<const char*>(application, 10), "");
  EXPECT_EQ(call<int>(application, 13, 4, 0, 0), 0);
  void* const folders = call<void*>(application, 20);
  EXPECT_EQ(call<int>(folders, 0), 2);
  EXPECT_STREQ(call<const char*>(folders, 5), "T:\\Shop.exe");
  EXPECT_EQ(call<int>(application, 14, "Shop.Page"), 0);
  call<void>(application, 51);
  void* const services = pQueryProxy(100);
  EXPECT_EQ(call<int>(services, 1), 19);
  EXPECT_EQ(call<int>(services, 32), 1);
  // The first 33 is the position, the second the value of m_nMotFenetre set above.
  EXPECT_EQ(call<int>(services, 33), 33);
  EXPECT_EQ(call<int>(services, 41, 0, 0, 0, 0, 0), 0);
  void* const registry = pQueryProxy(3);
  EXPECT_EQ(call<int>(registry, 0), 12);
  EXPECT_STREQ(call<const char*>(registry, 12), "T:\\Shop.exe");
  EXPECT_STREQ(call<const char*>(registry, 24), "");
  CGestionnaireModules manager(0, nullptr);
  EXPECT_EQ(call<void*>(&manager, 17, 7), nullptr);
  EXPECT_EQ(call<int>(&manager, 18, 0, 0, 0), 1);
  void* const component = pQueryProxy(60);
  EXPECT_EQ(call<int>(component, 10), 890);
  EXPECT_EQ(call<int>(component, 30, 34, 0), 259);
  EXPECT_EQ(call<int>(component, 6), 0);
}

/// A module that runs the engine itself sets it up without a project.
TEST(EngineModule, ServesItsHost) {
  CApplication& host = InitHote();
  const auto folder = std::filesystem::path(support::drive_folder());
  // The copy fails if the file is already there, because no option to overwrite is given.
  std::filesystem::copy(std::filesystem::path(getenv("KOVALIN_TEST_PROGRAMS")) / "host_component.dll",
                        folder / "KV160TEST.DLL");
  const char* settings[] = {nullptr, "T:\\"};
  CXError error;
  ASSERT_TRUE(host.bInitialiseMoteur(&settings, &error));
  host.SetLangue(5);
  EXPECT_EQ(host.nGetLangueInterne(), 5u);

  // The variables of the components that are in use are saved with a thread.
  constexpr uint32_t kComponent = 54;
  auto& components = *static_cast<CTableComposants*>(host.m_pclThread->pclGetComposants());
  // Asking for the two components brings them into use; the saved stream below lists exactly these
  // two.
  ASSERT_NE(components.pGetComposant(0, &error), nullptr);
  ASSERT_NE(components.pGetComposant(kComponent, &error), nullptr);
  CTamponValeurs saved(*host.pclVM());
  components.nSauveVariables(saved);
  // Back to the start, because the numbers are read from the buffer that has just been written.
  saved.SetPosition(0);
  const auto next = [&] {
    uint32_t number;
    saved.__FluxLitU32(number);
    return number;
  };
  // The stream begins with its own total size, then the number of components, then 54 + 50 = 104.
  EXPECT_EQ(next(), saved.nTaille());
  EXPECT_EQ(next(), 2u);
  EXPECT_EQ(next(), kComponent + 50);
  // A component follows as its number, a skipped number, the count of its variables, three more
  // numbers and the value. The calls of next without a check are needed to reach the following
  // field.
  for (const uint32_t component : {0u, kComponent}) {
    EXPECT_EQ(next(), component);
    next();
    EXPECT_EQ(next(), 1u) << "the other one is forbidden";
    EXPECT_EQ(next(), 0u);
    next();
    EXPECT_EQ(next(), 0u);
    CValeurDynamique value;
    value.Deserialise(saved);
    int32_t number = -1;
    EXPECT_EQ(value.nLitEntier(number), 0);
    // 40 is the value with which the counter of the component module starts; the variable of
    // component 0 is still 0.
    EXPECT_EQ(number, component ? 40 : 0);
  }
  EXPECT_EQ(saved.nReste(), 0u);

  // Elements of its libraries are loaded for the modules that show them.
  Programme tools;
  tools.procedure("first").cle(1, 0x1D0001).conteneur("Tools").code([](Code& c) { c.fin(); });
  Projet("Main").collection("Tools", tools).enregistre("T:\\Main.KVL");
  ASSERT_TRUE(host.bAjouteKVL("T:\\Main.KVL"));
  constexpr uint32_t kCollection = 7;
  // The result is an error object, so null means that the collection was loaded.
  EXPECT_EQ(host.pclChargePartieExecution("Tools", nullptr, kCollection, nullptr, 0), nullptr);
  const CXError* const missing = host.pclChargePartieExecution("Shop.Window", nullptr, 2, nullptr, 0);
  ASSERT_NE(missing, nullptr);
  EXPECT_STREQ(
      missing->m_pszInfoDev,
      "Chargement de la partie exécution d'un objet\r\nNom logique : Shop.Window\r\nType cherché : 2");

  // Comes last, since it ends the module manager that the steps above depend on.
  host.FinModeWeb();
  EXPECT_EQ(host.m_pclModules, nullptr);
}

}  // namespace
