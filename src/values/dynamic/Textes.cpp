/*
 * Text holders come in two families: strings and buffers that share counted blocks with a length
 * in a header, and C texts that own a private block ending in a NUL. Writes first build the new
 * block and then swap it in, which lets a source lie inside the old text. Wide sources pass
 * through a code page when the holder stores bytes, and are copied as they are when it stores
 * 16-bit units. Single characters and the digits of dates and times stay inside the holder and
 * need no block.
 */
#include "values/dynamic/Textes.h"

#include <cstdlib>

#include "foundation/strings/Chaine.h"
#include "foundation/strings/Conversions.h"

namespace {

using Texte16 = std::char_traits<char16_t>;

uint32_t nLongueurLarge(const char16_t* pwszTexte) {
  // A null text counts as empty, which lets the unsized writes pass their source on unchecked.
  return pwszTexte ? Texte16::length(pwszTexte) : 0;
}

/// The first characters of a wide text, at most nPlace; answers how many.
uint32_t nConvertit(uint32_t nPage, const char16_t* pwszTexte, uint32_t nUnites, char* pszPlace,
                    uint32_t nPlace) {
  CXChaine texte;
  // At most nPlace units are converted. Codes below CR_MEMOIRE still leave a usable text; from
  // there on nothing is written and the answer is 0.
  if (nUnicodeVersChaineAnsi(texte, pwszTexte, std::min(nUnites, nPlace), nPage) >= CR_MEMOIRE) return 0;
  // The result can be shorter or longer than the number of units, so it is cut again to the room.
  // No NUL is added.
  nPlace = std::min(nPlace, texte.nLongueur());
  memcpy(pszPlace, texte.pszTexte(), nPlace);
  return nPlace;
}

/// Up to the NUL. Texts in saved records lie at odd addresses too.
template <class C>
uint32_t nLongueurBornee(const C* pszTexte, uint32_t nMaximum) {
  // With a maximum of 4, the characters A, B, NUL, C give 2; without a NUL the answer is the
  // maximum. A null text gives 0.
  uint32_t n = 0;
  for (C cCaractere; pszTexte && n < nMaximum; ++n) {
    memcpy(&cCaractere, pszTexte + n, sizeof cCaractere);
    if (!cCaractere) break;
  }
  return n;
}

/// A block with room for nPlace characters and a NUL; null when memory is short.
template <class C>
C* pszCopie(const C* pszTexte, uint32_t nCaracteres, uint32_t nPlace) {
  if (nPlace >= kTailleRefusee / sizeof(C)) return nullptr;
  // calloc fills the block with zeros, which provides the closing NUL and clears the room after
  // the copied characters. Callers keep nCaracteres at or below nPlace.
  auto* const pszResultat = static_cast<C*>(calloc(nPlace + 1, sizeof(C)));
  if (pszResultat && nCaracteres) memcpy(pszResultat, pszTexte, nCaracteres * sizeof(C));
  return pszResultat;
}

}  // namespace

void CPorteurChaine::Detruit(uint32_t nDrapeaux) {
  // An empty string takes the place of the content, so the block is released before the base
  // resets the holder.
  Remplace({});
  CValeurDynamiqueBase::Detruit(nDrapeaux);
}

std::string_view CPorteurChaine::Vue() const {
  auto* pTexte = Contenu<char*>();
  // The literal holds two NUL bytes, so that a reader of 16-bit units also finds a complete NUL.
  // The length of a real block comes from its header, so NULs inside the text are counted.
  if (!pTexte) return {"\0", 0};
  return {pTexte, SEnteteChaine::De(pTexte).nLongueur};
}

/// The block moves in; the old one is released last.
void CPorteurChaine::Remplace(CXChaine&& chaine) {
  auto* const pAncien = Contenu<char*>();
  SetContenu(chaine.pBloc());
  // The holder has taken over the block, so chaine must let go of it before its destructor runs.
  chaine.Init();
  if (pAncien) CXChaine::__LibereBloc(pAncien);
}

int32_t CPorteurChaine::nLitNative(void* pDestination) const {
  auto* const pTexte = Contenu<char*>();
  // The destination receives the pointer together with a reference of its own, which the receiver
  // has to release. What the destination held before is overwritten without being released.
  if (pTexte) AjouteReference(SEnteteChaine::De(pTexte).nReferences);
  memcpy(pDestination, &pTexte, sizeof pTexte);
  return CR_OK;
}

// One byte of the closing NULs belongs to the C form of texts, also of wide ones.
int32_t CPorteurChaine::nGetTailleC(uint32_t& nTaille) const {
  // The two letters AB give 3 as bytes, 5 as wide text and 2 as a buffer.
  nTaille = Vue().size() + (nType() != zqBuffer);
  return CR_OK;
}

int32_t CPorteurChaine::nGetAdresseC(const void*& pDonnees) const {
  pDonnees = Vue().data();
  return CR_OK;
}

int32_t CPorteurChaine::nLitC(void* pDestination) const {
  uint32_t nTaille;
  nGetTailleC(nTaille);
  memcpy(pDestination, Vue().data(), nTaille);
  return CR_OK;
}

int32_t CPorteurChaine::nEcritC(const void* pSource, uint32_t nTaille) {
  CXChaine chaine;
  const bool bBuffer = nType() == zqBuffer;
  // An odd size loses its last byte. This also turns the C size of a wide text back into its
  // content size: 5 becomes 4.
  if (nType() == zqChaîneUnicode) nTaille &= ~1u;
  // On an error the method leaves before Remplace, and the old text stays.
  if (const int nErreur = bBuffer ? chaine.nSetOctets(pSource, nTaille) : chaine.nSetBuffer(pSource, nTaille))
    return nErreur;
  chaine.SetTypeChaine(nType());
  Remplace(std::move(chaine));
  return CR_OK;
}

int32_t CPorteurChaine::nEcritNative(const void* pSource) {
  char* pTexte;
  // The source is the address of a block pointer, not the text. The block is shared and not
  // copied, and it is counted before the old one is released, so writing a holder's own block to
  // it does no harm.
  memcpy(&pTexte, pSource, sizeof pTexte);
  if (pTexte) AjouteReference(SEnteteChaine::De(pTexte).nReferences);
  auto* const pAncien = Contenu<char*>();
  SetContenu(pTexte);
  if (pAncien) CXChaine::__LibereBloc(pAncien);
  return CR_OK;
}

int32_t CPorteurChaine::nGetTailleContenu(uint32_t& nTaille) const {
  nTaille = Vue().size();
  return CR_OK;
}

int32_t CPorteurChaine::nLitContenu(void* pDestination) const {
  memcpy(pDestination, Vue().data(), Vue().size());
  return CR_OK;
}

int32_t CPorteurUnicode::nGetLongueur(uint32_t& nCaracteres) const {
  nCaracteres = Vue().size() / 2;
  return CR_OK;
}

int32_t CPorteurUnicode::nEcritLargeTaille(const char16_t* pwszTexte, uint32_t nUnites) {
  // Three units become six bytes, the measure that nEcritC expects.
  return nEcritC(pwszTexte, nUnites * 2);
}

int32_t CPorteurUnicode::nEcritLarge(const char16_t* pwszTexte) {
  return nEcritLargeTaille(pwszTexte, nLongueurLarge(pwszTexte));
}

int32_t CPorteurAnsi::nGetTexteA(const char*& pszTexte) const {
  pszTexte = Vue().data();
  return CR_OK;
}

int32_t CPorteurAnsi::nGetLongueur(uint32_t& nCaracteres) const {
  // Counts up to the first NUL, unlike nGetTailleContenu: for A, NUL, B this gives 1 and the
  // content size is 3.
  nCaracteres = strlen(Vue().data());
  return CR_OK;
}

int32_t CPorteurAnsi::nEcritLargeTaille(const char16_t* pwszTexte, uint32_t nUnites) {
  return nEcritLargeTaillePage(kPageOccidentale, pwszTexte, nUnites);
}

int32_t CPorteurAnsi::nEcritLarge(const char16_t* pwszTexte) {
  return nEcritLargePage(kPageOccidentale, pwszTexte);
}

int32_t CPorteurAnsi::nEcritLargeTaillePage(uint32_t nPage, const char16_t* pwszTexte, uint32_t nUnites) {
  CXChaine chaine;
  if (pwszTexte && nUnites && !pwszTexte[nUnites - 1]) --nUnites;  // some callers count the closing NUL
  // Any nonzero answer keeps the old text here, whereas nConvertit accepts the codes below
  // CR_MEMOIRE.
  if (const int nErreur = nUnicodeVersChaineAnsi(chaine, pwszTexte, nUnites, nPage)) return nErreur;
  Remplace(std::move(chaine));
  return CR_OK;
}

int32_t CPorteurAnsi::nEcritLargePage(uint32_t nPage, const char16_t* pwszTexte) {
  return nEcritLargeTaillePage(nPage, pwszTexte, nLongueurLarge(pwszTexte));
}

int32_t CPorteurBuffer::nEcritTaille(const void* pSource, uint32_t nTaille) {
  return nEcritC(pSource, nTaille);
}

int32_t CPorteurBuffer::nEcritLargeTaille(const char16_t* pwszTexte, uint32_t nUnites) {
  return nEcritC(pwszTexte, nUnites);
}

template <class C>
C* CPorteurTexteC<C>::DupliqueTaille(const C* pszSource, uint32_t nCaracteres) const {
  // The copy ends at the first NUL even if nCaracteres goes further. Nothing to copy gives null,
  // the stored form of an empty text.
  const uint32_t nCopies = nLongueurBornee(pszSource, nCaracteres);
  return nCopies ? pszCopie(pszSource, nCopies, nCopies) : nullptr;
}

template <class C>
C* CPorteurTexteC<C>::Duplique(const C* pszSource) const {
  return DupliqueTaille(pszSource, pszSource ? std::char_traits<C>::length(pszSource) : 0);
}

template <class C>
void CPorteurTexteC<C>::LibereTexte() {
  nRemplace(nullptr);
}

template <class C>
void CPorteurTexteC<C>::Detruit(uint32_t nDrapeaux) {
  LibereTexte();
  CValeurDynamiqueBase::Detruit(nDrapeaux);
}

template <class C>
const C* CPorteurTexteC<C>::pszTexte() const {
  // Static, because the address is given out and must remain valid after the return.
  static constexpr C kVide = 0;
  auto* const pszTexte = Contenu<C*>();
  return pszTexte ? pszTexte : &kVide;
}

// Takes over pszTexte, which must come from an allocation that free accepts. Null makes the holder
// empty. As the new text was built before the call, its source may have been the old one, which is
// freed only now.
template <class C>
int32_t CPorteurTexteC<C>::nRemplace(C* pszTexte) {
  auto* const pszAncien = Contenu<C*>();
  SetContenu(pszTexte);
  free(pszAncien);
  return CR_OK;
}

template <class C>
int32_t CPorteurTexteC<C>::nLitNative(void* pDestination) const {
  // Hands out the holder's own pointer, without a copy or a count. It is valid until the next
  // write, and the receiver must not free it.
  const C* const psz = pszTexte();
  memcpy(pDestination, &psz, sizeof psz);
  return CR_OK;
}

template <class C>
int32_t CPorteurTexteC<C>::nGetTailleC(uint32_t& nTaille) const {
  // In bytes with the NUL: a wide AB gives 6. nEcritC counts characters instead, so this size
  // cannot be passed to it for wide texts.
  nTaille = (nLongueur() + 1) * sizeof(C);
  return CR_OK;
}

template <class C>
int32_t CPorteurTexteC<C>::nGetAdresseC(const void*& pDonnees) const {
  pDonnees = pszTexte();
  return CR_OK;
}

template <class C>
int32_t CPorteurTexteC<C>::nLitC(void* pDestination) const {
  memcpy(pDestination, pszTexte(), (nLongueur() + 1) * sizeof(C));
  return CR_OK;
}

template <class C>
int32_t CPorteurTexteC<C>::nEcritC(const void* pSource, uint32_t nTaille) {
  return nRemplace(DupliqueTaille(static_cast<const C*>(pSource), nTaille));
}

template <class C>
int32_t CPorteurTexteC<C>::nEcritNative(const void* pSource) {
  return nRemplace(Duplique(static_cast<const C*>(pSource)));
}

template <class C>
int32_t CPorteurTexteC<C>::nGetLongueur(uint32_t& nCaracteres) const {
  nCaracteres = nLongueur();
  return CR_OK;
}

template <class C>
int32_t CPorteurTexteC<C>::nGetTailleContenu(uint32_t& nTaille) const {
  nTaille = nLongueur() * sizeof(C);
  return CR_OK;
}

template <class C>
int32_t CPorteurTexteC<C>::nLitContenu(void* pDestination) const {
  memcpy(pDestination, pszTexte(), nLongueur() * sizeof(C));
  return CR_OK;
}

template <class C>
int32_t CPorteurTexteC<C>::nEcritLargeTaille(const char16_t* pwszTexte, uint32_t nUnites) {
  return nEcritLargeTaillePage(kPageOccidentale, pwszTexte, nUnites);
}

template <class C>
int32_t CPorteurTexteC<C>::nEcritLarge(const char16_t* pwszTexte) {
  return nEcritLargePage(kPageOccidentale, pwszTexte);
}

template <class C>
int32_t CPorteurTexteC<C>::nEcritLargeTaillePage(uint32_t nPage, const char16_t* pwszTexte,
                                                 uint32_t nUnites) {
  if constexpr (sizeof(C) == 2) {
    // Units and characters are the same here, so the page plays no part.
    return nEcritC(pwszTexte, nUnites);
  } else {
    char* pszResultat = nullptr;
    int32_t nOctets;
    // Without a text or units no conversion is made and the holder becomes empty. Otherwise the
    // converted block passes into the holder, which later frees it.
    if (pwszTexte && nUnites) bUnicodeVersAnsiAlloue(nPage, pwszTexte, nUnites, pszResultat, nOctets);
    return nRemplace(pszResultat);
  }
}

template <class C>
int32_t CPorteurTexteC<C>::nEcritLargePage(uint32_t nPage, const char16_t* pwszTexte) {
  return nEcritLargeTaillePage(nPage, pwszTexte, nLongueurLarge(pwszTexte));
}

template <class C>
int32_t CPorteurTexteC<C>::nEcritCopie(const void* pSource, uint32_t nTaille, uint32_t nOptions) {
  if (!(nOptions & 2)) return nEcritC(pSource, nTaille);
  const C* const pszSource = static_cast<const C*>(pSource);
  // Bit 2 asks for a block with room for nTaille characters, whatever the length of the source. AB
  // with nTaille 10 gives 11 characters, of which two are copied and the rest are zero; the plain
  // write would give three. An empty source also gets a block instead of null.
  return nRemplace(pszCopie(pszSource, nLongueurBornee(pszSource, nTaille), nTaille));
}

// The template bodies are visible only here, so both character types have to be instantiated here.
template class CPorteurTexteC<char>;
template class CPorteurTexteC<char16_t>;

int32_t CPorteurTexteAnsi::nGetTexteA(const char*& psz) const {
  psz = pszTexte();
  return CR_OK;
}

int32_t CPorteurCaractere::nGetTexteA(const char*& pszTexte) const {
  pszTexte = reinterpret_cast<const char*>(m_tabContenu);
  return CR_OK;
}

int32_t CPorteurCaractere::nGetLongueur(uint32_t& nCaracteres) const {
  // Does not look at the content: a stored NUL counts as one character too.
  nCaracteres = 1;
  return CR_OK;
}

int32_t CPorteurCaractere::nEcritLarge(const char16_t* pwszTexte) {
  return nEcritLargePage(kPageOccidentale, pwszTexte);
}

int32_t CPorteurCaractere::nEcritLargeTaillePage(uint32_t nPage, const char16_t* pwszTexte, uint32_t) {
  return nEcritLargePage(nPage, pwszTexte);
}

int32_t CPorteurCaractere::nEcritLargePage(uint32_t nPage, const char16_t* pwszTexte) {
  // Remains NUL when the conversion fails, so the old character never survives a write.
  char cCaractere = 0;
  nConvertit(nPage, pwszTexte, 1, &cCaractere, 1);
  SetContenu(cCaractere);
  return CR_OK;
}

// No date; midnight.
template <uint32_t nChiffres>
CPorteurChiffres<nChiffres>::CPorteurChiffres() {
  // A time starts as nine characters '0', not as zero bytes. A date is left as the base classes
  // made it.
  if (nChiffres == 9) memset(this->m_tabContenu, '0', nChiffres);
}

template <uint32_t nChiffres>
int32_t CPorteurChiffres<nChiffres>::nGetTailleC(uint32_t& nTaille) const {
  nTaille = nChiffres + 1;
  return CR_OK;
}

template <uint32_t nChiffres>
int32_t CPorteurChiffres<nChiffres>::nLitC(void* pDestination) const {
  memcpy(pDestination, this->m_tabContenu, nChiffres + 1);
  return CR_OK;
}

template <uint32_t nChiffres>
int32_t CPorteurChiffres<nChiffres>::nGetTexteA(const char*& pszTexte) const {
  pszTexte = reinterpret_cast<const char*>(this->m_tabContenu);
  return CR_OK;
}

template <uint32_t nChiffres>
int32_t CPorteurChiffres<nChiffres>::nGetTailleContenu(uint32_t& nTaille) const {
  // A time can hold fewer digits: 1230 followed by NULs gives 4. A date answers 8 whatever it
  // contains.
  nTaille = nChiffres == 9 ? strlen(reinterpret_cast<const char*>(this->m_tabContenu)) : nChiffres;
  return CR_OK;
}

template <uint32_t nChiffres>
int32_t CPorteurChiffres<nChiffres>::nLitContenu(void* pDestination) const {
  uint32_t nTaille;
  nGetTailleContenu(nTaille);
  memcpy(pDestination, this->m_tabContenu, nTaille);
  return CR_OK;
}

template <uint32_t nChiffres>
int32_t CPorteurChiffres<nChiffres>::nEcritLarge(const char16_t* pwszTexte) {
  // The zeros clear what a short text does not fill: 12 written to a time leaves two digits and
  // seven NULs. Digits beyond nChiffres are dropped, and the byte after them is not touched.
  char tabTexte[nChiffres] = {};
  nConvertit(kPageOccidentale, pwszTexte, nLongueurLarge(pwszTexte), tabTexte, nChiffres);
  return this->nEcritNative(tabTexte);
}

template class CPorteurChiffres<8>;
template class CPorteurChiffres<9>;
