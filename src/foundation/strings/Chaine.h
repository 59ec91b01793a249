#pragma once

#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>
#include <utility>

#include "foundation/Partage.h"
#include "foundation/strings/Allocateur.h"
#include "kovalin/codes.h"

/// What a block holds: bits of its kind word.
enum GenreChaine : uint32_t {
  GC_MARQUEUR = 1,  // ends with the end marker, 0xFF or 0xFFFF
  GC_ANSI = 2,
  GC_UNICODE = 4,
  GC_BUFFER = 8,
  GC_TYPES = 14,
};

/// The words before the text of a block. The layout is shared with component modules.
struct SEnteteChaine {
  CXAllocateurChaine* pclAllocateur;
  uint32_t nGenre;
  int32_t nReferences;
  uint32_t nCapacite;  // bytes that fit before the two closing NUL bytes
  uint32_t nLongueur;  // in bytes

  static SEnteteChaine& De(char* pTexte) { return reinterpret_cast<SEnteteChaine*>(pTexte)[-1]; }
};
static_assert(sizeof(SEnteteChaine) == 20);

/// A text, a Unicode text or a byte buffer of the language: one pointer to a counted block, null when empty.
/// Copies share the block; a change first makes a shared block private. Lengths and positions are in bytes;
/// nSansLimite stands for "to the end". Sources may lie in the string that changes.
///
/// Text operations end the text with two NUL bytes. The operations named "Octets" are their forms for byte
/// buffers and write nothing behind the data. Results are a CodeResultat; a failed operation changes nothing.
class CXChaine {
 public:
  static constexpr uint32_t nSansLimite = 0xFFFFFFFF;

  CXChaine() = default;
  explicit CXChaine(const char* pszTexte);  // empty when memory is short
  CXChaine(const CXChaine& source) noexcept : m_pTexte(source.m_pTexte) { AjouteReference(); }
  CXChaine(CXChaine&& source) noexcept : m_pTexte(std::exchange(source.m_pTexte, nullptr)) {}
  CXChaine& operator=(CXChaine source) noexcept {
    std::swap(m_pTexte, source.m_pTexte);
    return *this;
  }
  ~CXChaine() { Libere(); }

  /// The string whose pointer lies at this place (value cells, storage of variables).
  static CXChaine& Dans(void* pPlace) { return *static_cast<CXChaine*>(pPlace); }
  static const CXChaine& Dans(const void* pPlace) { return *static_cast<const CXChaine*>(pPlace); }

  void Init() { m_pTexte = nullptr; }  // raw storage: releases nothing
  void AjouteReference() const {
    if (m_pTexte) ::AjouteReference(Entete().nReferences);
  }
  void Libere() {
    if (m_pTexte) __LibereBloc(std::exchange(m_pTexte, nullptr));
  }
  static void __LibereBloc(char* pTexte) {
    SEnteteChaine& entete = SEnteteChaine::De(pTexte);
    if (nRetireReference(entete.nReferences) == 0) entete.pclAllocateur->RendBloc(pTexte);
  }

  bool bEstVide() const { return nLongueur() == 0; }
  uint32_t nLongueur() const { return m_pTexte ? Entete().nLongueur : 0; }
  uint32_t nCapacite() const { return m_pTexte ? Entete().nCapacite : 0; }
  uint32_t nGenre() const { return m_pTexte ? Entete().nGenre : 0; }
  uint32_t nGetTailleOctets() const { return nLongueur() + 2; }
  const char* pszTexte() const { return m_pTexte ? m_pTexte : s_szVide; }
  const char16_t* pwszTexte() const { return reinterpret_cast<const char16_t*>(pszTexte()); }
  std::string_view Vue() const { return {pszTexte(), nLongueur()}; }
  char* pBloc() const { return m_pTexte; }  // null when empty; write only through a private block
  bool bPrivee() const { return m_pTexte && !bPartage(Entete().nReferences); }

  // Creation, for an empty string: what it held is not released. Capacity 0 does nothing. Without a source a
  // text has length 0 and a buffer the given length.
  [[nodiscard]] int nAlloue(uint32_t nCapacite, const void* pSource = nullptr, uint32_t nOctets = 0) {
    return nAlloueForme(GC_ANSI, nCapacite, pSource, nOctets);
  }
  [[nodiscard]] int nAlloueOctets(uint32_t nCapacite, const void* pSource, uint32_t nOctets) {
    return nAlloueForme(GC_BUFFER, nCapacite, pSource, nOctets);
  }
  [[nodiscard]] int nInitPsz(const char* pszTexte) { return Init(), nAffecteSz(pszTexte); }
  [[nodiscard]] int nInitBuffer(const void* pOctets, uint32_t nOctets) {
    return Init(), nSetBuffer(pOctets, nOctets);
  }
  [[nodiscard]] int nInitOctets(const void* pOctets, uint32_t nOctets) {
    return Init(), nSetOctets(pOctets, nOctets);
  }

  // Assignment. A private block keeps its kind.
  [[nodiscard]] int nSetBuffer(const void* pOctets, uint32_t nOctets) {
    return nAffecteForme(GC_ANSI, pOctets, nOctets);
  }
  [[nodiscard]] int nSetOctets(const void* pOctets, uint32_t nOctets) {
    return nAffecteForme(GC_BUFFER, pOctets, nOctets);
  }
  [[nodiscard]] int nAffecteSz(const char* pszTexte) {
    return nSetBuffer(pszTexte, pszTexte ? strlen(pszTexte) : 0);
  }
  [[nodiscard]] int nAffecteWsz(const char16_t* pwszTexte) {
    return nSetBuffer(pwszTexte, pwszTexte ? std::char_traits<char16_t>::length(pwszTexte) * 2 : 0);
  }
  void Affecte(const CXChaine& source, uint32_t nMaximum = nSansLimite) {
    AffecteDebutForme(GC_ANSI, source, nMaximum);
  }
  void AffecteLongueur(const CXChaine& source, uint32_t nMaximum = nSansLimite) {
    AffecteDebutForme(GC_BUFFER, source, nMaximum);
  }
  /// Into an empty string: hands a private block over, copies a shared one.
  [[nodiscard]] int nTransfere(CXChaine& destination) { return nTransfereForme(GC_ANSI, destination); }
  [[nodiscard]] int nTransfereOctets(CXChaine& destination) {
    return nTransfereForme(GC_BUFFER, destination);
  }

  // Length, room and kind.
  void __Tronque(uint32_t nOctets) { TronqueForme(GC_ANSI, nOctets); }  // empty when memory is short
  void __TronqueOctets(uint32_t nOctets) { TronqueForme(GC_BUFFER, nOctets); }
  [[nodiscard]] int nReserve(uint32_t nCapacite);        // also makes the block private
  [[nodiscard]] int nSetTailleOctets(uint32_t nOctets);  // new bytes are not initialised
  // For a private block with room enough. The text ends behind the bytes copied.
  void SetLongueur(uint32_t nOctets) { FixeLongueur(GC_ANSI, nOctets); }
  void __CopieA(uint32_t nPosition, const void* pOctets, uint32_t nOctets) {
    CopieForme(GC_ANSI, nPosition, pOctets, nOctets);
  }
  void __CopieOctets(uint32_t nPosition, const void* pOctets, uint32_t nOctets) {
    CopieForme(GC_BUFFER, nPosition, pOctets, nOctets);
  }
  void SetTypeChaine(uint16_t wType);  // 16, 19 or 28
  void SetDrapeau(uint32_t nBits, bool bMis);

  // Editing.
  [[nodiscard]] int nConcatene(const CXChaine& source) { return nConcateneForme(GC_ANSI, source); }
  [[nodiscard]] int nAjouteBuffer(const void* pOctets, uint32_t nOctets) {
    return pOctets ? nAjouteForme(GC_ANSI, pOctets, nOctets) : CR_OK;
  }
  [[nodiscard]] int nAjouteOctets(const void* pOctets, uint32_t nOctets) {  // null: only makes room
    return nAjouteForme(GC_BUFFER, pOctets, nOctets);
  }
  /// First and second into a result. Option 1: the first may be used up.
  [[nodiscard]] static int nConcateneDans(CXChaine& premiere, const CXChaine& seconde, CXChaine& resultat,
                                          uint32_t nOptions) {
    return nConcateneDansForme(GC_ANSI, premiere, seconde, resultat, nOptions);
  }
  [[nodiscard]] static int nConcateneOctetsDans(CXChaine& premiere, const CXChaine& seconde,
                                                CXChaine& resultat, uint32_t nOptions) {
    return nConcateneDansForme(GC_BUFFER, premiere, seconde, resultat, nOptions);
  }
  /// Exactly one separator between this text and the addition, like the "\" between folder and file.
  [[nodiscard]] int nAjouteAvecSeparateur(const CXChaine& separateur, const CXChaine* pclAjout,
                                          bool bPasSiVide) {
    return nAjouteAvecSeparateurForme(GC_ANSI, separateur, pclAjout, bPasSiVide);
  }
  [[nodiscard]] int nAjouteOctetsAvecSeparateur(const CXChaine& separateur, const CXChaine* pclAjout,
                                                bool bPasSiVide) {
    return nAjouteAvecSeparateurForme(GC_BUFFER, separateur, pclAjout, bPasSiVide);
  }
  [[nodiscard]] int nComplete(uint32_t nOctets, char cRemplissage);
  [[nodiscard]] int nCompleteUnicode(uint32_t nUnites, char16_t cRemplissage);
  /// The end marker alone becomes the kind of the block: set its type afterwards.
  [[nodiscard]] int nAjouteMarqueur() { return nAjouteMarqueurForme(GC_ANSI, 1); }
  [[nodiscard]] int nAjouteMarqueurOctets() { return nAjouteMarqueurForme(GC_BUFFER, 1); }
  [[nodiscard]] int nAjouteMarqueurUnicode() { return nAjouteMarqueurForme(GC_UNICODE, 2); }

  // Parts. A part of a text is ANSI until its type is set.
  [[nodiscard]] int nMilieu(uint32_t nDebut, uint32_t nOctets, CXChaine& resultat) const {
    return nMilieuForme(GC_ANSI, nDebut, nOctets, resultat);
  }
  [[nodiscard]] int nMilieuOctets(uint32_t nDebut, uint32_t nOctets, CXChaine& resultat) const {
    return nMilieuForme(GC_BUFFER, nDebut, nOctets, resultat);
  }
  CXChaine Milieu(uint32_t nDebut, uint32_t nOctets) const {  // empty when memory is short
    CXChaine partie;
    nMilieuForme(GC_ANSI, nDebut, nOctets, partie);
    return partie;
  }
  CXChaine MilieuOctets(uint32_t nDebut, uint32_t nOctets) const {
    CXChaine partie;
    nMilieuForme(GC_BUFFER, nDebut, nOctets, partie);
    return partie;
  }

  // Conversions between the kinds, in a code page. An end marker stays one, except in UTF-8 (page 65001).
  // The destination may be the source; it is empty after a failure.
  [[nodiscard]] static int nVersUnicode(CXChaine& destination, const CXChaine& source, uint32_t nPage);
  [[nodiscard]] static int nVersAnsi(CXChaine& destination, const CXChaine& source, uint32_t nPage,
                                     const char* pszDefaut = nullptr, bool* pbDefautUtilise = nullptr);
  [[nodiscard]] static int nVersOctets(CXChaine& destination, const CXChaine& source, uint32_t nPage,
                                       const char* pszDefaut = nullptr, bool* pbDefautUtilise = nullptr);
  [[nodiscard]] static int nVersUTF8(CXChaine& destination, const char* pszTexte, int32_t nOctets,
                                     uint32_t nPage);
  // New C texts in the other kind, in the current code page; the caller frees them. Null for an empty string.
  char16_t* pwszCopieUnicode() const;
  char* pszCopieAnsi() const;

  // Search; -1 when not found, and for an empty text.
  int32_t nCherche(const CXChaine& texte, uint32_t nDebut = 0) const;
  int32_t nChercheSz(const char* pszTexte, uint32_t nDebut = 0) const;
  int32_t nChercheArriere(const CXChaine& texte, uint32_t nDebut = nSansLimite) const;
  uint32_t nCompteOccurrencesSz(const char* pszTexte) const;

  // Comparison of unsigned bytes, for texts and buffers: -1, 0, 1.
  static int nCompareBinaire(const CXChaine& a, const CXChaine& b);
  static int nCompareDebutBinaire(const CXChaine& a, const CXChaine& b, uint32_t nOctets);
  static bool bCommenceParBinaire(const CXChaine& a, const CXChaine& debut) {
    return a.Vue().starts_with(debut.Vue());
  }

 private:
  SEnteteChaine& Entete() const { return SEnteteChaine::De(m_pTexte); }
  void FixeLongueur(GenreChaine nForme, uint32_t nOctets) {
    Entete().nLongueur = nOctets;
    if (nForme != GC_BUFFER) memset(m_pTexte + nOctets, 0, 2);
  }
  void SetGenre(uint32_t nGenre);

  // One body for texts and buffers.
  int nAlloueForme(GenreChaine nForme, uint32_t nCapacite, const void* pSource, uint32_t nOctets);
  int nAffecteForme(GenreChaine nForme, const void* pOctets, uint32_t nOctets);
  void AffecteDebutForme(GenreChaine nForme, const CXChaine& source, uint32_t nMaximum);
  int nTransfereForme(GenreChaine nForme, CXChaine& destination);
  void TronqueForme(GenreChaine nForme, uint32_t nOctets);
  void CopieForme(GenreChaine nForme, uint32_t nPosition, const void* pOctets, uint32_t nOctets);
  int nAjouteForme(GenreChaine nForme, const void* pOctets, uint32_t nOctets);
  int nConcateneForme(GenreChaine nForme, const CXChaine& source);
  static int nConcateneDansForme(GenreChaine nForme, CXChaine& premiere, const CXChaine& seconde,
                                 CXChaine& resultat, uint32_t nOptions);
  int nAjouteAvecSeparateurForme(GenreChaine nForme, const CXChaine& separateur, const CXChaine* pclAjout,
                                 bool bPasSiVide);
  int nAjouteMarqueurForme(GenreChaine nForme, uint32_t nOctets);
  int nMilieuForme(GenreChaine nForme, uint32_t nDebut, uint32_t nOctets, CXChaine& resultat) const;

  static const char s_szVide[4];

  char* m_pTexte = nullptr;  // first text byte; the block's header lies before it
};
static_assert(sizeof(CXChaine) == 4);
