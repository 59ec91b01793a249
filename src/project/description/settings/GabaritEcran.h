#pragma once

#include "foundation/ObjetPartage.h"
#include "foundation/Operations.h"
#include "foundation/strings/Sz.h"
#include "platform/ref.h"

class CLectureChamps;

/// The screen of the device for which the windows of a project are designed. The window module reads it
/// through its operations; it alone knows what the numbered values mean. Which of them can be changed depends
/// on the kind.
class CGabaritEcran final : public CObjetPartage {
 public:
  struct STaille {
    uint32_t nLargeur = 240, nHauteur = 320;
  };
  enum Genre : uint32_t { GE_IMAGE = 1, GE_SIMPLE, GE_ETENDU };

  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }  // 0
  virtual uint32_t nGetVersion() { return 5; }                                  // 2
  virtual void Reserve3() {}
  virtual uint32_t nGetGenre() { return m_nGenre; }
  virtual uint32_t nGetValeur8() { return m_tabValeurs[7]; }  // 5
  virtual void SetValeur8(uint32_t nValeur) { SetValeur(8, nValeur); }
  virtual uint32_t nGetHauteur2() { return m_nGenre == GE_IMAGE ? 0 : m_nHauteur2; }
  virtual void SetHauteur2(uint32_t nHauteur) { m_nHauteur2 = nHauteur; }
  virtual const STaille* pGetTaille() { return m_nDensite ? &m_stEchelle : &m_stTaille; }
  virtual void SetTaille(uint32_t nLargeur, uint32_t nHauteur);  // 10
  virtual const char* pszGetImage() { return m_szImage.psz(); }
  virtual void SetImage(const char* pszChemin);  // keeps its name only
  virtual uint32_t nGetValeurGabarit() { return m_nValeurGabarit; }
  virtual void SetValeurGabarit(uint32_t nValeur) { m_nValeurGabarit = nValeur; }
  virtual uint32_t nGetValeur1() { return m_tabValeurs[0]; }  // 15
  virtual void SetValeur1(uint32_t nValeur) { SetValeur(1, nValeur); }
  virtual uint32_t nGetValeur2() { return m_tabValeurs[1]; }
  virtual void SetValeur2(uint32_t nValeur) { SetValeur(2, nValeur); }
  virtual uint32_t nGetValeur3() { return m_tabValeurs[2]; }
  virtual void SetValeur3(uint32_t nValeur) { SetValeur(3, nValeur); }  // 20
  virtual uint32_t nGetValeur4() { return m_tabValeurs[3]; }
  virtual void SetValeur4(uint32_t nValeur) { SetValeur(4, nValeur); }
  virtual uint32_t nGetValeur6() { return m_tabValeurs[5]; }
  virtual void SetValeur6(uint32_t nValeur) { SetValeur(6, nValeur); }
  virtual uint32_t nGetValeur7() { return m_tabValeurs[6]; }  // 25
  virtual void SetValeur7(uint32_t nValeur) { SetValeur(7, nValeur); }
  virtual uint32_t nReserve27() { return 0; }
  virtual const char* pszGetImageDefaut();  // null: the kind has none
  virtual const char* pszGetNom() { return m_szNom.psz(); }
  virtual void SetNom(const char* pszNom) { m_szNom.Affecte(pszNom); }  // 30
  virtual void Reserve31() {}
  virtual void Reserve32() {}
  virtual uint32_t nGetHauteur1() { return m_nHauteur1; }
  virtual void SetHauteur1(uint32_t nHauteur) { m_nHauteur1 = nHauteur; }
  virtual uint32_t nGetCouleur1() { return m_nCouleur1; }  // 35; colours are 0x00BBGGRR
  virtual void SetCouleur1(uint32_t nCouleur) { m_nCouleur1 = nCouleur; }
  virtual uint32_t nGetCouleur2() { return m_nCouleur2; }
  virtual void SetCouleur2(uint32_t nCouleur) { m_nCouleur2 = nCouleur; }
  virtual uint32_t nGetValeur5() { return m_tabValeurs[4]; }
  virtual void SetValeur5(uint32_t nValeur) { SetValeur(5, nValeur); }  // 40
  virtual uint32_t nReserve41() { return 0; }
  virtual void Reserve42() {}
  virtual void SetDensite(uint32_t nDensite);  // 43
  virtual uint32_t nGetDensite() { return m_nDensite; }
  virtual const STaille* pGetTailleReelle() { return &m_stTaille; }  // 45: not scaled
  virtual void Lit(CLectureChamps& flux);
  virtual void Reserve47() {}

  uint64_t llGetValeurGabarit() const { return m_llValeurGabarit; }

  /// Null: no such kind.
  static platform::Ref<CGabaritEcran> pclCree(uint32_t nGenre);
  /// Null: a kind that this engine does not know.
  static platform::Ref<CGabaritEcran> pclLit(CLectureChamps& flux);

 private:
  explicit CGabaritEcran(uint32_t nGenre);
  void SetValeur(int nNumero, uint32_t nValeur);
  void MetAEchelle();

  CXSz m_szNom;
  uint32_t m_nGenre;
  uint32_t m_nValeurGabarit = 1;
  uint64_t m_llValeurGabarit = 0;
  uint32_t m_nHauteur1 = 26, m_nHauteur2 = 26;  // of two bars
  STaille m_stTaille;
  CXSz m_szImage;
  uint32_t m_nCouleur1 = 0xB05411, m_nCouleur2 = 0xCECECE;
  STaille m_stEchelle;
  uint32_t m_nDensite = 0;  // 0: the size is not scaled
  uint32_t m_tabValeurs[8] = {0, 1, 0, 26, 0xC4CEE4, 13, 0, 0};
};
