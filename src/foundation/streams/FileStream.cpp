/*
 * Keeps one file handle together with the path it was opened by, its own count of the position,
 * and an error object that failing operations fill. Reads, writes and seeks keep that count in
 * step with the file, which lets positioned access skip needless seeks and lets the buffered line
 * reader tell whether its read-ahead is still good. Operations that need an open file test the
 * handle first, so a closed stream ends in a report as a system refusal does. Closing drops the
 * handle, position and display name but keeps the path, so that the file can be opened again.
 */
#include "foundation/streams/FileStream.h"

#include "foundation/streams/Rapport.h"
#include "foundation/streams/Transferts.h"
#include "foundation/strings/TexteC.h"
#include "platform/errors.h"
#include "platform/folders.h"
#include "platform/formats.h"
#include "platform/paths.h"

// A missing handle also goes through platform::fail, so that callers which report
// platform::last_error() find kBadObject there.
bool CXFileStream::bTient() const {
  return m_hFichier || platform::fail(platform::kBadObject);
}

void CXFileStream::CommenceRapportFichier(uint32_t nErreurSysteme) {
  CommenceRapport(*m_pclErreur, nErreurSysteme);
  m_pclErreur->AjouteInfoDev("##(IXStream)-Handle=<%1!p!>##", platform::number(m_hFichier));
}

/// Reports what the system refused.
template <class... T>
bool CXFileStream::bEchec(uint32_t nMessage, T... inserts) {
  // The system error is taken before any other call of the report can replace it.
  CommenceRapportFichier(platform::last_error());
  FinitRapport(*m_pclErreur, nMessage, pszNomAffiche(), inserts...);
  return false;
}

int32_t CXFileStream::bOuvre(const char* pszNom, uint32_t nAcces, uint32_t nPartage, uint32_t nCreation,
                             uint32_t nOptions, int32_t* pbCree) {
  EffaceErreur();
  if (pbCree) *pbCree = false;
  // Ferme clears the display name only if a file was open, so a name set on a closed stream
  // survives into this opening and its report.
  Ferme();
  // bReouvre passes m_szChemin itself. Comparing the pointers keeps full_path from reading and
  // writing the same buffer.
  const bool bNomDonne = pszNom && *pszNom && pszNom != m_szChemin;
  const bool bChemin = !bNomDonne || platform::full_path(pszNom, m_szChemin, sizeof m_szChemin);
  if (bChemin) m_hFichier = platform::open(m_szChemin, nAcces, nPartage, nCreation, nOptions);
  // Read at once and also after success, because with kOpenAlways only kAlreadyExists tells an
  // existing file from a new one.
  const uint32_t nErreur = platform::last_error();
  if (!m_hFichier) {
    // Without a full path, m_szChemin does not stand for the file asked for, so the report falls
    // back on the caller's name unless a display name is set.
    const char* pszFichier = bChemin || !m_szNom.bEstVide() ? pszNomAffiche() : pszNom;
    CommenceRapportFichier(nErreur);
    if (nCreation == platform::kCreateAlways) m_pclErreur->SetMessage(28140, pszFichier);
    if (nCreation == platform::kOpenExisting) m_pclErreur->SetMessage(28139, pszFichier);
    if (nCreation == platform::kOpenAlways) m_pclErreur->SetMessage(28002, pszFichier);
    m_pclErreur->SetInfo(EIT_SRCFILE, pszFichier);
    // Building the report may change the last error, and callers may still want to ask for the
    // cause of the failure.
    platform::set_last_error(nErreur);
    return false;
  }
  m_nAcces = nAcces;
  // With kOpenAlways on a file that was there, nErreur is kAlreadyExists and the answer is false;
  // kCreateAlways gives true even if it replaced a file.
  if (pbCree) {
    *pbCree = nCreation == platform::kCreateNew || nCreation == platform::kCreateAlways ||
              (nCreation == platform::kOpenAlways && nErreur != platform::kAlreadyExists);
  }
  return true;
}

void CXFileStream::Ferme() {
  if (!m_hFichier) return;
  platform::close(m_hFichier);
  m_nPosition = 0;
  m_nAcces = 0;
  m_szNom.Libere();
  m_avance = {};
}

int32_t CXFileStream::bReouvre(uint32_t nAcces, uint32_t nPartage, uint32_t nCreation, uint32_t nOptions) {
  return bOuvre(m_szChemin, nAcces, nPartage, nCreation, nOptions, nullptr);
}

int32_t CXFileStream::bEcrit(const void* pDonnees, uint32_t nOctets, uint32_t* pnEcrits) {
  EffaceErreur();
  if (pnEcrits) *pnEcrits = 0;
  // Nothing to write succeeds even on a closed stream.
  if (nOctets == 0) return true;
  if (!bTient() || !platform::write(*m_hFichier, pDonnees, nOctets)) {
    CommenceRapportFichier(platform::last_error());
    m_pclErreur->AjouteInfoDev("##(IXStream)-Access=<%1!x!>##", m_nAcces);
    FinitRapport(*m_pclErreur, 28008, pszNomAffiche());
    return false;
  }
  m_nPosition += nOctets;
  if (pnEcrits) *pnEcrits = nOctets;
  return true;
}

int32_t CXFileStream::bEcritA(uint64_t nPosition, const void* pDonnees, uint32_t nOctets,
                              uint32_t* pnEcrits) {
  // The seek is skipped when the stream already stands there, as in a run of consecutive writes.
  return (nPosition == m_nPosition || bPositionne(nPosition, 0)) && bEcrit(pDonnees, nOctets, pnEcrits);
}

// A short read counts as success only if the caller passes pnLus to learn of it. With 4 bytes left
// and 10 asked for, it answers true and 4 with pnLus, but false without.
int32_t CXFileStream::bLit(void* pTampon, uint32_t nOctets, uint32_t* pnLus) {
  EffaceErreur();
  uint32_t nLus = 0;
  const bool bLu = bTient() && platform::read(*m_hFichier, pTampon, nOctets, nLus);
  // Bytes that arrived count even if the call then fails, so the position follows the file.
  m_nPosition += nLus;
  if (pnLus) *pnLus = nLus;
  if (bLu && (pnLus || nLus == nOctets)) return true;
  // A read that is merely too short has no system error behind it, hence 0.
  CommenceRapportFichier(bLu ? 0 : platform::last_error());
  m_pclErreur->AjouteInfoDev("##(IXStream)-bExact=<%1!d!>##", pnLus == nullptr);
  m_pclErreur->AjouteInfoDev("##(IXStream)-A lire=<%1!u!>, lu=<%2!u!>##", nOctets, nLus);
  FinitRapport(*m_pclErreur, 28003, pszNomAffiche());
  return false;
}

int32_t CXFileStream::bLitA(uint64_t nPosition, void* pTampon, uint32_t nOctets, uint32_t* pnLus) {
  return (nPosition == m_nPosition || bPositionne(nPosition, 0)) && bLit(pTampon, nOctets, pnLus);
}

int32_t CXFileStream::bPositionne(int64_t nDeplacement, uint32_t nOrigine) {
  EffaceErreur();
  // platform::seek gets m_nPosition to store the new position in. Origin 0 counts from the start
  // and 2 from the end.
  return (bTient() && platform::seek(*m_hFichier, nDeplacement, nOrigine, m_nPosition)) || bEchec(28005);
}

int64_t CXFileStream::nGetTaille() {
  // Measuring goes to the end and back. As the old position returns, lines read ahead stay valid.
  // If the way back fails, the answer is -1.
  const uint64_t nPosition = m_nPosition;
  const int64_t nTaille = nPositionneFin();
  return nTaille >= 0 && bPositionne(nPosition, 0) ? nTaille : -1;
}

int64_t CXFileStream::nPositionneFin() {
  return bPositionne(0, 2) ? nGetPosition() : -1;
}

int32_t CXFileStream::bVideTampons() {
  EffaceErreur();
  return (bTient() && platform::flush(*m_hFichier)) || bEchec(28001);
}

int32_t CXFileStream::bTronque(int64_t nDeplacement, uint32_t nMode) {
  EffaceErreur();
  // Mode 0 counts from the start, mode 1 from the end: -10 with mode 1 drops the last ten bytes.
  // The cut is made where the seek has led, so the seek must come first.
  if (nMode > 1 || !bPositionne(nDeplacement, nMode == 0 ? 0 : 2)) return false;
  return platform::cut(*m_hFichier) || bEchec(28004);
}

int32_t CXFileStream::bAgrandit(uint64_t nOctets) {
  if (nOctets == 0) return true;
  // Writing one byte far enough behind the end makes the file grow. For 100 bytes and nOctets 50,
  // the seek goes to 149 and the write ends at 150.
  return bPositionne(nOctets - 1, 2) && bEcrit("", 1, nullptr);
}

int32_t CXFileStream::bVPrintf(const char* pszFormat, va_list pArguments) {
  char szTexte[1026];
  const int nLongueur = platform::vprint_ended(szTexte, sizeof szTexte, pszFormat, pArguments);
  return bEcrit(szTexte, nLongueur, nullptr);
}

int32_t CXFileStream::bLitLigne(char* pszLigne, uint32_t nCapacite, int32_t* pbCoupee, uint32_t nOptions) {
  return bLitLigneTexte(*this, pszLigne, nCapacite, pbCoupee, nOptions & 1);
}

int32_t CXFileStream::bLitLigneUnicode(char16_t* pwszLigne, uint32_t nCapacite, int32_t* pbCoupee,
                                       uint32_t nOptions) {
  return bLitLigneTexte(*this, pwszLigne, nCapacite, pbCoupee, nOptions & 1);
}

int32_t CXFileStream::bCopieVers(IXStream* piCible, int64_t nOctets) {
  return bCopieOctets(*this, *piCible, nOctets);
}

int32_t CXFileStream::bVerrouille(uint64_t nPosition, uint64_t nLongueur) {
  EffaceErreur();
  // The lock uses the full 64-bit range; only the numbers shown in the report are cut to 32 bits.
  return bVerrouilleSansErreur(nPosition, nLongueur) ||
         bEchec(28145, static_cast<uint32_t>(nPosition), static_cast<uint32_t>(nLongueur));
}

int32_t CXFileStream::bDeverrouille(uint64_t nPosition, uint64_t nLongueur) {
  EffaceErreur();
  return bDeverrouilleSansErreur(nPosition, nLongueur) ||
         bEchec(28146, static_cast<uint32_t>(nPosition), static_cast<uint32_t>(nLongueur));
}

int32_t CXFileStream::bVerrouilleSansErreur(uint64_t nPosition, uint64_t nLongueur) {
  // Asks for an exclusive lock and does not wait for it. The error object is left alone, which
  // suits callers that try repeatedly.
  return bTient() && platform::lock(*m_hFichier, nPosition, nLongueur, true, false);
}

int32_t CXFileStream::bDeverrouilleSansErreur(uint64_t nPosition, uint64_t nLongueur) {
  return bTient() && platform::unlock(*m_hFichier, nPosition, nLongueur);
}

int32_t CXFileStream::bVerrouilleFichier(int32_t bVerrou, int32_t bExclusif) {
  // Shared locks cover byte 0 and exclusive ones bytes 0 and 1, so the two kinds meet at byte 0.
  // Unlock with the same bExclusif as for locking, or the range differs.
  const uint64_t nLongueur = bExclusif ? 2 : 1;
  if (!bVerrou) {
    bDeverrouilleSansErreur(0, nLongueur);
    return true;
  }
  return (bTient() && platform::lock(*m_hFichier, 0, nLongueur, bExclusif, true)) || bEchec(28145, 0, 1);
}

int32_t CXFileStream::bSetNom(const char* pszNom) {
  m_szNom.Libere();
  m_szNom.Affecte(pszNom);
  // False only if a name was given but could not be stored; a null or empty one just removes the
  // display name.
  return !pszNom || !*pszNom || !m_szNom.bEstVide();
}

int32_t CXFileStream::bGetCheminVolume(char* pszChemin) {
  if (!m_hFichier) return false;
  const std::string chemin = platform::path_of(*m_hFichier);
  // Refuses paths that start with two backslashes, and those that leave no room for the
  // terminator. pszChemin must hold kMaxPath bytes.
  if (chemin.size() >= platform::kMaxPath || !chemin.compare(0, 2, "\\\\")) return false;
  nCopieSzBornee(chemin.c_str(), pszChemin, platform::kMaxPath);
  return true;
}

int32_t CXFileStream::bReserve(uint64_t nTaille) {
  // For 4096, the length is set to 4096 and then one byte is written at 4095, which leaves the
  // position at the end.
  return bTronque(nTaille, 0) && nTaille > 0 && bEcritA(nTaille - 1, "", 1, nullptr);
}

/// Makes the report of another stream this one's.
bool CXFileStream::bTransmetErreur(IXStream& autre) {
  // Takes over only a real report, so that an error this stream recorded itself is not lost when
  // the other one has none.
  if (autre.pclGetErreur()->bErreur()) m_pclErreur->Transfere(*autre.pclGetErreur());
  return false;
}

int32_t CXFileStream::bSauvePartie(uint64_t nPosition, const char* pszChemin, int64_t nOctets) {
  if (!bPositionne(nPosition, 0)) return false;
  CXFileStream cible;
  if (!cible.bOuvre(pszChemin, platform::kWrite, platform::kShareRead | platform::kShareWrite,
                    platform::kCreateAlways, 0, nullptr))
    return bTransmetErreur(cible);
  if (bCopieVers(&cible, nOctets)) return true;
  // Closed first, as an open file may resist removal. The path and the report both outlive the
  // closing.
  cible.Ferme();
  platform::remove_file(cible.pszGetNom());
  return bTransmetErreur(cible);
}

int32_t CXFileStream::bAjouteDepuisFichier(const char* pszChemin, uint64_t nPosition, int64_t nOctets) {
  // The end must be reached before the copy, which writes at the current position.
  if (nPositionneFin() < 0) return false;
  CXFileStream source;
  return (source.bOuvre(pszChemin, platform::kRead, platform::kShareRead | platform::kShareWrite,
                        platform::kOpenExisting, 0, nullptr) &&
          source.bPositionne(nPosition, 0) && source.bCopieVers(this, nOctets)) ||
         bTransmetErreur(source);
}

// Answers pszLigne if the line fits, otherwise the text of pszLongue, which must then be given.
// Null means the end of the file, a failed read or lack of memory.
const char* CXFileStream::pszLitLigneTamponnee(char* pszLigne, uint32_t nCapacite, CXSz* pszLongue,
                                               const char* pszSeparateur) try {
  constexpr uint32_t kBloc = 65536;
  const std::string_view separateur = pszSeparateur ? pszSeparateur : "";
  if (nCapacite) *pszLigne = 0;
  // Any read, write or seek that moved the position since the last block makes the kept text
  // useless.
  if (m_nPosition != m_avance.nPositionFin) m_avance = {};
  std::string& texte = m_avance.texte;
  size_t& nDebut = m_avance.nDebut;
  size_t nFin = nDebut, nSuite;  // of the line's text, of the next line
  for (bool bFinFichier = false;;) {
    if (!separateur.empty()) {
      nFin = std::min(texte.find(separateur, nFin), texte.size());
      nSuite = nFin + separateur.size();
    } else {
      while (nFin < texte.size() && texte[nFin] != '\r' && texte[nFin] != '\n') ++nFin;
      nSuite = nFin + 1;
      if (nSuite < texte.size() && texte[nFin] == '\r' && texte[nSuite] == '\n') ++nSuite;
    }
    // A separator that ends the text may go on behind it.
    if (nSuite < texte.size() || bFinFichier) break;

    texte.erase(0, nDebut);
    // Steps back by a separator's length, in case one is split between blocks. With separator "ab"
    // and "xa" kept, the search restarts at 0 and finds it at 1 once "b" arrives.
    nFin = std::min(nFin - nDebut, texte.size() - std::min(texte.size(), separateur.size()));
    nDebut = 0;
    const size_t nGardes = texte.size();
    texte.resize(nGardes + kBloc);
    uint32_t nLus = 0;
    const bool bLu = bLit(&texte[nGardes], kBloc, &nLus);
    texte.resize(nGardes + nLus);
    // Must follow bLit, which moves the position; this is the mark that the next call compares.
    m_avance.nPositionFin = m_nPosition;
    if (!bLu) return nullptr;
    bFinFichier = nLus < kBloc;
  }
  // An empty line still has its separator in the text, so only the true end gets here.
  if (nDebut == texte.size()) return nullptr;
  const std::string_view ligne(&texte[nDebut], nFin - nDebut);
  // For a last line without a separator nSuite lies past the text, hence the limit.
  nDebut = std::min(nSuite, texte.size());
  // Strictly smaller, to leave room for the terminator: 10 characters need a capacity of 11.
  if (ligne.size() < nCapacite) {
    pszLigne[ligne.copy(pszLigne, ligne.size())] = 0;
    return pszLigne;
  }
  pszLongue->AffecteN(ligne.data(), static_cast<int32_t>(ligne.size()));
  return pszLongue->psz();
} catch (const std::bad_alloc&) {
  return nullptr;
}
