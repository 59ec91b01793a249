#include "instructions/Instruction.h"

namespace {

/// A module image with nothing but code, of the newer link width.
std::vector<uint8_t> Image(uint16_t version, std::initializer_list<uint8_t> code) {
  std::vector<uint8_t> image(72);
  const auto put = [&image](size_t at, uint32_t value, size_t bytes) {
    std::memcpy(&image[at], &value, bytes);
  };
  put(0, 0x0CB1, 2);
  put(2, version, 2);
  put(4, 72, 4);
  put(24, 70, 4);
  put(70, 0x1BC0, 2);
  image.resize(78);
  put(72, 0xDEC0, 2);
  put(74, 6 + code.size(), 4);
  image.insert(image.end(), code);
  image.insert(image.end(), {0xFA, 0xFA});
  return image;
}

/// Runs code in a machine of its own; the result cell counts as wanted.
struct Execution {
  Execution(uint16_t version, std::initializer_list<uint8_t> code) : image(Image(version, code)) {
    auto* const module = new CModuleCode({}, nullptr);
    EXPECT_TRUE(module->bAnalyseEntete(image.data(), image.size(), nullptr, nullptr));
    frame = new (std::nothrow) CContexteExecution(*module);
    module->Release();
    EXPECT_TRUE(vm->__bReservePile());
    vm->AddRef();
    vm->m_stEtat.pclContexte = frame;
    vm->m_stEtat.pclResultat = &result;
    vm->__Execute(nullptr, nullptr, nullptr);
  }
  ~Execution() {
    frame->Release();
    vm->Release();
  }

  std::vector<uint8_t> image;
  CVM* const vm = new CVM({});
  CContexteExecution* frame;
  SValeurVM result;
};

TEST(RunLoop, ReturnsAConstant) {
  const Execution run(500, {163, 42, 0, 0, 0, 5});
  EXPECT_EQ(run.result.stType.wCode, 8);
  EXPECT_EQ(run.result.Contenu<int32_t>(), 42);
  EXPECT_EQ(run.vm->m_nEtat, kMarche);
  EXPECT_EQ(run.vm->pSommet(), run.vm->m_pBase);
}

TEST(RunLoop, NamesAnInstructionThatIsNotThereYet) {
  const Execution run(103, {163, 1, 0, 0, 0, 246, 0, 5});
  EXPECT_EQ(run.vm->m_nEtat, kArret);
  EXPECT_STREQ(run.vm->m_clErreur.m_pszInfoDev, "InstrDupliqueCellule");
  EXPECT_EQ(run.vm->pSommet(), run.vm->m_pBase);
}

TEST(RunLoop, ChoosesTheTableByTheFormat) {
  // Opcode 131 is a call in older code and a jump in newer one.
  EXPECT_STREQ(Execution(102, {131, 6}).vm->m_clErreur.m_pszInfoDev, "InstrAppelProcedureV7");
  EXPECT_STREQ(Execution(103, {131, 6}).vm->m_clErreur.m_pszInfoDev, "InstrSautVariante");
}

TEST(RunLoop, RefusesAFullStack) {
  // Pushes for ever.
  const Execution run(500, {11, 20, 0xFA, 0xFF, 0xFF, 0xFF, 6});
  EXPECT_EQ(run.vm->m_clErreur.m_nErreur, 1058u);
  EXPECT_EQ(run.vm->m_nPagesRestantes, 0u);
  EXPECT_EQ(run.vm->pSommet(), run.vm->m_pBase);
}

TEST(RunLoop, StopsForAnotherThread) {
  std::vector<uint8_t> image = Image(500, {20, 0xFB, 0xFF, 0xFF, 0xFF, 6});
  auto* const module = new CModuleCode({}, nullptr);
  ASSERT_TRUE(module->bAnalyseEntete(image.data(), image.size(), nullptr, nullptr));
  auto* const frame = new (std::nothrow) CContexteExecution(*module);
  module->Release();
  auto* const vm = new CVM({});
  vm->AddRef();
  ASSERT_TRUE(vm->__bReservePile());
  vm->m_stEtat.pclContexte = frame;
  std::thread other([vm] {
    vm->m_nEtatDemande = kArret;
    vm->PosteDemande(kDemandeEtat);
  });
  vm->__Execute(nullptr, nullptr, nullptr);
  other.join();
  EXPECT_EQ(vm->m_nEtat, kArret);
  frame->Release();
  vm->Release();
}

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
  EXPECT_EQ(call<CXError*>(vm, 185), &vm->m_clErreur);
  EXPECT_EQ(call<void*>(vm, 213), static_cast<ITextePosition*>(vm));
  // Value services, child link, position text and call interface follow the main one.
  EXPECT_EQ(reinterpret_cast<char*>(static_cast<IServicesValeur*>(vm)) - reinterpret_cast<char*>(vm), 4);
  EXPECT_EQ(reinterpret_cast<char*>(static_cast<CXNoeudListe*>(vm)) - reinterpret_cast<char*>(vm), 8);
  EXPECT_EQ(reinterpret_cast<char*>(static_cast<ITextePosition*>(vm)) - reinterpret_cast<char*>(vm), 20);
  EXPECT_EQ(reinterpret_cast<char*>(static_cast<IAppelModuleVM*>(vm)) - reinterpret_cast<char*>(vm), 24);
  EXPECT_EQ(call<int32_t>(vm, 52), 0);
}

}  // namespace
