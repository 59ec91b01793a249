/*
 * Copies a named shared zone into three lists of blocks, two of values and one of texts, and then
 * answers from that copy. bOuvre maps the zone read-only and a Lecteur walks it from front to back
 * with a single position, so the lists have to be read in the order in which they are stored. The
 * view ends with bOuvre; later calls use only the copied bytes.
 */
#include "foundation/system/ZoneMemoirePartagee.h"

#include <algorithm>
#include <new>

#include "foundation/strings/Sz.h"
#include "foundation/system/VueMappee.h"
#include "values/dynamic/ValeurDynamique.h"

namespace {

constexpr char kszNomZone[] = "KovalinMemoryZoneTst";
constexpr uint32_t kEntete = 2;

std::string NomLibre() {
  std::string nom = kszNomZone;
  // The bare name is tried first, then the name followed by 0, 1 and so on, until no zone opens.
  for (int i = 0; platform::open_zone({nom}); ++i) nom = kszNomZone + std::to_string(i);
  return nom;
}

/// Everything is read once, since the zone's owner could change it between two looks.
class Lecteur {
 public:
  explicit Lecteur(const CXVueMappee& vue) : m_vue(vue) {}

  bool bLitListe(CXZoneMemoirePartagee::Liste& tabBlocs) {
    uint32_t nBlocs;
    if (!bLit(&nBlocs, sizeof nBlocs)) return false;
    for (; nBlocs; --nBlocs) {
      uint32_t tabTete[2];  // identifier, length
      // The length is tested before the string is allocated, so a damaged one cannot ask for more
      // memory than the zone has left. The read before it keeps m_nPosition within the size, so
      // the subtraction cannot wrap.
      if (!bLit(tabTete, sizeof tabTete) || tabTete[1] > m_vue.nTaille() - m_nPosition) return false;
      std::string octets(tabTete[1], '\0');
      if (!bLit(octets.data(), octets.size())) return false;
      tabBlocs.push_back({tabTete[0], std::move(octets)});
    }
    return true;
  }

 private:
  bool bLit(void* pDestination, uint32_t nOctets) {
    if (!m_vue.bLit(m_nPosition, pDestination, nOctets)) return false;
    m_nPosition += nOctets;
    return true;
  }

  const CXVueMappee& m_vue;
  uint32_t m_nPosition = kEntete;
};

}  // namespace

CXZoneMemoirePartagee::CXZoneMemoirePartagee(const char* pszNom) : m_nom(pszNom ? pszNom : NomLibre()) {}

void CXZoneMemoirePartagee::Vide() {
  for (Liste& valeurs : m_tabValeurs) valeurs.clear();
  m_tabTextes.clear();
}

bool CXZoneMemoirePartagee::bOuvre() {
  Vide();
  const platform::Ref<platform::Zone> zone = platform::open_zone({m_nom});
  if (!zone || !platform::owner_trusted(*zone)) return false;
  const CXVueMappee vue(zone, false);
  Lecteur lecteur(vue);
  try {
    if (lecteur.bLitListe(m_tabValeurs[0]) && lecteur.bLitListe(m_tabValeurs[1]) &&
        lecteur.bLitListe(m_tabTextes)) {
      return true;
    }
  } catch (const std::bad_alloc&) {
  }
  // A failure half way, or a lack of memory, leaves no partial lists behind.
  Vide();
  return false;
}

void CXZoneMemoirePartagee::ChargeValeurZone(int32_t nListe, uint32_t nIndice,
                                             CValeurDynamique& valeur) const {
  const Bloc& bloc = m_tabValeurs[nListe][nIndice];
  uint8_t nType = bloc.nIdentifiant;
  if (nType == zqBloc) nType = zqBuffer;  // the bytes stay here
  // Strings come with the closing NUL of saved ones or without it.
  const size_t nOctets = bloc.octets.size();
  // A Unicode text with an odd count drops its last byte, so 7 bytes become 6; a zqChaîne drops
  // one only if it is NUL.
  const bool bFin = nType == zqChaîneUnicode ? nOctets % 2 : nType == zqChaîne && bloc.octets.ends_with('\0');
  valeur.SetSauvee(nType, bloc.octets.data(), nOctets - bFin);
}

bool CXZoneMemoirePartagee::bLitTexteZone(uint32_t nIdentifiant, CXSz& szTexte) const {
  // If a number occurs twice, the first block wins.
  const auto bloc = std::find_if(m_tabTextes.begin(), m_tabTextes.end(),
                                 [&](const Bloc& autre) { return autre.nIdentifiant == nIdentifiant; });
  if (bloc == m_tabTextes.end()) return false;
  szTexte.Affecte(bloc->octets.c_str());
  return true;
}
