#pragma once

#include <cstdint>

#include "foundation/Operations.h"
#include "foundation/Partage.h"

/// The font that a font value (type 65) refers to.
class CXDescriptionPolice {
 public:
  enum Style : uint32_t {
    SP_BASE = 1,
    SP_SOULIGNE = 2,
    SP_ITALIQUE = 4,
    SP_GRAS = 8,
    SP_BARRE = 0x10,
    SP_CONDENSE = 0x100,
    SP_ETENDU = 0x200,
    SP_LARGE = 0x400,
  };

  // The operation table, shared with component modules.
  virtual void Detruit(uint32_t nDrapeaux) { DetruitObjet(this, nDrapeaux); }  // 0
  virtual int32_t Release();                                                   // 1

  CXDescriptionPolice() = default;
  CXDescriptionPolice(const CXDescriptionPolice&) = delete;
  CXDescriptionPolice& operator=(const CXDescriptionPolice&) = delete;

  void AjouteReference() { ::AjouteReference(m_nReferences); }
  void Copie(const CXDescriptionPolice& source);
  void SetNom(const char* pszNom);  // cut to 31 characters

  int32_t m_nReferences = 0;  // the first value that holds the font makes it 1
  char m_szNom[32] = "Arial";
  uint32_t m_nStyle = SP_BASE;
  int32_t m_nTaille = 12;  // in points
  int32_t m_nAngle = 0;
  int32_t m_nCouleur = -3;   // the default colour
  uint32_t m_nAlphabet = 0;  // the low byte is the character set
  int32_t m_tabAttributs[4] = {1, 0, 0, 0};
};
static_assert(sizeof(CXDescriptionPolice) == 76);
