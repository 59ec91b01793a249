#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

#include "foundation/strings/Sz.h"

class CContexteVM;
class CKVLChargee;
class CXBlocMemoire;
class CXError;

/// The numbered texts of an element of a project in one language. The numbers of some callers count from a
/// base.
struct STTableMessages {
  explicit STTableMessages(uint32_t nLangue) : nLangue(nLangue) {}

  const uint32_t nLangue;
  int32_t nBase = -1;
  uint32_t nMaximum = 0;
  uint64_t nIdentifiant = ~uint64_t{0};  // of the element
  std::vector<char> tabTextes;
  std::unordered_map<uint32_t, const char*> tabMessages;  // where they begin

  /// False: the data are damaged, or only a newer engine knows their form.
  [[nodiscard]] bool pclLitTableMessages(const CXBlocMemoire& donnees);

 private:
  bool bIndexe(uint32_t nNombre, bool bTailleEntrees);
};

/// The messages of one element of a project in all languages, each read from the libraries of its context
/// when it is first wanted.
class CMessagesTraduits {
 public:
  /// By the element's identifier, in a library or, with null, in any.
  CMessagesTraduits(CContexteVM& contexte, const CKVLChargee* pclKVL, uint64_t nIdentifiant)
      : m_contexte(contexte), m_pclKVL(pclKVL), m_nIdentifiant(nIdentifiant) {}
  CMessagesTraduits(CContexteVM& contexte, const char* pszNom) : m_contexte(contexte), m_szNom(pszNom) {}
  CMessagesTraduits(const CMessagesTraduits&) = delete;
  CMessagesTraduits& operator=(const CMessagesTraduits&) = delete;

  /// The text stays valid while the context lives. Empty without a language. Null: the error is set.
  const char* pszGetMessageTraduit(uint32_t nLangue, uint32_t nMessage, bool bRelatif, CXError* pclErreur);

  bool bEstDe(const CKVLChargee* pclKVL, uint64_t nIdentifiant) const {
    return m_szNom.bEstVide() && m_nIdentifiant == nIdentifiant && (!pclKVL || m_pclKVL == pclKVL);
  }
  bool bEstNomme(const char* pszNom) const { return !m_szNom.bEstVide() && m_szNom.bEgalSansCasse(pszNom); }

 private:
  int32_t nLitElement(uint32_t nLangue, CXBlocMemoire& donnees, CXError& erreur);
  bool nChargeTableMessages(uint32_t nLangue, CXError& erreur);

  CContexteVM& m_contexte;
  const CKVLChargee* m_pclKVL = nullptr;  // that gave the first table; it may be gone
  uint64_t m_nIdentifiant = ~uint64_t{0};
  const CXSz m_szNom;
  std::vector<std::unique_ptr<STTableMessages>> m_tabTables;
};

CMessagesTraduits& pclMessagesTraduits(CContexteVM& contexte, const CKVLChargee* pclKVL,
                                       uint64_t nIdentifiant);
CMessagesTraduits& pclMessagesTraduitsNom(CContexteVM& contexte, const char* pszNom);
// In the language of the run: of the project itself, or of one of its elements. Null: the error is set.
const char* pszTraduitMessage(CContexteVM& contexte, uint32_t nMessage, CXError* pclErreur);
const char* pszTraduitMessageNom(CContexteVM& contexte, const char* pszNom, uint32_t nMessage,
                                 CXError* pclErreur);
