#pragma once

#include <cstdint>
#include <mutex>

class CElement;
class CVM;
class CXError;
class CXTableauChaines;
class IObjetModule;
class IObjetNatif;
struct CXTableauMarque;
struct CXTableauPool;
struct SValeurVM;

// What operators and conversions ask of objects whose classes lie above the values. Their owners fill these
// tables when the library loads; what is missing is not possible.

/// Native objects (111) by their wrappers, which are never null.
struct SObjetsNatifs {
  IObjetNatif* (*pfnObjet)(void* pWrapper) = nullptr;            // null: gone
  void* (*pfnEffectif)(void* pWrapper) = nullptr;                // whose lock counts; with a reference
  std::recursive_mutex& (*pfnVerrou)(void* pWrapper) = nullptr;  // held around every access to the object
};
extern SObjetsNatifs gstObjetsNatifs;

/// Objects of the .NET bridge (72).
struct SObjetsDotNet {
  bool (*pfnInit)(CXError* pclErreur) = nullptr;  // false: there is no bridge
  bool (*pfnEgaux)(void* pObjet, void* pAutre) = nullptr;
  /// The object as an integer; a CodeResultat.
  int32_t (*pfnVersEntier)(void* pObjet, int32_t& nEntier, CVM* pclVM, CXError* pclErreur) = nullptr;
};
extern SObjetsDotNet gstObjetsDotNet;
[[nodiscard]] bool bInitDotNet(CXError* pclErreur);  // false: error 2452 is set

/// Whether a native object equals another value, as its own class decides it. Answers as
/// IObjetNatif::nOperationDynamique; a failure may have set the error.
int32_t nOperationObjetsNatifs(const SValeurVM& objet, const SValeurVM& autre, int32_t& bEgaux, CVM* pclVM,
                               CXError* pclErreur);

/// Objects of windows and pages, which elements designate and names find.
struct SObjetsCadre {
  const char* (*pfnNom)(void* pObjet) = nullptr;  // null: no control or page object of the plain kind
  // Of its side in the window or in the page. False and null: it has none.
  bool (*pfnPoignee)(void* pObjet, bool bPage, int32_t& nPoignee) = nullptr;
  bool (*pfnIdentifiant)(void* pObjet, bool bPage, int32_t& nIdentifiant) = nullptr;
  void* (*pfnObjetCadre)(void* pObjet, bool bPage) = nullptr;
  /// Whether another object is attached; its name and its value, 0 for none.
  bool (*pfnAttache)(void* pObjet, const char*& pszNom, int32_t& nValeur) = nullptr;
};
extern SObjetsCadre gstObjetsCadre;

/// Arrays (34, 4130) of one dimension in the forms that other modules take; null after a failure.
struct STableauxModules {
  CXTableauChaines* (*pfnChaines)(const SValeurVM& tableau, CVM* pclVM, CXError* pclErreur) = nullptr;
  CXTableauMarque* (*pfnEntiers)(const SValeurVM& tableau, CVM* pclVM, CXError* pclErreur) = nullptr;
  CXTableauPool* (*pfnPorteurs)(const SValeurVM& tableau, CVM* pclVM, CXError* pclErreur) = nullptr;
};
extern STableauxModules gstTableauxModules;

/// Where the host seeks the objects that the running code itself doesn't see: two sources, asked in this
/// order. Null: no such object.
struct SSourcesIdentifiants {
  IObjetModule* (*pfnPremiere)(const char* pszNom) = nullptr;
  IObjetModule* (*pfnSeconde)(const char* pszNom, CVM* pclVM) = nullptr;  // the machine may be null
};
extern SSourcesIdentifiants gstSourcesIdentifiants;

/// Objects to which machines are bound are found by name from everywhere, the newest first.
void EnregistreObjetLie(IObjetModule& objet);
void RetireObjetLie(IObjetModule& objet);

/// The object that a name designates, qualified or not, with a reference; null: none. An empty name stands
/// for the first (mode 0) or second object that the code runs for. The filter keeps parts of objects out that
/// code can't name.
IObjetModule* nChercheIdentifiant(const char* pszNom, CVM& vm, int32_t nMode, bool bFiltre, bool bCache);

/// Gives a value the form 76 to 81 or 99 in which external functions take it. pStockage: that of the variable
/// it was read from, or null.
[[nodiscard]] bool bConvertitParametre(SValeurVM& valeur, uint16_t wForme, void* pStockage, CVM& vm);
