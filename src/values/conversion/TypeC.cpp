// Values in the forms of C code.

#include <algorithm>

#include "foundation/errors/texts/FicheTextes.h"
#include "foundation/strings/Conversions.h"
#include "foundation/strings/codecs/DateTexte.h"
#include "platform/formats.h"
#include "values/access/Accesseur.h"
#include "values/calendar/TextesDateHeure.h"
#include "values/conversion/Conversion.h"
#include "values/conversion/Donnees.h"
#include "values/conversion/Ensembles.h"
#include "values/numbers/AllocateurNumerique.h"

namespace {

/// What each target takes. System integers have no form for C code.
constexpr struct {
  // Masks of types. A pair is accepted when one row has the target in nCibles and the source in
  // nSources. A target may stand in several rows, whose sources then add up.
  uint64_t nCibles, nSources;
} gtabAcceptes[] = {
    {kBooleen | kMonetaire | kReels, kLisibles | kBuffer},
    {kEntiers, kLisibles | kBuffer | kDate | kHeure | kDuree},
    {kEntier4, kHandle},
    {kNumerique, kLisibles},
    {kCaractere, kNombres | kCaractere | kAnsi | kBuffer | kDate | kHeure},
    {kTexteAnsi | kTexteLarge,
     kNombres | kHandle | kCaractere | kAnsi | kUnicode | kCalendrier | kBuffer | kMemo},
    {kDate, kEntier4 | kAnsi | kBuffer | kDate | kDateHeure},
    {kHeure, kEntier4 | kAnsi | kBuffer | kHeure | kDateHeure},
    {kDateHeure, kAnsi | kBuffer | kDate | kHeure | kDateHeure},
    {kDuree, Types(zqEntier_4, zqEntier_8) | kAnsi | kBuffer | kDuree},
    {kBuffer, kBruts | kCaractere | kAnsi | kBuffer | kCalendrier},
};

// System integers are turned away before the table is read, so a mask that happens to include them
// does not let them in.
bool bAccepte(uint16_t wSource, uint16_t wCible) {
  return wSource != zqEntierSystème && wCible != zqEntierSystème &&
         std::ranges::any_of(gtabAcceptes, [=](const auto& ligne) {
           return (ligne.nCibles & Types(wCible)) && (ligne.nSources & Types(wSource));
         });
}

/// 4, 6 or up to 9 digits of a time of day.
bool bHeureValide(std::string_view texte) {
  // Compares two digits as text, and passes when the text ends before them: "1230" is valid
  // without seconds, "1260" is not, as "60" comes after "59".
  const auto bJusqua = [&](size_t nPosition, const char* pszMaximum) {
    return texte.size() <= nPosition || texte.substr(nPosition, 2) <= pszMaximum;
  };
  // A length of 5 would leave half a pair for the seconds. The digits are tested before the pairs,
  // because a comparison of texts alone would let "1/" pass as an hour.
  return texte.size() >= 4 && texte.size() <= 9 && texte.size() != 5 &&
         std::ranges::all_of(texte, platform::is_digit) && bJusqua(0, "23") && bJusqua(2, "59") &&
         bJusqua(4, "59");
}

// An empty text passes whatever the options. With both options set, the text must pass both tests,
// the time of day first.
int32_t nVerifie(const CXChaine& texte, uint32_t nOptions) {
  int32_t nAnnee, nMois, nJour;
  if (texte.bEstVide()) return CR_OK;
  if ((nOptions & OT_HEURE) && !bHeureValide(texte.Vue())) return CR_PAS_UNE_HEURE;
  if ((nOptions & OT_DATE) && !bAnalyseDateAAAAMMJJ(texte.pszTexte(), nAnnee, nMois, nJour)) {
    return CR_PAS_UNE_DATE;
  }
  return CR_OK;
}

/// The text of the value in the given width.
int32_t nLitTexte(const void* pSource, uint16_t wSource, bool bLarge, CXChaine& texte) {
  int32_t nResultat = CR_OK;
  const bool bSourceLarge = wSource == zqChaîneUnicode;
  // Only the memo's own text is taken, as 8-bit, and without a memo the text stays empty.
  if (wSource == zqMémoBinaire) {
    const auto* const pclMemo = LitDonnee<const CXFicheTextes*>(pSource);
    if (pclMemo) nResultat = texte.nAffecteSz(pclMemo->m_szTexte1.psz());
  } else {
    nResultat = nConversion(pSource, wSource, &texte, bSourceLarge ? zqChaîneUnicode : zqChaîne);
  }
  // Results from CR_MEMOIRE up are failures that leave no text to convert; lower ones still come
  // with one.
  if (nResultat >= CR_MEMOIRE || bLarge == bSourceLarge) return nResultat;
  return bLarge ? CXChaine::nVersUnicode(texte, texte, nPageCodeCourante())
                : CXChaine::nVersAnsi(texte, texte, nPageCodeCourante());
}

int32_t nTexteC(const void* pSource, uint16_t wSource, void* pCible, uint32_t nOptions, uint32_t nTaille,
                bool bVerifie) {
  // The width follows from OT_UNICODE alone; the target's type is not passed here.
  const bool bLarge = nOptions & OT_UNICODE;
  if (nTaille < 2) return CR_TEXTE_COUPE;  // nothing has room
  CXChaine texte;
  const int32_t nResultat = nLitTexte(pSource, wSource, bLarge, texte);
  if (nResultat >= CR_MEMOIRE) return nResultat;

  // Bytes left for the text once its closing zero is set aside: a size of 11 gives 10 for 8-bit
  // text and 8 for wide text, which must be a whole number of units. The test above keeps the
  // subtraction from going below 0.
  const uint32_t nCapacite = bLarge ? (nTaille / 2 - 1) * 2 : nTaille - 1;
  const uint32_t nCopies = std::min(texte.nLongueur(), nCapacite);
  memcpy(pCible, texte.pszTexte(), nCopies);
  // Also closes the text, since the capacity leaves at least one zero character. All nTaille bytes
  // get written, so the target must really have them.
  memset(static_cast<char*>(pCible) + nCopies, 0, nTaille - nCopies);

  const int32_t nCoupe = texte.nLongueur() > nCapacite ? CR_TEXTE_COUPE : CR_OK;
  const bool bVerifiable = bVerifie && !bLarge && !((kBooleen | kEntiers | kHandle) & Types(wSource));
  // The whole text is checked, not the cut copy, and only after the target was filled. The higher
  // of the two results is returned.
  return std::max(nCoupe, bVerifiable ? nVerifie(texte, nOptions) : CR_OK);
}

int32_t nNumeriqueC(const void* pSource, uint16_t wSource, void* pCible, uint32_t nFormat) {
  CNumerique* pclValeur = nullptr;
  int32_t nResultat = nConversion(pSource, wSource, &pclValeur, zqNumérique);
  if (nResultat < CR_MEMOIRE) {
    // nFormat packs two numbers into its low bytes: 0x0A02 passes 10, then 2.
    const int32_t nStatut = pclValeur->nExporte(pCible, nFormat >> 8 & 0xFF, nFormat & 0xFF);
    if (nStatut >= SN_DEPASSEMENT) nResultat = CR_OPERATION_REFUSEE;  // nothing was written
  }
  // Reached after a failed conversion or export too, so the numeric that nConversion made is given
  // back on every path.
  gclAllocateurNumerique.Libere(pclValeur);
  return nResultat;
}

int32_t nBufferC(const void* pSource, uint16_t wSource, void* pCible, uint32_t nTaille) {
  if (nTaille < sizeof(uint16_t)) return CR_TEXTE_COUPE;
  CXChaine buffer;
  const int32_t nResultat = nConversion(pSource, wSource, &buffer, zqBuffer);
  if (nResultat >= CR_MEMOIRE) return nResultat;
  // The target holds a 16-bit count, the bytes, then zeros. With a size of 10, a buffer of 20
  // bytes gives a count of 8. The count cannot exceed UINT16_MAX, and the test at the top keeps
  // nTaille - 2 from wrapping.
  const auto wOctets =
      static_cast<uint16_t>(std::min({buffer.nLongueur(), nTaille - 2, uint32_t{UINT16_MAX}}));
  EcritDonnee(pCible, wOctets);
  char* const pOctets = static_cast<char*>(pCible) + sizeof wOctets;
  memcpy(pOctets, buffer.pszTexte(), wOctets);
  memset(pOctets + wOctets, 0, nTaille - sizeof wOctets - wOctets);
  return CR_OK;
}

/// The types that are shorter in C code.
int32_t nFormeCourte(const void* pSource, uint16_t wSource, void* pCible, uint16_t wCible) {
  // nConversion writes the full form, which is longer than what the C target has room for: a
  // character, for instance, comes with a zero behind it. So it goes into a local array first, and
  // only the short form is copied.
  char tabDonnees[sizeof(SHeureTexte)] = {};
  const int32_t nResultat = nConversion(pSource, wSource, tabDonnees, wCible);
  if (nResultat >= CR_MEMOIRE) return nResultat;
  if (wCible == zqHeure) {
    CopieHeureTexte(static_cast<char*>(pCible), tabDonnees, 4);
  } else {
    // All four bytes are tested, so 256 counts as true, and the target gets exactly 0 or 1.
    const bool bVrai = LitDonnee<int32_t>(tabDonnees) != 0;
    *static_cast<char*>(pCible) = wCible == zqBooléen ? bVrai : tabDonnees[0];
  }
  return nResultat;
}

}  // namespace

int32_t nConversionTypeC(const void* pSource, uint16_t wSource, void* pCible, uint16_t wCible,
                         uint32_t nOptions, uint32_t nTaille, bool bVerifie) {
  // Must come before the switch, because the functions below do not test the pair of types
  // themselves.
  if (!bAccepte(wSource, wCible)) return CR_TYPES_REFUSES;
  switch (wCible) {
    case zqBooléen:
    case zqCaractère:
    case zqHeure:
      return nFormeCourte(pSource, wSource, pCible, wCible);
    case zqNumérique:
      // For a numeric, nTaille is the packed format; for texts and buffers it is the target's size
      // in bytes.
      return nNumeriqueC(pSource, wSource, pCible, nTaille);
    case zqTexteAnsi:
    case zqTexteUnicode:
      return nTexteC(pSource, wSource, pCible, nOptions, nTaille, bVerifie);
    case zqBuffer:
      return nBufferC(pSource, wSource, pCible, nTaille);
    default:
      // The remaining targets have the same form in C code and are written in place.
      return nConversion(pSource, wSource, pCible, wCible);
  }
}
