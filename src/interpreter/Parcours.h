#pragma once

#include <cstdint>

class CElement;
class CVM;
class CXError;
struct SValeurVM;

/// Walks the elements of a container, the pieces of a text or the rows of a table for the FOR EACH loops. The
/// loop block that runs it owns it.
class IParcours {
 public:
  enum Reponse : int32_t { kElement, kFin, kErreur };

  virtual int32_t nPremier(CVM* pclVM, CXError* pclErreur) = 0;                           // 0: Reponse
  virtual int32_t nSuivant(CVM* pclVM, CXError* pclErreur) = 0;                           // 1: Reponse
  virtual int32_t bGetValeur(SValeurVM* pclCellule, CVM* pclVM, CXError* pclErreur) = 0;  // 2
  virtual int32_t bGetValeurBis(SValeurVM* pclCellule, CVM* pclVM, CXError* pclErreur) {  // 3
    return bGetValeur(pclCellule, pclVM, pclErreur);
  }
  virtual CElement* pclGetElement(CXError* pclErreur);                                                   // 4
  virtual CElement* pclGetElementPosition(uint32_t nMot1, uint32_t nMot2, CXError* pclErreur);           // 5
  virtual int32_t nIdentite(int32_t nCompteur) { return nCompteur; }                                     // 6
  virtual int32_t bGetIndice(int32_t nCompteur, SValeurVM* pclCellule, CVM* pclVM, CXError* pclErreur);  // 7
  virtual int32_t bParcourt(void* /*pConteneur*/) { return 0; }                                          // 8
  virtual int32_t nReserve9(uint32_t /*nMot*/) { return 0; }                                             // 9
  virtual int32_t nGetIndice() { return -1; }                                                            // 10
  virtual int32_t nTermine(CVM* /*pclVM*/) { return 1; }                                                 // 11
  virtual void Detruit(uint32_t nDrapeaux) = 0;                                                          // 12

 protected:
  ~IParcours() = default;
};

enum DrapeauParcours : uint32_t {
  kParcoursAvant = 0x1,
  kParcoursEmpilePosition = 0x10,
  kParcoursEmpileCompteur = 0x20,
  kParcoursEmpileValeur = 0x40,
  kBoucleTestee = 0x10000,
  kParcoursFiltre = 0x20000,
  kParcoursSecondeVariable = 0x200000,
};

/// The state of the innermost loop. The machine holds one; a loop that starts saves it in its frame and gets
/// a cleared one, a loop that ends puts the saved one back. A plain record that is copied whole.
///
/// Counted loops work through pointers to the counter, the end and the step. These may lie in the block
/// itself: a saved copy works again once it is back in the machine.
struct stParcours {
  int32_t nCompteur;    // of a loop without variable; for a walk, what nIdentite gives
  uint32_t nMotBoucle;  // from the code
  int32_t nPosition;    // in a walk, from 1
  uint32_t nMotParcours;
  IParcours* piParcours;
  uint32_t nVariable;  // slot of the loop variable; 0xFFFF: none
  const char* pszVariable;
  CElement* pclSauve;  // what stood in that slot
  int32_t* pnCourant;
  int32_t* pnFin;
  int32_t* pnPas;
  int32_t nFin;
  int32_t nPas;
  double* prCourant;
  double* prFin;
  double* prPas;
  double rFin;
  double rPas;
  char* pszFichier;  // of a walk over a data file
  char* pszCle;
  void* hFichier;
  void* hParcours;
  uint32_t nDrapeaux;  // DrapeauParcours
  uint32_t nReserve;
};
static_assert(sizeof(stParcours) == 104);

/// Ends a walk over a data file: the end that the program asks for keeps the data-access context as it is.
void TermineParcoursFichier(CVM& vm, stParcours& parcours, bool bGardeContexte);
