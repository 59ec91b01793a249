// The machine as an object among others.

#include "host/Application.h"
#include "host/LienExecution.h"
#include "interpreter/Diagnostics.h"
#include "interpreter/VM.h"
#include "interpreter/threads/ContexteThreadExec.h"
#include "support/Hote.h"

namespace {

/// Holds the first reference, as a machine's maker does.
struct Held {
  explicit Held(const CVM::SOrigine& origin) : vm(new CVM(origin)) { vm->AddRef(); }
  ~Held() { vm->Release(); }
  CVM* operator->() const { return vm; }

  CVM* const vm;
};

/// Calls an operation as a component module does, which knows only its position.
template <class Answer, class... Arguments>
Answer call(void* object, int position, Arguments... arguments) {
  void** const operations = *static_cast<void***>(object);
  return reinterpret_cast<Answer (*)(void*, Arguments...)>(operations[position])(object, arguments...);
}

TEST(Machine, OffersItsOperationsByPosition) {
  auto* const vm = new CVM({});
  EXPECT_EQ(call<uint32_t>(vm, 0), 0x570014u);
  call<void>(vm, 113);
  EXPECT_EQ(call<int32_t>(vm, 75), kMarche);
  EXPECT_EQ(call<int32_t>(vm, 88), 1);
  call<void>(vm, 54, int32_t{kArret});
  call<void>(vm, 54, int32_t{kAbandon});  // only raises the state
  EXPECT_EQ(call<int32_t>(vm, 75), kArret);
  EXPECT_EQ(call<int32_t>(vm, 88), 0);
  EXPECT_EQ(call<CXError*>(vm, 185), &vm->m_clErreur);
  EXPECT_EQ(call<void*>(vm, 213), static_cast<ITextePosition*>(vm));
  // Value services, child link, position text and call interface follow the main one.
  const auto place = [vm](auto* part) { return reinterpret_cast<char*>(part) - reinterpret_cast<char*>(vm); };
  EXPECT_EQ(place(static_cast<IServicesValeur*>(vm)), 4);
  EXPECT_EQ(place(static_cast<CXNoeudListe*>(vm)), 8);
  EXPECT_EQ(place(static_cast<ITextePosition*>(vm)), 20);
  EXPECT_EQ(place(static_cast<IAppelModuleVM*>(vm)), 24);
  EXPECT_EQ(call<int32_t>(vm, 52), 0);
}

TEST(Machine, TakesOverWhatWaitsInTheLink) {
  const auto link = [](const char* text, uint32_t word) {
    auto* const made = new STLienExecution;
    made->szTexte.Affecte(text);
    made->tabMotsDescripteur[0] = word;
    return made;
  };
  const Held parent({.pstLien = link("parent", 3)});
  EXPECT_EQ(parent->m_tabMotsDescripteur[0], 3u);
  const Held child({.pclParent = parent.vm, .nMode = 4, .pstLien = link("", 5)});
  EXPECT_STREQ(child->m_pstLien->szTexte.psz(), "parent");
  EXPECT_EQ(child->m_tabMotsDescripteur[0], 5u);
  EXPECT_EQ(parent->m_tabMotsDescripteur[0], 0u);
  const Held named({.pclParent = parent.vm, .nMode = 4, .pstLien = link("own", 0)});
  EXPECT_STREQ(named->m_pstLien->szTexte.psz(), "own");
}

TEST(Machine, TakesItsLinkFromTheHost) {
  InitHote();
  COrigine origin;
  auto& links = gpclApplication->m_tabLiens;
  const size_t before = links.size();
  STLienExecution* const link = pstEnregistreLienExecution(origin);
  EXPECT_EQ(links.size(), before + 1);
  const Held window({.nMode = 1, .pstLien = link});
  EXPECT_EQ(links.size(), before);
}

TEST(Machine, IsThereForObjectsThatGoWithIt) {
  struct Object final : IObjetCompte {
    int32_t Release() override {
      vm->AddRef();
      return vm->Release();
    }
    void Detruit(uint32_t) override {}
    CVM* vm;
  } object;
  const Held vm({});
  object.vm = vm.vm;
  vm->m_tabReferencesModules[0] = &object;
}

TEST(Machine, TakesTheCallbacksOfAnEmbeddingProgramOnce) {
  SRappelsHote host;
  int function, word, compatible;
  auto* const session = reinterpret_cast<CSessionZQE*>(&host);
  gpstRappelsHote = &host;
  host.pclSession = session;
  host.pclArbre = platform::Ref<CXListeNommee>(new CXListeNommee(&function, &word, nullptr, nullptr));
  host.stCompatible.pfn = &compatible;

  const Held thread({.nMode = 5});
  EXPECT_EQ(thread->m_stRappel.pfn, nullptr);
  const Held window({.nMode = 1});
  EXPECT_EQ(window->m_stRappel.pfn, &function);
  EXPECT_EQ(window->m_stRappel.pclSession, session);
  EXPECT_EQ(window->m_stRappelCompatible.pfn, &compatible);
  EXPECT_TRUE(window->bCrochetSansNotification());
  const Held control({.pclParent = window.vm, .nMode = 4});
  EXPECT_EQ(control->m_stRappel.pUtilisateur, &word);
  EXPECT_EQ(control->m_stRappelCompatible.pfn, nullptr);
  EXPECT_FALSE(control->bCrochetSansNotification());
  gpstRappelsHote = nullptr;
}

TEST(Machine, ReachesItsChildren) {
  CContexteThreadExec here("here", nullptr), elsewhere("elsewhere", nullptr);
  here.m_nThread = platform::thread_id();
  const Held root({.pclThread = &here});
  const Held child({.pclParent = root.vm, .pclThread = &here});
  const Held grandchild({.pclParent = child.vm, .pclThread = &here});
  const Held other({.pclParent = root.vm, .pclThread = &elsewhere});

  struct Visitor : CDumpVisitor {
    void VisiteVM(CVM& vm) override { seen.push_back(&vm); }
    std::vector<CVM*> seen;
  } visitor;
  root->Visite(visitor);
  EXPECT_EQ(visitor.seen, (std::vector{root.vm, child.vm, grandchild.vm, other.vm}));

  root->FixeEtatVMFilles(kArretHote, &here);
  EXPECT_EQ(root->m_nEtat, kMarche);
  EXPECT_EQ(child->m_nEtat, kArretHote);
  EXPECT_EQ(grandchild->m_nEtat, kArretHote);
  EXPECT_EQ(other->m_nDemandes, 0u);
  root->FixeEtatVMFilles(kArret, nullptr);
  EXPECT_EQ(child->m_nEtat, kArret);
  EXPECT_EQ(other->m_nEtat, kMarche);  // its own thread takes it up
  EXPECT_EQ(other->m_nDemandes, uint32_t{kDemandeEtat});
}

TEST(Stack, GrowsByPagesUpToItsEnd) {
  const Held vm({});
  ASSERT_TRUE(vm->__bReservePile());
  const auto room = [&vm] { return vm->m_pLimite - vm->pSommet(); };
  const uint32_t cells = 4096 / sizeof(SValeurVM);
  EXPECT_EQ(room(), cells - 50);
  EXPECT_EQ(vm->m_nPagesRestantes, 24u);
  EXPECT_EQ(vm->__nReserveCellules(room() - 1), 0);
  EXPECT_EQ(vm->m_nPagesRestantes, 24u);
  EXPECT_EQ(vm->__nReserveCellules(room()), 0);  // the last one must stay below the limit
  EXPECT_EQ(vm->m_nPagesRestantes, 23u);
  EXPECT_EQ(vm->__nReserveCellules(4216), 1);
  EXPECT_EQ(vm->m_clErreur.m_nErreur, 1058u);
  EXPECT_EQ(vm->m_nPagesRestantes, 23u);
  EXPECT_EQ(vm->__nReserveCellules(4200), 0);
  EXPECT_EQ(room(), 4216);
}

}  // namespace
