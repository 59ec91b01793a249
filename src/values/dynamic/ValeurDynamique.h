#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <new>
#include <utility>

#include "foundation/Partage.h"
#include "values/Types.h"

class CNumerique;
class CValeurDynamique;
class CXChaine;
class CXDescriptionPolice;
class CXFicheTextes;
class CXSerialBuffer;

/// The value inside a holder. This class stands for no value; each family of types has a class of its own,
/// built in its place. Data may lie at any address.
///
/// Answers are a CodeResultat: CR_PORTEUR_VIDE without a value, CR_OPERATION_REFUSEE for what a type cannot
/// do.
class CValeurDynamiqueBase {
 public:
  // The operation table, shared with component modules.
  virtual void Detruit(uint32_t nDrapeaux);                        // 0: back to no value; frees no storage
  virtual void CopieVers(CValeurDynamique& cible) const;           // 1
  virtual int32_t nGetTailleNative(uint32_t& nTaille) const;       // 2: of the data that types' setters take
  virtual int32_t nGetAdresseNative(const void*& pDonnees) const;  // 3
  virtual int32_t nLitNative(void* pDestination) const;            // 4
  virtual int32_t nGetTailleC(uint32_t& nTaille) const;            // 5: of the form for C code and streams
  virtual int32_t nGetAdresseC(const void*& pDonnees) const;       // 6
  virtual int32_t nLitC(void* pDestination) const;                 // 7
  virtual int32_t nEcritC(const void* pSource, uint32_t nTaille);  // 8
  virtual int32_t nEcritNative(const void* pSource);           // 9: C texts, numerics and objects themselves
  virtual int32_t nGetTexteA(const char*& pszTexte) const;     // 10
  virtual int32_t nGetLongueur(uint32_t& nCaracteres) const;   // 11
  virtual int32_t bPositif() const;                            // 12: also for 0
  virtual int32_t nGetTailleContenu(uint32_t& nTaille) const;  // 13: as C form, without closing NULs
  virtual int32_t nLitContenu(void* pDestination) const;       // 14
  virtual int32_t bIncremente();  // 15: 1 when it left the type's range; the new value is stored all the same
  virtual int32_t bDecremente();  // 16
  // Texts. Types that hold no wide text take it in code page 1252, or in the one given.
  virtual int32_t nEcritTaille(const void* pSource, uint32_t nTaille);                                 // 17
  virtual int32_t nEcrit(const void* pSource);                                                         // 18
  virtual int32_t nEcritLargeTaille(const char16_t* pwszTexte, uint32_t nUnites);                      // 19
  virtual int32_t nEcritLarge(const char16_t* pwszTexte);                                              // 20
  virtual int32_t nEcritTaillePage(uint32_t nPage, const void* pSource, uint32_t nTaille);             // 21
  virtual int32_t nEcritPage(uint32_t nPage, const void* pSource);                                     // 22
  virtual int32_t nEcritLargeTaillePage(uint32_t nPage, const char16_t* pwszTexte, uint32_t nUnites);  // 23
  virtual int32_t nEcritLargePage(uint32_t nPage, const char16_t* pwszTexte);                          // 24
  /// 25. Option 2: a C text gets a block of exactly that room, filled up with NULs.
  virtual int32_t nEcritCopie(const void* pSource, uint32_t nTaille, uint32_t nOptions);

  uint16_t m_wCode = 0;  // the type in the low byte, kTypeNull, kValeurMarquee

 protected:
  CValeurDynamiqueBase() = default;
  ~CValeurDynamiqueBase() = default;
  friend class CValeurDynamique;

  uint8_t nType() const { return static_cast<uint8_t>(m_wCode); }
  /// Makes the target a holder of this type with the data that nEcritNative takes, and with these marks.
  void CopieValeur(CValeurDynamique& cible, const void* pSource) const;
  void CopieMarques(CValeurDynamique& cible) const;

  template <class T>
  T Contenu(size_t nPosition = 0) const {
    T valeur;
    std::memcpy(&valeur, m_tabContenu + nPosition, sizeof valeur);
    return valeur;
  }
  template <class T>
  void SetContenu(T valeur, size_t nPosition = 0) {
    std::memcpy(m_tabContenu + nPosition, &valeur, sizeof valeur);
  }

  uint8_t m_tabContenu[10] = {};  // the value in place, or a pointer to it
};
static_assert(sizeof(CValeurDynamiqueBase) == 16);

/// A mark that copies and conversions carry along with a value; set only from outside.
constexpr uint16_t kValeurMarquee = 0x0400;

/// One value of a type that is known only at run time: arguments and results of outside calls, variants,
/// saved and displayed values. It owns its strings, texts and numerics and holds a reference on objects.
///
///     holder->nGetTexteA(pszTexte)
///
/// calls an operation of the value inside.
class CValeurDynamique {
 public:
  CValeurDynamique() { new (m_tabInterne) CValeurDynamiqueBase; }
  CValeurDynamique(const CValeurDynamique& source) : CValeurDynamique() { source->CopieVers(*this); }
  CValeurDynamique& operator=(const CValeurDynamique& source);
  ~CValeurDynamique() { (*this)->Detruit(0); }

  CValeurDynamiqueBase* operator->() {
    return std::launder(reinterpret_cast<CValeurDynamiqueBase*>(m_tabInterne));
  }
  const CValeurDynamiqueBase* operator->() const {
    return std::launder(reinterpret_cast<const CValeurDynamiqueBase*>(m_tabInterne));
  }

  uint8_t nType() const { return static_cast<uint8_t>((*this)->m_wCode); }  // 0: empty
  bool bVide() const { return nType() == 0; }
  bool bNul() const { return ((*this)->m_wCode & kTypeNull) != 0; }

  /// Gives the initial value of the type, but keeps the value of a holder that has exactly this code. Types
  /// that no holder can carry empty it.
  void SetType(uint16_t wCode);
  void Vide();
  /// A CodeResultat; from 100 on the holder is unchanged. The null mark stays.
  [[nodiscard]] int32_t nConvertit(uint16_t wCible);

  // Setters clear both marks. Objects get a reference.
  void SetBooleen(bool bValeur) { Set<int32_t>(zqBooléen, bValeur); }
  void SetEntierSansSigne4(uint32_t nValeur) { Set(zqEntierSansSigne_4, nValeur); }
  void SetEntierSansSigne8(uint64_t nValeur) { Set(zqEntierSansSigne_8, nValeur); }
  void SetEntier8(int64_t nValeur) { Set(zqEntier_8, nValeur); }
  void SetReel4(float rValeur) { Set(zqRéel_4, rValeur); }
  void SetReel8(double rValeur) { Set(zqRéel_8, rValeur); }
  void SetNumerique(const CNumerique& valeur) { SetNative(zqNumérique, &valeur); }
  void SetEntierSysteme(int32_t nValeur) { Set(zqEntierSystème, nValeur); }
  void SetCaractere(char cValeur) { Set(zqCaractère, cValeur); }
  void SetChaineSz(const char* pszTexte) { SetNative(zqTexteAnsi, pszTexte); }  // type 18
  void SetBuffer(const CXChaine& buffer) { SetNative(zqBuffer, &buffer); }      // shared
  void SetBufferTaille(const void* pOctets, uint32_t nOctets) { SetC(zqBuffer, pOctets, nOctets); }
  void SetChaineUnicodeSz(const char16_t* pwszTexte);
  void SetMemo(CXFicheTextes* pclMemo) { SetNative(zqMémoBinaire, pclMemo); }
  void SetPolice(CXDescriptionPolice* pclPolice) { SetNative(zqPolice, pclPolice); }
  void SetInterface(void* piInterface) { SetNative(kInterface, piInterface); }
  void SetObjet(void* piObjet) { SetNative(zqTypeAvancé, piObjet); }
  void SetNative(uint16_t wCode, const void* pSource);               // as nEcritNative
  void SetC(uint16_t wCode, const void* pSource, uint32_t nTaille);  // as nEcritC
  int32_t nSetC(const void* pSource, uint32_t nTaille);              // the same for the type that it has

  int32_t nLitEntier(int32_t& nEntier) const;         // only booleans and integers of at most 4 bytes
  int32_t nGetChaineSz(const char*& pszTexte) const;  // only type 18

  /// Whether a saved content can become a value of the type again; that of objects can't.
  static bool bSauvable(uint8_t nType);
  /// Takes over a saved content without closing NULs, marks included. Damaged ones give the initial value,
  /// and types that can't be saved an empty one. A block (29) refers to the bytes.
  void SetSauvee(uint16_t wCode, const void* pOctets, uint32_t nOctets);

  /// Modules that share a holder count in its header, and destroy it when they give the last reference back.
  void AjouteReference() { ::AjouteReference(m_nReferences); }

  /// A type other than 0 replaces the holder's own in the record.
  void Serialise(CXSerialBuffer& buffer, uint8_t nType = 0) const;
  /// Damaged records give the initial value of their type, or an empty holder. A block (29) refers to the
  /// bytes in the buffer.
  void Deserialise(CXSerialBuffer& buffer);

 private:
  template <class T>
  void Set(uint16_t wCode, T valeur) {
    SetNative(wCode, &valeur);
  }
  void Echange(CValeurDynamique& autre) { std::swap(m_tabInterne, autre.m_tabInterne); }

  int32_t m_nReferences = 0;
  alignas(CValeurDynamiqueBase) uint8_t m_tabInterne[sizeof(CValeurDynamiqueBase)];
};
static_assert(sizeof(CValeurDynamique) == 20);

// Results of built-in functions.
inline void DynSetEntier(CValeurDynamique& valeur, int32_t nEntier) {
  valeur.SetNative(zqEntier_4, &nEntier);
}
void DynSetChaine(CValeurDynamique& valeur, const CXChaine& chaine);     // type 19, shared
void DynSetChaine(CValeurDynamique& valeur, const char* pszTexte);       // type 19, copied
void DynSetChaineRef(CValeurDynamique& valeur, const CXChaine& chaine);  // type 16, shared
