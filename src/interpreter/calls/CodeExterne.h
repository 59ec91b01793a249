#pragma once

#include <cstdint>
#include <span>

class CModuleCode;
class CVM;
class CXError;
struct STBlocCode;
struct STReferenceObjet;
struct SValeurVM;

// Code that the host or a component module has a machine run, beside the operations of the machine itself.

/// Runs a block. The stack holds a result cell and the arguments; all of them go. The result replaces what the
/// destination holds. False: the error is on the machine.
[[nodiscard]] bool bExecuteBloc(CVM& vm, STBlocCode& bloc, uint32_t nArguments,
                                const STReferenceObjet* pstObjet, void* pclObjet, void* pclArgument2,
                                bool bListeVariable, SValeurVM* pclResultat);
/// The same with copies of the caller's values.
[[nodiscard]] bool bExecuteBlocArguments(CVM& vm, STBlocCode& bloc, const STReferenceObjet* pstObjet,
                                         std::span<const SValeurVM> arguments, void* pclObjet,
                                         void* pclArgument2, SValeurVM* pclResultat);
/// On the machine that the code belongs to, when it is one of the same thread. False: the error is on the
/// calling machine.
[[nodiscard]] bool bExecuteBlocVM(CVM& vm, CVM& cible, STBlocCode& bloc, const STReferenceObjet* pstObjet,
                                  std::span<const SValeurVM> arguments, SValeurVM* pclResultat);
/// The same for a procedure's full name.
[[nodiscard]] bool bExecuteProcedureNomVM(CVM& vm, uint32_t nSelecteur, const char* pszNom,
                                          std::span<const SValeurVM> arguments, SValeurVM* pclResultat);
/// For another program's call of a delegate, on whatever thread. The first cell gets the result, those behind
/// it are the arguments, which the procedure may change.
[[nodiscard]] bool bAppelDelegue(CVM& vm, STBlocCode& bloc, void* pclObjet, std::span<SValeurVM> cellules,
                                 CXError* pclErreur);
/// Moves the last cells. False: the target is full, and nothing has moved.
[[nodiscard]] bool bDeplaceCellules(CVM& source, CVM& cible, uint32_t nCellules);

/// What component modules learn about the code of a key; without code every answer is 0.
class CPoigneeCode {
 public:
  virtual uint32_t nReserve0() { return 0; }
  virtual void Detruit(uint32_t nDrapeaux);  // 1
  virtual int32_t bPresent() { return m_pclModule != nullptr; }
  virtual uint32_t nParametresMinimum();  // 3
  virtual uint32_t nParametres();
  virtual uint32_t nDrapeau4();  // 5

  explicit CPoigneeCode(CModuleCode* pclModule) : m_pclModule(pclModule) {}  // takes over the reference
  ~CPoigneeCode();
  CPoigneeCode(const CPoigneeCode&) = delete;
  CPoigneeCode& operator=(const CPoigneeCode&) = delete;

 private:
  CModuleCode* const m_pclModule;
};
