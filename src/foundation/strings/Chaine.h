#pragma once

#include <cstdint>
#include <string_view>
#include <utility>

#include "kovalin/codes.h"

class CXAllocateurChaine;

/// What a block holds: bits of its kind word.
enum GenreChaine : uint32_t {
  GC_MARQUEUR = 1,  // ends with the end marker, 0xFF or 0xFFFF
  GC_ANSI = 2,
  GC_UNICODE = 4,
  GC_BUFFER = 8,
};

/// The words before the text of a block. The layout is shared with component modules.
struct SEnteteChaine {
  CXAllocateurChaine* pclAllocateur;
  uint32_t nGenre;
  int32_t nReferences;
  uint32_t nCapacite;  // bytes that fit before the two closing NUL bytes
  uint32_t nLongueur;  // in bytes
};
static_assert(sizeof(SEnteteChaine) == 20);

/// A text, a Unicode text or a byte buffer of the language: one pointer to a counted block, null when empty.
/// Copies share the block; a change first makes a shared block private. Lengths and positions are in bytes;
/// nSansLimite stands for "to the end".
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
  void AjouteReference() const;
  void Libere();
  static void __LibereBloc(char* pTexte);

  bool bEstVide() const { return nLongueur() == 0; }
  uint32_t nLongueur() const { return m_pTexte ? Entete().nLongueur : 0; }
  uint32_t nCapacite() const { return m_pTexte ? Entete().nCapacite : 0; }
  uint32_t nGenre() const { return m_pTexte ? Entete().nGenre : 0; }
  uint32_t nGetTailleOctets() const { return nLongueur() + 2; }
  const char* pszTexte() const { return m_pTexte ? m_pTexte : s_szVide; }
  const char16_t* pwszTexte() const { return reinterpret_cast<const char16_t*>(pszTexte()); }
  std::string_view Vue() const { return {pszTexte(), nLongueur()}; }
  char* pBloc() const { return m_pTexte; }  // null when empty; write only through a private block
  bool bPrivee() const;

  // Creation and assignment; each answers a CodeResultat.
  [[nodiscard]] int nAlloue(uint32_t nCapacite, const void* pSource = nullptr, uint32_t nOctets = 0);
  [[nodiscard]] int nInitPsz(const char* pszTexte);
  [[nodiscard]] int nInitBuffer(const void* pOctets, uint32_t nOctets);
  [[nodiscard]] int nSetBuffer(const void* pOctets, uint32_t nOctets);
  [[nodiscard]] int nAffecteSz(const char* pszTexte);
  [[nodiscard]] int nAffecteWsz(const char16_t* pwszTexte);
  void Affecte(const CXChaine& source, uint32_t nMaximum = nSansLimite);
  void __Tronque(uint32_t nOctets);
  [[nodiscard]] int nReserve(uint32_t nCapacite);  // also makes the block private
  void __CopieA(uint32_t nPosition, const void* pOctets, uint32_t nOctets);
  void SetTypeChaine(uint16_t wType);  // 16, 19 or 28
  void SetDrapeau(uint32_t nBits, bool bMis);
  void SetLongueur(uint32_t nOctets);  // of a private block, within its capacity; writes the closing NULs

  // Editing.
  [[nodiscard]] int nConcatene(const CXChaine& source);
  [[nodiscard]] static int nConcateneDans(CXChaine& premiere, const CXChaine& seconde, CXChaine& resultat,
                                          uint32_t nOptions);
  [[nodiscard]] int nAjouteBuffer(const void* pOctets, uint32_t nOctets);
  [[nodiscard]] int nAjouteAvecSeparateur(const CXChaine& separateur, const CXChaine* pclAjout,
                                          bool bPasSiVide);
  [[nodiscard]] int nComplete(uint32_t nOctets, char cRemplissage);
  [[nodiscard]] int nCompleteUnicode(uint32_t nUnites, char16_t cRemplissage);
  [[nodiscard]] int nMilieu(uint32_t nDebut, uint32_t nOctets, CXChaine& resultat) const;
  CXChaine Milieu(uint32_t nDebut, uint32_t nOctets) const;
  [[nodiscard]] int nTransfere(CXChaine& destination);  // hands the block over when it is private
  [[nodiscard]] int nAjouteMarqueur();

  // Search; -1 when not found.
  int32_t nCherche(const CXChaine& texte, uint32_t nDebut = 0) const;
  int32_t nChercheSz(const char* pszTexte, uint32_t nDebut = 0) const;
  int32_t nChercheArriere(const CXChaine& texte, uint32_t nDebut = nSansLimite) const;
  uint32_t nCompteOccurrencesSz(const char* pszTexte) const;

  // Byte comparison: -1, 0, 1.
  static int nCompareBinaire(const CXChaine& a, const CXChaine& b);
  static int nCompareDebutBinaire(const CXChaine& a, const CXChaine& b, uint32_t nOctets);
  static bool bCommenceParBinaire(const CXChaine& a, const CXChaine& debut);

 private:
  SEnteteChaine& Entete() const { return reinterpret_cast<SEnteteChaine*>(m_pTexte)[-1]; }

  static const char s_szVide[4];

  char* m_pTexte = nullptr;  // first text byte; the block's header lies before it
};
static_assert(sizeof(CXChaine) == 4);
