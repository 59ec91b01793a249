#pragma once

#include <cstring>

#include "instructions/Forme.h"
#include "interpreter/VM.h"
#include "project/code/ContexteExecution.h"

#define INSTRUCTION(nOpcode, Genre, pfn, ...) Forme##Genre pfn;
#include "instructions/Instructions.def"
#define INSTRUCTION(nOpcode, Genre, pfn) Forme##Genre pfn;
#include "instructions/InstructionsV7.def"

extern const TableInstructions gtabInstructionsV8;  // for code of format above 102
extern const TableInstructions gtabInstructionsV7;

/// From now on calls of built-in functions pass through the hooks of those who follow the program: profiler,
/// recorders, tests. For the life of the library, on all threads.
void InstalleAppelsTraces();

/// What the native compiler and other readers of the code know of an instruction.
struct SDescriptionInstruction {
  uint8_t nOperandes;
  uint32_t nDisposition;  // GenreOperande, 4 bits each, the first operand lowest
  uint16_t wDrapeaux;     // DrapeauInstruction
  uint8_t nClasse;        // effect on the stack
  uint8_t nNatif;         // HandlerNatif
  const char* pszNom;
};
extern const std::array<SDescriptionInstruction, 256> gtabDescriptionsInstructions;

enum GenreOperande : uint32_t { U8 = 1, U16, U32, B8, I32, B18, B10, COMPTE, ID8 };
enum HandlerNatif : uint8_t { Meme, Vide, Propre };
enum DrapeauInstruction : uint16_t {
  kSaut = 0x1,
  kSautConditionnel = 0x2,
  kDecodeurPropre = 0x24,
  kFin = 0x10,
  kBooleen = 0x100,
  kNonCompilable = 0x8000,
};

/// The operand at the position, which moves behind it.
template <class T>
T Lit(Position& p) {
  T valeur;
  std::memcpy(&valeur, p, sizeof valeur);
  p += sizeof valeur;
  return valeur;
}

/// For damaged code that has taken more cells from the stack than it has pushed.
void RefusePileVide(CVM& vm);

/// Ends a direct handler through a simple function, which finds the position in the frame and may change it.
template <auto* pfn>
[[gnu::regparm(2), gnu::noinline]] Position Passe(CVM& vm, Position p) {
  vm.SetPosition(p);
  pfn(vm);
  if (vm.pSommet() < vm.Contexte().m_pPlancher) [[unlikely]]
    RefusePileVide(vm);
  return vm.pPosition();
}

/// Ends a direct handler that leaves the run state alone: goes on with the next instruction without the
/// detour over the run loop. The jump replaces the return, so no local with a destructor or a known address
/// may be alive.
inline Position Suite(CVM& vm, Position p) {
#ifdef __OPTIMIZE__
  return (*vm.m_ptabSuite.load(std::memory_order_relaxed))[*p](vm, p + 1);
#else
  static_cast<void>(vm);
  return p;
#endif
}

/// Ends a handler on code that no compiler writes, such as a local that the procedure does not have: error
/// 1004.
FormeSimple RefuseCode;
/// The same for what only a newer engine knows. The place tells developers where this one gave up.
void RefuseNouveaute(CVM& vm, int32_t nLieu);

/// Whether a jump from there stays in the code.
inline bool bSautPermis(const CVM& vm, Position p, int32_t nDeplacement) {
  const CModuleCode& module = vm.Contexte().Module();
  return static_cast<uint32_t>(p - module.pCode()) + nDeplacement <= module.nTailleCode();
}

/// Takes the jump whose offset stands at the position and counts from behind itself, or goes on there. Two
/// ways, because the processor guesses a branch but has to wait for a computed position.
inline Position SauteOuSuite(CVM& vm, Position p, bool bSaut) {
  const auto nDeplacement = Lit<int32_t>(p);
  if (!bSaut) return Suite(vm, p);
  if (!bSautPermis(vm, p, nDeplacement)) [[unlikely]]
    return Passe<RefuseCode>(vm, p);
  return Suite(vm, p + nDeplacement);
}

/// The same after the handler has written a cell at the top: counts it as pushed.
FormeDirecte SuitePileAtteinte;
inline Position EmpileEtSuite(CVM& vm, Position p) {
  if (++vm.m_stEtat.pSommet >= vm.m_pLimite) [[unlikely]]
    return SuitePileAtteinte(vm, p);
  return Suite(vm, p);
}

inline Position CVM::pPosition() const {
  return m_stEtat.pclContexte->m_pPosition;
}
inline void CVM::SetPosition(Position p) {
  m_stEtat.pclContexte->m_pPosition = p;
}
/// The same from within an instruction; the run loop catches it.
[[noreturn]] void LeveCodeRefuse();
/// Never reads on where the code ends within the instruction.
template <class T>
T CVM::Operande() {
  const T valeur = Lit<T>(m_stEtat.pclContexte->m_pPosition);
  if (!bSautPermis(*this, pPosition(), 0)) [[unlikely]]
    LeveCodeRefuse();
  return valeur;
}
/// For simple handlers: takes a jump whose offset has been read.
inline void Saute(CVM& vm, int32_t nDeplacement) {
  if (!bSautPermis(vm, vm.pPosition(), nDeplacement)) return RefuseCode(vm);
  vm.SetPosition(vm.pPosition() + nDeplacement);
}
/// A run of operands, which the position leaves behind.
const uint8_t* pOperandes(CVM& vm, uint32_t nOctets);
