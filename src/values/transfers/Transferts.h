#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "foundation/ObjetPartage.h"
#include "foundation/strings/Sz.h"
#include "platform/ref.h"

class CAccesIndexe;
class CListePaires;
class CQDCallback;
class CVM;
class CXError;
struct SValeurVM;

// Values that go, member by member, between composite values of different types, or between one of these and
// the current record of a data file. Members of the same name are bound to each other once; who transfers
// keeps the lists.

enum ReponseTransfert : int32_t {
  kTransfere = 1,
  kSansObjet = 2,  // not possible with that member, which is left out
  kTransfertEchoue = 3,
};

struct STTransfert {
  CVM* pclVM;
  CXError* pclErreur;
  const CListePaires* pclPaires = nullptr;  // of this transfer
  void* pCible = nullptr;                   // data of the target, and
  void* pSource = nullptr;                  // of the source; null: a data file
  CQDCallback* pclDonnees = nullptr;        // that has the file
};
static_assert(sizeof(STTransfert) == 24);

/// One member of a composite value or a data file. Answers are ReponseTransfert.
class CLien : public CObjetPartage {
 public:
  /// Before the next transfer. False: the member is gone.
  [[nodiscard]] virtual bool bActualise(const STTransfert&) { return true; }
  virtual bool bAccepteValeurs() { return true; }
  /// When it has any.
  virtual int32_t nDonneElements(const STTransfert&, CAccesIndexe&) { return kTransfere; }
  virtual int32_t nLit(const STTransfert& st, SValeurVM& valeur) = 0;  // into an empty cell
  virtual int32_t nPrend(const STTransfert& st, CLien& source) = 0;

 protected:
  ~CLien() = default;
};

/// What tells the types and data files apart that lists were made for.
struct SCleMembres {
  const void* pType = nullptr;  // null: a data file, by its name
  CXSz szFichier;

  bool operator==(const SCleMembres& autre) const {
    return pType == autre.pType && szFichier.bEgalSansCasse(autre.szFichier.psz());
  }
};

/// The members of a type, or the items of a data file.
class IMembres {
 public:
  virtual SCleMembres stGetCle() = 0;
  virtual platform::Ref<CLien> pclCreeLien(const char* pszNom) = 0;  // null: no such member
  /// Binds the members that both have: in the first list those here take values, in the second they give
  /// them. False: memory is short.
  [[nodiscard]] virtual bool bLieMembres(IMembres& autre, CListePaires& vers, CListePaires& depuis) = 0;

 protected:
  ~IMembres() = default;
};

/// The members of two sides that are bound to each other, for one direction.
class CListePaires {
 public:
  struct SPaire {
    platform::Ref<CLien> pclCible, pclSource;
  };

  CListePaires(IMembres& cible, IMembres& source)
      : m_stCible(cible.stGetCle()), m_stSource(source.stGetCle()) {}
  bool bRelie(const SCleMembres& stCible, const SCleMembres& stSource) const {
    return m_stCible == stCible && m_stSource == stSource;
  }

  std::vector<SPaire> m_tabPaires;

 private:
  const SCleMembres m_stCible, m_stSource;
};
using TablePaires = std::vector<std::unique_ptr<CListePaires>>;

/// Finds the list of the two sides, or makes it together with that of the other direction, and puts it into
/// the transfer. False: its members are not all there any more, or memory is short.
[[nodiscard]] bool bChercheOuCreePaire(TablePaires& table, STTransfert& st, IMembres& cible,
                                       IMembres& source);
