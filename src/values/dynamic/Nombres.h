/*
 * Values that fit inside a holder are stored in its content bytes, so reading and writing come
 * down to copying a fixed number of bytes. The base template answers native and C requests alike,
 * and the number classes add a sign test and steps by one. A step reads the content into a typed
 * value, computes and stores the result, and answers nonzero when that result did not fit.
 */
#pragma once

#include <cmath>
#include <limits>
#include <type_traits>

#include "values/dynamic/ValeurDynamique.h"
#include "values/numbers/Monetaire.h"

// The values that holders carry in place. Their native form is the C form too.

/// nOctets of data without further operations: durations, date-times.
template <uint32_t nOctets>
class CPorteurEnPlace : public CValeurDynamiqueBase {
 public:
  void CopieVers(CValeurDynamique& cible) const override { CopieValeur(cible, m_tabContenu); }
  int32_t nGetTailleNative(uint32_t& nTaille) const override {
    nTaille = nOctets;
    return CR_OK;
  }
  int32_t nGetAdresseNative(const void*& pDonnees) const override {
    pDonnees = m_tabContenu;
    return CR_OK;
  }
  int32_t nLitNative(void* pDestination) const override {
    memcpy(pDestination, m_tabContenu, nOctets);
    return CR_OK;
  }
  int32_t nGetTailleC(uint32_t& nTaille) const override { return nGetTailleNative(nTaille); }
  int32_t nGetAdresseC(const void*& pDonnees) const override { return nGetAdresseNative(pDonnees); }
  int32_t nLitC(void* pDestination) const override { return nLitNative(pDestination); }
  int32_t nEcritNative(const void* pSource) override {
    memcpy(m_tabContenu, pSource, nOctets);
    return CR_OK;
  }
};

class CPorteurBooleen final : public CPorteurEnPlace<4> {
 public:
  int32_t nEcritC(const void* pSource, uint32_t nTaille) override {
    // Clearing first lets a shorter source leave zeros behind it: one byte of 1 gives 1, 0, 0, 0.
    // Longer sources are cut to four bytes.
    SetContenu(uint32_t{0});
    memcpy(m_tabContenu, pSource, std::min(nTaille, uint32_t{4}));
    return CR_OK;
  }
};

template <class T, bool bAvecSigne = std::is_signed_v<T>>
class CPorteurEntier final : public CPorteurEnPlace<sizeof(T)> {
 public:
  int32_t bPositif() const override { return !bAvecSigne || this->template Contenu<T>() >= 0; }
  int32_t bIncremente() override { return bAjoute(1); }
  int32_t bDecremente() override { return bAjoute(-1); }

 private:
  /// Signed 8-byte integers never leave their range, unsigned ones do above the signed range.
  int32_t bAjoute(int32_t nPas) {
    // The sum is made in unsigned 64 bits, where wrapping is defined. An uint8_t of 255 plus 1
    // gives 256 here and is stored as 0; the two differ, so the answer is 1 although the wrapped
    // value is already in place.
    const auto nSomme = static_cast<int64_t>(static_cast<uint64_t>(this->template Contenu<T>()) + nPas);
    this->SetContenu(static_cast<T>(nSomme));
    if constexpr (sizeof(T) == 8) {
      // An unsigned 0 stepped down has all its bits set, reads as -1 here and is reported.
      return std::is_unsigned_v<T> && nSomme < 0;
    } else {
      return nSomme != static_cast<T>(nSomme);
    }
  }
};

template <class T>
class CPorteurReel final : public CPorteurEnPlace<sizeof(T)> {
 public:
  int32_t bPositif() const override { return this->template Contenu<T>() >= 0; }
  int32_t bIncremente() override { return bAjoute(1); }
  int32_t bDecremente() override { return bAjoute(-1); }

 private:
  int32_t bAjoute(double rPas) {
    // Float sums are made in double and rounded on storing: 16777216 plus 1 goes back to 16777216.
    const double rSomme = this->template Contenu<T>() + rPas;
    this->SetContenu(static_cast<T>(rSomme));
    return sizeof(T) == 4 && std::abs(rSomme) > std::numeric_limits<float>::max();
  }
};

class CPorteurMonetaire final : public CPorteurEnPlace<sizeof(SMonetaire)> {
 public:
  int32_t bPositif() const override { return !Contenu<SMonetaire>().bNegatif(); }
  int32_t bIncremente() override { return bAvance(&SMonetaire::bIncremente); }
  int32_t bDecremente() override { return bAvance(&SMonetaire::bDecremente); }

 private:
  int32_t bAvance(bool (SMonetaire::*pfnPas)()) {
    auto stValeur = Contenu<SMonetaire>();
    // The step works on a copy, so a refused one leaves the stored amount as it was, unlike the
    // integers, which keep the wrapped value.
    if (!(stValeur.*pfnPas)()) return 1;
    SetContenu(stValeur);
    return 0;
  }
};
