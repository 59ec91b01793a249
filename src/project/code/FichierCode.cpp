// Reading of code files: the blocks of an element, then their images.

#include <algorithm>

#include "foundation/serialisation/SerialBuffer.h"
#include "project/code/CacheCode.h"

namespace {

constexpr uint16_t kMarque = 0xDEC0;
constexpr uint16_t kVersionMinimale = 6, kVersionLue = 15;
constexpr uint32_t kDrapeauxFichier = ~uint32_t{kBlocDynamique | kBlocMort | kBlocIndependant};

struct SEntete {
  uint16_t wVersion = 0;
  uint32_t nGenreElement = 0;
  uint32_t nBlocs = 0;
  uint32_t nTailleBlocs = 0;
};

bool bLitEntete(CXSerialBuffer& tampon, SEntete& st) {
  uint16_t wMarque;
  tampon.__FluxLitU16(wMarque).__FluxLitU16(st.wVersion);
  if (wMarque != kMarque || st.wVersion < kVersionMinimale) return false;
  if (st.wVersion >= 11) {
    uint16_t wVersionLecteur;  // the oldest reader that understands the file
    tampon.__FluxLitU16(wVersionLecteur);
    if (wVersionLecteur > kVersionLue) return false;
  }
  if (st.wVersion >= 7) tampon.__FluxLitU32(st.nGenreElement);
  tampon.__FluxLitU32(st.nBlocs).__FluxLitU32(st.nTailleBlocs);
  return st.nTailleBlocs <= tampon.nReste();
}

struct SImage {
  uint32_t nPosition, nOctets;  // in the data of the file
};

/// A module writes addresses into its image, so no image may reach into another one.
bool bImagesSeparees(std::vector<SImage> tabImages, uint32_t nDonnees) {
  std::erase_if(tabImages, [](const SImage& stImage) { return stImage.nOctets == 0; });
  std::ranges::sort(tabImages, {}, &SImage::nPosition);
  uint64_t nFin = 0;
  return std::ranges::all_of(tabImages, [&](const SImage& stImage) {
    const bool bSeparee = stImage.nPosition >= nFin;
    nFin = uint64_t{stImage.nPosition} + stImage.nOctets;
    return bSeparee && nFin <= nDonnees;
  });
}

bool bLitBloc(CXSerialBuffer& tampon, uint16_t wVersion, STBlocCode& st, SImage& stImage) {
  const uint32_t nFin = wVersion >= 8 ? tampon.nLitTailleBloc() : 0;
  tampon.Lit64(st.stCle.nObjet).__FluxLitU32(st.stCle.nCode);
  tampon.LitCXSz(st.szNomElement).LitCXSz(st.szNomConteneur);
  if (!tampon.bLitExact(&stImage, sizeof stImage)) return false;
  if (wVersion < 8) return true;

  tampon.__FluxLitU32(st.nAutomatismes).__FluxLitU32(st.nPeriode).__FluxLitU32(st.nMot2);
  tampon.__FluxLitU32(st.nMot3).__FluxLitU32(st.nOptionsThread);
  if (tampon.nPosition() + 4 <= nFin) tampon.__FluxLitU32(st.nDrapeaux);
  st.nDrapeaux &= kDrapeauxFichier;
  if (wVersion >= 11) {
    uint32_t nOctets, nReserve;
    tampon.__FluxLitU32(nOctets).__FluxLitU32(nReserve);
    if (nOctets > tampon.nReste()) return false;
    st.tabSupplement.resize(nOctets);
    tampon.nLit(st.tabSupplement.data(), nOctets);
  }
  if (wVersion >= 12) tampon.__FluxLitU16(st.wMot12);
  if (wVersion >= 13) {
    uint32_t nReserve;
    tampon.__FluxLitU32(nReserve);
  }
  if (wVersion >= 14) tampon.__FluxLitU32(st.nMot14);
  if (wVersion >= 15 && !st.attributs.bLit(tampon)) return false;
  if (tampon.nPosition() > nFin) return false;
  tampon.SetPosition(nFin);
  return true;
}

}  // namespace

int32_t CCacheCode::nAjouteFichierCode(CXSerialBuffer& tampon, const char* pszNom, bool bRemplace,
                                       CXPorteurDescripteurs* pclAttributs) try {
  tampon.Rembobine();
  SEntete stEntete;
  if (!bLitEntete(tampon, stEntete)) return -1;
  auto pstSource = std::make_unique<SSourceCode>(this, CXSz(pszNom), stEntete.nGenreElement);

  const uint32_t nFinBlocs = tampon.nPosition() + stEntete.nTailleBlocs;
  std::vector<std::unique_ptr<STBlocCode>> tabBlocs;
  std::vector<SImage> tabImages;
  for (uint32_t i = 0; i < stEntete.nBlocs; ++i) {
    tabBlocs.push_back(std::make_unique<STBlocCode>());
    if (!bLitBloc(tampon, stEntete.wVersion, *tabBlocs.back(), tabImages.emplace_back()) ||
        tampon.nPosition() > nFinBlocs) {
      return -1;
    }
  }
  if (tampon.nPosition() != nFinBlocs) return -1;

  if (stEntete.wVersion >= 9) {
    uint32_t nOctets;
    tampon.__FluxLitU32(nOctets);
    const uint32_t nDebut = tampon.nPosition();
    if (nOctets > tampon.nReste()) return -1;
    if (pclAttributs && (!pclAttributs->bLit(tampon) || tampon.nPosition() > nDebut + nOctets)) return -1;
    tampon.SetPosition(nDebut + nOctets);
  }

  const uint32_t nDonnees = tampon.nReste();
  if (!bImagesSeparees(tabImages, nDonnees)) return -1;
  pstSource->pDonnees = pAlloueImages(nDonnees);
  tampon.nLit(pstSource->pDonnees.get(), nDonnees);
  for (size_t i = 0; i < tabBlocs.size(); ++i) {
    tabBlocs[i]->pstSource = pstSource.get();
    tabBlocs[i]->pImage = pstSource->pDonnees.get() + tabImages[i].nPosition;
    tabBlocs[i]->nOctets = tabImages[i].nOctets;
  }
  return nInstalle(std::move(pstSource), std::move(tabBlocs), bRemplace);
} catch (const std::bad_alloc&) {
  return -1;
}
