#pragma once

#include <cstdint>

class CValeurDynamique;
class CVM;
class CXError;
struct SValeurVM;

/// One value for code outside the engine, which does not know its layout. Made on the stack for one call.
/// What the cell held before is not released. Booleans answer 1 or 0.
class CAccesseurValeur {
 public:
  explicit CAccesseurValeur(SValeurVM& valeur, CVM* pclVM = nullptr) : m_pclVM(pclVM), m_pclValeur(&valeur) {}

  // The operation table, shared with component modules. Codes may carry the null bit; the third and the
  // fourth argument are for the C forms.
  virtual int32_t bSetNatif(const void* pDonnees, uint16_t wCode, uint32_t nOptions, uint32_t nTaille,
                            CXError* pclErreur);  // 0
  virtual int32_t bGetNatif(void* pDestination, uint16_t wCode, uint32_t nOptions, uint32_t nTaille,
                            CXError* pclErreur);                                          // 1
  virtual void GetValeur(SValeurVM** ppclValeur, uint16_t* pwCode);                       // 2
  virtual int32_t bGetDynamique(CValeurDynamique* pclPorteur, CXError* pclErreur);        // 3
  virtual void SetEntier(int32_t nValeur);                                                // 4
  virtual void SetChaineSz(const char* pszTexte);                                         // 5
  virtual void SetBooleen(int32_t bValeur);                                               // 6
  virtual int32_t bSetDynamique(const CValeurDynamique* pclPorteur, CXError* pclErreur);  // 7
  virtual void SetObjet(void* piObjet);                                                   // 8

 protected:
  CVM* m_pclVM;  // in whose context the value lives, or null
  SValeurVM* m_pclValeur;
};
static_assert(sizeof(CAccesseurValeur) == 12);

/// What the texts of CAccesseurValeurTypeC ask for.
enum OptionTexteC : uint32_t {
  OT_COMPLETE = 1,      // filled up with spaces to the fixed length
  OT_SANS_ESPACES = 2,  // without those at the end
  OT_TAILLE_FIXE = 4,   // the size counts, not a NUL
  OT_UNICODE = 8,
  OT_DATE = 16,   // 8-bit texts that are read: empty, or a date
  OT_HEURE = 32,  // or a time
};

/// The same in the plain C forms of the types: one-byte booleans, texts in fixed buffers, counted bytes.
class CAccesseurValeurTypeC final : public CAccesseurValeur {
 public:
  using CAccesseurValeur::CAccesseurValeur;

  int32_t bSetNatif(const void* pDonnees, uint16_t wCode, uint32_t nOptions, uint32_t nTaille,
                    CXError* pclErreur) override;
  int32_t bGetNatif(void* pDestination, uint16_t wCode, uint32_t nOptions, uint32_t nTaille,
                    CXError* pclErreur) override;
};
