#pragma once

#include <memory>

#include "elements/Variable.h"
#include "foundation/errors/Error.h"
#include "support/Valeur.h"
#include "values/ActionsTypes.h"

/// A variable over storage of zeros that belongs to it: a heap block of exactly the type's size behind one
/// more byte, so that the sanitiser sees every access beyond it and nothing is aligned.
class Essai {
 public:
  explicit Essai(const STypeVM& stType)
      : m_octets(std::make_unique<uint8_t[]>(1 + stType.nGetTaille())),
        v(*pclCreeVariable(stType, nullptr, nullptr, m_octets.get() + 1)) {}
  ~Essai() {
    v.Libere(nullptr);
    v.Release();
  }

  /// 0: the variable takes the value; otherwise the error, 1 when there is none.
  uint32_t ecris(const Valeur& valeur) {
    SValeurVM cellule;
    valeur.EcritDans(cellule);
    const bool pris = avec([&](CXError* e) { return v.bSetValeur(&cellule, nullptr, e, 0); });
    cellule.Libere(nullptr);
    return pris ? 0 : std::max(m_erreur.m_nErreur, 1u);
  }
  Valeur lis() {
    SValeurVM cellule;
    if (!avec([&](CXError* e) { return v.bGetValeur(&cellule, nullptr, e); }))
      return Erreur(m_erreur.m_nErreur);
    const Valeur valeur(cellule);
    cellule.Libere(nullptr);
    return valeur;
  }
  /// The value after an operation on the variable; the error when it fails.
  template <class Operation>
  Valeur apres(Operation operation) {
    return avec(operation) ? lis() : Erreur(m_erreur.m_nErreur);
  }
  Valeur plus(const Valeur& operande) { return somme(&CElement::bAjoute, operande); }
  Valeur moins(const Valeur& operande) { return somme(&CElement::bSoustrait, operande); }

 private:
  template <class Operation>
  bool avec(Operation operation) {
    m_erreur.Vide();
    return operation(&m_erreur);
  }
  Valeur somme(int32_t (CElement::*pfn)(const SValeurVM*, CVM*, CXError*), const Valeur& operande) {
    SValeurVM cellule;
    operande.EcritDans(cellule);
    const Valeur resultat = apres([&](CXError* e) { return (v.*pfn)(&cellule, nullptr, e); });
    cellule.Libere(nullptr);
    return resultat;
  }

  std::unique_ptr<uint8_t[]> m_octets;
  CXError m_erreur;

 public:
  CVariable& v;
};

/// An object as its owner counts it.
struct SObjet {
  int nReferences = 1;
  bool bVivant = true;
};

/// Gives a type an owner for objects of the tests, until the end of the scope.
class Proprietaire {
 public:
  explicit Proprietaire(uint16_t wCode, const SActionsType& stActions = kActions)
      : m_wCode(wCode), m_stAncien(ActionsType(wCode)) {
    SetActionsType(wCode, stActions);
  }
  ~Proprietaire() { SetActionsType(m_wCode, m_stAncien); }

  static const SActionsType kActions;

 private:
  uint16_t m_wCode;
  SActionsType m_stAncien;
};
inline const SActionsType Proprietaire::kActions = {
    .pfnLibere = [](SValeurVM& valeur, CVM*) { --valeur.Contenu<SObjet*>()->nReferences; },
    .pfnPartage = [](SValeurVM& copie) { ++copie.Contenu<SObjet*>()->nReferences; },
    .pfnVerifie =
        [](void* pObjet, CXError* pclErreur) {
          const bool bVivant = pObjet && static_cast<SObjet*>(pObjet)->bVivant;
          if (!bVivant && pclErreur) pclErreur->SetErreur(2402);
          return bVivant;
        },
};
