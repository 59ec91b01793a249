/*
 * Reads cells as integers, booleans, strings or dynamic holders, and fills a cell from a holder.
 * Plain types go through the conversion engine, and the holder functions share bVersDynamique,
 * differing in what they resolve beforehand and in whether interfaces are made for outside use.
 * Functions taking a non-const cell may replace a reference in it by what it stands for, and that
 * replacement stays even if the later conversion fails.
 */
#include "values/access/Lectures.h"

#include "foundation/errors/Error.h"
#include "foundation/strings/Chaine.h"
#include "values/ActionsTypes.h"
#include "values/access/Setteurs.h"
#include "values/conversion/Conversion.h"
#include "values/conversion/ErreurConversion.h"
#include "values/dynamic/Objets.h"

namespace {

/// The data of a value as that of another plain type.
int32_t nConvertit(const SValeurVM& valeur, void* pCible, uint16_t wCible) {
  SValeurVM copie = valeur;  // the engine leaves it alone without option 1
  return nConversionDepassementEx(copie.tabContenu, valeur.stType.wCodeNu(), pCible, wCible, 0);
}

/// The interface that stands for a composite value in a holder. The value may be empty, then so is it.
bool bRemplitInterface(CValeurDynamique& porteur, const SValeurVM& valeur, uint16_t wPorteur, bool bExterne,
                       CVM* pclVM, CXError* pclErreur) {
  // An empty composite gives a null interface and succeeds. One with content fails if its type has
  // no interface action or the action returns null.
  IObjetReference* piInterface = nullptr;
  if (valeur.pContenu()) {
    const auto pfnInterface = ActionsType(valeur.stType.wCode).pfnInterface;
    piInterface = pfnInterface ? pfnInterface(valeur, bExterne, pclVM, pclErreur) : nullptr;
    if (!piInterface) return false;
  }
  porteur.SetNative(wPorteur, piInterface);
  // Gives back the reference obtained from pfnInterface, after the holder has been set with the
  // pointer.
  if (piInterface) piInterface->Release();
  return true;
}

// Types whose payload is a pointer pass that pointer on, whereas the default case passes the
// address of the payload itself. The null bit is ignored here and added by bVersDynamique.
bool bRemplit(CValeurDynamique& porteur, const SValeurVM& valeur, bool bExterne, CVM* pclVM,
              CXError* pclErreur) {
  const uint16_t wCode = valeur.stType.wCodeNu();
  switch (wCode) {
    case zqNumérique:
    case zqMémoBinaire:
    case zqPolice:
      porteur.SetNative(wCode, valeur.pContenu());
      return true;
    case zqTexteAnsi:
      DynSetChaine(porteur, valeur.Contenu<const char*>());
      return true;
    case zqTexteUnicode:
      porteur.SetChaineUnicodeSz(valeur.Contenu<const char16_t*>());
      return true;
    case zqBlocPorteurs:
      porteur.SetC(wCode, valeur.pContenu(), valeur.Contenu<uint32_t>(4));
      return true;
    // A connection travels as its text. No error object is given, as bVersDynamique reports the
    // failure with 1053.
    case zqConnexion: {
      CXChaine texte;
      if (!bValeurVersChaine(valeur, texte, nullptr)) return false;
      DynSetChaine(porteur, texte);
      return true;
    }
    case zqStructure:
    case zqInstance:
    case zqTableauAssociatif:
    case zqObjetDotNet:
    case zqConteneur:
    case kTableauDynamique:
    case kStructureDynamique:
      return bRemplitInterface(porteur, valeur, kInterface, bExterne, pclVM, pclErreur);
    case zqTypeAvancé:
      return bRemplitInterface(porteur, valeur, zqTypeAvancé, bExterne, pclVM, pclErreur);
    case zqBloc:
    case kObjetVariant:
    case kInterface:
      return false;  // no cell holds these
    default:
      porteur.SetNative(wCode, valeur.tabContenu);
      // A type that the holder did not accept shows by the holder staying empty. For zqInconnu
      // empty is the right result.
      return !porteur.bVide() || wCode == zqInconnu;
  }
}

bool bVersDynamique(const SValeurVM& valeur, CValeurDynamique& porteur, bool bExterne, CVM* pclVM,
                    CXError* pclErreur) {
  if (!bRemplit(porteur, valeur, bExterne, pclVM, pclErreur)) {
    if (pclErreur) pclErreur->SetErreur(1053);
    return false;
  }
  // bRemplit worked with the bare code, so the null state is put back once the holder has its
  // type.
  porteur->m_wCode |= valeur.stType.wCode & kTypeNull;
  return true;
}

}  // namespace

bool bValeurVersEntier(const SValeurVM& valeur, bool bFacultatif, int32_t& nEntier, CXError* pclErreur) {
  const uint16_t wCode = valeur.stType.wCodeNu();
  if (wCode == zqEntier_4) {
    nEntier = valeur.Contenu<int32_t>();
    return true;
  }
  if (nConvertit(valeur, &nEntier, zqEntier_4) < CR_MEMOIRE) return true;
  // Comes after the conversion, so kEntierAbsent stands in only where that failed. Other types
  // still report an error.
  if (bFacultatif && wCode == zqInconnu) {
    nEntier = kEntierAbsent;
    return true;
  }
  SErreurConversion::InitValeurCode(valeur, zqEntier_4).Signale(pclErreur);
  return false;
}

bool bValeurVersEntierDeref(SValeurVM& valeur, bool bFacultatif, int32_t& nEntier, CVM* pclVM,
                            CXError* pclErreur) {
  return valeur.bDereference(pclVM, pclErreur) && bValeurVersEntier(valeur, bFacultatif, nEntier, pclErreur);
}

bool bValeurVersBooleen(const SValeurVM& valeur, bool& bBooleen, CXError* pclErreur) {
  // Meaningful as it stands for a boolean alone; for other types the conversion supplies the
  // number. Anything but zero is true, so -3 reads as true. The error names the boolean type, not
  // the integer used on the way.
  int32_t nEntier = valeur.Contenu<int32_t>();
  if (valeur.stType.wCodeNu() != zqBooléen && nConvertit(valeur, &nEntier, zqEntier_4) >= CR_MEMOIRE) {
    SErreurConversion::InitValeurCode(valeur, zqBooléen).Signale(pclErreur);
    return false;
  }
  bBooleen = nEntier != 0;
  return true;
}

bool bValeurVersChaine(const SValeurVM& valeur, CXChaine& chaine, CXError* pclErreur) {
  if (valeur.stType.wCodeNu() == zqChaîne) {
    chaine = valeur.Chaine();
    return true;
  }
  // Converting into a local string leaves the caller's string untouched on failure.
  CXChaine convertie;
  if (nConvertit(valeur, &convertie, zqChaîne) >= CR_MEMOIRE) {
    SErreurConversion::InitValeurCode(valeur, zqChaîne).Signale(pclErreur);
    return false;
  }
  chaine = std::move(convertie);
  return true;
}

bool bValeurVersDynamique(SValeurVM& valeur, CValeurDynamique& porteur, CVM* pclVM, CXError* pclErreur) {
  return valeur.bLitElement(pclVM, pclErreur) && bVersDynamique(valeur, porteur, false, pclVM, pclErreur);
}

bool __bValeurVersDynamique(const SValeurVM& valeur, CValeurDynamique& porteur, CXError* pclErreur) {
  return bVersDynamique(valeur, porteur, false, nullptr, pclErreur);
}

bool bValeurVersDynamiqueDeref(SValeurVM& valeur, CValeurDynamique& porteur, CVM* pclVM, CXError* pclErreur) {
  return valeur.bDereference(pclVM, pclErreur) && bVersDynamique(valeur, porteur, false, pclVM, pclErreur);
}

bool bValeurVersDynamiqueTypee(SValeurVM& valeur, const STypeVM& stAttendu, CValeurDynamique& porteur,
                               CVM* pclVM, CXError* pclErreur) {
  const uint16_t wAttendu = stAttendu.wCodeNu();
  // Here an object has to stay an object, so element references are read but objects are not
  // replaced by their value.
  if (wAttendu == kToutType || wAttendu == zqTypeAvancé)
    return bValeurVersDynamique(valeur, porteur, pclVM, pclErreur);
  if (!bValeurVersDynamiqueDeref(valeur, porteur, pclVM, pclErreur)) return false;
  // A variant accepts the holder as it is; other types are converted inside the holder.
  if (wAttendu == zqVariant || porteur.nConvertit(wAttendu) < CR_MEMOIRE) return true;
  SErreurConversion::InitCodeEtType(porteur.nType(), stAttendu).Signale(pclErreur);
  return false;
}

bool bValeurVersDynamiqueExterne(SValeurVM& valeur, CValeurDynamique& porteur, CVM* pclVM,
                                 CXError* pclErreur) {
  return valeur.bLitElement(pclVM, pclErreur) && bVersDynamique(valeur, porteur, true, pclVM, pclErreur);
}

// Overwrites the cell without releasing it. A null pointer leaves it without type, and an empty
// holder makes it a null integer with payload 0; both succeed.
bool SValeurVM::bSetDepuisDynamique(const CValeurDynamique* pclPorteur, CXError* pclErreur) {
  *this = {};
  if (!pclPorteur) return true;
  if (pclPorteur->bVide()) {
    SetScalaire<int32_t>(kTypeNull | zqEntier_4, 0);
    return true;
  }
  const CValeurDynamique& porteur = *pclPorteur;
  const void* pDonnees = nullptr;
  // The setter table is checked first, so that a type without an entry ends in error 1053 before
  // bSetNatif is tried.
  if (!gpfnSetNatif[porteur.nType()]) {
    if (pclErreur) pclErreur->SetErreur(1053);
  } else if (porteur->nGetAdresseNative(pDonnees) == CR_OK &&
             bSetNatif(*this, porteur->m_wCode, pDonnees, nullptr, pclErreur)) {
    return true;
  }
  *this = {};
  // The cell was cleared again, so nothing half written by bSetNatif remains in it.
  return false;
}
