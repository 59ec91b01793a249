// Who the application is: its company, its registry key, what a program can ask about its project.

#include <cstring>

#include "foundation/streams/paths/Chemins.h"
#include "foundation/strings/codecs/Guid.h"
#include "host/Application.h"
#include "host/modules/GestionnaireModules.h"
#include "host/settings/InfoExe.h"
#include "interpreter/VM.h"
#include "platform/resources.h"
#include "project/archives/RegistreKVL.h"
#include "project/contexts/Bibliotheques.h"
#include "project/description/DescriptionProjet.h"
#include "values/access/PileValeurs.h"
#include "values/dynamic/ValeurDynamique.h"

namespace {

/// The version text of a program file; false: it has none.
bool bLitInfoVersion(const char* pszFichier, const char* pszCle, std::string& texte) {
  // The file's own language is tried first, then one fixed language block. A file that names no
  // language is given up at once, as is a key of more than 50 characters.
  const std::string langue = platform::version_languages(pszFichier);
  return !langue.empty() && strlen(pszCle) <= 50 &&
         (platform::version_text(pszFichier, langue.c_str(), pszCle, texte) ||
          platform::version_text(pszFichier, "040904E4", pszCle, texte));
}

}  // namespace

// The company comes from the header of the first library. Without bRepli the result may stay
// empty, which suits a query; for a folder name the caller asks for the fallback.
void CApplication::GetTexteSociete(CXSz& szSociete, bool bRepli) {
  szSociete = {};
  const auto& tabKVL = m_clContexte.m_tabKVL;
  if (!tabKVL.empty() && tabKVL[0].pclKVL) szSociete = tabKVL[0].pclKVL->Entete().tabTextes[TK_SOCIETE];
  if (szSociete.bEstVide() && bRepli) szSociete = CXSz(("Applications " + m_produit).c_str());
}

// Takes the place of the program's name in the data folder and the registry key of a test. Without
// a project description, such tests share one fixed name.
const char* CApplication::pszGetNomTest() {
  return m_clContexte.pclGetDescription() ? pszGetNomProjet() : "HorsProjet";
}

const char* CApplication::pszGetCleRegistre() {
  // The key is worked out once and kept until SetCleRegistre changes it. In a test the first call
  // should therefore come after the description is loaded, or the key keeps the name used without
  // a project.
  if (!m_cleRegistre.empty()) return m_cleRegistre.c_str();
  std::string societe;
  if (m_nModeExecution & kExecTest) {
    m_cleRegistre = "SOFTWARE\\Brevant\\" + (m_cleTest.empty() ? m_produit + "\\16.0" : m_cleTest) +
                    "\\ModeTest\\" + pszGetNomTest();
  } else if (!m_bBoucleMessages && bLitInfoVersion(m_executable.c_str(), "CompanyName", societe) &&
             !societe.empty()) {
    // The company "Firm" and the program "Demo" give "SOFTWARE\Firm\Demo". If the version data has
    // no company, or m_bBoucleMessages is set, the general key below applies.
    m_cleRegistre = "SOFTWARE\\" + societe + '\\' + m_programme;
  } else {
    m_cleRegistre = "SOFTWARE\\Applications " + m_produit + '\\' + m_programme;
  }
  return m_cleRegistre.c_str();
}

/// The module of standard functions keeps settings there too.
void CApplication::SetCleRegistre(const char* pszCle) {
  constexpr uint32_t kFonctionsStandard = 8, kChangeCle = 300;
  // A null or empty key makes the next pszGetCleRegistre work out the default again.
  m_cleRegistre = pszCle ? pszCle : "";
  // The new key already holds for the host at this point; what follows only passes it on. Without
  // a machine or the loaded module there is no one to tell.
  if (!pclVM() || !m_pclModules || !m_pclModules->hGetModule(kFonctionsStandard)) return;
  // The two arguments go on the stack in this order, the number below the text. A failure of the
  // call is left in m_clErreur, as this method returns nothing.
  pclVM()->EmpileScalaire(zqEntier_4, 0);
  EmpileChaineSz(*pclVM(), m_cleRegistre.c_str());
  pclVM()->bAppelleFonctionExterne(kFonctionsStandard, kChangeCle, 1, 2, &m_clErreur);
}

uint32_t CApplication::nGetGUIDBibliotheque(void* pstBloc) {
  // The caller's block is laid out without padding: 4 + 4 + 4 + 33 = 45 bytes with pointers of 32
  // bits. Another field order or packing would read the caller's data at wrong places.
  struct [[gnu::packed]] SDemande {
    uint32_t nTaille;
    const char* pszFichier;
    uint32_t nGenre;
    char szGuid[33];
  };
  static_assert(sizeof(SDemande) == 45);
  enum { kFait, kTaille, kGenre, kAbsente, kIllisible };
  SDemande& st = *static_cast<SDemande*>(pstBloc);
  // The size is checked before other fields are read, so a caller with another layout gets kTaille
  // and its block isn't written.
  if (st.nTaille != sizeof st) return kTaille;
  if (st.nGenre != 1) return kGenre;
  const char* const pszFichier = st.pszFichier;
  // The file is first tried as a library itself; if that fails, as a program that carries or names
  // one.
  CKVLChargee* pclKVL = pclChargeKVLContexte(m_clContexte, pszFichier, 0, nullptr, nullptr);
  if (!pclKVL) {
    std::string nom;
    const uint64_t nPosition = nLitInfoExe(pszFichier, &nom);
    if (!nPosition && nom.empty()) return kAbsente;
    // A position means that the library lies inside the program, starting there. Otherwise it is a
    // file beside it: "C:\App\Demo.exe" with the name "Demo.kvl" leads to "C:\App\Demo.kvl".
    const std::string chemin =
        nPosition ? pszFichier : std::string(DecoupeChemin(pszFichier).LecteurRepertoire()) + nom;
    pclKVL = pclChargeKVL(nullptr, {.pszChemin = chemin.c_str(), .nDebut = nPosition}, nullptr);
    // A library inside the program that can't be loaded is unreadable; a separate one that can't
    // be loaded counts as absent.
    if (!pclKVL) return nPosition ? kIllisible : kAbsente;
  }
  char szGuid[33];
  GuidVersTexte(pclKVL->Entete().guid, szGuid);
  memcpy(st.szGuid, szGuid, sizeof szGuid);
  // Both ways of loading end here, so the library is given back once, after its identifier has
  // been copied out.
  LibereKVL(pclKVL);
  return kFait;
}

void CContexteApplication::GetIdentifiantLibrairie(CXSz& szIdentifiant) {
  char szGuid[33] = "";
  // Without a loaded first library the identifier is an empty text, not an error.
  if (!m_tabKVL.empty() && m_tabKVL[0].pclKVL) GuidVersTexte(m_tabKVL[0].pclKVL->Entete().guid, szGuid);
  szIdentifiant = CXSz(szGuid);
}

void CContexteApplication::GetInfoProjet(uint32_t nInfo, CValeurDynamique& info) {
  constexpr uint32_t kGuid = 0x87654321;
  CApplication& hote = *gpclApplication;
  CDescriptionProjet* const pclProjet = m_pclDescription.get();
  CKVLChargee* const pclKVL = m_tabKVL.empty() ? nullptr : m_tabKVL[0].pclKVL;
  // Turns a null text into an empty one, so callers below needn't test what they pass.
  const auto SetTexte = [&info](const char* pszTexte) { info.SetChaineSz(pszTexte ? pszTexte : ""); };
  // Texts of the first library's header; without a library the answer is empty.
  const auto SetTexteKVL = [&](int nTexte) {
    SetTexte(pclKVL ? pclKVL->Entete().tabTextes[nTexte].psz() : "");
  };
  CXSz szTexte;
  // Each path sets the result, unknown numbers to an empty text, so info doesn't keep an old
  // value. Some numbers are synonyms, such as 0 and 16 or 4 and 6. Only 11 gives a number instead
  // of a text.
  switch (nInfo) {
    case 0:
    case 16:
      return SetTexte(hote.pszGetNomProjet());
    case 1:
      // The stored key has no root, since it is a path below one; the program gets it with the
      // root in front.
      return DynSetChaine(info, (std::string("HKEY_CURRENT_USER\\") + hote.pszGetCleRegistre()).c_str());
    case 2:
      return SetTexte(pclProjet ? pclProjet->szTexteI.psz() : "");
    case 3: {
      const std::string analyse = pclProjet ? pclProjet->ConstruitCheminAnalyse() : "";
      return SetTexte(std::string(DecoupeChemin(analyse).nom).c_str());
    }
    case 4:
    case 6:
      return SetTexteKVL(TK_EMAIL);
    case 5:
    case 7:
      return SetTexteKVL(TK_INTERNET);
    case 8:
    case 9:
      return SetTexteKVL(TK_DONNEES_CC);
    case 10:
      return SetTexte(pclProjet ? pclProjet->pszTexteCouple(hote.m_clTrace.m_nLangue) : "");
    case 11:
      return DynSetEntier(info, pclProjet ? pclProjet->nValeurE : 0);
    case 12:
      return SetTexte(hote.m_programme.c_str());
    case 13:
      // Without the fallback, so a program sees an empty text when its library names no company.
      hote.GetTexteSociete(szTexte, false);
      return DynSetChaine(info, szTexte.psz());
    case 14:
      return SetTexteKVL(TK_COPYRIGHT);
    case 15:
      return SetTexteKVL(TK_DESCRIPTION);
    case 17:
      return SetTexte(hote.m_piFournisseur ? hote.m_piFournisseur->pszGetTexte(0) : "");
    case kGuid:
      GetIdentifiantLibrairie(szTexte);
      return DynSetChaine(info, szTexte.psz());
    default:
      return SetTexte("");
  }
}

/// Libraries that the launcher has named, in an editor's test those of the project.
bool CContexteApplication::bChargeKVLExterne(CXError* pclErreur) {
  std::vector<std::string> tabChemins;
  // A test without a project description has an empty list, loads nothing and succeeds.
  if (!(gpclApplication->m_nModeExecution & kExecTest)) {
    for (const CXSz& szChemin : m_tabKVLExternes) tabChemins.push_back(szChemin.psz());
  } else if (m_pclDescription) {
    const std::string_view dossier = DecoupeChemin(gpclApplication->m_fichierProjet).LecteurRepertoire();
    for (const CXSzValeur& texte : m_pclDescription->lstTextesProjet) {
      // The path as written goes into the list first and is then resolved in place against the
      // project's folder. The reference is used only within this round, as the next insertion may
      // move the elements.
      std::string& chemin = tabChemins.emplace_back(texte.szTexte.psz());
      bCheminAbsolu(dossier, texte.szTexte.Vue(), chemin);
    }
  }
  for (const std::string& chemin : tabChemins) {
    // A negative answer is a failure and ends the loop. Libraries loaded before it aren't taken
    // back here, and later ones aren't tried; the added detail names the one that failed.
    if (nChargeKVL(*this, chemin.c_str(), nullptr, pclErreur) >= 0) continue;
    if (pclErreur) pclErreur->AjouteInfoDev("Chargement de la KVL externe : %1!s!", chemin.c_str());
    return false;
  }
  return true;
}
