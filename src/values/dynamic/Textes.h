/*
 * Declares the holders for text, which give strings, buffers, C texts, single characters and digit
 * fields one set of operations. Strings and buffers inherit their sharing of counted blocks from
 * one base and differ mainly in how they count and accept wide text. C texts own their memory, and
 * the short fixed kinds live in the holder itself. Sizes need care: depending on the method they
 * are bytes or characters, with or without the closing NUL.
 */
#pragma once

#include <string_view>

#include "values/dynamic/Nombres.h"

// A declaration is enough, as the class appears here only in a reference parameter.
class CXChaine;

// Used by wide writes into byte texts when the caller names no page.
constexpr uint32_t kPageOccidentale = 1252;

/// A string (16, 19) or buffer (28) of the language: the pointer to its block.
class CPorteurChaine : public CPorteurEnPlace<4> {
 public:
  void Detruit(uint32_t nDrapeaux) override;
  // Adds a reference for the receiver, unlike the C texts, which lend their pointer.
  int32_t nLitNative(void* pDestination) const override;
  int32_t nGetTailleC(uint32_t& nTaille) const override;
  int32_t nGetAdresseC(const void*& pDonnees) const override;
  int32_t nLitC(void* pDestination) const override;
  int32_t nEcritC(const void* pSource, uint32_t nTaille) override;
  int32_t nEcritNative(const void* pSource) override;
  int32_t nGetTailleContenu(uint32_t& nTaille) const override;
  int32_t nLitContenu(void* pDestination) const override;

 protected:
  // The view points into the block and is valid only until the next write. Without a block it is
  // empty, but its address is not null.
  std::string_view Vue() const;
  // Leaves chaine without a block; the holder releases the one it had.
  void Remplace(CXChaine&& chaine);
};

// Lengths and wide counts are in 16-bit units, while the inherited sizes and nEcritC work in
// bytes.
class CPorteurUnicode final : public CPorteurChaine {
 public:
  int32_t nGetLongueur(uint32_t& nCaracteres) const override;
  int32_t nEcritLargeTaille(const char16_t* pwszTexte, uint32_t nUnites) override;
  int32_t nEcritLarge(const char16_t* pwszTexte) override;
};

// Wide text is converted to bytes on the way in, and a failed conversion leaves the old value. The
// unsized and pageless writes all end in nEcritLargeTaillePage.
class CPorteurAnsi final : public CPorteurChaine {
 public:
  int32_t nGetTexteA(const char*& pszTexte) const override;
  int32_t nGetLongueur(uint32_t& nCaracteres) const override;
  int32_t nEcritLargeTaille(const char16_t* pwszTexte, uint32_t nUnites) override;
  int32_t nEcritLarge(const char16_t* pwszTexte) override;
  int32_t nEcritLargeTaillePage(uint32_t nPage, const char16_t* pwszTexte, uint32_t nUnites) override;
  int32_t nEcritLargePage(uint32_t nPage, const char16_t* pwszTexte) override;
};

// Its C form has no closing NUL, so the size is exactly the stored bytes, and NULs among them are
// ordinary data.
class CPorteurBuffer final : public CPorteurChaine {
 public:
  int32_t nEcritTaille(const void* pSource, uint32_t nTaille) override;
  int32_t nEcritLargeTaille(const char16_t* pwszTexte, uint32_t nUnites) override;
};

/// A C text of its own (18 of bytes, 110 of 16-bit units); null when empty.
template <class C>
class CPorteurTexteC : public CPorteurEnPlace<4> {
 public:
  // The operation table goes on. The source may be null; the copy of an empty text is null.
  virtual C* DupliqueTaille(const C* pszSource, uint32_t nCaracteres) const;  // 26
  // The returned block belongs to the caller, who releases it with free or hands it to nRemplace.
  virtual C* Duplique(const C* pszSource) const;                              // 27
  // These three follow the operations of the base in the table, in this order. A virtual method
  // added before them would move their places.
  virtual void LibereTexte();                                                 // 28

  void Detruit(uint32_t nDrapeaux) override;
  // Passes the text and not the place of the pointer, since nEcritNative reads characters. Each
  // copy gets its own block.
  void CopieVers(CValeurDynamique& cible) const override { CopieValeur(cible, pszTexte()); }
  int32_t nLitNative(void* pDestination) const override;
  int32_t nGetTailleC(uint32_t& nTaille) const override;
  int32_t nGetAdresseC(const void*& pDonnees) const override;
  int32_t nLitC(void* pDestination) const override;
  // Stops early at a NUL, so a count that includes the closing one is fine. An empty source frees
  // the block and leaves null.
  int32_t nEcritC(const void* pSource, uint32_t nTaille) override;  // in characters
  int32_t nEcritNative(const void* pSource) override;
  int32_t nGetLongueur(uint32_t& nCaracteres) const override;
  int32_t nGetTailleContenu(uint32_t& nTaille) const override;
  int32_t nLitContenu(void* pDestination) const override;
  int32_t nEcritLargeTaille(const char16_t* pwszTexte, uint32_t nUnites) override;
  int32_t nEcritLarge(const char16_t* pwszTexte) override;
  int32_t nEcritLargeTaillePage(uint32_t nPage, const char16_t* pwszTexte, uint32_t nUnites) override;
  int32_t nEcritLargePage(uint32_t nPage, const char16_t* pwszTexte) override;
  int32_t nEcritCopie(const void* pSource, uint32_t nTaille, uint32_t nOptions) override;

 protected:
  const C* pszTexte() const;  // never null
  // Walks the text on each call, as no length is stored.
  uint32_t nLongueur() const { return std::char_traits<C>::length(pszTexte()); }
  int32_t nRemplace(C* pszTexte);
};

// Adds direct access to the bytes; the 16-bit kind keeps the refusal of the base.
class CPorteurTexteAnsi final : public CPorteurTexteC<char> {
 public:
  int32_t nGetTexteA(const char*& pszTexte) const override;
};
using CPorteurTexteUnicode = CPorteurTexteC<char16_t>;

/// One character and a NUL.
class CPorteurCaractere final : public CPorteurEnPlace<1> {
 public:
  // Points at the content itself, so the byte after the character has to stay 0 for the result to
  // be a C text.
  int32_t nGetTexteA(const char*& pszTexte) const override;
  int32_t nGetLongueur(uint32_t& nCaracteres) const override;
  int32_t nEcritLarge(const char16_t* pwszTexte) override;
  int32_t nEcritLargeTaillePage(uint32_t nPage, const char16_t* pwszTexte, uint32_t nUnites) override;
  int32_t nEcritLargePage(uint32_t nPage, const char16_t* pwszTexte) override;
};

/// The digits of a date (8) or time (9) and a NUL. The C form includes it.
template <uint32_t nChiffres>
class CPorteurChiffres final : public CPorteurEnPlace<nChiffres> {
 public:
  CPorteurChiffres();

  // The NUL belongs to the C form only: a date has 8 native bytes and 9 here, a time 9 and 10.
  // Writes cover the digits alone and leave the NUL in place.
  int32_t nGetTailleC(uint32_t& nTaille) const override;
  int32_t nLitC(void* pDestination) const override;
  int32_t nGetTexteA(const char*& pszTexte) const override;
  int32_t nGetTailleContenu(uint32_t& nTaille) const override;
  int32_t nLitContenu(void* pDestination) const override;
  int32_t nEcritLarge(const char16_t* pwszTexte) override;
};
