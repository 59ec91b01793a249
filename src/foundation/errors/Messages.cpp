#include "foundation/errors/Messages.h"

#include "foundation/errors/messages/TableMessages.h"
#include "foundation/streams/container/KVFileTextes.h"
#include "foundation/strings/Sz.h"
#include "foundation/strings/TexteC.h"
#include "platform/errors.h"
#include "platform/formats.h"
#include "platform/threads.h"

int32_t gnLangue = kLangueFrancais;

namespace {

/// The alternative file. It opens with the first message that is asked for.
struct SFichierMessages {
  CXSz szChemin;
  CKVFileTextes fichier;

  bool bCharge(uint32_t nMessage, CXSz& szTexte) {
    const uint32_t nPartage = platform::kShareRead | platform::kShareWrite;
    return (fichier.bEstOuvert() ||
            fichier.bOuvre(szChemin.psz(), platform::kRead, nPartage, platform::kOpenExisting)) &&
           fichier.bLitTexte(nMessage, szTexte);
  }
};
std::atomic<SFichierMessages*> gpFichier = nullptr;
std::mutex gVerrouFichier;

bool bChargeDuFichier(uint32_t nMessage, CXSz& szTexte) {
  // A file that fails asks for the messages of its own report: those come from elsewhere.
  static thread_local bool tbOccupe = false;
  if (!gpFichier || tbOccupe) return false;
  struct SLecture {
    const uint32_t nErreur = platform::last_error();  // what a report is being written about
    const std::lock_guard<std::mutex> verrou{gVerrouFichier};
    SLecture() { tbOccupe = true; }
    ~SLecture() {
      tbOccupe = false;
      platform::set_last_error(nErreur);
    }
  } const lecture;
  return gpFichier && gpFichier.load()->bCharge(nMessage, szTexte);
}

thread_local EntreeMessages tpfnCrochet = nullptr;

uint32_t nDemandeCrochet(uint32_t nMessage, char* pszTampon, uint32_t nCapacite) {
  SDemandeMessage stDemande{sizeof(SDemandeMessage), nMessage, pszTampon, nCapacite, 0};
  return tpfnCrochet(3, reinterpret_cast<uint32_t>(&stDemande));
}

bool bChargeDuCrochet(uint32_t nMessage, CXSz& szTexte) {
  if (!tpfnCrochet) return false;
  // A text that fills the buffer may have been cut: ask again with more room, within reason.
  std::vector<char> tampon;
  uint32_t nLongueur;
  do {
    tampon.assign(tampon.size() + 256, 0);
    nLongueur = nDemandeCrochet(nMessage, tampon.data(), tampon.size());
    if (nLongueur == 0) return false;
  } while (nLongueur + 1 >= tampon.size() && tampon.size() < 0x10000);
  tampon[std::min<size_t>(nLongueur, tampon.size() - 1)] = 0;
  szTexte.Affecte(tampon.data());
  return true;
}

bool bChargeAilleurs(uint32_t nMessage, CXSz& szTexte) {
  return bChargeDuFichier(nMessage, szTexte) || bChargeDuCrochet(nMessage, szTexte);
}

enum FormeInsert : uint8_t { kInsertAbsent, kInsertMot, kInsertTexte };

/// The form in which a template uses each of its inserts; one used as a text anywhere is a text.
std::array<FormeInsert, 100> FormesInserts(const char* pszModele) {
  std::array<FormeInsert, 100> formes{};
  for (const char* psz = pszModele; *psz; ++psz) {
    if (*psz != '%' || !*++psz || !platform::is_digit(*psz) || *psz == '0') continue;
    int nInsert = *psz - '0';
    if (platform::is_digit(psz[1])) nInsert = nInsert * 10 + *++psz - '0';
    FormeInsert forme = kInsertTexte;
    if (psz[1] == '!') {
      const char* pszFin = strchr(psz + 2, '!');
      if (!pszFin) break;  // a bad template: the formatter refuses it
      if (pszFin[-1] != 's') forme = kInsertMot;
      psz = pszFin;
    }
    formes[nInsert] = std::max(formes[nInsert], forme);
  }
  return formes;
}

/// Whether the caller passed a value for an insert. A number can serve as a text, never the reverse.
bool bConvient(FormeInsert forme, size_t nInsert, Inserts inserts) {
  return forme == kInsertAbsent ||
         (nInsert <= inserts.size() && (forme == kInsertTexte || !inserts.begin()[nInsert - 1].pszTexte));
}

bool bConvient(const char* pszModele, Inserts inserts) {
  const auto formes = FormesInserts(pszModele);
  for (size_t i = 1; i < formes.size(); ++i) {
    if (!bConvient(formes[i], i, inserts)) return false;
  }
  return true;
}

}  // namespace

void SetSourceMessages(const char* pszChemin) {
  SFichierMessages* const pNouveau =
      pszChemin && *pszChemin ? new SFichierMessages{CXSz(pszChemin), {}} : nullptr;
  const std::lock_guard verrou(gVerrouFichier);
  delete gpFichier.exchange(pNouveau);
}

void SetCrochetMessages(EntreeMessages pfnEntree) {
  tpfnCrochet = pfnEntree;
}

bool bChargeMessage(uint32_t nMessage, CXSz& szTexte) {
  if (bChargeAilleurs(nMessage, szTexte)) return true;
  const char* pszModele = pszModeleIntegre(nMessage);
  if (pszModele) szTexte.Affecte(pszModele);
  return pszModele != nullptr;
}

bool bFormateMessage(uint32_t nMessage, CXSz& szTexte, Inserts inserts) {
  const char* pszModele = pszModeleIntegre(nMessage);
  CXSz szExterne;
  if (bChargeAilleurs(nMessage, szExterne) && bConvient(szExterne.psz(), inserts))
    pszModele = szExterne.psz();
  if (!pszModele) return false;
  std::string texte;
  const bool bFormate = bFormateModele(pszModele, texte, inserts);
  szTexte.Affecte(texte.c_str());
  return bFormate;
}

bool bFormateModele(const char* pszModele, std::string& texte, Inserts inserts) {
  const auto formes = FormesInserts(pszModele);
  std::array<uint32_t, 99> mots{};
  std::vector<std::string> nombres;  // numbers that serve as texts
  nombres.reserve(inserts.size());
  int nMots = 0;
  for (size_t i = 1; i < formes.size(); ++i) {
    if (formes[i] == kInsertAbsent) continue;
    nMots = static_cast<int>(i);
    const SInsert insert = bConvient(formes[i], i, inserts) ? inserts.begin()[i - 1]
                           : formes[i] == kInsertTexte      ? SInsert("")
                                                            : SInsert(0);
    const char* pszTexte = insert.pszTexte;
    if (formes[i] == kInsertTexte && !pszTexte) {
      pszTexte = nombres.emplace_back(std::to_string(static_cast<int32_t>(insert.nMot))).c_str();
    }
    mots[i - 1] = pszTexte ? reinterpret_cast<uint32_t>(pszTexte) : insert.nMot;
  }
  return platform::format(pszModele, mots.data(), nMots, texte);
}

uint32_t nCopieMessage(uint32_t nMessage, char* pszTampon, uint32_t nCapacite) {
  if (nCapacite == 0) return 0;
  CXSz szFichier;
  const char* pszModele = nullptr;
  if (bChargeDuFichier(nMessage, szFichier)) {
    pszModele = szFichier.psz();
  } else if (tpfnCrochet) {
    if (const uint32_t nLongueur = nDemandeCrochet(nMessage, pszTampon, nCapacite)) return nLongueur;
  }
  if (!pszModele) pszModele = pszModeleIntegre(nMessage);
  return pszModele ? nCopieSzBornee(pszModele, pszTampon, std::min<uint32_t>(nCapacite, INT32_MAX)) : 0;
}

uint32_t nCopieMessageFichier(uint32_t nMessage, char* pszTampon, uint32_t nCapacite) {
  CXSz szTexte;
  return nCapacite && bChargeDuFichier(nMessage, szTexte)
             ? nCopieSzBornee(szTexte.psz(), pszTampon, std::min<uint32_t>(nCapacite, INT32_MAX))
             : 0;
}

int32_t CommandeComposante(uint32_t nCode, uint32_t nArgument) try {
  platform::enter();
  switch (nCode) {
    case 1:
      SetSourceMessages(reinterpret_cast<const char*>(nArgument));
      return 1;
    case 3: {
      auto* pstDemande = reinterpret_cast<SDemandeMessage*>(nArgument);
      pstDemande->nLongueur =
          nCopieMessage(pstDemande->nMessage, pstDemande->pszTampon, pstDemande->nCapacite);
      return pstDemande->nLongueur;
    }
    case 4:
      if (tpfnCrochet) return tpfnCrochet(4, nArgument);
      return pszModeleIntegre(nArgument) ? 0 : -1;
    default:
      return 0;
  }
} catch (const std::bad_alloc&) {
  return 0;
}
