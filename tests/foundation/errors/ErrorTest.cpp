/*
 * Covers the error object itself: raising from a table of definitions, collecting messages and
 * developer texts, attaching typed information, nesting, copying, moving and reporting. Rapport is
 * the main instrument, since two errors count as equal when their full reports match. CObjet shows
 * how references to a carried object are counted. The last test calls the object through its raw
 * table of virtual functions, whose order must therefore not change.
 */
#include "foundation/errors/Error.h"

#include "foundation/errors/ErrorDef.h"
#include "foundation/errors/Messages.h"
#include "foundation/errors/messages/TableMessages.h"
#include "foundation/strings/Sz.h"

using namespace std::string_literals;

namespace {

std::string Rapport(const CXError& erreur, uint32_t nSections) {
  CXSz szRapport;
  erreur.GetRapport(szRapport, nSections);
  return szRapport.psz();
}

// Loads the text by its number, so that expected results need not repeat it.
std::string Message(uint32_t nMessage) {
  CXSz szMessage;
  EXPECT_TRUE(bChargeMessage(nMessage, szMessage));
  return szMessage.psz();
}

std::vector<uint32_t> Numeros(const CXError& erreur) {
  std::vector<uint32_t> numeros;
  for (int32_t i = 0; i < erreur.m_tabMessages.nNombre(); ++i) {
    numeros.push_back(erreur.m_tabMessages.Element<uint32_t>(i));
  }
  return numeros;
}

/// Stands for the object of a data module.
class CObjet : public IObjetCompte {
 public:
  // The first reference belongs to the test, so the counts below are one higher than the number of
  // errors holding the object.
  explicit CObjet(bool& bDetruit) : m_bDetruit(bDetruit) { AjouteReference(); }
  void Detruit(uint32_t) override { m_bDetruit = true; }
  int32_t Release() override {
    // Reaching zero just sets the flag, because the objects live on the stack and must not be
    // deleted.
    if (--m_nReferences == 0) Detruit(1);
    return m_nReferences;
  }
  int32_t nReferences() const { return m_nReferences; }

 private:
  bool& m_bDetruit;
};

TEST(Error, RaisesWhatTheDefinitionSays) {
  // The public code may differ from the error number: 1050 has message 1127 and code 1007, while
  // 1010 keeps its own number as code.
  struct {
    uint32_t nErreur, nMessage;
    int32_t nCode, nNiveau;
  } const cas[] = {{0, 1399, 0, 2},       {1050, 1127, 1007, 3},      {1121, 3776, 1020, 3},
                   {1010, 687, 1010, 3},  {1026, 984, 1026, 0x10001}, {2608, 4893, 2604, 3},
                   {3310, 6643, 3310, 2}, {6006, 4553, 6006, 0x10002}};
  EXPECT_EQ(DefinitionsErreurs().size(), 356u);
  for (const auto& c : cas) {
    // A fresh error for each case, so that its list holds one message number.
    CXError erreur;
    erreur.SetErreur(c.nErreur, "a", "b", "c", "d");
    EXPECT_EQ(erreur.m_nErreur, c.nErreur);
    EXPECT_EQ(Numeros(erreur), std::vector{c.nMessage});
    EXPECT_EQ(erreur.m_nCodePublic, c.nCode);
    EXPECT_EQ(erreur.m_nNiveau, c.nNiveau);
    EXPECT_STREQ(erreur.m_pszModule, "KV160VM.DLL");
    EXPECT_STREQ(erreur.m_pszVersionModule, "16.0.72.0");
  }
}

TEST(Error, ReportsAMissingDefinition) {
  CXError erreur(9999);
  EXPECT_EQ(erreur.m_nNiveau, 3);
  // The unknown number is not kept. It appears just in the text for developers, while the level
  // still marks the object as an error.
  EXPECT_EQ(erreur.m_nErreur, 0u);
  EXPECT_EQ(erreur.m_nCodePublic, 0);
  EXPECT_EQ(erreur.m_pszMessage, nullptr);
  EXPECT_STREQ(erreur.m_pszInfoDev,
               "##(CXError)-Pas de définition d'erreur dans gstErrorDef pour l'identifiant <9999>##");
}

TEST(Error, OrdersItsMessages) {
  CXError erreur;
  erreur.SetMessage(28850, 7);
  // SetMessage and InsereTexte put their text in front, AjouteMessage and AjouteTexte at the end.
  // Hence 28865 precedes 28850, and "first" precedes both.
  erreur.SetMessage(28865, 2);
  erreur.AjouteMessage(28853, 5);
  erreur.InsereTexte("first");
  erreur.AjouteTexte("last");
  EXPECT_EQ(erreur.m_pszMessage,
            "first\r\nErreur imbriquée 2\r\nNiveau : 7\r\nErreur du système : 5\r\nlast"s);
  // Free texts leave no number in the list.
  EXPECT_EQ(Numeros(erreur), (std::vector<uint32_t>{28865, 28850, 28853}));

  // Its own texts may serve as inserts of the error that replaces it.
  erreur.SetErreur(1002, erreur.m_pszMessage, erreur.m_pszMessage, erreur.m_pszMessage);
  // The numbers of the replaced error are gone as well.
  EXPECT_EQ(Numeros(erreur), std::vector<uint32_t>{631});

  // A number without a text is recorded all the same.
  erreur.Vide();
  erreur.AjouteMessage(1);
  EXPECT_EQ(Numeros(erreur), std::vector<uint32_t>{1});
  EXPECT_EQ(erreur.m_pszMessage, nullptr);
  EXPECT_STREQ(erreur.m_pszInfoDev, "##(CXError)-Ressource <1> non chargée##");
}

TEST(Error, CollectsTextsForDevelopers) {
  CXError erreur;
  erreur.AjouteInfoDev("%1!d! of %2", -1, "all");
  // An empty text adds nothing, not even a line break.
  erreur.AjouteInfoDevTexte("");
  // Taken as it is: the percent sign is no insert here, unlike in AjouteInfoDev.
  erreur.AjouteInfoDevTexte("100%");
  // A format that cannot be applied is recorded between ## marks instead of being lost.
  erreur.AjouteInfoDev("%1!");
  EXPECT_STREQ(erreur.m_pszInfoDev, "-1 of all\r\n100%\r\n##(CXError)-Message non formaté : <%1!>##");
  // A text for developers does not set the module, as raising an error does.
  EXPECT_EQ(erreur.m_pszModule, nullptr);
  erreur.Vide();
  erreur.AjouteInfoDev("%1!");
  EXPECT_EQ(std::string(erreur.m_pszInfoDev, 2), "\r\n");

  erreur.SetErreurSysteme(2);
  EXPECT_TRUE(erreur.m_pszErreurSysteme);
  erreur.SetErreurSysteme(0x7FFFFFFF);
  EXPECT_EQ(erreur.m_nErreurSysteme, 0x7FFFFFFFu);
  // A code without a system text keeps its number and drops the text of the previous code.
  EXPECT_EQ(erreur.m_pszErreurSysteme, nullptr);
  erreur.SetErreurSystemeFormate(126, "lib.dll");
  // The wording depends on the system, so the test looks for the inserted name alone.
  EXPECT_NE(std::string(erreur.m_pszErreurSysteme).find("lib.dll"), std::string::npos);
}

TEST(Error, KeepsOneInformationOfEachKind) {
  CXError erreur;
  // Needs more than 32 bits, which checks that record numbers are kept in 64.
  const int64_t nEnregistrement = -5'000'000'000;
  const int32_t nCode = -3;
  erreur.SetInfo(EIT_SRCFILE, "a.txt");
  erreur.SetInfo(EIT_RECNUM, &nEnregistrement);
  erreur.SetInfo(EIT_BASECODE, &nCode);
  erreur.SetInfo(EIT_DSTFILEUNICODE, u"wide");
  erreur.SetInfo(EIT_SRCFILE, "b.txt");
  // Neither a null value nor the kind 36 changes anything, so four kinds remain.
  erreur.SetInfo(EIT_SRCFILE, nullptr);
  erreur.SetInfo(36, "x");
  ASSERT_EQ(erreur.m_tabInfos.nNombre(), 4);

  const char* pszFichier = nullptr;
  ASSERT_TRUE(erreur.bGetInfo(EIT_SRCFILE, &pszFichier));
  EXPECT_STREQ(pszFichier, "b.txt");
  // The source is the stored text itself, so it must be copied before the old one is freed.
  erreur.SetInfo(EIT_SRCFILE, pszFichier);  // the text that it holds already
  int64_t nLu = 0;
  uint32_t nGenre = 0;
  // Index 1 is still the record number: setting the file again replaced its value and kept its
  // place.
  erreur.GetInfoParIndex(1, nGenre, &nLu);
  EXPECT_EQ(nGenre, EIT_RECNUM);
  EXPECT_EQ(nLu, nEnregistrement);
  EXPECT_EQ(Rapport(erreur, SR_INFOS).substr(Message(28861).size()),
            "\r\nEIT_SRCFILE : <b.txt>\r\nEIT_RECNUM : <-5000000000>\r\nEIT_BASECODE : <-3>"
            "\r\nEIT_DSTFILEUNICODE : <wide>");

  erreur.SupprimeInfo(EIT_RECNUM);
  EXPECT_FALSE(erreur.bGetInfo(EIT_RECNUM, &nLu));
  // The value is a set of bits: 3 sets 1 and 2, then clearing 1 leaves 2.
  erreur.ModifieInfo30(3, true);
  erreur.ModifieInfo30(1, false);
  EXPECT_TRUE(erreur.bTesteInfo30(2));
  EXPECT_FALSE(erreur.bTesteInfo30(1));
}

TEST(Error, CountsTheObjectThatItCarries) {
  bool bPremierDetruit = false, bSecondDetruit = false;
  CObjet premier(bPremierDetruit), second(bSecondDetruit);
  {
    CXError erreur, autreModule;
    erreur.SetInfo(EIT_DATAACCESS, &premier);
    erreur.SetInfo(EIT_DATAACCESS, &premier);
    // Setting the same object again must not add a reference: one for the test and one for the
    // error.
    EXPECT_EQ(premier.nReferences(), 2);
    erreur.SetInfo(EIT_DATAACCESS, &second);
    EXPECT_EQ(premier.nReferences(), 1);
    EXPECT_EQ(second.nReferences(), 2);

    CXError copie(erreur);
    EXPECT_EQ(second.nReferences(), 3);
    autreModule.RemplaceTexte(&autreModule.m_pszModuleCreateur, "KV160QD.DLL");
    autreModule.Copie(erreur);
    // An object is not copied into an error whose creating module differs.
    EXPECT_EQ(autreModule.m_tabInfos.nNombre(), 0);
    autreModule.Transfere(copie);
    // The transfer empties copie and drops its reference, and autreModule takes none: the test and
    // erreur remain.
    EXPECT_EQ(second.nReferences(), 2);
    // The creating module belongs to the target and is not replaced by that of the source.
    EXPECT_STREQ(autreModule.m_pszModuleCreateur, "KV160QD.DLL");
  }
  EXPECT_EQ(second.nReferences(), 1);
  EXPECT_FALSE(bPremierDetruit || bSecondDetruit);
}

TEST(Error, CopiesAndMovesWhole) {
  CXError source;
  source.SetErreur(1002, "a", "b", "c");
  source.AjouteInfoDevTexte("dev");
  source.SetFonction("Milieu", 3);
  source.SetInfo(EIT_ITEMNAME, "item");
  source.RemplaceTexte(&source.m_pszPosition, "Window.Button");
  source.m_wLigne = 12;
  source.m_nCodeSupplementaire = 9;
  CXError interne(1001);
  source.AjouteErreurImbriquee(&interne, false, true);
  // The first argument true empties the nested error into the outer one, so this call must come
  // after the one that copies it.
  source.AjouteErreurImbriquee(&interne, true, true);
  EXPECT_FALSE(interne.bErreur());
  const std::string attendu = Rapport(source, SR_TOUT);

  CXError copie(1005);
  // Gives the target old content, nested error included, which the copy must clear.
  copie.AjouteErreurImbriquee(&source, false, true);
  copie.Copie(source);
  EXPECT_EQ(Rapport(copie, SR_TOUT), attendu);
  // Copying onto itself must not clear the content; the report of cible below would show the loss.
  copie.Copie(copie);
  CXError cible;
  cible.Transfere(copie);
  EXPECT_EQ(Rapport(cible, SR_TOUT), attendu);
  // A moved error reports the same as a new one.
  EXPECT_EQ(Rapport(copie, SR_TOUT), Rapport(CXError(), SR_TOUT));

  // An error can take the place of the one that holds it.
  CXError externe;
  externe.AjouteErreurImbriquee(&cible, false, false);
  // With the last argument false, the empty outer error also takes the message of the nested one.
  EXPECT_STREQ(externe.m_pszMessage, cible.m_pszMessage);
  // The source belongs to the target. Freeing the nested errors before the copy is finished would
  // destroy it.
  externe.Copie(*externe.m_ptabImbriquees->Element<CXError*>(0));
  EXPECT_EQ(Rapport(externe, SR_TOUT), attendu);
  CXError autre;
  autre.AjouteErreurImbriquee(&cible, true, true);
  // The same holds for a move.
  autre.Transfere(*autre.m_ptabImbriquees->Element<CXError*>(0));
  EXPECT_EQ(Rapport(autre, SR_TOUT), attendu);
}

TEST(Error, ReportsInSections) {
  CXError erreur;
  EXPECT_EQ(Rapport(erreur, SR_TOUT), "Identifiant de l'erreur : 0\r\nNiveau : aucune erreur\r\n");
  EXPECT_EQ(
      Rapport(erreur, SR_MESSAGE | SR_ERREUR_SYSTEME | SR_INFOS),
      "Message : aucun\r\n\r\nErreur du système : aucune\r\n\r\nInformations complémentaires : aucune\r\n");

  // This level has no name, so the report prints its decimal value, 1073741840.
  erreur.m_nNiveau = 0x40000010;
  erreur.RemplaceTexte(&erreur.m_pszPosition, "Procedure f");
  erreur.RemplaceTexte(&erreur.m_pszQualificatif, "global");
  // The line number 0xFFFF counts as absent, so the position mentions just the column.
  erreur.m_wLigne = 0xFFFF;
  erreur.m_wColonne = 4;
  erreur.InsereTexte("Oops");
  // SR_SANS_TITRE leaves the message without its heading. The sections come in the report's own
  // order, whatever the order of the flags.
  EXPECT_EQ(Rapport(erreur, SR_POSITION | SR_MESSAGE | SR_SANS_TITRE | SR_NIVEAU),
            "Position de l'erreur :\r\nPosition : Procedure f (global), colonne 4\r\n\r\nOops\r\n\r\n"
            "Niveau : 1073741840\r\n");
  CXError interne;
  // The chosen sections apply to nested errors too, so the inner one shows its level and nothing
  // else.
  erreur.AjouteErreurImbriquee(&interne, false, true);
  EXPECT_EQ(
      Rapport(erreur, SR_IMBRIQUEES | SR_NIVEAU),
      "Niveau : 1073741840\r\n\r\n\r\n----- Erreur imbriquée 1 -----\r\n\r\nNiveau : aucune erreur\r\n\r\n");
}

TEST(Error, OperationTableIsThatOfOtherModules) {
  // On the heap, because the last call through the table deletes it.
  CXError* pclErreur = new CXError;
  // Takes the table pointer from the start of the object. Callers built apart from this class use
  // fixed slots, so inserting, removing or reordering a virtual function would make them call the
  // wrong one.
  void** pTable = *reinterpret_cast<void***>(pclErreur);
  using Remplace = char* (*)(CXError*, char**, const char*);
  using Ajoute = void (*)(CXError*, CXError*, int32_t, int32_t);
  using Simple = int32_t (*)(CXError*);
  // Slot 4 replaces a text and slot 5 appends to it, which gives "abcd".
  reinterpret_cast<Remplace>(pTable[4])(pclErreur, &pclErreur->m_pszMessage, "ab");
  reinterpret_cast<Remplace>(pTable[5])(pclErreur, &pclErreur->m_pszMessage, "cd");
  EXPECT_STREQ(pclErreur->m_pszMessage, "abcd");
  // Nests a copy of the error in itself, with the two flags passed as 32-bit integers. Slot 8 then
  // removes the nested errors and their array.
  reinterpret_cast<Ajoute>(pTable[7])(pclErreur, pclErreur, 0, 1);
  EXPECT_EQ(pclErreur->m_ptabImbriquees->nNombre(), 1);
  reinterpret_cast<Simple>(pTable[8])(pclErreur);
  EXPECT_EQ(pclErreur->m_ptabImbriquees, nullptr);
  // A new error starts with no reference, so one is taken for slot 1 to release.
  pclErreur->AjouteReference();
  EXPECT_EQ(reinterpret_cast<Simple>(pTable[1])(pclErreur), 0);  // and gone: the sanitiser looks for leaks
}

}  // namespace
