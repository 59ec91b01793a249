#include "foundation/errors/Messages.h"

#include "foundation/errors/TableMessages.h"
#include "foundation/strings/Sz.h"
#include "platform/formats.h"

int32_t gnLangue = kLangueFrancais;

namespace {

EntreeMessages gpfnCrochet = nullptr;

/// What a module's message entry is asked with (code 3).
struct SDemandeMessage {
  uint32_t nTaille;
  uint32_t nMessage;
  char* pszTampon;
  uint32_t nCapacite;
  uint32_t nLongueur;  // answer; 0: no text
};
static_assert(sizeof(SDemandeMessage) == 20);

uint32_t nDemandeCrochet(uint32_t nMessage, char* pszTampon, uint32_t nCapacite) {
  SDemandeMessage stDemande{sizeof(SDemandeMessage), nMessage, pszTampon, nCapacite, 0};
  return gpfnCrochet(3, static_cast<uint32_t>(reinterpret_cast<uintptr_t>(&stDemande)));
}

bool bChargeDuCrochet(uint32_t nMessage, CXSz& szTexte) {
  if (!gpfnCrochet) return false;
  // A text that fills the buffer may have been cut: ask again with more room.
  std::vector<char> tampon;
  uint32_t nLongueur;
  do {
    tampon.assign(tampon.size() + 256, 0);
    nLongueur = nDemandeCrochet(nMessage, tampon.data(), tampon.size());
    if (nLongueur == 0) return false;
  } while (nLongueur + 1 >= tampon.size());
  tampon[nLongueur] = 0;
  szTexte.Affecte(tampon.data());
  return true;
}

/// The form of each insert of a template: 0 none, 's' a text, 'n' a number.
std::array<char, 100> FormesInserts(const char* pszModele) {
  std::array<char, 100> formes{};
  for (const char* psz = pszModele; *psz; ++psz) {
    if (*psz != '%' || !*++psz) continue;
    if (!platform::is_digit(*psz) || *psz == '0') continue;
    int nInsert = *psz - '0';
    if (platform::is_digit(psz[1])) nInsert = nInsert * 10 + *++psz - '0';
    char cForme = 's';
    if (psz[1] == '!') {
      const char* pszFin = strchr(psz + 2, '!');
      if (!pszFin) break;
      if (pszFin[-1] != 's') cForme = 'n';
      psz = pszFin;
    }
    if (formes[nInsert] != 's') formes[nInsert] = cForme;
  }
  return formes;
}

/// A template from outside may use only the inserts that callers pass for the built-in one.
bool bInsertsConnus(const char* pszModele, const char* pszIntegre) {
  const auto formes = FormesInserts(pszModele), connues = FormesInserts(pszIntegre ? pszIntegre : "");
  for (size_t i = 0; i < formes.size(); ++i) {
    if (formes[i] && formes[i] != connues[i]) return false;
  }
  return true;
}

}  // namespace

void SetCrochetMessages(EntreeMessages pfnEntree) {
  gpfnCrochet = pfnEntree;
}

bool bChargeMessage(uint32_t nMessage, CXSz& szTexte) {
  if (bChargeDuCrochet(nMessage, szTexte)) return true;
  const char* pszModele = pszModeleIntegre(nMessage);
  if (pszModele) szTexte.Affecte(pszModele);
  return pszModele != nullptr;
}

bool bChargeMessageFormate(uint32_t nMessage, CXSz& szTexte, ...) {
  va_list pArguments;
  va_start(pArguments, szTexte);
  const bool bCharge = bChargeMessageFormateV(nMessage, szTexte, pArguments);
  va_end(pArguments);
  return bCharge;
}

bool bChargeMessageFormateV(uint32_t nMessage, CXSz& szTexte, va_list pArguments) {
  const char* pszModele = pszModeleIntegre(nMessage);
  CXSz szExterne;
  if (bChargeDuCrochet(nMessage, szExterne) && bInsertsConnus(szExterne.psz(), pszModele)) {
    pszModele = szExterne.psz();
  }
  if (!pszModele) return false;
  std::string texte;
  const bool bFormate = bFormateModeleV(pszModele, texte, pArguments);
  szTexte.Affecte(texte.c_str());
  return bFormate;
}

bool bFormateModeleV(const char* pszModele, std::string& texte, va_list pArguments) {
  std::array<uint32_t, 100> mots;
  const int nMots = std::min(platform::inserts(pszModele), static_cast<int>(mots.size()));
  for (int i = 0; i < nMots; ++i) mots[i] = va_arg(pArguments, uint32_t);
  return platform::format(pszModele, mots.data(), nMots, texte);
}

uint32_t nCopieMessage(uint32_t nMessage, char* pszTampon, uint32_t nCapacite) {
  if (nCapacite == 0) return 0;
  if (gpfnCrochet) {
    if (const uint32_t nLongueur = nDemandeCrochet(nMessage, pszTampon, nCapacite)) return nLongueur;
  }
  const char* pszModele = pszModeleIntegre(nMessage);
  if (!pszModele) return 0;
  const uint32_t nLongueur = std::min<size_t>(strlen(pszModele), nCapacite - 1);
  memcpy(pszTampon, pszModele, nLongueur);
  pszTampon[nLongueur] = 0;
  return nLongueur;
}
