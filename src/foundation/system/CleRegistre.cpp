/*
 * Opens a settings key under the user's root and walks its sub-keys by index. Values are read from
 * the current key: the opened one at first, then the sub-key last reached.
 */
#include "foundation/system/CleRegistre.h"

#include <string>

bool CCleRegistre::bOuvre(const char* pszProduit, const char* pszVersion, const char* pszNom, bool bCree) {
  const std::string chemin = std::string("SOFTWARE\\Brevant\\") + pszProduit + '\\' + pszVersion +
                             "\\Common\\" + (*pszNom ? pszNom : "(empty)");
  m_courante = m_ouverte = platform::open_key(platform::user_root(), chemin.c_str(), bCree);
  m_nIndice = 0;
  return static_cast<bool>(m_ouverte);
}

void CCleRegistre::__FermeClesRegistre() {
  m_ouverte = m_courante = nullptr;
}

bool CCleRegistre::__bSousCleSuivante() {
  std::string nom;
  if (!m_ouverte || !platform::key_at(m_ouverte, m_nIndice, nom)) return false;
  m_courante = platform::open_key(m_ouverte, nom.c_str(), false);
  // A sub-key that cannot be opened also ends the walk, and the index stays on it.
  if (m_courante) ++m_nIndice;
  return static_cast<bool>(m_courante);
}

bool CCleRegistre::__bLitValeurDWORD(const char* pszNom, uint32_t& nValeur) const {
  uint32_t nType, nOctets = sizeof nValeur, nLue = 0;
  if (!m_courante || !platform::read_value(m_courante, pszNom, nType, &nLue, nOctets)) return false;
  // Set only on success, so the caller's default survives a failed read.
  nValeur = nLue;
  return true;
}
