#pragma once

#include "values/transfers/Conteneurs.h"

/// An item of a data file. It is bound anew when another data-access context has the file.
class CLienRubrique : public CLien {
 public:
  CLienRubrique(const CXSz& szFichier, const char* pszNom, CElement* pclRubrique, CQDCallback* pclDonnees)
      : m_pclRubrique(pclRubrique), m_szFichier(szFichier), m_szNom(pszNom), m_pclDonnees(pclDonnees) {}
  ~CLienRubrique();

  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }
  bool bActualise(const STTransfert& st) override;
  int32_t nLit(const STTransfert& st, SValeurVM& valeur) override;
  int32_t nPrend(const STTransfert& st, CLien& source) override;

 protected:
  CElement* m_pclRubrique;  // null: lost

 private:
  const CXSz m_szFichier, m_szNom;
  CQDCallback* m_pclDonnees;
};

/// An item that is an array of values.
class CLienRubriqueComposite final : public CLienRubrique, public IElementsIndexes {
 public:
  using CLienRubrique::CLienRubrique;

  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }
  int32_t nDonneElements(const STTransfert& st, CAccesIndexe& acces) override;
  int32_t nLit(const STTransfert&, SValeurVM&) override { return 0; }
  int32_t nPrend(const STTransfert& st, CLien& source) override;

  uint32_t nGetNombre() override;
  CElement* pclGetElement(uint32_t nPosition, CVM* pclVM, CXError* pclErreur) override;
};

/// A data file as a side of a transfer.
class CFabriqueLiens final : public IMembres {
 public:
  CFabriqueLiens(CQDCallback& donnees, const char* pszFichier, CVM* pclVM)
      : m_donnees(donnees), m_szFichier(pszFichier), m_pclVM(pclVM) {}

  SCleMembres stGetCle() override { return {nullptr, m_szFichier}; }
  platform::Ref<CLien> pclCreeLien(const char* pszNom) override;
  bool bLieMembres(IMembres& autre, CListePaires& vers, CListePaires& depuis) override {
    return autre.bLieMembres(*this, depuis, vers);  // the type knows which members there are
  }

 private:
  CQDCallback& m_donnees;
  const CXSz m_szFichier;
  CVM* const m_pclVM;
};
