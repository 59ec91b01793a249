// What the names in texts designate.

#include <algorithm>
#include <string>
#include <string_view>

#include "elements/ObjetModule.h"
#include "elements/Variable.h"
#include "foundation/Partage.h"
#include "foundation/strings/locale/Comparaison.h"
#include "interpreter/VMSecondaire.h"
#include "values/operators/Objets.h"

// Lookups that other code can plug in; either may be null and is then passed over.
SSourcesIdentifiants gstSourcesIdentifiants;

namespace {

// Guards gtabObjetsLies for registration, removal and search.
constinit std::recursive_mutex gVerrouObjetsLies;
// Plain pointers without a reference: an object has to be taken out with RetireObjetLie before it
// goes away.
constinit std::vector<IObjetModule*> gtabObjetsLies;

/// Objects can go on other threads: they get their reference under the lock.
IObjetModule* pclChercheObjetLie(const char* pszNom) {
  const VerrouPartage verrou(gVerrouObjetsLies);
  // Searched from the end, so among objects of the same name, case ignored, the one registered
  // last wins.
  const auto p = std::find_if(gtabObjetsLies.rbegin(), gtabObjetsLies.rend(), [&](IObjetModule* piObjet) {
    return nCompareSzSansCasse(piObjet->pszGetNom(), pszNom) == 0;
  });
  if (p == gtabObjetsLies.rend()) return nullptr;
  (*p)->AddRef();
  return *p;
}

// The test behind bFiltre: only windows and pages of the listed kinds pass, whatever their name.
bool bNommable(IObjetModule& objet) {
  const int32_t nFamille = objet.nGetFamille();
  if (nFamille != IObjetModule::kFenetre && nFamille != IObjetModule::kPage) return false;
  const int32_t nGenre = objet.nGetGenre();
  return nGenre == 1 || nGenre == 31 || nGenre == 32 || nGenre == 40 || nGenre == 43;
}

// The order settles which object a name means: first the children of the machine's first argument,
// then the two plugged-in lookups, last the registered objects. The caller owns the reference it
// gets.
IObjetModule* pclChercheSimple(const char* pszNom, CVM& vm, bool bFiltre) {
  if (auto* const piContexte = static_cast<IObjetModule*>(vm.m_stEtat.pclArgument1)) {
    if (IObjetModule* const piObjet = piContexte->pclGetEnfant(pszNom, IObjetModule::kDepuisCode)) {
      if (!bFiltre || bNommable(*piObjet)) return piObjet;
      // A child that the filter rejects gives its reference back, and the search goes on with the
      // other sources.
      piObjet->Release();
    }
  }
  const SSourcesIdentifiants& st = gstSourcesIdentifiants;
  IObjetModule* piObjet = st.pfnPremiere ? st.pfnPremiere(pszNom) : nullptr;
  if (!piObjet && st.pfnSeconde) piObjet = st.pfnSeconde(pszNom, &vm);
  return piObjet ? piObjet : pclChercheObjetLie(pszNom);
}

/// Goes from an object, whose reference it takes over, to the member that the rest of the name tells.
template <class Objet, class Membre>
Objet* pclSuitNom(Objet* pclObjet, std::string_view reste, Membre pclMembre) {
  for (bool bDernier = false; pclObjet && !bDernier;) {
    // For the rest "B.C" the first turn asks for "B" and leaves "C"; the second finds no further
    // point, so "C" is the last name.
    const size_t nPoint = reste.find('.');
    bDernier = nPoint == reste.npos;
    const std::string nom(reste.substr(0, nPoint));
    if (!bDernier) reste.remove_prefix(nPoint + 1);
    Objet* const pclSuivant = pclMembre(*pclObjet, nom.c_str(), bDernier);
    // Released only once the member has been fetched from it. If there is no member, the loop ends
    // with null and holds no reference.
    pclObjet->Release();
    pclObjet = pclSuivant;
  }
  return pclObjet;
}

IObjetModule* pclResout(const std::string& nom, CVM& vm, bool bFiltre) {
  const size_t nPoint = nom.find('.');
  if (nPoint == nom.npos) return pclChercheSimple(nom.c_str(), vm, bFiltre);
  // In "A.B", "A" is looked up like a simple name but unfiltered, since it is only a way to "B";
  // the filter judges the object at the end.
  IObjetModule* const piObjet =
      pclSuitNom(pclChercheSimple(nom.substr(0, nPoint).c_str(), vm, false),
                 std::string_view(nom).substr(nPoint + 1), [](IObjetModule& objet, const char* pszNom, bool) {
                   return objet.pclGetEnfant(pszNom, IObjetModule::kMembre);
                 });
  if (!piObjet || !bFiltre || bNommable(*piObjet)) return piObjet;
  piObjet->Release();
  return nullptr;
}

/// Names that lead out of the object to which the machine is bound may mean another one at the next run.
bool bMemorisable(IObjetModule& objet, const CVM& vm) {
  // Decides whether a result may enter the cache. Windows, pages and property objects qualify only
  // if their view leads back to m_pclObjetLie; other families qualify unless they are ephemeral.
  if (objet.bEphemere()) return false;
  const int32_t nFamille = objet.nGetFamille();
  IObjetModule* piVue;
  switch (nFamille) {
    case IObjetModule::kFenetre:
      piVue = objet.piGetVueChamp();
      break;
    case IObjetModule::kPage:
      piVue = objet.piGetVuePage();
      break;
    case IObjetModule::kProprietes:
      piVue = objet.piGetVueProprietaire();
      break;
    default:
      return true;
  }
  if (!piVue) return false;
  IObjetModule* const piContexte =
      nFamille == IObjetModule::kProprietes ? piVue->piGetContexteProprietaire() : piVue->piGetContexte();
  piVue->Release();
  if (!piContexte) return false;
  // The reference can go before the comparison, which looks at the address alone.
  piContexte->Release();
  return piContexte == vm.m_pclObjetLie;
}

std::string SansEspacesFin(std::string_view nom) {
  // For "AB  " the last other character is at 1, which gives length 2. With blanks only, or
  // nothing, the search answers npos, and npos + 1 wraps to 0: an empty name.
  return std::string(nom.substr(0, nom.find_last_not_of(' ') + 1));
}

}  // namespace

void EnregistreObjetLie(IObjetModule& objet) {
  const VerrouPartage verrou(gVerrouObjetsLies);
  gtabObjetsLies.push_back(&objet);
}

void RetireObjetLie(IObjetModule& objet) {
  const VerrouPartage verrou(gVerrouObjetsLies);
  // Removes each entry of the object, even if it was registered more than once; an unknown object
  // changes nothing.
  std::erase(gtabObjetsLies, &objet);
}

// Gives a reference that the caller must release, or null. Trailing blanks do not count, and the
// cache is both read and filled only with bCache.
IObjetModule* nChercheIdentifiant(const char* pszNom, CVM& vm, int32_t nMode, bool bFiltre, bool bCache) {
  const std::string nom = SansEspacesFin(pszNom);
  void* const pclContexte = vm.m_stEtat.pclArgument1;
  if (nom.empty()) {
    // An empty name means an argument of the machine itself: the first with nMode 0, otherwise the
    // second.
    auto* const piObjet = static_cast<IObjetModule*>(nMode ? vm.m_stEtat.pclArgument2 : pclContexte);
    if (piObjet) piObjet->AddRef();
    return piObjet;
  }
  if (bCache) {
    if (IObjetModule* const piObjet = vm.m_clIdentifiants.pclCherche(nom.c_str(), pclContexte, bFiltre))
      return piObjet;
  }
  IObjetModule* const piObjet = pclResout(nom, vm, bFiltre);
  // The context and the filter belong to the key, because the same name can give another object
  // under each. Failures are not kept, so a missing name is searched again.
  if (piObjet && bCache && bMemorisable(*piObjet, vm))
    vm.m_clIdentifiants.Ajoute(nom.c_str(), pclContexte, bFiltre, piObjet);
  return piObjet;
}

void* CVM::pclChercheIdentifiant(const char* pszIdentifiant) {
  return nChercheIdentifiant(pszIdentifiant, *this, 0, false, true);
}

void CVM::VideIdentifiantsMemorises() {
  m_clIdentifiants.Vide();
}

// A restored machine has elements in the place of objects.

CElement* CVMSecondaire::pclGetElementIdentifiant(const char* pszNom, uint32_t nOption) {
  const std::string nom = SansEspacesFin(pszNom);
  CElementPropriete* const pclContexte = m_pclArgumentRestaure1;
  // Without a restored first argument there is nothing to search from, even for an empty name.
  if (!pclContexte) return nullptr;
  if (nom.empty()) {
    pclContexte->AddRef();
    return pclContexte;
  }
  const bool bFiltre = nOption != 0;
  if (CElementPropriete* const pclElement = m_clElements.pclCherche(nom.c_str(), pclContexte, bFiltre))
    return pclElement;

  const size_t nPoint = nom.find('.');
  CElementPropriete* pclElement;
  // Both "X" and ".X" ask for the child "X": the comparison in the call below adds 1 to the
  // pointer when the name starts with a point.
  if (nPoint == nom.npos || nPoint == 0) {
    pclElement =
        pclContexte->pclGetElementFils(nom.c_str() + (nPoint == 0), IObjetModule::kDepuisCode, bFiltre);
  } else {
    // As in pclResout, the names on the way are looked up unfiltered; only the last one is subject
    // to the filter.
    pclElement = pclSuitNom(
        pclContexte->pclGetElementFils(nom.substr(0, nPoint).c_str(), IObjetModule::kDepuisCode, false),
        std::string_view(nom).substr(nPoint + 1),
        [&](CElementPropriete& element, const char* pszMembre, bool bDernier) {
          return element.pclGetElementFils(pszMembre, IObjetModule::kMembre, bDernier && bFiltre);
        });
  }
  if (pclElement) m_clElements.Ajoute(nom.c_str(), pclContexte, bFiltre, pclElement);
  return pclElement;
}

/// No module is asked: the variable is the value that the dump has kept. Outside of its table it has none.
CElement* CVMSecondaire::pclCreeVariableComposante(uint32_t nComposant, uint32_t nVariable, uint32_t) {
  const bool bGardee =
      nComposant < m_tabVariablesComposants.size() && nVariable < m_tabVariablesComposants[nComposant].size();
  auto* const pclVariable = new (std::nothrow)
      CVariable(bGardee ? &m_tabVariablesComposants[nComposant][nVariable] : nullptr, {zqVariant});
  // The cell stays in the machine's table and is only borrowed, so the table must outlive the
  // variable.
  if (pclVariable) pclVariable->m_nDrapeaux |= DV_STOCKAGE_EMPRUNTE;
  return pclVariable;
}
