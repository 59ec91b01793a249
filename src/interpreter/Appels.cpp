#include "interpreter/VM.h"

void CVM::RangeValeurRetour() {
  SValeurVM& valeur = Retire();
  SValeurVM* const pclResultat = m_stEtat.pclResultat;
  if (!pclResultat) return valeur.Libere(this);
  SValeurVM ancienne;
  SValeurVM::Deplace(ancienne, *pclResultat);
  SValeurVM::Deplace(*pclResultat, valeur);
  ancienne.Libere(this);
}
