#pragma once

#include <cstdint>

class CVM;
class CXChaine;
class IObjetNatif;
class ISourceElement;
struct STypeVM;
namespace platform {
struct Variant;
}

/// A variable as other modules see it, at its end of their links.
class IExtremiteLiaison {
 public:
  virtual int32_t AddRef() = 0;                                                    // 0
  virtual int32_t Release() = 0;                                                   // 1
  virtual int32_t nReserve2() { return 0; }                                        // 2
  virtual int32_t nReserve3() { return 1; }                                        // 3
  virtual void Reserve4() {}                                                       // 4
  virtual void Reserve5() {}                                                       // 5
  virtual int32_t nReserve6() { return 1; }                                        // 6
  virtual int32_t nReserve7(uint32_t, uint32_t, uint32_t) { return 0; }            // 7
  virtual int32_t nReserve8(uint32_t, uint32_t, uint32_t, uint32_t) { return 0; }  // 8
  virtual void* pclGetObjetLiaison() = 0;                                          // 9
  virtual void VideLiaisons() = 0;                                                 // 10

 protected:
  ~IExtremiteLiaison() = default;
};

/// Makes what stands between elements and the objects of component modules. What is answered carries a
/// reference; null: none.
class IFabriqueElement {
 public:
  virtual uint32_t nGetVersion() { return 3; }                                             // 0
  virtual void* piEnveloppeObjet(IObjetNatif* piObjet) = 0;                                // 1
  virtual IExtremiteLiaison* piCreeExtremite(ISourceElement* piSource) = 0;                // 2
  virtual void* piGetObjetElement(void* piElement) = 0;                                    // 3
  virtual void* pclChercheIdentifiant(const char* pszIdentifiant, uint32_t nReserve) = 0;  // 4
  virtual CXChaine* RemplacePrefixe(CXChaine* pclResultat, const char* pszNom, const char* pszPrefixe,
                                    const char* pszRemplacement) = 0;  // 5

 protected:
  ~IFabriqueElement() = default;
};

// Set while the host runs.
/// A variable that was made from an argument of an automation call gives its value back to it.
inline void (*gpfnRendVariant)(platform::Variant& stVariant, const void* pStockage, const STypeVM& stType,
                               CVM* pclVM) = nullptr;
inline IFabriqueElement* gpiFabriqueElement = nullptr;
inline CVM* gpclVMPrincipale = nullptr;  // the host's own machine
