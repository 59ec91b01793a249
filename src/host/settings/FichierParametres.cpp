/*
 * Reads and writes one program's settings through the platform's profile functions, in a file that
 * has the program's path with another extension. The constructor settles the path, the name, its
 * reduced form and the identifier, and the methods here only use them. Variants without a section
 * pass an empty one, numbers are written as text, and the fallback readers ask a second place when
 * the first has no answer. An empty path stands for "no settings": reads then give 0 and writes
 * give false without a call to the platform.
 */
#include "host/settings/FichierParametres.h"

#include "foundation/streams/paths/Chemins.h"
#include "foundation/streams/paths/Fichiers.h"
#include "platform/paths.h"
#include "platform/profiles.h"

namespace {

/// Letters in upper case without their accents, and digits; every other character is 0. From 0x80 on.
constexpr unsigned char ktabReduits[128] = {
    0,    0,   0,    0x83, 0,   0,   0,    0,   0,   0,    'S',  0,   0x8C, 0,    'Z',  0,     // 80
    0,    0,   0,    0,    0,   0,   0,    0,   0,   0x99, 'S',  0,   0x8C, 0,    'Z',  'Y',   // 90
    0,    0,   0,    0,    0,   0,   0,    0,   0,   0,    0xAA, 0,   0,    0,    0,    0,     // A0
    0,    0,   0xB2, 0xB3, 0,   0,   0,    0,   0,   0xB9, 0xBA, 0,   0xBC, 0xBD, 0xBE, 0,     // B0
    'A',  'A', 'A',  'A',  'A', 'A', 0xC6, 'C', 'E', 'E',  'E',  'E', 'I',  'I',  'I',  'I',   // C0
    0xD0, 'N', 'O',  'O',  'O', 'O', 'O',  0,   'O', 'U',  'U',  'U', 'U',  'Y',  0xDE, 0xDF,  // D0
    'A',  'A', 'A',  'A',  'A', 'A', 0xC6, 'C', 'E', 'E',  'E',  'E', 'I',  'I',  'I',  'I',   // E0
    0xD0, 'N', 'O',  'O',  'O', 'O', 'O',  0,   'O', 'U',  'U',  'U', 'U',  'Y',  0xDE, 'Y'};  // F0

// Keeps only what can stand in a plain identifier: "Mon-App 2b" becomes "MONAPP2B".
std::string Reduit(const std::string& nom) {
  std::string reduit;
  // The bytes must be unsigned: as negative values, those from 0x80 on would miss their place in
  // the table.
  for (const unsigned char c : nom) {
    // The table covers only the upper half, so a lower byte starts as "drop it" and the two lines
    // below bring back digits and letters.
    unsigned char cReduit = c < 0x80 ? 0 : ktabReduits[c - 0x80];
    if ((c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z')) cReduit = c;
    if (c >= 'a' && c <= 'z') cReduit = c - 'a' + 'A';
    // Zero marks a character without a counterpart. After 259 characters the rest is dropped
    // without notice.
    if (cReduit && reduit.size() < 259) reduit += cReduit;
  }
  return reduit;
}

}  // namespace

// The reduced name is made from m_nom, which works because the class declares m_nom before it.
// Neither pointer may be null.
CFichierParametres::CFichierParametres(const char* pszProgramme, const char* pszGuid)
    : m_chemin(pszProgramme),
      m_nom(DecoupeChemin(pszProgramme).nom),
      m_nomReduit(Reduit(m_nom)),
      m_guid(pszGuid) {
  // An empty path gets no extension; it would otherwise become a file name and no longer mean "no
  // settings". A path that is too long is emptied for the same effect, while the names remain.
  if (!m_chemin.empty()) ChangeExtension(".yz", m_chemin);
  if (m_chemin.size() > platform::kMaxPath) m_chemin.clear();
}

int32_t CFichierParametres::bExiste() {
  return bFichierExiste(m_chemin.c_str());
}

int32_t CFichierParametres::nLitChaineSansSection(const char* pszCle, const char* pszDefaut, char* pszTexte,
                                                  uint32_t nTaille) {
  return nLitChaine("", pszCle, pszDefaut, pszTexte, nTaille);
}
int32_t CFichierParametres::nLitChaine(const char* pszSection, const char* pszCle, const char* pszDefaut,
                                       char* pszTexte, uint32_t nTaille) {
  // Without a path pszTexte isn't written at all, not even with the default. Callers should start
  // with an empty buffer, as LitParametres does.
  if (m_chemin.empty()) return 0;
  return platform::read_text(pszSection, pszCle, pszDefaut, pszTexte, nTaille, m_chemin.c_str());
}
int32_t CFichierParametres::nLitEntierSansSection(const char* pszCle, int32_t nDefaut) {
  return nLitEntier("", pszCle, nDefaut);
}
int32_t CFichierParametres::nLitEntier(const char* pszSection, const char* pszCle, int32_t nDefaut) {
  // Without a path the answer is 0 and not nDefaut.
  return m_chemin.empty() ? 0 : platform::read_number(pszSection, pszCle, nDefaut, m_chemin.c_str());
}

int32_t CFichierParametres::nLitChaineRepliSansSection(const char* pszCle1, const char* pszCle2,
                                                       const char* pszDefaut, char* pszTexte,
                                                       uint32_t nTaille) {
  return nLitChaineRepli("", pszCle1, "", pszCle2, pszDefaut, pszTexte, nTaille);
}
int32_t CFichierParametres::nLitChaineRepli(const char* pszSection1, const char* pszCle1,
                                            const char* pszSection2, const char* pszCle2,
                                            const char* pszDefaut, char* pszTexte, uint32_t nTaille) {
  // The first read uses an empty default so that 0 characters show a missing value; the caller's
  // default would hide that. An empty value counts as missing too, and the second read then fills
  // the same buffer.
  const int32_t nLus = nLitChaine(pszSection1, pszCle1, "", pszTexte, nTaille);
  return nLus > 0 ? nLus : nLitChaine(pszSection2, pszCle2, pszDefaut, pszTexte, nTaille);
}
int32_t CFichierParametres::nLitEntierRepliSansSection(const char* pszCle1, const char* pszCle2,
                                                       int32_t nDefaut) {
  return nLitEntierRepli("", pszCle1, "", pszCle2, nDefaut);
}
int32_t CFichierParametres::nLitEntierRepli(const char* pszSection1, const char* pszCle1,
                                            const char* pszSection2, const char* pszCle2, int32_t nDefaut) {
  // Stands for a missing key. A stored 0 is a real answer and doesn't lead to the second place,
  // unlike an empty text; only a stored -1886417009 would be mistaken for a missing one.
  constexpr int32_t kAbsent = 0x8F8F8F8F;
  const int32_t nPremier = nLitEntier(pszSection1, pszCle1, kAbsent);
  return nPremier != kAbsent ? nPremier : nLitEntier(pszSection2, pszCle2, nDefaut);
}

int32_t CFichierParametres::bEcritChaineSansSection(const char* pszCle, const char* pszTexte) {
  return bEcritChaine("", pszCle, pszTexte);
}
int32_t CFichierParametres::bEcritChaine(const char* pszSection, const char* pszCle, const char* pszTexte) {
  return !m_chemin.empty() && platform::write_text(pszSection, pszCle, pszTexte, m_chemin.c_str());
}
int32_t CFichierParametres::bEcritEntierSansSection(const char* pszCle, int32_t nValeur) {
  return bEcritEntier("", pszCle, nValeur);
}
int32_t CFichierParametres::bEcritEntier(const char* pszSection, const char* pszCle, int32_t nValeur) {
  // Written in decimal, so -5 is stored as "-5".
  return bEcritChaine(pszSection, pszCle, std::to_string(nValeur).c_str());
}
