// Errors and exceptions that the program raises.

#include "builtins/Entree.h"

ENTREE(ErreurDéclenche_1, [](SAppelMoteur& appel, uint32_t nErreur) {
  static_cast<void>(appel.vm.bDeclencheErreur(&appel.erreur, nErreur, nullptr));
})
ENTREE(ErreurDéclenche_2, [](SAppelMoteur& appel, uint32_t nErreur, const char* pszMessage) {
  static_cast<void>(appel.vm.bDeclencheErreur(&appel.erreur, nErreur, pszMessage));
})
ENTREE(ExceptionPropage_1, [](SAppelMoteur& appel) { appel.vm.__PropageException(nullptr); })
ENTREE(ExceptionPropage_2,
       [](SAppelMoteur& appel, const char* pszMessage) { appel.vm.__PropageException(pszMessage); })
