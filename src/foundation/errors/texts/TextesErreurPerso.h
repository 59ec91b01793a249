#pragma once

#include <cstdint>

#include "foundation/containers/Tableau.h"
#include "foundation/strings/Sz.h"

class CXTextesErreurPerso;

/// What an application offers to do about an error; the display runs it when the user asks.
struct SActionErreur {
  CXSz szTexte;
  void (*pfnLance)(CXTextesErreurPerso& textes, const char* pszTexte, uint32_t hFenetre);
};

/// Receives the texts and actions that an application gives for its errors in a file of its own. The displays
/// derive from it.
class CXTextesErreurPerso {
 public:
  /// The folder that is searched when the file is not beside the program.
  virtual bool bGetRepertoireRecherche(char* pszRepertoire, uint32_t nCapacite) = 0;  // 0
  virtual void AjouteActionLance(const char* pszLibelle) = 0;                         // 1
  virtual void AjouteActionAide(const char* pszLibelle) = 0;                          // 2
  virtual bool bAfficheAide(const char* pszSujet, uint32_t hFenetre) = 0;             // 3

  CXTextesErreurPerso() = default;
  CXTextesErreurPerso(const CXTextesErreurPerso&) = delete;
  CXTextesErreurPerso& operator=(const CXTextesErreurPerso&) = delete;

  void AjouteAction(const char* pszTexte, decltype(SActionErreur::pfnLance) pfnLance);
  int32_t nActions() const { return m_tabActions.nNombre(); }
  const SActionErreur& Action(int32_t nIndice) const {
    return *m_tabActions.Element<SActionErreur*>(nIndice);
  }

  int32_t m_bMessages = 0;  // lines were found
  int32_t m_bActions = 0;
  CXSz m_szMessage;  // the lines, each with its CR LF

 protected:
  ~CXTextesErreurPerso();

 private:
  CXTableau m_tabActions{sizeof(SActionErreur*), 20, 20};
};

/// Reads what the application gives for an error (public code) that a module raised.
void ChargeFichierErreurPerso(CXTextesErreurPerso& textes, const char* pszModule, int32_t nErreur);
/// Adds the application's message, with its title, to a text.
void ComposeMessagePerso(CXSz& szTexte, const CXTextesErreurPerso& textes);
