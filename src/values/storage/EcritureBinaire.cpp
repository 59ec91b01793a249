/*
 * Turns a stored value of a type into bytes in a buffer, as blocks inside blocks.
 * bEcritValeurBinaire opens the block and nEcritContenu writes the type code, then plain bytes, a
 * text with its length, or, for objects, a second block filled by nEcritObjet. Arrays and
 * collections hand their elements to CEcritureElements, which calls bEcritValeurBinaire again, so
 * the recursion follows the data. The buffer carries what the nested calls share: the write
 * position, the objects in progress and the types. Error codes travel back up through the blocks,
 * which are closed all the same.
 */
#include <algorithm>

#include "composites/VisiteurElements.h"
#include "foundation/records/DescriptionCollection.h"
#include "foundation/records/DescriptionDimensions.h"
#include "values/ActionsTypes.h"
#include "values/conversion/Donnees.h"
#include "values/storage/TypesSauves.h"
#include "values/storage/ValeursBinaires.h"
#include "values/storage/ValeursSauvees.h"
#include "values/storage/VariantStocke.h"

namespace {

/// A block with what a function writes into it.
template <class Ecrit>
int32_t nBloc(CTamponValeurs& tampon, Ecrit ecrit) {
  // The size is known only once the content is written, so it is filled in afterwards at the
  // remembered start. This also happens after an error, which keeps the enclosing blocks well
  // formed.
  const uint32_t nDebut = tampon.DebutBloc();
  const int32_t nErreur = ecrit();
  tampon.EcritTailleBloc(nDebut);
  return nErreur;
}

void EcritTexte(CTamponValeurs& tampon, uint32_t nMarque, std::string_view octets) {
  // The length counts characters, not bytes: 10 bytes are announced as 5 with a mark and as 10
  // without one.
  tampon.__FluxEcritU32(nMarque).__FluxEcritU32(nMarque ? octets.size() / 2 : octets.size());
  tampon.Ecrit(octets.data(), octets.size());
}

/// All of a text's place, but nothing of older texts behind its end.
void EcritTexteEnPlace(CTamponValeurs& tampon, const void* pStockage, uint32_t nCapacite, bool bLarge) {
  const uint32_t nUnite = bLarge ? 2 : 1;
  std::string octets(static_cast<const char*>(pStockage), nCapacite * nUnite);
  // A wide text ends only where both bytes of a unit are 0, since one zero byte may belong to a
  // character. With a capacity of 6 and "ab", NUL, "xyz" in storage, nFin stops at 2; "ab" and
  // four NULs are written, with a length of 6.
  uint32_t nFin = 0;
  while (nFin < octets.size() && (octets[nFin] || (bLarge && octets[nFin + 1]))) nFin += nUnite;
  std::fill(octets.begin() + nFin, octets.end(), '\0');
  EcritTexte(tampon, bLarge ? kMarqueUnicode : 0, octets);
}

void EcritVariant(CTamponValeurs& tampon, const CValeurDynamique& porteur) {
  const uint8_t nType = porteur.nType();
  uint32_t nTaille = 0;
  const void* pContenu = nullptr;
  std::string numerique;
  if (nType == zqNumérique) {
    numerique.resize(18);
    // A numeric is not written from its own address but in a form of 18 bytes, the same length
    // that nEcritContenu uses for numeric storages.
    if (porteur->nLitC(numerique.data()) == CR_OK) pContenu = numerique.data();
    nTaille = numerique.size();
  } else if (CValeurDynamique::bSauvable(nType) && porteur->nGetTailleContenu(nTaille) == CR_OK) {
    porteur->nGetAdresseC(pContenu);
  }
  // A refused read leaves pContenu null while nTaille may already be 18 or the content's size.
  // Resetting it keeps the announced size equal to the bytes that follow; the holder's code is
  // still written, with a size of 0.
  if (!pContenu) nTaille = 0;
  tampon.__FluxEcritU16(porteur->m_wCode).__FluxEcritU32(nTaille).Ecrit(pContenu, nTaille);
}

/// The object behind a handle. One that is being written already is left out: it would never end.
class CObjetEnCours {
 public:
  CObjetEnCours(CTamponValeurs& tampon, const void* pStockage)
      : m_tabEnCours(tampon.m_tabEnCours), m_pObjet(LitDonnee<void*>(pStockage)) {
    // The search must come before the push, or every object would find itself. If A holds B and B
    // holds A, the inner A becomes null here and is treated like an empty handle.
    if (std::count(m_tabEnCours.begin(), m_tabEnCours.end(), m_pObjet)) m_pObjet = nullptr;
    // Pushed even when null, because the destructor pops without a test.
    m_tabEnCours.push_back(m_pObjet);
  }
  // Takes off the last entry, which is this object's own as long as these guards are nested like
  // the calls. Copying is forbidden because a copy would pop twice.
  ~CObjetEnCours() { m_tabEnCours.pop_back(); }
  CObjetEnCours(const CObjetEnCours&) = delete;
  CObjetEnCours& operator=(const CObjetEnCours&) = delete;

  void* p() const { return m_pObjet; }

 private:
  // The buffer's own list, so every nested write through the same buffer sees the objects above
  // it.
  std::vector<const void*>& m_tabEnCours;
  void* m_pObjet;
};

class CEcritureElements final : public IVisiteurElements {
 public:
  explicit CEcritureElements(CTamponValeurs& tampon) : m_tampon(tampon) {}

  // An array element is just its value, which already brings its own block. Elsewhere an outer
  // block joins the key, if there is one, with the value. The element is counted before it is
  // written, so one that fails counts too.
  int32_t nElement(const CValeurDynamique* pclCle, void* pStockage, const STypeVM& stType) override {
    ++m_nElements;
    if (m_bTableau) return bEcritValeurBinaire(m_tampon, pStockage, stType);
    return nBloc(m_tampon, [&] {
      if (pclCle) pclCle->Serialise(m_tampon);
      return bEcritValeurBinaire(m_tampon, pStockage, stType);
    });
  }

  uint32_t m_nElements = 0;
  bool m_bTableau = false;  // without a block for each element

 private:
  CTamponValeurs& m_tampon;
};

// A type whose actions have no visitor gives CR_TYPES_REFUSES, not an empty list.
int32_t nVisite(uint16_t wCode, void* pObjet, IVisiteurElements& visiteur) {
  const auto pfnVisite = ActionsType(wCode).pfnVisiteElements;
  return pfnVisite ? pfnVisite(pObjet, visiteur) : int32_t{CR_TYPES_REFUSES};
}

int32_t nEcritTableau(CTamponValeurs& tampon, void* pTableau) {
  const auto& forme = *static_cast<const CDescriptionDimensions*>(pTableau);
  tampon.__FluxEcritU32(gstAccesTableaux.pfnOptions ? gstAccesTableaux.pfnOptions(pTableau) : 0);
  // The shape goes in a block of its own ahead of the elements: number of dimensions, their sizes,
  // element type. No element count is written for arrays, unlike associative ones.
  nBloc(tampon, [&] {
    tampon.__FluxEcritU32(forme.m_nNbDimensions);
    tampon.Ecrit(forme.m_anTailleDimension, forme.m_nNbDimensions * sizeof forme.m_anTailleDimension[0]);
    bEcritValeurTypee(tampon, forme.m_stTypeElement, tampon.m_pclTypes, kOptionsTypes);
    return 0;
  });
  CEcritureElements elements(tampon);
  elements.m_bTableau = true;
  return nVisite(kTableauDynamique, pTableau, elements);
}

int32_t nEcritTableauAssociatif(CTamponValeurs& tampon, void* pTableau) {
  const auto& description = *static_cast<const CXDescriptionCollection*>(pTableau);
  nBloc(tampon, [&] {
    tampon.__FluxEcritU32(nOptionsSauvees(description.m_nOptions)).__FluxEcritU32(description.m_nTypeCle);
    bEcritValeurTypee(tampon, description.m_stTypeElement, tampon.m_pclTypes, kOptionsTypes);
    return 0;
  });
  // The count is known only after the visit. A 0 holds its place, is overwritten with m_nElements,
  // and the position then returns to the end; without that last step the next write would land on
  // the elements. The count is filled in after a failed visit as well.
  const uint32_t nNombre = tampon.nPosition();
  tampon.__FluxEcritU32(0);
  CEcritureElements elements(tampon);
  const int32_t nErreur = nVisite(zqTableauAssociatif, pTableau, elements);
  const uint32_t nFin = tampon.nPosition();
  tampon.SetPosition(nNombre);
  tampon.__FluxEcritU32(elements.m_nElements);
  tampon.SetPosition(nFin);
  return nErreur;
}

// A null container still gets its leading block, but no elements, and this is not an error.
int32_t nEcritConteneur(CTamponValeurs& tampon, void* pConteneur) {
  nBloc(tampon, [&] { return tampon.__FluxEcritU32(0), 0; });
  CEcritureElements elements(tampon);
  return pConteneur ? nVisite(zqConteneur, pConteneur, elements) : 0;
}

int32_t nEcritParProprietaire(CTamponValeurs& tampon, const void* pStockage, const STypeVM& stType) {
  const auto pfnEcrit = ActionsType(stType.wCode).pfnEcritSauve;
  return pfnEcrit ? pfnEcrit(tampon, pStockage, stType) : int32_t{CR_TYPES_REFUSES};
}

/// The class comes first: it may derive from that of the storage.
int32_t nEcritInstance(CTamponValeurs& tampon, const void* pStockage, void* pInstance) {
  // The instance must pass its type's check, if there is one, before its description is read.
  // Without a valid instance or a class nothing is written and the result is 0, so the surrounding
  // block stays empty.
  const SActionsType& stActions = ActionsType(zqInstance);
  if (!stActions.pfnPlaceDescription || (stActions.pfnVerifie && !stActions.pfnVerifie(pInstance, nullptr)))
    return 0;
  CDescriptionType** const ppclClasse = stActions.pfnPlaceDescription(pInstance);
  if (!ppclClasse) return 0;
  // The class found in the instance replaces the declared type from here on, both in what is
  // written and in what the owner receives. Its address travels in the 32 bits of the type's
  // description.
  const STypeVM stClasse{zqInstance, reinterpret_cast<uint32_t>(*ppclClasse)};
  bEcritValeurTypee(tampon, stClasse, tampon.m_pclTypes, kOptionsTypes);
  return nEcritParProprietaire(tampon, pStockage, stClasse);
}

int32_t nEcritObjet(CTamponValeurs& tampon, const void* pStockage, const STypeVM& stType) {
  const CObjetEnCours objet(tampon, pStockage);
  // Containers come before the null test because they write a leading block even without an
  // object. For the other types a null handle, or an object already in progress, leaves the block
  // empty.
  if (stType.wCodeNu() == zqConteneur) return nEcritConteneur(tampon, objet.p());
  if (!objet.p()) return 0;
  switch (stType.wCodeNu()) {
    case kTableauDynamique:
      return nEcritTableau(tampon, objet.p());
    case zqTableauAssociatif:
      return nEcritTableauAssociatif(tampon, objet.p());
    case kStructureDynamique:
      return nEcritParProprietaire(tampon, pStockage, stType);
    default:
      return nEcritInstance(tampon, pStockage, objet.p());
  }
}

int32_t nEcritContenu(CTamponValeurs& tampon, const void* pStockage, const STypeVM& stType) {
  const uint16_t wCode = stType.wCodeNu();
  const auto* const pszStockage = static_cast<const char*>(pStockage);
  const uint32_t nCapacite = stType.nDescription;
  tampon.__FluxEcritU32(wCode);
  // A size other than 0 means that the bytes in storage are the saved form; only the remaining
  // types need the switch.
  if (const uint32_t nTaille = nTailleSauvee(wCode)) {
    tampon.Ecrit(pStockage, nTaille);
    return 0;
  }
  switch (wCode) {
    case zqNumérique: {
      CNumerique numerique;
      uint8_t tabCompact[18];
      numerique.nImporte(pStockage, stType.nPrecision(), stType.nEchelle());
      numerique.EcritCompact(tabCompact);
      tampon.Ecrit(tabCompact, sizeof tabCompact);
      return 0;
    }
    case zqEntierSystème:
      tampon.__FluxEcritU32(4).Ecrit(pStockage, 4);
      return 0;
    case zqCaractère:
      return EcritTexte(tampon, 0, {pszStockage, 1}), 0;
    case zqChaîneUnicode:
    case zqChaîne:
      // A capacity means that the characters lie in the storage itself; 0 means that the storage
      // holds a string handle. Buffers make the same distinction below.
      if (nCapacite) return EcritTexteEnPlace(tampon, pStockage, nCapacite, wCode == zqChaîneUnicode), 0;
      return EcritTexte(tampon, wCode == zqChaîneUnicode ? kMarqueUnicode : 0, VueChaine(pStockage)), 0;
    case zqSourceDeDonnées:
      return EcritTexte(tampon, 0, VueChaine(pStockage)), 0;
    case zqChaînePascal: {
      const uint32_t nLongueur = LitDonnee<uint8_t>(pStockage);
      // The first byte is the length and the text starts behind it. A length byte of 12 with a
      // capacity of 10 gives 10 characters, so reading stays within the capacity.
      return EcritTexte(tampon, 0, {pszStockage + 1, std::min(nLongueur, nCapacite)}), 0;
    }
    case zqChaîneFixe:
      return EcritTexte(tampon, 0, {pszStockage, nCapacite}), 0;
    case zqChaîneASCIIZ:
      // Stops at the capacity when no NUL comes before it.
      return EcritTexte(tampon, 0, {pszStockage, strnlen(pszStockage, nCapacite)}), 0;
    case zqBuffer: {
      const std::string_view octets =
          nCapacite ? std::string_view(pszStockage, nCapacite) : VueChaine(pStockage);
      tampon.__FluxEcritU32(octets.size()).Ecrit(octets.data(), octets.size());
      return 0;
    }
    case zqVariant:
      return EcritVariant(tampon, *CVueVariant(pStockage)), 0;
    case zqVariableComposée:
    case zqStructure:
    case zqTypeAvancé:
    case kObjetDynamique:
      return nEcritParProprietaire(tampon, pStockage, stType);
    default:
      return nBloc(tampon, [&] { return nEcritObjet(tampon, pStockage, stType); });
  }
}

}  // namespace

int32_t bEcritValeurBinaire(CTamponValeurs& tampon, const void* pStockage, const STypeVM& stType) {
  return nBloc(tampon, [&] {
    // A type that is not saved still produces a block, holding only the code zqInconnu, so the
    // values around it keep their places.
    if (bSeSauve(stType.wCodeNu())) return nEcritContenu(tampon, pStockage, stType);
    return tampon.__FluxEcritU32(zqInconnu), 0;
  });
}
