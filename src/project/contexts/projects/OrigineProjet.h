#pragma once

#include "project/contexts/Origine.h"

/// A component that the description of a project names. Its elements are no business of the project.
class COrigineReferenceSimple : public COrigine {
 public:
  COrigineReferenceSimple(CEltDescriptionLiee& reference, CContexteVM& contexte)
      : COrigineReferenceSimple(kOrigineReferenceSimple, reference, &contexte) {}

  bool bDonneesPropres() override { return false; }

 protected:
  COrigineReferenceSimple(uint32_t nCode, CEltDescriptionLiee& reference, CContexteVM* pclContexte);
};

/// One whose elements the project registers with its own.
class COrigineReference : public COrigineReferenceSimple {
 public:
  COrigineReference(CEltDescriptionLiee& reference, CContexteVM& contexte)
      : COrigineReference(kOrigineReference, reference, &contexte) {}

  const char* pszGetNom() override { return m_szProjet.psz(); }
  bool bChargeClassesProjet(CEnregistrementOrigine& record, CXError* pclErreur) override;
  bool bChargeCollectionsProjet(CEnregistrementOrigine& record, CXError* pclErreur) override;
  bool bChargeClassesKVL(CEnregistrementOrigine& record, CKVLChargee& kvl, CXError* pclErreur) override;
  bool bChargeCollectionsKVL(CEnregistrementOrigine& record, CKVLChargee& kvl, CXError* pclErreur) override;
  void Notifie(uint32_t nNoms, uint32_t nGenre, uint32_t nDynamique) override;

 protected:
  using COrigineReferenceSimple::COrigineReferenceSimple;
};

/// A project that another one uses, with a context of its own.
class COrigineProjet final : public COrigineReference {
 public:
  explicit COrigineProjet(CEltDescriptionLiee& reference)
      : COrigineReference(kOrigineProjet, reference, nullptr) {}

  bool bChargeComposantsDemarrage(CXError* pclErreur) override;
  bool bFermeEtape1(CXError* pclErreur) override;  // its closing code, then its collections
  bool bFermeEtape2(CXError* pclErreur) override;  // its classes
  bool bFermeEtape3(CXError* pclErreur) override;  // the contexts below
  bool bDonneesPropres() override;
  void DetruitContexte() override;
};
