#pragma once

#include <cstdint>

#include "elements/TableVariables.h"
#include "foundation/Partage.h"
#include "foundation/strings/Sz.h"

class CKVL;

/// Tells component modules and the debugger to which part of the program some code belongs.
class CDescripteurElement {
 public:
  // The operation table, shared with component modules.
  virtual const char* pszGetNom() = 0;                            // 0
  virtual const char* pszGetNomDurable() { return pszGetNom(); }  // 1: as long as the descriptor stands
  virtual const char* pszGetNomComplet();                         // 2: with the project's
  virtual void CopieNom(CXSz* pszNom) { pszNom->Affecte(pszGetNom()); }  // 3
  virtual uint32_t nGetGenre() { return 7; }                             // 4
  virtual uint32_t bMarque() { return m_bMarque; }                       // 5
  virtual void Marque() { m_bMarque = 1; }                               // 6
  virtual uint32_t nGetMot1() { return m_tabMots[0]; }                   // 7
  virtual uint32_t nGetMot2() { return m_tabMots[1]; }                   // 8
  virtual uint32_t nGetParent() { return 0; }                            // 9: its number
  virtual uint32_t nGetGenreElement() { return 7; }                      // 10
  virtual uint32_t nGetGenreCode() { return 10; }                        // 11
  virtual void Detruit(uint32_t nDrapeaux) = 0;                          // 12

  explicit CDescripteurElement(CVM& vm);
  CDescripteurElement(const CDescripteurElement&) = delete;
  CDescripteurElement& operator=(const CDescripteurElement&) = delete;

  const uint32_t m_nNumero;    // no other descriptor of the process has it
  uint32_t m_tabMots[2] = {};  // of who made it

 protected:
  ~CDescripteurElement() = default;

 private:
  CVM& m_vm;
  uint32_t m_bMarque = 0;
  CXSz m_szNomComplet;
};

/// What declares variables for others: a collection of procedures.
struct SProprietaireCode {
  CXSz szNom;
  CKVL* pclBibliotheque = nullptr;  // that brings it; null: the project itself
  int32_t nUtilisations = 0;
};

/// The global variables of a collection of procedures. The collection must outlive them.
class CDescripteurCodeVariables final : public CTableVariables, public CDescripteurElement {
 public:
  const char* pszGetNom() override { return m_stProprietaire.szNom.psz(); }
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }

  CDescripteurCodeVariables(SProprietaireCode& stProprietaire, CVM& vm)
      : CDescripteurElement(vm), m_stProprietaire(stProprietaire) {
    AjouteReference(stProprietaire.nUtilisations);
  }
  ~CDescripteurCodeVariables() { (void)nRetireReference(m_stProprietaire.nUtilisations); }

  const SProprietaireCode& stProprietaire() const { return m_stProprietaire; }

 private:
  SProprietaireCode& m_stProprietaire;
};
