#include "host/FinProgramme.h"

#include "host/ServicesElements.h"
#include "interpreter/VM.h"

SFinProgramme gstFinProgramme;

void ArreteProgramme(CVM& vm) {
  CVM* pclRacine = &vm;
  while (pclRacine->m_pclParent) pclRacine = pclRacine->m_pclParent;
  for (CVM* const pclVM : {pclRacine, gpclVMPrincipale}) {
    if (!pclVM) continue;
    pclVM->DemandeEtat(kArret);
    pclVM->FixeEtatVMFilles(kArret, nullptr);
  }
  gstFinProgramme.bDemandee = true;
}

void ArreteProgrammeAvecCode(CVM& vm, bool bRelance, const CXError* pclCause) {
  gstFinProgramme.bRelance = bRelance;
  if (gstFinProgramme.pfnRappel) gstFinProgramme.pfnRappel(pclCause, gstFinProgramme.pUtilisateur);
  ArreteProgramme(vm);
}
