#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "foundation/Interface.h"
#include "foundation/Operations.h"
#include "foundation/serialisation/SerialBuffer.h"

class CXBlocMemoire;
class CXTableau;

/// Gives a component module's text for a block; null: none.
struct IFournisseurTextes {
  virtual void Reserve0() = 0;
  virtual const char* pszGetTexte(uint32_t nBloc) = 0;  // 1

 protected:
  ~IFournisseurTextes() = default;
};

/// Receives the entries of a list; the text is null when a block has no further one.
struct IRecepteurTextes {
  virtual void Reserve0() = 0;
  virtual void Reserve1() = 0;
  virtual void RecoitTexte(uint32_t nBloc, const char* pszTexte) = 0;  // 2

 protected:
  ~IRecepteurTextes() = default;
};

/// Numbered blocks of numbered texts that a component module fills, has saved as compressed and scrambled
/// bytes, and loads back. One thread at a time. Operations that can fail answer 0.
class CXObjetListe : public IInterfaceModule {
 public:
  virtual void Detruit() { Destructeur(1); }  // 6
  /// 7: one empty block for each record of the source, whose first word is the block's number.
  virtual int32_t bInit(uint32_t nIdentite, uint32_t nIdentiteHaute, uint32_t nMot,
                        const CXTableau* ptabSource);
  virtual int32_t bAjouteTextes(int32_t nEntree, IFournisseurTextes* piFournisseur);  // 8: one to each block
  virtual int32_t Reserve9() { return 1; }
  /// 10, 13: a null key state stands for the built-in key.
  virtual int32_t bSauveBloc(uint32_t nBloc, CXBlocMemoire* pclOctets, const uint8_t* pEtatCle);
  virtual int32_t Vide();                       // 11
  virtual int32_t VideBis() { return Vide(); }  // 12
  virtual int32_t bChargeBloc(uint32_t nBloc, const CXBlocMemoire* pclOctets, const uint8_t* pEtatCle);
  virtual void nGetInfo(uint32_t* pnEntrees, uint32_t* pnIdentite);  // 14: of the first block; two words
  /// 15: hands over the next entry of each block; answers the number of the last one, -1 when there was none.
  virtual int32_t nParcourt(IRecepteurTextes* piRecepteur);
  virtual int32_t Reserve16() { return 1; }
  virtual void Destructeur(uint32_t nDrapeaux) { DetruitObjet(this, nDrapeaux); }  // 17

  CXObjetListe() = default;

 private:
  struct CXBlocTextes {
    void EcritEntree(int32_t nEntree, const char* pszTexte);
    const char* pszLitEntree(int32_t& nEntree);
    void Ecrit(CXSerialBuffer& buffer) const;
    bool bLit(CXSerialBuffer& buffer, uint32_t nVersion);

    uint32_t nIdentite;
    uint32_t nIdentiteHaute;
    uint32_t nNumero;
    uint32_t nMot;
    uint32_t nEntrees = 0;
    int32_t nPlusGrande = 0;
    CXSerialBuffer entrees;  // positioned at the next one to read
  };

  CXBlocTextes* pclCherche(uint32_t nBloc) const;
  CXBlocTextes& AjouteBloc(uint32_t nIdentite, uint32_t nIdentiteHaute, uint32_t nNumero, uint32_t nMot);

  uint32_t m_nIdentite = 0;
  uint32_t m_nIdentiteHaute = 0;
  std::vector<std::unique_ptr<CXBlocTextes>> m_tabBlocs;
};
