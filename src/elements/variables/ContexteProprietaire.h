#pragma once

#include <cstdint>

class CVM;
class CXSz;

/// The window, page, control or other code element that a variable belongs to, as its descriptor tells it.
/// Here are the operations that variables use; those of the descriptors follow.
class IContexteProprietaire {
 public:
  virtual const char* pszGetNom() = 0;         // 0
  virtual const char* pszGetNomBis() = 0;      // 1
  virtual const char* pszGetNomComplet() = 0;  // 2: stays where it is, so its address tells owners apart
  virtual void CopieNom(CXSz* pszNom) = 0;     // 3
  virtual uint32_t nGetGenre() = 0;            // 4

  uint32_t m_nNumero = 0;
  CVM* m_pclVM = nullptr;

 protected:
  ~IContexteProprietaire() = default;
};
