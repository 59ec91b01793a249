// The typed information fields of an error.

#include "foundation/errors/Error.h"
#include "foundation/errors/GenresInfo.h"

namespace {

constexpr SGenreInfo kGenres[] = {
    {FI_AUCUNE, nullptr},
    {FI_TEXTE, "EIT_SRCFILE : <%s>"},
    {FI_TEXTE, "EIT_DSTFILE : <%s>"},
    {FI_TEXTE, "EIT_USERNAME : <%s>"},
    {FI_TEXTE, "EIT_HELPFILE : <%s>"},
    {FI_TEXTE, "EIT_PATHKVD : <%s>"},
    {FI_TEXTE, "EIT_LOGICALTABLENAME : <%s>"},
    {FI_TEXTE, "EIT_ITEMNAME : <%s>"},
    {FI_TEXTE, "EIT_PATHFIC : <%s>"},
    {FI_TEXTE, "EIT_PATHNDX : <%s>"},
    {FI_TEXTE, "EIT_PATHMMO : <%s>"},
    {FI_TEXTE, "EIT_LINKNAME : <%s>"},
    {FI_MOT64, "EIT_RECNUM : <%I64d>"},
    {FI_TEXTE, "EIT_ODBCCODE : <%s>"},
    {FI_TEXTE, "EIT_ODBCDESCRIPTION : <%s>"},
    {FI_MOT, "EIT_BASECODE : <%d>"},
    {FI_MOT, "EIT_NATIVECODE : <%d>"},
    {FI_MOT, "EIT_ADOCODE : <%d>"},
    {FI_TEXTE, "EIT_BASEMESSAGE : <%s>"},
    {FI_TEXTE, "EIT_NATIVEMESSAGE : <%s>"},
    {FI_TEXTE, "EIT_ADOMESSAGE : <%s>"},
    {FI_OBJET, "EIT_DATAACCESS : <%p>"},
    {FI_TEXTE, "EIT_INFOCLIENT : <%s>"},
    {FI_TEXTE, "EIT_INFOSERVEUR : <%s>"},
    {FI_TEXTE, "EIT_PILEZQ :\r\n%s"},
    {FI_TEXTE, "EIT_DATEHEURE : %s"},
    {FI_TEXTE, "EIT_LOCKINFO : %s"},
    {FI_TEXTE, "EIT_CORRIGE_ETAT : %s"},
    {FI_TEXTE, "EIT_INFOCS : <%s>"},
    {FI_POINTEUR, nullptr},
    {FI_MOT, "EIT_XINFO : <%d>"},
    {FI_TEXTE, "EIT_COMPOSANT :\r\n%s"},
    {FI_TEXTE, "EIT_SERVEURCS : <%s>"},
    {FI_TEXTE, "EIT_PILEC :\r\n%s"},
    {FI_UNICODE, "EIT_SRCFILEUNICODE : <%S>"},
    {FI_UNICODE, "EIT_DSTFILEUNICODE : <%S>"},
};

}  // namespace

const SGenreInfo& GenreInfo(uint32_t nGenre) {
  return kGenres[nGenre < std::size(kGenres) ? nGenre : 0];
}

int32_t CXError::nChercheInfo(uint32_t nGenre) const {
  for (int32_t i = 0; i < m_tabInfos.nNombre(); ++i) {
    if (m_tabInfos.Element<SInfoErreur>(i).nGenre == nGenre) return i;
  }
  return -1;
}

// Gives the entry a value of its own in place of the one that it was filled with.
bool CXError::bPossedeInfo(SInfoErreur& stInfo) {
  switch (GenreInfo(stInfo.nGenre).forme) {
    case FI_TEXTE:
      return DupliqueTexte(&stInfo.pszTexte, stInfo.pszTexte) != nullptr;
    case FI_UNICODE:
      return DupliqueTexteUnicode(&stInfo.pwszTexte, stInfo.pwszTexte) != nullptr;
    case FI_OBJET:
      stInfo.piObjet->AjouteReference();
      return true;
    default:
      return true;
  }
}

void CXError::LibereInfo(SInfoErreur& stInfo) {
  switch (GenreInfo(stInfo.nGenre).forme) {
    case FI_TEXTE:
      LibereTexte(&stInfo.pszTexte);
      break;
    case FI_UNICODE:
      LibereTexteUnicode(&stInfo.pwszTexte);
      break;
    case FI_OBJET:
      stInfo.piObjet->Release();
      break;
    default:
      break;
  }
}

void CXError::SetInfo(uint32_t nGenre, const void* pValeur) {
  const FormeInfo forme = GenreInfo(nGenre).forme;
  if (forme == FI_AUCUNE || !pValeur) return;
  SInfoErreur stInfo{nGenre, {}, 0};
  if (forme == FI_MOT || forme == FI_MOT64) {
    memcpy(&stInfo.nValeur, pValeur, 4);
    if (forme == FI_MOT64) memcpy(&stInfo.nValeurHaute, static_cast<const char*>(pValeur) + 4, 4);
  } else {
    stInfo.pPointeur = const_cast<void*>(pValeur);
  }
  if (!bPossedeInfo(stInfo)) return;

  const int32_t nIndice = nChercheInfo(nGenre);
  if (nIndice < 0 && m_tabInfos.Ajoute(&stInfo)) return;
  if (nIndice >= 0) std::swap(m_tabInfos.Element<SInfoErreur>(nIndice), stInfo);
  LibereInfo(stInfo);
}

void CXError::GetInfoParIndex(int32_t nIndice, uint32_t& nGenre, void* pValeur) const {
  nGenre = 0;
  if (nIndice < 0 || nIndice >= m_tabInfos.nNombre()) return;
  const auto& stInfo = m_tabInfos.Element<SInfoErreur>(nIndice);
  const FormeInfo forme = GenreInfo(stInfo.nGenre).forme;
  if (forme != FI_AUCUNE) nGenre = stInfo.nGenre;
  memcpy(pValeur, &stInfo.nValeur, 4);
  if (forme == FI_MOT64) memcpy(static_cast<char*>(pValeur) + 4, &stInfo.nValeurHaute, 4);
}

bool CXError::bGetInfo(uint32_t nGenre, void* pValeur) const {
  const int32_t nIndice = nChercheInfo(nGenre);
  if (nIndice >= 0) GetInfoParIndex(nIndice, nGenre, pValeur);
  return nIndice >= 0;
}

void CXError::SupprimeInfo(uint32_t nGenre) {
  const int32_t nIndice = nChercheInfo(nGenre);
  if (nIndice < 0) return;
  SInfoErreur stInfo = m_tabInfos.Element<SInfoErreur>(nIndice);
  m_tabInfos.SupprimeUn(nIndice);
  LibereInfo(stInfo);
}

void CXError::VideInfos() {
  for (int32_t i = m_tabInfos.nNombre(); i-- > 0;) LibereInfo(m_tabInfos.Element<SInfoErreur>(i));
  m_tabInfos.Vide();
}

void CXError::ModifieInfo30(uint32_t nMasque, bool bMis) {
  uint32_t nBits = 0;
  bGetInfo(EIT_XINFO, &nBits);
  nBits = bMis ? nBits | nMasque : nBits & ~nMasque;
  SetInfo(EIT_XINFO, &nBits);
}

bool CXError::bTesteInfo30(uint32_t nMasque) const {
  uint32_t nBits = 0;
  return bGetInfo(EIT_XINFO, &nBits) && (nBits & nMasque);
}

// Objects of a component stay with the errors that this component made.
bool CXError::bMemeCreateur(const CXError& autre) const {
  return m_pszModuleCreateur && autre.m_pszModuleCreateur &&
         strcmp(m_pszModuleCreateur, autre.m_pszModuleCreateur) == 0;
}

void CXError::CopieInfos(const CXError& source) {
  VideInfos();
  for (int32_t i = 0; i < source.m_tabInfos.nNombre(); ++i) {
    SInfoErreur stInfo = source.m_tabInfos.Element<SInfoErreur>(i);
    if (stInfo.nGenre == EIT_DATAACCESS && !bMemeCreateur(source)) continue;
    if (bPossedeInfo(stInfo) && !m_tabInfos.Ajoute(&stInfo)) LibereInfo(stInfo);
  }
}

void CXError::TransfereInfos(CXError& source) {
  VideInfos();
  for (int32_t i = 0; i < source.m_tabInfos.nNombre(); ++i) {
    auto& stInfo = source.m_tabInfos.Element<SInfoErreur>(i);
    const bool bReste = stInfo.nGenre == EIT_DATAACCESS && !bMemeCreateur(source);
    if (bReste || !m_tabInfos.Ajoute(&stInfo)) LibereInfo(stInfo);
  }
  source.m_tabInfos.Vide();
}
