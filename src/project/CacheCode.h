#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "project/ModuleCode.h"

class CContexteExecution;
class CContexteVM;
class CXSerialBuffer;

enum DrapeauBloc : uint32_t {
  kBlocARetirer = 0x1,
  kBlocDynamique = 0x10000,
  kBlocRedirige = 0x20000,
  kBlocMort = 0x40000000,  // its code file is gone; who still has the address finds it out here
  kBlocSansCode = 0x80000000,
};

/// What makes a procedure run by itself: bits of STBlocCode::nAutomatismes.
enum Automatisme : uint32_t {
  kAutoThread = 1,
  kAutoTimer = 2,
  kAutoFinContexte = 4,
  kAutoFinTraitement = 8,
  kAutoUnSeulTimer = 16,
};

/// A code file whose data the cache holds.
struct SSourceCode {
  CXSz szNom;
  CContexteVM* pclContexte;
  uint32_t nMotEntete;
  std::unique_ptr<uint8_t[]> pDonnees;
  size_t nOctets;
};

/// One piece of code that a context can run. Addresses of blocks stand in resolved instructions, references
/// to procedures and timers: the record stays until the host ends, also when its code is gone.
struct STBlocCode {
  SCleCode stCle;
  SSourceCode* pstSource;
  uint32_t nDrapeaux;  // DrapeauBloc
  CXSz szNomElement;
  CXSz szNomConteneur;

  uint32_t nAutomatismes = 0;  // Automatisme
  uint32_t nPeriode = 100;
  uint32_t nMot2 = 100;
  uint32_t nMot3 = 1;
  uint32_t nOptionsThread = 0;
  uint32_t nMotFin = 0;
  uint16_t wMot12 = 0;
  uint32_t nMot14 = 0;
  SCleCode stRedirection;
  uint32_t nTimer = 0;  // the one started for the procedure

  uint8_t* pImage = nullptr;         // in the source's data
  uint32_t nOctets = 0;              // 0: no code
  CModuleCode* pclModule = nullptr;  // read on first need; the block holds one reference
  std::unique_ptr<uint8_t[]> pDonneesSupplement;
};

/// What a search for code answers.
enum ReponseCode : int32_t { kCodeTrouve, kCodeAbsent, kCodeInvalide, kCodeSansMemoire };

/// All code of one context: its code files and the blocks in them, by key and by element name. Guarded by the
/// code-cache lock, in multithread mode.
class CCacheCode {
 public:
  explicit CCacheCode(CContexteVM* pclContexte);
  ~CCacheCode();
  CCacheCode(const CCacheCode&) = delete;
  CCacheCode& operator=(const CCacheCode&) = delete;

  /// The number of the code file, or -1. What could not be read whole leaves nothing behind.
  int32_t nAjouteFichierCode(CXSerialBuffer& tampon, const char* pszNom, CContexteVM* pclContexte,
                             bool bRemplace, void* pclDescripteurs, CXError* pclErreur);
  /// False, and nothing changed, while code of the file runs.
  [[nodiscard]] bool bRetireFichierCode(int32_t nFichier);
  /// Code made while the program runs; without a key it gets the next free one.
  STBlocCode* pstAjouteCodeDynamique(std::span<const uint8_t> image, const SCleCode* pstCle,
                                     CXError* pclErreur);
  void RetireBlocsMarques();

  STBlocCode* pstChercheBloc(const SCleCode& stCle);
  STBlocCode* pstChercheBlocNom(const char* pszConteneur, uint32_t nCode);
  STBlocCode* pstChercheBlocQualifie(const char* pszElement, const char* pszNomQualifie);

 private:
  struct Index;

  CContexteVM* m_pclContexte;
  std::vector<std::unique_ptr<SSourceCode>> m_tabSources;
  std::vector<std::unique_ptr<STBlocCode>> m_tabBlocs;  // sorted by key
  std::unique_ptr<Index> m_pclIndex;                    // by folded element name
  uint64_t m_nProchainDynamique = 1;
};

/// The block's module with a reference added; read and checked on first need.
ReponseCode nGetCodeElement(STBlocCode* pstBloc, CModuleCode** ppclModule, CXError* pclErreur);
/// A new frame for the block's code; null with kCodeTrouve: memory is short.
ReponseCode nCreeContexteExecution(STBlocCode* pstBloc, CContexteExecution** ppclContexte,
                                   CXError* pclErreur);
