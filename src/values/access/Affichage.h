#pragma once

#include "foundation/strings/Sz.h"
#include "values/Valeur.h"

class CValeurDynamique;

/// What the debugger and the dumps show of a value. The type record belongs to it.
struct STTexteAffichage {
  enum Reponse : uint32_t { TEXTE = 1, A_DES_MEMBRES = 2, COUPE = 4 };

  ~STTexteAffichage() { stType.Vide(); }

  uint32_t nDemandes = 1;  // 1: the content of texts too
  uint32_t nReponses = 0;  // Reponse
  CXSz szTexte;
  uint32_t nLimite = 0;  // of its characters; 0: none
  STypeVM stType;
  uint32_t nCapacite = 0;  // of strings and buffers
};

/// Display mode of the debugger; 1: hexadecimal.
inline int32_t gnModeAffichage = 0;

/// Element references are read first, into the cell.
void bValeurVersTexteAffichage(SValeurVM& valeur, STTexteAffichage& stAffichage, CVM* pclVM,
                               CXError* pclErreur);

/// Texts, composite values and objects, from a cell's payload or a storage. False: another type.
bool bRemplitTexteAffichage(const void* pDonnees, const STypeVM& stType, STTexteAffichage& stAffichage,
                            CVM* pclVM, CXError* pclErreur);
/// The other values. False: without text.
bool bValeurVersTexteStandard(const CValeurDynamique& porteur, CXSz& szTexte, uint32_t nLimite);
bool bValeurVersTexteHexa(const CValeurDynamique& porteur, CXSz& szTexte, uint32_t nLimite);

/// What someone types in the debugger, for the type that the holder has. False: no value of it.
bool bTexteVersValeurStandard(const char* pszTexte, CValeurDynamique& porteur);
bool bTexteVersValeurHexa(const char* pszTexte, CValeurDynamique& porteur);
