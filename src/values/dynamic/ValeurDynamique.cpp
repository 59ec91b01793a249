/*
 * A holder changes its type by having another class built in its own bytes, chosen from a table by
 * the low byte of the type code. Its operations then go through that object, and the base class
 * supplies the answers for an empty holder and the fallbacks for kinds that override little. Most
 * replacements are built in a second holder and exchanged in, because the source may belong to the
 * value that is going away. Saving writes the code, a size and the C form; reading takes them in
 * the same order and rebuilds the value through SetSauvee.
 */
#include "values/dynamic/ValeurDynamique.h"

#include "foundation/errors/texts/FicheTextes.h"
#include "foundation/serialisation/SerialBuffer.h"
#include "foundation/strings/Chaine.h"
#include "foundation/system/DescriptionPolice.h"
#include "values/conversion/Conversion.h"
#include "values/dynamic/Objets.h"
#include "values/dynamic/Textes.h"

namespace {

// Bits of the code that describe the value and not its type. Copies and conversions carry them
// over, nSetC clears them.
constexpr uint16_t kMarques = kTypeNull | kValeurMarquee;

using Constructeur = void (*)(void* pPlace);

template <class T>
void Construit(void* pPlace) {
  // A holder offers room for exactly one base object. Derived classes may therefore add no fields
  // and must keep their state in the content bytes.
  static_assert(sizeof(T) == sizeof(CValeurDynamiqueBase));
  new (pPlace) T;
}

constexpr auto gtabConstructeurs = [] {
  // Entries that stay null are types without a holder: SetType then leaves the holder empty and
  // nConvertit refuses.
  std::array<Constructeur, 256> tab{};
  tab[zqBooléen] = Construit<CPorteurBooleen>;
  tab[zqEntierSansSigne_1] = Construit<CPorteurEntier<uint8_t>>;
  tab[zqEntierSansSigne_2] = Construit<CPorteurEntier<uint16_t>>;
  tab[zqEntierSansSigne_4] = Construit<CPorteurEntier<uint32_t>>;
  tab[zqEntierSansSigne_8] = Construit<CPorteurEntier<uint64_t>>;
  tab[zqEntier_1] = Construit<CPorteurEntier<int8_t>>;
  tab[zqEntier_2] = Construit<CPorteurEntier<int16_t>>;
  tab[zqEntier_4] = tab[zqHandle] = Construit<CPorteurEntier<int32_t>>;
  tab[zqEntier_8] = Construit<CPorteurEntier<int64_t>>;
  tab[zqMonétaire] = Construit<CPorteurMonetaire>;
  tab[zqRéel_4] = Construit<CPorteurReel<float>>;
  tab[zqRéel_8] = Construit<CPorteurReel<double>>;
  tab[zqNumérique] = Construit<CPorteurNumerique>;
  // Stored as a signed 32-bit value, but its sign test always answers positive.
  tab[zqEntierSystème] = Construit<CPorteurEntier<int32_t, false>>;
  tab[zqChaîneUnicode] = Construit<CPorteurUnicode>;
  tab[zqCaractère] = Construit<CPorteurCaractere>;
  tab[zqTexteAnsi] = Construit<CPorteurTexteAnsi>;
  tab[zqChaîne] = Construit<CPorteurAnsi>;
  tab[zqDate] = Construit<CPorteurChiffres<8>>;
  tab[zqHeure] = Construit<CPorteurChiffres<9>>;
  // Eight plain bytes: copying and saving work, steps by one are refused by the base.
  tab[zqDateHeure] = tab[zqDurée] = Construit<CPorteurEnPlace<8>>;
  tab[zqBuffer] = Construit<CPorteurBuffer>;
  tab[zqBloc] = Construit<CPorteurBloc>;
  tab[zqMémoBinaire] = Construit<CPorteurReference<CXFicheTextes>>;
  tab[kObjetVariant] = Construit<CPorteurReference<IObjetCompteur>>;
  tab[zqPolice] = Construit<CPorteurReference<CXDescriptionPolice>>;
  tab[zqBlocPorteurs] = Construit<CPorteurListe>;
  tab[kInterface] = tab[zqTypeAvancé] = Construit<CPorteurInterface>;
  tab[zqTexteUnicode] = Construit<CPorteurTexteUnicode>;
  return tab;
}();

/// What a saved content must have at least to give a value.
uint32_t nTailleMinimale(const CValeurDynamique& porteur) {
  switch (porteur.nType()) {
    case zqBooléen:
    case zqChaîneUnicode:
    case zqTexteAnsi:
    case zqChaîne:
    case zqBuffer:
    case zqBloc:
    case zqTexteUnicode:
      // Texts and blocks may be empty, and a boolean fills missing bytes with zeros.
      return 0;
    case zqNumérique:
      // The native form is only a pointer, so the saved size has to be named here.
      return CPorteurNumerique::kTailleCompacte;
    default:
      uint32_t nTaille;
      // A 4-byte integer needs 4 bytes, a date 8. An empty holder has no native size and gets a
      // limit that practically no content reaches.
      return porteur->nGetTailleNative(nTaille) == CR_OK ? nTaille : UINT32_MAX;
  }
}

/// What a conversion leaves, whether it succeeded or not.
struct SResultatConversion {
  explicit SResultatConversion(uint16_t wType) : wType(wType) {}
  // Runs on each way out of nConvertit, so what the conversion left in tabDonnees is finished
  // after an error too. On success SetNative has taken the value by then.
  ~SResultatConversion() { FinConversion(tabDonnees, wType); }

  alignas(8) uint8_t tabDonnees[16] = {};
  uint16_t wType;
};

}  // namespace

void CValeurDynamiqueBase::Detruit(uint32_t) {
  // Builds an empty holder over this object. Derived classes must release their content before
  // they call this, and must not touch their fields afterwards.
  new (this) CValeurDynamiqueBase;
}
void CValeurDynamiqueBase::CopieVers(CValeurDynamique& cible) const {
  CopieMarques(cible);
}
int32_t CValeurDynamiqueBase::nGetTailleNative(uint32_t&) const {
  return CR_PORTEUR_VIDE;
}
int32_t CValeurDynamiqueBase::nGetAdresseNative(const void*&) const {
  return CR_PORTEUR_VIDE;
}
int32_t CValeurDynamiqueBase::nLitNative(void*) const {
  return CR_PORTEUR_VIDE;
}
int32_t CValeurDynamiqueBase::nGetTailleC(uint32_t&) const {
  return CR_PORTEUR_VIDE;
}
int32_t CValeurDynamiqueBase::nGetAdresseC(const void*&) const {
  return CR_PORTEUR_VIDE;
}
int32_t CValeurDynamiqueBase::nLitC(void*) const {
  return CR_PORTEUR_VIDE;
}
int32_t CValeurDynamiqueBase::nEcritC(const void* pSource, uint32_t) {
  return nEcritNative(pSource);
}
int32_t CValeurDynamiqueBase::nEcritNative(const void*) {
  // An empty holder accepts a write and ignores it.
  return CR_OK;
}
int32_t CValeurDynamiqueBase::nGetTexteA(const char*&) const {
  return CR_OPERATION_REFUSEE;
}
int32_t CValeurDynamiqueBase::nGetLongueur(uint32_t&) const {
  return CR_OPERATION_REFUSEE;
}
int32_t CValeurDynamiqueBase::bPositif() const {
  return 1;
}
int32_t CValeurDynamiqueBase::nGetTailleContenu(uint32_t& nTaille) const {
  return nGetTailleC(nTaille);
}
int32_t CValeurDynamiqueBase::nLitContenu(void* pDestination) const {
  return nLitC(pDestination);
}
int32_t CValeurDynamiqueBase::bIncremente() {
  // The answer can thus be an error code as well as the 1 that the number classes give when a
  // result does not fit.
  return CR_OPERATION_REFUSEE;
}
int32_t CValeurDynamiqueBase::bDecremente() {
  return CR_OPERATION_REFUSEE;
}
int32_t CValeurDynamiqueBase::nEcritTaille(const void* pSource, uint32_t) {
  return nEcrit(pSource);
}
int32_t CValeurDynamiqueBase::nEcrit(const void* pSource) {
  return nEcritNative(pSource);
}
int32_t CValeurDynamiqueBase::nEcritLargeTaille(const char16_t* pwszTexte, uint32_t) {
  return nEcritLarge(pwszTexte);
}
int32_t CValeurDynamiqueBase::nEcritLarge(const char16_t* pwszTexte) {
  return nEcritNative(pwszTexte);
}
int32_t CValeurDynamiqueBase::nEcritTaillePage(uint32_t, const void* pSource, uint32_t nTaille) {
  return nEcritTaille(pSource, nTaille);
}
int32_t CValeurDynamiqueBase::nEcritPage(uint32_t, const void* pSource) {
  return nEcrit(pSource);
}
// The wide writes fall back step by step: first the page is dropped, then the count, and at last
// nEcritNative gets the plain pointer. A class overrides the step at which it needs the
// information. The byte writes follow the same pattern.
int32_t CValeurDynamiqueBase::nEcritLargeTaillePage(uint32_t, const char16_t* pwszTexte, uint32_t nUnites) {
  return nEcritLargeTaille(pwszTexte, nUnites);
}
int32_t CValeurDynamiqueBase::nEcritLargePage(uint32_t, const char16_t* pwszTexte) {
  return nEcritLarge(pwszTexte);
}
int32_t CValeurDynamiqueBase::nEcritCopie(const void* pSource, uint32_t nTaille, uint32_t) {
  return nEcritC(pSource, nTaille);
}

void CValeurDynamiqueBase::CopieValeur(CValeurDynamique& cible, const void* pSource) const {
  // The type comes first, because it decides which class receives the write. The marks come last,
  // so that they hold whatever the write did to the code.
  cible.SetType(m_wCode);
  cible->nEcritNative(pSource);
  CopieMarques(cible);
}

void CValeurDynamiqueBase::CopieMarques(CValeurDynamique& cible) const {
  cible->m_wCode = (cible->m_wCode & ~kMarques) | (m_wCode & kMarques);
}

CValeurDynamique& CValeurDynamique::operator=(const CValeurDynamique& source) {
  if (&source == this) return *this;
  CValeurDynamique copie(source);  // first: the source may lie in a list that this holder owns
  // The old value moves into the local copy and is released with it at the end.
  Echange(copie);
  return *this;
}

void CValeurDynamique::SetType(uint16_t wCode) {
  // The whole code is compared, marks included, so a change of marks alone also empties the holder
  // and builds it again.
  if ((*this)->m_wCode == wCode) return;
  Vide();
  if (const Constructeur pfnConstruit = gtabConstructeurs[wCode & 0xFF]) {
    // The code is stored after the construction, which starts a new object over the old bytes.
    pfnConstruit(m_tabInterne);
    (*this)->m_wCode = wCode;
  }
}

void CValeurDynamique::Vide() {
  CValeurDynamique ancienne;
  // The holder is already empty when the old value is released at the end of the scope.
  Echange(ancienne);  // its release may run code that meets this holder
}

int32_t CValeurDynamique::nConvertit(uint16_t wCible) {
  if (nType() == wCible) return CR_OK;
  if (!gtabConstructeurs[wCible & 0xFF]) return CR_TYPES_REFUSES;
  SResultatConversion resultat(wCible);
  const int32_t nResultat =
      nConversionDepassementEx((*this)->m_tabContenu, nType(), resultat.tabDonnees, wCible, 1);
  // Codes below CR_MEMOIRE come with a usable value, which is stored; the code is still returned
  // at the end. From CR_MEMOIRE on the old value stays.
  if (nResultat >= CR_MEMOIRE) return nResultat;

  const void* pResultat = resultat.tabDonnees;
  // For these three the conversion leaves a pointer, and their nEcritNative wants the numeric or
  // text it points to. The others take the address of tabDonnees itself; strings read their block
  // pointer from there.
  if (wCible == zqNumérique || wCible == zqTexteAnsi || wCible == zqTexteUnicode)
    memcpy(&pResultat, resultat.tabDonnees, sizeof pResultat);
  // Read before SetNative, which puts in a holder with the bare code wCible.
  const uint16_t wMarques = (*this)->m_wCode & kMarques;
  SetNative(wCible, pResultat);
  (*this)->m_wCode |= wMarques;
  return nResultat;
}

void CValeurDynamique::SetNative(uint16_t wCode, const void* pSource) {
  // With an equal code the holder's own write deals with a source inside the old value. A marked
  // value does not equal the plain code, so it takes the way below and loses its marks.
  if ((*this)->m_wCode == wCode) {
    (*this)->nEcritNative(pSource);
    return;
  }
  CValeurDynamique nouvelle;  // the source may belong to the old value
  nouvelle.SetType(wCode);
  nouvelle->nEcritNative(pSource);
  Echange(nouvelle);
}

void CValeurDynamique::SetC(uint16_t wCode, const void* pSource, uint32_t nTaille) {
  CValeurDynamique nouvelle;
  nouvelle.SetType(wCode);
  nouvelle->nEcritC(pSource, nTaille);
  // Until here the old value is intact, so pSource may point into it.
  Echange(nouvelle);
}

int32_t CValeurDynamique::nSetC(const void* pSource, uint32_t nTaille) {
  const int32_t nResultat = (*this)->nEcritC(pSource, nTaille);
  (*this)->m_wCode &= static_cast<uint16_t>(~kMarques);
  return nResultat;
}

void CValeurDynamique::SetChaineUnicodeSz(const char16_t* pwszTexte) {
  SetC(zqChaîneUnicode, pwszTexte, pwszTexte ? std::char_traits<char16_t>::length(pwszTexte) * 2 : 0);
}

int32_t CValeurDynamique::nLitEntier(int32_t& nEntier) const {
  const CValeurDynamiqueBase& valeur = *operator->();
  // Refused types leave 0 in the result.
  nEntier = 0;
  // Compares the whole code, so a marked value is refused even when its type is listed. So are the
  // unsigned 4-byte and the 8-byte integers, whose values may not fit.
  switch (valeur.m_wCode) {
    case zqBooléen:
    case zqEntier_4:
    case zqEntierSystème:
      nEntier = valeur.Contenu<int32_t>();
      return CR_OK;
    case zqEntierSansSigne_1:
      nEntier = valeur.Contenu<uint8_t>();
      return CR_OK;
    case zqEntierSansSigne_2:
      nEntier = valeur.Contenu<uint16_t>();
      return CR_OK;
    case zqEntier_1:
      nEntier = valeur.Contenu<int8_t>();
      return CR_OK;
    case zqEntier_2:
      nEntier = valeur.Contenu<int16_t>();
      return CR_OK;
    default:
      return CR_OPERATION_REFUSEE;
  }
}

int32_t CValeurDynamique::nGetChaineSz(const char*& pszTexte) const {
  if (bNul()) return CR_VALEUR_MARQUEE;
  if ((*this)->m_wCode != zqTexteAnsi) return CR_OPERATION_REFUSEE;
  // The text still belongs to the holder and is valid until its next write. An empty holder of
  // this type gives an empty text, not null.
  return (*this)->nLitNative(&pszTexte);
}

bool CValeurDynamique::bSauvable(uint8_t nType) {
  // The listed types refer to objects or other holders, whose addresses mean nothing in a saved
  // record. Other types pass by default, so a new one that holds such references has to be added
  // here.
  switch (nType) {
    case zqMémoBinaire:
    case kObjetVariant:
    case zqPolice:
    case zqBlocPorteurs:
    case kInterface:
    case zqTypeAvancé:
      return false;
    default:
      return true;
  }
}

void CValeurDynamique::SetSauvee(uint16_t wCode, const void* pOctets, uint32_t nOctets) {
  CValeurDynamique nouvelle;
  // Other bits of a saved code are dropped; only the type and the marks come through.
  nouvelle.SetType(wCode & (kMarques | 0xFF));
  // Content that is too short is ignored, and the value stays as its constructor made it: three
  // bytes do not change a 4-byte integer. C texts of 16-bit units count characters, so 6 bytes are
  // passed as 3. A zqBloc keeps the address pOctets, so those bytes must outlive it.
  if (nOctets && bSauvable(nouvelle.nType()) && nOctets >= nTailleMinimale(nouvelle))
    nouvelle->nEcritC(pOctets, nouvelle.nType() == zqTexteUnicode ? nOctets / 2 : nOctets);
  Echange(nouvelle);
}

void CValeurDynamique::Serialise(CXSerialBuffer& buffer, uint8_t nTypeDonne) const {
  // A given type replaces only the type byte that is written. The content keeps the form of the
  // holder's own type.
  const uint8_t nTypeEcrit = nTypeDonne ? nTypeDonne : nType();
  buffer.__FluxEcritU16(((*this)->m_wCode & 0xFF00) | nTypeEcrit);
  // Type 0 has neither size nor content, and Deserialise stops at the same place.
  if (!nTypeEcrit) return;
  uint32_t nTaille = 0;
  const void* pDonnees = nullptr;
  uint8_t tabNumerique[CPorteurNumerique::kTailleCompacte];
  if (bSauvable(nType()) && bSauvable(nTypeEcrit) && (*this)->nGetTailleC(nTaille) == CR_OK) {
    // A numeric refuses to give an address, so its compact form is first written to the local
    // table.
    if (nType() != zqNumérique) {
      (*this)->nGetAdresseC(pDonnees);
    } else if ((*this)->nLitC(tabNumerique) == CR_OK) {
      pDonnees = tabNumerique;
    }
  }
  // The size may be set although no address was obtained. Without data it has to be 0, or a reader
  // would take the bytes that follow as content.
  if (!pDonnees) nTaille = 0;
  buffer.__FluxEcritU32(nTaille).Ecrit(pDonnees, nTaille);
}

void CValeurDynamique::Deserialise(CXSerialBuffer& buffer) {
  Vide();
  // Encoded content has to be decoded before the first field is read.
  if (buffer.bEncode()) buffer.Decode();
  uint16_t wCode;
  buffer.__FluxLitU16(wCode);
  if (!(wCode & 0xFF)) return;
  uint32_t nTaille;
  buffer.__FluxLitU32(nTaille);
  // A size of 100 with 40 bytes left is cut to 40, so the reading stays inside the buffer.
  nTaille = std::min(nTaille, buffer.nReste());
  const uint8_t* const pDonnees = buffer.pContenu() + buffer.nPosition();

  // Strings are stored with a closing NUL.
  const uint8_t nType = wCode & 0xFF;
  const bool bChaine = nType == zqChaîne || nType == zqChaîneUnicode;
  // AB is saved as 3 bytes and read as 2, a wide AB as 5 and 4. Counting the NUL would make it
  // part of a byte string. C texts need no such step, as their copy ends at the NUL.
  SetSauvee(wCode, pDonnees, bChaine && nTaille ? nTaille - 1 : nTaille);
  // Moves past the content even when SetSauvee did not use it, so that the next field is read from
  // its right place.
  buffer.SetPosition(buffer.nPosition() + nTaille);
}

void DynSetChaine(CValeurDynamique& valeur, const CXChaine& chaine) {
  // The address of chaine serves as the address of its block pointer, which nEcritNative reads.
  // The block is shared and counted, not copied.
  valeur.SetNative(zqChaîne, &chaine);
}
void DynSetChaine(CValeurDynamique& valeur, const char* pszTexte) {
  // Copies the characters, so the caller's text may go away afterwards. Null gives an empty
  // string.
  valeur.SetC(zqChaîne, pszTexte, pszTexte ? strlen(pszTexte) : 0);
}
void DynSetChaineRef(CValeurDynamique& valeur, const CXChaine& chaine) {
  // Shares the block without converting it, so chaine must already contain wide text.
  valeur.SetNative(zqChaîneUnicode, &chaine);
}
