#pragma once

#include <cstdint>

#include "foundation/Operations.h"

/// Doubly-linked list of copied elements, with a cursor that makes walks by index cheap. The hash tables'
/// buckets are such lists.
class CXListe {
 public:
  /// The element's bytes follow its node.
  struct Noeud {
    Noeud* pSuivant;
    Noeud* pPrecedent;
    void* pElement() { return this + 1; }
  };

  CXListe() = default;
  explicit CXListe(uint32_t nTailleElement) : m_nTailleElement(nTailleElement) {}
  ~CXListe() { Vide(); }
  CXListe& operator=(const CXListe&) = delete;

  /// Moves the cursor there and answers the element; null in an empty list.
  void* pPositionne(int32_t nIndice);
  /// Puts a copy beside the cursor, which moves to it. Null when memory is short.
  Noeud* Ajoute(const void* pElement, bool bAvant = false);
  int32_t SupprimeCourant();  // the cursor moves to the element before, else to the first; the new count
  void Vide();

  int32_t nNombre() const { return m_nNombre; }
  int32_t nCurseur() const { return m_nCurseur; }  // -1: none
  Noeud* pPremier() const { return m_pPremier; }

 protected:
  CXListe(const CXListe&) = default;  // shares the nodes: see CXListeCopie

  Noeud* m_pPremier = nullptr;
  Noeud* m_pDernier = nullptr;
  Noeud* m_pCurseur = nullptr;
  uint32_t m_nTailleElement = 8;
  int32_t m_nNombre = 0;
  int32_t m_nCurseur = -1;
};
static_assert(sizeof(CXListe) == 24);

/// A second cursor over the nodes of another list, which goes on owning them.
class CXListeCopie : public CXListe {
 public:
  explicit CXListeCopie(const CXListe& source) : CXListe(source) {}
  ~CXListeCopie() { m_pPremier = nullptr; }
};

/// Base of objects that sit in a ring kept by their owner. An unlinked node points to itself both ways.
class CXNoeudListe {
 public:
  virtual void Detruit(uint32_t nDrapeaux) { DetruitObjet(this, nDrapeaux); }  // 0

  CXNoeudListe() = default;
  ~CXNoeudListe() { Detache(); }
  CXNoeudListe(const CXNoeudListe&) = delete;
  CXNoeudListe& operator=(const CXNoeudListe&) = delete;

  void Attache(CXNoeudListe& suivant);  // before that node: at the end of the ring, when it is the anchor
  void Detache();
  CXNoeudListe* pclSuivant() const { return m_pclSuivant; }
  CXNoeudListe* pclPrecedent() const { return m_pclPrecedent; }

 private:
  CXNoeudListe* m_pclSuivant = this;
  CXNoeudListe* m_pclPrecedent = this;
};
static_assert(sizeof(CXNoeudListe) == 12);
