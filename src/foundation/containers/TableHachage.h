#pragma once

#include <algorithm>
#include <cstdint>
#include <exception>
#include <iterator>
#include <utility>
#include <vector>

class CXSz;

/// Bucket counts of all tables, the associative arrays of the language included.
inline constexpr uint32_t kTaillesHachage[] = {
    17,        53,        97,         193,        389,       769,      1543,      3079,
    6151,      12289,     24593,      49157,      98317,     196613,   393241,    786433,
    1572869,   3145739,   6291469,    12582917,   25165843,  50331653, 100663319, 201326611,
    402653189, 805306457, 1610612741, 3221225473, 4294967291};
inline constexpr uint32_t kNombreTaillesHachage = std::size(kTaillesHachage);

/// The same for texts that differ in case and accents only; 0 for an empty one.
uint32_t nHacheTexteReplie(const char* pszTexte);

/// Keys that are numbers or pointers.
struct ClesSimples {
  static uint32_t nHache(uint64_t nCle) { return nCle ^ nCle >> 32; }
  static uint32_t nHache(const void* pCle) { return reinterpret_cast<uintptr_t>(pCle); }
  template <class T>
  static bool bEgales(const T& a, const T& b) {
    return a == b;
  }
};

/// Keys that are names: neither case nor accents count. A CXSz key is owned by its table.
struct ClesTexte {
  static uint32_t nHache(const char* pszCle) { return nHacheTexteReplie(pszCle); }
  static uint32_t nHache(const CXSz& szCle);
  static bool bEgales(const char* a, const char* b);
  static bool bEgales(const CXSz& a, const char* b);
  static bool bEgales(const CXSz& a, const CXSz& b);
};

/// Hash table that grows and shrinks with its content. Its entries lie in one array, in whose order walks
/// show them. A key may be added more than once: searches find the last one.
template <class Cle, class Valeur, class Regles = ClesSimples>
class CXTableHachage {
 public:
  struct Entree {
    Cle cle{};
    Valeur valeur{};

   private:
    friend CXTableHachage;
    uint32_t nHachage = 0;
    uint32_t nSuivante = 0;  // number (index + 1) of the next entry of the bucket, or of the next free one
  };

  explicit CXTableHachage(uint32_t nPlaces = 7) { Vide(nPlaces); }

  uint32_t nNombre() const { return m_nNombre; }
  uint32_t nCapacite() const { return m_tabEntrees.size(); }

  /// False when memory is short.
  [[nodiscard]] bool bAjoute(Cle cle, Valeur valeur) {
    if (!m_nLibre && !bAgrandit()) return false;
    const uint32_t nNumero = m_nLibre;
    Entree& entree = m_tabEntrees[nNumero - 1];
    m_nLibre = entree.nSuivante & ~kMarqueLibre;
    entree.nHachage = Regles::nHache(cle);
    entree.cle = std::move(cle);
    entree.valeur = std::move(valeur);
    entree.nSuivante = std::exchange(nAlveole(entree.nHachage), nNumero);
    ++m_nNombre;
    return true;
  }

  template <class C>
  Valeur* pCherche(const C& cle) {
    const uint32_t nNumero = *pChercheLien(cle);
    return nNumero ? &m_tabEntrees[nNumero - 1].valeur : nullptr;
  }

  /// The values of a key one after the other, the last added first. The position begins at 0.
  template <class C>
  bool bChercheCleSuivante(uint32_t& nPosition, const C& cle, Valeur& valeur) {
    const uint32_t nHachage = Regles::nHache(cle);
    uint32_t n = nPosition ? m_tabEntrees[nPosition - 1].nSuivante : nAlveole(nHachage);
    for (; n; n = m_tabEntrees[n - 1].nSuivante) {
      const Entree& entree = m_tabEntrees[n - 1];
      if (entree.nHachage != nHachage || !Regles::bEgales(entree.cle, cle)) continue;
      valeur = entree.valeur;
      nPosition = n;
      return true;
    }
    return false;
  }

  template <class C>
  bool bSupprime(const C& cle, Valeur* pValeur = nullptr, Cle* pCle = nullptr) {
    uint32_t* pLien = pChercheLien(cle);
    if (!*pLien) return false;
    Entree& entree = m_tabEntrees[*pLien - 1];
    if (pValeur) *pValeur = std::move(entree.valeur);
    if (pCle) *pCle = std::move(entree.cle);
    Retire(pLien);
    return true;
  }
  /// Removes the entry of the key that holds this very value.
  template <class C>
  bool bSupprimePaire(const C& cle, const Valeur& valeur) {
    uint32_t* pLien = pChercheLien(cle, [&](const Entree& entree) { return entree.valeur == valeur; });
    if (!*pLien) return false;
    Retire(pLien);
    return true;
  }

  /// The next entry of a walk, whose position begins at 0; null at its end. A walk that is left earlier is
  /// ended by FinParcours. During a walk entries may be removed.
  Entree* pParcourt(uint32_t& nPosition) {
    if (!nPosition) ++m_nParcours;
    while (nPosition < nCapacite()) {
      Entree& entree = m_tabEntrees[nPosition++];
      if (!(entree.nSuivante & kMarqueLibre)) return &entree;
    }
    FinParcours();
    return nullptr;
  }
  void FinParcours() { --m_nParcours; }
  /// Removes the entry that the walk has just given.
  void RetireCourante(uint32_t nPosition) { Retire(pLienVers(nPosition)); }

  void Vide(uint32_t nPlaces = 7) {
    uint32_t nTaille = 0;
    while (nTaille + 1 < kNombreTaillesHachage && kTaillesHachage[nTaille + 1] < 2 * nPlaces) ++nTaille;
    std::vector<Entree> anciennes(nPlaces);
    std::vector<uint32_t> alveoles(kTaillesHachage[nTaille]);
    for (Entree& entree : anciennes) entree.nSuivante = kMarqueLibre;
    m_nTaille = nTaille;
    m_nNombre = 0;
    m_tabAlveoles.swap(alveoles);
    m_tabEntrees.swap(anciennes);  // freed last: a destructor may look into this table
    ChaineLibres();
  }

 private:
  static constexpr uint32_t kMarqueLibre = 0x80000000;

  uint32_t& nAlveole(uint32_t nHachage) { return m_tabAlveoles[nHachage % m_tabAlveoles.size()]; }

  /// The link that leads to the entry of a key: it holds 0 when there is none.
  template <class C>
  uint32_t* pChercheLien(const C& cle) {
    return pChercheLien(cle, [](const Entree&) { return true; });
  }
  template <class C, class Condition>
  uint32_t* pChercheLien(const C& cle, Condition bConvient) {
    const uint32_t nHachage = Regles::nHache(cle);
    uint32_t* pLien = &nAlveole(nHachage);
    while (*pLien) {
      Entree& entree = m_tabEntrees[*pLien - 1];
      if (entree.nHachage == nHachage && Regles::bEgales(entree.cle, cle) && bConvient(entree)) {
        break;
      }
      pLien = &entree.nSuivante;
    }
    return pLien;
  }

  /// The link that leads to an entry in use.
  uint32_t* pLienVers(uint32_t nNumero) {
    uint32_t* pLien = &nAlveole(m_tabEntrees[nNumero - 1].nHachage);
    while (*pLien != nNumero) pLien = &m_tabEntrees[*pLien - 1].nSuivante;
    return pLien;
  }

  void Retire(uint32_t* pLien) {
    const uint32_t nNumero = *pLien;
    Entree& entree = m_tabEntrees[nNumero - 1];
    const Entree retiree = std::exchange(entree, Entree{});  // goes last: its destructors may use this table
    *pLien = retiree.nSuivante;
    entree.nSuivante = std::exchange(m_nLibre, nNumero) | kMarqueLibre;
    --m_nNombre;
    if (!m_nParcours && m_nTaille && m_nNombre < kTaillesHachage[m_nTaille - 1] / 4) Retrecit();
  }

  bool bAgrandit() {
    uint32_t nTaille = m_nTaille + 1;
    while (nTaille < kNombreTaillesHachage && kTaillesHachage[nTaille] / 2 <= nCapacite()) ++nTaille;
    return nTaille < kNombreTaillesHachage && bDimensionne(nTaille);
  }

  void Retrecit() {
    uint32_t nTaille = m_nTaille - 1;
    while (nTaille && m_nNombre < kTaillesHachage[nTaille - 1] / 2) --nTaille;
    uint32_t nPlace = 0;
    for (uint32_t i = kTaillesHachage[nTaille] / 2; i < nCapacite(); ++i) {
      if (m_tabEntrees[i].nSuivante & kMarqueLibre) continue;
      while (!(m_tabEntrees[nPlace].nSuivante & kMarqueLibre)) ++nPlace;
      *pLienVers(i + 1) = nPlace + 1;
      std::swap(m_tabEntrees[nPlace], m_tabEntrees[i]);
    }
    if (bDimensionne(nTaille)) m_tabEntrees.shrink_to_fit();
  }

  bool bDimensionne(uint32_t nTaille) {
    const uint32_t nAnciennes = nCapacite();
    std::vector<uint32_t> alveoles;
    try {
      alveoles.resize(kTaillesHachage[nTaille]);
      m_tabEntrees.resize(kTaillesHachage[nTaille] / 2);
      m_tabAlveoles.swap(alveoles);
      m_nTaille = nTaille;
    } catch (const std::exception&) {
    }
    for (uint32_t i = nAnciennes; i < nCapacite(); ++i) m_tabEntrees[i].nSuivante = kMarqueLibre;
    ChaineLibres();
    for (uint32_t nPremiere : alveoles) Rechaine(nPremiere);
    return m_nLibre != 0;
  }

  void ChaineLibres() {
    m_nLibre = 0;
    for (uint32_t i = nCapacite(); i > 0; --i) {
      uint32_t& nSuivante = m_tabEntrees[i - 1].nSuivante;
      if (nSuivante & kMarqueLibre) nSuivante = std::exchange(m_nLibre, i) | kMarqueLibre;
    }
  }

  /// Brings the entries of a former chain to their buckets, the last one first: equal keys keep their order.
  void Rechaine(uint32_t nPremiere) {
    uint32_t nDerniere = 0;
    while (nPremiere) {
      uint32_t& nSuivante = m_tabEntrees[nPremiere - 1].nSuivante;
      const uint32_t nReste = std::exchange(nSuivante, nDerniere);
      nDerniere = std::exchange(nPremiere, nReste);
    }
    while (nDerniere) {
      Entree& entree = m_tabEntrees[nDerniere - 1];
      uint32_t& nTete = nAlveole(entree.nHachage);
      const uint32_t nReste = std::exchange(entree.nSuivante, nTete);
      nTete = std::exchange(nDerniere, nReste);
    }
  }

  std::vector<Entree> m_tabEntrees;
  std::vector<uint32_t> m_tabAlveoles;  // numbers of the first entries
  uint32_t m_nTaille = 0;               // index of the bucket count
  uint32_t m_nNombre = 0;
  uint32_t m_nLibre = 0;  // number of the first free entry
  uint32_t m_nParcours = 0;
};
