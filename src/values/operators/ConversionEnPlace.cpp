// Conversions of a value in its cell to whatever a parameter declares: also to types whose values exist for
// one call alone, and which only the modules know that declare them.

#include <new>

#include "elements/Element.h"
#include "elements/ObjetModule.h"
#include "foundation/ModePlateforme.h"
#include "foundation/Operations.h"
#include "foundation/containers/TableauMarque.h"
#include "foundation/errors/Error.h"
#include "foundation/errors/texts/FicheTextes.h"
#include "foundation/strings/TableauChaines.h"
#include "interpreter/VM.h"
#include "values/ActionsTypes.h"
#include "values/Valeur.h"
#include "values/conversion/ConversionObjet.h"
#include "values/conversion/ErreurConversion.h"
#include "values/dynamic/ValeurDynamique.h"
#include "values/operators/Objets.h"

namespace {

// Fait and Echec end the conversion with that outcome. Suite does not promise an untouched cell:
// ConvertitElement may return it after putting the element's value in the cell, and the next step
// then works on that value.
enum class Reponse { Suite, Fait, Echec };  // Suite: the common conversion goes on

Reponse Selon(bool bFait) {
  return bFait ? Reponse::Fait : Reponse::Echec;
}

/// The new content takes the place of the old one, which is released.
template <class T>
Reponse Pose(SValeurVM& cellule, uint16_t wCode, T contenu, bool bLiberation, CVM& vm) {
  // The new cell is complete before Remplace drops the old content, from which contenu may have
  // been taken. bLiberation tells whether the cell must release the new content later: false for
  // plain numbers and borrowed pointers, true for what the cell owns.
  SValeurVM nouvelle;
  nouvelle.SetScalaire(wCode, contenu);
  nouvelle.nLiberation = bLiberation;
  SValeurVM::Remplace(cellule, nouvelle, &vm);
  return Reponse::Fait;
}

constexpr uint16_t kInterfaceObjet = 57, kInterfaceVariable = 89;

/// An interface of the object's owner, who counts its references.
Reponse PoseInterface(SValeurVM& cellule, uint16_t wCode, void* piObjet, CVM& vm) {
  // The reference is added through a temporary cell before Pose drops the old content, because
  // that content may be what keeps the object alive. A null object, or a type without pfnPartage,
  // changes nothing and gives Suite.
  const auto pfnPartage = ActionsType(wCode).pfnPartage;
  if (!piObjet || !pfnPartage) return Reponse::Suite;
  SValeurVM interface;
  interface.SetScalaire(wCode, piObjet);
  pfnPartage(interface);
  return Pose(cellule, wCode, piObjet, true, vm);
}

/// What an object of windows and pages gives for a parameter.
Reponse ConvertitObjetCadre(SValeurVM& cellule, void* pObjet, uint16_t wCible, CVM& vm) {
  // The work is done by functions in gstObjetsCadre, any of which may be null. A missing function
  // or one that declines gives Suite, so the caller can still try something else. bPage tells them
  // which kind of object the platform mode calls for.
  const bool bPage = gnModePlateforme == kModeWeb;
  const SObjetsCadre& st = gstObjetsCadre;
  int32_t nValeur;
  switch (wCible) {
    case zqHandle:
      // nValeur is read only after the function has returned true, here and in the cases below.
      if (!st.pfnPoignee || !st.pfnPoignee(pObjet, false, nValeur)) return Reponse::Suite;
      return Pose(cellule, zqHandle, nValeur, false, vm);
    case 39:
    case 102: {
      const char* const pszNom = st.pfnNom ? st.pfnNom(pObjet) : nullptr;
      if (!pszNom) return Reponse::Suite;
      SValeurVM nom;
      nom.SetChaine(CXChaine(pszNom));
      SValeurVM::Remplace(cellule, nom, &vm);
      return Reponse::Fait;
    }
    case 41:
    case 43:
    case 45:
      // All three targets are stored under code 43, as the next three are under 44, so the cell
      // may end with another code than the one asked for.
      if (!st.pfnIdentifiant || !st.pfnIdentifiant(pObjet, bPage, nValeur)) return Reponse::Suite;
      return Pose(cellule, 43, nValeur, false, vm);
    case 42:
    case 44:
    case 46: {
      void* const pCadre = st.pfnObjetCadre ? st.pfnObjetCadre(pObjet, bPage) : nullptr;
      // The pointer is borrowed: the cell does not release it, and the object must outlive the
      // cell's use of it.
      return pCadre ? Pose(cellule, 44, pCadre, false, vm) : Reponse::Suite;
    }
    case kInterfaceObjet:
    case kTypeDynamique | kInterfaceObjet:
      // The dynamic form is stored under the plain code as well; bConvertit accepts that pair as
      // already converted.
      return PoseInterface(cellule, kInterfaceObjet, pObjet, vm);
    case 66: {
      const char* pszNom;
      // The function succeeds even when it has no value to give, and then pszNom serves the
      // message. A 0 is thus a reported failure, whereas a function that declines gives Suite.
      if (!st.pfnAttache || !st.pfnAttache(pObjet, pszNom, nValeur)) return Reponse::Suite;
      if (nValeur) return Pose(cellule, 66, nValeur, false, vm);
      vm.m_clErreur.SetErreur(1086, pszNom);
      return Reponse::Echec;
    }
    default:
      return Reponse::Suite;
  }
}

/// An element gives its object, itself or its value.
Reponse ConvertitElement(SValeurVM& cellule, uint16_t wCible, CVM& vm) {
  if (!cellule.pContenu()) return Reponse::Echec;
  CElement& element = *cellule.Contenu<CElement*>();
  void* const pObjet = element.pclGetProprietaire();
  // Without a property number the element stands for the object itself, so the object is offered
  // first. With one, it is the property's value that counts, and the object is passed over.
  if (pObjet && !element.bNumeroProprieteDefini()) {
    const Reponse eReponse = ConvertitObjetCadre(cellule, pObjet, wCible, vm);
    if (eReponse != Reponse::Suite) return eReponse;
  }
  const int32_t eGenre = element.eGetGenreElement();
  const bool bVariable = eGenre == GE_VARIABLE;
  switch (wCible) {
    case zqTableau:
      // Leaving by break, here and below, does not refuse the target: the element's value is read
      // after the switch and the conversion goes on with that.
      if (!bVariable || (element.wGetTypeValeur() & 0xFF) != zqTableau) break;
      return Pose(cellule, 0, element.pclGetTableau(), false, vm);
    case 88:
    case 100:
      return Pose(cellule, 0, element.piGetVariable(&vm), false, vm);
    case kInterfaceVariable: {
      const STypeVM* const pstType = element.pGetDescriptionType();
      // Only a variable declared as a plain text without a description is passed by interface;
      // others are read as values.
      if (!bVariable || !pstType || pstType->wCode != zqChaîne || pstType->nDescription) break;
      void* pAdresse = nullptr;
      // Taken before PoseInterface, which replaces the cell's content and may release the element.
      element.pGetAdresse(&pAdresse, 0);
      if (PoseInterface(cellule, kInterfaceVariable, element.piGetVariable(&vm), vm) != Reponse::Fait) break;
      // Goes behind the interface pointer, at offset 4. It must follow PoseInterface, which
      // rewrites the whole content.
      cellule.SetContenu(pAdresse, 4);
      return Reponse::Fait;
    }
    case 93:
    case 96:
      // The reference itself is what these targets want, so the cell stays as it is. The next case
      // also takes parameters.
      if (bVariable) return Reponse::Fait;
      break;
    case 94:
      if (bVariable || eGenre == GE_PARAMETRE) return Reponse::Fait;
      break;
    case 39:
    case 101:
    case 102:
    case 114:
      // Other names of a text. wCible is a copy here, so this changes only the last comparison:
      // for target 39, a variable that holds a zqChaîne ends with Fait, while one that holds a
      // number gives Suite and is converted later.
      wCible = zqChaîne;
      break;
  }
  // Puts the value in place of the reference. From here on the element can no longer be reached
  // through the cell.
  if (!cellule.bLitElement(&vm, &vm.m_clErreur)) return Reponse::Echec;
  return cellule.stType.wCodeNu() == wCible ? Reponse::Fait : Reponse::Suite;
}

/// A text names the object that a parameter wants.
Reponse ConvertitNom(SValeurVM& cellule, uint16_t wCible, CVM& vm) {
  const char* const pszNom = cellule.Chaine().pszTexte();
  // The third argument asks for the dynamic form of the interface. The search hands over a
  // reference, which is released below.
  IObjetModule* const piObjet =
      nChercheIdentifiant(pszNom, vm, wCible == (kTypeDynamique | kInterfaceObjet), false, true);
  if (!piObjet) {
    vm.m_clErreur.SetErreur(1017, pszNom);
    return Reponse::Echec;
  }
  // Must run before Release: PoseInterface takes a reference of its own, and without the order the
  // object could vanish in between.
  const Reponse eReponse = ConvertitObjetCadre(cellule, piObjet, wCible, vm);
  piObjet->Release();
  return eReponse;
}

Reponse ConvertitMemo(SValeurVM& cellule, CVM& vm) {
  auto* const pclMemo = new (std::nothrow) CXFicheTextes;
  if (!pclMemo) {
    vm.m_clErreur.SetErreur(1063);
    return Reponse::Echec;
  }
  // This is the reference that the cell will own. The memo is filled while the old text is still
  // in the cell; Pose, at the end, drops that text.
  pclMemo->AjouteReference();
  // A text becomes the first text of the memo, while a buffer is taken as its whole content.
  if (cellule.stType.wCodeNu() == zqChaîne) {
    pclMemo->SetTexte1(cellule.Chaine().pszTexte());
  } else {
    pclMemo->SetContenu(cellule.Chaine());
  }
  return Pose(cellule, zqMémoBinaire, pclMemo, true, vm);
}

// Arrays and blocks of holders as the arrays of other modules, which the cell owns.

int32_t nConvertit(const CValeurDynamique& porteur, void* pCible, uint16_t wCible, CVM& vm) {
  const void* pDonnees;
  const int32_t nVide = porteur->nGetAdresseNative(pDonnees);
  // A value other than 0 means that the holder has no address to read from; it is turned into a
  // reported conversion result and nothing is converted.
  if (nVide)
    return nSignaleResultatConversion(nVide, {porteur.nType()}, {wCible}, nullptr, &vm, &vm.m_clErreur);
  return nConversionAvecObjet(const_cast<void*>(pDonnees), {porteur.nType()}, pCible, {wCible}, 0, &vm,
                              &vm.m_clErreur);
}

// ConvertitTableau calls bRemplit for each holder, and the type of the array picks the overload.
// Texts and buffers are read directly, and other types are converted to a text first. A status
// below CR_MEMOIRE still counts as success.
bool bRemplit(CXTableauChaines& tableau, const CValeurDynamique& porteur, int32_t nIndice, CVM& vm) {
  CXChaine texte;
  const uint8_t nType = porteur.nType();
  const bool bTexte = nType == zqChaîneUnicode || nType == zqChaîne || nType == zqBuffer;
  const int32_t nResultat = bTexte ? porteur->nLitNative(&texte) : nConvertit(porteur, &texte, zqChaîne, vm);
  return nResultat < CR_MEMOIRE && tableau.PartageElement(nIndice, texte);
}
bool bRemplit(CXTableauMarque& tableau, const CValeurDynamique& porteur, int32_t nIndice, CVM& vm) {
  // The integer is converted straight into its slot, so a failure may leave the array half filled;
  // ConvertitTableau then destroys it.
  uint32_t* const pEntier = tableau.pGetElement(nIndice);
  return pEntier && nConvertit(porteur, pEntier, zqEntier_4, vm) < CR_MEMOIRE;
}
bool bRemplit(CXTableauPool& tableau, const CValeurDynamique& porteur, int32_t nIndice, CVM&) {
  CValeurDynamique* const pclCopie = tableau.pGetElement(nIndice);
  // Holders are copied as they are, so vm is not needed and only a missing slot can fail.
  if (pclCopie) *pclCopie = porteur;
  return pclCopie != nullptr;
}

template <class T>
Reponse ConvertitTableau(SValeurVM& cellule, uint16_t wCible,
                         T* (*pfnTableau)(const SValeurVM&, CVM*, CXError*), CVM& vm) {
  constexpr int32_t kPas = 10;
  const uint16_t wSource = cellule.stType.wCodeNu();
  T* pclTableau = nullptr;
  // An array goes through pfnTableau. If that is null the test fails, the source is not a block
  // either, and the answer is Suite.
  if ((wSource & 0xFF) == zqTableau && pfnTableau) {
    pclTableau = pfnTableau(cellule, &vm, &vm.m_clErreur);
  } else if (wSource == zqBlocPorteurs) {
    const auto* const pclPorteurs = cellule.Contenu<CValeurDynamique*>();
    // A block keeps the pointer to its holders at offset 0 of the cell and their count at offset
    // 4.
    const auto nPorteurs = cellule.Contenu<int32_t>(4);
    pclTableau = new (std::nothrow) T(nPorteurs, kPas);
    for (int32_t i = 0; pclTableau && i < nPorteurs; ++i) {
      if (bRemplit(*pclTableau, pclPorteurs[i], i, vm)) continue;
      // The first failure destroys the array and clears the pointer, which also ends the loop.
      // With 5 holders of which the third fails, i stops after 2, the cell keeps its block and the
      // answer is Echec.
      DetruitObjet(std::exchange(pclTableau, nullptr), 1);
    }
  } else {
    return Reponse::Suite;
  }
  return pclTableau ? Pose(cellule, wCible, pclTableau, true, vm) : Reponse::Echec;
}

/// Whether the value has parts that can be reached.
Reponse VerifieConteneur(const SValeurVM& cellule, CVM& vm) {
  const uint16_t wSource = cellule.stType.wCodeNu();
  switch (wSource) {
    case zqTableau:
      return Reponse::Fait;
    case kTableauDynamique:
      // An empty dynamic array has no parts to reach, so it is an error and not a Suite.
      if (!cellule.pContenu()) vm.m_clErreur.SetErreur(2301);
      return Selon(cellule.pContenu() != nullptr);
    case zqInstance:
    case kStructureDynamique:
    case zqTypeAvancé: {
      const auto pfnVerifie = ActionsType(wSource).pfnVerifie;
      // A type without a check is accepted as it is; otherwise the check reports its own error.
      return Selon(!pfnVerifie || pfnVerifie(cellule.pContenu(), &vm.m_clErreur));
    }
    default:
      return Reponse::Suite;
  }
}

/// What parameters want that no conversion of plain values gives. Some are only another name of a plain type.
Reponse ConvertitCible(SValeurVM& cellule, uint16_t& wCible, void* pStockage, CVM& vm) {
  // wCible is a reference: where a target is only another name of a plain type, it is replaced by
  // that type and Suite is returned, so that the conversion in bConvertit aims at the plain type.
  const uint16_t wSource = cellule.stType.wCodeNu();
  const uint8_t nSource = wSource & 0xFF;
  const bool bTexte = wSource == zqChaîne;
  // For targets that take any value: only a reference is followed, and the type that comes out is
  // not converted.
  const auto Valeur = [&] { return Selon(cellule.bDereference(&vm, &vm.m_clErreur)); };
  switch (wCible) {
    case zqHandle:
    case 41:
    case 42:
    case 43:
    case 44:
    case 45:
    case 46:
    case kInterfaceObjet:
    case kTypeDynamique | kInterfaceObjet:
    case 66:
      // Only a text can name an object. Other sources go on to the common conversion.
      return bTexte ? ConvertitNom(cellule, wCible, vm) : Reponse::Suite;
    case zqMémoBinaire:
      return bTexte || wSource == zqBuffer ? ConvertitMemo(cellule, vm) : Valeur();
    case zqVariant:
      return Valeur();
    case 47:
    case 48:
    case 49:
    case 105:
    case 106:
      // Relies on the text types having consecutive codes from zqCaractère to zqChaîneASCIIZ; a
      // new code between them would be accepted too.
      return nSource >= zqCaractère && nSource <= zqChaîneASCIIZ ? Reponse::Fait : Valeur();
    case zqTableau:
    case 112:
      return nSource == zqTableau ? Reponse::Fait : Reponse::Suite;
    case 39:
    case 86:
    case kInterfaceVariable:
    case 101:
    case 102:
    case 114:
      wCible = zqChaîne;
      return Reponse::Suite;
    case 75:
      // Both kinds of text pass unchanged; anything else is converted to a zqChaîne.
      if (bTexte || wSource == zqChaîneUnicode) return Reponse::Fait;
      wCible = zqChaîne;
      return Reponse::Suite;
    case 104:
      wCible = zqEntier_4;
      return Reponse::Suite;
    case zqObjetDotNet:
      // The null constant is a 4-byte integer with the null flag and no content, and it becomes a
      // null object. Other sources fall through, where only a zqReferenceProcedure gets special
      // treatment.
      if (cellule.stType.wCode == (zqEntier_4 | kTypeNull) && !cellule.pContenu())
        return Pose(cellule, zqObjetDotNet, static_cast<void*>(nullptr), true, vm);
      [[fallthrough]];
    case zqChaîne:
      if (wSource != zqReferenceProcedure) return Reponse::Suite;
      // Who takes a text finds an empty one behind the reference.
      cellule.SetContenu(uint32_t{0}, 8);
      // Points to the zero just stored at offset 8 of the same cell, so the pointer holds only as
      // long as the cell stays where it is.
      cellule.SetContenu(cellule.tabContenu + 8, 4);
      return Reponse::Fait;
    case kToutType:
      return Reponse::Fait;
    case 58:
      return ConvertitTableau(cellule, wCible, gstTableauxModules.pfnChaines, vm);
    case 64:
      return ConvertitTableau(cellule, wCible, gstTableauxModules.pfnEntiers, vm);
    case 82:
      return ConvertitTableau(cellule, wCible, gstTableauxModules.pfnPorteurs, vm);
    case 93:
      return VerifieConteneur(cellule, vm);
    case 94: {
      if (!bTexte && wSource != zqBuffer) return Reponse::Suite;
      CElement* const pclElement =
          gstFabriqueElements.pfnValeur ? gstFabriqueElements.pfnValeur(cellule) : nullptr;
      // The new element belongs to the cell. Without a factory, or when it gives nothing, the
      // common conversion goes on.
      return pclElement ? Pose(cellule, zqReferenceElement, pclElement, true, vm) : Reponse::Suite;
    }
    case 76:
    case 77:
    case 78:
    case 79:
    case 80:
    case 81:
    case 99:
      // These targets are left to bConvertitParametre, which also gets the storage that bConvertit
      // took from the element. It has no Suite, so false is final.
      return Selon(bConvertitParametre(cellule, wCible, pStockage, vm));
    default:
      return Reponse::Suite;
  }
}

}  // namespace

// Tries the special conversions first, an element's own and then those of the target, and turns to
// pConvertitValeur only if both answer Suite. The cell is changed in place; false means that the
// conversion failed.
bool SValeurVM::bConvertit(uint16_t wCible, CVM& vm) {
  const uint16_t wSource = stType.wCodeNu();
  // Pairs that differ in code but not in content, as ConvertitObjetCadre stores 44 for a target of
  // 46 and the plain interface for the dynamic one.
  const bool bMemeObjet = (wSource == 44 && wCible == 46) ||
                          (wSource == kInterfaceObjet && wCible == (kTypeDynamique | kInterfaceObjet));
  if (wSource == wCible || bMemeObjet) return true;

  void* pStockage = nullptr;
  uint16_t wPlein = wCible;
  Reponse eReponse = Reponse::Suite;
  if (wSource == zqReferenceElement) {
    // Fetched before ConvertitElement, which may put a value in place of the reference and so lose
    // the element.
    if (pContenu()) pStockage = Contenu<CElement*>()->pGetStockageAux();
    eReponse = ConvertitElement(*this, wCible, vm);
  }
  if (eReponse == Reponse::Suite) eReponse = ConvertitCible(*this, wPlein, pStockage, vm);
  if (eReponse != Reponse::Suite) return eReponse == Reponse::Fait;

  // Uses wPlein, which ConvertitCible may have replaced, and not the target as it was asked for.
  if (!pConvertitValeur(*this, wPlein, &vm, &vm.m_clErreur)) return false;
  // Tests wCible because wPlein is already zqChaîne for this target. The address behind the text,
  // at offset 4, is the element's storage if there was one, else the text itself.
  if (wCible == 86) SetContenu<const void*>(pStockage ? pStockage : Chaine().pszTexte(), 4);
  return true;
}
