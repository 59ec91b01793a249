#pragma once

#include <string>
#include <vector>

#include "host/LienExecution.h"
#include "interpreter/VM.h"
#include "interpreter/threads/ContexteThreadExec.h"
#include "project/contexts/ContexteVM.h"
#include "project/contexts/Origine.h"
#include "support/Valeur.h"

class Programme;

/// The code of a program as the engine has loaded it, once for all machines that run it.
class ContexteEssai : public CContexteVM {
 public:
  ContexteEssai() : CContexteVM(&m_origine, nullptr) { m_origine.m_pclContexte = this; }
  explicit ContexteEssai(std::string_view fichier);
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }

  COrigine m_origine;
};

/// A machine that runs a program's procedures, with a thread context of its own. Make it on one thread and
/// use it on another, but not on two at once.
class Machine {
 public:
  explicit Machine(Programme& programme);
  ~Machine();
  Machine(const Machine&) = delete;
  Machine& operator=(const Machine&) = delete;

  /// The result, or Erreur(number) when an error ended the call. The machine is then ready for the next one.
  Valeur appelle(const std::string& procedure, const std::vector<Valeur>& arguments = {});
  /// The same for a built-in function of the engine, by its French or English name. A warning is an error
  /// here.
  Valeur fonction(std::string_view nom, const std::vector<Valeur>& arguments = {});
  const CXError& erreur() const { return m_erreur; }  // of the last call

  CVM& vm() { return *m_pclVM; }
  CContexteThreadExec& thread() { return m_thread; }

 private:
  void Termine(const SValeurVM* pBase);

  Programme& m_programme;
  CContexteThreadExec m_thread;
  CVM* m_pclVM;
  CXError m_erreur;
};
