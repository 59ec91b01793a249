#include "values/storage/TypesSauves.h"

#include "composites/CatalogueTypes.h"
#include "foundation/errors/texts/NomsTypes.h"
#include "foundation/serialisation/SerialBuffer.h"
#include "foundation/strings/Allocateur.h"
#include "foundation/strings/Sz.h"
#include "values/DescriptionType.h"
#include "values/numbers/Numerique.h"
#include "values/storage/Profondeur.h"

namespace {

// Codes of the written form.
constexpr uint16_t kBufferFixe = 77, kChaineFixe = 78, kUnicodeFixe = 79, kFormeComplete = 87,
                   kStructureEnglobante = kTypeNull | kStructureDynamique;

void EcritDecrit(CXSerialBuffer& buffer, const STypeVM& stType, CCatalogueTypes* pclTypes, uint32_t nOptions,
                 const CDescriptionType* pclStructure) {
  const uint16_t wCode = stType.wCode;
  auto* const pclDescription = stType.pDescription<CDescriptionType>();
  if (!pclDescription) {
    buffer.__FluxEcritU16(wCode == zqConteneur ? wCode : kObjetVariant);
  } else if (wCode == zqVariableComposée || !pclDescription->bFormeComplete(0, nOptions)) {
    buffer.__FluxEcritU16(wCode);
    pclDescription->EcritIdentite(&buffer, pclTypes, nOptions);
  } else {
    buffer.__FluxEcritU16(kFormeComplete);
    const uint32_t nBloc = buffer.DebutBloc();
    buffer.__FluxEcritU16(wCode);
    pclDescription->EcritComplet(&buffer, pclTypes, nOptions, const_cast<CDescriptionType*>(pclStructure));
    buffer.EcritTailleBloc(nBloc);
  }
}

CXSz NomClasse(const STypeVM& stType, CCatalogueTypes* pclTypes) {
  CXSz szNom;
  if (!stType.nDescription) return szNom;
  if (pclTypes) {
    pclTypes->NomClasse(stType, szNom);
  } else if (gstConnaissanceTypes.pfnNom) {
    szNom.Affecte(gstConnaissanceTypes.pfnNom(stType));
  }
  return szNom;
}

/// The rest of a record whose code is known.
class CLecture {
 public:
  CLecture(CXSerialBuffer& buffer, STypeVM& stType, uint32_t nOptions, CCatalogueTypes* pclTypes,
           CDescriptionType* pclStructure)
      : m_buffer(buffer),
        m_stType(stType),
        m_nOptions(nOptions),
        m_pclTypes(pclTypes),
        m_pclStructure(pclStructure) {}

  bool bLit() {
    const CProfondeur profondeur;
    uint16_t wCode;
    if (profondeur.bTrop() || !m_buffer.bLitExact(&wCode, sizeof wCode)) return false;
    m_stType.wCode = wCode;
    return wCode == kFormeComplete ? bLitComplet() : bLitContenu();
  }

 private:
  bool bLitContenu();
  bool bLitComplet();
  bool bLitExterne();

  bool bRefuse(const char* pszNom = nullptr) {
    if (m_pclTypes) m_pclTypes->SignaleTypeInconnu(m_stType.wCode, pszNom);
    return false;
  }
  bool bLitMot() {
    uint32_t nMot;
    if (!m_buffer.bLitExact(&nMot, sizeof nMot)) return false;
    m_stType.nDescription = nMot;
    return true;
  }
  /// A size that no storage can have is damage.
  bool bLitCapacite(uint16_t wCode) {
    m_stType.wCode = wCode;
    if (bLitMot() && m_stType.nDescription < kTailleRefusee / 2) return true;
    m_stType.nDescription = 0;
    return false;
  }
  bool bPrend(CDescriptionType* pclDescription) {
    m_stType.SetDescription(pclDescription);
    return pclDescription != nullptr;
  }
  bool bCharge(CDescriptionType* pclNouvelle) {
    return bPrend(pclNouvelle) && pclNouvelle->bCharge(&m_buffer, m_nOptions, m_pclTypes);
  }
  uint16_t wTexte() const {
    return m_nOptions & OT_TEXTES_PROJET && bProjetUnicode() ? zqChaîneUnicode : zqChaîne;
  }

  CXSerialBuffer& m_buffer;
  STypeVM& m_stType;
  uint32_t m_nOptions;
  CCatalogueTypes* m_pclTypes;
  CDescriptionType* m_pclStructure;
};

bool CLecture::bLitContenu() {
  const uint16_t wCode = m_stType.wCode;
  if (wCode == kStructureEnglobante) {
    m_stType.wCode = kStructureDynamique;
    return bPrend(m_pclStructure);
  }
  if (wCode & kTypeNull) return true;  // the type of a null value: nothing follows
  switch (wCode) {
    case zqNumérique:
      if (!bLitMot()) return false;
      if (m_stType.nPrecision() <= CNumerique::kPrecisionMax) return true;
      m_stType.nDescription = 0;
      return false;
    case zqChaînePascal:
    case zqChaîneFixe:
    case zqChaîneASCIIZ:
      return bLitCapacite(wCode);
    case zqChaîne:
      m_stType.wCode = wTexte();
      return true;
    case kBufferFixe:
      return bLitCapacite(zqBuffer);
    case kChaineFixe:
      return bLitCapacite(wTexte());
    case kUnicodeFixe:
      return bLitCapacite(zqChaîneUnicode);
    case zqReferenceProcedure:
      m_buffer.SetPosition(m_buffer.nLitTailleBloc());
      return true;
    case zqObjetDotNet:
    case kDotNetDynamique:
      return bLitExterne();
    case zqInconnu:
    case zqMémoBinaire:
    case zqVariant:
    case zqAutomation:
    case kObjetVariant:
    case zqDescriptionFichier:
    case zqDescriptionRubrique:
    case zqDescriptionLiaison:
    case zqPolice:
    case zqConnexion:
    case zqTexteUnicode:
    case zqConteneur:
    case kAutomationDynamique:
    case kInstanceQuelconque:
      return true;
    default:
      if (wCode <= zqBuffer) return true;
      break;
  }
  if (!m_pclTypes) return false;
  switch (wCode) {
    case zqTableau:
    case kTableauDynamique:
      return bCharge(m_pclTypes->pclNouveauTableau(wCode == kTableauDynamique));
    case zqVariableComposée:
    case zqStructure:
    case kStructureDynamique:
      if (m_nOptions & OT_STRUCTURES_CONNUES) return bPrend(m_pclTypes->pclLitStructure(m_buffer));
      return bCharge(m_pclTypes->pclNouvelleStructure());
    case zqTableauAssociatif:
      return bCharge(m_pclTypes->pclNouvelleCollection());
    case zqInstance:
    case kInstanceDynamique: {
      const char* const pszNom = m_buffer.pszLitSz();
      return pszNom && (!*pszNom || bPrend(m_pclTypes->pclTrouveClasse(pszNom)));
    }
    case zqTypeAvancé:
    case kObjetDynamique: {
      const char* const pszNom = m_buffer.pszLitSz();
      return pszNom && bPrend(m_pclTypes->pclTrouveTypeAvance(pszNom));
    }
    default:
      return bRefuse();
  }
}

/// Objects of the .NET bridge.
bool CLecture::bLitExterne() {
  const bool bCherche = m_nOptions & OT_CLASSES_EXTERNES;
  if (m_nOptions & OT_SANS_NOM_EXTERNE && !(bCherche && m_stType.wCode == zqObjetDotNet)) return true;
  const char* const pszNom = m_buffer.pszLitSz();
  if (!pszNom) return false;
  if (!bCherche || !*pszNom) return true;
  return (m_pclTypes && bPrend(m_pclTypes->pclTrouveClasseExterne(pszNom))) || bRefuse(pszNom);
}

bool CLecture::bLitComplet() {
  const uint32_t nFin = m_buffer.nLitTailleBloc();
  uint16_t wCode;
  if (!m_pclTypes || !m_buffer.bLitExact(&wCode, sizeof wCode)) return false;
  m_stType.wCode = wCode;
  const auto bLitForme = [&](CDescriptionType* pclNouvelle) {
    return bPrend(pclNouvelle) && pclNouvelle->bLitComplet(&m_buffer, m_nOptions, m_pclTypes, nFin, 0);
  };
  bool bLu = false;
  switch (wCode) {
    case zqTableau:
    case kTableauDynamique:
      bLu = bLitForme(m_pclTypes->pclNouveauTableau(wCode == kTableauDynamique));
      break;
    case zqTableauAssociatif:
      bLu = bLitForme(m_pclTypes->pclNouvelleCollection());
      break;
    case zqVariableComposée:
    case zqStructure:
    case kStructureDynamique:
      bLu = bPrend(m_pclTypes->pclLitStructure(m_buffer));
      break;
    case zqConteneur:
      bLu = bPrend(m_pclTypes->pclLitConteneur(m_buffer, m_nOptions));
      break;
    default:
      break;
  }
  m_buffer.SetPosition(nFin);
  return bLu;
}

}  // namespace

void bEcritValeurTypee(CXSerialBuffer& buffer, const STypeVM& stType, CCatalogueTypes* pclTypes,
                       uint32_t nOptions, const CDescriptionType* pclStructure) {
  const uint16_t wCode = stType.wCode;
  const auto EcritCapacite = [&](uint16_t wForme) {
    buffer.__FluxEcritU16(stType.nDescription ? wForme : wCode);
    if (stType.nDescription) buffer.__FluxEcritU32(stType.nDescription);
  };
  switch (wCode) {
    case zqChaîne:
      return EcritCapacite(kChaineFixe);
    case zqChaîneUnicode:
      return EcritCapacite(kUnicodeFixe);
    case zqBuffer:
      return EcritCapacite(kBufferFixe);
    case zqNumérique:
    case zqChaînePascal:
    case zqChaîneFixe:
    case zqChaîneASCIIZ:
      buffer.__FluxEcritU16(wCode).__FluxEcritU32(stType.nDescription);
      return;
    case kStructureDynamique:
    case kStructureEnglobante:
      if (stType.nDescription && stType.pDescription<CDescriptionType>() == pclStructure) {
        buffer.__FluxEcritU16(kStructureEnglobante);
        return;
      }
      return EcritDecrit(buffer, {kStructureDynamique, stType.nDescription}, pclTypes, nOptions,
                         pclStructure);
    case zqTableau:
    case zqVariableComposée:
    case zqStructure:
    case zqTableauAssociatif:
    case zqConteneur:
    case kTableauDynamique:
      return EcritDecrit(buffer, stType, pclTypes, nOptions, pclStructure);
    case zqInstance:
    case kInstanceDynamique:
    case zqObjetDotNet:
    case kDotNetDynamique:
      buffer.__FluxEcritU16(wCode).EcritCXSz(NomClasse(stType, pclTypes));
      return;
    case zqTypeAvancé:
    case kObjetDynamique: {
      const auto pfnNom = gstConnaissanceTypes.pfnNomObjet;
      const char* const pszNom = stType.nDescription && pfnNom ? pfnNom(stType, nullptr, 0) : nullptr;
      buffer.__FluxEcritU16(pszNom ? wCode : kObjetVariant);
      if (pszNom) buffer.EcritSz(pszNom);
      return;
    }
    case zqReferenceProcedure: {
      buffer.__FluxEcritU16(wCode);
      const uint32_t nBloc = buffer.DebutBloc();
      buffer.__FluxEcritU32(1);
      return buffer.EcritTailleBloc(nBloc);
    }
    default:
      buffer.__FluxEcritU16(wCode);
  }
}

bool bLitValeurTypee(CXSerialBuffer& buffer, STypeVM& stType, uint32_t nOptions, CCatalogueTypes* pclTypes,
                     CDescriptionType* pclStructure) {
  stType.Vide();
  if (CLecture(buffer, stType, nOptions, pclTypes, pclStructure).bLit()) return true;
  stType.Vide();
  return false;
}
