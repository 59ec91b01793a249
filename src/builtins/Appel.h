#pragma once

#include <cstdint>

class CVM;

/// The call of a built-in function, as its entry gets it. Behind it lie the addresses of the arguments.
struct STInfoAppelFonction {
  CVM* pclVM;
  int32_t nComposant;
  int32_t nFonction;
  int32_t nSyntaxe;
  int32_t nArguments;  // cells on the stack: the declared parameters and further ones
  void* tabArguments[128];
};
