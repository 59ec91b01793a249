/*
 * Assigns a value to a storage of a given type, converting it on the way. EcritStockage chooses
 * the path by the target's type, and SEcriture carries the value, the type and the error through
 * the helpers. These convert into a local first and touch the storage afterwards, so a failed
 * conversion leaves the old content in place. Results below CR_MEMOIRE count as usable, possibly
 * with a warning; from that code on they are failures and go straight back to the caller.
 */
#include "platform/automation.h"
#include "platform/clock.h"
#include "values/access/Lectures.h"
#include "values/conversion/ConversionObjet.h"
#include "values/conversion/Donnees.h"
#include "values/conversion/ErreurConversion.h"
#include "values/numbers/AllocateurNumerique.h"
#include "values/storage/Stockage.h"
#include "values/storage/VariantStocke.h"

namespace {

/// A value on its way into a storage of a type.
struct SEcriture {
  const SValeurVM& valeur;
  const STypeVM& stType;
  CVM* pclVM;
  CXError* pclErreur;

  // The target is a bare type code without capacity or precision. Fitting the result into the
  // storage is left to the callers, which is how they notice a cut text or an overflow.
  int32_t nConvertit(void* pCible, uint16_t wCible) const {
    void* const pSource = const_cast<uint8_t*>(valeur.tabContenu);  // left alone without option 1
    return nConversionAvecObjet(pSource, valeur.stType, pCible, {wCible}, 0, pclVM, pclErreur);
  }
  int32_t nSignale(int32_t nResultat) const {
    return nSignaleResultatConversion(nResultat, valeur.stType, stType, valeur.tabContenu, pclVM, pclErreur);
  }
};

/// What fits of a text, and the remaining places.
bool bRemplit(void* pPlace, uint32_t nPlace, std::string_view texte, char cReste) {
  // With 3 places, "abcde" leaves "abc" and the result is false. With 4 places and a space as
  // filler, "ab" becomes "ab" and two spaces, and the result is true.
  const uint32_t nCopies = std::min<uint32_t>(texte.size(), nPlace);
  memcpy(pPlace, texte.data(), nCopies);
  memset(static_cast<char*>(pPlace) + nCopies, cReste, nPlace - nCopies);
  return nCopies == texte.size();
}

/// The same with a NUL of that many bytes behind the text; what follows it does not count.
bool bTermine(void* pPlace, uint32_t nPlace, std::string_view texte, uint32_t nNul) {
  // The NUL may lie behind nPlace, so the storage needs nPlace + nNul bytes. Both are in bytes: a
  // Unicode capacity of 10 means 20 for the text and 2 for the NUL.
  const uint32_t nCopies = std::min<uint32_t>(texte.size(), nPlace);
  memcpy(pPlace, texte.data(), nCopies);
  memset(static_cast<char*>(pPlace) + nCopies, 0, nNul);
  return nCopies == texte.size();
}

bool bPoseTexteEnPlace(void* pStockage, const STypeVM& stType, std::string_view texte) {
  const uint32_t nCapacite = stType.nDescription;
  switch (stType.wCodeNu()) {
    case zqChaîneUnicode:
      return bTermine(pStockage, nCapacite * 2, texte, 2);
    case zqChaîne:
      return bTermine(pStockage, nCapacite, texte, 1);
    case zqChaînePascal: {
      auto* const pOctets = static_cast<uint8_t*>(pStockage);
      // The length has to fit in one byte, so a capacity of 300 still takes at most 255
      // characters. The length byte is written first and the text after it, without a NUL.
      const uint32_t nPlace = std::min<uint32_t>(nCapacite, UINT8_MAX);
      *pOctets = std::min<uint32_t>(texte.size(), nPlace);
      return bTermine(pOctets + 1, nPlace, texte, 0);
    }
    case zqChaîneASCIIZ:
      // Here the capacity includes the NUL: 10 leaves room for 9 characters. With a capacity of 0
      // nothing is written, and only an empty text counts as having fitted.
      return nCapacite ? bTermine(pStockage, nCapacite - 1, texte, 1) : texte.empty();
    case zqChaîneFixe:
      return bRemplit(pStockage, nCapacite, texte, ' ');
    default:
      // Buffers with a capacity and composed variables arrive here; they are filled with zeros up
      // to the type's full size.
      return bRemplit(pStockage, stType.nGetTaille(), texte, 0);
  }
}

int32_t nAffecteTexteEnPlace(const SEcriture& ecriture, void* pStockage, uint16_t wTexte) {
  CXChaine texte;
  const int32_t nResultat = ecriture.nConvertit(&texte, wTexte);
  if (nResultat >= CR_MEMOIRE) return nResultat;
  // A text that is too long is stored cut, and only then reported; what nSignale makes of
  // CR_TEXTE_COUPE becomes the result.
  const bool bEntier = bPoseTexteEnPlace(pStockage, ecriture.stType, texte.Vue());
  return bEntier ? nResultat : ecriture.nSignale(CR_TEXTE_COUPE);
}

int32_t nAffecteChaine(const SEcriture& ecriture, void* pStockage, uint16_t wTexte) {
  CXChaine chaine;
  const int32_t nResultat = ecriture.nConvertit(&chaine, wTexte);
  if (nResultat >= CR_MEMOIRE) return nResultat;
  const auto pAncien = LitDonnee<char*>(pStockage);
  // The block itself changes owner. Init makes the local forget it, since its destructor would
  // otherwise release what the storage now points to. The old block is released last, when the
  // storage no longer refers to it.
  EcritDonnee(pStockage, chaine.pBloc());
  chaine.Init();
  if (pAncien) CXChaine::__LibereBloc(pAncien);
  return nResultat;
}

int32_t nAffecteMemo(const SEcriture& ecriture, void* pStockage) {
  void* pMemo = nullptr;
  const int32_t nResultat = ecriture.nConvertit(&pMemo, zqMémoBinaire);
  if (nResultat >= CR_MEMOIRE) return nResultat;
  // The old handle is wrapped in a cell so that Libere can release it by its type, after the new
  // one has taken its place.
  SValeurVM ancien;
  ancien.Set(zqMémoBinaire, LitDonnee<void*>(pStockage));
  EcritDonnee(pStockage, pMemo);
  ancien.Libere(ecriture.pclVM);
  return nResultat;
}

int32_t nAffecteNumerique(const SEcriture& ecriture, void* pStockage) {
  CNumerique* pclNumerique = nullptr;
  const int32_t nResultat = ecriture.nConvertit(&pclNumerique, zqNumérique);
  if (nResultat >= CR_MEMOIRE) return nResultat;
  const STypeVM& stType = ecriture.stType;
  const int32_t nStatut = pclNumerique->nExporte(pStockage, stType.nPrecision(), stType.nEchelle());
  // The converted numeric comes from the allocator and is given back before the status is looked
  // at, so neither way out keeps it.
  gclAllocateurNumerique.Libere(pclNumerique);
  // The conversion may succeed and the number still not fit the precision and scale of the target;
  // that is an error, not a cut value with a warning.
  if (!(nStatut & SN_DEPASSEMENT)) return nResultat;
  SErreurConversion erreur = SErreurConversion::InitValeur(ecriture.valeur, stType);
  erreur.bDepassement = true;
  erreur.Signale(ecriture.pclErreur);
  return CR_TYPES_REFUSES;
}

// A null value skips the conversion and exchanges an empty holder into the storage. After the
// exchange the local holds the old content, which goes with it when the function returns.
int32_t nAffecteVariant(const SEcriture& ecriture, void* pStockage) {
  CValeurDynamique porteur;
  if (!ecriture.valeur.stType.bNul() &&
      !__bValeurVersDynamique(ecriture.valeur, porteur, ecriture.pclErreur)) {
    return CR_TYPES_REFUSES;
  }
  EchangeVariant(pStockage, porteur);
  return CR_OK;
}

int32_t nAffecteScalaire(const SEcriture& ecriture, void* pStockage) {
  const uint16_t wCode = ecriture.stType.wCodeNu();
  const uint32_t nTaille = ProprietesType(wCode).nTaille;
  // Equal types need no conversion, so the bytes are copied as they are.
  if (ecriture.valeur.stType.wCodeNu() == wCode) {
    memcpy(pStockage, ecriture.valeur.tabContenu, nTaille);
    return CR_OK;
  }
  alignas(8) uint8_t tabCible[16] = {};
  memcpy(tabCible, pStockage, nTaille);  // a date or a time is only one half of a date-time
  const int32_t nResultat = ecriture.nConvertit(tabCible, wCode);
  // Copied back only on success, so whatever a failed conversion left in tabCible never reaches
  // the storage.
  if (nResultat < CR_MEMOIRE) memcpy(pStockage, tabCible, nTaille);
  return nResultat;
}

/// A real is a date of automation objects: days since the end of 1899.
int32_t nAffecteDateAutomation(const SEcriture& ecriture, void* pStockage) {
  platform::Time stTemps;
  SDateHeure stDateHeure;
  // Both steps can refuse the number: the one from days to a time, and the one into SDateHeure. As
  // an example of the scale, 1.5 is noon on 31 December 1899.
  if (!platform::date_to_time(ecriture.valeur.Contenu<double>(), stTemps) ||
      !stDateHeure.bSetSystemTime(stTemps)) {
    return ecriture.nSignale(CR_DATE_INVALIDE);
  }
  // Dates and times are stored as text written straight into the storage, a date-time as an
  // SDateHeure.
  switch (ecriture.stType.wCodeNu()) {
    case zqDate:
      stDateHeure.FormateDateTexte(static_cast<char*>(pStockage));
      break;
    case zqHeure:
      stDateHeure.FormateHeureTexte(static_cast<char*>(pStockage));
      break;
    default:
      EcritDonnee(pStockage, stDateHeure);
  }
  return CR_OK;
}

}  // namespace

int32_t EcritStockage(void* pStockage, const STypeVM& stType, const SValeurVM& valeur, CVM* pclVM,
                      CXError* pclErreur) {
  const SEcriture ecriture{valeur, stType, pclVM, pclErreur};
  const uint16_t wCode = stType.wCodeNu();
  switch (wCode) {
    case zqNumérique:
      return nAffecteNumerique(ecriture, pStockage);
    case zqChaîneUnicode:
    case zqChaîne:
    case zqBuffer:
      // Without a capacity the storage holds a handle that is replaced; with one the characters
      // are written into the storage itself.
      if (!stType.nDescription) return nAffecteChaine(ecriture, pStockage, wCode);
      return nAffecteTexteEnPlace(ecriture, pStockage, wCode);
    case zqSourceDeDonnées:
      return nAffecteChaine(ecriture, pStockage, zqChaîne);
    case zqChaînePascal:
    case zqChaîneFixe:
    case zqChaîneASCIIZ:
    case zqVariableComposée:
      return nAffecteTexteEnPlace(ecriture, pStockage, zqChaîne);
    case zqDate:
    case zqHeure:
    case zqDateHeure:
      // Only a real of 8 bytes is read as a day count; other sources go through the ordinary
      // conversion.
      if (valeur.stType.wCodeNu() == zqRéel_8) return nAffecteDateAutomation(ecriture, pStockage);
      return nAffecteScalaire(ecriture, pStockage);
    case zqMémoBinaire:
      return nAffecteMemo(ecriture, pStockage);
    case zqVariant:
      return nAffecteVariant(ecriture, pStockage);
    default:
      // What has no case of its own must be a scalar with a fixed size, because nAffecteScalaire
      // copies by that size. The codes excluded here are reported as refused.
      if (wCode == zqInconnu || wCode > zqDurée || wCode == zqTexteAnsi)
        return ecriture.nSignale(CR_TYPES_REFUSES);
      return nAffecteScalaire(ecriture, pStockage);
  }
}
