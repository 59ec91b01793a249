#pragma once

#include <memory>
#include <string>
#include <vector>

#include "foundation/containers/BlocMemoire.h"
#include "foundation/streams/container/KVFile.h"
#include "foundation/strings/Sz.h"

class CXSerialBuffer;

/// Where a section lies, or its text in one language.
struct SPlaceSection {
  uint64_t nPosition = 0;
  uint32_t nTaille = 0;
  uint32_t nLangue = 0;
};

/// A project archive: the versions of a project element, each with numbered sections, some of them in several
/// languages, and with embedded files. Its error object tells every failure.
class CEltProjetFile final : public CKVFile {
 public:
  explicit CEltProjetFile(uint32_t nType = 0) : CKVFile(nType) {}  // 0: any
  CEltProjetFile(IXStream& flux, uint32_t nType) : CKVFile(nType) { Attache(flux); }
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }
  void Ferme() override;
  int32_t bLitEntete(uint64_t& nPosition) override;
  int32_t bEcritEnteteDefaut(uint64_t& nPosition) override;  // with one version of empty sections

  // Before opening.
  void SetVersion(uint32_t nVersion) { m_nVersionDemandee = nVersion; }  // 1: the oldest; 0: the newest
  void SetNombreSections(uint32_t nSections) { m_tabSections.resize(nSections); }  // of a new archive

  static constexpr int32_t kSansLangue = INT32_MIN;  // the section as it is stored

  uint32_t nNombreSections() const { return m_tabSections.size(); }
  const char* pszGetTampon() const { return m_szTampon.psz(); }  // of the program that wrote it
  int32_t nChercheSection(uint32_t nGenre) const;                // the first one; -1: none
  int32_t nSectionExecution() const;                             // what the engine needs of the element
  /// A language is a nation number or, negative, -2 for the first one stored, -3 for the second and so on.
  /// One that is missing is replaced: with `bRepli` by those that stand in for it, in the end by the first.
  bool bPlaceSection(uint32_t nSection, int32_t nLangue, bool bRepli, SPlaceSection& place);
  // A failure leaves the buffer as it was.
  bool bLitSection(uint32_t nSection, CXBlocMemoire& bloc, int32_t nLangue = kSansLangue);
  bool bLitSectionBuffer(uint32_t nSection, CXSerialBuffer& buffer, int32_t nLangue = kSansLangue);

  int32_t nChercheFichier(const char* pszNom) const;  // -1: none
  IXStream* pclOuvreFichier(const char* pszNom);      // the caller has its only reference; null: none
  /// Null for a file that is no archive.
  bool bOuvreArchiveIncluse(uint32_t nFichier, std::unique_ptr<CEltProjetFile>& pclArchive);

 private:
  struct SSection {
    uint8_t nDrapeaux;
    uint32_t nTaille;
    uint64_t nPosition;
  };
  struct SFichier {
    std::string nom;
    uint64_t nPosition;
  };

  void EffaceErreur();
  CXError& Rapport();
  template <class... T>
  bool bEchec(uint32_t nMessage, T... inserts);
  bool bRefuse(const char* pszInfoDev, uint32_t nAttendu, uint32_t nLu);
  bool bRefuseOctets(uint32_t nAttendus, uint32_t nLus);
  bool bLitExact(uint64_t nPosition, void* pDestination, uint32_t nOctets);
  bool bLitNombre(uint64_t nPosition, uint32_t nTailleEntree, uint32_t& nNombre);
  bool bChercheVersions(uint64_t nPosition, std::vector<uint64_t>& tabVersions);
  bool bLitVersion(uint64_t nVersion);
  bool bLitSections(uint64_t nTable, uint64_t nDebut);
  bool bLitFichiers(uint64_t nTable);

  uint32_t m_nVersionDemandee = 0;
  uint32_t m_nVersionEntete = 0;
  uint64_t m_nTailleFichier = 0;
  CXSz m_szTampon;
  std::vector<SSection> m_tabSections;
  std::vector<SFichier> m_tabFichiers;
};
