#include "foundation/serialisation/SerialBuffer.h"

#include <algorithm>
#include <cstdlib>
#include <new>

#include "foundation/serialisation/CompresseurLZW.h"
#include "foundation/streams/Stream.h"
#include "foundation/strings/Sz.h"

namespace {

// Fixed for good: it opens every file that was written without a key of its own.
constexpr char kszCleIntegree[] = "The quiet river carries every old story";
static_assert(sizeof kszCleIntegree == 39 + 1);

constexpr uint32_t kTailleEntete = 12;  // of a versioned header

}  // namespace

int32_t CXSerialBuffer::Release() {
  const int32_t nReferences = --m_nReferences;
  if (nReferences == 0) Detruit(1);
  return nReferences;
}

void CXSerialBuffer::Alloue(uint32_t nOctets) {
  uint8_t* pBloc = nOctets ? static_cast<uint8_t*>(malloc(nOctets)) : nullptr;
  if (nOctets && !pBloc) throw std::bad_alloc();
  Libere();
  m_pBloc = m_pPosition = pBloc;
  m_nCapacite = m_nTaille = nOctets;
}

void CXSerialBuffer::Realloue(uint32_t nOctets) {
  if (!nOctets) return Libere();
  const uint32_t nPosition = this->nPosition();
  uint8_t* pBloc = static_cast<uint8_t*>(realloc(m_pBloc, nOctets));
  if (!pBloc) throw std::bad_alloc();
  m_pBloc = pBloc;
  m_pPosition = pBloc + (nPosition <= nOctets ? nPosition : 0);
  m_nCapacite = nOctets;
}

void CXSerialBuffer::Libere() {
  free(m_pBloc);
  m_pBloc = nullptr;
  m_nCapacite = 0;
  Vide();
}

CXSerialBuffer::CXSerialBuffer(const void* pOctets, uint32_t nOctets) : CXSerialBuffer(nOctets) {
  if (nOctets) memcpy(m_pBloc, pOctets, nOctets);
}

CXSerialBuffer::~CXSerialBuffer() {
  free(m_pBloc);
}

// Small items do not reallocate each time: the block grows by a step, a large one by half.
void CXSerialBuffer::Agrandit(uint64_t nCapacite) {
  nCapacite = std::max<uint64_t>(nCapacite, m_nCapacite + std::max(m_nPas, m_nCapacite / 2));
  if (nCapacite > INT32_MAX) throw std::bad_alloc();
  Realloue(nCapacite);
}

void CXSerialBuffer::Vide() {
  m_nTaille = 0;
  m_pPosition = m_pBloc;
  m_nEncodage = EN_CLAIR;
  m_bBrouille = m_bCompresse = 0;
}

void CXSerialBuffer::EcritSz(const char* pszTexte) {
  if (!pszTexte) pszTexte = "";
  Ecrit(pszTexte, strlen(pszTexte) + 1);
}

CXSerialBuffer& CXSerialBuffer::EcritCXSz(const CXSz& szTexte) {
  EcritSz(szTexte.psz());
  return *this;
}

bool CXSerialBuffer::EcritDepuisBuffer(CXSerialBuffer& source, uint32_t nOctets) {
  if (!source.bPeutLire(nOctets)) return false;
  Ecrit(source.m_pPosition, nOctets);
  source.m_pPosition += nOctets;
  return true;
}

uint32_t CXSerialBuffer::nLit(void* pDestination, uint32_t nOctets) {
  if (bAtteintCode(nOctets) && !Decode()) return 0;
  nOctets = std::min(nOctets, nReste());
  if (nOctets) memcpy(pDestination, m_pPosition, nOctets);
  m_pPosition += nOctets;
  return nOctets;
}

const char* CXSerialBuffer::pszLitSz() {
  if (!Decode() || !nReste()) return nullptr;
  const char* pszTexte = reinterpret_cast<char*>(m_pPosition);
  uint8_t* pNul = static_cast<uint8_t*>(memchr(m_pPosition, 0, nReste()));
  m_pPosition = pNul ? pNul + 1 : m_pBloc + m_nTaille;
  return pNul ? pszTexte : nullptr;
}

CXSerialBuffer& CXSerialBuffer::LitCXSz(CXSz& szTexte) {
  const uint32_t nDebut = Decode() ? nPosition() : m_nTaille;
  if (const char* pszTexte = pszLitSz()) {
    szTexte.Affecte(pszTexte);
  } else {
    szTexte.AffecteN(reinterpret_cast<char*>(m_pBloc) + nDebut, m_nTaille - nDebut);
  }
  return *this;
}

bool CXSerialBuffer::LitBuffer(CXSerialBuffer& source) {
  Vide();
  uint32_t nOctets;
  if (!source.bLitExact(&nOctets, sizeof nOctets) || !EcritDepuisBuffer(source, nOctets)) return false;
  SetPosition(0);
  return true;
}

// What does not decode counts as absent: a reader that goes on while something is left must come to an end.
uint32_t CXSerialBuffer::nResteClair() const {
  const uint32_t nFin = std::min(m_nDebutTransforme, m_nTaille);
  return nFin - std::min(nFin, nPosition());
}

void CXSerialBuffer::SetPosition(uint32_t nPosition) {
  m_pPosition = m_pBloc + std::min(nPosition, m_nTaille);
}

void CXSerialBuffer::Positionne(uint32_t nOrigine, int32_t nDeplacement) {
  const int64_t nBase = nOrigine == 0 ? 0 : nOrigine == 1 ? nPosition() : m_nTaille;
  const int64_t nCible = std::max<int64_t>(nBase + nDeplacement, 0);
  if (nCible > m_nCapacite) Agrandit(nCible);
  if (nCible > m_nTaille) {
    memset(m_pBloc + m_nTaille, 0, nCible - m_nTaille);
    m_nTaille = nCible;
  }
  SetPosition(nCible);
}

uint32_t CXSerialBuffer::Rembobine() {
  const bool bClair = Decode();
  SetPosition(0);
  return bClair ? m_nTaille : 0;
}

uint32_t CXSerialBuffer::nEncodeEtRembobine() {
  Encode();
  SetPosition(0);
  return m_nTaille;
}

void CXSerialBuffer::SetTaille(uint32_t nOctets) {
  if (nOctets > m_nCapacite) Agrandit(nOctets);
  const bool bRetrecit = nOctets < m_nTaille;
  m_nTaille = nOctets;
  if (bRetrecit && (!nOctets || m_nCapacite - nOctets >= m_nPas)) {
    Realloue(nOctets);
  } else if (bRetrecit && nPosition() >= nOctets) {
    m_pPosition = m_pBloc;
  }
}

void CXSerialBuffer::CopieContenu(CXSerialBuffer& source) {
  const uint32_t nOctets = source.Rembobine();
  if (&source == this) return;
  Vide();
  Ecrit(source.m_pBloc, nOctets);
  SetPosition(0);
}

void CXSerialBuffer::Copie(CXSerialBuffer& source) {
  m_nModeBrouillage = source.m_nModeBrouillage;
  m_nModeCompression = source.m_nModeCompression;
  m_nDebutTransforme = source.m_nDebutTransforme;
  m_brouilleur.SetEtat(source.m_brouilleur.pEtat());
  CopieContenu(source);
}

uint32_t CXSerialBuffer::DebutBloc() {
  const uint32_t nDebut = nPosition();
  __FluxEcritU32(0);
  return nDebut;
}

void CXSerialBuffer::EcritTailleBloc(uint32_t nDebut) {
  const uint32_t nFin = nPosition();
  SetPosition(nDebut);
  __FluxEcritU32(nFin - nDebut);
  SetPosition(nFin);
}

uint32_t CXSerialBuffer::nLitTailleBloc(uint32_t* pnTaille) {
  const uint32_t nDebut = nPosition();
  uint32_t nTailleBloc;
  __FluxLitU32(nTailleBloc);
  if (pnTaille) *pnTaille = nTailleBloc;
  return std::clamp<uint64_t>(static_cast<uint64_t>(nDebut) + nTailleBloc, nPosition(), m_nTaille);
}

void CXSerialBuffer::EcritEnteteVersion(uint32_t nVersion, uint32_t nVersionRequise) {
  SetDebutTransforme(kTailleEntete);
  SetPosition(0);
  __FluxEcritU32(kTailleEntete).__FluxEcritU32(nVersion).__FluxEcritU32(nVersionRequise);
}

int32_t CXSerialBuffer::nLitEnteteVersion(uint32_t nVersionLecteur, uint32_t nVersionMinimale,
                                          uint32_t* pnVersion, uint32_t* pnVersionRequise) {
  uint32_t nEntete, nVersion, nVersionRequise;
  if (!bLitExact(&nEntete, sizeof nEntete)) return 1;
  if (nEntete < kTailleEntete) return 2;
  if (!bLitExact(&nVersion, sizeof nVersion)) return 1;
  if (pnVersion) *pnVersion = nVersion;
  if (!bLitExact(&nVersionRequise, sizeof nVersionRequise)) return 1;
  if (pnVersionRequise) *pnVersionRequise = nVersionRequise;
  if (nVersion < nVersionMinimale) return -2;
  if (nVersionRequise > nVersionLecteur) return -1;
  if (nEntete > kTailleEntete) {
    if (nEntete - kTailleEntete >= nReste()) return 2;
    m_pPosition += nEntete - kTailleEntete;
  }
  return 0;
}

int32_t CXSerialBuffer::nLitEnteteVersionDebut(uint32_t nVersionLecteur, uint32_t nVersionMinimale,
                                               uint32_t* pnVersion, uint32_t* pnVersionRequise) {
  m_nDebutTransforme = kTailleEntete;  // so it was written: nothing to decode first
  SetPosition(0);
  return nLitEnteteVersion(nVersionLecteur, nVersionMinimale, pnVersion, pnVersionRequise);
}

std::span<uint8_t> CXSerialBuffer::Transforme() const {
  const uint32_t nDebut = std::min(m_nDebutTransforme, m_nTaille);
  return {m_pBloc + nDebut, m_nTaille - nDebut};
}

void CXSerialBuffer::Encode() {
  if (bEncode() || (!m_nModeCompression && !m_nModeBrouillage)) return;
  if (m_nModeCompression && !Transforme().empty()) {
    RemplaceTransforme(CXCompresseurLZW::Compresse(Transforme()));
  }
  if (m_nModeBrouillage) m_brouilleur.Brouille(Transforme().data(), Transforme().size());
  MarqueCode();
}

bool CXSerialBuffer::Decode() {
  if (m_nEncodage != EN_CODE) return m_nEncodage == EN_CLAIR;
  const std::span code = Transforme();
  if (m_nModeBrouillage) m_brouilleur.Debrouille(code.data(), code.size());
  if (m_nModeCompression && !code.empty() && !bDecompresse()) {
    if (m_nModeBrouillage) m_brouilleur.Brouille(code.data(), code.size());
    m_nEncodage = EN_CODE_ILLISIBLE;
    return false;
  }
  m_nEncodage = EN_CLAIR;
  m_bBrouille = m_bCompresse = 0;
  return true;
}

bool CXSerialBuffer::bDecompresse() {
  try {
    std::vector<uint8_t> donnees;
    if (!CXCompresseurLZW::bDecompresse(Transforme(), donnees)) return false;
    RemplaceTransforme(donnees);
    return true;
  } catch (const std::bad_alloc&) {
    return false;
  }
}

void CXSerialBuffer::RemplaceTransforme(std::span<const uint8_t> octets) {
  const uint32_t nPosition = this->nPosition();
  SetTaille(m_nDebutTransforme + octets.size());
  std::copy(octets.begin(), octets.end(), m_pBloc + m_nDebutTransforme);
  SetPosition(nPosition);
}

void CXSerialBuffer::MarqueCode() {
  m_nEncodage = EN_CODE;
  m_bBrouille = m_nModeBrouillage;
  m_bCompresse = m_nModeCompression;
}

void CXSerialBuffer::AvantReglage() {
  if (m_bBrouille || m_bCompresse) Decode();
}

void CXSerialBuffer::SetCompression(bool bActive) {
  if (bActive == (m_nModeCompression != 0)) return;
  AvantReglage();
  m_nModeCompression = bActive;
}

void CXSerialBuffer::SetModeBrouillage() {
  if (!m_nModeBrouillage) SetCle(nullptr);
}

void CXSerialBuffer::SetCle(const char* pszCle) {
  AvantReglage();
  m_nModeBrouillage = 1;
  m_brouilleur.DeriveEtatPropre(pszCle ? pszCle : kszCleIntegree);
}

void CXSerialBuffer::ChangeCle(const char* pszCle) {
  if (m_nModeBrouillage) SetCle(pszCle);
}

void CXSerialBuffer::ChangeEtatCle(const uint8_t* pEtat) {
  if (!pEtat) return ChangeCle(nullptr);
  if (!m_nModeBrouillage || !memcmp(pEtat, m_brouilleur.pEtat(), CXBrouilleur::kTailleEtat)) return;
  AvantReglage();
  m_brouilleur.SetEtat(pEtat);
}

void CXSerialBuffer::SetDebutTransforme(uint32_t nDebut) {
  if (nDebut == m_nDebutTransforme) return;
  AvantReglage();
  m_nDebutTransforme = nDebut;
}

void CXSerialBuffer::EcritCode(const void* pOctets, uint32_t nOctets) {
  const bool bCode = bAtteintCode(nOctets);
  if (bCode) Encode();
  if (nOctets) memcpy(pAvanceBrut(nOctets), pOctets, nOctets);
  if (bCode && !bEncode()) MarqueCode();
}

bool CXSerialBuffer::bEcritDansStream(IXStream& stream, uint64_t nPosition, uint32_t* pnEcrits) {
  Encode();
  return stream.bEcritA(nPosition, m_pBloc, m_nTaille, pnEcrits);
}

bool CXSerialBuffer::bLitDepuisStream(IXStream& stream, uint64_t nPosition, uint32_t nOctets,
                                      uint32_t* pnLus) {
  Vide();
  const auto lit = [&](uint32_t nDecalage, uint8_t* pBloc, uint32_t nBloc, uint32_t* pnLusBloc) {
    return stream.bLitA(nPosition + nDecalage, pBloc, nBloc, pnLusBloc);
  };
  if (!bRecoit(nOctets, pnLus, lit)) return false;
  MarqueCode();
  SetPosition(0);
  return true;
}

bool CXSerialBuffer::bLitCodeDepuisStream(IXStream& stream, uint32_t nOctets, uint32_t* pnLus) {
  const bool bCode = bAtteintCode(nOctets);
  if (bCode) Encode();
  const auto lit = [&](uint32_t, uint8_t* pBloc, uint32_t nBloc, uint32_t* pnLusBloc) {
    return stream.bLit(pBloc, nBloc, pnLusBloc);
  };
  if (!bRecoit(nOctets, pnLus, lit)) return false;
  if (bCode && !bEncode()) MarqueCode();
  return true;
}

// The block grows with what arrives, whatever count a damaged file announced.
template <class Lecture>
bool CXSerialBuffer::bRecoit(uint32_t nOctets, uint32_t* pnLus, Lecture bLitBloc) {
  constexpr uint32_t kPremierBloc = 1 << 20;
  const uint32_t nDebut = nPosition(), nTailleAvant = m_nTaille;
  uint32_t nRecus = 0;
  bool bSuite = true;
  while (bSuite && nRecus < nOctets) {
    const uint32_t nBloc = std::min(nOctets - nRecus, std::max(nRecus, kPremierBloc));
    uint32_t nLus = nBloc;
    const bool bLu = bLitBloc(nRecus, pAvanceBrut(nBloc), nBloc, pnLus ? &nLus : nullptr);
    nRecus = bLu ? nRecus + std::min(nLus, nBloc) : 0;
    m_nTaille = std::max(nTailleAvant, nDebut + nRecus);
    SetPosition(nDebut + nRecus);
    if (!bLu) return false;
    bSuite = nLus == nBloc;
  }
  if (pnLus) *pnLus = nRecus;
  return true;
}
