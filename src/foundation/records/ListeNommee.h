#pragma once

#include <vector>

#include "foundation/strings/Sz.h"
#include "platform/ref.h"

class CSessionZQE;

/// A call-back of the program that embeds the engine, with those that it registered below it under the names
/// of elements.
class CXListeNommee : public platform::Counted {
 public:
  CXListeNommee(void* pfnRappel, void* pUtilisateur, CSessionZQE* pclSession, const char* pszNom)
      : m_pfnRappel(pfnRappel), m_pUtilisateur(pUtilisateur), m_pclSession(pclSession), m_szNom(pszNom) {}

  /// The child belongs to this node.
  CXListeNommee* pclAjouteFils(const char* pszNom, void* pfnRappel, void* pUtilisateur);
  /// The first child of that name; neither case nor accents count.
  CXListeNommee* pclChercheFils(const char* pszNom) const;

  void* const m_pfnRappel;
  void* const m_pUtilisateur;       // handed back to it
  CSessionZQE* const m_pclSession;  // null: not set for a session
  CXSz m_szNom;                     // who takes a child for its element empties it

 private:
  std::vector<platform::Ref<CXListeNommee>> m_tabFils;
};
