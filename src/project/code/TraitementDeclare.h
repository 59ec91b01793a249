#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "foundation/strings/Sz.h"

class CContexteExecution;
struct SValeurVM;

/// How others run a handler that they have found.
class IExecutionTraitement {
 public:
  virtual const char* pszGetNom() = 0;                   // 0
  virtual int32_t nExecute(SValeurVM* pclResultat) = 0;  // 1: 0 = it could not run

 protected:
  ~IExecutionTraitement() = default;
};

/// Through which others hold a handler.
class IReferenceTraitement {
 public:
  virtual int32_t Release() = 0;                                // 0
  virtual IExecutionTraitement* piGetInterfaceExecution() = 0;  // 1: with a reference added

 protected:
  ~IReferenceTraitement() = default;
};

/// Code that stands in for what an instruction is about to call; it follows that instruction. It runs in a
/// frame of its own, which shares the variables of the declaring one. Counted; made with one reference.
class CTraitementDeclare : public IReferenceTraitement, public IExecutionTraitement {
 public:
  CTraitementDeclare(CContexteExecution& contexte, uint32_t nPosition);
  CTraitementDeclare(const CTraitementDeclare&) = delete;
  CTraitementDeclare& operator=(const CTraitementDeclare&) = delete;

  virtual bool bCorrespond(const char* /*pszNom*/) const { return false; }
  virtual bool bCorrespond(uint8_t /*nComposant*/, uint16_t /*nFonction*/) const { return false; }

  int32_t Release() override;
  IExecutionTraitement* piGetInterfaceExecution() override;
  int32_t nExecute(SValeurVM* pclResultat) override;

  /// Who takes it out of the queue of its frame keeps the frame with it.
  void GardeContexte();

 protected:
  virtual ~CTraitementDeclare();

 private:
  int32_t m_nReferences = 1;
  CContexteExecution& m_contexte;
  bool m_bGardeContexte = false;
  uint32_t m_nPosition;  // of the handler's code
  void* m_pclArgument1;  // the objects for which the declaring code runs
  void* m_pclArgument2;
};

/// In place of a process of that name.
class CTraitementNomme final : public CTraitementDeclare {
 public:
  CTraitementNomme(CContexteExecution& contexte, uint32_t nPosition, const char* pszNom)
      : CTraitementDeclare(contexte, nPosition), m_szNom(pszNom) {}

  bool bCorrespond(const char* pszNom) const override { return m_szNom.bEgalSansCasse(pszNom); }
  const char* pszGetNom() override { return m_szNom.psz(); }

 private:
  CXSz m_szNom;
};

/// In place of a built-in function.
class CTraitementNumerote final : public CTraitementDeclare {
 public:
  enum Action : uint8_t { kIgnore = 1, kExecute = 2, kExecuteAussi = 3 };

  CTraitementNumerote(CContexteExecution& contexte, uint32_t nPosition, uint8_t nComposant,
                      uint16_t wFonction, uint8_t nAction)
      : CTraitementDeclare(contexte, nPosition),
        m_nComposant(nComposant),
        m_wFonction(wFonction),
        m_nAction(nAction) {}

  bool bCorrespond(uint8_t nComposant, uint16_t wFonction) const override {
    return nComposant == m_nComposant && wFonction == m_wFonction;
  }
  const char* pszGetNom() override;  // of the function, in the language of the programmer
  uint8_t nAction() const { return m_nAction; }

 private:
  uint8_t m_nComposant;
  uint16_t m_wFonction;
  uint8_t m_nAction;  // Action
};

struct LibereTraitement {
  void operator()(CTraitementDeclare* pclTraitement) const { pclTraitement->Release(); }
};
/// The handlers of one instruction, in the order of their declaration. Only the first one is asked.
using FileTraitements = std::vector<std::unique_ptr<CTraitementDeclare, LibereTraitement>>;
