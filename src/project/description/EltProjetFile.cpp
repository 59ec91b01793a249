#include "project/description/EltProjetFile.h"

#include <algorithm>
#include <cstring>
#include <unordered_set>

#include "foundation/VersionMoteur.h"
#include "foundation/serialisation/SerialBuffer.h"
#include "foundation/streams/Rapport.h"
#include "foundation/streams/SubStream.h"
#include "foundation/streams/container/GenresFichier.h"
#include "foundation/strings/locale/Comparaison.h"
#include "platform/errors.h"
#include "project/archives/LanguesRepli.h"

namespace {

constexpr uint32_t kVersionEntete = 0xB0000;   // major in the high half, minor in the low one
constexpr uint32_t kVersionLecteur = 0xA8000;  // the oldest reader of what is written here
constexpr uint32_t kDernierType = 0x10007;     // of project elements
constexpr uint32_t kTailleSection = 5;         // in the table
constexpr uint32_t kTailleLangue = 6;          // in the table of a section
constexpr uint32_t kTailleReserve = 8;         // for each section, behind the table
constexpr uint8_t kMasqueGenre = 0xF, kPlusieursLangues = 0x10;
constexpr uint8_t kGenreExecution = 1;

struct SVersion {
  uint64_t nLien;  // 8 behind the start of the version before; 0: none
  uint32_t nTailleEntete;
  uint32_t nVersion;
  uint64_t nTableSections;
  uint64_t nTableFichiers;  // 0: none
};
static_assert(sizeof(SVersion) == 32);

struct __attribute__((packed)) SVersionMoteur {  // not in the first versions
  uint32_t nLecteur;
  uint16_t tabVersion[5];
  char szTampon[11];
};
static_assert(sizeof(SVersion) + sizeof(SVersionMoteur) == 57);

struct __attribute__((packed)) SEntreeFichier {
  uint64_t nPosition;  // from the table on; not that of the first file
  uint64_t nReserve;
  char szNom[261];
};
static_assert(sizeof(SEntreeFichier) == 277);

/// Which of the languages of a section stands for the one asked for.
size_t nChoisit(const std::vector<SPlaceSection>& tabLangues, int32_t nLangue, bool bRepli) {
  const int32_t nNombre = tabLangues.size();
  if (nLangue < 0) return std::clamp(-nLangue - 2, 0, nNombre - 1);
  if (!nLangue) {  // the last one without a language
    int32_t n = nNombre - 1;
    while (n && tabLangues[n].nLangue) --n;
    return n;
  }
  const auto cherche = [&](uint32_t nVoulue) {
    return std::ranges::find(tabLangues, nVoulue, &SPlaceSection::nLangue) - tabLangues.begin();
  };
  int32_t nTrouvee = cherche(nLangue);
  if (bRepli) {
    for (const uint8_t nRepli : LanguesRepli(nLangue)) {
      if (nTrouvee < nNombre) break;
      nTrouvee = cherche(nRepli);
    }
  }
  return nTrouvee < nNombre ? nTrouvee : 0;
}

}  // namespace

void CEltProjetFile::EffaceErreur() {
  if (CXError* const pclErreur = pclGetErreurBis(); pclErreur && pclErreur->bErreur()) pclErreur->Vide();
}

/// What the stream has told stays.
CXError& CEltProjetFile::Rapport() {
  CXError& erreur = *pclGetErreurBis();
  if (!erreur.bErreur()) CommenceRapport(erreur, 0);
  return erreur;
}

template <class... T>
bool CEltProjetFile::bEchec(uint32_t nMessage, T... inserts) {
  CXError& erreur = Rapport();
  erreur.SetMessage(nMessage, inserts...);
  erreur.SetInfo(EIT_SRCFILE, pszGetNom());
  Ferme();
  return false;
}

bool CEltProjetFile::bRefuse(const char* pszInfoDev, uint32_t nAttendu, uint32_t nLu) {
  Rapport().AjouteInfoDev(pszInfoDev, nAttendu, nLu);
  return false;
}

bool CEltProjetFile::bLitExact(uint64_t nPosition, void* pDestination, uint32_t nOctets) {
  uint32_t nLus = 0;
  if (nPosition < m_nTailleFichier && bLitA(nPosition, pDestination, nOctets, &nLus) && nLus == nOctets)
    return true;
  return bRefuseOctets(nOctets, nLus);
}

bool CEltProjetFile::bRefuseOctets(uint32_t nAttendus, uint32_t nLus) {
  return bRefuse("##(CEltProjetFile)-Octet attendu=<%1!u!>, octet lu=<%2!u!>##", nAttendus, nLus);
}

void CEltProjetFile::Ferme() {
  m_tabSections.clear();
  m_tabFichiers.clear();
  CKVFile::Ferme();
}

int32_t CEltProjetFile::bLitEntete(uint64_t& nPosition) try {
  EffaceErreur();
  m_tabSections.clear();
  m_tabFichiers.clear();
  m_szTampon.Libere();
  if (!CKVFile::bLitEntete(nPosition)) return false;
  m_nTailleFichier = std::max<int64_t>(nGetTaille(), 0);
  uint32_t nMot;
  if (!bLitExact(nPosition, &nMot, sizeof nMot)) {
    Rapport().m_nNiveau = NE_AVERTISSEMENT;
    return bEchec(28010, pszGetNom());
  }
  std::vector<uint64_t> tabVersions;  // the newest first
  if (!bChercheVersions(nPosition + sizeof nMot, tabVersions)) return bEchec(28240, pszGetNom());
  const uint32_t nVersions = tabVersions.size();
  if (m_nVersionDemandee > nVersions) {
    bRefuse("##(CEltProjetFile)-Version demandée=<%1!u!>, version max=<%2!u!>##", m_nVersionDemandee,
            nVersions);
    return bEchec(28428, m_nVersionDemandee);
  }
  m_nVersionEntete = 0;
  if (bLitVersion(tabVersions[m_nVersionDemandee ? nVersions - m_nVersionDemandee : 0])) return true;
  if (m_nVersionEntete) {
    Rapport().SetMessage(28902, pszGetNom(), nGetType(), m_nVersionEntete);
  } else {
    Rapport().SetMessage(28901, pszGetNom(), nGetType());
  }
  return bEchec(28238);
} catch (const std::bad_alloc&) {
  Rapport().SetErreurSysteme(platform::kNoMemory);
  return bEchec(28238);
}

bool CEltProjetFile::bChercheVersions(uint64_t nPosition, std::vector<uint64_t>& tabVersions) {
  std::unordered_set<uint64_t> vues;  // damaged links can lead in a circle
  for (uint64_t nLien = 0;; nPosition = nLien - sizeof nLien) {
    if (!vues.insert(nPosition).second || !bLitExact(nPosition, &nLien, sizeof nLien)) return false;
    tabVersions.push_back(nPosition);
    if (!nLien) return true;
  }
}

bool CEltProjetFile::bLitVersion(uint64_t nVersion) {
  constexpr char kszVersion[] =
      "##(CEltProjetFile)-Version entete majeure attendu=<%1!u!>, Version entete majeure lu=<%2!u!>##";
  SVersion st;
  if (!bLitExact(nVersion, &st, sizeof st)) return false;
  m_nVersionEntete = st.nVersion;
  const uint32_t nMajeure = st.nVersion >> 16, nMineure = st.nVersion & 0xFFFF;
  if (!nMajeure) return bRefuse(kszVersion, kVersionEntete >> 16, nMajeure);
  if (nMajeure >= 3 || nMineure) {
    SVersionMoteur stMoteur;
    if (!bLitExact(nVersion + sizeof st, &stMoteur, sizeof stMoteur)) return false;
    if (stMoteur.nLecteur > kVersionEntete) return bRefuse(kszVersion, stMoteur.nLecteur, kVersionEntete);
    if (!stMoteur.szTampon[sizeof stMoteur.szTampon - 1]) m_szTampon.Affecte(stMoteur.szTampon);
  }
  const uint64_t nTable = nVersion + (nMajeure == 1 ? sizeof st : st.nTableSections);
  return bLitSections(nTable, nVersion + sizeof st.nLien + st.nTailleEntete) &&
         (!st.nTableFichiers || bLitFichiers(nVersion + st.nTableFichiers));
}

/// The count at a position of the file, when so many entries can follow it.
bool CEltProjetFile::bLitNombre(uint64_t nPosition, uint32_t nTailleEntree, uint32_t& nNombre) {
  if (!bLitExact(nPosition, &nNombre, sizeof nNombre)) return false;
  const uint32_t nReste = std::min<uint64_t>(m_nTailleFichier - nPosition - sizeof nNombre, INT32_MAX);
  return nNombre <= nReste / nTailleEntree || bRefuseOctets(nNombre * nTailleEntree, nReste);
}

bool CEltProjetFile::bLitSections(uint64_t nTable, uint64_t nDebut) {
  uint32_t nNombre;
  const bool bReserve = m_nVersionEntete >> 16 > 9;
  if (!bLitNombre(nTable, kTailleSection + (bReserve ? kTailleReserve : 0), nNombre) || !nNombre)
    return false;
  std::vector<uint8_t> octets(nNombre * kTailleSection);
  if (!bLitExact(nTable + sizeof nNombre, octets.data(), octets.size())) return false;
  m_tabSections.reserve(nNombre);
  for (size_t i = 0; i < octets.size(); i += kTailleSection) {
    SSection& section = m_tabSections.emplace_back(SSection{octets[i], 0, nDebut});
    memcpy(&section.nTaille, &octets[i + 1], sizeof section.nTaille);
    nDebut += section.nTaille;
  }
  return nDebut <= m_nTailleFichier || bRefuseOctets(nDebut, m_nTailleFichier);
}

bool CEltProjetFile::bLitFichiers(uint64_t nTable) {
  uint32_t nNombre;
  const uint64_t nEntrees = nTable + 2 * sizeof nNombre;
  if (!bLitNombre(nTable + sizeof nNombre, sizeof(SEntreeFichier), nNombre)) return false;
  m_tabFichiers.reserve(nNombre);
  for (uint32_t i = 0; i < nNombre; ++i) {
    SEntreeFichier st;
    if (!bLitExact(nEntrees + i * sizeof st, &st, sizeof st)) return false;
    const uint64_t nPosition = i ? nTable + st.nPosition : nEntrees + nNombre * sizeof st;
    if (nPosition > m_nTailleFichier) return bRefuseOctets(nPosition, m_nTailleFichier);
    m_tabFichiers.push_back({std::string(st.szNom, strnlen(st.szNom, sizeof st.szNom)), nPosition});
  }
  return true;
}

int32_t CEltProjetFile::bEcritEnteteDefaut(uint64_t& nPosition) {
  if (!CKVFile::bEcritEnteteDefaut(nPosition)) return false;
  const uint32_t nSections = m_tabSections.size();
  const SVersion stVersion{.nLien = 0,
                           .nTailleEntete = 53 + (kTailleSection + kTailleReserve) * nSections,
                           .nVersion = kVersionEntete,
                           .nTableSections = sizeof(SVersion) + sizeof(SVersionMoteur),
                           .nTableFichiers = 0};
  SVersionMoteur stMoteur{.nLecteur = kVersionLecteur, .tabVersion = {16, 0, 72, 0, 0}, .szTampon = ""};
  std::string_view(kszTamponVersion).copy(stMoteur.szTampon, sizeof stMoteur.szTampon - 1);
  CXSerialBuffer buffer;
  buffer.__FluxEcritU32(1);
  buffer.Ecrit(&stVersion, sizeof stVersion);
  buffer.Ecrit(&stMoteur, sizeof stMoteur);
  buffer.__FluxEcritU32(nSections);
  buffer.Positionne(1, (kTailleSection + kTailleReserve) * nSections);
  uint32_t nEcrits = 0;
  if (bEcritA(nPosition, buffer.pContenu(), buffer.nTaille(), &nEcrits) && nEcrits == buffer.nTaille())
    return true;
  Rapport().m_nNiveau = NE_AVERTISSEMENT;
  return bEchec(28009, pszGetNom());
}

int32_t CEltProjetFile::nChercheSection(uint32_t nGenre) const {
  const auto p = std::ranges::find(m_tabSections, nGenre,
                                   [](const SSection& section) { return section.nDrapeaux & kMasqueGenre; });
  return p == m_tabSections.end() ? -1 : p - m_tabSections.begin();
}

int32_t CEltProjetFile::nSectionExecution() const {
  const int32_t nSection = nChercheSection(kGenreExecution);
  return nSection < 0 ? 1 : nSection;
}

bool CEltProjetFile::bPlaceSection(uint32_t nSection, int32_t nLangue, bool bRepli, SPlaceSection& place) {
  if (nSection >= m_tabSections.size()) return false;
  const SSection& section = m_tabSections[nSection];
  if (!(section.nDrapeaux & kPlusieursLangues) || nLangue == kSansLangue) {
    place = {section.nPosition, section.nTaille, 0};
    return true;
  }
  struct __attribute__((packed)) {
    uint32_t nZero;
    uint16_t nLangues;
  } stDebut;
  if (!bLitExact(section.nPosition, &stDebut, sizeof stDebut)) return false;
  const uint32_t nTailleTable = sizeof stDebut + stDebut.nLangues * kTailleLangue;
  if (stDebut.nZero || !stDebut.nLangues || nTailleTable > section.nTaille) return false;
  std::vector<uint8_t> octets(stDebut.nLangues * kTailleLangue);
  if (!bLitExact(section.nPosition + sizeof stDebut, octets.data(), octets.size())) return false;

  std::vector<SPlaceSection> tabLangues;
  uint64_t nPosition = section.nPosition + nTailleTable;
  for (size_t i = 0; i < octets.size(); i += kTailleLangue) {
    SPlaceSection& langue = tabLangues.emplace_back(SPlaceSection{.nPosition = nPosition});
    memcpy(&langue.nLangue, &octets[i], 2);
    memcpy(&langue.nTaille, &octets[i + 2], 4);
    nPosition += langue.nTaille;
  }
  if (nPosition > section.nPosition + section.nTaille) return false;

  place = tabLangues[nChoisit(tabLangues, nLangue, bRepli)];
  return true;
}

bool CEltProjetFile::bLitSection(uint32_t nSection, CXBlocMemoire& bloc, int32_t nLangue) try {
  if (m_tabSections.empty()) return false;  // closed: the reason is still in the error object
  EffaceErreur();
  if (nSection >= nNombreSections()) {
    Rapport().SetMessage(28239, nSection);
    return false;
  }
  SPlaceSection place;
  if (!bPlaceSection(nSection, nLangue, true, place)) return bEchec(28239, nSection);
  CXBlocMemoire lus;
  if (!lus.SetTaille(place.nTaille)) throw std::bad_alloc();
  if (place.nTaille && !bLitExact(place.nPosition, lus.pDonnees(), place.nTaille))
    return bEchec(28239, nSection);
  bloc.Echange(lus);
  return true;
} catch (const std::bad_alloc&) {
  Rapport().SetErreurSysteme(platform::kNoMemory);
  return bEchec(28239, nSection);
}

bool CEltProjetFile::bLitSectionBuffer(uint32_t nSection, CXSerialBuffer& buffer, int32_t nLangue) {
  CXBlocMemoire bloc;
  if (!bLitSection(nSection, bloc, nLangue)) return false;
  buffer.Libere();
  buffer.EcritCode(bloc.pDonnees(), bloc.nTaille());
  buffer.SetPosition(0);
  return true;
}

int32_t CEltProjetFile::nChercheFichier(const char* pszNom) const {
  const auto p = std::ranges::find_if(m_tabFichiers, [&](const SFichier& fichier) {
    return nCompareSzSansCasse(fichier.nom.c_str(), pszNom) == 0;
  });
  return p == m_tabFichiers.end() ? -1 : p - m_tabFichiers.begin();
}

IXStream* CEltProjetFile::pclOuvreFichier(const char* pszNom) {
  const int32_t nFichier = nChercheFichier(pszNom);
  if (nFichier < 0) return nullptr;
  IXStream* const pclFlux = new CXSubStream(Stream(), m_tabFichiers[nFichier].nPosition);
  pclFlux->AjouteReference();
  return pclFlux;
}

bool CEltProjetFile::bOuvreArchiveIncluse(uint32_t nFichier, std::unique_ptr<CEltProjetFile>& pclArchive) {
  if (nFichier >= m_tabFichiers.size()) return false;
  auto* const pclFlux = new CXSubStream(Stream(), m_tabFichiers[nFichier].nPosition);
  pclFlux->AjouteReference();
  const uint32_t nType = nLitTypeEntete(*pclFlux);
  std::unique_ptr<CEltProjetFile> pclLue;
  if (nType && nType <= kDernierType) pclLue = std::make_unique<CEltProjetFile>(*pclFlux, nType);
  pclFlux->Release();
  if (pclLue && !pclLue->bOuvre("", platform::kRead | platform::kWrite,
                                platform::kShareRead | platform::kShareWrite, platform::kOpenExisting)) {
    pclGetErreurBis()->Copie(*pclLue->pclGetErreurBis());
    return false;
  }
  pclArchive = std::move(pclLue);
  return true;
}
