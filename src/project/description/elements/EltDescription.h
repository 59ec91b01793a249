#pragma once

#include <functional>
#include <string>
#include <vector>

#include "foundation/containers/TableProtegee.h"
#include "platform/ref.h"
#include "project/description/elements/EntreeElement.h"

class CEltDescriptionLiee;
class CLectureChamps;
class CXError;

/// Options of the searches for entries, beside those of OptionRegistre.
enum OptionEntree : uint32_t {
  OE_LIES = 1,                  // in linked projects too
  OE_SAUF_ANALYSE_PROPRE = 16,  // but in none with an analysis of its own
  OE_VALEUR1 = 128,             // entries that have it set
  OE_TOUTES = OE_LIES + OR_SANS_CHEMIN,
};

/// What a description tells about any project, the one that runs or a linked one.
struct SElementProjet {
  CXSz szNom;
  CXSz szRepertoire;
  CXSz szRepertoirePrecedent;  // before the last change
  CXSz szCheminAnalyse;        // as seen from the folder, like text 3
  CXSz szTexte2, szTexte3;
  uint64_t llIdentifiant = 0;
  uint32_t bIdentifiantLu = 0;
  uint32_t bFormatAncien = 0;
  uint32_t nValeurElement = 0;
};

/// A project with the elements that it declares and the projects and components that it uses. It is filled
/// before the project runs; threads then read it without a lock.
class CEltDescriptionProjet : public CObjetPartage, public SElementProjet {
 public:
  virtual int32_t Vide();  // 2
  /// Reads a whole description stream. 0: it is refused or damaged; the object then stays as it was.
  virtual int32_t bLit(const CXSerialBuffer& buffer, uint32_t* pnVersion, CXError* pclErreur,
                       const char* pszNomElement) = 0;            // 3
  virtual int32_t bEcrit(CXSerialBuffer& buffer, int32_t bLies);  // 4: the paths, the linked projects
  virtual void Reserve5() {}                                      // 5
  virtual int32_t nReserve6() { return 0; }
  virtual CEntreeElementProjet* pclChercheEntree(const char* pszNom) { return pclCherche(pszNom, OE_LIES); }
  virtual const char* pszGetCheminAnalyse() { return m_szCheminAnalyseAbsolu.psz(); }
  virtual int32_t bEstComposant() { return 0; }
  virtual void Reserve10() {}  // 10
  virtual void Reserve11() {}
  virtual void Reserve12() {}
  virtual void Reserve13() {}
  virtual void Reserve14() {}
  virtual void Reserve15() {}  // 15
  virtual int32_t nReserve16() { return 0; }
  virtual int32_t nReserve17() { return 0; }
  virtual int32_t nReserve18() { return 0; }
  virtual int32_t nReserve19() { return 0; }
  virtual int32_t nReserve20() { return 0; }  // 20
  virtual int32_t bAutrePlateforme(uint32_t) { return 0; }
  virtual void Reserve22() {}
  virtual void RebaseTextesProjet() {}
  virtual CEntreeElementProjet* pclCreeEntree() { return new CEntreeElementProjet; }
  virtual int32_t nReserve25() { return 0; }  // 25
  virtual uint32_t nGetVersionFormat() { return 355; }
  virtual void Reserve27() {}
  virtual void EcritRepertoire(CXSerialBuffer& buffer);
  virtual void LitRepertoire(CLectureChamps& flux);  // 29

  // Entries, without a new reference, by name or path.
  CEntreeElementProjet* pclCherche(const char* pszNom, uint32_t nOptions,
                                   CEltDescriptionProjet** ppclProjet = nullptr);
  CEntreeElementProjet* pclChercheIdentifiant(uint64_t llIdentifiant, uint32_t nOptions);
  void ListeEntrees(std::vector<CEntreeElementProjet*>& tabEntrees, uint32_t nOptions);
  /// The names of the own elements of a kind that belong to the configuration. `nDynamique` chooses pages.
  void ListeNoms(std::vector<const char*>& tabNoms, uint32_t nGenre, int32_t nDynamique = -1);

  /// With `bEntrees` the paths of the entries follow to the new folder.
  void SetRepertoire(const char* pszRepertoire, bool bEntrees);
  std::string CheminAbsolu(const CXSz& szChemin) const;   // of a path as seen from the folder
  std::string CheminRelatif(const CXSz& szChemin) const;  // as seen from the folder, when it can be
  std::string ConstruitCheminAnalyse();                   // the file of the analysis; empty: there is none

  const std::vector<platform::Ref<CEltDescriptionLiee>>& tabLies() const { return m_tabLies; }

 protected:
  ~CEltDescriptionProjet();

  /// The fields of every project. Old streams have the texts of the project among them.
  void LitElement(CLectureChamps& flux, std::vector<CXSzValeur>& tabTextes);
  static void LitTextes(CLectureChamps& flux, std::vector<CXSzValeur>& tabTextes);
  void Prend(CEltDescriptionProjet& lue);  // its content

  template <class Action>
  void ParcourtEntrees(Action action) {
    m_entrees.Parcourt(
        [&](CElementRegistre& element) { action(static_cast<CEntreeElementProjet&>(element)); });
  }

  CXTableProtegee m_entrees;
  std::vector<platform::Ref<CEltDescriptionLiee>> m_tabLies;

 private:
  void LitEntrees(CLectureChamps& flux);
  void LitEntreesAnciennes(CLectureChamps& flux);
  void CalculeCheminAnalyse();

  CXSz m_szCheminAnalyseAbsolu;
};

/// A project or component that another project uses. It can read its own description from its archive.
class CEltDescriptionLiee final : public CEltDescriptionProjet {
 public:
  explicit CEltDescriptionLiee(CEltDescriptionProjet& proprietaire) : m_pclProprietaire(&proprietaire) {}
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }
  int32_t bLit(const CXSerialBuffer& buffer, uint32_t* pnVersion, CXError* pclErreur,
               const char* pszNomElement) override;
  int32_t bEcrit(CXSerialBuffer& buffer, int32_t bLies) override;  // all that LitLiee reads
  int32_t bEstComposant() override { return nValeurLie2; }
  void EcritRepertoire(CXSerialBuffer& buffer) override;  // as seen from the owner's folder
  void LitRepertoire(CLectureChamps& flux) override;

  void LitLiee(CLectureChamps& flux);  // from the stream of its owner
  [[nodiscard]] bool bLitArchive(CXError& erreur);
  void SetProprietaire(CEltDescriptionProjet& proprietaire) { m_pclProprietaire = &proprietaire; }

  CXSz szCheminLie;         // of its archive
  uint32_t nOptionLie = 1;  // 0: not in use
  uint32_t nValeurLie = 0;
  uint32_t nValeurLie2 = 0;  // 1: a component

 private:
  CEltDescriptionProjet* m_pclProprietaire;
};

/// Reads a description stream: `lit` gets its plain content behind the format word. False: it is refused or
/// damaged, and the error, which may be null, tells so.
bool bLitDescription(const CXSerialBuffer& buffer, uint32_t* pnVersion, CXError* pclErreur,
                     const char* pszNomElement, const std::function<void(CLectureChamps&)>& lit);
