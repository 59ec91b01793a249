#include "instructions/Instruction.h"

namespace {

/// A module image with nothing but code, of the newer link width.
std::vector<uint8_t> Image(uint16_t version, const std::vector<uint8_t>& code) {
  constexpr size_t kName = 72, kCode = 74;
  std::vector<uint8_t> image(kCode + 6);
  const auto put = [&image](size_t at, uint32_t value, size_t bytes) {
    std::memcpy(&image[at], &value, bytes);
  };
  put(0, 0x0CB1, 2);
  put(2, version, 2);
  put(4, kCode, 4);
  put(24, kName, 4);
  put(kName, 0x1BC0, 2);
  put(kCode, 0xDEC0, 2);
  put(kCode + 2, 6 + code.size(), 4);
  image.insert(image.end(), code.begin(), code.end());
  image.insert(image.end(), {0xFA, 0xFA});
  image.resize(image.size() + 15);  // neither parameters nor variables
  image.insert(image.end(), {0xAE, 0xAE, 0xAD, 0xAD});
  return image;
}

/// Runs code in a machine of its own; the result cell counts as wanted.
struct Execution {
  Execution(uint16_t version, const std::vector<uint8_t>& code) : image(Image(version, code)) {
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

/// Pushes both numbers, applies the operators and returns the result.
Execution Calculate(int32_t left, int32_t right, std::initializer_list<uint8_t> operators) {
  std::vector<uint8_t> code(10);
  code[0] = code[5] = 163;
  std::memcpy(&code[1], &left, 4);
  std::memcpy(&code[6], &right, 4);
  code.insert(code.end(), operators);
  code.push_back(5);
  return Execution(500, code);
}

TEST(TypedOperators, WidenIntegersThatOverflow) {
  const struct {
    int32_t left, right;
    std::initializer_list<uint8_t> operators;
    uint16_t type;
    int64_t result;
  } cases[] = {
      {2, 3, {134}, 8, 5},
      {INT32_MAX, 1, {134}, 9, 2147483648},
      {INT32_MIN, 1, {135}, 9, -2147483649},
      {65536, 65536, {136}, 9, 4294967296},
      {INT32_MAX, 1, {134, 163, 0, 0, 0, 0, 147}, 1, 1},          // what is wide stays so: it is above 0,
      {INT32_MAX, 1, {134, 163, 1, 0, 0, 0, 135}, 9, INT32_MAX},  // also when it would fit again
      {-7, 2, {73}, 8, -1},
      {INT32_MIN, -1, {73}, 8, 0},
      {1, 2, {143}, 1, 1},
      {1, 2, {195, 5, 0, 0, 0, 163, 9, 0, 0, 0, 163, 4, 0, 0, 0}, 8, 4},  // 1 > 2 is false: jumps over the 9
  };
  for (const auto& test : cases) {
    const Execution run = Calculate(test.left, test.right, test.operators);
    EXPECT_EQ(run.result.stType.wCode, test.type) << test.left;
    const auto result = test.type == 9 ? run.result.Contenu<int64_t>() : run.result.Contenu<int32_t>();
    EXPECT_EQ(result, test.result) << test.left;
  }
}

TEST(TypedOperators, DivideIntoReals) {
  EXPECT_EQ(Calculate(7, 2, {137}).result.Contenu<double>(), 3.5);
  EXPECT_EQ(Calculate(7, 0, {137}).vm->m_clErreur.m_nErreur, 1085u);
  EXPECT_EQ(Calculate(0, 0, {137}).vm->m_clErreur.m_nErreur, 1085u);
  EXPECT_EQ(Calculate(7, 0, {73}).vm->m_clErreur.m_nErreur, 1085u);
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
