#pragma once

#include <cstdint>

class CVM;
struct STFonctionComposant;
struct SValeurVM;

/// What travels through the chain of hooks with every call into a component.
class CMaillonParcours {
 public:
  uint32_t m_bTrace = 0;
};

/// The call of a component's function.
struct CAppelFonction : CMaillonParcours {
  void* pclObjet = nullptr;  // that the syntax works on
  int32_t nComposant;
  void* piComposant;
  int32_t nFonction;
  const STFonctionComposant* pstFonction;
  int32_t nSyntaxe;
  int32_t nArguments;
  uint32_t nOptions;  // OptionAppelFonction
};

/// An argument as a function that declares a parameter of that code takes it: the address lasts as long as
/// the call. Null: the error is on the machine.
void* pGetArgumentNatif(CVM& vm, SValeurVM& argument, uint32_t nCode);

enum OptionAppelFonction : uint32_t {
  kGardeErreurNonFatale = 4,          // the error waits for the end of the procedure
  kRendErreurNonFatale = 0x80000000,  // it comes back as a failure
};

constexpr uint32_t kAppelRefuse = 0x10000;  // from here on a hook's or a call's answer is a failure
