#pragma once

#include <cstdint>

#include "foundation/Partage.h"
#include "foundation/strings/Chaine.h"
#include "foundation/strings/Sz.h"

/// What a binary memo value (type 30) points to: texts and numbers of the module that made it, and a content
/// that is fetched when it is first asked for.
class CXFicheTextes {
 public:
  using Chargeur = void (*)(CXFicheTextes* pclFiche);

  // The operation table, shared with component modules.
  virtual void Detruit(uint32_t nDrapeaux) { DetruitObjet(this, nDrapeaux); }                // 0
  virtual int32_t Release();                                                                 // 1
  virtual void SetTexte1(const char* pszTexte) { m_szTexte1.Affecte(pszTexte); }             // 2
  virtual void SetTexte2(const char* pszTexte) { m_szTexte2.Affecte(pszTexte); }             // 3
  virtual void SetTexte3(const char* pszTexte) { m_szTexte3.Affecte(pszTexte); }             // 4
  virtual void SetValeur1(uint32_t nValeur) { m_nValeur1 = nValeur; }                        // 5
  virtual void SetValeur2(uint32_t nValeur) { m_nValeur2 = nValeur; }                        // 6
  virtual void SetValeur3(uint32_t nValeur) { m_nValeur3 = nValeur; }                        // 7
  virtual void SetPaire(int32_t nPremier, int32_t nSecond);                                  // 8
  virtual void SetTexte4(const char* pszTexte) { m_szTexte4.Affecte(pszTexte); }             // 9
  virtual void SetTexte5(const char* pszTexte) { m_szTexte5.Affecte(pszTexte); }             // 10
  virtual void SetContenu(const CXChaine& contenu);                                          // 11
  virtual void SetChargeur(Chargeur pfnChargeur) { m_pfnChargeur = pfnChargeur; }            // 12
  virtual void SetContexteChargeur(uint32_t nContexte) { m_nContexteChargeur = nContexte; }  // 13

  void AjouteReference() { ::AjouteReference(m_nReferences); }
  const CXChaine* pGetContenu();  // runs the loader unless the content was set

  int32_t m_nReferences = 0;
  CXSz m_szTexte1, m_szTexte2, m_szTexte3;
  uint32_t m_nValeur1 = 0, m_nValeur2 = 0, m_nValeur3 = 0;
  int32_t m_tabPaire[2] = {-1, -1};
  CXSz m_szTexte4, m_szTexte5;
  uint32_t m_nEtat = 0;  // bit 0: the content was set

 private:
  CXChaine m_contenu;
  Chargeur m_pfnChargeur = nullptr;
  uint32_t m_nContexteChargeur = 0;  // for the loader
};
static_assert(sizeof(CXFicheTextes) == 64);
