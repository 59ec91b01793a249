#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#include "foundation/Partage.h"
#include "foundation/strings/Sz.h"
#include "interpreter/threads/VerrouThread.h"
#include "values/Valeur.h"

class CCatalogueTypes;
class CContexteExecution;
class CDescriptionClasse;
class CXError;
class CXPorteurDescripteurs;
struct STBlocCode;

/// The 96 bits by which a piece of compiled code is found. The high half of the code identifier is its kind.
struct SCleCode {
  uint64_t nObjet = 0;
  uint32_t nCode = 0;

  uint32_t nGenre() const { return nCode >> 16; }
  auto operator<=>(const SCleCode&) const = default;
};

enum DrapeauDescripteur : uint32_t {
  DD_SANS_PLACE = 1,
  DD_PAR_REFERENCE = 2,  // also without a fixed place
  DD_CONTENU = 0x40000000,
  DD_A_INITIALISER = 0x80000000,
};

/// What the compiler says of a local, parameter or global. Belongs to its module, like the texts in it.
struct STDescripteurVariable {
  STDescripteurVariable();
  STDescripteurVariable(const STDescripteurVariable&) = delete;
  STDescripteurVariable& operator=(const STDescripteurVariable&) = delete;
  ~STDescripteurVariable();

  const char* pszNom = "";
  uint32_t nIndice = 0;          // of a global: a word of the compiler
  uint16_t wParametre = 0xFFFF;  // 0xFFFF: none
  uint16_t wType = 0;            // without the null bit
  uint32_t nTaille = 0;          // of a value
  STypeVM stType;
  uint32_t nDrapeaux = 0;                               // DrapeauDescripteur
  uint32_t nPlace = 0;                                  // of a value with a fixed place, in nTaillePlacees
  std::unique_ptr<CXPorteurDescripteurs> pclAttributs;  // null: none
};

/// The descriptors of all locals or of all globals, by slot.
struct STListeDescripteurs {
  std::unique_ptr<STDescripteurVariable[]> ptab;
  uint32_t nNombre = 0;
  uint32_t nTaillePlacees = 0;  // bytes for the values with a fixed place
  uint32_t nTaille = 0;         // the same with room for all others; each begins at a multiple of 4

  const STDescripteurVariable* begin() const { return ptab.get(); }
  const STDescripteurVariable* end() const { return ptab.get() + nNombre; }
};

/// A breakpoint: opcode 76 stands in the code instead of the saved one while the active mask is not empty.
/// Each bit of a mask is one debugger.
struct STPointArret {
  uint32_t nPosition;
  uint32_t nOpcode;
  uint32_t nMot;  // of the one who set it
  uint32_t nActifs;
  uint32_t nEnAttente;
  uint32_t nUneFois;
};

/// Memory for images. What lies behind an image that ends in the middle of an instruction can be read.
std::shared_ptr<uint8_t[]> pAlloueImages(size_t nOctets);

/// A compiled procedure, method or event: the checked image and what is read from it. Counted: its block
/// holds one reference, every frame that runs it another. All threads share it; only breakpoints and
/// instructions that have found their target change the image.
///
/// Who runs or reads a loaded module relies on this without looking:
/// - the code, its lines, names and tables lie inside the image;
/// - the end, the error case and the exception case lie in the code, which is never empty;
/// - 12 bytes behind the code are opcode 250, which refuses such an operand, then the procedure ends; 15
/// bytes
///   more can be read;
/// - each parameter has at most one local, and the minimum is not above the maximum.
/// The instructions themselves are not looked at: their handlers check indexes, counts and jumps, and read
/// texts through pszTexte.
class CModuleCode {
 public:
  static constexpr uint32_t kVersionMinimale = 100;
  static constexpr uint32_t kVersionMaximale = 500;

  CModuleCode(const SCleCode& stCle, STBlocCode* pstBloc) : m_stCle(stCle), m_pstBloc(pstBloc) {}
  CModuleCode(const CModuleCode&) = delete;
  CModuleCode& operator=(const CModuleCode&) = delete;

  void AddRef() { AjouteReference(m_nReferences); }
  void Release() {
    if (nRetireReference(m_nReferences) == 0) delete this;
  }

  /// Checks and reads the image and puts addresses into its links; once. The image must outlive the module or
  /// lie in the last argument. One that was refused is as it was.
  [[nodiscard]] bool bAnalyseEntete(uint8_t* pImage, size_t nOctets, CCatalogueTypes* pclTypes,
                                    CXError* pclErreur, std::shared_ptr<uint8_t[]> pDonnees = nullptr);
  /// True when a call may pass so many arguments.
  [[nodiscard]] bool bVerifieNbParametres(uint32_t nArguments, bool bListeVariable, bool bDetail,
                                          CXError* pclErreur) const;
  [[nodiscard]] bool bCompileNatif() { return false; }

  const SCleCode& stCle() const { return m_stCle; }
  STBlocCode* pstBloc() const { return m_pstBloc; }
  int32_t nUtilisations() const {  // by frames and others than its block
    return std::atomic_ref(const_cast<int32_t&>(m_nReferences)).load(std::memory_order_acquire) - 1;
  }
  uint32_t nVersion() const { return m_nVersion; }
  bool bAnciensLiens() const { return m_nVersion < 400; }  // link slots of 32 bits instead of 64
  uint8_t nGenre() const { return m_nGenre; }

  uint8_t* pCode() const { return m_pCode; }
  uint32_t nTailleCode() const { return m_nTailleCode; }
  bool bVide() const { return *m_pCode == 0 && m_stGlobales.nNombre == 0; }  // nothing to run
  /// Positions of the procedure's end, error case and exception case; 0: none.
  uint32_t nTraitement(uint32_t nRang) const { return m_tabTraitements[nRang]; }

  uint8_t nParametresMinimum() const { return m_nParametresMinimum; }
  uint8_t nParametresMaximum() const { return m_nParametresMaximum; }
  const STDescripteurVariable* pstParametre(uint32_t nRang) const;  // null: the code has no use for it
  const STListeDescripteurs& stLocales() const { return m_stLocales; }
  const STListeDescripteurs& stGlobales() const { return m_stGlobales; }

  /// The text behind a link of 32 or 64 bits in the code or in a table; empty for none.
  const char* pszTexte(uint64_t nLien) const {
    const uint32_t nPosition = static_cast<uint32_t>(nLien) - reinterpret_cast<uintptr_t>(m_pTextes);
    return nPosition < m_nTextes ? reinterpret_cast<const char*>(m_pTextes) + nPosition : "";
  }
  /// An entry of the tables that instructions name by index; how long it is depends on the instruction. Null:
  /// the module has none of that index.
  uint8_t* pReferenceExterne(uint32_t nIndice, uint32_t nTaille) const;
  uint8_t* pReferenceElement(uint32_t nIndice, uint32_t nTaille) const;
  uint32_t nReferencesExternes() const { return m_stReferencesExternes.nNombre; }

  const char* pszNomElement() const { return m_pszNomElement; }
  const char* pszNomComplet() const { return m_pszNomComplet; }
  const char* pszNomModule() const { return m_pszNomModule; }
  const char* pszNomModuleCourt() const { return m_szNomModuleCourt.psz(); }  // without extension
  const char* pszNomAffiche() const { return m_szNomAffiche.psz(); }
  uint32_t nAttribut() const { return m_nAttribut; }
  uint64_t nProprietaire() const { return m_nProprietaire; }

  // Lines. Positions count from the start of the code.
  uint16_t nGetLigne(uint32_t nPosition) const;       // 0xFFFF: none
  uint32_t nGetPositionLigne(uint32_t nLigne) const;  // of the first code from that line on; ~0: none

  // Breakpoints. A line without code answers -1; nPoseArretTemporaire answers a position.
  int32_t nPoseArret(uint16_t wLigne, uint32_t nMasque, uint32_t nMot);
  int32_t nPoseArretTemporaire(uint16_t wLigne, uint32_t nMasque);
  void EnleveArretLigne(uint16_t wLigne, uint32_t nMasque);
  void EnleveArrets(uint32_t nMasque);
  void ArretAtteint(uint32_t nPosition, uint32_t nMasque);
  bool bLitArret(uint32_t nPosition, uint32_t nMasque, STPointArret& stArret);
  void ReprendArrets(const CModuleCode& ancien);  // those of the former code, at the same lines
  /// For instructions that have found their target; under a breakpoint it is the saved opcode that changes.
  void SetOpcode(uint32_t nPosition, uint8_t nOpcode);
  /// Their targets, by number: an address in the code could come from a damaged file. Null: there is none.
  struct SCible {
    STBlocCode* pstBloc;
    CDescriptionClasse* pclClasse;
  };
  const SCible* pstCible(uint32_t nNumero) const {
    return nNumero < m_tabCibles.size() ? &m_tabCibles[nNumero] : nullptr;
  }
  uint32_t nAjouteCible(const SCible& stCible) {
    m_tabCibles.push_back(stCible);
    return m_tabCibles.size() - 1;
  }

  stVerrouThread m_stVerrou;                     // held by the thread that runs the code
  CContexteExecution* m_pclContextes = nullptr;  // of ended calls, kept for the next ones
  bool m_bContextesSimples = false;              // whether it has proved worth keeping them
  uint32_t m_nMarques = 0;                       // of the audit

 private:
  struct STable {
    uint8_t* pEntrees = nullptr;
    uint32_t nNombre = 0;
    uint8_t* pEntree(uint32_t nIndice, uint32_t nTaille, const uint8_t* pFin) const;
  };
  class Lecture;

  ~CModuleCode();
  STPointArret* pstChercheArret(uint32_t nPosition);
  void EnleveArret(STPointArret& stArret, uint32_t nMasque);

  int32_t m_nReferences = 1;
  SCleCode m_stCle;
  STBlocCode* m_pstBloc;                  // null: code without a block
  std::shared_ptr<uint8_t[]> m_pDonnees;  // in which the image lies
  const uint8_t* m_pFinImage = nullptr;

  uint32_t m_nVersion = 0;
  uint8_t m_nGenre = 0;
  uint8_t m_nParametresMinimum = 0;
  uint8_t m_nParametresMaximum = 0;
  uint8_t* m_pCode = nullptr;
  uint32_t m_nTailleCode = 0;
  uint32_t m_tabTraitements[3] = {};
  STListeDescripteurs m_stLocales;
  STListeDescripteurs m_stGlobales;
  std::vector<uint16_t> m_tabParametres;  // by parameter: its local; 0xFFFF: none

  const uint8_t* m_pTextes = nullptr;
  uint32_t m_nTextes = 0;              // up to the end of the last text
  const uint8_t* m_pLignes = nullptr;  // pairs of line and position, in the image
  uint32_t m_nLignes = 0;
  STable m_stReferencesExternes;
  STable m_stReferencesElements;

  const char* m_pszNomModule = "";
  const char* m_pszNomElement = "";
  const char* m_pszNomComplet = "";
  CXSz m_szNomModuleCourt;
  CXSz m_szNomAffiche;
  uint32_t m_nAttribut = 0;
  uint64_t m_nProprietaire = ~0ull;
  std::vector<STPointArret> m_tabArrets;
  std::vector<SCible> m_tabCibles;
};
