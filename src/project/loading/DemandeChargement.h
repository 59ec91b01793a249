#pragma once

#include <cstdint>
#include <string>

#include "host/LienExecution.h"

class CContexteVM;
class CKVL;
class CKVLChargee;
class COrigine;
class CQDCallback;
class CXBlocMemoire;
class CXError;
struct STElementCharge;
struct STElementKVL;

/// What every loader answers. With kChargementAbsent the caller looks elsewhere.
enum ReponseChargement : int32_t { kCharge, kChargementAbsent, kChargementEchec };

enum DrapeauChargement : uint32_t {
  kSansFichiersPhysiques = 1,
  kSansBibliotheques = 2,
  kSansBibliothequesPropres = 4,
  kContextesEnfants = 8,
  kSansCopieUtilisateur = 0x20,
  kDonneesBrutes = 0x100,  // of a stored project file: as they are; of others: none
  kSansCode = 0x400,
  kLectureBrute = 0x800,
};

/// Where an element was found.
enum EtatChargement : uint32_t {
  kLuBibliotheque = 10,
  kLuFichier = 20,
  kLuEtatsLocaux = 21,
  kLuEtatsGlobaux = 22,
};

/// Asks for the execution part of an element: its compiled description and its code.
struct STDemandeChargement {
  const char* pszNom = nullptr;
  const char* pszChemin = nullptr;
  const char* pszFichier = nullptr;  // last part of the path
  const char* pszProprietaire = nullptr;
  uint32_t nGenre = 0;                     // 0: a plain file, or whatever the library has
  uint32_t nDrapeaux = 0;                  // DrapeauChargement
  CXBlocMemoire* pclDonnees = nullptr;     // gets the description; null: only the code is wanted
  uint32_t nLangue = 0;                    // in which it is read
  const CKVLChargee* pclFiltre = nullptr;  // only this library, or one that includes it
  int32_t nEnregistrement = -1;            // of a project file; -1: the first one of the kind
  uint8_t nGenreEnregistrement = 1;
  STElementCharge* pstFiche = nullptr;  // of an element with a file of its own
  bool bSansParent = false;             // the context above is the one that asks

  // What was found.
  STLienExecution* pstLien = nullptr;  // of its code; the host's until a machine takes it
  std::string nomComplet = {};         // of the file
  CKVL* pclKVL = nullptr;
  int32_t nCode = -1;  // number of its code in the cache of the context
  STElementKVL* pclElement = nullptr;
  CContexteVM* pclContexte = nullptr;
  CQDCallback* pclContexteDonnees = nullptr;
  uint32_t nEtat = 0;  // EtatChargement
};
