#include "foundation/serialisation/CompresseurLZW.h"

#include <algorithm>
#include <cstring>
#include <memory>

namespace {

// A frame: method, length of what follows the header; compressed data also have their own length and a zero
// word.
constexpr uint8_t nStocke = 0, nLZW = 4;
constexpr uint32_t nEnteteStocke = 5, nEnteteLZW = 11;
constexpr uint32_t nPlusCourt = 20;  // shorter data are stored

// Codes: 1 to 256 stand for the single bytes.
constexpr uint32_t nRemiseAZero = 0, nFin = 257, nPremierLibre = 258, nNombreCodes = 65536;
constexpr uint32_t nLargeurMin = 9, nLargeurMax = 16;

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
    EcritCode(nFin);
    if (m_nBits) m_pTrame[m_nPosition++] = m_nAttente;
    m_pTrame[0] = nLZW;
    EcritU32(m_pTrame + 1, m_nPosition - nEnteteLZW);
    EcritU32(m_pTrame + 5, nOctets);
    m_pTrame[9] = m_pTrame[10] = 0;
    return m_nPosition;
  }

 private:
  static constexpr uint32_t nCases = 131072;
  struct Chaine {
    uint16_t nPrefixe;  // the code of the string without its last byte
    uint8_t nOctet;
    bool operator==(const Chaine&) const = default;
  };

  void RemetAZero() {
    std::fill_n(m_tabCases.get(), nCases, 0);
    m_nSuivant = nPremierLibre;
    m_nLargeur = nLargeurMin;
    m_dMeilleurGain = 0;
  }

  /// The place of a string: where it is, else the first free one; null when the eleven places that it may
  /// have are taken.
  uint16_t* pChercheCase(uint32_t nPrefixe, uint8_t nOctet, bool bLibre = false) {
    const Chaine chaine{static_cast<uint16_t>(nPrefixe), nOctet};
    const uint32_t nPremiere = ((nOctet * 256 + nPrefixe) * 2 + 1) % nCases;
    uint16_t* pCase = &m_tabCases[nPremiere];
    for (uint32_t nEssai = 0; *pCase && (bLibre || m_tabChaines[*pCase] != chaine); ++nEssai) {
      if (nEssai == 10) return nullptr;
      pCase = &m_tabCases[(nPremiere + nEssai + 1019) % 65536 * 2];
    }
    return pCase;
  }

  void Ajoute(uint32_t nPrefixe, uint8_t nOctet, uint16_t* pCase) {
    if (m_nSuivant == nNombreCodes) return SurveilleGain();
    if (!pCase) {
      if (m_nLargeur < nLargeurMax && m_nSuivant == 1u << m_nLargeur) ++m_nLargeur;
      EcritCode(nRemiseAZero);
      return RemetAZero();
    }
    *pCase = m_nSuivant;
    m_tabChaines[m_nSuivant++] = {static_cast<uint16_t>(nPrefixe), nOctet};
    if (m_nLargeur < nLargeurMax && m_nSuivant > 1u << m_nLargeur) ++m_nLargeur;
  }

  // A full dictionary serves until it shortens the data less than it once did.
  void SurveilleGain() {
    const double dGain = (1 - static_cast<double>(m_nPosition - nEnteteLZW) / m_nLus) * 100;
    m_dMeilleurGain = std::max(m_dMeilleurGain, dGain);
    const double dTolerance = (100 - m_dMeilleurGain) * 0.01 < 0.2 ? 0.2 : 0;
    if (m_dMeilleurGain > dGain + dTolerance) {
      EcritCode(nRemiseAZero);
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
  uint32_t m_nPosition = nEnteteLZW;
  uint32_t m_nAttente = 0;  // bits not yet written, the first lowest
  uint32_t m_nBits = 0;
  uint32_t m_nLargeur, m_nSuivant;
  double m_dMeilleurGain;  // in percent, with a full dictionary
  std::unique_ptr<uint16_t[]> m_tabCases = std::make_unique_for_overwrite<uint16_t[]>(nCases);  // codes
  std::unique_ptr<Chaine[]> m_tabChaines = std::make_unique_for_overwrite<Chaine[]>(nNombreCodes);
};

class Decodeur {
 public:
  Decodeur(std::span<const uint8_t> codes, uint32_t nTaille, std::vector<uint8_t>& donnees)
      : m_codes(codes), m_nTaille(nTaille), m_donnees(donnees) {}

  bool bDecode() {
    uint32_t nPosition = 0;
    uint32_t nSuivant = nFin;  // the string that the next code completes; none after a reset
    while (nPosition < m_nTaille) {
      uint32_t nCode;
      if (!bLitCode(nCode)) return false;
      if (nCode == nRemiseAZero) {
        nSuivant = nFin;
        m_nLargeur = nLargeurMin;
        continue;
      }
      if (nCode == nFin || nCode > nSuivant) return false;
      uint32_t nLongueur = 1;
      if (nCode < nFin) {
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
      if (nSuivant < nNombreCodes) {
        m_tabDebuts[++nSuivant] = nPosition;
        if (m_nLargeur < nLargeurMax && nSuivant >= 1u << m_nLargeur) ++m_nLargeur;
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
  uint32_t m_nLargeur = nLargeurMin;
  // Every string has been written already: that of code c runs from m_tabDebuts[c] up to and with the byte at
  // m_tabDebuts[c + 1], where the code after it began.
  std::unique_ptr<uint32_t[]> m_tabDebuts = std::make_unique_for_overwrite<uint32_t[]>(nNombreCodes + 1);
};

}  // namespace

std::vector<uint8_t> CXCompresseurLZW::Compresse(std::span<const uint8_t> donnees) {
  // The codes overshoot the limit by a few bytes before they give up.
  std::vector<uint8_t> trame(donnees.size() + 7);
  uint32_t nTrame = donnees.size() < nPlusCourt ? 0 : Encodeur(donnees, trame.data()).nEncode();
  if (!nTrame) {
    trame[0] = nStocke;
    EcritU32(&trame[1], donnees.size());
    std::copy(donnees.begin(), donnees.end(), &trame[nEnteteStocke]);
    nTrame = nEnteteStocke + donnees.size();
  }
  trame.resize(nTrame);
  return trame;
}

bool CXCompresseurLZW::bDecompresse(std::span<const uint8_t> trame, std::vector<uint8_t>& donnees) {
  donnees.clear();
  if (trame.size() < nEnteteStocke) return false;
  const uint32_t nLongueur = nLitU32(&trame[1]);
  if (trame[0] == nStocke) {
    if (nLongueur > trame.size() - nEnteteStocke) return false;
    const auto contenu = trame.subspan(nEnteteStocke, nLongueur);
    donnees.assign(contenu.begin(), contenu.end());
    return true;
  }
  if (trame[0] != nLZW || trame.size() < nEnteteLZW || nLongueur > trame.size() - nEnteteLZW) return false;
  const uint32_t nTaille = nLitU32(&trame[5]);
  return nTaille <= donnees.max_size() &&
         Decodeur(trame.subspan(nEnteteLZW, nLongueur), nTaille, donnees).bDecode();
}
