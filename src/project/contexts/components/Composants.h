#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

class CContexteVM;
class CKVLChargee;
class CValeurDynamique;
class CVM;
class CXError;
class COrigine;
class COrigineComposant;
struct STReferenceComposant;

// Components: libraries made of other projects. The header of a project's library names those that it uses.
// Each is loaded with the project or when something of it is first needed.

/// The components that belong to no context: who needs one finds it here. They live until the program ends.
class CComposantsPartages {
 public:
  CComposantsPartages();
  ~CComposantsPartages();
  CComposantsPartages(const CComposantsPartages&) = delete;
  CComposantsPartages& operator=(const CComposantsPartages&) = delete;

  void AjouteComposantPartage(std::unique_ptr<COrigineComposant> pclOrigine);
  COrigineComposant* pclChercheComposantPartage(const STReferenceComposant& reference) const;
  /// Null: it is none of them.
  std::unique_ptr<COrigine> RetireComposantPartage(const COrigine& origine);
  /// In the order in which they came. Other threads may add some meanwhile.
  std::vector<CContexteVM*> tabContextes() const;

  // Their end: closing code, objects, the rest.
  [[nodiscard]] bool bFermeComposantsPartages(CXError* pclErreur);
  void TermineComposantsPartages();
  void VideComposantsPartages();

 private:
  mutable std::recursive_mutex m_clVerrou;
  std::vector<std::unique_ptr<COrigineComposant>> m_tabOrigines;
};

enum ReponseComposant : int32_t { kComposantTrouve, kComposantInconnu, kComposantEchec };

struct SOptionsComposant {
  const char* pszDossier = nullptr;  // where its library lies; null: where it was, or where the settings tell
  bool bPossede = false;             // no other context shares it, whatever its library says
};

/// The component of a name as the context's code sees it, loaded on first need: "Outer.Inner" is a component
/// of a component, and the context itself answers to its own name.
ReponseComposant __nChargeComposant(CContexteVM& contexte, const char* pszNom,
                                    const SOptionsComposant& stOptions, COrigine** ppclOrigine,
                                    CXError* pclErreur);
/// The context of a component, loaded on first need. Null: error 3103, there is no component of that name, or
/// it could not be loaded.
CContexteVM* pclTrouveComposant(CVM& vm, const char* pszNom, CContexteVM& contexte, CXError* pclErreur);
/// Those that are to be there from the start, in the contexts below too.
[[nodiscard]] bool bChargeComposantsContexte(CContexteVM& contexte, CXError* pclErreur);

// Their libraries
STReferenceComposant* pstChercheReferenceComposant(CContexteVM& contexte, const char* pszNom);  // null: none
/// Where the library lies now: in the folder given, or in the one of a section of the settings file that
/// stands for it beside the program.
void LitLocalisationComposant(const char* pszDossier, CContexteVM& contexte, STReferenceComposant& reference,
                              const char* pszSection);
/// The reference gets its path. The caller releases it.
CKVLChargee* pclChargeBibliothequeComposant(CContexteVM& contexte, STReferenceComposant& reference,
                                            CXError* pclErreur);
[[nodiscard]] bool nVerifieVersionComposant(const STReferenceComposant& reference, CKVLChargee& kvl,
                                            CXError* pclErreur);

/// What a program can know of a component; the constants cieAbsent and so on.
enum EtatComposant : int32_t {
  kEtatErreur,
  kEtatAbsent,
  kEtatTropAncien,
  kEtatTropRecent,
  kEtatPret,
  kEtatCharge,
  kEtatInconnu,
};

// What programs ask. A component that is missing or of another version is a warning.
EtatComposant nComposantCharge(CContexteVM& contexte, const char* pszNom, const char* pszDossier,
                               CXError& erreur);
/// Notes the folder for the time when the component is loaded.
EtatComposant nComposantLocalise(CContexteVM& contexte, const char* pszNom, const char* pszDossier,
                                 CXError& erreur);
/// The options are the constants cctRécursif and so on.
[[nodiscard]] bool nComposantChargeTout(CContexteVM& contexte, uint32_t nOptions, CXError& erreur);
/// The numbers are the constants ciNomPhysique and so on. Without a name and a path the context itself
/// answers.
[[nodiscard]] bool nComposantInfo(CContexteVM& contexte, const char* pszNom, const char* pszChemin,
                                  uint32_t nInfo, CValeurDynamique& info, CXError& erreur);
void DecritComposant(CKVLChargee& kvl, const STReferenceComposant& reference, uint32_t nInfo,
                     CValeurDynamique& info);
