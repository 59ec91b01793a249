#include "project/description/elements/References.h"

#include <new>

#include "foundation/streams/paths/Chemins.h"
#include "foundation/system/Systeme.h"
#include "platform/formats.h"

namespace {

/// The text with the number at its end, or with 0, raised by one.
CXSz NomSuivant(const CXSz& szNom) {
  const std::string_view nom = szNom.Vue();
  size_t nDebut = nom.size();
  while (nDebut && platform::is_digit(nom[nDebut - 1])) --nDebut;
  const int64_t nNumero = platform::text_to_integer(szNom.psz() + nDebut);
  if (nNumero >= INT32_MAX) return CXSz::Formatee("%s_1", szNom.psz());
  return CXSz::Formatee("%.*s%d", static_cast<int>(nDebut), szNom.psz(), static_cast<int>(nNumero) + 1);
}

}  // namespace

bool CTableReferences::ClesFichier::bEgales(const CXSz& a, const CXSz& b) {
  return bMemeChemin(a.Vue(), b.Vue());
}

void CTableReferences::Indexe(const CReferenceElement& reference) {
  if (!m_fichiers.bAjoute(reference.szFichier, true) || !m_noms.bAjoute(reference.szNom, true))
    throw std::bad_alloc();
}

bool CTableReferences::bAjouteReference(CReferenceElement reference, int32_t nPosition) {
  if (m_fichiers.pCherche(reference.szFichier)) return false;
  while (m_noms.pCherche(reference.szNom)) {
    reference.szNom = NomSuivant(reference.szNom);
    reference.nValeurRef = 1;
    reference.nValeurRef2 = 0;
    reference.nValeurRef3 = 1;
    nPosition = -1;
  }
  if (!reference.llIdentifiant) reference.llIdentifiant = nGenereIdentifiantUnique();
  Indexe(reference);
  m_tabReferences.insert(nPosition < 0 ? m_tabReferences.end() : m_tabReferences.begin() + nPosition,
                         std::move(reference));
  return true;
}

void CTableReferences::ChangeChemins(const std::function<void(CXSz&)>& change) {
  m_fichiers.Vide();
  m_noms.Vide();
  for (CReferenceElement& reference : m_tabReferences) {
    change(reference.szFichier);
    change(reference.szEmplacement);
    change(reference.szChemin);
    Indexe(reference);
  }
}
