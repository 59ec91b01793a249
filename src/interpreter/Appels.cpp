#include "interpreter/VM.h"

void CVM::RangeValeurRetour() {
  // A structure has to become an instance, and outside callers have holders of their own.
  if (Cellule().stType.wCodeNu() == zqStructure || m_stEtat.pclResultatExterne ||
      m_stEtat.pstResultatExterne) {
    return SignaleAbsence("CVM::RangeValeurRetour");
  }
  SValeurVM& valeur = Retire();
  SValeurVM* const pclResultat = m_stEtat.pclResultat;
  if (!pclResultat) return valeur.Libere(this);
  SValeurVM ancienne;
  SValeurVM::Deplace(ancienne, *pclResultat);
  SValeurVM::Deplace(*pclResultat, valeur);
  ancienne.Libere(this);
}
