#pragma once

#include "foundation/ObjetPartage.h"
#include "foundation/Operations.h"
#include "foundation/containers/Tableau.h"
#include "foundation/containers/TableauTrie.h"
#include "foundation/strings/Sz.h"

class CLectureChamps;

/// How a project writes numbers, amounts, dates and sizes for one nation. Component modules and the functions
/// that format values read it through its operations.
class CParametresRegionaux final : public CObjetPartage {
 public:
  // Digits and orders are those of the system's number and currency formats.
  struct SNombre {
    uint32_t nChiffres = 0, nZeroInitial = 0, nGroupement = 0;
    CXSz szSigneNegatif, szSeparateurDecimal, szSeparateurMilliers;
    uint32_t nOrdreNegatif = 0;
    uint32_t bDefini = 0;
  };
  struct SMonetaire {
    uint32_t nChiffres = 0, nZeroInitial = 0, nGroupement = 0;
    CXSz szSeparateurDecimal, szSeparateurMilliers;
    uint32_t nOrdrePositif = 0, nOrdreNegatif = 0;
    CXSz szSymbole;
    uint32_t nValeur = 0;
    uint32_t bDefini = 0;
  };
  struct STextes {
    CXSz szTexte1, szTexte2;
    CXTableauTrie tabTextes;
    CXSz szTexte3;
    uint32_t bDefini = 0;
  };
  struct SDates {
    CXTableauTrie tabTextes1;
    CXSz szMasque;
    CXTableauTrie tabTextes2;
    CXSz szTexte;
    uint32_t nValeur = 1;
    CXSz szNomsJours, szNomsMois;  // separated by ";", from Monday and January on
    uint32_t bDefini = 0;
  };

  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }  // 0
  virtual uint32_t nGetVersion() { return 5; }                                  // 2
  virtual uint32_t nGetVersionCompatible() { return 1; }
  virtual uint32_t nGetNation() { return m_nNation; }
  virtual uint32_t nGetValeurNation1() { return m_nValeurNation1; }  // 5
  virtual uint32_t nGetValeurNation2() { return m_nValeurNation2; }
  virtual SNombre* pGetNombre() { return &m_nombre; }
  virtual SNombre* pGetNombreBis() { return &m_nombre; }
  virtual SMonetaire* pGetMonetaire() { return &m_monetaire; }
  virtual SMonetaire* pGetMonetaireBis() { return &m_monetaire; }  // 10
  virtual SMonetaire* pGetMonetaireTer() { return &m_monetaire; }
  virtual STextes* pGetTextes() { return &m_textes; }
  virtual STextes* pGetTextesBis() { return &m_textes; }
  virtual SDates* pGetDates() { return &m_dates; }
  virtual SDates* pGetDatesBis() { return &m_dates; }  // 15
  virtual uint32_t nGetValeur1() { return m_tabEntete[0]; }
  virtual uint32_t nGetValeur2() { return m_tabEntete[1]; }
  virtual uint32_t nGetValeur3() { return m_tabEntete[2]; }
  virtual uint32_t nGetValeur4() { return m_tabEntete[3]; }
  virtual uint32_t nGetValeur5() { return m_tabEntete[4]; }                    // 20
  virtual const char* pszGetUnitesTaille() { return m_szUnitesTaille.psz(); }  // five, separated by ";"
  virtual CXSz MasqueNombre(uint32_t nGroupes);                                // "+99 999"
  virtual CXSz MasqueMonetaire(uint32_t nGroupes);                             // "99 999 $;-99 999 $"
  virtual CXTableau* pGetValeurs() { return &m_tabValeurs; }
  virtual CXTableau* pGetValeursBis() { return &m_tabValeurs; }  // 25
  virtual void SetValeurNation1(uint32_t nValeur) { m_nValeurNation1 = nValeur; }
  virtual void SetUnitesTaille(const char* pszUnites) { m_szUnitesTaille.Affecte(pszUnites); }
  virtual void SetValeurNation2(uint32_t nValeur) { m_nValeurNation2 = nValeur; }
  virtual SNombre* pGetNombreTer() { return &m_nombre; }
  virtual STextes* pGetTextesTer() { return &m_textes; }  // 30
  virtual CXTableau* pGetValeursTer() { return &m_tabValeurs; }
  virtual SDates* pGetDatesTer() { return &m_dates; }
  /// Formats of "-", digits and "."; empty when the value is no number or the result too long.
  virtual CXSz FormateNombre(const char* pszValeur);
  virtual CXSz FormateMonetaire(const char* pszValeur);
  virtual void SetValeur1(uint32_t nValeur) { m_tabEntete[0] = nValeur; }  // 35
  virtual void SetValeur2(uint32_t nValeur) { m_tabEntete[1] = nValeur; }
  virtual void SetValeur3(uint32_t nValeur) { m_tabEntete[2] = nValeur; }
  virtual void SetValeur4(uint32_t nValeur) { m_tabEntete[3] = nValeur; }
  virtual void SetValeur5(uint32_t nValeur) { m_tabEntete[4] = nValeur; }
  virtual const char* pszSetTexte(CXSz* pszChamp, const char* pszTexte);  // 40: null when memory is short
  virtual void GetMasqueNombre(CXSz& szMasque, uint32_t nGroupes) { szMasque = MasqueNombre(nGroupes); }
  virtual void Reserve42() {}
  virtual void GetMasqueMonetaire(CXSz& szMasque, uint32_t nGroupes) { szMasque = MasqueMonetaire(nGroupes); }
  virtual void Vide() { VideGroupe(VG_TOUT); }
  virtual uint32_t nReserve45() { return 0; }
  virtual void Reserve46() {}
  virtual uint32_t nReserve47() { return 0; }

  enum Groupe : uint32_t { VG_TOUT, VG_NOMBRE, VG_MONETAIRE, VG_TEXTES, VG_DATES, VG_DATES_BIS, VG_TEXTE };
  void VideGroupe(uint32_t nGroupe);

  uint64_t llGetValeur() const { return m_llValeur; }
  void Lit(CLectureChamps& flux);

 private:
  uint32_t m_nNation = 0;
  uint32_t m_nValeurNation1 = 1, m_nValeurNation2 = 1;
  uint32_t m_tabEntete[5] = {};
  CXSz m_szUnitesTaille;
  SNombre m_nombre;
  SMonetaire m_monetaire;
  STextes m_textes;
  SDates m_dates;
  CXTableau m_tabValeurs;
  CXSz m_szTexte;
  uint64_t m_llValeur = 0;
};
