// The description stream: what it tells about every project, and the linked projects in it.

#include <span>

#include "foundation/errors/Error.h"
#include "platform/errors.h"
#include "project/Cles.h"
#include "project/description/LectureChamps.h"
#include "project/description/elements/EltDescription.h"

namespace {

constexpr uint16_t kFormat = 317;            // of the descriptions written
constexpr uint16_t kPremierFormat = 5;       // that can be read
constexpr uint16_t kPremierFormatCode = 15;  // compressed and scrambled behind the format word
constexpr uint16_t kDernierFormat = 0x1FF;   // later ones are for other engines
constexpr uint32_t kNiveauxMaximaux = 32;    // of linked projects in each other

void LitFormat(CLectureChamps& flux, uint16_t wFormat) {
  if (wFormat < kPremierFormat || wFormat > kDernierFormat) flux.Refuse();
  flux.format = {wFormat, wFormat < kFormat};
  if (flux.format.bAncien) return;
  uint16_t wVersion;
  flux.Lit(wVersion);
  flux.format.nVersion = wVersion;
}

}  // namespace

bool bLitDescription(const CXSerialBuffer& buffer, uint32_t* pnVersion, CXError* pclErreur,
                     const char* pszNomElement, const std::function<void(CLectureChamps&)>& lit) {
  uint32_t nErreurSysteme = 0;
  try {
    uint16_t wFormat = 0;
    std::span octets(buffer.pContenu(), buffer.nTaille());
    if (octets.size() >= sizeof wFormat) {
      memcpy(&wFormat, octets.data(), sizeof wFormat);
      octets = octets.subspan(sizeof wFormat);
    }
    CXSerialBuffer clair;
    if (wFormat >= kPremierFormatCode) {
      clair.SetCompression(true);
      clair.SetCle(kszCleDescription);
      clair.EcritCode(octets.data(), octets.size());
    } else {
      clair.Ecrit(octets.data(), octets.size());
    }
    clair.Rembobine();
    CLectureChamps flux(clair);
    LitFormat(flux, wFormat);
    if (flux.bIntacte()) lit(flux);
    if (flux.bIntacte()) {
      if (pnVersion) *pnVersion = flux.format.nVersion;
      return true;
    }
  } catch (const std::bad_alloc&) {
    nErreurSysteme = platform::kNoMemory;
  }
  if (pclErreur) {
    pclErreur->AjouteMessage(25573, pszNomElement);
    pclErreur->m_nNiveau = NE_ERREUR;
    if (nErreurSysteme) pclErreur->SetErreurSysteme(nErreurSysteme);
  }
  return false;
}

void CEltDescriptionProjet::LitTextes(CLectureChamps& flux, std::vector<CXSzValeur>& tabTextes) {
  tabTextes.clear();
  flux.Liste([&] {
    CXSzValeur& texte = tabTextes.emplace_back();
    flux.Lit(texte.szTexte);
    texte.nValeur = 1;
    if (flux.format.nVersion == 275) flux.Lit(texte.nValeur);  // later ones have the values in a list
  });
}

void CEltDescriptionProjet::LitElement(CLectureChamps& flux, std::vector<CXSzValeur>& tabTextes) {
  bFormatAncien = flux.format.bAncien;
  if (bFormatAncien) {
    LitEntreesAnciennes(flux);
    LitTextes(flux, tabTextes);
    LitRepertoire(flux);
    flux.Lit(szCheminAnalyse);
    return;
  }
  LitEntrees(flux);
  LitRepertoire(flux);
  flux.Lit(nValeurElement);
  if (flux.format.nVersion < 336) return;
  flux.Bloc([&] {
    flux.Lit(szCheminAnalyse, szTexte2, szTexte3);
    if (flux.format.nVersion >= 339) {
      flux.Liste([&] {
        const platform::Ref pclLiee(new CEltDescriptionLiee(*this));
        pclLiee->LitLiee(flux);
        m_tabLies.push_back(pclLiee);
      });
    }
    flux.Depuis(343, llIdentifiant);
    bIdentifiantLu = flux.format.nVersion >= 343;
  });
}

void CEltDescriptionProjet::LitEntrees(CLectureChamps& flux) {
  flux.Liste([&] {
    const platform::Ref pclEntree(pclCreeEntree());
    flux.Bloc([&] {
      CXSz szNomEntree;
      flux.Lit(szNomEntree);
      pclEntree->Lit(flux);
      pclEntree->m_szNom = std::move(szNomEntree);
    });
    m_entrees.Ajoute(pclEntree.get());
  });
}

void CEltDescriptionProjet::LitEntreesAnciennes(CLectureChamps& flux) {
  flux.Liste([&] {
    CXSz szNomEntree, szChemin;
    uint32_t nGenre, nReserve;
    flux.Lit(szNomEntree, szChemin, nGenre, nReserve);
    const platform::Ref pclEntree(pclCreeEntree());
    pclEntree->Initialise(szNomEntree.psz(), szChemin.psz(), nGenre);
    flux.Depuis(6, pclEntree->nValeur1);
    flux.Depuis(11, pclEntree->llValeur2);
    flux.Depuis(13, nReserve);
    flux.Depuis(272, pclEntree->llIdentifiant, pclEntree->nValeurP1);
    m_entrees.Ajoute(pclEntree.get());
  });
}

void CEltDescriptionProjet::LitRepertoire(CLectureChamps& flux) {
  flux.Lit(szRepertoire);
}

void CEltDescriptionLiee::LitRepertoire(CLectureChamps& flux) {
  flux.Lit(szRepertoire);
  szRepertoire.Affecte(m_pclProprietaire->CheminAbsolu(szRepertoire).c_str());
}

void CEltDescriptionLiee::LitLiee(CLectureChamps& flux) {
  if (++flux.nNiveau > kNiveauxMaximaux) return flux.Refuse();
  const CLectureChamps::SFormat formatProprietaire = flux.format;
  uint16_t wFormat;
  flux.Lit(wFormat);
  LitFormat(flux, wFormat);
  std::vector<CXSzValeur> tabIgnores;
  LitElement(flux, tabIgnores);
  if (flux.format.nVersion >= 338) {
    flux.Bloc([&] {
      flux.Lit(szNom);
      flux.Depuis(339, nValeurLie);
    });
  }
  flux.format = formatProprietaire;
  --flux.nNiveau;
}

// The archive of a linked project tells about that project as the main one: its name there is not ours.
int32_t CEltDescriptionLiee::bLit(const CXSerialBuffer& buffer, uint32_t* pnVersion, CXError* pclErreur,
                                  const char* pszNomElement) {
  CEltDescriptionLiee lue(*m_pclProprietaire);
  if (!bLitDescription(buffer, pnVersion, pclErreur, pszNomElement, [&](CLectureChamps& flux) {
        lue.SElementProjet::operator=(*this);
        std::vector<CXSzValeur> tabIgnores;
        lue.LitElement(flux, tabIgnores);
      }))
    return 0;
  Prend(lue);
  return 1;
}

int32_t CEltDescriptionProjet::bEcrit(CXSerialBuffer& buffer, int32_t bLies) {
  const uint32_t nDebut = buffer.DebutBloc();
  buffer.EcritSz(CheminRelatif(szCheminAnalyse).c_str());
  buffer.EcritCXSz(szTexte2).EcritSz(CheminRelatif(szTexte3).c_str());
  buffer.__FluxEcritU32(bLies ? m_tabLies.size() : 0);
  if (bLies) {
    for (const auto& pclLiee : m_tabLies) pclLiee->bEcrit(buffer, true);
  }
  buffer.Ecrit64(llIdentifiant);
  buffer.EcritTailleBloc(nDebut);
  return 1;
}

void CEltDescriptionProjet::EcritRepertoire(CXSerialBuffer& buffer) {
  buffer.EcritCXSz(szRepertoire);
}

void CEltDescriptionLiee::EcritRepertoire(CXSerialBuffer& buffer) {
  buffer.EcritSz(m_pclProprietaire->CheminRelatif(szRepertoire).c_str());
}

int32_t CEltDescriptionLiee::bEcrit(CXSerialBuffer& buffer, int32_t bLies) {
  buffer.__FluxEcritU16(kFormat).__FluxEcritU16(nGetVersionFormat());
  std::vector<CEntreeElementProjet*> tabEntrees;
  ParcourtEntrees([&](CEntreeElementProjet& entree) { tabEntrees.push_back(&entree); });
  buffer.__FluxEcritU32(tabEntrees.size());
  for (CEntreeElementProjet* const pclEntree : tabEntrees) {
    const uint32_t nDebut = buffer.DebutBloc();
    buffer.EcritCXSz(pclEntree->m_szNom);
    pclEntree->Ecrit(buffer);
    buffer.EcritTailleBloc(nDebut);
  }
  EcritRepertoire(buffer);
  buffer.__FluxEcritU32(nValeurElement);
  CEltDescriptionProjet::bEcrit(buffer, bLies);
  const uint32_t nDebut = buffer.DebutBloc();
  buffer.EcritCXSz(szNom).__FluxEcritU32(nValeurLie);
  buffer.EcritTailleBloc(nDebut);
  return 1;
}
