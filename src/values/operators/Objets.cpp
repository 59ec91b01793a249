/*
 * Lets values work with objects whose classes are known only through tables of functions, and
 * decides whether a native object equals another value. Two objects of one class are compared by
 * identity and then by the function of their class; anything else is wrapped as a dynamic value
 * and put to the object. Locks are held while the objects answer.
 */
#include "values/operators/Objets.h"

#include "elements/ObjetNatif.h"
#include "foundation/errors/Error.h"
#include "values/ActionsTypes.h"
#include "values/Valeur.h"
#include "values/access/Lectures.h"
#include "values/dynamic/ValeurDynamique.h"

SObjetsNatifs gstObjetsNatifs;
SObjetsDotNet gstObjetsDotNet;
SObjetsCadre gstObjetsCadre;
STableauxModules gstTableauxModules;

bool bInitDotNet(CXError* pclErreur) {
  if (gstObjetsDotNet.pfnInit) return gstObjetsDotNet.pfnInit(pclErreur);
  if (pclErreur) pclErreur->SetErreur(2452);
  return false;
}

namespace {

// nCompareReferences stops at kFait and kEchec only, so after this it tries the other operand or
// keeps its status.
constexpr int32_t kImpossible = static_cast<int32_t>(0x80000003);

/// The wrapper that answers for a native object.
class CEffectif {
 public:
  // pfnEffectif hands over a reference, which the destructor releases.
  CEffectif(const SValeurVM& objet, CVM* pclVM) : m_pclVM(pclVM) {
    m_valeur.Set(zqTypeAvancé, gstObjetsNatifs.pfnEffectif(objet.pContenu()));
  }
  ~CEffectif() { m_valeur.Libere(m_pclVM); }

  std::recursive_mutex& Verrou() const { return gstObjetsNatifs.pfnVerrou(m_valeur.pContenu()); }

 private:
  CVM* m_pclVM;
  SValeurVM m_valeur;
};

bool bMemeClasse(const SValeurVM& a, const SValeurVM& b) {
  // Only b is checked, as the caller has already found an object behind a.
  return b.stType.wCodeNu() == zqTypeAvancé && b.pContenu() && a.stType.nDescription == b.stType.nDescription;
}

/// Null when the object cannot be used, with the error that its module left.
void* pIdentite(const SValeurVM& objet, CXError* pclErreur) {
  const auto pfnVerifie = ActionsType(zqTypeAvancé).pfnVerifie;
  if (pfnVerifie && !pfnVerifie(objet.pContenu(), pclErreur)) return nullptr;
  IObjetNatif* const piObjet = gstObjetsNatifs.pfnObjet(objet.pContenu());
  return piObjet ? piObjet->pGetIdentite() : nullptr;
}

}  // namespace

int32_t nOperationObjetsNatifs(const SValeurVM& objet, const SValeurVM& autre, int32_t& bEgaux, CVM* pclVM,
                               CXError* pclErreur) {
  IObjetNatif* const piObjet =
      objet.pContenu() && gstObjetsNatifs.pfnObjet ? gstObjetsNatifs.pfnObjet(objet.pContenu()) : nullptr;
  if (!piObjet || piObjet->nGetVersion() < 7) return kImpossible;
  // Declared before the locks, so that they are released before the reference that keeps their
  // mutex.
  const CEffectif effectif(objet, pclVM);

  const auto pfnMemeClasse = bMemeClasse(objet, autre) ? piObjet->pGetEntreeMemeClasse() : nullptr;
  if (pfnMemeClasse) {
    const CEffectif autreEffectif(autre, pclVM);
    // Locking both together prevents a deadlock when another thread compares the same two in
    // reverse order. As the mutexes are recursive, both may be the same one.
    const std::scoped_lock verrous(effectif.Verrou(), autreEffectif.Verrou());
    void* const pA = pIdentite(objet, pclErreur);
    void* const pB = pA ? pIdentite(autre, pclErreur) : nullptr;
    if (!pB) return IObjetNatif::kEchec;
    bEgaux = pA == pB || pfnMemeClasse(pA, pB);
    return IObjetNatif::kFait;
  }

  CValeurDynamique porteur;
  // Converted before the lock is taken, which then covers only the object's answer.
  if (!__bValeurVersDynamique(autre, porteur, pclErreur)) return IObjetNatif::kEchec;
  const std::scoped_lock verrou(effectif.Verrou());
  return piObjet->nOperationDynamique(&porteur, &bEgaux, pclVM);
}
