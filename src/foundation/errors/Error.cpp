#include "foundation/errors/Error.h"

#include <cstdlib>
#include <new>

#include "foundation/errors/ErrorDef.h"
#include "foundation/errors/Messages.h"
#include "foundation/strings/Sz.h"
#include "platform/errors.h"

namespace {

// Every text but the creating module, which stays when an object is cleared, copied or moved.
constexpr char* CXError::*kTextes[] = {
    &CXError::m_pszMessage,  &CXError::m_pszInfoDev,       &CXError::m_pszFonction,
    &CXError::m_pszModule,   &CXError::m_pszVersionModule, &CXError::m_pszErreurSysteme,
    &CXError::m_pszPosition, &CXError::m_pszQualificatif,
};

bool bTexteVide(const char* pszTexte) {
  return !pszTexte || !*pszTexte;
}

// A new object carries the shared name of this module and allocates nothing.
char* pszNomPartage() {
  return const_cast<char*>(kszNomModule);
}

void DetruitImbriquees(CXTableau* ptabErreurs) {
  if (!ptabErreurs) return;
  for (int32_t i = 0; i < ptabErreurs->nNombre(); ++i) ptabErreurs->Element<CXError*>(i)->Detruit(1);
  ptabErreurs->Detruit(1);
}

}  // namespace

CXError::CXError() : m_pszModuleCreateur(pszNomPartage()) {}

CXError::CXError(const CXError& source) : CXError() {
  Copie(source);
}

CXError::CXError(CXError& source, bool bTransfere) : CXError() {
  if (bTransfere) {
    Transfere(source);
  } else {
    Copie(source);
  }
}

CXError& CXError::operator=(const CXError& source) {
  Copie(source);
  return *this;
}

CXError::~CXError() {
  Vide();
  LibereTexte(&m_pszModuleCreateur);
}

int32_t CXError::Release() {
  const int32_t nReferences = --m_nReferences;
  if (nReferences == 0) Detruit(1);
  return nReferences;
}

char* CXError::DupliqueTexte(char** ppszChamp, const char* pszTexte) {
  char* pszCopie = pszTexte ? strdup(pszTexte) : nullptr;
  if (pszCopie || !pszTexte) *ppszChamp = pszCopie;
  return pszCopie;
}

char* CXError::RealloueTexte(char** ppszChamp, uint32_t nCaracteres) {
  if (*ppszChamp == pszNomPartage() && !DupliqueTexte(ppszChamp, kszNomModule)) return nullptr;
  auto* pszBloc = static_cast<char*>(realloc(*ppszChamp, size_t{nCaracteres} + 1));
  if (pszBloc) *ppszChamp = pszBloc;
  return pszBloc;
}

char* CXError::RemplaceTexte(char** ppszChamp, const char* pszTexte) {
  if (*ppszChamp == pszTexte) return *ppszChamp;
  char* pszAncien = *ppszChamp;
  char* pszCopie = DupliqueTexte(ppszChamp, pszTexte);
  if (*ppszChamp != pszAncien) LibereTexte(&pszAncien);
  return pszCopie;
}

char* CXError::ConcateneTexte(char** ppszChamp, const char* pszTexte) {
  if (!*ppszChamp || !pszTexte) return RemplaceTexte(ppszChamp, pszTexte ? pszTexte : *ppszChamp);
  const size_t nDebut = strlen(*ppszChamp), nAjout = strlen(pszTexte);
  auto* pszBloc = static_cast<char*>(malloc(nDebut + nAjout + 1));
  if (!pszBloc) return nullptr;
  memcpy(pszBloc, *ppszChamp, nDebut);
  memcpy(pszBloc + nDebut, pszTexte, nAjout + 1);
  LibereTexte(ppszChamp);
  return *ppszChamp = pszBloc;
}

void CXError::LibereTexte(char** ppszChamp) {
  if (*ppszChamp != pszNomPartage()) free(*ppszChamp);
  *ppszChamp = nullptr;
}

char16_t* CXError::DupliqueTexteUnicode(char16_t** ppwszChamp, const char16_t* pwszTexte) {
  char16_t* pwszCopie = nullptr;
  if (pwszTexte) {
    const size_t nOctets = (std::char_traits<char16_t>::length(pwszTexte) + 1) * sizeof(char16_t);
    pwszCopie = static_cast<char16_t*>(malloc(nOctets));
    if (!pwszCopie) return nullptr;
    memcpy(pwszCopie, pwszTexte, nOctets);
  }
  return *ppwszChamp = pwszCopie;
}

void CXError::LibereTexteUnicode(char16_t** ppwszChamp) {
  free(*ppwszChamp);
  *ppwszChamp = nullptr;
}

void CXError::AjouteErreurImbriquee(CXError* pclSource, int32_t bTransfere, int32_t bSansTexte) {
  auto* pclErreur = new (std::nothrow) CXError(*pclSource, bTransfere != 0);
  if (!pclErreur) return;
  if (!bPlaceImbriquee(pclErreur) || bSansTexte || m_ptabImbriquees->nNombre() > 1) return;
  AjouteTexte(pclErreur->m_pszMessage);
}

// Takes the error over, also when it cannot keep it.
bool CXError::bPlaceImbriquee(CXError* pclErreur) {
  if (!m_ptabImbriquees) m_ptabImbriquees = new (std::nothrow) CXTableau(sizeof(CXError*), 10, 30);
  if (m_ptabImbriquees && m_ptabImbriquees->Ajoute(&pclErreur)) return true;
  pclErreur->Detruit(1);
  return false;
}

void CXError::LibereErreursImbriquees() {
  DetruitImbriquees(std::exchange(m_ptabImbriquees, nullptr));
}

void CXError::Souleve(bool bVideAvant, uint32_t nErreur, Inserts inserts) {
  // The inserts may be texts of this object: they are read before anything is cleared.
  const SErrorDef* pstErreur = pstChercheErreur(nErreur);
  CXSz szMessage;
  const bool bCharge = pstErreur && bFormateMessage(pstErreur->nMessage, szMessage, inserts);
  if (bVideAvant) Vide();
  EstampilleModule(true);
  if (!pstErreur) {
    m_nNiveau = NE_ERREUR;
    AjouteInfoDev("##(CXError)-Pas de définition d'erreur dans gstErrorDef pour l'identifiant <%1!u!>##",
                  nErreur);
    return;
  }
  m_nErreur = nErreur;
  NoteMessage(true, pstErreur->nMessage, bCharge ? szMessage.psz() : nullptr);
  m_nCodePublic = pstErreur->nCodePublic;
  m_nNiveau = pstErreur->nNiveau;
}

void CXError::PlaceMessage(bool bDevant, uint32_t nMessage, Inserts inserts) {
  CXSz szMessage;
  const bool bCharge = bFormateMessage(nMessage, szMessage, inserts);
  EstampilleModule(false);
  NoteMessage(bDevant, nMessage, bCharge ? szMessage.psz() : nullptr);
}

// The number is kept even when there is no text for it (null).
void CXError::NoteMessage(bool bDevant, uint32_t nMessage, const char* pszTexte) {
  m_tabMessages.Insere(bDevant ? 0 : m_tabMessages.nNombre(), &nMessage);
  if (pszTexte) {
    PlaceTexte(bDevant, pszTexte);
  } else {
    AjouteInfoDev("##(CXError)-Ressource <%1!u!> non chargée##", nMessage);
  }
}

void CXError::PlaceTexte(bool bDevant, const char* pszTexte) {
  if (!pszTexte) pszTexte = "";
  if (bTexteVide(m_pszMessage)) {
    RemplaceTexte(&m_pszMessage, pszTexte);
    return;
  }
  const std::string texte =
      bDevant ? std::string(pszTexte) + "\r\n" + m_pszMessage : std::string(m_pszMessage) + "\r\n" + pszTexte;
  RemplaceTexte(&m_pszMessage, texte.c_str());
}

void CXError::EstampilleModule(bool bForce) {
  if (!bForce && !bTexteVide(m_pszModule)) return;
  RemplaceTexte(&m_pszModule, kszNomModule);
  RemplaceTexte(&m_pszVersionModule, kszVersionModule);
}

void CXError::SetFonction(const char* pszFonction, uint8_t nSyntaxe) {
  if (RemplaceTexte(&m_pszFonction, pszFonction)) m_nSyntaxe = nSyntaxe;
}

void CXError::AjouteLigneDev(const char* pszModele, Inserts inserts) {
  std::string texte;
  if (bFormateModele(pszModele, texte, inserts)) {
    if (!bTexteVide(m_pszInfoDev)) texte.insert(0, "\r\n");
  } else {
    texte = std::string("\r\n##(CXError)-Message non formaté : <") + pszModele + ">##";
  }
  ConcateneTexte(&m_pszInfoDev, texte.c_str());
}

void CXError::AjouteInfoDevTexte(const char* pszTexte) {
  if (bTexteVide(pszTexte)) return;
  if (!bTexteVide(m_pszInfoDev)) ConcateneTexte(&m_pszInfoDev, "\r\n");
  ConcateneTexte(&m_pszInfoDev, pszTexte);
}

void CXError::SetTexteSysteme(uint32_t nErreurSysteme, Inserts inserts) {
  m_nErreurSysteme = nErreurSysteme;
  std::string texte, formate;
  if (!nErreurSysteme || !platform::error_text(nErreurSysteme, texte))
    return LibereTexte(&m_pszErreurSysteme);
  const bool bFormate = inserts.size() && bFormateModele(texte.c_str(), formate, inserts);
  RemplaceTexte(&m_pszErreurSysteme, (bFormate ? formate : texte).c_str());
}

void CXError::Vide() {
  for (char* CXError::*ppszTexte : kTextes) {
    if (this->*ppszTexte) LibereTexte(&(this->*ppszTexte));
  }
  m_tabMessages.Vide();
  VideInfos();
  LibereErreursImbriquees();
  m_nNiveau = NE_AUCUN;
  m_nErreur = 0;
  m_nCodePublic = 0;
  m_nCodeSupplementaire = 0;
  m_nErreurSysteme = 0;
  m_nSyntaxe = 0;
  m_wLigne = 0;
  m_wColonne = 0;
}

void CXError::CopieNombres(const CXError& source) {
  m_nNiveau = source.m_nNiveau;
  m_nErreur = source.m_nErreur;
  m_nCodeSupplementaire = source.m_nCodeSupplementaire;
  m_nCodePublic = source.m_nCodePublic;
  m_nSyntaxe = source.m_nSyntaxe;
  m_wLigne = source.m_wLigne;
  m_wColonne = source.m_wColonne;
  m_nErreurSysteme = source.m_nErreurSysteme;
  m_tabMessages.Vide();
  for (int32_t i = 0; i < source.m_tabMessages.nNombre(); ++i) {
    m_tabMessages.Ajoute(source.m_tabMessages.pElement(i));
  }
}

void CXError::Copie(const CXError& source) {
  if (&source == this) return;
  CXTableau* ptabAnciennes = std::exchange(m_ptabImbriquees, nullptr);  // the source may be one of them
  CopieNombres(source);
  for (char* CXError::*ppszTexte : kTextes) RemplaceTexte(&(this->*ppszTexte), source.*ppszTexte);
  CopieInfos(source);
  if (source.m_ptabImbriquees) {
    for (int32_t i = 0; i < source.m_ptabImbriquees->nNombre(); ++i) {
      AjouteErreurImbriquee(source.m_ptabImbriquees->Element<CXError*>(i), false, true);
    }
  }
  DetruitImbriquees(ptabAnciennes);
}

void CXError::Transfere(CXError& source) {
  if (&source == this) return;
  CXTableau* ptabAnciennes = std::exchange(m_ptabImbriquees, std::exchange(source.m_ptabImbriquees, nullptr));
  CopieNombres(source);
  for (char* CXError::*ppszTexte : kTextes) {
    LibereTexte(&(this->*ppszTexte));
    std::swap(this->*ppszTexte, source.*ppszTexte);
  }
  TransfereInfos(source);
  source.Vide();
  DetruitImbriquees(ptabAnciennes);
}
