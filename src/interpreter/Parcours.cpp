/*
 * Holds the default answers of walks and the code that ends loops. Ending one closes its walk,
 * gives the loop variable its slot back and fetches the state of the enclosing loop from the
 * frame. TermineParcoursContexte repeats this until no saved state is left.
 */
#include "interpreter/Parcours.h"

#include "elements/Element.h"
#include "interpreter/VM.h"
#include "project/code/ContexteExecution.h"

CElement* IParcours::pclGetElement(CXError* pclErreur) {
  if (pclErreur) pclErreur->SetErreur(1150);
  return nullptr;
}

CElement* IParcours::pclGetElementPosition(uint32_t, uint32_t, CXError* pclErreur) {
  if (pclErreur) pclErreur->SetErreur(1149);
  return nullptr;
}

int32_t IParcours::bGetIndice(int32_t nCompteur, SValeurVM* pclCellule, CVM*, CXError*) {
  pclCellule->SetScalaire(8, nCompteur);
  return 1;
}

bool CVM::bTermineParcours(bool bGardeContexte) {
  if (m_stParcours.pszFichier) TermineParcoursFichier(*this, m_stParcours, bGardeContexte);
  // Taken out of the state first, so that code run by the ending does not find the same walk
  // again.
  if (IParcours* const piParcours = std::exchange(m_stParcours.piParcours, nullptr)) {
    if (!(m_stParcours.nDrapeaux & kParcoursEmpileValeur) && m_stParcours.nVariable != 0xFFFF) {
      RendVariableParcours();
    }
    piParcours->nTermine(this);
    piParcours->Detruit(1);
  }
  return Contexte().bDepileSauvegarde(m_stParcours);
}

/// The loop variable stands in its slot again, with the last value that the walk has given.
void CVM::RendVariableParcours() {
  CElement* const pclVariable = std::exchange(m_stParcours.pclSauve, nullptr);
  CElement* const pclElement = Contexte().pclRemplaceLocale(m_stParcours.nVariable, pclVariable);
  // Without two distinct elements there is no value to carry over.
  if (!pclElement || !pclVariable || pclElement == pclVariable) return;
  SValeurVM valeur;
  if (pclElement->bGetValeur(&valeur, this, nullptr)) pclVariable->bSetValeur(&valeur, this, nullptr, 0);
  valeur.Libere(this);
}

void CVM::TermineParcoursContexte() {
  while (bTermineParcours(false)) {
  }
}
