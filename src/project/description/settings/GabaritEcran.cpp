#include "project/description/settings/GabaritEcran.h"

#include <algorithm>

#include "foundation/streams/paths/Chemins.h"
#include "platform/locale.h"
#include "project/description/LectureChamps.h"

CGabaritEcran::CGabaritEcran(uint32_t nGenre) : m_nGenre(nGenre) {
  if (nGenre == GE_IMAGE) return;
  const bool bSimple = nGenre == GE_SIMPLE;
  m_nValeurGabarit = bSimple ? 8 : 12;
  m_nHauteur1 = bSimple ? 25 : 14;
  if (bSimple) m_nHauteur2 = 25;
  m_stTaille = {480, 800};
  m_nCouleur1 = bSimple ? 0xE0E0E0 : 0x141414;
  if (bSimple) m_nCouleur2 = 0x808080;
  m_nDensite = 240;
  constexpr uint32_t kValeurs[] = {0xFFFFFFFF, 1, 1, 0, 0, 5, 0, 1};
  std::ranges::copy(kValeurs, m_tabValeurs);
  if (!bSimple) m_tabValeurs[3] = 56, m_tabValeurs[4] = 0x141414;
  MetAEchelle();
}

platform::Ref<CGabaritEcran> CGabaritEcran::pclCree(uint32_t nGenre) {
  const bool bConnu = nGenre >= GE_IMAGE && nGenre <= GE_ETENDU;
  return platform::Ref(bConnu ? new CGabaritEcran(nGenre) : nullptr);
}

void CGabaritEcran::SetValeur(int nNumero, uint32_t nValeur) {
  if (m_nGenre == GE_IMAGE || (m_nGenre == GE_ETENDU && (nNumero == 4 || nNumero == 5)))
    m_tabValeurs[nNumero - 1] = nValeur;
}

void CGabaritEcran::SetTaille(uint32_t nLargeur, uint32_t nHauteur) {
  m_stTaille = {nLargeur, nHauteur};
  MetAEchelle();
}

void CGabaritEcran::SetDensite(uint32_t nDensite) {
  if (m_nGenre == GE_IMAGE) return;
  m_nDensite = nDensite;
  MetAEchelle();
}

void CGabaritEcran::MetAEchelle() {
  constexpr int32_t kDensiteReference = 160;
  m_stEchelle.nLargeur = platform::multiply_divide(m_stTaille.nLargeur, kDensiteReference, m_nDensite);
  m_stEchelle.nHauteur = platform::multiply_divide(m_stTaille.nHauteur, kDensiteReference, m_nDensite);
}

void CGabaritEcran::SetImage(const char* pszChemin) {
  m_szImage.Affecte(pszNomFichierDeChemin(pszChemin));
}

const char* CGabaritEcran::pszGetImageDefaut() {
  if (m_nGenre != GE_IMAGE) return nullptr;
  const uint32_t nLargeur = m_stTaille.nLargeur;
  return nLargeur < 240   ? "176x220_SP_Defaut.gif"
         : nLargeur < 640 ? "240X320_SP_Defaut.gif"
         : nLargeur < 800 ? "640x240_SP_Defaut.gif"
                          : "800x600_SP_Defaut.gif";
}

platform::Ref<CGabaritEcran> CGabaritEcran::pclLit(CLectureChamps& flux) {
  uint32_t nGenre;
  flux.Lit(nGenre);
  const platform::Ref<CGabaritEcran> pclGabarit = pclCree(nGenre);
  if (pclGabarit) pclGabarit->Lit(flux);
  return pclGabarit;
}

void CGabaritEcran::Lit(CLectureChamps& flux) {
  uint32_t nVersion, nGenre;
  flux.Bloc([&] {
    CXSz szImage;
    flux.Lit(nVersion, m_szNom, nGenre, m_nValeurGabarit, m_nHauteur2, m_stTaille.nLargeur,
             m_stTaille.nHauteur, szImage);
    SetImage(szImage.psz());
    if (nVersion >= 1) flux.Lit(m_nHauteur1, m_nCouleur1, m_nCouleur2);
    if (nVersion >= 2) flux.Lit(m_llValeurGabarit);
  });
  flux.Bloc([&] {
    flux.Lit(nVersion);
    auto& k = m_tabValeurs;
    if (m_nGenre == GE_IMAGE) {
      flux.Lit(k[0], k[1], k[2], k[3], k[5], k[6], k[7]);
      if (nVersion >= 1) flux.Lit(k[4]);
      return;
    }
    if (nVersion >= (m_nGenre == GE_SIMPLE ? 3 : 4)) flux.Lit(m_nDensite);
    if (m_nGenre == GE_ETENDU && nVersion >= 5) flux.Lit(k[3], k[4]);
  });
  MetAEchelle();
}
