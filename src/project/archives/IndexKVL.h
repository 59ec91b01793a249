#pragma once

#include <atomic>
#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "foundation/containers/TableHachage.h"
#include "foundation/serialisation/SerialBuffer.h"
#include "project/archives/EnteteKVL.h"

class CIndexKVL;
class CKVL;

constexpr uint64_t kSansIdentifiant = ~uint64_t{0};
constexpr uint32_t kGenreKVL = 0xD0001;  // an included library; also the type of the file itself

/// What the parts of an element are. The low four bits tell how it is kept.
enum DrapeauElement : uint32_t {
  DE_TYPE = 0xF,
  DE_TYPE_INCONNU = 4,    // no main part yet
  DE_TYPE_CONTENEUR = 5,  // read as a stream
  DE_BROUILLE = 0x40,
  DE_COMPRESSE = 0x80,
  DE_REFERENCE = 0x200,  // to an element of another library
  DE_VISITE = 0x400,
  DE_MARQUE_800 = 0x800,
};

inline bool bGenreProjet(uint32_t nGenre) {
  return nGenre == 1 || nGenre == 0x101 || nGenre == 0x1001 || nGenre == 0x10001;
}

/// One language of an element, as it stands in the index.
struct STPartieKVL {
  uint32_t nLangue;
  uint64_t nPosition;  // in the data
  uint32_t nTaille;
};
static_assert(sizeof(STPartieKVL) == 16);

/// An element of an archive. It stays where it is while its archive lives, also when the file was replaced:
/// reads then find the new one. Texts belong to the archive.
struct STElementKVL {
  const char* pszNom = "";
  const char* pszNomPhysique = "";  // the path of its source
  const char* pszNomFichier = "";   // the last part of it
  const char* pszGroupe = "";
  uint32_t nDrapeaux = 0;
  uint32_t nGenre = 0;
  std::vector<STPartieKVL> tabParties;
  std::vector<STPartieKVL> tabAnnexes;
  uint64_t nIdentifiant = kSansIdentifiant;
  SBlocKVL code, extra1, extra2;
  uint32_t nMot = 0;

  CKVL* pclKVL = nullptr;  // whose file holds the data
  CIndexKVL* pclIndex = nullptr;
  STElementKVL* pCompagnon = nullptr;               // the same element with further languages
  std::atomic<STElementKVL*> pReference = nullptr;  // what it refers to, once found

  bool bDansGroupe(const char* pszGroupe) const;  // an empty one: in none

  // Which code caches hold a block that was loaded from here.
  void AjouteIndexCache(uint32_t nCle, int32_t nIndice);
  int32_t nGetIndexCache(uint32_t nCle) const;  // -1: none; -2: none, and the file was replaced meanwhile
  int32_t nRetireIndexCache(uint32_t nCle);     // the index that went, or -1
  void OublieCaches();

 private:
  friend class CIndexKVL;
  struct SIndexCache {
    uint32_t nCle;
    int32_t nIndice;
  };
  std::vector<SIndexCache> m_tabCaches;  // the last added first
  bool m_bRelu = false;
  STElementKVL* m_pMemeNom = nullptr;  // the next in the index
  STElementKVL* m_pMemeFichier = nullptr;
};

/// The elements of an archive, found by name, path or identifier. Searches answer the first that fits, or
/// null.
class CIndexKVL {
 public:
  /// Keeps the decoded index, in which the texts lie. False: it is damaged.
  bool bLit(std::unique_ptr<CXSerialBuffer> pOctets, uint32_t nVersion, CKVL& kvl, bool bRelu);
  void Ecrit(CXSerialBuffer& buffer) const;
  STElementKVL& Ajoute(const char* pszNom, const char* pszNomPhysique, const char* pszGroupe, uint32_t nGenre,
                       CKVL& kvl);

  uint32_t nNombre() const { return m_tabElements.size(); }
  STElementKVL* pclGetElement(uint32_t nIndice) {
    return nIndice < nNombre() ? &m_tabElements[nIndice] : nullptr;
  }
  STElementKVL* pclChercheParNom(const char* pszNom, const char* pszGroupe);
  STElementKVL* pclChercheParChemin(const char* pszChemin);
  STElementKVL* pclChercheParIdentifiant(uint64_t nIdentifiant);
  STElementKVL* pclChercheNomGenre(const char* pszNom, uint32_t nGenre, const char* pszNomPhysique = nullptr);

  // The elements that have a place of their own. Patches replace them.
  enum Place { PROJET, GENRE_9, GENRE_10, PREMIER, kPlaces };
  static Place PlaceDuGenre(uint32_t nGenre);  // PREMIER: none
  STElementKVL* tabPlaces[kPlaces] = {};

 private:
  /// Elements with the same text, in their order.
  struct SListe {
    STElementKVL* pPremier;
    STElementKVL* pDernier;
  };
  using Table = CXTableHachage<const char*, SListe, ClesTexte>;

  void Range(STElementKVL& element);
  static void Indexe(Table& table, const char* pszCle, STElementKVL& element,
                     STElementKVL* STElementKVL::*pSuivant);
  static STElementKVL* pPremier(Table& table, const char* pszCle);

  std::unique_ptr<CXSerialBuffer> m_pOctets;
  std::deque<std::string> m_tabTextes;  // of elements added since
  std::deque<STElementKVL> m_tabElements;
  Table m_tableNoms;
  Table m_tableFichiers;
};
