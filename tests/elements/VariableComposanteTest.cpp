/*
 * Checks that a variable living in a component goes back to that component instead of keeping a
 * value of its own. The component hands out the address of its integer, the variable works on it
 * in place, and the component is then told of the write and may refuse it. The variable finds the
 * component through the VM and its thread, so the thread gets its components before the VM is
 * built.
 */
#include "elements/variables/VariableComposante.h"

#include "foundation/errors/Error.h"
#include "host/ComposantsFramework.h"
#include "interpreter/VM.h"
#include "interpreter/threads/ContexteThreadExec.h"
#include "support/Valeur.h"

namespace {

/// A component with one integer, number 3.
class CComposantsEssai final : public CComposantsFramework {
 public:
  void Detruit(uint32_t) override {}
  void* pGetComposant(uint32_t, CXError*) override { return nullptr; }
  int32_t bAppelleFonction(uint32_t, uint32_t, void**, const void**, CXError*) override { return 0; }
  int32_t bVerifieVariable(uint32_t, uint32_t, void**, const SEntreeVariable**, CXError*) override {
    return 0;
  }
  // Returning the address lets the caller change the value in place. A number other than 3 gives
  // error 3010 and a null pointer.
  void* bLitVariable(const SAccesVariable* pstAcces, const SEntreeVariable** ppstVariable,
                     CXError* pclErreur) override {
    if (pstAcces->nVariable != 3) {
      pclErreur->SetErreur(3010);
      return nullptr;
    }
    *ppstVariable = &m_stVariable;
    return &m_nValeur;
  }
  int32_t bEcritVariable(const SAccesVariable*, CXError*) override {
    ++m_nEcritures;
    return m_bAccepte;
  }

  SEntreeVariable m_stVariable{"Essai", "Test", 0, 3, 0, zqEntier_4};
  int32_t m_nValeur = 5;
  int m_nEcritures = 0;
  bool m_bAccepte = true;
};

TEST(VariableComposante, AsksItsModuleEachTime) {
  CComposantsEssai composants;
  CContexteThreadExec thread("Test", nullptr);
  thread.m_pclComposants = &composants;
  CVM& vm = *new CVM({.pclThread = &thread});
  vm.AddRef();
  CXError& erreur = vm.m_clErreur;

  CVariableComposante variable(1, 3, 0, -1);
  SValeurVM valeur;
  EXPECT_TRUE(variable.bGetValeur(&valeur, &vm, &erreur));
  EXPECT_EQ(Valeur(valeur), 5);
  EXPECT_EQ(composants.m_nEcritures, 0);
  // Writing 5 keeps 5, the increment makes 6 and adding 5 makes 11. Each change reports one write,
  // so AjouteNombre ends at 16 with 4 writes.
  EXPECT_TRUE(variable.bSetValeur(&valeur, &vm, &erreur, 0));
  EXPECT_TRUE(variable.bIncremente(&vm, &erreur));
  EXPECT_TRUE(variable.bAjoute(&valeur, &vm, &erreur));
  EXPECT_EQ(composants.m_nValeur, 11);
  EXPECT_TRUE(variable.bAjouteNombre(valeur, &vm, &erreur));
  EXPECT_EQ(composants.m_nValeur, 16);
  EXPECT_EQ(composants.m_nEcritures, 4);

  // The module may refuse a change after it was made.
  composants.m_bAccepte = false;
  // The refusal comes back as false, but 16 has become 15 and is not restored.
  EXPECT_FALSE(variable.bDecremente(&vm, &erreur));
  EXPECT_EQ(composants.m_nValeur, 15);

  EXPECT_TRUE(variable.bResout(&vm, &erreur));
  EXPECT_EQ(variable.pGetStockage(), &composants.m_nValeur);
  EXPECT_EQ(variable.wGetTypeValeur(), 8);
  EXPECT_FALSE(CVariableComposante(1, 4, 0, -1).bGetValeur(&valeur, &vm, &erreur));
  EXPECT_EQ(erreur.m_nErreur, 3010u);
  // Without a VM the component cannot be reached, hence 1150 and not its own 3010.
  EXPECT_FALSE(variable.bGetValeur(&valeur, nullptr, &erreur));
  EXPECT_EQ(erreur.m_nErreur, 1150u);
  thread.m_pclComposants = nullptr;
  vm.Release();
}

}  // namespace
