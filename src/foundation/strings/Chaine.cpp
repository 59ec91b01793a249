/*
 * Keeps byte strings whose counted block is shared between copies until one of them changes. Text
 * and buffer operations meet in common bodies, and the form passed in decides whether two NUL
 * bytes are written behind the data. An edit gets a private block from nReserve or builds a new
 * one and swaps it in, then FixeLongueur records the length; CopieForme leaves that preparation to
 * its caller.
 */
#include "foundation/strings/Chaine.h"

#include <algorithm>

alignas(4) constinit const char CXChaine::s_szVide[4] = {};

CXChaine::CXChaine(const char* pszTexte) {
  static_cast<void>(nAffecteSz(pszTexte));
}

// The capacity is raised to nOctets so that the copy fits. A text without a source skips
// FixeLongueur and keeps the length that nAlloueBloc left.
int CXChaine::nAlloueForme(GenreChaine nForme, uint32_t nCapacite, const void* pSource, uint32_t nOctets) {
  nCapacite = std::max(nCapacite, nOctets);
  if (nCapacite == 0) return CR_OK;
  if (nCapacite >= kTailleRefusee) return CR_TAILLE;
  if (const int nErreur = gclAllocateurChaine.nAlloueBloc(&m_pTexte, nCapacite)) return nErreur;
  Entete().nGenre = nForme;
  if (pSource) memcpy(m_pTexte, pSource, nOctets);
  if (pSource || nForme == GC_BUFFER) FixeLongueur(nForme, nOctets);
  return CR_OK;
}

int CXChaine::nAffecteForme(GenreChaine nForme, const void* pOctets, uint32_t nOctets) {
  if (!pOctets || nOctets == 0) {
    Libere();
    return CR_OK;
  }
  // A block with other holders must not be written, so the bytes go into a new one. The swap waits
  // for success; nouvelle then releases the old block.
  if (!bPrivee()) {
    CXChaine nouvelle;
    const int nErreur = nouvelle.nAlloueForme(nForme, nOctets, pOctets, nOctets);
    if (!nErreur) std::swap(m_pTexte, nouvelle.m_pTexte);
    return nErreur;
  }
  // A source inside this text is no longer than the text, so nReserve does not move the block
  // under it; memmove copes with the overlap.
  if (const int nErreur = nReserve(nOctets)) return nErreur;
  memmove(m_pTexte, pOctets, nOctets);
  Entete().nGenre &= ~GC_MARQUEUR;
  FixeLongueur(nForme, nOctets);
  return CR_OK;
}

void CXChaine::AffecteDebutForme(GenreChaine nForme, const CXChaine& source, uint32_t nMaximum) {
  *this = nMaximum ? source : CXChaine();
  TronqueForme(nForme, nMaximum);
}

int CXChaine::nTransfereForme(GenreChaine nForme, CXChaine& destination) {
  if (!m_pTexte) return CR_OK;
  if (bPrivee()) {
    FixeLongueur(nForme, nLongueur());
    destination = std::move(*this);
    return CR_OK;
  }
  CXChaine copie = *this;
  const int nErreur = copie.nReserve(0);
  if (!nErreur) destination = std::move(copie);
  return nErreur;
}

void CXChaine::TronqueForme(GenreChaine nForme, uint32_t nOctets) {
  if (!m_pTexte || nOctets > nLongueur() || (nOctets == nLongueur() && nForme != GC_BUFFER)) return;
  // Other holders keep the full text: cutting a shared 6-byte text to 3 copies 3 bytes into a new
  // block. With nOctets 0 no block is made and the string becomes empty.
  if (!bPrivee()) {
    CXChaine debut;
    static_cast<void>(debut.nAlloueForme(nForme, nOctets, m_pTexte, nOctets));
    if (debut.m_pTexte) debut.Entete().nGenre = nGenre();
    *this = std::move(debut);
    if (!m_pTexte) return;
  }
  Entete().nGenre &= ~GC_MARQUEUR;
  FixeLongueur(nForme, nOctets);
}

int CXChaine::nReserve(uint32_t nCapacite) {
  if (nCapacite >= kTailleRefusee) return CR_TAILLE;
  if (!m_pTexte) return nAlloue(nCapacite);
  if (bPrivee()) {
    return nCapacite <= Entete().nCapacite ? CR_OK
                                           : Entete().pclAllocateur->nRealloueBloc(&m_pTexte, nCapacite);
  }
  CXChaine copie;
  // At least 1, because nAlloue makes no block for 0 and the header is written next. nAlloue
  // itself raises the capacity to the length, so a shared 5-byte text gets room for 5 even when
  // nCapacite is 0.
  const int nErreur = copie.nAlloue(std::max(nCapacite, 1u), m_pTexte, nLongueur());
  if (nErreur) return nErreur;
  copie.Entete().nGenre = nGenre();
  std::swap(m_pTexte, copie.m_pTexte);
  return CR_OK;
}

int CXChaine::nSetTailleOctets(uint32_t nOctets) {
  if (!m_pTexte) return nAlloueOctets(nOctets, nullptr, nOctets);
  const int nErreur = nReserve(nOctets);
  if (!nErreur) FixeLongueur(GC_BUFFER, nOctets);
  return nErreur;
}

// Checks neither room nor privacy. The length may shrink: 2 bytes copied to position 3 of a
// 10-byte text leave a length of 5.
void CXChaine::CopieForme(GenreChaine nForme, uint32_t nPosition, const void* pOctets, uint32_t nOctets) {
  if (!pOctets) return;
  memmove(m_pTexte + nPosition, pOctets, nOctets);
  FixeLongueur(nForme, nPosition + nOctets);
}

void CXChaine::SetTypeChaine(uint16_t wType) {
  uint32_t nType = 0;
  if (wType == zqChaîneUnicode) nType = GC_UNICODE;
  if (wType == zqChaîne) nType = GC_ANSI;
  if (wType == zqBuffer) nType = GC_BUFFER;
  if (nType) SetGenre((nGenre() & GC_MARQUEUR) | nType);
}

void CXChaine::SetDrapeau(uint32_t nBits, bool bMis) {
  SetGenre(bMis ? nGenre() | nBits : nGenre() & ~nBits);
}

// Comparing first spares a shared block a needless copy. If the copy fails, the old kind stays.
void CXChaine::SetGenre(uint32_t nGenre) {
  // Other strings may share the block and keep their kind.
  if (m_pTexte && nGenre != this->nGenre() && nReserve(0) == CR_OK) Entete().nGenre = nGenre;
}

int CXChaine::nAjouteForme(GenreChaine nForme, const void* pOctets, uint32_t nOctets) {
  if (nOctets == 0) return CR_OK;
  if (!m_pTexte) return nAlloueForme(nForme, nOctets, pOctets, pOctets ? nOctets : 0);
  const uint32_t nLongueur = this->nLongueur();
  // Written as a subtraction because nLongueur + nOctets could wrap in 32 bits.
  if (nOctets >= kTailleRefusee - nLongueur) return CR_TAILLE;
  // The bytes may be part of this text, which moves when it grows.
  const uintptr_t nPosition = reinterpret_cast<uintptr_t>(pOctets) - reinterpret_cast<uintptr_t>(m_pTexte);
  if (const int nErreur = nReserve(nLongueur + nOctets)) return nErreur;
  if (!pOctets) return CR_OK;
  // An address below the block wraps to a large nPosition and so counts as outside. Appending 2
  // bytes from offset 1 of "abcd" reads them from the block after its move and gives "abcdbc".
  memmove(m_pTexte + nLongueur, nPosition < nLongueur ? m_pTexte + nPosition : pOctets, nOctets);
  Entete().nGenre &= ~GC_MARQUEUR;
  FixeLongueur(nForme, nLongueur + nOctets);
  return CR_OK;
}

int CXChaine::nConcateneForme(GenreChaine nForme, const CXChaine& source) {
  if (!m_pTexte) {
    *this = source;
    return CR_OK;
  }
  if (source.bEstVide()) return CR_OK;
  // Read before the append, because source may be this string and nAjouteForme clears the bit.
  const uint32_t nMarqueur = source.nGenre() & GC_MARQUEUR;
  const int nErreur = nAjouteForme(nForme, source.pszTexte(), source.nLongueur());
  if (!nErreur) Entete().nGenre |= nMarqueur;
  return nErreur;
}

int CXChaine::nConcateneDansForme(GenreChaine nForme, CXChaine& premiere, const CXChaine& seconde,
                                  CXChaine& resultat, uint32_t nOptions) {
  // A private first operand is extended in place and handed over. Otherwise copie shares its
  // block, and the append gives copie a block of its own, so premiere keeps its text.
  const bool bConsomme = (nOptions & 1) && premiere.bPrivee();
  CXChaine copie = bConsomme ? CXChaine() : premiere;
  CXChaine& debut = bConsomme ? premiere : copie;
  const int nErreur = debut.nConcateneForme(nForme, seconde);
  if (!nErreur) resultat = std::move(debut);
  return nErreur;
}

int CXChaine::nAjouteAvecSeparateurForme(GenreChaine nForme, const CXChaine& separateur,
                                         const CXChaine* pclAjout, bool bPasSiVide) {
  const CXChaine ajout = pclAjout ? *pclAjout : CXChaine();  // it may be this string
  const uint32_t nLongueur = this->nLongueur();
  // With the separator "/", both "a" and "a/" joined to "b" give "a/b"; a null pclAjout turns "a"
  // into "a/".
  const bool bSansSeparateur = (bPasSiVide && nLongueur == 0) || Vue().ends_with(separateur.Vue()) ||
                               (pclAjout && (ajout.bEstVide() || ajout.Vue().starts_with(separateur.Vue())));
  int nErreur = bSansSeparateur ? CR_OK : nConcateneForme(nForme, separateur);
  if (nErreur) return nErreur;
  nErreur = nConcateneForme(nForme, ajout);
  // The separator may already have been added, so the text is cut back to its old length.
  if (nErreur) TronqueForme(nForme, nLongueur);
  return nErreur;
}

int CXChaine::nAjouteMarqueurForme(GenreChaine nForme, uint32_t nOctets) {
  const int nErreur = nAjouteForme(nForme, "\xFF\xFF", nOctets);
  if (!nErreur) Entete().nGenre = GC_MARQUEUR;
  return nErreur;
}

int CXChaine::nComplete(uint32_t nOctets, char cRemplissage) {
  const uint32_t nLongueur = this->nLongueur();
  if (nOctets <= nLongueur) {
    __Tronque(nOctets);
    return CR_OK;
  }
  if (const int nErreur = nReserve(nOctets)) return nErreur;
  memset(m_pTexte + nLongueur, cRemplissage, nOctets - nLongueur);
  Entete().nGenre &= ~GC_MARQUEUR;
  SetLongueur(nOctets);
  return CR_OK;
}

int CXChaine::nCompleteUnicode(uint32_t nUnites, char16_t cRemplissage) {
  if (nUnites >= kTailleRefusee / 2) return CR_TAILLE;
  const uint32_t nDebut = nLongueur() / 2;
  const bool bNouvelle = !m_pTexte;
  // This call counts bytes and pads with zeros; the fill below then writes whole units. Going from
  // 3 units to 5 grows 6 bytes to 10 and fills units 3 and 4.
  if (const int nErreur = nComplete(nUnites * 2, 0)) return nErreur;
  if (bNouvelle) SetTypeChaine(zqChaîneUnicode);
  char16_t* const pwszTexte = reinterpret_cast<char16_t*>(m_pTexte);
  if (nDebut < nUnites) std::fill(pwszTexte + nDebut, pwszTexte + nUnites, cRemplissage);
  return CR_OK;
}

int CXChaine::nMilieuForme(GenreChaine nForme, uint32_t nDebut, uint32_t nOctets, CXChaine& resultat) const {
  CXChaine partie;
  int nErreur = CR_OK;
  // A start at or behind the end gives an empty result and CR_OK. Subtracting avoids the wrap of
  // nDebut + nSansLimite: 5 bytes from position 7 of 10 give 3.
  if (nDebut < nLongueur()) {
    nErreur = partie.nAffecteForme(nForme, m_pTexte + nDebut, std::min(nOctets, nLongueur() - nDebut));
  }
  resultat = std::move(partie);
  return nErreur;
}

// The cast turns npos into -1. An empty search text is caught first, since find would report a
// match for it.
int32_t CXChaine::nCherche(const CXChaine& texte, uint32_t nDebut) const {
  return texte.bEstVide() ? -1 : static_cast<int32_t>(Vue().find(texte.Vue(), nDebut));
}

int32_t CXChaine::nChercheSz(const char* pszTexte, uint32_t nDebut) const {
  return *pszTexte ? static_cast<int32_t>(Vue().find(pszTexte, nDebut)) : -1;
}

int32_t CXChaine::nChercheArriere(const CXChaine& texte, uint32_t nDebut) const {
  return texte.bEstVide() ? -1 : static_cast<int32_t>(Vue().rfind(texte.Vue(), nDebut));
}

uint32_t CXChaine::nCompteOccurrencesSz(const char* pszTexte) const {
  const std::string_view texte = pszTexte;
  uint32_t nOccurrences = 0;
  // An empty text would match without moving n, and the loop would not end. Matches do not
  // overlap: "aa" occurs twice in "aaaa".
  if (texte.empty()) return 0;
  for (size_t n = 0; (n = Vue().find(texte, n)) != std::string_view::npos; n += texte.size()) ++nOccurrences;
  return nOccurrences;
}

int CXChaine::nCompareBinaire(const CXChaine& a, const CXChaine& b) {
  return nCompareDebutBinaire(a, b, nSansLimite);
}

int CXChaine::nCompareDebutBinaire(const CXChaine& a, const CXChaine& b, uint32_t nOctets) {
  // When one text begins the other, the shorter sorts first: "ab" comes before "abc", but equals
  // it with nOctets 2.
  const int nOrdre = a.Vue().substr(0, nOctets).compare(b.Vue().substr(0, nOctets));
  return (nOrdre > 0) - (nOrdre < 0);
}
