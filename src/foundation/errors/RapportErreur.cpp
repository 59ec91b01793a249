// The sectioned report of an error.

#include "foundation/errors/Error.h"
#include "foundation/errors/GenresInfo.h"
#include "foundation/errors/Messages.h"
#include "foundation/strings/Sz.h"
#include "platform/formats.h"

namespace {

/// The text of a report. Groups of sections are separated by one empty line.
class CRapport {
 public:
  void NouveauGroupe() { m_bNouveauGroupe = true; }

  /// A message without the end of its line.
  template <class... Inserts>
  void Message(uint32_t nMessage, Inserts... inserts) {
    CXSz szMessage;
    bChargeMessageFormate(nMessage, szMessage, inserts...);
    Texte(szMessage.psz());
  }
  template <class... Inserts>
  void Ligne(uint32_t nMessage, Inserts... inserts) {
    Message(nMessage, inserts...);
    m_texte += "\r\n";
  }
  void Texte(const char* pszTexte) {
    if (std::exchange(m_bNouveauGroupe, false) && !m_texte.empty()) m_texte += "\r\n";
    m_texte += pszTexte;
  }
  const std::string& GetTexte() const { return m_texte; }

 private:
  std::string m_texte;
  bool m_bNouveauGroupe = false;
};

const char* pszNonNul(const char* pszTexte) {
  return pszTexte ? pszTexte : "";
}

uint32_t nMessageNiveau(int32_t nNiveau) {
  switch (nNiveau) {
    case NE_AUCUN:
      return 28847;
    case NE_AVERTISSEMENT:
      return 28848;
    case NE_ERREUR:
    case 0x40000004:
    case 0x40000008:
      return 28849;
    case 0x10001:
    case 0x10002:
    case 0x10003:
    case 0x10004:
    case 0x20001:
      return 25311;
    default:
      return 28850;
  }
}

}  // namespace

void CXError::GetRapport(CXSz& szRapport, uint32_t nSections) const {
  CRapport rapport;
  // A section with a value, or the line that says that there is none.
  const auto bSection = [&](uint32_t nSection, bool bValeur, uint32_t nMessageSans) {
    if (!(nSections & nSection)) return false;
    if (!bValeur && !(nSections & SR_SANS_VIDES)) rapport.Ligne(nMessageSans);
    return bValeur;
  };
  const char* pszPosition = pszNonNul(m_pszPosition);
  const char* pszFonction = pszNonNul(m_pszFonction);

  if ((nSections & SR_POSITION) && (*pszPosition || *pszFonction)) {
    rapport.Ligne(28844);
    if (*pszPosition) {
      std::string qualificatif = pszNonNul(m_pszQualificatif);
      if (!qualificatif.empty()) qualificatif = " (" + qualificatif + ")";
      if (m_wLigne == 0xFFFF) {
        rapport.Ligne(25770, pszPosition, qualificatif.c_str(), m_wColonne);
      } else {
        rapport.Ligne(28845, pszPosition, qualificatif.c_str(), m_wLigne, m_wColonne);
      }
    }
    if (*pszFonction) rapport.Ligne(28846, pszFonction, m_nSyntaxe);
  }

  rapport.NouveauGroupe();
  if (bSection(SR_MESSAGE, *pszNonNul(m_pszMessage), 28858)) {
    if (!(nSections & SR_SANS_TITRE)) rapport.Ligne(28857);
    rapport.Texte(m_pszMessage);
    rapport.Texte("\r\n");
  }

  rapport.NouveauGroupe();
  if (nSections & SR_IDENTIFIANT) rapport.Ligne(28851, m_nErreur);
  if (nSections & SR_NIVEAU) rapport.Ligne(nMessageNiveau(m_nNiveau), m_nNiveau);
  if ((nSections & SR_CODE_SUPPLEMENTAIRE) && (m_nCodeSupplementaire || !(nSections & SR_SANS_VIDES))) {
    rapport.Ligne(28852, m_nCodeSupplementaire);
  }

  rapport.NouveauGroupe();
  if (bSection(SR_ERREUR_SYSTEME, m_nErreurSysteme, 28854)) rapport.Ligne(28853, m_nErreurSysteme);
  if (bSection(SR_TEXTE_SYSTEME, *pszNonNul(m_pszErreurSysteme), 28856)) {
    rapport.Message(28855);
    rapport.Texte(m_pszErreurSysteme);  // ends its line itself
  }

  rapport.NouveauGroupe();
  if (bSection(SR_MODULE, *pszNonNul(m_pszModule), 28843)) {
    rapport.Ligne(28842, m_pszModule, pszNonNul(m_pszVersionModule));
  }
  if (bSection(SR_CODE_PUBLIC, m_nCodePublic, 28864)) rapport.Ligne(28863, m_nCodePublic);
  if (bSection(SR_TEXTE_DEV, *pszNonNul(m_pszInfoDev), 28860)) {
    rapport.Ligne(28859);
    rapport.Texte(m_pszInfoDev);
    rapport.Texte("\r\n");
  }
  if (bSection(SR_INFOS, m_tabInfos.nNombre(), 28862)) {
    rapport.Message(28861);
    for (int32_t i = 0; i < m_tabInfos.nNombre(); ++i) {
      const auto& stInfo = m_tabInfos.Element<SInfoErreur>(i);
      const SGenreInfo& genre = GenreInfo(stInfo.nGenre);
      if (!genre.pszFormat || (genre.forme == FI_TEXTE && !*pszNonNul(stInfo.pszTexte))) continue;
      rapport.Texte("\r\n");
      // A 64-bit number takes both words, every other value the first one.
      rapport.Texte(platform::printed(genre.pszFormat, stInfo.nValeur, stInfo.nValeurHaute).c_str());
    }
  }

  rapport.NouveauGroupe();
  if ((nSections & SR_IMBRIQUEES) && m_ptabImbriquees) {
    for (int32_t i = 0; i < m_ptabImbriquees->nNombre(); ++i) {
      CXSz szImbriquee;
      m_ptabImbriquees->Element<const CXError*>(i)->GetRapport(szImbriquee, nSections);
      rapport.Texte("\r\n----- ");
      rapport.Message(28865, i + 1);
      rapport.Texte(" -----\r\n\r\n");
      rapport.Texte(szImbriquee.psz());
      rapport.Texte("\r\n");
    }
  }
  szRapport.Affecte(rapport.GetTexte().c_str());
}
