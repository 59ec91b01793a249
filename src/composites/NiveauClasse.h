#pragma once

#include <cstdint>

#include "project/code/ModuleCode.h"

class CContexteVM;
class CDescriptionClasse;
class CVM;
class CXError;
struct STBlocCode;
struct STReferenceObjet;

/// One class of an instance: its own one, and for each class with bases one level for each of them. Object
/// references say through which level they see their object.
struct STNiveauClasse {
  CDescriptionClasse* pclClasse;
  STNiveauClasse* pstDerive;  // the level that has this one as a base; null: the instance's own class
  STNiveauClasse* ptabBases;  // in the order of their declaration
  uint32_t nBases;
};

bool bDeriveDe(const CDescriptionClasse& classe, const CDescriptionClasse& base);  // or is the same
/// The level of a class among a level and its bases; null: none.
STNiveauClasse* pclTrouveBaseParDescription(STNiveauClasse& stNiveau, const CDescriptionClasse& classe);

// What calls need of a class.
STBlocCode* pclGetConstructeur(CDescriptionClasse& classe);     // null: none
STBlocCode* pclGetDestructeur(CDescriptionClasse& classe);      // null: none
CContexteVM* pclGetContexteClasse(CDescriptionClasse& classe);  // that holds its code
/// Whether instances need the data-access context of the machine that makes them.
bool bDemandeContexteBase(CDescriptionClasse& classe);
[[nodiscard]] bool bLieInstance(const STReferenceObjet& stReference, CVM& vm);

/// A method by its name; the reference then sees the object through the class that has it. Null: error 2404.
STBlocCode* pclTrouveMethode(STReferenceObjet& stReference, const char* pszNom, uint32_t nSignature,
                             CXError* pclErreur);
/// A method as its class declares it.
struct SMethodeClasse {
  SCleCode stCle;
  bool bGlobale = false;  // needs no instance
};
[[nodiscard]] bool bChercheMethodeClasse(CDescriptionClasse& classe, const char* pszNom,
                                         SMethodeClasse& stMethode);
const char* pszNomClasse(const STReferenceObjet& stReference);
/// Gives back the objects that members of the reference's level hold. False: a destructor has failed.
[[nodiscard]] bool bLibereReferencesMembres(STReferenceObjet& stReference, CVM& vm);
