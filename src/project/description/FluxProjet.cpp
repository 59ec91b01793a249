// The description stream: what it tells about the project that runs.

#include "foundation/streams/paths/Chemins.h"
#include "foundation/strings/locale/Locale.h"
#include "platform/formats.h"
#include "project/description/DescriptionProjet.h"
#include "project/description/LectureChamps.h"

namespace {

/// Makes a name of a text. With characters to avoid the others stay, and "_" stands for a first one; without,
/// letters, digits and a few signs stay, and "_" stands for a first digit.
CXSz NomValide(std::string_view texte, const char* pszInterdits = nullptr) {
  constexpr size_t kLongueurMaximale = 256;
  const uint8_t* const pClasses = LocaleDefaut().pClasses;
  const auto convient = [&](char c) {
    if (pszInterdits) return static_cast<uint8_t>(c) >= ' ' && !strchr(pszInterdits, c);
    return !(pClasses[static_cast<uint8_t>(c)] & CC_SYMBOLE) || strchr("!#$@_", c) != nullptr;
  };
  std::string nom;
  for (const char c : texte.substr(0, kLongueurMaximale)) {
    const bool bConvient = convient(c), bPremier = nom.empty();
    if (bPremier && (pszInterdits ? !bConvient : platform::is_digit(c)))
      nom += '_';
    else if (bConvient)
      nom += c;
  }
  CXSz szNom(nom.c_str());
  szNom.SupprimeEspacesFin();
  return szNom;
}

}  // namespace

int32_t CDescriptionProjet::bLit(const CXSerialBuffer& buffer, uint32_t* pnVersion, CXError* pclErreur,
                                 const char* pszNomElement) {
  CDescriptionProjet lue(0);
  if (!bLitDescription(buffer, pnVersion, pclErreur, pszNomElement, [&](CLectureChamps& flux) {
        lue.SElementProjet::operator=(*this);
        lue.SReglagesProjet::operator=(*this);
        lue.LitProjet(flux);
      }))
    return 0;
  Prend(lue);
  SReglagesProjet::operator=(std::move(lue));
  for (int i = 0; i < kDonnees; ++i) m_tabDonnees[i].Echange(lue.m_tabDonnees[i]);
  return 1;
}

// Every field stands with the version that brought it. Up to 316 that is the format word.
void CDescriptionProjet::LitProjet(CLectureChamps& flux) {
  const uint32_t nVersion = flux.format.nVersion;
  LitElement(flux, lstTextesProjet);
  bDrapeauSecondaire = 0;
  if (nVersion < 319) bPlateformeDifferente = nPlateforme != PP_MOBILE && nPlateforme != PP_WEB;
  if (nVersion < 327) nOptionTXW = 0;

  if (!bFormatAncien) {
    LitTextes(flux, lstTextesProjet);
    if (nVersion < 336) flux.Lit(szCheminAnalyse);
  }
  flux.Lit(szPremiereFenetre, szNom, szTexteA, szTexteB);
  if (nVersion < 16) szNom = NomValide(szNom.Vue(), ".:");  // they divide full names
  flux.Depuis(7, lstTextesNumerotes);
  if (nVersion < 336) flux.Depuis(8, szTexte2);
  flux.Depuis(9, szTexteE, nValeurE);
  if (nVersion < 336) flux.Depuis(13, szTexte3);
  flux.Depuis(15, nOption1);
  if (nVersion >= 15 && !nOption1) nOption1 = 1;
  flux.Depuis(16, stTXW.nModeTXW, stTXW.szTexteTXW1, stTXW.szTexteTXW2);
  flux.Depuis(18, tabTextesTries);
  tabTextesTries.Trie();
  flux.Depuis(257, stTXW.szCleTXW);
  flux.Depuis(258, tabTextesCles);
  if (nVersion >= 259) LitReferences(flux);
  flux.Depuis(272, szPremierCode);
  flux.Depuis(273, nValeurC1, nValeurC2);
  flux.Depuis(274, szTexteCode);
  flux.Depuis(275, nValeurD1, nValeurD2);
  for (CXSzValeur& texte : lstTextesProjet) flux.Depuis(276, texte.nValeur);
  flux.Depuis(277, szPremierePage);
  flux.Depuis(278, tabValeurs);
  flux.Depuis(279, nOption2);
  if (nVersion >= 280) {
    flux.Liste([&] {
      CXSz szIgnore;
      flux.Section([&] { flux.Lit(szIgnore, szIgnore, szIgnore); });
    });
  }
  flux.Depuis(282, nValeurW1);
  flux.Depuis(283, nValeurW2);
  flux.Depuis(284, nValeurW3);
  flux.Depuis(285, nValeurE1);
  flux.Depuis(286, nValeurE2);
  flux.Depuis(287, szAffichage1);
  szAffichage3 = szNom;
  nAffichage2 = 0;
  flux.Depuis(288, nAffichage1);
  flux.Depuis(289, szAffichage2);
  flux.Depuis(316, szAffichage3);
  flux.Depuis(290, stTXW.nValeurTXW1);
  flux.Depuis(291, stTXW.szServeurTXW);
  flux.Depuis(292, stTXW.nPortTXW);
  flux.Depuis(311, stTXW.szTexteTXW3);
  flux.Depuis(312, stTXW.szTexteTXW4);
  flux.Depuis(313, stTXW.szTexteTXW5);
  flux.Depuis(314, stTXW.szTexteTXW6);
  flux.Depuis(315, stTXW.szTexteTXW7);
  if (nVersion >= 293) {
    tabParametresRegionaux.clear();
    flux.Liste([&] {
      const platform::Ref pclParametres(new CParametresRegionaux);
      pclParametres->Lit(flux);
      tabParametresRegionaux.push_back(pclParametres);
    });
  }
  flux.Depuis(294, nAffichage2);
  if (nVersion >= 295) flux.Section([&] { LitPresentation(flux); });
  flux.Depuis(305, nValeurF1);
  flux.Depuis(306, nValeurF2);
  flux.Depuis(307, nDrapeauF);
  flux.Depuis(308, nOptionF);
  if (nVersion < 326 && !szTexteE.bEstVide() && nDrapeauF) nOptionF = 0;
  flux.Depuis(309, nSecurite);
  flux.Depuis(310, tabCouples);

  uint32_t nReserve;
  flux.Depuis(319, bPlateformeDifferente);
  flux.Depuis(321, nReserve);
  flux.Depuis(322, szTexteG, szTexteH);
  flux.Depuis(323, szTexteI);
  flux.Depuis(324, stServeur2.nModeServeur2, stServeur2.szServeur2, stServeur2.nNumeroServeur2,
              stServeur2.nValeurServeur2);
  if (nVersion == 345) flux.Lit(stServeur2.szBaseServeur2);
  flux.Depuis(325, stServeur2.nOptionServeur2);
  flux.Depuis(326, stServeur2.nValeurServeur2b);
  flux.Depuis(327, nOptionTXW);
  flux.Depuis(328, szTexteJ, szTexteK);
  flux.Depuis(337, bDrapeauSecondaire);
  if (nVersion >= 338) LitLies(flux);
  flux.Depuis(340, m_tabDonnees[DP_COMMUNES]);
  flux.Depuis(341, m_tabDonnees[DP_DEFAUT], m_tabDonnees[DP_MOBILE], m_tabDonnees[DP_WEB]);
  flux.Depuis(352, stServeur2.szBaseServeur2);
  if (nVersion >= 353) {
    uint32_t nOctets;
    flux.Lit(nOctets);
    if (nOctets) flux.Octets(nOctets, [&] { pGabaritEcran = CGabaritEcran::pclLit(flux); });
  }
  if (nVersion >= 354) {
    flux.Bloc([&] {
      uint32_t nVersionSection;
      flux.Lit(nVersionSection, stSectionSupplementaire.nValeur);
      if (nVersionSection >= 2) flux.Lit(stSectionSupplementaire.szTexte);
    });
  }
  flux.Depuis(355, nValeurFinale);
}

void CDescriptionProjet::LitReferences(CLectureChamps& flux) {
  tabReferences = {};
  flux.Liste([&] {
    CReferenceElement reference;
    flux.Section([&] {
      flux.Lit(reference.szFichier);
      flux.Depuis(260, reference.szNom);
      flux.Lit(reference.szEmplacement, reference.nType, reference.nOption);
      flux.Depuis(261, reference.szChemin);
      flux.Depuis(262, reference.llIdentifiant);
      flux.Depuis(263, reference.nValeurRef);
      flux.Depuis(264, reference.szTexteRef);
      flux.Depuis(318, reference.nValeurRef2);
      flux.Depuis(329, reference.nValeurRef3);
      flux.Depuis(344, reference.szTexteRef2);
    });
    if (flux.format.nVersion < 260) reference.szNom = NomValide(DecoupeChemin(reference.szFichier.Vue()).nom);
    tabReferences.bAjouteReference(std::move(reference));
  });
}

void CDescriptionProjet::LitPresentation(CLectureChamps& flux) {
  SReglagesPresentation& st = stPresentation;
  const auto litGroupe = [&](SReglagesPresentation::SGroupe& stGroupe) {
    flux.Section([&] {
      flux.Lit(stGroupe.a, stGroupe.b, stGroupe.c, stGroupe.d);
      flux.Depuis(320, stGroupe.e, stGroupe.f);
    });
  };
  litGroupe(st.tabGroupes[0]);
  if (flux.format.nVersion >= 296) litGroupe(st.tabGroupes[1]);
  flux.Depuis(297, st.nValeur1, st.nValeur2);
  st.nMode = 0;
  st.nOption = 1;
  st.nExtra = 0xFFFFFFFF;
  flux.Depuis(304, st.nMode, st.nOption);
  if (st.nMode >= 2) flux.Lit(st.nExtra);
}

void CDescriptionProjet::LitLies(CLectureChamps& flux) {
  CXTableHachage<CXSz, CEltDescriptionLiee*, ClesTexte> parNom;
  const auto ajoute = [&](CEltDescriptionLiee* pclLiee) {
    if (!parNom.bAjoute(pclLiee->szNom, pclLiee)) throw std::bad_alloc();
  };
  for (const auto& pclLiee : m_tabLies) ajoute(pclLiee.get());
  flux.Bloc([&] {
    flux.Liste([&] {
      CXSz szNomLie;
      flux.Lit(szNomLie);
      CEltDescriptionLiee** const ppclLiee = parNom.pCherche(szNomLie);
      const platform::Ref pclLiee(ppclLiee ? *ppclLiee : new CEltDescriptionLiee(*this));
      pclLiee->szNom = std::move(szNomLie);
      if (!ppclLiee) {
        m_tabLies.push_back(pclLiee);
        ajoute(pclLiee.get());
      }
      flux.Lit(pclLiee->szCheminLie, pclLiee->nOptionLie);
      pclLiee->nValeurLie2 = 0;
      flux.Depuis(342, pclLiee->nValeurLie2);
    });
  });
}
