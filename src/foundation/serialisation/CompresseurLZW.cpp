#include "foundation/serialisation/CompresseurLZW.h"

#include <algorithm>
#include <cstring>
#include <memory>

namespace {

// A frame: method, length of what follows the header; compressed data also have their own length and a zero
// word.
constexpr uint8_t kStocke = 0, kLZW = 4;
constexpr uint32_t kEnteteStocke = 5, kEnteteLZW = 11;
constexpr uint32_t kPlusCourt = 20;  // shorter data are stored

// Codes: 1 to 256 stand for the single bytes.
constexpr uint32_t kRemiseAZero = 0, kFin = 257, kPremierLibre = 258, kNombreCodes = 65536;
constexpr uint32_t kLargeurMin = 9, kLargeurMax = 16;

void EcritU32(uint8_t* pOctets, uint32_t nValeur) {
  memcpy(pOctets, &nValeur, sizeof nValeur);
}

uint32_t nLitU32(const uint8_t* pOctets) {
  uint32_t nValeur;
  memcpy(&nValeur, pOctets, sizeof nValeur);
  return nValeur;
}

class Encodeur {
 public:
  Encodeur(std::span<const uint8_t> donnees, uint8_t* pTrame) : m_donnees(donnees), m_pTrame(pTrame) {}

  /// Answers the size of the frame; 0 when the data do not shrink.
  uint32_t nEncode() {
    const uint32_t nOctets = m_donnees.size();
    const uint32_t nLimite = nOctets + 3;
    RemetAZero();
    while (m_nLus < nOctets) {
      if (m_nPosition >= nLimite) return 0;
      uint32_t nCode = m_donnees[m_nLus++] + 1;
      uint16_t* pCase = nullptr;
      while (m_nLus < nOctets) {
        pCase = pChercheCase(nCode, m_donnees[m_nLus]);
        if (!pCase || !*pCase) break;
        nCode = *pCase;
        ++m_nLus;
      }
      EcritCode(nCode);
      if (m_nLus < nOctets) {
        Ajoute(nCode, m_donnees[m_nLus], pCase);
      } else {  // a string that nobody will look for, but the decoder counts it
        Ajoute(nCode, 0x0F, pChercheCase(nCode, 0x0F, true));
      }
    }
    if (m_nPosition >= nLimite) return 0;
    EcritCode(kFin);
    if (m_nBits) m_pTrame[m_nPosition++] = m_nAttente;
    m_pTrame[0] = kLZW;
    EcritU32(m_pTrame + 1, m_nPosition - kEnteteLZW);
    EcritU32(m_pTrame + 5, nOctets);
    m_pTrame[9] = m_pTrame[10] = 0;
    return m_nPosition;
  }

 private:
  static constexpr uint32_t kCases = 131072;
  struct Chaine {
    uint16_t nPrefixe;  // the code of the string without its last byte
    uint8_t nOctet;
    bool operator==(const Chaine&) const = default;
  };

  void RemetAZero() {
    std::fill_n(m_tabCases.get(), kCases, 0);
    m_nSuivant = kPremierLibre;
    m_nLargeur = kLargeurMin;
    m_dMeilleurGain = 0;
  }

  /// The place of a string: where it is, else the first free one; null when the eleven places that it may
  /// have are taken.
  uint16_t* pChercheCase(uint32_t nPrefixe, uint8_t nOctet, bool bLibre = false) {
    const Chaine chaine{static_cast<uint16_t>(nPrefixe), nOctet};
    const uint32_t nPremiere = ((nOctet * 256 + nPrefixe) * 2 + 1) % kCases;
    uint16_t* pCase = &m_tabCases[nPremiere];
    for (uint32_t nEssai = 0; *pCase && (bLibre || m_tabChaines[*pCase] != chaine); ++nEssai) {
      if (nEssai == 10) return nullptr;
      pCase = &m_tabCases[(nPremiere + nEssai + 1019) % 65536 * 2];
    }
    return pCase;
  }

  void Ajoute(uint32_t nPrefixe, uint8_t nOctet, uint16_t* pCase) {
    if (m_nSuivant == kNombreCodes) return SurveilleGain();
    if (!pCase) {
      if (m_nLargeur < kLargeurMax && m_nSuivant == 1u << m_nLargeur) ++m_nLargeur;
      EcritCode(kRemiseAZero);
      return RemetAZero();
    }
    *pCase = m_nSuivant;
    m_tabChaines[m_nSuivant++] = {static_cast<uint16_t>(nPrefixe), nOctet};
    if (m_nLargeur < kLargeurMax && m_nSuivant > 1u << m_nLargeur) ++m_nLargeur;
  }

  // A full dictionary serves until it shortens the data less than it once did.
  void SurveilleGain() {
    const double dGain = (1 - static_cast<double>(m_nPosition - kEnteteLZW) / m_nLus) * 100;
    m_dMeilleurGain = std::max(m_dMeilleurGain, dGain);
    const double dTolerance = (100 - m_dMeilleurGain) * 0.01 < 0.2 ? 0.2 : 0;
    if (m_dMeilleurGain > dGain + dTolerance) {
      EcritCode(kRemiseAZero);
      RemetAZero();
    }
  }

  void EcritCode(uint32_t nCode) {
    m_nAttente |= nCode << m_nBits;
    for (m_nBits += m_nLargeur; m_nBits > 7; m_nBits -= 8) {
      m_pTrame[m_nPosition++] = m_nAttente;
      m_nAttente >>= 8;
    }
  }

  std::span<const uint8_t> m_donnees;
  uint8_t* m_pTrame;
  uint32_t m_nLus = 0;
  uint32_t m_nPosition = kEnteteLZW;
  uint32_t m_nAttente = 0;  // bits not yet written, the first lowest
  uint32_t m_nBits = 0;
  uint32_t m_nLargeur, m_nSuivant;
  double m_dMeilleurGain;  // in percent, with a full dictionary
  std::unique_ptr<uint16_t[]> m_tabCases = std::make_unique_for_overwrite<uint16_t[]>(kCases);  // codes
  std::unique_ptr<Chaine[]> m_tabChaines = std::make_unique_for_overwrite<Chaine[]>(kNombreCodes);
};

class Decodeur {
 public:
  Decodeur(std::span<const uint8_t> codes, uint32_t nTaille, std::vector<uint8_t>& donnees)
      : m_codes(codes), m_nTaille(nTaille), m_donnees(donnees) {}

  bool bDecode() {
    uint32_t nPosition = 0;
    uint32_t nSuivant = kFin;  // the string that the next code completes; none after a reset
    while (nPosition < m_nTaille) {
      uint32_t nCode;
      if (!bLitCode(nCode)) return false;
      if (nCode == kRemiseAZero) {
        nSuivant = kFin;
        m_nLargeur = kLargeurMin;
        continue;
      }
      if (nCode == kFin || nCode > nSuivant) return false;
      uint32_t nLongueur = 1;
      if (nCode < kFin) {
        if (!bPlace(nPosition, 1)) return false;
        m_donnees[nPosition] = nCode - 1;
      } else {
        // The string that this very code completes ends with its own first byte.
        const uint32_t nDebut = m_tabDebuts[nCode];
        nLongueur = (nCode == nSuivant ? nPosition : m_tabDebuts[nCode + 1]) - nDebut + 1;
        if (!bPlace(nPosition, nLongueur)) return false;
        uint8_t* pCible = &m_donnees[nPosition];
        const uint8_t* pSource = &m_donnees[nDebut];
        for (uint32_t i = 0; i < nLongueur; ++i) pCible[i] = pSource[i];
      }
      if (nSuivant < kNombreCodes) {
        m_tabDebuts[++nSuivant] = nPosition;
        if (m_nLargeur < kLargeurMax && nSuivant >= 1u << m_nLargeur) ++m_nLargeur;
      }
      nPosition += nLongueur;
    }
    m_donnees.resize(nPosition);
    return true;
  }

 private:
  bool bLitCode(uint32_t& nCode) {
    for (; m_nBits < 24 && m_nLus < m_codes.size(); m_nBits += 8) {
      m_nAttente |= m_codes[m_nLus++] << m_nBits;
    }
    if (m_nBits < m_nLargeur) return false;
    nCode = m_nAttente % (1u << m_nLargeur);
    m_nAttente >>= m_nLargeur;
    m_nBits -= m_nLargeur;
    return true;
  }

  bool bPlace(uint32_t nPosition, uint32_t nOctets) {
    if (nOctets > m_nTaille - nPosition) return false;
    if (nPosition + nOctets > m_donnees.size()) {
      const uint64_t nVoulue = std::max(8ull * m_codes.size(), 2ull * (nPosition + nOctets));
      m_donnees.resize(std::min<uint64_t>(m_nTaille, nVoulue));
    }
    return true;
  }

  std::span<const uint8_t> m_codes;
  uint32_t m_nTaille;
  std::vector<uint8_t>& m_donnees;
  uint32_t m_nLus = 0;
  uint32_t m_nAttente = 0;
  uint32_t m_nBits = 0;
  uint32_t m_nLargeur = kLargeurMin;
  // Every string has been written already: that of code c runs from m_tabDebuts[c] up to and with the byte at
  // m_tabDebuts[c + 1], where the code after it began.
  std::unique_ptr<uint32_t[]> m_tabDebuts = std::make_unique_for_overwrite<uint32_t[]>(kNombreCodes + 1);
};

}  // namespace

std::vector<uint8_t> CXCompresseurLZW::Compresse(std::span<const uint8_t> donnees) {
  // The codes overshoot the limit by a few bytes before they give up.
  std::vector<uint8_t> trame(donnees.size() + 7);
  uint32_t nTrame = donnees.size() < kPlusCourt ? 0 : Encodeur(donnees, trame.data()).nEncode();
  if (!nTrame) {
    trame[0] = kStocke;
    EcritU32(&trame[1], donnees.size());
    std::copy(donnees.begin(), donnees.end(), &trame[kEnteteStocke]);
    nTrame = kEnteteStocke + donnees.size();
  }
  trame.resize(nTrame);
  return trame;
}

bool CXCompresseurLZW::bDecompresse(std::span<const uint8_t> trame, std::vector<uint8_t>& donnees) {
  donnees.clear();
  if (trame.size() < kEnteteStocke) return false;
  const uint32_t nLongueur = nLitU32(&trame[1]);
  if (trame[0] == kStocke) {
    if (nLongueur > trame.size() - kEnteteStocke) return false;
    const auto contenu = trame.subspan(kEnteteStocke, nLongueur);
    donnees.assign(contenu.begin(), contenu.end());
    return true;
  }
  if (trame[0] != kLZW || trame.size() < kEnteteLZW || nLongueur > trame.size() - kEnteteLZW) return false;
  const uint32_t nTaille = nLitU32(&trame[5]);
  return nTaille <= donnees.max_size() &&
         Decodeur(trame.subspan(kEnteteLZW, nLongueur), nTaille, donnees).bDecode();
}
