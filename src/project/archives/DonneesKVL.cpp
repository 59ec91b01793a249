#include "project/archives/DonneesKVL.h"

#include "foundation/streams/Rapport.h"
#include "foundation/streams/paths/Fichiers.h"

namespace {

/// The report of whichever of two streams failed.
bool bEchec(IXStream& premier, IXStream& second, CXError& erreur) {
  erreur.Copie(*(premier.pclGetErreur()->bErreur() ? premier : second).pclGetErreur());
  return false;
}

}  // namespace

CDonneesKVL::~CDonneesKVL() {
  m_fichier.Ferme();
  if (!m_chemin.empty()) bSupprimeFichier(m_chemin.c_str());
}

bool CDonneesKVL::bCree(CXError& erreur) {
  return bCreeNomFichierTemp(m_chemin, "KVL", &erreur) &&
         (m_fichier.bOuvre(m_chemin.c_str(), platform::kRead | platform::kWrite,
                           platform::kShareRead | platform::kShareWrite, platform::kCreateAlways, 0,
                           nullptr) ||
          bEchec(m_fichier, m_fichier, erreur));
}

bool CDonneesKVL::bAjoute(const void* pOctets, uint32_t nOctets, SBlocKVL& bloc, CXError& erreur) {
  if (!m_fichier.bEcritA(m_nTaille, pOctets, nOctets, nullptr)) return bEchec(m_fichier, m_fichier, erreur);
  bloc = {m_nTaille, nOctets};
  m_nTaille += nOctets;
  return true;
}

bool CDonneesKVL::bAjouteReste(IXStream& source, SBlocKVL& bloc, CXError& erreur) {
  const int64_t nReste = source.nGetTaille() - source.nGetPosition();
  if (nReste > UINT32_MAX) {
    erreur.Vide();
    CommenceRapport(erreur, 0);
    FinitRapport(erreur, 28003, source.pszGetNom());
    return false;
  }
  if (nReste < 0 || !m_fichier.bPositionne(m_nTaille, 0) || !source.bCopieVers(&m_fichier, nReste)) {
    return bEchec(source, m_fichier, erreur);
  }
  bloc = {m_nTaille, static_cast<uint32_t>(m_fichier.nGetPosition() - m_nTaille)};
  m_nTaille += bloc.nTaille;
  return true;
}

bool CDonneesKVL::bCopieVers(IXStream& cible, CXError& erreur) {
  return (m_fichier.bPositionne(0, 0) && m_fichier.bCopieVers(&cible, m_nTaille)) ||
         bEchec(cible, m_fichier, erreur);
}
