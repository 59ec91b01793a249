/*
 * Finds translated texts for a context, by language and number. A context keeps one set of
 * messages for each library element, and a set keeps one table for each language, read from the
 * libraries when that language is first asked for. The stored table is unpacked into one block of
 * text, and its index points into that block. One lock covers the sets and their tables, and the
 * free functions at the end look up or create a set and then ask it for the text.
 */
#include "project/contexts/MessagesTraduits.h"

#include <algorithm>
#include <cstring>

#include "foundation/Partage.h"
#include "foundation/errors/Error.h"
#include "foundation/serialisation/SerialBuffer.h"
#include "host/Application.h"
#include "project/archives/RegistreKVL.h"

namespace {

constinit std::recursive_mutex gVerrouMessages;  // of all sets

// Search and creation happen under one lock, so two threads that ask for the same set get the same
// object. The reference stays good when the list grows, since the list holds pointers. The
// arguments that build a new set are the ones the condition compares.
template <class Condition, class... T>
CMessagesTraduits& Trouve(CContexteVM& contexte, Condition convient, T... arguments) {
  const VerrouPartage verrou(gVerrouMessages);
  auto& tabMessages = contexte.m_tabMessages;
  const auto trouves =
      std::ranges::find_if(tabMessages, [&](const auto& pclMessages) { return convient(*pclMessages); });
  if (trouves != tabMessages.end()) return **trouves;
  return *tabMessages.emplace_back(std::make_unique<CMessagesTraduits>(contexte, arguments...));
}

}  // namespace

// The stored form

bool STTableMessages::pclLitTableMessages(const CXBlocMemoire& donnees) {
  // The version stands uncoded in the first four bytes. From version 4 on the rest is compressed
  // and scrambled, and from version 5 on a header with its own reader version and size comes
  // first. Version 0 is refused.
  constexpr uint32_t kPremiereCodee = 4, kAvecEntete = 5;
  uint32_t nVersion = 0;
  if (donnees.nTaille() < sizeof nVersion) return false;
  memcpy(&nVersion, donnees.pDonnees(), sizeof nVersion);
  const uint8_t* const pReste = donnees.pDonnees() + sizeof nVersion;
  const uint32_t nReste = donnees.nTaille() - sizeof nVersion;
  CXSerialBuffer buffer;
  if (nVersion >= kPremiereCodee) {
    buffer.SetCompression(true);
    buffer.SetModeBrouillage();
    buffer.EcritCode(pReste, nReste);
  } else {
    buffer.Ecrit(pReste, nReste);
  }
  if (!nVersion || !buffer.Rembobine()) return false;

  uint32_t nFinEntete = 0, nNombre, nTextes, nReserve, nBaseLue;
  if (nVersion >= kAvecEntete) {
    uint32_t nVersionLecteur;
    buffer.__FluxLitU32(nVersionLecteur);
    if (nVersionLecteur > kAvecEntete) return false;
    nFinEntete = buffer.nLitTailleBloc();
  }
  buffer.Lit64(nIdentifiant);
  if (nVersion >= 3) buffer.__FluxLitU32(nReserve);
  buffer.__FluxLitU32(nNombre);
  if (nVersion >= 2) {
    buffer.__FluxLitU32(nBaseLue);
    nBase = nBaseLue;
  }
  buffer.__FluxLitU32(nMaximum);
  // Jumps over header fields that this reader doesn't know. Before version 5 the end is 0 and the
  // texts follow the highest number directly.
  if (nFinEntete) buffer.SetPosition(nFinEntete);
  // The size is compared with what is left before the block is allocated, so a damaged size can't
  // ask for a huge one.
  if (!buffer.bLitExact(&nTextes, sizeof nTextes) || nTextes > buffer.nReste()) return false;
  // The index made by bIndexe holds pointers into this block, so it mustn't be resized or changed
  // afterwards.
  tabTextes.resize(nTextes);
  return buffer.bLitExact(tabTextes.data(), nTextes) && bIndexe(nNombre, nVersion >= kAvecEntete);
}

/// The last text of a number counts. Numbers beyond the highest one have no place.
bool STTableMessages::bIndexe(uint32_t nNombre, bool bTailleEntrees) {
  const char* p = tabTextes.data();
  const char* const pFin = p + tabTextes.size();
  for (; nNombre; --nNombre) {
    uint32_t tabMots[3];  // {number, length} or {size of the entry, number, reserved}
    const uint32_t nMots = bTailleEntrees ? 3 : 2;
    const size_t nReste = pFin - p;
    // An entry needs at least one byte after its words, for the end of the text.
    if (nReste <= nMots * 4) return false;
    memcpy(tabMots, p, nMots * 4);
    const char* const pszTexte = p + nMots * 4;
    // In the older form, number 7 with the length 5 takes 8 + 5 + 1 = 14 bytes. The sum has 64
    // bits, so that a length of 0xFFFFFFFF comes out too large instead of wrapping to a small
    // size.
    const uint64_t nTaille = bTailleEntrees ? tabMots[0] : nMots * 4 + uint64_t{tabMots[1]} + 1;
    // The terminating zero must lie within the entry, because the index keeps a bare pointer and
    // its users read up to that zero.
    if (nTaille <= nMots * 4 || nTaille > nReste || !memchr(pszTexte, 0, nTaille - nMots * 4)) return false;
    // The flag serves as the index: the number is word 0 in the older form and word 1 after a
    // size.
    const uint32_t nMessage = tabMots[bTailleEntrees];
    if (nMessage <= nMaximum) tabMessages.insert_or_assign(nMessage, pszTexte);
    p += nTaille;
  }
  return true;
}

// One element

/// First from the library that has given the other languages: 0 done, 1 nowhere, 2 failed.
int32_t CMessagesTraduits::nLitElement(uint32_t nLangue, CXBlocMemoire& donnees, CXError& erreur) {
  STDemandeElement stDemande{
      .nIdentifiant = m_nIdentifiant, .pszChemin = m_szNom.psz(), .nLangue = nLangue, .pclDonnees = &donnees};
  for (const bool bPremiere : {true, false}) {
    for (const SEntreeKVL& stKVL : m_contexte.m_tabKVL) {
      // While no library has answered yet, the first round matches none and the second takes them
      // in list order. Otherwise the second skips the one already tried.
      if (!stKVL.pclKVL || (stKVL.pclKVL == m_pclKVL) != bPremiere) continue;
      const int32_t nReponse = stKVL.pclKVL->nLitElementDemande(stDemande, erreur);
      if (nReponse == 0) m_pclKVL = stKVL.pclKVL;
      // Only the answer 1 lets the search go on. A failure ends it, even if a later library has
      // the element.
      if (nReponse != 1) return nReponse;
    }
  }
  return 1;
}

bool CMessagesTraduits::nChargeTableMessages(uint32_t nLangue, CXError& erreur) {
  enum : uint32_t { kSansNom = 421, kIllisible = 464, kIntrouvable = 472, kRefuse = 478 };
  constexpr uint64_t kAucun = ~uint64_t{0};
  CXBlocMemoire donnees;
  uint32_t nEtape = kSansNom;
  if (m_nIdentifiant != kAucun || !m_szNom.bEstVide()) {
    auto pstTable = std::make_unique<STTableMessages>(nLangue);
    const int32_t nReponse = nLitElement(nLangue, donnees, erreur);
    if (nReponse == 0 && pstTable->pclLitTableMessages(donnees)) {
      // A set that was made by name learns its identifier from its first table, and requests for
      // further languages carry it.
      if (m_nIdentifiant == kAucun) m_nIdentifiant = pstTable->nIdentifiant;
      m_tabTables.push_back(std::move(pstTable));
      return true;
    }
    nEtape = nReponse == 0 ? kIllisible : nReponse == 1 ? kIntrouvable : kRefuse;
  }
  // After a refusal the library has given its own error, which is kept. The other cases get 2501,
  // and the step number tells them apart.
  if (nEtape != kRefuse) erreur.SetErreur(2501);
  erreur.AjouteInfoDev("Echec du chargement : %1!d!", nEtape);
  if (nEtape == kSansNom) return false;
  erreur.AjouteInfoDev("Langue demandée : %1!d!", nLangue);
  if (!m_szNom.bEstVide()) erreur.AjouteInfoDev("Elément manipulé : %1", m_szNom.psz());
  if (m_nIdentifiant != kAucun) {
    erreur.AjouteInfoDev("Identifiant de ressource de l'élément manipulé : 0x%1!08X!%2!08X!",
                         static_cast<uint32_t>(m_nIdentifiant >> 32), static_cast<uint32_t>(m_nIdentifiant));
  }
  return false;
}

const char* CMessagesTraduits::pszGetMessageTraduit(uint32_t nLangue, uint32_t nMessage, bool bRelatif,
                                                    CXError* pclErreur) {
  // Language 0 gives an empty text and no error, while null means failure.
  if (!nLangue) return "";
  const VerrouPartage verrou(gVerrouMessages);
  auto table =
      std::ranges::find(m_tabTables, nLangue, [](const auto& pstTable) { return pstTable->nLangue; });
  if (table == m_tabTables.end()) {
    CXError erreur;
    if (!nChargeTableMessages(nLangue, erreur)) {
      if (pclErreur) pclErreur->Transfere(erreur);
      return nullptr;
    }
    // The load appends its table, which may move the list's storage, so the old iterator can't be
    // used.
    table = m_tabTables.end() - 1;
  }
  // With a base of 1000, the relative number 1005 is looked up as 5. The text returned belongs to
  // the table and mustn't be freed.
  const auto message = (*table)->tabMessages.find(nMessage - (bRelatif ? (*table)->nBase : 0));
  if (message != (*table)->tabMessages.end()) return message->second;
  if (pclErreur) pclErreur->SetErreur(2504, nMessage, m_szNom.psz());
  return nullptr;
}

// Those of a context

CMessagesTraduits& pclMessagesTraduits(CContexteVM& contexte, const CKVLChargee* pclKVL,
                                       uint64_t nIdentifiant) {
  return Trouve(
      contexte, [=](const CMessagesTraduits& messages) { return messages.bEstDe(pclKVL, nIdentifiant); },
      pclKVL, nIdentifiant);
}

CMessagesTraduits& pclMessagesTraduitsNom(CContexteVM& contexte, const char* pszNom) {
  return Trouve(
      contexte, [=](const CMessagesTraduits& messages) { return messages.bEstNomme(pszNom); }, pszNom);
}

const char* pszTraduitMessage(CContexteVM& contexte, uint32_t nMessage, CXError* pclErreur) {
  // The lock is released between finding the set and asking it for the text, which takes it again.
  return pclMessagesTraduits(contexte, nullptr, 0)
      .pszGetMessageTraduit(gpclApplication->m_clTrace.m_nLangue, nMessage, false, pclErreur);
}

const char* pszTraduitMessageNom(CContexteVM& contexte, const char* pszNom, uint32_t nMessage,
                                 CXError* pclErreur) {
  return pclMessagesTraduitsNom(contexte, pszNom)
      .pszGetMessageTraduit(gpclApplication->m_clTrace.m_nLangue, nMessage, false, pclErreur);
}
