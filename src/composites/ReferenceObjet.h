#pragma once

#include <cstdint>

class CQDCallback;
class CXError;

enum GenreReference : uint32_t {
  GR_AUCUNE = 0,
  GR_VALEUR = 1,
  GR_VALEUR_11 = 11,
  GR_STRUCTURE = 12,
  GR_INSTANCE = 21,
  GR_OBJET_NATIF = 31,
  GR_OBJET_EXTERNE = 41,
};

/// An object with the type through which it is seen. Who fills it owns one reference and gives it back with
/// nLibereReference.
struct STReferenceObjet {
  uint32_t nGenre = GR_AUCUNE;
  void* pObjet = nullptr;
  void* pDescription = nullptr;
  void* pNiveau = nullptr;  // class level of an instance
};
static_assert(sizeof(STReferenceObjet) == 16);

int32_t nLibereReference(STReferenceObjet& stReference);
/// The target counts as empty and owns a reference of its own.
void CopieReferenceObjet(const STReferenceObjet& source, STReferenceObjet& cible);
/// The data-access context that an instance brings along for its methods; null: none. False: it belongs to
/// another thread.
[[nodiscard]] bool bGetDonneesInstance(const STReferenceObjet& stReference, CQDCallback** ppclDonnees,
                                       CXError* pclErreur);
