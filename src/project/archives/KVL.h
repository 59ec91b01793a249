#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "foundation/Interface.h"
#include "foundation/Partage.h"
#include "foundation/VersionMoteur.h"
#include "foundation/containers/BlocMemoire.h"
#include "foundation/streams/container/KVFile.h"
#include "host/settings/InfoExe.h"
#include "platform/errors.h"
#include "project/archives/EnteteKVL.h"
#include "project/archives/IndexKVL.h"

class CDonneesKVL;
class CKVL;
class CKVLChargee;
class CXKVLElement;
class CXMemStream;
struct IVisiteurKVL;

/// A library archive as component modules see it.
class IKVL : public IInterfaceModule {
 public:
  uint32_t nGetVersion() override { return 45; }
  uint32_t nGetVersionCompatible() override { return 4; }
#define OPERATION(nPosition, Resultat, Nom, Arguments) virtual Resultat Nom Arguments = 0;
#include "project/archives/OperationsKVL.def"

 protected:
  ~IKVL() = default;
};

enum OptionKVL : uint32_t {
  OK_PARTAGE = 1,  // others may write the file
  OK_SEULE = 2,    // without its patches and its companion
};

/// Whether an archive holds its file. One that gives it back opens it again for every load.
enum ModeFichier : uint32_t {
  MF_REND = 1,
  MF_GARDE = 2,
};

/// Asks for data of an element, such as the texts of a language.
struct STDemandeElement {
  uint64_t nIdentifiant = kSansIdentifiant;  // else by the path
  const char* pszChemin = nullptr;
  uint32_t nLangue = 0;
  CXBlocMemoire* pclDonnees = nullptr;  // null: only the element is looked for
  STElementKVL* pclElement = nullptr;   // the one found
};

/// What is added to an archive in the making.
struct SAjoutKVL {
  const char* pszNom;
  uint32_t nGenre;
  const char* pszNomPhysique = nullptr;
  const char* pszGroupe = nullptr;
  uint32_t nLangue = 0;
  uint32_t nOptions = 0;  // DrapeauElement; kCompresseAjout
  uint32_t nMot = 0;
};
constexpr uint32_t kCompresseAjout = 2;  // but for pictures that are compressed already

/// A language of an element, wherever it lies.
struct SPlaceKVL {
  STElementKVL* pclElement = nullptr;  // null: there is none
  const STPartieKVL* pPartie = nullptr;

  SBlocKVL Bloc() const { return pPartie ? SBlocKVL{pPartie->nPosition, pPartie->nTaille} : SBlocKVL(); }
};

/// A library archive: the compiled elements of a project with their resources, read from a file or a part of
/// one, from a module's resources, from memory or from another stream; or a new one in the making.
///
/// Several threads may search and read an archive, each with an error object of its own. Its elements stay
/// valid while it lives, whatever happens to the file. Archives are built, and their headers changed, by one
/// thread.
class CKVL : public IKVL {
 public:
  CKVL();
  virtual ~CKVL();  // stands behind the table that modules know
  CKVL(const CKVL&) = delete;
  CKVL& operator=(const CKVL&) = delete;

  // Opening. An archive begins at a position of its file. Its patches and its companion lie beside the file;
  // over memory or another stream, beside the one that the stream names. An included library has its
  // companion in that of the archive around it: `pclIncluant` is the element in which it lies.
  bool bOuvre(const char* pszChemin, uint64_t nDebut, uint32_t nOptions, CXError& erreur,
              const STElementKVL* pclIncluant = nullptr);
  bool bOuvreRessource(void* hModule, const char* pszType, uint16_t nNumero, CXError& erreur);
  bool bOuvreFlux(IXStream& flux, uint64_t nDebut, CXError& erreur, uint32_t nOptions = 0,
                  const STElementKVL* pclIncluant = nullptr);
  bool bOuvreInclus(CXMemStream& flux, uint64_t nDebut, CXError& erreur, uint32_t nOptions = 0,
                    const STElementKVL* pclIncluant = nullptr);                   // its bytes must stay
  bool bOuvreElement(STElementKVL& element, uint32_t nOptions, CXError& erreur);  // of another archive
  bool bRouvre(uint32_t nMode, CXError& erreur);  // before loads; nothing while the file is open
  void LibereFichier(uint32_t nMode);             // after them

  const char* pszGetNomFichier() const { return m_nomFichier.c_str(); }  // empty: no file is known
  uint64_t nGetDebut() const { return m_nDebut; }
  CXMemStream* pclMemoire() const { return m_pclMemoire; }  // in which it lies; null: elsewhere
  SEnteteKVL& Entete() { return Contenu().entete; }
  CIndexKVL& Index() { return Contenu().index; }
  bool bDrapeau(uint32_t nDrapeau) { return Entete().nDrapeaux & nDrapeau; }

  // Searches, in the patches first. Without a name they go by the path.
  STElementKVL* pclChercheElement(const char* pszNom, const char* pszChemin, const char* pszGroupe);
  STElementKVL* pclChercheParIdentifiant(uint64_t nIdentifiant);
  std::vector<STElementKVL*> tabElements();  // all of them, and those of its patches
  void ListeNomsGroupe(uint32_t nGenre, const char* pszGroupe, std::vector<const char*>& tabNoms);

  // Languages of an element by their index: its own, then those of its companion.
  using Liste = std::vector<STPartieKVL> STElementKVL::*;
  static constexpr Liste PARTIES = &STElementKVL::tabParties;
  static constexpr Liste ANNEXES = &STElementKVL::tabAnnexes;
  static SPlaceKVL Place(STElementKVL& element, Liste liste, uint32_t nPartie);
  static int32_t nChercheLangue(const STElementKVL& element, Liste liste, uint32_t nLangue);  // -1: none

  // Reading. A failure leaves the block as it was.
  bool bPrepareLecture(STElementKVL& element, CXError& erreur);
  bool bLitPartie(STElementKVL& element, uint32_t nPartie, CXBlocMemoire& bloc, CXError& erreur);
  bool bLitAnnexe(STElementKVL& element, uint32_t nAnnexe, CXBlocMemoire& bloc, CXError& erreur);
  bool bLitBloc(STElementKVL& element, SBlocKVL STElementKVL::*pBloc, CXBlocMemoire& bloc, CXError& erreur);
  bool bLitBlocGlobal(CXBlocMemoire& bloc, CXError& erreur);
  int32_t nLitElementDemande(STDemandeElement& stDemande, CXError& erreur);  // 0 done, 1 not here, 2 failed
  /// What the engine needs of an element that is a project archive itself.
  bool bLitConteneur(STElementKVL& element, const STDemandeElement& stDemande, CXError& erreur);
  CXKVLElement* pclCreeFluxElement(STElementKVL& element,
                                   CXError& erreur);  // the caller has its only reference

  // Building. Errors are in pclGetErreur.
  bool bCree(uint32_t nDrapeaux);
  bool bCreeCopie(CKVL& source);  // the same header and elements, without their content
  bool bAjoutePartie(const SAjoutKVL& stAjout, const void* pOctets, uint32_t nOctets);
  bool bAjoutePartie(const SAjoutKVL& stAjout, CXSerialBuffer& buffer);
  bool bAjouteFichier(const SAjoutKVL& stAjout, const char* pszFichier);
  bool bAjouteAnnexe(const SAjoutKVL& stAjout, const void* pOctets, uint32_t nOctets);

  int32_t nVisite(IVisiteurKVL& visiteur, uint32_t nMot1, uint32_t nMot2);
  std::unique_ptr<CKVL> pclReconstruit(IVisiteurKVL& visiteur, uint32_t nMot1, uint32_t nMot2);

 private:
  /// What was read from the file, or is to be written.
  struct SContenuKVL {
    SEnteteKVL entete;
    CIndexKVL index;
    uint64_t nFinEntete = 0;
    uint64_t nBase = 0;  // positions of the data count from here
    uint64_t nTailleDonnees = 0;
    std::vector<std::unique_ptr<CKVL>> tabPatchs;  // the highest level first
    std::unique_ptr<CKVL> pclCompagnon;
  };
  /// A piece of the file that was read ahead.
  struct SAvance {
    std::vector<uint8_t> tabOctets;
    uint64_t nPosition = 0;
    uint64_t nSuite = 0;  // where the last read ended
  };
  enum ELecture { REFUSEE, INCHANGEE, LUE };
  /// Leads to an included library in a file that was replaced.
  struct SInclusion {
    uint64_t nDebut = 0;  // of the archive that is no part of another
    std::vector<std::pair<std::string, std::string>> tabElements;  // names and sources, from there on
  };

  template <class Action>
  auto Protege(Action action) -> decltype(action()) {
    try {
      return action();
    } catch (const std::bad_alloc&) {
      bEchec(28003, m_erreur, platform::kNoMemory);
      return decltype(action())();
    }
  }
  bool bEchec(uint32_t nMessage, CXError& erreur, uint32_t nErreurSysteme = 0,
              const char* pszFichier = nullptr) const;
  bool bEchecFichier(CXError& erreur);
  static bool bEchecRessource(const STElementKVL& element, const char* pszEtape, CXError& erreur);

  SContenuKVL& Contenu() const { return *m_pContenu.load(std::memory_order_acquire); }
  void Publie(std::unique_ptr<SContenuKVL> pContenu);
  bool bOuvreFichier(CXError& erreur);
  void SetOrigine(bool bFichier, const char* pszNom, uint64_t nDebut, uint32_t nOptions,
                  const STElementKVL* pclIncluant);
  bool bCharge(bool bReouverture, const STElementKVL* pclIncluant, CXError& erreur);
  const STElementKVL* pclRetrouve(std::unique_ptr<CKVL>& pclIncluante, CXError& erreur);
  ELecture LitEntete(SContenuKVL& contenu, bool bReouverture, CXError& erreur);
  bool bLitCode(uint64_t nPosition, uint32_t nOctets, uint32_t nEncodage, CXSerialBuffer& buffer,
                CXError& erreur);
  bool bChargePatchs(SContenuKVL& contenu, CXError& erreur);
  bool bChargeCompagnon(SContenuKVL& contenu, const STElementKVL* pclIncluant, CXError& erreur);
  void FermeFichier();

  void SetDrapeau(uint32_t nDrapeau, bool bMis) {
    Entete().nDrapeaux = bMis ? Entete().nDrapeaux | nDrapeau : Entete().nDrapeaux & ~nDrapeau;
  }
  void SetTexte(int nTexte, const char* pszTexte) { Entete().tabTextes[nTexte].Affecte(pszTexte); }
  const char* pszTexte(int nTexte) { return Entete().tabTextes[nTexte].psz(); }
  void SetBlocEntete(int nBloc, const void* pOctets, uint32_t nOctets) {
    Entete().tabBlocs[nBloc].assign(static_cast<const char*>(pOctets), nOctets);
  }
  static uint64_t nPositionFichier(const STElementKVL& element, const SBlocKVL& bloc) {
    return element.pclKVL->Contenu().nBase + bloc.nPosition;
  }
  static uint64_t nTailleTotale(const std::vector<STPartieKVL>& tabParties) {
    uint64_t nTaille = 0;
    for (const STPartieKVL& stPartie : tabParties) nTaille += stPartie.nTaille;
    return nTaille;
  }
  static uint64_t nPositionFichier(const SPlaceKVL& place) {
    return place.pPartie ? nPositionFichier(*place.pclElement, place.Bloc()) : 0;
  }

  CKVLChargee* pclChargeVoisine(const char* pszNom, CXError& erreur);
  STElementKVL* pclSuitReference(STElementKVL& element, CXError& erreur);
  STElementKVL* pclResoutReference(STElementKVL& element, CXError& erreur);
  bool bActuel(const STElementKVL& element) { return element.pclIndex == &Index(); }
  STElementKVL* pclActuel(STElementKVL& element);
  uint32_t nEncodage(const STElementKVL& element);
  bool bLitBrut(uint64_t nPosition, uint8_t* pOctets, uint32_t nOctets);
  bool bLitOctets(const SBlocKVL& place, uint32_t nEncodage, CXBlocMemoire& bloc, CXError& erreur);
  template <class Choix>
  bool bLit(STElementKVL& element, bool bPrincipale, CXBlocMemoire& bloc, CXError& erreur, Choix choix);
  bool bLitDonnees(STElementKVL& element, const STDemandeElement& stDemande, CXError& erreur);
  bool bLitLangue(STElementKVL& element, Liste liste, uint32_t nPartie, CXBlocMemoire& bloc, CXError& erreur);

  bool bEcrit(const void* pOctets, uint32_t nOctets, SBlocKVL& bloc);
  bool bEcritPartie(uint32_t nDrapeaux, const void* pOctets, uint32_t nOctets, SBlocKVL& bloc);
  bool bAjoute(const SAjoutKVL& stAjout, Liste liste, uint32_t nDrapeaux, const void* pOctets,
               uint32_t nOctets);
  STElementKVL* pclAjoute(const char* pszNom, uint32_t nGenre);
  bool bSetBloc(const char* pszNom, uint32_t nGenre, SBlocKVL STElementKVL::*pBloc, const void* pOctets,
                uint32_t nOctets);
  bool bMarque(const char* pszNom, uint32_t nGenre, uint32_t nDrapeau);
  bool bEcritFichier(const char* pszChemin);

  std::recursive_mutex m_verrou;  // around everything that uses the file
  CKVFile m_fichier{kGenreKVL};
  CXMemStream* m_pclMemoire = nullptr;  // its stream, when it lies in memory
  bool m_bFichier = false;              // it lies in one, which can be closed and opened again
  std::string m_nomFichier;
  uint64_t m_nTailleFichier = 0;
  SAvance m_avance;
  uint64_t m_nDebut = 0;
  uint32_t m_nOptions = 0;
  std::atomic<bool> m_bRendu = false;  // the file is given back after every load
  SInclusion m_inclusion;

  std::atomic<SContenuKVL*> m_pContenu = nullptr;
  std::vector<std::unique_ptr<SContenuKVL>> m_tabContenus;  // the last one and those before
  std::shared_ptr<void> m_pOuverture;                       // for streams over elements
  std::vector<CKVLChargee*> m_tabReferencees;
  std::unique_ptr<CDonneesKVL> m_pDonnees;  // of a new archive
  CXError m_erreur;

 public:
#define OPERATION(nPosition, Resultat, Nom, Arguments) Resultat Nom Arguments override;
#define REPONSE(nPosition, Resultat, Nom, Arguments, Reponse)                     \
  Resultat Nom Arguments override {                                               \
    return Protege([&]() -> Resultat { return static_cast<Resultat>(Reponse); }); \
  }
#include "project/archives/OperationsKVL.def"
};

/// The deployment versions that an archive tells. False: it cannot be read.
bool bLitVersionsKVL(const char* pszChemin, uint64_t nDebut, uint32_t& nDeploiement, uint32_t& nMinimal);
/// 0: not readable; 10: too old for this engine; 11: it wants a newer one; 1: fine; 2: made for a newer one.
int32_t nInfoVersionKVL(const char* pszChemin, uint64_t nDebut);
