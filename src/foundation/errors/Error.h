#pragma once

#include <cstdint>

#include "foundation/containers/Tableau.h"
#include "foundation/errors/Insert.h"

class CXSerialBuffer;
class CXSz;

/// This module, as errors and reports name it.
inline constexpr char kszNomModule[] = "KV160VM.DLL";
inline constexpr char kszVersionModule[] = "16.0.72.0";

/// Levels of an error. NE_AUCUN: the object holds none.
enum NiveauErreur : int32_t {
  NE_AUCUN = 1,
  NE_AVERTISSEMENT = 2,
  NE_ERREUR = 3,
  NE_FATALE = 0x10001,
  NE_FATALE_2 = 0x10002,
  NE_REPRISE_APPEL = 0x40000010,
};

/// Kinds of the typed information that an error carries.
enum InfoErreur : uint32_t {
  EIT_SRCFILE = 1,
  EIT_DSTFILE,
  EIT_USERNAME,
  EIT_HELPFILE,
  EIT_PATHKVD,
  EIT_LOGICALTABLENAME,
  EIT_ITEMNAME,
  EIT_PATHFIC,
  EIT_PATHNDX,
  EIT_PATHMMO,
  EIT_LINKNAME,
  EIT_RECNUM,
  EIT_ODBCCODE,
  EIT_ODBCDESCRIPTION,
  EIT_BASECODE,
  EIT_NATIVECODE,
  EIT_ADOCODE,
  EIT_BASEMESSAGE,
  EIT_NATIVEMESSAGE,
  EIT_ADOMESSAGE,
  EIT_DATAACCESS,
  EIT_INFOCLIENT,
  EIT_INFOSERVEUR,
  EIT_PILEZQ,
  EIT_DATEHEURE,
  EIT_LOCKINFO,
  EIT_CORRIGE_ETAT,
  EIT_INFOCS,
  EIT_POINTEUR,
  EIT_XINFO,
  EIT_COMPOSANT,
  EIT_SERVEURCS,
  EIT_PILEC,
  EIT_SRCFILEUNICODE,
  EIT_DSTFILEUNICODE,
};

/// Sections of an error report.
enum SectionRapport : uint32_t {
  SR_MODULE = 0x1,
  SR_POSITION = 0x2,
  SR_NIVEAU = 0x4,
  SR_IDENTIFIANT = 0x8,
  SR_CODE_SUPPLEMENTAIRE = 0x10,
  SR_ERREUR_SYSTEME = 0x20,
  SR_TEXTE_SYSTEME = 0x40,
  SR_MESSAGE = 0x80,
  SR_TEXTE_DEV = 0x100,
  SR_INFOS = 0x200,
  SR_CODE_PUBLIC = 0x400,
  SR_IMBRIQUEES = 0x800,
  SR_SANS_TITRE = 0x40000000,
  SR_SANS_VIDES = 0x80000000,
  SR_TOUT = 0x80000FFF,
};

/// What EIT_DATAACCESS holds: any object that is counted like an error.
class IObjetCompte {
 public:
  virtual void Detruit(uint32_t nDrapeaux) = 0;  // 0
  virtual int32_t Release() = 0;                 // 1
  void AjouteReference() { ++m_nReferences; }

 protected:
  ~IObjetCompte() = default;

  int32_t m_nReferences = 0;
};

/// One entry of an error's typed information.
struct SInfoErreur {
  uint32_t nGenre;
  union {
    uint32_t nValeur;
    char* pszTexte;
    char16_t* pwszTexte;
    IObjetCompte* piObjet;
    void* pPointeur;
  };
  uint32_t nValeurHaute;  // of EIT_RECNUM
};
static_assert(sizeof(SInfoErreur) == 12);

/// What went wrong: filled by the operation that fails, read or passed on by its caller. The values for the
/// inserts of its messages are 32-bit words and 8-bit texts.
class CXError {
 public:
  // The operation table, shared with component modules.
  virtual void Detruit(uint32_t nDrapeaux) { DetruitObjet(this, nDrapeaux); }                      // 0
  virtual int32_t Release();                                                                       // 1
  virtual char* DupliqueTexte(char** ppszChamp, const char* pszTexte);                             // 2
  virtual char* RealloueTexte(char** ppszChamp, uint32_t nCaracteres);                             // 3
  virtual char* RemplaceTexte(char** ppszChamp, const char* pszTexte);                             // 4
  virtual char* ConcateneTexte(char** ppszChamp, const char* pszTexte);                            // 5
  virtual void LibereTexte(char** ppszChamp);                                                      // 6
  virtual void AjouteErreurImbriquee(CXError* pclSource, int32_t bTransfere, int32_t bSansTexte);  // 7
  virtual void LibereErreursImbriquees();                                                          // 8
  virtual char16_t* DupliqueTexteUnicode(char16_t** ppwszChamp, const char16_t* pwszTexte);        // 9
  virtual void LibereTexteUnicode(char16_t** ppwszChamp);                                          // 10

  CXError();
  template <class... T>
  explicit CXError(uint32_t nErreur, T... inserts) : CXError() {
    Souleve(false, nErreur, {inserts...});
  }
  CXError(const CXError& source);
  CXError(CXError& source, bool bTransfere);
  CXError& operator=(const CXError& source);
  ~CXError();

  // Raising. SetErreur clears the object first; AjouteErreur puts the new message before the old ones.
  template <class... T>
  void SetErreur(uint32_t nErreur, T... inserts) {
    Souleve(true, nErreur, {inserts...});
  }
  template <class... T>
  void AjouteErreur(uint32_t nErreur, T... inserts) {
    Souleve(false, nErreur, {inserts...});
  }
  template <class... T>
  void SetMessage(uint32_t nMessage, T... inserts) {  // before the user message
    PlaceMessage(true, nMessage, {inserts...});
  }
  template <class... T>
  void AjouteMessage(uint32_t nMessage, T... inserts) {  // after it
    PlaceMessage(false, nMessage, {inserts...});
  }
  void InsereTexte(const char* pszTexte) { PlaceTexte(true, pszTexte); }
  void AjouteTexte(const char* pszTexte) { PlaceTexte(false, pszTexte); }
  void EstampilleModule(bool bForce);
  void SetFonction(const char* pszFonction, uint8_t nSyntaxe);

  // For developers: lines of a text that users see only in the report.
  template <class... T>
  void AjouteInfoDev(const char* pszModele, T... inserts) {
    AjouteLigneDev(pszModele, {inserts...});
  }
  void AjouteInfoDevTexte(const char* pszTexte);
  void SetErreurSysteme(uint32_t nErreurSysteme) { SetTexteSysteme(nErreurSysteme, {}); }
  template <class... T>
  void SetErreurSystemeFormate(uint32_t nErreurSysteme, T... inserts) {
    SetTexteSysteme(nErreurSysteme, {inserts...});
  }

  // Typed information, at most one of each kind. Values are given as the text or object itself or as the
  // address of the number, and read into a pointer, a 32-bit word or, for EIT_RECNUM, a 64-bit number.
  void SetInfo(uint32_t nGenre, const void* pValeur);
  void GetInfoParIndex(int32_t nIndice, uint32_t& nGenre, void* pValeur) const;
  bool bGetInfo(uint32_t nGenre, void* pValeur) const;
  void SupprimeInfo(uint32_t nGenre);
  void VideInfos();
  void ModifieInfo30(uint32_t nMasque, bool bMis);
  bool bTesteInfo30(uint32_t nMasque) const;

  void Vide();
  void Copie(const CXError& source);
  void Transfere(CXError& source);
  void GetRapport(CXSz& szRapport, uint32_t nSections = SR_TOUT) const;
  void EcritDansStream(CXSerialBuffer& buffer) const;
  [[nodiscard]] bool bLitDepuisStream(CXSerialBuffer& buffer);

  bool bErreur() const { return m_nNiveau != NE_AUCUN; }
  void AjouteReference() { ++m_nReferences; }

  // The fields are part of the contract, so they are plain to see.
  int32_t m_nReferences = 0;
  int32_t m_nNiveau = NE_AUCUN;
  uint32_t m_nErreur = 0;
  char* m_pszMessage = nullptr;
  char* m_pszInfoDev = nullptr;
  char* m_pszFonction = nullptr;
  char* m_pszModule = nullptr;
  char* m_pszVersionModule = nullptr;
  uint8_t m_nSyntaxe = 0;
  uint8_t m_reserve1[3] = {};
  int32_t m_nCodePublic = 0;
  CXTableau m_tabMessages{4, 1, 30};
  CXTableau m_tabInfos{sizeof(SInfoErreur), 1, 30};
  uint32_t m_nErreurSysteme = 0;
  char* m_pszErreurSysteme = nullptr;
  char* m_pszPosition = nullptr;
  uint16_t m_wLigne = 0;  // 0xFFFF: none
  uint16_t m_wColonne = 0;
  CXTableau* m_ptabImbriquees = nullptr;  // of owned CXError*
  char* m_pszQualificatif = nullptr;
  char* m_pszModuleCreateur = nullptr;
  int32_t m_nCodeSupplementaire = 0;

 private:
  void Souleve(bool bVideAvant, uint32_t nErreur, Inserts inserts);
  void PlaceMessage(bool bDevant, uint32_t nMessage, Inserts inserts);
  void NoteMessage(bool bDevant, uint32_t nMessage, const char* pszTexte);
  void PlaceTexte(bool bDevant, const char* pszTexte);
  void AjouteLigneDev(const char* pszModele, Inserts inserts);
  void SetTexteSysteme(uint32_t nErreurSysteme, Inserts inserts);
  bool bPlaceImbriquee(CXError* pclErreur);
  void CopieNombres(const CXError& source);
  bool bLitBloc(CXSerialBuffer& buffer, uint32_t nFin, int nProfondeur);
  int32_t nChercheInfo(uint32_t nGenre) const;
  bool bPossedeInfo(SInfoErreur& stInfo);
  void LibereInfo(SInfoErreur& stInfo);
  void CopieInfos(const CXError& source);
  void TransfereInfos(CXError& source);
  bool bMemeCreateur(const CXError& autre) const;
};
static_assert(sizeof(CXError) == 132);
