#pragma once

#include <cstdint>

#include "foundation/Interface.h"

class CDumpVisitor;
class CXBlocMemoire;
class CXBrouilleur;
class CXError;
class CVM;
struct STLienExecution;

// The tables through which component modules reach the host. Texts and objects that they are given belong to
// the host.

/// What a module leaves to the host, which only destroys it.
class IDestructible {
 public:
  virtual void Detruit(uint32_t nDrapeaux) = 0;  // 0

 protected:
  ~IDestructible() = default;
};

/// Finds and loads the execution parts of elements, and answers questions about the run.
class IApplication : public IInterfaceModule {
 public:
  virtual void* pclResoutElement(const char* pszNom) = 0;  // 6
  // Null: loaded. Otherwise the reason.
  virtual CXError* pclChargePartieExecutionRessource(const char* pszNom, void* hModule, const char* pszGroupe,
                                                     uint32_t nRessource, CXBlocMemoire* pclDonnees,
                                                     uint32_t nGenre,
                                                     uint32_t nDrapeaux) = 0;  // 7
  virtual CXError* pclChargePartieExecution(const char* pszNom, const char* pszChemin, uint32_t nGenre,
                                            CXBlocMemoire* pclDonnees, uint32_t nDrapeaux) = 0;
  virtual CXError* pclChargePartieExecutionEx(const char* pszNom, const char* pszChemin,
                                              const STLienExecution* pstDemandeur, uint32_t nGenre,
                                              CXBlocMemoire* pclDonnees, uint32_t nDrapeaux) = 0;
  virtual const char* pszGetNomProjet() = 0;                                            // 10
  virtual CXError* pclChargePartieExecutionDemande(void* pstDemande) = 0;               // 11
  virtual uint32_t nGetMot12() = 0;                                                     // 12
  virtual uint32_t nInfoHote(uint32_t nCode, void* pArgument, CXError* pclErreur) = 0;  // 13
  virtual uint32_t nGetElementWeb(const char* pszNom) = 0;
  virtual int32_t nChargePartieExecutionInterface(void* pstDemande, CXError* pclErreur) = 0;  // 15
  virtual int32_t nCompileCode(void* pArgument1, void* pArgument2) = 0;
  virtual int32_t bThreads(uint32_t nCode) = 0;
  virtual uint32_t nGetLangueExecution() = 0;
  virtual void* nChercheCodeElement(uint32_t nMot) = 0;  // 19
  virtual void* piGetDossiers() = 0;                     // 20
  virtual int32_t bGetDossierApplication(char* pszDossier, uint32_t nGenre, uint32_t nReserve) = 0;
  virtual void* PrepareIndexBibliotheque(void* pclObjet) = 0;  // 22

  // clang-format off
#define RESERVE(n) virtual void ReserveApplication##n() {}
  RESERVE(23) RESERVE(24) RESERVE(25) RESERVE(26) RESERVE(27) RESERVE(28) RESERVE(29) RESERVE(30) RESERVE(31)
  RESERVE(32) RESERVE(33) RESERVE(34) RESERVE(35) RESERVE(36) RESERVE(37) RESERVE(38) RESERVE(39) RESERVE(40)
  RESERVE(41) RESERVE(42) RESERVE(43) RESERVE(44) RESERVE(45) RESERVE(46) RESERVE(47) RESERVE(48) RESERVE(49)
  RESERVE(50) RESERVE(51)
#undef RESERVE

 protected:
  ~IApplication() = default;
  // clang-format on
};

/// A module that runs projects itself, for the host.
class IFournisseurHote {
 public:
  virtual void ReserveFournisseur0() = 0;
  virtual void ReserveFournisseur1() = 0;
  virtual void ReserveFournisseur2() = 0;
  virtual void ReserveFournisseur3() = 0;
  virtual void ReserveFournisseur4() = 0;
  virtual void ReserveFournisseur5() = 0;
  virtual void ReserveFournisseur6() = 0;
  virtual uint32_t nGetMotDebogueur() = 0;  // 7
  virtual int32_t bGetOptionsLancement(const void* pstBibliotheque, void* pstOptions) = 0;
  virtual void NotifieBibliotheque(uint32_t nMot) = 0;
  virtual void ReserveFournisseur10() = 0;
  virtual void ReserveFournisseur11() = 0;
  virtual const char* pszGetTexte(uint32_t nCode) = 0;  // 12: 0: the name of the site; null: there is none
  virtual uint32_t nGetMotCollecteur(uint32_t nMot) = 0;

 protected:
  ~IFournisseurHote() = default;
};

/// The host for modules that run projects themselves.
class IApplicationServices : public IInterfaceModule {
 public:
  virtual int32_t bDemarreModeWebDefaut(void* pstOptions, CXError* pclErreur) = 0;  // 6
  virtual void* piGetInterfacePageLiee() = 0;
  virtual int32_t bDemarreProjetHeberge(const char* pszLancement, CXError* pclErreur) = 0;
  virtual int32_t bDemarreProjetPrincipal(const char* pszProjet, const char* pszBibliotheque,
                                          CXError* pclErreur) = 0;
  virtual int32_t bLanceProjet(CXError* pclErreur) = 0;  // 10
  virtual int32_t bArreteProjet(uint32_t nMot) = 0;
  virtual void FinModeWeb() = 0;
  virtual void SetCheminProjet(const char* pszDossier) = 0;
  virtual uint32_t nGetLangue() = 0;
  virtual int32_t nAfficheErreurTest(CXError* pclErreur) = 0;          // 15
  virtual void SetRappelFin(void* pfnRappel, void* pUtilisateur) = 0;  // 16
  virtual int32_t nReserve17() { return 0; }
  virtual uint32_t nGetHeureLocale(void* pstHeure) = 0;
  virtual int32_t bDeclareModuleHote(const char* pszFichier, uint32_t nDrapeaux, uint32_t nModule,
                                     CXError* pclErreur) = 0;  // 19
  virtual uint32_t nGetLangueInterne() = 0;                    // 20
  virtual void SetLangue(uint32_t nLangue) = 0;
  virtual void SetSansPremierElement(uint32_t bSans) = 0;
  virtual void* pclGetListeElements(uint32_t nGenre, uint32_t nOption) = 0;
  virtual void SetDossierWeb(const char* pszDossier) = 0;
  virtual int32_t bSetParametreWeb(uint32_t nCode, uint32_t nValeur) = 0;  // 25
  virtual uint32_t nGetLanguesProjet(uint32_t* pnLangues, uint32_t nMaximum) = 0;
  virtual uint32_t nGetInfoModeWeb() = 0;
  virtual uint32_t nGetOptionProjet() = 0;
  virtual void SetNomApplication(const char* pszNom) = 0;
  virtual int32_t bLitListeModulesDefaut(CXError* pclErreur) = 0;  // 30
  virtual void* pclCreeComposantsFramework() = 0;                  // 31
  virtual int32_t nReserve32() { return 1; }
  virtual uint32_t nGetMotFenetre() = 0;
  virtual void SetFournisseur(IFournisseurHote* piFournisseur) = 0;
  virtual int32_t SetUtilisateurTXM(const char* pszTexte1, const char* pszTexte2) = 0;  // 35
  virtual int32_t bOuvreCanalDebogueur(const char* pszConnexion, uint32_t nMot) = 0;
  virtual void SetOptionTXM(uint32_t nOption) = 0;
  virtual int32_t bDemarreModeWeb(void* pstOptions, uint32_t nGenrePage, CXError* pclErreur,
                                  uint32_t nReserve) = 0;                                  // 38
  virtual int32_t bSetParametresRegionaux(uint32_t nJeuCaracteres, uint32_t nLangue) = 0;  // 39
  virtual int32_t bInitialiseMoteur(void* pstBloc, CXError* pclErreur) = 0;                // 40
  virtual int32_t bLitListeModulesRegistre(CXError* pclErreur, void* hRacine, const char* pszCle,
                                           uint32_t nReserve1, uint32_t nReserve2) = 0;  // 41

 protected:
  ~IApplicationServices() = default;
};

/// The folders of the run.
class IApplicationDossiers {
 public:
  virtual uint32_t nVersionDossiers() { return 2; }  // 0
  virtual uint32_t nReserveDossiers1() { return 0; }
  virtual const char* pszGetDossierEtatsUtilisateur() = 0;  // 2
  virtual const char* pszGetDossierEtats() = 0;
  virtual int32_t bExtraitFichierProjet(void* pstBloc, CXError* pclErreur) = 0;
  virtual const char* pszGetCheminExecutable() = 0;  // 5
  virtual void* pclGetFichierParametres() = 0;
  virtual uint32_t nDemandeDialogue(uint32_t nMot1, uint32_t nMot2) = 0;
  virtual uint32_t nGetMotDialogue() = 0;  // 8

 protected:
  ~IApplicationDossiers() = default;
};

/// What of the run is recorded, and in which language it speaks.
class IApplicationTrace {
 public:
  virtual void VisiteContexte(CDumpVisitor& visiteur) = 0;                                     // 0
  virtual int32_t StartLog(const char* pszModele, uint32_t nOptions, CXError* pclErreur) = 0;  // 1
  virtual int32_t StartAudit(const char* pszModele, uint32_t nOptions, CXError* pclErreur, CVM* pclVM) = 0;
  virtual int32_t bSetLangueExecution(uint32_t nLangue) = 0;  // 3: whether it changed
  virtual int32_t bSetParametresRegionaux(uint32_t nJeuCaracteres, uint32_t nLangue) = 0;
  virtual void SetMotEtats(uint32_t nMot) = 0;   // 5
  virtual void Detruit(uint32_t nDrapeaux) = 0;  // 6

 protected:
  ~IApplicationTrace() = default;
};

/// The identity of the application that runs: its registry key and what its project says about it.
class IApplicationRegistre {
 public:
  virtual uint32_t nVersionRegistre() { return 12; }  // 0
  virtual uint32_t nVersionRegistreCompatible() { return 1; }
  virtual uint32_t nReserveRegistre2() { return 0; }
  virtual void ReserveRegistre3() {}
  virtual void ReserveRegistre4() {}
  virtual void ReserveRegistre5() {}
  virtual void ReserveRegistre6() {}
  /// Walks over the project's elements. False: there is none left.
  virtual int32_t bElementSuivantProjet(void** ppCurseur) = 0;  // 7
  virtual const char* pszLitTexteProjetFichier(const char* pszFichier) = 0;
  virtual const char* pszGetNomProjet() = 0;
  virtual const char* pszGetCleRegistre() = 0;  // 10
  virtual uint32_t bUtiliseTXW() = 0;
  virtual const char* pszGetCheminExecutable() = 0;
  virtual uint32_t nGetMotProjet13() = 0;
  virtual uint32_t nGetMotProjet14() = 0;
  virtual const char* pszGetTexteProjet15() = 0;  // 15: null: there is none
  virtual void SetCleRegistre(const char* pszCle) = 0;
  virtual uint32_t nInfoHote(uint32_t nCode, void* pArgument, CXError* pclErreur) = 0;
  virtual uint32_t nReserveRegistre18() { return 1; }
  virtual uint32_t nReserveRegistre19() { return 0; }
  virtual uint32_t nReserveRegistre20() { return 0; }  // 20
  virtual uint32_t nReserveRegistre21() { return 0; }
  virtual uint32_t nGetMotProjet22() = 0;
  virtual const char* pszGetPremierElement() = 0;
  virtual const char* pszGetTexteProjet24() = 0;  // 24

 protected:
  ~IApplicationRegistre() = default;
};
