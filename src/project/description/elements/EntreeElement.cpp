#include "project/description/elements/EntreeElement.h"

#include "foundation/system/Systeme.h"
#include "project/description/LectureChamps.h"

namespace {

constexpr uint32_t kVersionEntree = 3;
constexpr uint32_t kGenreEtat = 3, kGenreModeleEtat = 21;
constexpr uint32_t kDrapeauxInconnus = 0xFFFFFFFF, kDrapeauxDefaut = 128;

}  // namespace

void CEntreeElementProjet::Initialise(const char* pszNom, const char* pszChemin, uint32_t nGenre) {
  m_szNom.Affecte(pszNom);
  m_szChemin.Affecte(pszChemin);
  m_nGenre = nGenre;
  m_bSansChemin = pszChemin == nullptr;
  nDrapeauxEntree = nGenre == kGenreEtat || nGenre == kGenreModeleEtat;
  llIdentifiant = nGenereIdentifiantUnique();
}

void CEntreeElementProjet::Lit(CLectureChamps& flux) {
  uint32_t nVersion;
  flux.Lit(nVersion);
  flux.Bloc([&] {
    uint32_t nReserve;
    CXSz szReserve;
    flux.Lit(m_szChemin, m_nGenre, nReserve, nValeur1, llValeur2, nValeur3, szReserve, llIdentifiant,
             szReserve, szReserve);
    if (nVersion >= 1) flux.Lit(m_bActif);
    if (nVersion >= 2) flux.Lit(m_szNom);
  });
  flux.Bloc([&] {
    flux.Lit(nValeurP1, nValeurP2, nValeurP3, nDrapeauxEntree, tabTextesEntree, szTexteEntree);
    tabTextesEntree.Trie();
    if (nDrapeauxEntree == kDrapeauxInconnus) nDrapeauxEntree = kDrapeauxDefaut;
    if (nVersion >= 3) flux.Lit(llIdentifiant2);
  });
  m_bSansChemin = 0;
}

void CEntreeElementProjet::Ecrit(CXSerialBuffer& buffer) {
  buffer.__FluxEcritU32(kVersionEntree);
  uint32_t nDebut = buffer.DebutBloc();
  buffer.EcritCXSz(m_szChemin).__FluxEcritU32(m_nGenre).__FluxEcritU32(0).__FluxEcritU32(nValeur1);
  buffer.Ecrit64(llValeur2).__FluxEcritU32(nValeur3).EcritSz("");
  buffer.Ecrit64(llIdentifiant).EcritSz("");
  buffer.EcritSz("");
  buffer.__FluxEcritU32(m_bActif).EcritCXSz(m_szNom);
  buffer.EcritTailleBloc(nDebut);

  nDebut = buffer.DebutBloc();
  buffer.__FluxEcritU32(nValeurP1).__FluxEcritU32(nValeurP2).__FluxEcritU32(nValeurP3);
  buffer.__FluxEcritU32(nDrapeauxEntree).__FluxEcritU32(tabTextesEntree.nNombre());
  for (int32_t i = 0; i < tabTextesEntree.nNombre(); ++i) buffer.EcritCXSz(tabTextesEntree.Element(i));
  buffer.EcritCXSz(szTexteEntree).Ecrit64(llIdentifiant2);
  buffer.EcritTailleBloc(nDebut);
}

bool CEnregistrementElement::bLit(CXSerialBuffer& buffer) {
  buffer.Rembobine();
  CLectureChamps flux(buffer);
  uint32_t nVersion;
  CEnregistrementElement lu;
  flux.Lit(nVersion, lu.nGenre);
  for (CXSz& szTexte : lu.tabTextes) flux.Lit(szTexte);
  if (!flux.bIntacte() || nVersion > 0xFFFF || lu.nGenre) return false;
  *this = std::move(lu);
  return true;
}
