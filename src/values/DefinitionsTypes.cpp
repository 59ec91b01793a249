#include "values/DefinitionsTypes.h"

#include <array>
#include <mutex>

#include "elements/Element.h"
#include "foundation/Partage.h"
#include "foundation/errors/texts/NomsTypes.h"
#include "values/ActionsTypes.h"
#include "values/dynamic/Objets.h"
#include "values/storage/Stockage.h"

namespace {

std::mutex g_verrou;
constinit std::array<IObjetReference*, 256> gtabDefinitions{};

SDefinition Trouvee(IObjetReference* piObjet) {
  return {piObjet, piObjet ? SDefinition::DE_TROUVEE : SDefinition::DE_INCONNUE};
}

SDefinition Decrite(const STypeVM& stType) {
  const auto pfnDecrite = gstFabriqueDefinitions.pfnDecrite;
  return Trouvee(pfnDecrite ? pfnDecrite(stType) : nullptr);
}

/// Of an object: by the description of its own class where it has one.
SDefinition DefinitionObjet(const SValeurVM& valeur) {
  const SActionsType& stActions = ActionsType(valeur.stType.wCode);
  void* const pObjet = valeur.pContenu();
  if (!pObjet || (stActions.pfnVerifie && !stActions.pfnVerifie(pObjet, nullptr)))
    return {nullptr, SDefinition::DE_SANS_OBJET};
  if (!stActions.pfnPlaceDescription) return Decrite(valeur.stType);
  CDescriptionType** const ppclClasse = stActions.pfnPlaceDescription(pObjet);
  if (!ppclClasse) return {nullptr, SDefinition::DE_SANS_OBJET};
  return Decrite({valeur.stType.wCodeNu(), reinterpret_cast<uint32_t>(*ppclClasse)});
}

bool bTypeSimple(uint16_t wCode) {
  switch (wCode) {
    case zqDescriptionFichier:
    case zqDescriptionRubrique:
    case zqDescriptionLiaison:
    case zqReferenceProcedure:
    case zqTableauAssociatif:
    case zqPolice:
    case zqConnexion:
    case zqObjetDotNet:
    case kTableauDynamique:
      return true;
    default:
      return wCode <= zqBuffer && wCode != zqHandle && wCode != zqTexteAnsi;
  }
}

}  // namespace

SDefinition SValeurVM::DecritType() const {
  switch (stType.wCodeNu()) {
    case zqReferenceElement: {
      SDefinition stDefinition;
      if (pContenu()) Contenu<CElement*>()->AjouteDescriptionType(&stDefinition);
      return stDefinition;
    }
    case zqInstance:
    case zqTypeAvancé:
    case kStructureDynamique:
      return DefinitionObjet(*this);
    case kTableauDynamique:
      if (!pContenu()) return {nullptr, SDefinition::DE_SANS_OBJET};
      return pclGetDescriptionTypeSimple(kTableauDynamique);
    default:
      return GetDescriptionTypeValeur(stType);
  }
}

int32_t CDescriptionTypeSimple::AddRef() {
  AjouteReference(m_nReferences);
  return m_nReferences;
}

int32_t CDescriptionTypeSimple::Release() {
  const int32_t nReste = nRetireReference(m_nReferences);
  if (nReste == 0) delete this;
  return nReste;
}

const char* CDescriptionTypeSimple::pszGetNom() {
  if (m_szNom.bEstVide()) __NomTypeMessageSimple(m_wCode & 0xFF, m_szNom);
  return m_szNom.psz();
}

uint16_t CDescriptionTypeSimple::wGetType() {
  switch (m_wCode) {
    case zqEntierSystème:
      return zqEntier_4;
    case zqTexteAnsi:
      return zqChaîne;
    case zqTexteUnicode:
      return zqChaîneUnicode;
    default:
      return m_wCode;
  }
}

uint32_t CDescriptionTypeSimple::nGetTaille() {
  return ProprietesType(m_wCode).nTaille;
}

SDefinition pclGetDescriptionTypeSimple(uint16_t wCode) {
  const VerrouPartage verrou(g_verrou);
  IObjetReference*& piDefinition = gtabDefinitions[wCode & 0xFF];
  if (!piDefinition && gstFabriqueDefinitions.pfnSimple) {
    if (auto* const pclDescription = new (std::nothrow) CDescriptionTypeSimple(wCode)) {
      piDefinition = gstFabriqueDefinitions.pfnSimple(*pclDescription);
      pclDescription->Release();
    }
  }
  if (piDefinition) piDefinition->AddRef();
  return Trouvee(piDefinition);
}

SDefinition GetDescriptionTypeValeur(const STypeVM& stType, const void* pStockage) {
  const uint16_t wCode = stType.wCodeNu();
  switch (wCode) {
    case zqInstance:
    case kInstanceDynamique:
    case kInstanceQuelconque:
    case kStructureDynamique:
    case zqTypeAvancé:
    case kObjetDynamique:
    case kTableauDynamique:
    case zqVariant:
      if (pStockage) {
        SValeurVM valeur;
        if (!LitStockage(pStockage, stType, valeur, nullptr)) return {nullptr, SDefinition::DE_SANS_VALEUR};
        const SDefinition stDefinition = valeur.DecritType();
        valeur.Libere(nullptr);
        return stDefinition;
      }
      break;
    default:
      break;
  }
  const bool bDecrite = bTypeAMembres(wCode) && wCode != zqObjetDotNet;
  if (bDecrite || wCode == zqConteneur) return Decrite(stType);
  return bTypeSimple(wCode) ? pclGetDescriptionTypeSimple(wCode) : SDefinition{};
}

void LibereDescriptionsTypes() {
  for (IObjetReference*& piDefinition : gtabDefinitions) {
    if (auto* const piAncienne = std::exchange(piDefinition, nullptr)) piAncienne->Release();
  }
}
