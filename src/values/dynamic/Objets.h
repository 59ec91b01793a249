/*
 * These holders contain a pointer, or an address with a size or count, and differ in who owns what
 * lies behind it. The numeric owns an entry of a pool, the block borrows its bytes, the list owns
 * copies of its elements, and the reference holder shares a counted object. The owning ones
 * release their content in Detruit before the base turns the place into an empty holder. Copies
 * pass through the target's own write methods, so the rule of ownership is applied there too.
 */
#pragma once

#include "foundation/Partage.h"
#include "values/dynamic/Nombres.h"
#include "values/numbers/AllocateurNumerique.h"

/// A numeric of the pool; null when memory was short.
class CPorteurNumerique final : public CPorteurEnPlace<4> {
 public:
  CPorteurNumerique() { SetContenu(gclAllocateurNumerique.pclAlloue()); }

  void Detruit(uint32_t nDrapeaux) override {
    gclAllocateurNumerique.Libere(pclValeur());
    CValeurDynamiqueBase::Detruit(nDrapeaux);
  }
  // Passes the numeric itself and not the place of the pointer, because nEcritNative expects the
  // address of a CNumerique. The target copies the number into its own pool entry.
  void CopieVers(CValeurDynamique& cible) const override { CopieValeur(cible, pclValeur()); }
  int32_t nGetTailleC(uint32_t& nTaille) const override {
    nTaille = kTailleCompacte;
    return CR_OK;
  }
  // The compact form does not exist in memory until nLitC writes it, so there is no address to
  // give. Callers need a buffer of kTailleCompacte bytes.
  int32_t nGetAdresseC(const void*&) const override { return CR_OPERATION_REFUSEE; }
  int32_t nLitC(void* pDestination) const override {
    if (!pclValeur()) return CR_MEMOIRE;
    pclValeur()->EcritCompact(pDestination);
    return CR_OK;
  }
  int32_t nEcritC(const void* pSource, uint32_t) override {
    if (!pclValeur()) return CR_MEMOIRE;
    pclValeur()->LitCompact(pSource);
    return CR_OK;
  }
  int32_t nEcritNative(const void* pSource) override {
    if (!pclValeur() || !pSource) return CR_MEMOIRE;
    pclValeur()->Affecte(*static_cast<const CNumerique*>(pSource));
    return CR_OK;
  }
  // Without a numeric the answer is positive, as for holders that have no sign.
  int32_t bPositif() const override { return !pclValeur() || !pclValeur()->bEstNegatif(); }

  static constexpr uint32_t kTailleCompacte = 18;

 private:
  CNumerique* pclValeur() const { return Contenu<CNumerique*>(); }
};

/// Bytes that belong to someone else: address and size.
class CPorteurBloc final : public CPorteurEnPlace<8> {
 public:
  // Goes through nEcritC because the native write would set the size to 0. The copy refers to the
  // same bytes, which must outlive both holders.
  void CopieVers(CValeurDynamique& cible) const override {
    cible.SetType(m_wCode);
    cible->nEcritC(Contenu<void*>(), Contenu<uint32_t>(4));
    CopieMarques(cible);
  }
  int32_t nGetTailleC(uint32_t& nTaille) const override {
    nTaille = Contenu<uint32_t>(4);
    return CR_OK;
  }
  int32_t nGetAdresseC(const void*& pDonnees) const override {
    pDonnees = Contenu<void*>();
    return CR_OK;
  }
  int32_t nLitC(void* pDestination) const override {
    // With a size of 0 the address may be null, so it is not handed to memcpy.
    if (const uint32_t nTaille = Contenu<uint32_t>(4)) memcpy(pDestination, Contenu<void*>(), nTaille);
    return CR_OK;
  }
  int32_t nEcritC(const void* pSource, uint32_t nTaille) override {
    SetContenu(pSource);
    SetContenu(nTaille, 4);
    return CR_OK;
  }
  // A native source brings no size: the address is kept and the size becomes 0.
  int32_t nEcritNative(const void* pSource) override { return nEcritC(pSource, 0); }
  int32_t nEcritTaille(const void* pSource, uint32_t nTaille) override { return nEcritC(pSource, nTaille); }
  int32_t nEcritLargeTaille(const char16_t* pwszTexte, uint32_t nUnites) override {
    return nEcritC(pwszTexte, nUnites);
  }
};

/// An array of holders and their count.
class CPorteurListe final : public CPorteurEnPlace<8> {
 public:
  void Detruit(uint32_t nDrapeaux) override;
  void CopieVers(CValeurDynamique& cible) const override;
  int32_t nGetTailleC(uint32_t& nTaille) const override;  // their count
  int32_t nGetAdresseC(const void*& pDonnees) const override;
  int32_t nLitC(void*) const override { return CR_OPERATION_REFUSEE; }
  int32_t nEcritC(const void* pSource, uint32_t nNombre) override;
  // The source is a single holder, which becomes a list of one element.
  int32_t nEcritNative(const void* pSource) override { return nEcritC(pSource, 1); }
  int32_t nEcritTaille(const void* pSource, uint32_t nNombre) override { return nEcritC(pSource, nNombre); }
  int32_t nEcritLargeTaille(const char16_t* pwszTexte, uint32_t nNombre) override {
    return nEcritC(pwszTexte, nNombre);
  }

 private:
  CValeurDynamique* pclValeurs() const { return Contenu<CValeurDynamique*>(); }
  uint32_t nNombre() const { return Contenu<uint32_t>(4); }
};

/// Objects that a holder keeps a reference on: they count by their second word, or by their own operations.
class IObjetCompteur {
 public:
  // Both methods are reached through the operation table, so their order of declaration must stay.
  virtual void Detruit(uint32_t nDrapeaux) = 0;  // 0
  virtual int32_t Release() = 0;                 // 1
  void AjouteReference() { ::AjouteReference(m_nReferences); }

 protected:
  ~IObjetCompteur() = default;

  int32_t m_nReferences = 0;
};
class IObjetReference {
 public:
  virtual int32_t AddRef() = 0;   // 0
  virtual int32_t Release() = 0;  // 1
  void AjouteReference() { AddRef(); }

 protected:
  ~IObjetReference() = default;
};

// T must offer AjouteReference and Release. The holder accounts for exactly one reference while
// its pointer is not null.
template <class T>
class CPorteurReference : public CPorteurEnPlace<4> {
 public:
  void Detruit(uint32_t nDrapeaux) override {
    nEcritNative(nullptr);
    CValeurDynamiqueBase::Detruit(nDrapeaux);
  }
  void CopieVers(CValeurDynamique& cible) const override { CopieValeur(cible, pclObjet()); }
  int32_t nEcritNative(const void* pSource) override {
    T* const pclNouveau = static_cast<T*>(const_cast<void*>(pSource));
    // The new object is counted before the old one is released. If both are the same object with a
    // count of 1, it goes to 2 and back to 1; the other order would bring it to 0 while it is
    // still needed.
    if (pclNouveau) pclNouveau->AjouteReference();
    T* const pclAncien = pclObjet();
    SetContenu(pclNouveau);
    // The content already shows the new object here, so code run by this release does not find the
    // old pointer in the holder.
    if (pclAncien) pclAncien->Release();
    return CR_OK;
  }

 private:
  T* pclObjet() const { return Contenu<T*>(); }
};

/// Interfaces and native objects; their copies carry no marks.
class CPorteurInterface final : public CPorteurReference<IObjetReference> {
 public:
  void CopieVers(CValeurDynamique& cible) const override {
    CPorteurReference::CopieVers(cible);
    cible->m_wCode = nType();
  }
};
