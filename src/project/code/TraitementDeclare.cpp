/*
 * Reads the handlers declared behind an instruction, hands them out and runs them.
 * nLitDeclarationsTraitements fills the frame's queue, from which nChercheTraitement or
 * pclDepileTraitement takes the first one, and nExecute runs it in a new frame. While queued, a
 * handler belongs to its frame and holds no reference to it; one that leaves with
 * pclDepileTraitement keeps the frame alive.
 */
#include "project/code/TraitementDeclare.h"

#include "foundation/Partage.h"
#include "host/VersionCode.h"
#include "instructions/Instruction.h"
#include "interpreter/VM.h"
#include "project/code/ContexteExecution.h"

// The two objects are noted now, since the VM's state may have changed by the time the handler
// runs.
CTraitementDeclare::CTraitementDeclare(CContexteExecution& contexte, uint32_t nPosition)
    : m_contexte(contexte),
      m_nPosition(nPosition),
      m_pclArgument1(contexte.pclVM()->m_stEtat.pclArgument1),
      m_pclArgument2(contexte.pclVM()->m_stEtat.pclArgument2) {}

CTraitementDeclare::~CTraitementDeclare() {
  if (m_bGardeContexte) m_contexte.Release();
}

// Called once, when the handler leaves the queue. Doing it earlier would make a cycle, with frame
// and handler keeping each other alive.
void CTraitementDeclare::GardeContexte() {
  m_contexte.AddRef();
  m_bGardeContexte = true;
}

int32_t CTraitementDeclare::Release() {
  const int32_t nReste = nRetireReference(m_nReferences);
  if (nReste == 0) delete this;
  return nReste;
}

// The execution interface has no Release, so the added reference has to be given back through
// IReferenceTraitement.
IExecutionTraitement* CTraitementDeclare::piGetInterfaceExecution() {
  AjouteReference(m_nReferences);
  return this;
}

int32_t CTraitementDeclare::nExecute(SValeurVM* pclResultat) {
  CVM& vm = *m_contexte.pclVM();
  auto* const pclContexte = new (std::nothrow) CContexteExecution(m_contexte.Module());
  if (!pclContexte) return 0;
  // The new frame takes over the layout of the declaring one; only its start position differs.
  if (!pclContexte->bCopieDisposition(m_contexte, vm)) {
    pclContexte->Release();
    return 0;
  }
  pclContexte->m_pPosition = pclContexte->m_pDebutCode + m_nPosition;
  return vm.__bExecuteTraitementDeclare(*pclContexte, &m_contexte.m_stObjet, m_pclArgument1, m_pclArgument2,
                                        pclResultat);
}

// Answers 0 on error, 1 when no declaration follows and 2 when some were read. The former queue
// goes to the caller in each case. A declaration is the opcode, a kind byte, a length of 4 bytes
// and the body: at position 100 with length 20, the body starts at 106 and the next instruction at
// 126.
int32_t CContexteExecution::nLitDeclarationsTraitements(FileTraitements& tabSauves) {
  constexpr uint8_t kDeclaration = 131;
  enum Genre : uint8_t { kNomme = 1, kNumerote = 2 };

  tabSauves = std::exchange(Annexes().tabTraitements, {});
  if (*m_pPosition != kDeclaration) return 1;
  const uint8_t* const pFin = m_pDebutCode + m_pclModule->nTailleCode();
  while (*m_pPosition == kDeclaration) {
    const uint8_t* p = m_pPosition + 1;
    const auto nGenre = Lit<uint8_t>(p);
    const auto nOctets = Lit<uint32_t>(p);
    // The length must stop short of the end, because the loop reads an opcode right after the
    // body.
    if (p >= pFin || nOctets >= static_cast<size_t>(pFin - p)) {
      m_pclVM->m_clErreur.SetErreur(1004);
      return 0;
    }
    const uint8_t* const pSuite = p + nOctets;
    CTraitementDeclare* pclTraitement = nullptr;
    if (nGenre == kNomme) {
      p += 4;
      // The link's width depends on the module's version, and the handler's code begins right
      // behind it.
      const uint64_t nLien = m_pclModule->bAnciensLiens() ? Lit<uint32_t>(p) : Lit<uint64_t>(p);
      pclTraitement =
          new (std::nothrow) CTraitementNomme(*this, p - m_pDebutCode, m_pclModule->pszTexte(nLien));
    } else if (nGenre == kNumerote) {
      const auto nComposant = Lit<uint8_t>(p);
      const auto wFonction = Lit<uint16_t>(p);
      const auto nAction = Lit<uint8_t>(p);
      pclTraitement =
          new (std::nothrow) CTraitementNumerote(*this, p - m_pDebutCode, nComposant, wFonction, nAction);
    } else {
      SignaleCodeTropRecent(&m_pclVM->m_clErreur, kNouvelleFonction, m_pclModule->nVersion(), -1);
    }
    // Reached with null after an unknown kind or a failed allocation; the position still points at
    // that declaration.
    if (!pclTraitement) return 0;
    Annexes().tabTraitements.emplace_back(pclTraitement);
    m_pPosition = pSuite;
  }
  return 2;
}

// Answers 2 when the queue is empty, 1 when the first handler has another name and 0 when it is
// found; only then is the output written.
int32_t CContexteExecution::nChercheTraitement(const char* pszCle, IExecutionTraitement** ppiExecution) {
  CTraitementDeclare* const pclPremier = pclPremierTraitement();
  if (!pclPremier) return 2;
  if (!pclPremier->bCorrespond(pszCle)) return 1;
  *ppiExecution = pclPremier;
  // Nobody gives that interface back: the handler stays with the frame.
  FileTraitements& tabTraitements = Annexes().tabTraitements;
  // Moving it to tabTrouves keeps the returned pointer valid; the erase then removes only an empty
  // entry.
  Annexes().tabTrouves.push_back(std::move(tabTraitements.front()));
  tabTraitements.erase(tabTraitements.begin());
  return 0;
}

IReferenceTraitement* CContexteExecution::pclDepileTraitement() {
  if (!pclPremierTraitement()) return nullptr;
  FileTraitements& tabTraitements = Annexes().tabTraitements;
  // The caller receives the reference the handler was made with and must release it.
  CTraitementDeclare* const pclPremier = tabTraitements.front().release();
  tabTraitements.erase(tabTraitements.begin());
  pclPremier->GardeContexte();
  return pclPremier;
}
