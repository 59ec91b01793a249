#pragma once

#include <vector>

#include "foundation/containers/BlocMemoire.h"
#include "foundation/containers/TableauIdTexte.h"
#include "project/description/elements/EltDescription.h"
#include "project/description/elements/References.h"
#include "project/description/settings/GabaritEcran.h"
#include "project/description/settings/ParametresRegionaux.h"

/// The group-ware connection, as its module gets it. The key is a credential: only that module reads it, no
/// trace, dump or report ever shows it.
struct SReglagesTXW {
  uint32_t nModeTXW = 0;  // 0: not in use
  CXSz szCleTXW;
  CXSz szTexteTXW1, szTexteTXW2;
  uint32_t nValeurTXW1 = 1;
  CXSz szServeurTXW;
  uint32_t nPortTXW = 4900;
  CXSz szTexteTXW3, szTexteTXW4, szTexteTXW5, szTexteTXW6, szTexteTXW7;
};
static_assert(sizeof(SReglagesTXW) == 48);

struct SReglagesServeur2 {
  uint32_t nModeServeur2 = 0;
  CXSz szServeur2;
  uint32_t nNumeroServeur2 = 389;
  CXSz szBaseServeur2;
  uint32_t nValeurServeur2 = 3;
  uint32_t nOptionServeur2 = 1;
  uint32_t nValeurServeur2b = 0;
};

struct SReglagesPresentation {
  struct SGroupe {
    uint32_t a = 0, b = 0, c = 0, d = 0, e = 1, f = 1;
  };
  SGroupe tabGroupes[2];
  uint32_t nValeur1 = 0, nValeur2 = 100, nMode = 2, nOption = 1, nExtra = 0xFFFFFFFF;
};

/// What a project declares beside its elements. Texts and values without a telling name are for the component
/// modules that know them.
struct SReglagesProjet {
  explicit SReglagesProjet(uint32_t nPlateforme)
      : nPlateforme(nPlateforme), nValeurW2(nPlateforme == PP_MOBILE ? 1000 : 100000) {}

  enum Plateforme : uint32_t { PP_AUTRE, PP_MOBILE, PP_WEB, PP_ETATS };
  uint32_t nPlateforme;

  std::vector<CXSzValeur> lstTextesProjet;  // files, each with a value
  CXSz szTexteA, szTexteB, szTexteE, szTexteG, szTexteH, szTexteI, szTexteJ, szTexteK, szTexteCode;
  CXSz szPremiereFenetre, szPremierCode, szPremierePage;
  CXListeEnregistrements lstTextesNumerotes;
  CXTableauTrie tabTextesTries;
  CXTableauIdTexte tabTextesCles;
  std::vector<CXSzValeur> tabCouples;
  std::vector<uint32_t> tabValeurs;
  CTableReferences tabReferences;
  std::vector<platform::Ref<CParametresRegionaux>> tabParametresRegionaux;  // one for each nation
  platform::Ref<CGabaritEcran> pGabaritEcran;

  uint32_t nOption1 = 0, nOption2 = 0;
  uint32_t nDrapeauF = 0, nOptionF = 1;
  uint32_t nValeurC1 = 1, nValeurC2 = 0;
  uint32_t nValeurD1 = 1, nValeurD2 = 1;
  uint32_t nValeurE = 1, nValeurE1 = 0, nValeurE2 = 0;
  uint32_t nValeurF1 = 0, nValeurF2 = 1;
  uint32_t nValeurW1 = 1, nValeurW2, nValeurW3 = 1;
  uint32_t nValeurFinale = 0;
  uint32_t nSecurite = 0;
  uint32_t nOptionTXW = 1;
  uint32_t bDrapeauSecondaire = 1;
  uint32_t bPlateformeDifferente = 1;

  CXSz szAffichage1, szAffichage2, szAffichage3;
  uint32_t nAffichage1 = 0, nAffichage2 = 0xFFFFFFFF;
  SReglagesTXW stTXW;
  SReglagesServeur2 stServeur2;
  SReglagesPresentation stPresentation;
  CXSzValeur stSectionSupplementaire;
};

/// A project description as component modules see it.
struct IDescriptionProjet {
  virtual void Detruit(uint32_t nDrapeaux) = 0;                                  // 0
  virtual int32_t Release() = 0;                                                 // 1
  virtual uint32_t nGetVersion() = 0;                                            // 2
  virtual uint32_t nGetDrapeauSecondaire() = 0;                                  // 3
  virtual uint32_t nGetOptionTXW() = 0;                                          // 4
  virtual CXBlocMemoire* pclGetDonnees() = 0;                                    // 5
  virtual CXBlocMemoire* pclGetDonneesPlateforme(uint32_t nModePlateforme) = 0;  // 6
  virtual CGabaritEcran* pclGetGabaritEcran() = 0;  // 7: with a new reference, or null
  virtual uint32_t nGetValeurFinale() = 0;          // 8

 protected:
  ~IDescriptionProjet() = default;
};

/// The description of a project that runs, read from its archive.
class CDescriptionProjet final : public CEltDescriptionProjet,
                                 public IDescriptionProjet,
                                 public SReglagesProjet {
 public:
  explicit CDescriptionProjet(int32_t nModePlateforme);

  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }
  int32_t Release() override { return CEltDescriptionProjet::Release(); }
  int32_t Vide() override;
  int32_t bLit(const CXSerialBuffer& buffer, uint32_t* pnVersion, CXError* pclErreur,
               const char* pszNomElement) override;
  int32_t bAutrePlateforme(uint32_t nModePlateforme) override { return nModePlateforme != 6; }
  void RebaseTextesProjet() override;
  /// 30: the name of an entry, empty when there is none.
  virtual const char* pszGetNomEntree(const char* pszNom, uint32_t* pnGenre);

  uint32_t nGetVersion() override { return 5; }
  uint32_t nGetDrapeauSecondaire() override { return bDrapeauSecondaire; }
  uint32_t nGetOptionTXW() override { return nOptionTXW; }
  CXBlocMemoire* pclGetDonnees() override { return &m_tabDonnees[0]; }
  CXBlocMemoire* pclGetDonneesPlateforme(uint32_t nModePlateforme) override;
  CGabaritEcran* pclGetGabaritEcran() override;
  uint32_t nGetValeurFinale() override { return nValeurFinale; }

  // Null, or an empty page: there is none, or no entry of that name.
  const char* pszPremiereFenetre();
  const char* pszPremierePage();
  platform::Ref<CParametresRegionaux> pclChercheParametresRegionaux(uint32_t nNation) const;
  const char* pszTexteCle(uint32_t nCle) const;  // empty: not this one; null: there is none at all
  const char* pszTexteCouple(int32_t nValeur) const;
  void RendReferencesAbsolues();

 private:
  void LitProjet(CLectureChamps& flux);
  void LitReferences(CLectureChamps& flux);
  void LitPresentation(CLectureChamps& flux);
  void LitLies(CLectureChamps& flux);

  enum Donnees { DP_COMMUNES, DP_DEFAUT, DP_MOBILE, DP_WEB, kDonnees };
  CXBlocMemoire m_tabDonnees[kDonnees];
};
