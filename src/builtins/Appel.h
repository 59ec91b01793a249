#pragma once

#include <cstddef>
#include <cstdint>

class CContexteAppelModule;
class CVM;
class CXError;
class IComposantVM;

/// The call of a built-in function, as its entry gets it.
struct STInfoAppelFonction {
  CVM* pclVM;
  int32_t nComposant;
  int32_t nFonction;
  int32_t nSyntaxe;
  int32_t nArguments;       // cells on the stack: the declared parameters and further ones
  void* tabArguments[128];  // one for each declared parameter
};
static_assert(offsetof(STInfoAppelFonction, tabArguments) == 20);

/// What the tables name for a syntax, of the engine and of component modules. It reads the arguments that the
/// machine has prepared and hands the result back through operation 149 of the machine. What goes wrong
/// stands in the component's error object afterwards. The answer means nothing.
using EntreeFonction = uint32_t(STInfoAppelFonction& stAppel, IComposantVM& composant, void** ppArguments);

/// The same for a syntax that works on an object, its first argument. The result goes through operation 200.
using EntreeFonctionObjet = uint32_t(void* piObjet, void** ppArguments, CContexteAppelModule& appel,
                                     CXError& erreur);
