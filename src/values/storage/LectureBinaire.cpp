#include "composites/VisiteurElements.h"
#include "foundation/records/Descripteurs.h"
#include "foundation/records/DescriptionCollection.h"
#include "foundation/records/DescriptionDimensions.h"
#include "values/ActionsTypes.h"
#include "values/conversion/Donnees.h"
#include "values/numbers/AllocateurNumerique.h"
#include "values/storage/Profondeur.h"
#include "values/storage/Stockage.h"
#include "values/storage/TypesSauves.h"
#include "values/storage/ValeursBinaires.h"
#include "values/storage/ValeursSauvees.h"
#include "values/storage/VariantStocke.h"
#include "values/storage/VieStockage.h"

namespace {

constexpr uint32_t kValeurMinimale = 8;  // a block's size and its type

/// A block inside the one that is being read. Reading goes on behind it, whatever was read.
class CBloc {
 public:
  explicit CBloc(CTamponValeurs& tampon) : m_tampon(tampon), m_nFinAvant(tampon.m_nFinBloc) {
    const uint32_t nFin = std::min(tampon.nLitTailleBloc(), m_nFinAvant);
    m_nFin = tampon.m_nFinBloc = std::max(nFin, tampon.nPosition());  // never back
  }
  ~CBloc() {
    m_tampon.SetPosition(m_nFin);
    m_tampon.m_nFinBloc = m_nFinAvant;
  }
  CBloc(const CBloc&) = delete;
  CBloc& operator=(const CBloc&) = delete;

  uint32_t nReste() const { return m_nFin - std::min(m_nFin, m_tampon.nPosition()); }
  template <class T>
  bool bLit(T& valeur) {
    return nReste() >= sizeof valeur && m_tampon.bLitExact(&valeur, sizeof valeur);
  }
  /// The next bytes, which stay in the buffer.
  bool bPrend(uint64_t nOctets, std::string_view& octets) {
    if (nOctets > nReste()) return false;
    octets = {reinterpret_cast<const char*>(m_tampon.pContenu()) + m_tampon.nPosition(),
              static_cast<size_t>(nOctets)};
    return true;
  }

 private:
  CTamponValeurs& m_tampon;
  uint32_t m_nFinAvant, m_nFin;
};

/// Where a value goes.
struct SCible {
  CTamponValeurs& tampon;
  void* pStockage;
  const STypeVM& stType;

  void Pose(SValeurVM& valeur) const {
    EcritStockage(pStockage, stType, valeur, &tampon.m_vm, &tampon.m_clErreur);
    valeur.Libere(&tampon.m_vm);
  }
  void PoseTexte(uint16_t wTexte, std::string_view octets) const {
    SValeurVM valeur;
    valeur.Set<void*>(wTexte, nullptr);
    CXChaine& chaine = valeur.Chaine();
    const int nErreur = wTexte == zqBuffer ? chaine.nSetOctets(octets.data(), octets.size())
                                           : chaine.nSetBuffer(octets.data(), octets.size());
    if (nErreur == CR_OK) {
      chaine.SetTypeChaine(wTexte);
      Pose(valeur);
    }
  }
  /// Takes over a new object.
  void PoseObjet(void* pObjet) const {
    auto pAncien = LitDonnee<void*>(pStockage);
    EcritDonnee(pStockage, pObjet);
    LibereStockage(&tampon.m_vm, stType, &pAncien);
  }
};

void LitTexte(const SCible& cible, CBloc& bloc) {
  uint32_t nMarque, nNombre;
  std::string_view octets;
  if (!bloc.bLit(nMarque) || !bloc.bLit(nNombre)) return;
  const bool bLarge = nMarque & kMarqueUnicode;
  if (bloc.bPrend(bLarge ? nNombre * uint64_t{2} : nNombre, octets))
    cible.PoseTexte(bLarge ? zqChaîneUnicode : zqChaîne, octets);
}

void LitVariant(const SCible& cible, CBloc& bloc) {
  uint16_t wCode;
  uint32_t nTaille;
  if (!bloc.bLit(wCode)) return;
  if (!bloc.bLit(nTaille)) nTaille = 0;
  std::string_view octets;
  if (!bloc.bPrend(nTaille, octets)) return;
  // The buffer goes, a block would still refer to it.
  if ((wCode & 0xFF) == zqBloc) wCode += zqBuffer - zqBloc;
  CValeurDynamique porteur;
  porteur.SetSauvee(wCode, octets.data(), octets.size());
  EchangeVariant(cible.pStockage, porteur);
}

class CLectureElements final : public IVisiteurElements {
 public:
  explicit CLectureElements(CTamponValeurs& tampon) : m_tampon(tampon) {}

  int32_t nElement(const CValeurDynamique*, void* pStockage, const STypeVM& stType) override {
    return bLitValeurBinaire(m_tampon, pStockage, stType);
  }

 private:
  CTamponValeurs& m_tampon;
};

struct SForme final : CDescriptionDimensions {
  void Detruit(uint32_t) override {}
};

bool bLitForme(CTamponValeurs& tampon, SForme& forme) {
  CBloc bloc(tampon);
  uint32_t nDimensions;
  if (!bloc.bLit(nDimensions) || nDimensions > CDescriptionDimensions::kDimensions) return false;
  for (uint32_t i = 0; i < nDimensions; ++i) {
    if (!bloc.bLit(forme.m_anTailleDimension[i]) || forme.m_anTailleDimension[i] < 0) return false;
  }
  forme.m_nNbDimensions = nDimensions;
  if (!bloc.nReste() || !bLitValeurTypee(tampon, forme.m_stTypeElement, kOptionsTypes, tampon.m_pclTypes)) {
    return false;
  }
  forme.m_nTailleElement = forme.m_stTypeElement.nGetTaille();
  return true;
}

uint64_t nElements(const CDescriptionDimensions& forme) {
  uint64_t nElements = forme.m_nNbDimensions ? 1 : 0;
  for (int32_t i = 0; i < forme.m_nNbDimensions; ++i) {
    nElements = std::min<uint64_t>(nElements * forme.m_anTailleDimension[i], UINT32_MAX);
  }
  return nElements;
}

int32_t nLitTableau(const SCible& cible, CBloc& bloc) {
  const auto pfnVisite = ActionsType(kTableauDynamique).pfnVisiteElements;
  if (!gstAccesTableaux.pfnCree || !pfnVisite) return CR_TYPES_REFUSES;
  uint32_t nOptions;
  SForme forme;
  if (!bloc.bLit(nOptions) || !bLitForme(cible.tampon, forme) ||
      nElements(forme) > bloc.nReste() / kValeurMinimale) {
    return 0;
  }
  void* const pTableau = gstAccesTableaux.pfnCree(cible.tampon.m_vm, forme, nOptions);
  if (!pTableau) return 0;
  CLectureElements elements(cible.tampon);
  const int32_t nErreur = pfnVisite(pTableau, elements);
  cible.PoseObjet(pTableau);
  return nErreur;
}

/// Keys and elements, or elements alone, each in a block.
int32_t nLitElements(const SCible& cible, CBloc& bloc, bool bCles, uint32_t nNombre) {
  const SActionsType& stActions = ActionsType(cible.stType.wCode);
  if (!stActions.pfnInitialiseStockage || !stActions.pfnAjouteElement) return CR_TYPES_REFUSES;
  CVM& vm = cible.tampon.m_vm;
  void* pObjet = nullptr;
  if (!stActions.pfnInitialiseStockage(vm, cible.stType, &pObjet, false, "", nullptr)) return 0;
  int32_t nErreur = 0;
  for (; nNombre && bloc.nReste() > sizeof(uint32_t) && nErreur == 0; --nNombre) {
    CBloc entree(cible.tampon);
    CValeurDynamique cle;
    if (bCles) LitValeurDurable(cible.tampon, cle);
    const STypeVM* pstElement = nullptr;
    void* const pElement = stActions.pfnAjouteElement(pObjet, bCles ? &cle : nullptr, pstElement, vm);
    if (!pElement) break;
    nErreur = bLitValeurBinaire(cible.tampon, pElement, *pstElement);
  }
  cible.PoseObjet(pObjet);
  return nErreur;
}

int32_t nLitTableauAssociatif(const SCible& cible, CBloc& bloc) {
  const auto* const pclAttendue = cible.stType.pDescription<CXDescriptionCollection>();
  {
    CBloc entete(cible.tampon);
    uint32_t nOptions, nTypeCle;
    STypeVM stElement;
    const bool bLu = entete.bLit(nOptions) && entete.bLit(nTypeCle) && entete.nReste() &&
                     bLitValeurTypee(cible.tampon, stElement, kOptionsTypes, cible.tampon.m_pclTypes);
    const bool bMeme = bLu && pclAttendue && nOptions == nOptionsSauvees(pclAttendue->m_nOptions) &&
                       nTypeCle == pclAttendue->m_nTypeCle &&
                       STypeVM::bEgal(stElement, pclAttendue->m_stTypeElement);
    stElement.Vide();
    if (!bMeme) return 0;
  }
  uint32_t nNombre;
  return bloc.bLit(nNombre) ? nLitElements(cible, bloc, true, nNombre) : 0;
}

int32_t nLitParProprietaire(const SCible& cible, const STypeVM& stType) {
  const auto pfnLit = ActionsType(stType.wCode).pfnLitSauve;
  return pfnLit ? pfnLit(cible.tampon, cible.pStockage, stType) : int32_t{CR_TYPES_REFUSES};
}

int32_t nLitInstance(const SCible& cible) {
  STypeVM stClasse;
  if (!bLitValeurTypee(cible.tampon, stClasse, kOptionsTypes, cible.tampon.m_pclTypes)) return 0;
  const int32_t nErreur = stClasse.wCode == zqInstance ? nLitParProprietaire(cible, stClasse) : 0;
  stClasse.Vide();
  return nErreur;
}

/// What lies behind a handle. An empty block is no object.
int32_t nLitObjet(const SCible& cible) {
  CBloc bloc(cible.tampon);
  const uint16_t wCode = cible.stType.wCodeNu();
  if (!bloc.nReste()) {
    LibereStockage(&cible.tampon.m_vm, cible.stType, cible.pStockage);
    return 0;
  }
  switch (wCode) {
    case kTableauDynamique:
      return nLitTableau(cible, bloc);
    case zqTableauAssociatif:
      return nLitTableauAssociatif(cible, bloc);
    case zqConteneur: {
      const CBloc reserve(cible.tampon);
    }
      return nLitElements(cible, bloc, false, UINT32_MAX);
    case kStructureDynamique:
      return nLitParProprietaire(cible, cible.stType);
    default:
      return nLitInstance(cible);
  }
}

int32_t nLitContenu(const SCible& cible, CBloc& bloc) {
  const uint16_t wCode = cible.stType.wCodeNu();
  std::string_view octets;
  if (const uint32_t nTaille = nTailleSauvee(wCode)) {
    if (!bloc.bPrend(nTaille, octets)) return 0;
    memcpy(cible.pStockage, octets.data(), nTaille);
    if (wCode == zqDate || wCode == zqHeure) static_cast<char*>(cible.pStockage)[nTaille] = 0;
    return 0;
  }
  switch (wCode) {
    case zqNumérique: {
      if (!bloc.bPrend(18, octets)) return 0;
      CNumerique numerique;
      numerique.LitCompact(octets.data());
      SValeurVM valeur;
      valeur.Set(zqNumérique, gclAllocateurNumerique.pclAlloue(&numerique));
      return cible.Pose(valeur), 0;
    }
    case zqEntierSystème: {
      uint32_t nTaille;
      int32_t nValeur, nHaut = 0;
      if (!bloc.bLit(nTaille) || !bloc.bLit(nValeur)) return 0;
      const bool bTient = nTaille == 4 || (nTaille == 8 && bloc.bLit(nHaut) && nHaut == nValeur >> 31);
      if (bTient) EcritDonnee(cible.pStockage, nValeur);
      return 0;
    }
    case zqBuffer: {
      uint32_t nTaille;
      if (bloc.bLit(nTaille) && bloc.bPrend(nTaille, octets)) cible.PoseTexte(zqBuffer, octets);
      return 0;
    }
    case zqCaractère:
    case zqChaîneUnicode:
    case zqChaîne:
    case zqSourceDeDonnées:
    case zqChaînePascal:
    case zqChaîneFixe:
    case zqChaîneASCIIZ:
      return LitTexte(cible, bloc), 0;
    case zqVariant:
      return LitVariant(cible, bloc), 0;
    case zqVariableComposée:
    case zqStructure:
    case zqTypeAvancé:
    case kObjetDynamique:
      return nLitParProprietaire(cible, cible.stType);
    default:
      return nLitObjet(cible);
  }
}

}  // namespace

int32_t bLitValeurBinaire(CTamponValeurs& tampon, void* pStockage, const STypeVM& stType) {
  const CProfondeur profondeur;
  CBloc bloc(tampon);
  const uint16_t wCode = stType.wCodeNu();
  uint32_t nCode;
  if (profondeur.bTrop() || !bSeSauve(wCode) || !bloc.bLit(nCode)) return 0;
  const bool bTexteProjet = nCode == zqChaîne && wCode == zqChaîneUnicode && bProjetUnicode();
  return nCode == wCode || bTexteProjet ? nLitContenu({tampon, pStockage, stType}, bloc) : 0;
}
