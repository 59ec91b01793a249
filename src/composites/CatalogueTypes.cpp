/*
 * Records in m_clErreur why a type or description can't be given; pclAbsente also supplies the
 * null that lookups answer.
 */
#include "composites/CatalogueTypes.h"

#include "host/VersionCode.h"

void CCatalogueTypes::SignaleTypeInconnu(uint16_t wCode, const char* pszNom) {
  constexpr int32_t kLieu = 8;
  SignaleCodeTropRecent(&m_clErreur, kNouveauType, wCode, kLieu);
  if (pszNom) m_clErreur.AjouteInfoDevTexte(pszNom);
}

CDescriptionType* CCatalogueTypes::pclAbsente(const char* pszOperation, const char* pszNom) {
  m_clErreur.SetErreur(1001);
  m_clErreur.AjouteInfoDevTexte(pszOperation);
  // Unlike in SignaleTypeInconnu, the name must not be null.
  if (*pszNom) m_clErreur.AjouteInfoDevTexte(pszNom);
  return nullptr;
}
