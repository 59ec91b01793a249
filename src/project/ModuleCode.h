#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "foundation/strings/Sz.h"
#include "interpreter/VerrouThread.h"
#include "values/Valeur.h"

class CCodeNatif;
class CContexteExecution;
class CXDescripteur;
class CXError;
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

/// What the compiler says of a local or parameter.
struct STDescripteurVariable {
  const char* pszNom;
  uint32_t nIndice;
  uint16_t wParametre;  // 0xFFFF: none
  uint16_t wType;
  uint32_t nTaille;
  STypeVM stType;
  uint32_t nDrapeaux;  // DrapeauDescripteur
  uint32_t nPlace;     // of the value among the locals' values
  CXDescripteur* pclDescripteur;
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

/// A compiled procedure, method or event: the checked image and what is read from it. Counted: its block
/// holds one reference, every frame that runs it another. All threads share it; only breakpoints and
/// instructions that have found their target change the image.
class CModuleCode {
 public:
  static constexpr uint32_t kVersionMinimale = 100;
  static constexpr uint32_t kVersionMaximale = 500;

  CModuleCode(const SCleCode& stCle, STBlocCode* pstBloc) : m_stCle(stCle), m_pstBloc(pstBloc) {}
  CModuleCode(const CModuleCode&) = delete;
  CModuleCode& operator=(const CModuleCode&) = delete;

  void AddRef();
  void Release();

  /// Checks the image, patches its links (once: the image must not have been read before) and reads it.
  [[nodiscard]] bool bAnalyseEntete(uint8_t* pImage, size_t nOctets, void* pclTypes, CXError* pclErreur);
  /// The module's code becomes a private copy of the buffer.
  [[nodiscard]] bool bRemplaceCode(const uint8_t* pImage, size_t nOctets, bool bGardeDescripteurs,
                                   void* pclTypes, CXError* pclErreur);
  /// True when a call may pass so many arguments.
  [[nodiscard]] bool bVerifieNbParametres(uint32_t nArguments, bool bListeVariable, bool bDetail,
                                          CXError* pclErreur);
  [[nodiscard]] bool bCompileNatif();

  // Lines, read on first use.
  void ChargeTableLignes();
  uint16_t nGetLigne(const uint8_t* pPosition);  // 0xFFFF: none

  // Breakpoints. A line without code answers -1; nPoseArretTemporaire answers a code offset.
  int32_t nPoseArret(uint16_t wLigne, uint32_t nMasque, uint32_t nMot);
  int32_t nPoseArretTemporaire(uint16_t wLigne, uint32_t nMasque);
  void EnleveArretLigne(uint16_t wLigne, uint32_t nMasque);
  void EnleveArrets(uint32_t nMasque);
  void ArretAtteint(uint32_t nPosition, uint32_t nMasque);
  bool bLitArret(uint32_t nPosition, uint32_t nMasque, STPointArret& stArret);
  STPointArret* pstChercheArret(uint32_t nPosition);

  const SCleCode& stCle() const { return m_stCle; }
  uint32_t nVersion() const { return m_nVersion; }
  bool bAnciensLiens() const { return m_nVersion < 400; }  // link slots of 32 bits instead of 64
  uint8_t* pCode() const { return m_pCode; }
  uint32_t nTailleCode() const { return m_nTailleCode; }
  bool bVide() const { return (!m_nTailleCode || *m_pCode == 0) && m_tabSecondaires.empty(); }
  uint8_t nGenre() const { return m_nGenre; }
  uint8_t nParametresMinimum() const { return m_nParametresMinimum; }
  uint8_t nParametresMaximum() const { return m_nParametresMaximum; }
  uint32_t nOptionnels() const { return m_nParametresMaximum - m_nParametresMinimum; }
  /// Offsets from the code start of the procedure's end, error case and exception case; 0: none.
  uint32_t nTraitement(uint32_t nRang) const { return m_tabTraitements[nRang]; }
  const std::vector<STDescripteurVariable>& tabLocales() const { return m_tabLocales; }
  const std::vector<STDescripteurVariable>& tabSecondaires() const { return m_tabSecondaires; }
  STBlocCode* pstBloc() const { return m_pstBloc; }

  stVerrouThread m_stVerrou;                           // held by the thread that runs the code
  CContexteExecution* m_pclDernierContexte = nullptr;  // for the debugger

 private:
  ~CModuleCode();

  int32_t m_nReferences = 1;
  SCleCode m_stCle;
  STBlocCode* m_pstBloc;  // null: dynamic code without a block
  uint32_t m_nVersion = 0;
  uint8_t* m_pImage = nullptr;
  size_t m_nOctets = 0;
  bool m_bImagePrivee = false;

  uint8_t* m_pCode = nullptr;
  uint32_t m_nTailleCode = 0;
  const uint8_t* m_pLignes = nullptr;  // sections, from behind their marks; null: absent
  const uint8_t* m_pReferencesExternes = nullptr;
  const uint8_t* m_pReferencesElements = nullptr;
  uint16_t m_wReferencesExternes = 0;
  uint16_t m_wReferencesElements = 0;
  uint32_t m_tabTraitements[3] = {};

  uint8_t m_nGenre = 0;
  uint8_t m_nParametresMinimum = 0;
  uint8_t m_nParametresMaximum = 0;
  uint32_t m_nTailleLocales = 0;
  uint32_t m_nTailleSecondaires = 0;
  std::vector<STDescripteurVariable> m_tabLocales;
  std::vector<STDescripteurVariable> m_tabSecondaires;

  struct SLigne {
    uint32_t nLigne;
    uint32_t nPosition;
  };
  bool m_bLignesLues = false;
  std::vector<SLigne> m_tabLignes;
  std::vector<STPointArret> m_tabArrets;

  const char* m_pszNomModule = "";
  const char* m_pszNomElement = "";
  const char* m_pszNomComplet = "";
  uint32_t m_nAttribut = 0;
  uint64_t m_nProprietaire = ~0ull;

  CCodeNatif* m_pclNatif = nullptr;
  bool m_bTraductionPermise = true;

 public:
  const char* pszNomModule() const { return m_pszNomModule; }
  const char* pszNomElement() const { return m_pszNomElement; }
  const char* pszNomComplet() const { return m_pszNomComplet; }
  uint32_t nAttribut() const { return m_nAttribut; }
  uint32_t nTailleLocales() const { return m_nTailleLocales; }
  uint32_t nTailleSecondaires() const { return m_nTailleSecondaires; }
};
