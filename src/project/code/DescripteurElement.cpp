#include "project/code/DescripteurElement.h"

#include <atomic>
#include <cstring>
#include <mutex>

#include "interpreter/VM.h"
#include "project/contexts/ContexteVM.h"

namespace {

constinit std::atomic<uint32_t> gnDescripteurs = 0;
constinit std::mutex gVerrouNoms;

}  // namespace

CDescripteurElement::CDescripteurElement(CVM& vm) : m_nNumero(++gnDescripteurs), m_vm(vm) {}

const char* CDescripteurElement::pszGetNomComplet() {
  const VerrouPartage verrou(gVerrouNoms);
  if (m_szNomComplet.bEstVide()) {
    CXSz szNom;
    CopieNom(&szNom);
    CContexteVM* const pclProjet = m_vm.pclContexteProjet();
    m_szNomComplet.AffecteConcatene(pclProjet ? pclProjet->pszGetNomComplet() : "", ":");
    m_szNomComplet.AjouteN(szNom.psz(), strcspn(szNom.psz(), "."));
  }
  return m_szNomComplet.psz();
}
