#pragma once

#include <cstdint>

class CXBlocMemoire;

/// An archive on a walk.
struct IArchiveVisitee {
  virtual const char* pszGetNom() = 0;         // 0
  virtual const char* pszGetNomFichier() = 0;  // 1

 protected:
  ~IArchiveVisitee() = default;
};

/// An element on a walk. Parts are read in the language asked for or one that stands in for it; they are
/// added to the archive that a walk rebuilds, other walks refuse them.
struct IElementVisite {
  virtual const char* pszGetNom() = 0;                                                                 // 0
  virtual uint32_t nGetGenre() = 0;                                                                    // 1
  virtual int32_t bAParties() = 0;                                                                     // 2
  virtual int32_t bAAnnexes() = 0;                                                                     // 3
  virtual int32_t bLitPartie(uint32_t nLangue, CXBlocMemoire* pclBloc) = 0;                            // 4
  virtual int32_t bLitAnnexe(uint32_t nLangue, CXBlocMemoire* pclBloc) = 0;                            // 5
  virtual int32_t bAjoutePartie(uint32_t nLangue, const void* pOctets, uint32_t nOctets) = 0;          // 6
  virtual int32_t bAjouteAnnexe(uint32_t nLangue, const void* pOctets, uint32_t nOctets) = 0;          // 7
  virtual int32_t bLitPartieIndice(uint32_t nPartie, CXBlocMemoire* pclBloc, uint32_t* pnLangue) = 0;  // 8
  virtual int32_t bAjoutePartieOptions(uint32_t nLangue, const void* pOctets, uint32_t nOctets,
                                       uint32_t nOptions) = 0;  // 9
  virtual uint32_t nGetDrapeaux() = 0;                          // 10

 protected:
  ~IElementVisite() = default;
};

enum OptionVisite : uint32_t {
  OV_SANS_ELEMENTS = 1,
  OV_INCLUSES = 2,    // included libraries too
  OV_COMPOSANTS = 4,  // libraries of components too
  OV_COMPAGNONS = 8,  // only archives that ask for a companion, and their marked elements
};

/// Is shown an archive, its elements and the libraries that belong to it. The answer about an archive: 1 go
/// through its content, 2 end the walk, anything else pass over it. An element ends the walk with 2.
struct IVisiteurKVL {
  virtual uint32_t nGetOptions() = 0;  // 0: OptionVisite
  // 1 to 3: the archive itself, a library included in it, one of its components; 4: those further down.
  virtual int32_t nArchive(IArchiveVisitee* piArchive, uint32_t nMot1, uint32_t nMot2) = 0;
  virtual int32_t nIncluse(IArchiveVisitee* piArchive, uint32_t nMot1, uint32_t nMot2) = 0;
  virtual int32_t nComposant(IArchiveVisitee* piArchive, uint32_t nMot1, uint32_t nMot2) = 0;
  virtual int32_t nAutreArchive(IArchiveVisitee* piArchive, uint32_t nMot1, uint32_t nMot2) = 0;
  virtual int32_t nElement(IArchiveVisitee* piArchive, IElementVisite* piElement) = 0;  // 5

 protected:
  ~IVisiteurKVL() = default;
};
