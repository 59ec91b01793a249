#pragma once

#include <type_traits>
#include <utility>

#include "builtins/tables/Tables.h"
#include "foundation/strings/Chaine.h"
#include "host/modules/ComposantMoteur.h"
#include "interpreter/VM.h"
#include "values/dynamic/ValeurDynamique.h"

/// The call that a built-in function of the engine answers. Whoever fills the error makes the call fail.
struct SAppelMoteur {
  STInfoAppelFonction& stContexte;
  CProxyComposant& composant;
  CVM& vm;
  CXError& erreur;

  /// For messages: by the name that the program's author knows.
  const char* pszFonction() const { return gtabFonctions[stContexte.nFonction].pszNom(); }
};

/// A text or buffer with its type, where a parameter takes several kinds, or the result is of the kind of an
/// argument.
struct STexteType {
  CXChaine texte;
  uint16_t wType = zqChaîne;
};
static_assert(sizeof(STexteType) == 8);

/// Whether T is what the address of an argument of that code leads to, or a result of it.
template <class T>
consteval bool bConvient(uint32_t nCode) {
  using Nu = std::remove_cvref_t<T>;
  if (!(nCode & 0x4000) && bParametreTexteC(nCode)) return std::is_same_v<Nu, const char*>;
  switch (nCode & 0x40FF) {
    case zqBooléen:
      return std::is_same_v<Nu, bool>;
    case zqEntier_4:
      return std::is_integral_v<Nu> && sizeof(Nu) == 4;
    case zqChaîne:
    case zqBuffer:
      return std::is_same_v<Nu, CXChaine>;
    case 0x4B:
    case 0x4D:
    case 0x4E:
    case 0x4F:
    case 0x50:
    case 0x51:
      return std::is_same_v<Nu, STexteType>;
    case zqVariant:
    case 0x5F:
      return std::is_same_v<Nu, CValeurDynamique>;
    case 0x32:    // any value as it is
    case 0x404A:  // or what it designates
    case 0x4061:
      return std::is_same_v<Nu, SValeurVM>;
    default:
      return true;
  }
}

template <class T>
T LitArgument(void* pArgument) {
  if constexpr (std::is_same_v<T, bool>) {
    return *static_cast<int32_t*>(pArgument) != 0;
  } else {
    return *static_cast<std::remove_reference_t<T>*>(pArgument);
  }
}

template <uint32_t nCode, class T>
void RendResultat(const SAppelMoteur& appel, T resultat) {
  const auto Rend = [&](void* pValeur, uint32_t nType) {
    appel.vm.SetResultatNatif(appel.stContexte.nArguments, pValeur, nType);
  };
  if constexpr (std::is_same_v<T, bool>) {
    int32_t bResultat = resultat;
    Rend(&bResultat, zqBooléen);
  } else if constexpr (std::is_same_v<T, STexteType>) {
    Rend(&resultat, resultat.wType);
  } else {
    Rend(&resultat, nCode & 0xFF);
  }
}

/// Calls the body with the arguments of the signature and hands its result back. After an error there is
/// none; after anything less the program goes on with it.
template <const auto& tabSignature, class Resultat, class... Parametres>
uint32_t nExecuteEntree(Resultat (*pfnCorps)(SAppelMoteur&, Parametres...), STInfoAppelFonction& stAppel,
                        IComposantVM& objet, void** ppArguments) {
  auto& composant = static_cast<CProxyComposant&>(objet);
  SAppelMoteur appel{stAppel, composant, *stAppel.pclVM, composant.m_clErreur};
  const auto Execute = [&]<size_t... i>(std::index_sequence<i...>) {
    static_assert(std::size(tabSignature) == sizeof...(i) + 2, "one parameter for each of the signature");
    static_assert((bConvient<Parametres>(tabSignature[i + 1]) && ...), "as the signature has them");
    return pfnCorps(appel, LitArgument<Parametres>(ppArguments[i])...);
  };
  constexpr std::index_sequence_for<Parametres...> kRangs;
  if constexpr (std::is_void_v<Resultat>) {
    Execute(kRangs);
  } else {
    static_assert(tabSignature[0] && bConvient<Resultat>(tabSignature[0]), "the result of the signature");
    Resultat resultat = Execute(kRangs);
    if (composant.m_clErreur.m_nNiveau != NE_ERREUR)
      RendResultat<tabSignature[0]>(appel, std::move(resultat));
  }
  return 0;
}

/// Defines the entry of a syntax by its body: a function, or a lambda without captures. From then on the
/// function is available; no table changes.
///
///   ENTREE(Asc_1, [](SAppelMoteur&, const CXChaine& texte) { return int32_t(*texte.pszTexte()); })
#define ENTREE(Nom, ...)                                                                        \
  uint32_t Fn##Nom(STInfoAppelFonction& stAppel, IComposantVM& composant, void** ppArguments) { \
    return nExecuteEntree<kSignature##Nom>(+__VA_ARGS__, stAppel, composant, ppArguments);      \
  }
