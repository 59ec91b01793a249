#pragma once

#include "foundation/strings/Sz.h"

class CContexteVM;
class CEnregistrementOrigine;
class CEltDescriptionLiee;
class CKVLChargee;
class CXError;
class CXSerialBuffer;

/// How a context came to exist.
enum CodeOrigine : uint32_t {
  kOrigineHote = 1,
  kOrigineProxy = 101,
  kOrigineHeberge = 102,
  kOrigineExterne = 103,
  kOrigineProjet = 201,           // a project that another one uses
  kOrigineReference = 202,        // a component that a project names; the context is the project's own
  kOrigineReferenceSimple = 203,  // the same, without a part in registrations
  kOrigineComposant = 301,
  kOrigineComposantFusionne = 302,  // a component whose elements joined the context that loaded it
};

/// Describes where a context comes from. Its parent drives it through this descriptor, and its machines and
/// libraries name it. On its own it stands for a context that the host made.
class COrigine {
 public:
  explicit COrigine(uint32_t nCode = kOrigineHote, const char* pszNom = nullptr,
                    const char* pszProjet = nullptr, CEltDescriptionLiee* pclReference = nullptr)
      : m_nCode(nCode), m_szNom(pszNom), m_szProjet(pszProjet), m_pclReference(pclReference) {}
  COrigine(const COrigine&) = delete;
  COrigine& operator=(const COrigine&) = delete;

  // The operation table, shared with component modules.
  virtual const char* pszGetNom();                                                  // 0: null: none
  virtual bool bChargeComposantsDemarrage(CXError* /*pclErreur*/) { return true; }  // 1
  // What of a project or of a library belongs to this context, for the record that collects it.
  virtual bool bChargeClassesProjet(CEnregistrementOrigine&, CXError*) { return true; }  // 2
  virtual bool bChargeCollectionsProjet(CEnregistrementOrigine&, CXError*) { return true; }
  virtual bool bChargeClassesKVL(CEnregistrementOrigine&, CKVLChargee&, CXError*) { return true; }
  virtual bool bChargeCollectionsKVL(CEnregistrementOrigine&, CKVLChargee&, CXError*) { return true; }
  // The steps of the context's end, among those of its parent.
  virtual bool bFermeEtape1(CXError* /*pclErreur*/) { return true; }  // 6
  virtual bool bFermeEtape2(CXError* /*pclErreur*/) { return true; }
  virtual bool bFermeEtape3(CXError* /*pclErreur*/) { return true; }
  virtual bool bFermeContexte(CXError* /*pclErreur*/) { return true; }  // 9
  /// Adds the names of its elements of a kind to a list, given by its address.
  virtual void Notifie(uint32_t /*nNoms*/, uint32_t /*nGenre*/, uint32_t /*nDynamique*/) {}  // 10
  virtual bool bDonneesPropres() { return true; }                                            // 11
  virtual void DetruitContexte() {}                                                          // 12
  virtual void* pGetInterfaceLien() { return nullptr; }                                      // 13
  virtual bool bSauve(CXSerialBuffer* pclFlux, CXError* pclErreur);                          // 14
  virtual bool bRestaure(CXSerialBuffer* pclFlux, CXError* pclErreur);                       // 15
  virtual ~COrigine() = default;

  const uint32_t m_nCode;
  const CXSz m_szNom;
  const CXSz m_szProjet;  // whose elements of a library belong here
  CContexteVM* m_pclContexte = nullptr;
  CEltDescriptionLiee* const m_pclReference;  // what it stands for, in the description that names it
};
