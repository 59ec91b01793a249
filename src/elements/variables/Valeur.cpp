// Reading and writing variables.

#include "elements/CelluleLocale.h"
#include "elements/Refus.h"
#include "elements/VariableNative.h"
#include "foundation/containers/TableauMarque.h"
#include "foundation/errors/texts/NomsTypes.h"
#include "foundation/strings/TableauChaines.h"
#include "values/ActionsTypes.h"
#include "values/access/Lectures.h"
#include "values/conversion/Donnees.h"
#include "values/conversion/ErreurConversion.h"
#include "values/dynamic/ValeurDynamique.h"
#include "values/storage/Stockage.h"

namespace {

// A variable of these types stands for one entry of a table of the engine, the one of its index.
constexpr uint16_t kTableChaines = 58, kTableEntiers = 64, kTablePorteurs = 82;

// Success is every code below CR_MEMOIRE rather than one value, so where a result code stands in
// that order decides whether it counts as done.
int32_t bEcrit(void* pStockage, const STypeVM& stType, const SValeurVM& valeur, CVM* pclVM,
               CXError* pclErreur) {
  return EcritStockage(pStockage, stType, valeur, pclVM, pclErreur) < CR_MEMOIRE;
}

/// Indexes count from 1; -1 stands for the first entry.
bool bPosition(int32_t nIndice, int32_t& nPosition, CXError* pclErreur) {
  // Refuses 0 and everything below -1. The upper end is not tested here: callers test the answer
  // of the table's getter for null instead.
  if (nIndice <= 0 && nIndice != -1) return Refuse(pclErreur, 1129);
  // Index 3 gives position 2; 1 and -1 both give position 0.
  nPosition = nIndice == -1 ? 0 : nIndice - 1;
  return true;
}

// Reads one entry of a table into the value. A null entry gives 0 with no error set here. The type
// must be one of the three table codes, since whatever is neither kTableChaines nor kTableEntiers
// is cast to a CXTableauPool.
int32_t bLitEntree(uint16_t wType, void* pTable, int32_t nIndice, SValeurVM& valeur, CXError* pclErreur) {
  int32_t nPosition;
  if (!bPosition(nIndice, nPosition, pclErreur)) return 0;
  if (wType == kTableChaines) {
    const CXChaine* const pclChaine = static_cast<CXTableauChaines*>(pTable)->ppGetElement(nPosition);
    if (pclChaine) valeur.SetChaine(*pclChaine);
    return pclChaine != nullptr;
  }
  if (wType == kTableEntiers) {
    const uint32_t* const pnEntier = static_cast<CXTableauMarque*>(pTable)->pGetElement(nPosition);
    if (pnEntier) valeur.SetEntier(*pnEntier);
    return pnEntier != nullptr;
  }
  const CValeurDynamique* const pclPorteur = static_cast<CXTableauPool*>(pTable)->pGetElement(nPosition);
  return pclPorteur && valeur.bSetDepuisDynamique(pclPorteur, pclErreur);
}

// The integer and dynamic forms convert into a local first and touch the entry only after that
// succeeds, so a failed conversion leaves it as it was. The string form converts straight into the
// entry and therefore looks it up first.
int32_t bEcritEntree(uint16_t wType, void* pTable, int32_t nIndice, const SValeurVM& valeur,
                     CXError* pclErreur) {
  int32_t nPosition;
  if (!bPosition(nIndice, nPosition, pclErreur)) return 0;
  if (wType == kTableChaines) {
    CXChaine* const pclChaine = static_cast<CXTableauChaines*>(pTable)->ppGetElement(nPosition);
    return pclChaine && bValeurVersChaine(valeur, *pclChaine, pclErreur);
  }
  if (wType == kTableEntiers) {
    int32_t nEntier;
    if (!bValeurVersEntier(valeur, false, nEntier, pclErreur)) return 0;
    uint32_t* const pnEntier = static_cast<CXTableauMarque*>(pTable)->pGetElement(nPosition);
    if (pnEntier) *pnEntier = nEntier;
    return pnEntier != nullptr;
  }
  CValeurDynamique porteur;
  if (!__bValeurVersDynamique(valeur, porteur, pclErreur)) return 0;
  CValeurDynamique* const pclPorteur = static_cast<CXTableauPool*>(pTable)->pGetElement(nPosition);
  if (pclPorteur) *pclPorteur = porteur;
  return pclPorteur != nullptr;
}

// True when the storage holds just a pointer to a counted block, which the string shortcuts below
// rely on. A non-zero description is a fixed length, with the characters in the storage itself.
// The whole code is compared, so one with extra bits such as kTypeNull takes the general path.
bool bChaineLibre(const STypeVM& stType) {
  return stType.wCode == zqChaîne && !stType.nDescription;
}

/// Types of which component modules designate a part.
bool bADesParties(const STypeVM& stType) {
  // Only the low byte decides, so flag bits above it do not hide an array, a structure or an
  // instance.
  switch (stType.wCode & 0xFF) {
    case zqTableau:
    case zqStructure:
    case zqInstance:
      return true;
    default:
      return false;
  }
}

// Fetches the designated part, runs the operation on it and gives back the reference that came
// with it. The result is taken before Release, which may destroy the part, so the operation must
// not keep a bare pointer to it.
template <class Operation>
int32_t bAvecPartie(const CVariable& variable, STDesignationCellule* pstCellule, CXError* pclErreur,
                    Operation operation) {
  const auto pfnPartie = ActionsType(variable.m_stType.wCode).pfnPartie;
  // Without a designation, storage or a part function the answer is 0 and no error is set;
  // pfnPartie gets the error object for its own failures.
  if (!pstCellule || !variable.m_pStockage || !pfnPartie) return 0;
  CElement* const pclPartie = pfnPartie(variable.m_pStockage, variable.m_stType, *pstCellule, pclErreur);
  if (!pclPartie) return 0;
  const int32_t bFait = operation(*pclPartie);
  pclPartie->Release();
  return bFait;
}

/// Bytes of a type's values as component modules get them; 0: none.
uint32_t nOctetsBruts(uint16_t wCode) {
  // A Boolean fills four bytes of storage, but only the first is handed out.
  if (wCode == zqBooléen) return 1;
  // Types marked BS_LIBERATION have something to release, so their stored bytes alone would not be
  // the value. Handles are left out by name.
  const bool bBrut =
      wCode <= zqDurée && wCode != zqHandle && !(ProprietesType(wCode).nStockage & BS_LIBERATION);
  return bBrut ? ProprietesType(wCode).nTaille : 0;
}

}  // namespace

// Short path for plain scalars. It switches on the whole code, so a type with flag bits falls to
// LitStockage. That default skips the instance checks and table lookups of CVariable::bGetValeur,
// so types that need those belong in a CVariable.
int32_t CVariableNative::bGetValeur(SValeurVM* pclValeur, CVM* pclVM, CXError* pclErreur) {
  // -1 means that no property is selected. The base handles properties and also reports the
  // missing storage.
  if (m_nPropriete != -1 || !m_pStockage) [[unlikely]]
    return CVariable::bGetValeur(pclValeur, pclVM, pclErreur);
  switch (m_stType.wCode) {
    case zqBooléen:
      // Any non-zero integer reads as true, so storage that holds 5 gives the same value as 1.
      pclValeur->SetBooleen(LitDonnee<int32_t>(m_pStockage) != 0);
      return 1;
    case zqEntier_4:
      pclValeur->SetEntier(LitDonnee<int32_t>(m_pStockage));
      return 1;
    case zqEntier_8:
      pclValeur->SetEntier8(LitDonnee<int64_t>(m_pStockage));
      return 1;
    case zqRéel_8:
      pclValeur->SetReel8(LitDonnee<double>(m_pStockage));
      return 1;
    default:
      return LitStockage(m_pStockage, m_stType, *pclValeur, pclErreur);
  }
}

int32_t CVariableNative::bSetValeur(const SValeurVM* pclValeur, CVM* pclVM, CXError* pclErreur,
                                    uint32_t nOption) {
  if (m_nPropriete != -1 || !m_pStockage) [[unlikely]]
    return CVariable::bSetValeur(pclValeur, pclVM, pclErreur, nOption);
  // Equal codes need no conversion, so the content is copied as it stands. Any other pair goes
  // through bEcrit, which converts.
  if (pclValeur->stType.wCode == m_stType.wCode) {
    switch (m_stType.wCode) {
      case zqBooléen:
      case zqEntier_4:
        EcritDonnee(m_pStockage, pclValeur->Contenu<int32_t>());
        return 1;
      case zqEntier_8:
      case zqRéel_8:
        // A double travels as its 64 bits, which fits both types and changes nothing in the
        // number.
        EcritDonnee(m_pStockage, pclValeur->Contenu<int64_t>());
        return 1;
      default:
        break;
    }
  }
  return bEcrit(m_pStockage, m_stType, *pclValeur, pclVM, pclErreur);
}

int32_t CVariable::bGetValeur(SValeurVM* pclValeur, CVM* pclVM, CXError* pclErreur) {
  // Comes before the storage test, so refusal 1150 concerns plain variables only and a property
  // decides for itself.
  if (m_nPropriete != -1) return __bGetPropriete(*pclValeur, pclVM, pclErreur);
  if (!m_pStockage) return Refuse(pclErreur, 1150);
  if (bChaineLibre(m_stType)) {
    // The value shares the stored block instead of copying characters. Set only places the
    // pointer; the reference added next is the value's own, and without it the block could be
    // freed while the variable still points to it.
    pclValeur->Set(zqChaîne, LitDonnee<char*>(m_pStockage));
    pclValeur->Chaine().AjouteReference();
    return 1;
  }
  const uint16_t wCode = m_stType.wCodeNu();
  switch (wCode) {
    case zqInstance:
    case kInstanceDynamique:
    case kInstanceQuelconque: {
      // An instance variable that holds no object cannot be read. The error names the class when
      // the type has a description and a naming function is installed, and carries no name
      // otherwise.
      if (pHandle()) break;
      const auto pfnNom = gstConnaissanceTypes.pfnNom;
      if (pclErreur) pclErreur->SetErreur(2414, pfnNom && m_stType.nDescription ? pfnNom(m_stType) : nullptr);
      return 0;
    }
    case zqTypeAvancé:
    case kObjetDynamique: {
      // Both codes use the check registered for zqTypeAvancé. It may veto the read; when none is
      // registered the read goes on.
      const auto pfnVerifie = ActionsType(zqTypeAvancé).pfnVerifie;
      if (pfnVerifie && !pfnVerifie(pHandle(), pclErreur)) return 0;
      break;
    }
    case kTableChaines:
    case kTableEntiers:
    case kTablePorteurs:
      // For these types the storage is the table itself and m_nIndice chooses the entry.
      return bLitEntree(wCode, m_pStockage, m_nIndice, *pclValeur, pclErreur);
    default:
      break;
  }
  return LitStockage(m_pStockage, m_stType, *pclValeur, pclErreur);
}

int32_t CVariable::bSetValeur(const SValeurVM* pclValeur, CVM* pclVM, CXError* pclErreur, uint32_t nOption) {
  if (m_nPropriete != -1) return __bSetPropriete(*pclValeur, pclVM, pclErreur);
  if (!m_pStockage) return Refuse(pclErreur, 1149);
  if (bChaineLibre(m_stType) && pclValeur->stType.wCode == zqChaîne) {
    const CXChaine& chaine = pclValeur->Chaine();
    // The new block is counted before the old one is released. If both are the same block with
    // count 1, it goes 1, 2, 1; the other order would reach 0 and free the string being stored.
    chaine.AjouteReference();
    char* const pAncien = LitDonnee<char*>(m_pStockage);
    EcritDonnee(m_pStockage, chaine.pBloc());
    if (pAncien) CXChaine::__LibereBloc(pAncien);
    return 1;
  }
  const uint16_t wCode = m_stType.wCodeNu();
  switch (wCode) {
    case zqSourceDeDonnées:
      // Rises before the write and stays raised even if bEcrit then fails.
      ++m_nIndice;
      break;
    case zqAutomation:
      // Refused without setting an error.
      return 0;
    case zqVariableComposée:
      if (!m_stType.nDescription) return Refuse(pclErreur, 2421);
      break;
    case kTableChaines:
    case kTableEntiers:
    case kTablePorteurs:
      return bEcritEntree(wCode, m_pStockage, m_nIndice, *pclValeur, pclErreur);
    default:
      // Codes above zqVariant are assigned as objects, and bit 0 of the option asks for member by
      // member assignment. Lower codes and zqVariant itself leave the switch for the plain write.
      if (wCode > zqVariant)
        return bAffecte(*pclValeur, nOption & 1 ? GA_MEMBRES : GA_VALEUR, pclVM, pclErreur);
  }
  return bEcrit(m_pStockage, m_stType, *pclValeur, pclVM, pclErreur);
}

int32_t CVariable::bAffecte(const SValeurVM& valeur, GenreAffectation eGenre, CVM* pclVM,
                            CXError* pclErreur) {
  // Tested again because bSetValeurCopie and bSetValeurReference come here without passing through
  // bSetValeur.
  if (!m_pStockage) return Refuse(pclErreur, 1149);
  // A variant is simply overwritten, so the kind of assignment makes no difference to it.
  if (m_stType.wCodeNu() == zqVariant) return bEcrit(m_pStockage, m_stType, valeur, pclVM, pclErreur);
  return bAffecteObjet({m_pStockage, m_stType, valeur, eGenre, m_pszNom, pclVM, pclErreur});
}
int32_t CVariable::bSetValeurCopie(SValeurVM* pclValeur, CVM* pclVM, CXError* pclErreur) {
  return bAffecte(*pclValeur, GA_COPIE, pclVM, pclErreur);
}
int32_t CVariable::bSetValeurReference(SValeurVM* pclValeur, CVM* pclVM, CXError* pclErreur) {
  return bAffecte(*pclValeur, GA_REFERENCE, pclVM, pclErreur);
}

int32_t CVariable::bSetValeurDyn(CValeurDynamique* pclValeur, CVM* pclVM, CXError* pclErreur) {
  if (pclValeur->nType() != zqBlocPorteurs) return CElement::bSetValeurDyn(pclValeur, pclVM, pclErreur);
  // No cell can be made of a list, but one can look at it.
  const void* pPorteurs;
  uint32_t nPorteurs;
  (*pclValeur)->nGetAdresseC(pPorteurs);
  (*pclValeur)->nGetTailleC(nPorteurs);
  // Only a view: it holds the address of the carriers and, at 4, behind the pointer, their number.
  // It owns neither, so pclValeur must stay unchanged until bSetValeur returns.
  SValeurVM liste;
  liste.SetContenu(pPorteurs);
  liste.SetContenu(nPorteurs, 4);
  liste.stType.wCode = zqBlocPorteurs | ((*pclValeur)->m_wCode & kTypeNull);
  return bSetValeur(&liste, pclVM, pclErreur, 0);
}

// Types without parts ignore the designation and are set as a whole. For an array, structure or
// instance a null designation gives 0, so such a variable cannot be replaced whole this way.
int32_t CVariable::bSetValeurDyn0(CValeurDynamique* pclValeur, STDesignationCellule* pstCellule,
                                  CXError* pclErreur) {
  if (!bADesParties(m_stType)) return bSetValeurDyn(pclValeur, nullptr, pclErreur);
  return bAvecPartie(*this, pstCellule, pclErreur,
                     [&](CElement& partie) { return partie.bSetValeurDyn(pclValeur, nullptr, pclErreur); });
}
int32_t CVariable::bGetValeurDyn0(CValeurDynamique* pclValeur, STDesignationCellule* pstCellule,
                                  CXError* pclErreur) {
  if (!bADesParties(m_stType)) return bGetValeurDyn(pclValeur, nullptr, pclErreur);
  return bAvecPartie(*this, pstCellule, pclErreur,
                     [&](CElement& partie) { return partie.bGetValeurDyn(pclValeur, nullptr, pclErreur); });
}
int32_t CVariable::bGetReel(double* prValeur, STDesignationCellule* pstCellule, CXError* pclErreur) {
  // The qualified call runs the base version; an unqualified one would come straight back here.
  // bGetChaine does the same.
  if (!bADesParties(m_stType)) return CElement::bGetReel(prValeur, nullptr, pclErreur);
  return bAvecPartie(*this, pstCellule, pclErreur,
                     [&](CElement& partie) { return partie.bGetReel(prValeur, nullptr, pclErreur); });
}
int32_t CVariable::bGetChaine(CXChaine* pclValeur, STDesignationCellule* pstCellule, CXError* pclErreur) {
  if (!bADesParties(m_stType)) return CElement::bGetChaine(pclValeur, nullptr, pclErreur);
  return bAvecPartie(*this, pstCellule, pclErreur,
                     [&](CElement& partie) { return partie.bGetChaine(pclValeur, nullptr, pclErreur); });
}

// Gives the value's bytes unconverted. Raw types are copied from the storage, strings and buffers
// are first read through bGetValeur, and other types are reported as not convertible to zqBuffer.
int32_t CVariable::bGetChaineT28(CXChaine* pclValeur, CVM* pclVM, CXError* pclErreur) {
  const uint16_t wCode = m_stType.wCodeNu();
  const void* pOctets = m_pStockage;
  uint32_t nOctets = nOctetsBruts(wCode);
  CCelluleLocale valeur(pclVM);
  if (!nOctets) {
    if (wCode != zqChaîneUnicode && wCode != zqChaîne && wCode != zqBuffer) {
      SErreurConversion::InitTypeEtCode(m_stType, zqBuffer).Signale(pclErreur);
      return 0;
    }
    if (!bGetValeur(&valeur, pclVM, pclErreur)) return 0;
    if (wCode == zqBuffer) {
      *pclValeur = valeur.Chaine();
      return 1;
    }
    if (m_stType.nDescription) {
      // Fixed strings are copied from the storage over their full declared length: a description
      // of 10 gives 20 bytes for zqChaîneUnicode and 10 for zqChaîne.
      nOctets = m_stType.nDescription * (wCode == zqChaîneUnicode ? 2 : 1);
    } else {
      // Points into the text held by the local cell, which therefore has to live until the copy
      // below is made.
      pOctets = valeur.Chaine().pszTexte();
      nOctets = valeur.Chaine().nLongueur();
    }
  }
  // Filled apart from the result, so pclValeur keeps its old content when there is no storage or
  // the copy fails.
  CXChaine octets;
  if (!pOctets || octets.nSetOctets(pOctets, nOctets) != CR_OK) return 0;
  *pclValeur = std::move(octets);
  return 1;
}
