#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <unordered_map>
#include <vector>

#include "foundation/records/Descripteurs.h"
#include "project/code/ModuleCode.h"

class CCacheCode;
class CCatalogueTypes;
class CContexteExecution;
class CContexteVM;
class CTableVariables;
class CVM;
class CXSerialBuffer;

enum DrapeauBloc : uint32_t {
  kBlocAppelable = 0x1,     // by name, from outside
  kBlocRedirige = 0x20000,  // other code stands in for it
  // Set while the program runs:
  kBlocDynamique = 0x10000,
  kBlocMort = 0x40000000,         // its code is gone; who still has the address finds it out here
  kBlocIndependant = 0x80000000,  // from a code file that the program loaded itself: found without a prefix
};

/// What makes a procedure run by itself: bits of STBlocCode::nAutomatismes.
enum Automatisme : uint32_t {
  kAutoThread = 1,
  kAutoTimer = 2,
  kAutoFinContexte = 4,
  kAutoFinTraitement = 8,
  kAutoUnSeulTimer = 16,
};
/// Those that are in force; none in a service.
extern uint32_t gnMasqueAutomatismes;

/// A code file whose data the cache holds: the compiled code of one element.
struct SSourceCode {
  CCacheCode* pclCache;
  CXSz szNom = {};
  uint32_t nGenreElement = 0;
  std::shared_ptr<uint8_t[]> pDonnees = {};
};

/// What a code file tells of a block.
struct SFicheBloc {
  SCleCode stCle;
  uint32_t nDrapeaux = 0;            // DrapeauBloc
  CXSz szNomElement;                 // the procedure or event
  CXSz szNomConteneur;               // what it belongs to
  SSourceCode* pstSource = nullptr;  // null: gone
  uint8_t* pImage = nullptr;         // in the source's data
  uint32_t nOctets = 0;              // 0: no code

  uint32_t nAutomatismes = 0;  // Automatisme
  uint32_t nPeriode = 100;
  uint32_t nMot2 = 100;
  uint32_t nMot3 = 1;
  uint32_t nOptionsThread = 0;
  uint16_t wMot12 = 0;
  uint32_t nMot14 = 0;
  std::vector<uint8_t> tabSupplement;
  CXPorteurDescripteurs attributs;
};

/// One piece of code that a context can run. Addresses of blocks stand in resolved instructions, references
/// to procedures and timers: the record stays until the library ends, also when its code is gone.
struct STBlocCode : SFicheBloc {
  std::atomic<CModuleCode*> pclModule = nullptr;        // read on first need; the block holds one reference
  std::atomic<CTableVariables*> pclGlobales = nullptr;  // of its collection, once sought
  SCleCode stRedirection;
  uint32_t nTimer = 0;            // the one started for the procedure
  STBlocCode* pstMort = nullptr;  // in the list of those that are gone
};

/// What a search for code answers.
enum ReponseCode : int32_t { kCodeTrouve, kCodeAbsent, kCodeInvalide, kCodeSansMemoire };

/// Whether code of a block runs.
enum EtatBloc : int32_t { kBlocInconnu = 1, kBlocAuRepos, kBlocDansUnContexte, kBlocAutre };

/// All code of one context: its code files and the blocks in them, by key and by name. Any thread may use it.
class CCacheCode {
 public:
  CCacheCode(CContexteVM* pclContexte, CCatalogueTypes* pclTypes)
      : m_pclContexte(pclContexte), m_pclTypes(pclTypes) {}
  ~CCacheCode();
  CCacheCode(const CCacheCode&) = delete;
  CCacheCode& operator=(const CCacheCode&) = delete;

  /// The number of the code file, or -1: what can't be read whole leaves nothing behind. With bRemplace
  /// blocks that are there already get the new code, except those whose code runs.
  int32_t nAjouteFichierCode(CXSerialBuffer& tampon, const char* pszNom, bool bRemplace,
                             CXPorteurDescripteurs* pclAttributs);
  /// Modules that belong to something else that goes with a code file: each keeps its module once.
  using Gardiens = std::span<const CModuleCode* const>;
  /// False, and nothing changed, while code of the file runs.
  [[nodiscard]] bool bRetireFichierCode(int32_t nFichier, Gardiens tabGardiens = {});
  bool bFichierLibre(int32_t nFichier, Gardiens tabGardiens = {}) const;  // none of its code runs
  void OublieGlobales(const CTableVariables& globales);                   // of a collection
  void SetIndependant(int32_t nFichier, bool bIndependant);

  /// Code made while the program runs; the image is copied. Without a key the block gets the next free one.
  /// Null: the image was refused.
  STBlocCode* pstAjouteCodeDynamique(const char* pszElement, const char* pszConteneur,
                                     std::span<const uint8_t> image, const SCleCode* pstCle,
                                     CXError* pclErreur);
  /// Gives a block a copy of the image as its code. What runs goes on in the former code.
  [[nodiscard]] bool bRemplaceCode(STBlocCode& stBloc, std::span<const uint8_t> image, CXError* pclErreur);
  void RetireBloc(STBlocCode& stBloc);

  STBlocCode* pstChercheBloc(const SCleCode& stCle) const;
  /// The first block of that code identifier in the container.
  STBlocCode* pstChercheBlocNom(const char* pszConteneur, uint32_t nCode) const;
  /// The block whose container is the longest beginning of the qualified name: all of it, what stands before
  /// one of its points, or nothing.
  STBlocCode* pstChercheBlocQualifie(const char* pszElement, const char* pszNomQualifie) const;
  const std::vector<STBlocCode*>& tabBlocs() const { return m_tabBlocs; }  // by key
  CContexteVM* pclContexte() const { return m_pclContexte; }
  CCatalogueTypes* pclTypes() const { return m_pclTypes; }

  // For the debugger, while the program stands still.
  /// Answers the line that got the breakpoint, -1 for none. For code that isn't loaded it is kept until then.
  int32_t nPoseArret(const SCleCode& stCle, uint16_t wLigne, uint32_t nMasque, uint32_t nMot);
  void EnleveArret(const SCleCode& stCle, uint16_t wLigne, uint32_t nMasque);
  void EnleveArrets(uint32_t nMasque);
  void AppliqueArrets(CModuleCode& module);  // those that were kept for it
  /// Of kBlocDansUnContexte also the line, when the frame is one of the machine's.
  EtatBloc eEtatBloc(const SCleCode& stCle, const CVM& vm, uint16_t& wLigne, CXError* pclErreur);
  void EffaceMarques(uint32_t nMarques);  // of the loaded modules

 private:
  struct SArret {
    SCleCode stCle;
    uint16_t wLigne;
    uint32_t nMasque;
    uint32_t nMot;
  };
  struct RegleNom {
    size_t operator()(const char* pszNom) const;
    bool operator()(const char* a, const char* b) const;
  };
  using TableNoms = std::unordered_multimap<const char*, STBlocCode*, RegleNom, RegleNom>;

  int32_t nInstalle(std::unique_ptr<SSourceCode> pstSource, std::vector<std::unique_ptr<STBlocCode>> tabBlocs,
                    bool bRemplace);
  void Range(std::vector<std::unique_ptr<STBlocCode>> tabBlocs);
  void RemplaceFiche(STBlocCode& stBloc, SFicheBloc&& stFiche);
  TableNoms::node_type ExtraitNom(const STBlocCode& stBloc);
  template <class Condition>
  void Enterre(Condition bConvient);

  CContexteVM* m_pclContexte;
  CCatalogueTypes* m_pclTypes;
  std::vector<std::unique_ptr<SSourceCode>> m_tabSources;  // by number; null: free
  SSourceCode m_stDynamique{this};
  std::vector<STBlocCode*> m_tabBlocs;  // by key
  TableNoms m_tabNoms;                  // of elements
  uint64_t m_nProchainDynamique = 1;
  std::vector<SArret> m_tabArrets;
};

/// The block's module with a reference added; read and checked on first need.
ReponseCode nGetCodeElement(STBlocCode* pstBloc, CModuleCode** ppclModule, CXError* pclErreur);
/// A new frame for the block's code; null with kCodeTrouve: memory is short.
ReponseCode nCreeContexteExecution(STBlocCode* pstBloc, CContexteExecution** ppclContexte,
                                   CXError* pclErreur);
/// At library end: the records of all blocks that are gone.
void LibereBlocsMorts();
