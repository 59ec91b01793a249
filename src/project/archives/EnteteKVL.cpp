#include "project/archives/EnteteKVL.h"

#include <algorithm>

#include "foundation/VersionMoteur.h"
#include "foundation/serialisation/SerialBuffer.h"
#include "platform/clock.h"

namespace {

constexpr int32_t kTailleTampon = 10;

/// The fields of the block, each with the first version that has it.
template <class Champ>
void Parcourt(SEnteteKVL& st, Champ champ) {
  uint32_t nReserve = 0;
  for (int i = 1; i <= 5; ++i) champ(0, st.tabTextes[i]);
  champ(9, st.tabBlocs[0]);
  champ(9, st.tabBlocs[1]);
  champ(10, st.nVersionRequise);
  champ(10, st.tabTextes[6]);
  champ(10, st.tabTextes[7]);
  champ(11, st.nMot1);
  champ(11, st.nIdentifiant);
  champ(12, st.szTampon);
  champ(12, st.nDeploiement);
  champ(12, st.nDeploiementMinimal);
  champ(31, st.nNiveauPatch);
  champ(31, st.guid);
  champ(32, st.nMineure);
  champ(51, st.nDrapeaux2);
  champ(51, st.tabTextes[8]);
  for (uint16_t& nDate : st.tabDate) champ(52, nDate);
  champ(53, nReserve);
  champ(53, st.blocA.nTaille);
  champ(53, st.blocA.nPosition);
  champ(103, st.blocB.nPosition);
  champ(103, st.blocB.nTaille);
  champ(104, st.tabTextes[9]);
  champ(104, st.tabTextes[10]);
  champ(105, st.tabTextes[11]);
  champ(301, st.tabTextes[12]);
  champ(301, st.tabTextes[13]);
  champ(303, st.tabTextes[14]);
  champ(304, st.nMot6);
  champ(305, st.tabValeurs);
  champ(501, st.tabTextes[15]);
  champ(601, st.nMot7);
}

struct SLecture {
  CXSerialBuffer& buffer;
  uint32_t nVersion;

  template <class T>
  void operator()(uint32_t nDepuis, T& champ) {
    if (nVersion >= nDepuis) Lit(champ);
  }
  void Lit(uint16_t& nValeur) { buffer.__FluxLitU16(nValeur); }
  void Lit(uint32_t& nValeur) { buffer.__FluxLitU32(nValeur); }
  void Lit(uint64_t& nValeur) { buffer.Lit64(nValeur); }
  void Lit(CXSz& szTexte) { buffer.LitCXSz(szTexte); }
  void Lit(SGuid& guid) {
    CXSz szGuid;
    buffer.LitCXSz(szGuid);
    if (!bTexteVersGuid(szGuid.psz(), guid)) guid = {};
  }
  void Lit(std::string& octets) {
    octets.resize(nLitNombre(1));
    buffer.nLit(octets.data(), octets.size());
  }
  void Lit(std::vector<uint32_t>& tabValeurs) {
    tabValeurs.resize(nLitNombre(sizeof(uint32_t)));
    buffer.nLit(tabValeurs.data(), tabValeurs.size() * sizeof(uint32_t));
  }
  /// At most as many as are there.
  uint32_t nLitNombre(uint32_t nTailleElement) {
    uint32_t nNombre;
    buffer.__FluxLitU32(nNombre);
    return std::min(nNombre, buffer.nReste() / nTailleElement);
  }
};

struct SEcriture {
  CXSerialBuffer& buffer;

  template <class T>
  void operator()(uint32_t, T& champ) {
    Ecrit(champ);
  }
  void Ecrit(uint16_t nValeur) { buffer.__FluxEcritU16(nValeur); }
  void Ecrit(uint32_t nValeur) { buffer.__FluxEcritU32(nValeur); }
  void Ecrit(uint64_t nValeur) { buffer.Ecrit64(nValeur); }
  void Ecrit(const CXSz& szTexte) { buffer.EcritCXSz(szTexte); }
  void Ecrit(const SGuid& guid) {
    char szGuid[33];
    GuidVersTexte(guid, szGuid);
    buffer.EcritSz(szGuid);
  }
  void Ecrit(const std::string& octets) {
    buffer.__FluxEcritU32(octets.size());
    buffer.Ecrit(octets.data(), octets.size());
  }
  void Ecrit(const std::vector<uint32_t>& tabValeurs) {
    buffer.__FluxEcritU32(tabValeurs.size());
    buffer.Ecrit(tabValeurs.data(), tabValeurs.size() * sizeof(uint32_t));
  }
};

}  // namespace

void SEnteteKVL::LitBloc(CXSerialBuffer& buffer) {
  Parcourt(*this, SLecture{buffer, nVersion});
  if (szTampon.nLongueur() > kTailleTampon) szTampon = CXSz(szTampon.psz(), kTailleTampon);
}

void SEnteteKVL::EcritBloc(CXSerialBuffer& buffer) {
  const platform::Time maintenant = platform::universal_time();
  nVersionRequise = kVersionLecteurKVL;
  szTampon.Affecte(kszTamponVersion);
  tabDate[0] = maintenant.day;
  tabDate[1] = maintenant.month;
  tabDate[2] = maintenant.year;
  Parcourt(*this, SEcriture{buffer});
}
