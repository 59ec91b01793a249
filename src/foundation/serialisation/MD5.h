#pragma once

#include <cstdint>

#include "foundation/Interface.h"
#include "foundation/Operations.h"

/// The MD5 digest, for names and fingerprints. Not for anything that must resist forgery.
class CXMD5 : public IInterfaceModule {
 public:
  virtual int32_t Release();                                   // 6
  virtual int32_t AddRef() { return ++m_nReferences; }         // 7
  virtual void Update(const void* pOctets, uint32_t nOctets);  // 8
  virtual void Final(uint8_t* pEmpreinte);                     // 9: 16 bytes; ready for the next message
  virtual int32_t Reset();                                     // 10

  CXMD5() { Reset(); }

 private:
  void Comprime(const uint8_t* pBloc);

  int32_t m_nReferences = 0;
  uint32_t m_tabEtat[4];
  uint64_t m_nOctets;
  uint8_t m_tabBloc[64];
};
