#pragma once

#include <cstdint>

class CValeurDynamique;
class CVM;
class IObjetNatif;
class IWrapperObjet;

// The objects of component modules, and the engine's own object types, as values hold them. Operations
// without a name answer what those of the engine do. What is answered carries no reference, unless told.

// clang-format off
#define REPONSE(n, nReponse) virtual int32_t nReserve##n() { return nReponse; }

/// Any object of the language: a value of type 108.
class IObjetDynamique {
 public:
  virtual int32_t AddRef() = 0;                        // 0
  virtual int32_t Release() = 0;                       // 1
  virtual IObjetDynamique* piGetObjetPrincipal() = 0;  // 2: with a reference
  REPONSE(3, 1) REPONSE(4, 0) REPONSE(5, 0)
  virtual int32_t nGetGenreObjet() { return 5; }       // 6
  REPONSE(7, 0) REPONSE(8, 0) REPONSE(9, 0) REPONSE(10, 0)
  virtual IObjetNatif* piGetObjetNatif() = 0;          // 11: with a reference; null for other objects
  REPONSE(12, 0) REPONSE(13, 0) REPONSE(14, 0) REPONSE(15, 0) REPONSE(16, 0) REPONSE(17, 0) REPONSE(18, 0)
  REPONSE(19, 0) REPONSE(20, 0) REPONSE(21, 0) REPONSE(22, 0) REPONSE(23, 0) REPONSE(24, 0) REPONSE(25, 9)
  virtual int32_t bEstMemeObjet(IObjetDynamique* piAutre) = 0;  // 26
  REPONSE(27, 0) REPONSE(28, 0) REPONSE(29, 0) REPONSE(30, 0) REPONSE(31, 0) REPONSE(32, 0) REPONSE(33, 0)
  REPONSE(34, 0) REPONSE(35, 0) REPONSE(36, 0) REPONSE(37, 0) REPONSE(38, 0) REPONSE(39, 0)

 protected:
  ~IObjetDynamique() = default;
};

/// A native object: a value of type 111 outside the engine. Inside, the language holds its wrapper.
class IObjetNatif {
 public:
  /// Whether two objects of one class are equal, by their identities.
  using MemeClasse = int32_t(void* pIdentite, void* pAutre);
  static constexpr int32_t kFait = 0;  // answers of nOperationDynamique; any other one: not possible
  static constexpr int32_t kEchec = static_cast<int32_t>(0x80000001);

  virtual int32_t AddRef() = 0;                        // 0
  virtual int32_t Release() = 0;                       // 1
  virtual IObjetDynamique* piGetObjetDynamique() = 0;  // 2: with a reference
  REPONSE(3, 1) REPONSE(4, 0) REPONSE(5, 0)
  virtual int32_t nGetVersion() { return 7; }          // 6
  virtual void* pGetIdentite() = 0;                    // 7
  virtual void* pclGetClasse() = 0;                    // 8
  virtual IWrapperObjet* piGetWrapper() = 0;           // 9
  virtual void SetWrapper(IWrapperObjet* piWrapper) = 0;              // 10
  virtual IObjetNatif* piGetObjetEffectif() { return this; }          // 11
  REPONSE(12, 0)
  virtual int32_t bGetIdentiteSiClasse(void** ppIdentite, void* pclClasse, uint32_t nMot1, uint32_t nMot2) = 0;  // 13
  virtual void* pGetIdentiteSiClasse(void* pclClasse) = 0;            // 14
  virtual int32_t bEstMemeObjet(IObjetNatif* piAutre) { return piAutre == this; }  // 15; from version 4 on
  virtual int32_t DeclareDump(uint32_t* pnMot, uint32_t nMot1, uint32_t nMot2) = 0;  // 16
  virtual int32_t bSerialisable() { return 0; }                       // 17; from version 6 on
  virtual int32_t bEcritObjet(uint32_t, uint32_t) { return 0; }       // 18
  virtual int32_t bLitObjet(uint32_t, uint32_t) { return 0; }         // 19
  virtual MemeClasse* pGetEntreeMemeClasse() { return nullptr; }      // 20; from version 7 on
  /// 21: whether the object equals the value of the holder.
  virtual int32_t nOperationDynamique(CValeurDynamique*, int32_t*, CVM*) { return static_cast<int32_t>(0x80000003); }

 protected:
  ~IObjetNatif() = default;
};
#undef REPONSE
// clang-format on
