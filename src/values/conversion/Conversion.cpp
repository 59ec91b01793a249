/*
 * Converts a value between two types through a table that is built at compile time, with one
 * function for each pair of target and source. Paires.def fills it with the ways defined here, and
 * the pairs it leaves out answer CR_TYPES_REFUSES. A way reads the source cell, writes the target
 * cell and answers a result code; FinConversion releases a target that owns a number, a C text or
 * a string block. The entry points differ in whether the source may give up its string block.
 */
#include "values/conversion/Conversion.h"

#include <array>
#include <cstdlib>

#include "foundation/errors/texts/FicheTextes.h"
#include "foundation/strings/Conversions.h"
#include "platform/codepages.h"
#include "values/conversion/Calendrier.h"
#include "values/conversion/Ensembles.h"
#include "values/conversion/Memo.h"
#include "values/conversion/Textes.h"
#include "values/numbers/AllocateurNumerique.h"

namespace {

using Convertisseur = int32_t (*)(void* pSource, void* pCible, uint32_t nOptions);

// The ways from one type to another. The table below says which pairs take them.

/// The start of a wide text for those who read numbers and dates.
struct STexteEtroit {
  // Takes at most 99 units, to leave a byte for the terminator; a null text reads as empty. nTous
  // gathers the bits of the units: up to 0x7F the plain casts are right, above it the piece is
  // converted again in the default code page. For the digits 1 and 2 (0x31, 0x32) it is 0x33, so
  // the casts stand.
  explicit STexteEtroit(const char16_t* pwszTexte) {
    size_t nUnites = 0;
    char16_t nTous = 0;
    for (; pwszTexte && nUnites < sizeof szTexte - 1 && pwszTexte[nUnites]; ++nUnites) {
      nTous |= pwszTexte[nUnites];
      szTexte[nUnites] = static_cast<char>(pwszTexte[nUnites]);
    }
    if (nTous > 0x7F) platform::from_wide(platform::kPageDefault, pwszTexte, nUnites, szTexte, nUnites);
    szTexte[nUnites] = 0;
  }

  char szTexte[100];
};

/// Whether memory was short when the value was made.
template <uint16_t wSource>
bool bSansNumerique(const void* pSource) {
  return wSource == zqNumérique && !LitDonnee<void*>(pSource);
}

// The numeric check comes first, as LitSource dereferences that pointer. A null text is read as an
// empty one, because the overloads need a text that is not null.
template <uint16_t wSource, class C>
int32_t nConvertitSource(const void* pSource, C& cible) {
  if (bSansNumerique<wSource>(pSource)) return CR_MEMOIRE;
  if constexpr (wSource == zqChaîneUnicode || wSource == zqTexteUnicode) {
    const STexteEtroit texte(LitDonnee<const char16_t*>(pSource));
    return Convertit(&texte.szTexte[0], cible);
  } else if constexpr (wSource == zqChaîne || wSource == zqTexteAnsi) {
    const char* const pszTexte = LitSource<wSource>(pSource);
    return Convertit(pszTexte ? pszTexte : "", cible);
  } else {
    return Convertit(LitSource<wSource>(pSource), cible);
  }
}

/// By the overloads of Nombres.h and Calendrier.h.
template <uint16_t wSource, uint16_t wCible>
int32_t ParValeur(void* pSource, void* pCible, uint32_t) {
  if constexpr (wCible == zqNumérique) {
    CNumerique* const pclCible = gclAllocateurNumerique.pclAlloue();
    // Written before the conversion, even when null, so that a caller can release the number after
    // a failure too.
    EcritDonnee(pCible, pclCible);
    return pclCible ? nConvertitSource<wSource>(pSource, *pclCible) : CR_MEMOIRE;
  } else if constexpr (wSource == wCible) {
    EcritDonnee(pCible, LitDonnee<Donnee<wCible>>(pSource));
    return CR_OK;
  } else {
    auto cible = LitDonnee<Donnee<wCible>>(pCible);  // dates and times set half of it
    const int32_t nResultat = nConvertitSource<wSource>(pSource, cible);
    EcritDonnee(pCible, cible);
    return nResultat;
  }
}

/// By the 8-bit text of the value.
template <uint16_t wSource, uint16_t wCible>
int32_t ParTexte(void* pSource, void* pCible, uint32_t) {
  if (bSansNumerique<wSource>(pSource)) return CR_MEMOIRE;
  return nPoseTexte<wCible>(pCible, Texte(LitSource<wSource>(pSource)));
}

/// By a 16-bit text, which the bytes of a buffer may be, too.
template <uint16_t wSource, uint16_t wCible>
int32_t ParTexteLarge(void* pSource, void* pCible, uint32_t) {
  const auto* const pwszTexte = LitDonnee<const char16_t*>(pSource);
  size_t nUnites = 0;
  if constexpr (wSource != zqTexteUnicode) {
    // The string's header counts bytes: 5 bytes give 2 units, and the odd one is left out.
    nUnites = VueChaine(pSource).size() / 2;
  } else if (pwszTexte) {
    nUnites = std::char_traits<char16_t>::length(pwszTexte);
  }
  return nPoseTexteLarge<wCible>(pCible, {pwszTexte, nUnites});
}

/// The bytes of the data as a buffer.
template <uint16_t wSource, uint16_t>
int32_t Octets(void* pSource, void* pCible, uint32_t) {
  return nPoseChaine(pCible,
                     [=](CXChaine& buffer) { return buffer.nSetOctets(pSource, sizeof(Donnee<wSource>)); });
}

/// The same block.
template <uint16_t, uint16_t>
int32_t Partage(void* pSource, void* pCible, uint32_t) {
  auto* const pTexte = LitDonnee<char*>(pSource);
  if (pTexte) AjouteReference(SEnteteChaine::De(pTexte).nReferences);
  EcritDonnee(pCible, pTexte);
  return CR_OK;
}
template <uint16_t, uint16_t>
int32_t PartageMemo(void* pSource, void* pCible, uint32_t) {
  auto* const pclMemo = LitDonnee<CXFicheTextes*>(pSource);
  if (pclMemo) pclMemo->AjouteReference();
  EcritDonnee(pCible, pclMemo);
  return CR_OK;
}

/// The string of a source, which keeps its reference.
struct SChaineSource {
  explicit SChaineSource(const void* pSource) { memcpy(static_cast<void*>(&chaine), pSource, sizeof chaine); }
  // The handle was copied as raw bytes, without a new reference. Init has to empty it before the
  // member's own destructor runs, which would otherwise release a block that the source cell still
  // owns.
  ~SChaineSource() { chaine.Init(); }

  CXChaine chaine;
};

/// The same bytes between texts and buffers: the block itself when the caller gives it up.
template <uint16_t, uint16_t wCible>
int32_t Transfere(void* pSource, void* pCible, uint32_t nOptions) {
  constexpr bool bBuffer = wCible == zqBuffer;
  return nPoseChaine(pCible, [=](CXChaine& cible) {
    SChaineSource source(pSource);
    int32_t nResultat;
    // Bit 0 lets the target take the block over. The local handle is only a copy of the source
    // cell, so the cell must be rewritten afterwards with what the handle still holds; otherwise
    // it would go on naming the moved block.
    if (nOptions & 1) {
      nResultat = bBuffer ? source.chaine.nTransfereOctets(cible) : source.chaine.nTransfere(cible);
      EcritDonnee(pSource, source.chaine.pBloc());
    } else {
      const std::string_view octets = source.chaine.Vue();
      nResultat = bBuffer ? cible.nSetOctets(octets.data(), octets.size())
                          : cible.nSetBuffer(octets.data(), octets.size());
    }
    cible.SetTypeChaine(wCible);
    return nResultat;
  });
}

/// Between 8 and 16 bits, in the current code page. End markers stay markers.
template <uint16_t, uint16_t wCible>
int32_t ChangeLargeur(void* pSource, void* pCible, uint32_t) {
  const SChaineSource source(pSource);
  if constexpr (wCible == zqTexteAnsi || wCible == zqTexteUnicode) {
    if (source.chaine.bEstVide()) return nPoseTexte<wCible>(pCible, "");
    if constexpr (wCible == zqTexteAnsi) return nPoseTexteC(pCible, source.chaine.pszCopieAnsi());
    return nPoseTexteC(pCible, source.chaine.pwszCopieUnicode());
  } else {
    return nPoseChaine(pCible, [&](CXChaine& cible) {
      if constexpr (wCible == zqChaîne) return CXChaine::nVersAnsi(cible, source.chaine, nPageCodeCourante());
      return CXChaine::nVersUnicode(cible, source.chaine, nPageCodeCourante());
    });
  }
}

/// A memo gives wide texts its own text, others its content.
template <uint16_t, uint16_t wCible>
int32_t Memo(void* pSource, void* pCible, uint32_t) {
  auto* const pclMemo = LitDonnee<CXFicheTextes*>(pSource);
  if constexpr (wCible == zqChaîneUnicode || wCible == zqTexteUnicode) {
    const char* const pszTexte = pclMemo ? pclMemo->m_szTexte1.pszNul() : nullptr;
    return nPoseTexte<wCible>(pCible, Texte(pszTexte));
  } else if constexpr (wCible == zqTexteAnsi) {
    CXChaine contenu;
    // Read into a local string first, because the target is a plain C text; after a failure the
    // target cell isn't written.
    const int32_t nResultat = nContenuMemo(pclMemo, false, contenu);
    return nResultat ? nResultat : nPoseTexte<wCible>(pCible, contenu.Vue());
  } else {
    return nPoseChaine(pCible,
                       [=](CXChaine& cible) { return nContenuMemo(pclMemo, wCible == zqBuffer, cible); });
  }
}

int32_t Refuse(void*, void*, uint32_t) {
  return CR_TYPES_REFUSES;
}
// Null marks the cell as owning no block; what lay there before is overwritten, not released.
int32_t RefuseChaine(void*, void* pCible, uint32_t) {
  EcritDonnee(pCible, static_cast<void*>(nullptr));
  return CR_TYPES_REFUSES;
}
// The target gets a number even when the pair is refused, as it does from ParValeur, so callers
// can release numeric targets in one way.
int32_t RefuseNumerique(void*, void* pCible, uint32_t) {
  EcritDonnee(pCible, gclAllocateurNumerique.pclAlloue());
  return CR_TYPES_REFUSES;
}

/// The way of each pair, by target and source.
class CPaires {
 public:
  // The order matters: each row first gets the refusal that suits its target type, then Paires.def
  // replaces single pairs. The plain Refuse leaves the target cell untouched.
  constexpr CPaires() {
    for (auto& ligne : m_tab) ligne.fill(Refuse);
    for (const auto wChaine : {zqChaîneUnicode, zqChaîne, zqSourceDeDonnées, zqBuffer}) {
      m_tab[wChaine].fill(RefuseChaine);
    }
    m_tab[zqNumérique].fill(RefuseNumerique);
#define PAIRES(nCibles, nSources, Voie) \
  Pose<nCibles, nSources>([]<uint16_t wSource, uint16_t wCible>() { return Voie<wSource, wCible>; });
#include "values/conversion/Paires.def"
#undef PAIRES
  }

  // The target picks the row and the source the column; codes that nRang doesn't know use place 0.
  Convertisseur pfnVoie(uint16_t wSource, uint16_t wCible) const {
    return m_tab[nRang(wCible)][nRang(wSource)];
  }

 private:
  using Ligne = std::array<Convertisseur, kRangs>;

  /// Calls a function for each type of a set.
  template <uint64_t nTypes, class Fait, uint32_t nRang = 0>
  static constexpr void Parcourt(Fait fait) {
    // The lowest bit belongs to the place nRang, and each step shifts the set by one. The set 10
    // (binary 1010) is seen as 10, 5, 2 and 1, so the function is called for places 1 and 3.
    if constexpr (nTypes & 1) fait.template operator()<wCodeRang(nRang)>();
    if constexpr (nTypes > 1) Parcourt<(nTypes >> 1), Fait, nRang + 1>(fait);
  }

  template <uint64_t nCibles, uint64_t nSources, class Voie>
  constexpr void Pose(Voie voie) {
    Parcourt<nCibles>([&]<uint16_t wCible>() {
      Ligne& ligne = m_tab[nRang(wCible)];
      Parcourt<nSources>([&]<uint16_t wSource>() {
        Convertisseur& pfnVoie = ligne[nRang(wSource)];
        // Column 0 keeps the row's refusal, so a pair that differs from it has been set already.
        // This holds only while no source set contains place 0. As gclPaires is a constant, the
        // throw stops the build.
        if (pfnVoie != ligne[0]) throw "a pair has one way only";
        pfnVoie = voie.template operator()<wSource, wCible>();
      });
    });
  }

  std::array<Ligne, kRangs> m_tab;
};
constexpr CPaires gclPaires;

}  // namespace

int32_t nConversionDepassementEx(void* pSource, uint16_t wSource, void* pCible, uint16_t wCible,
                                 uint32_t nOptions) {
  return gclPaires.pfnVoie(wSource, wCible)(pSource, pCible, nOptions);
}

// With options 0, Transfere copies the bytes and doesn't write to the source cell, which is why
// the const can be cast away.
int32_t nConversion(const void* pSource, uint16_t wSource, void* pCible, uint16_t wCible) {
  return gclPaires.pfnVoie(wSource, wCible)(const_cast<void*>(pSource), pCible, 0);
}

int32_t nConversionDepassement(const void* pSource, uint16_t wSource, void* pCible, uint16_t wCible) {
  return nConversion(pSource, wSource, pCible, wCible);
}

// The code must be the one that the conversion was called with, since it decides how the data is
// released. Numbers and C texts leave their old pointer in the cell, so a caller that goes on
// using the cell has to clear it, as nConversionAvecObjet does.
void FinConversion(void* pCible, uint16_t wCible) {
  switch (wCible) {
    case zqNumérique:
      return gclAllocateurNumerique.Libere(LitDonnee<CNumerique*>(pCible));
    case zqTexteAnsi:
    case zqTexteUnicode:
      return free(LitDonnee<void*>(pCible));
    case zqChaîneUnicode:
    case zqChaîne:
    case zqBuffer:
      if (char* const pTexte = LitDonnee<char*>(pCible)) {
        EcritDonnee(pCible, static_cast<char*>(nullptr));
        CXChaine::__LibereBloc(pTexte);
      }
  }
}

namespace {

int32_t nLieModule(platform::Module hModule, platform::Module hMoteur, const char* pszEntree) {
  using Entree = int32_t (*)(platform::Module hMoteur, uint32_t nVersion, uint32_t nReserve);
  const auto pfnLie = reinterpret_cast<Entree>(platform::find(hModule, pszEntree));
  // A module without the entry point counts as a success; otherwise the module's own answer is
  // passed on.
  return pfnLie ? pfnLie(hMoteur, 2, 1) : 1;
}

}  // namespace

int32_t nLieConversionModule(platform::Module hModule, platform::Module hMoteur) {
  return nLieModule(hModule, hMoteur, "bInitZQConvFromVM");
}
int32_t nLieCalculModule(platform::Module hModule, platform::Module hMoteur) {
  return nLieModule(hModule, hMoteur, "bInitZQCalcFromVM");
}
