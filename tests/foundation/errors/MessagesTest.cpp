/*
 * Tests the lookup, formatting and copying of numbered messages in French and English. A lookup
 * first asks a hook that another module may have installed, then falls back to the built-in table.
 * The language gnLangue and the hook outlast a single test, so the tests that change them set them
 * back; the others count on French texts and no hook.
 */
#include "foundation/errors/Messages.h"

#include <regex>
#include <set>
#include <thread>

#include "foundation/errors/ErrorDef.h"
#include "foundation/errors/messages/TableMessages.h"
#include "foundation/strings/Sz.h"

using namespace std::string_literals;

namespace {

// Returns a set, so translations may reorder or repeat inserts: "%2 %1 %1" equals "%1 %2". The
// format between exclamation marks is part of the insert, so "%1" and "%1!d!" differ.
std::set<std::string> Inserts(const char* pszModele) {
  static const std::regex insert("%[0-9]+(![^!]*!)?|%[a-zA-Z]");
  const std::string modele = pszModele;
  std::set<std::string> inserts;
  for (std::sregex_iterator it(modele.begin(), modele.end(), insert), fin; it != fin; ++it)
    inserts.insert(it->str());
  return inserts;
}

std::string Charge(uint32_t nMessage) {
  CXSz szTexte("before");
  // On failure the string must keep its old content, which is why an unknown number gives "none,
  // before".
  return bChargeMessage(nMessage, szTexte) ? szTexte.psz() : "none, "s + szTexte.psz();
}

TEST(Messages, TableIsSoundInBothLanguages) {
  uint32_t nPrecedent = 0;
  for (const SMessage& st : TableMessages()) {
    // Strictly ascending numbers rule out duplicates, and starting from 0 rules out a message
    // numbered 0.
    EXPECT_LT(nPrecedent, st.nNumero);
    nPrecedent = st.nNumero;
    EXPECT_TRUE(*st.pszFrancais && *st.pszAnglais) << st.nNumero;
    EXPECT_EQ(Inserts(st.pszFrancais), Inserts(st.pszAnglais)) << st.nNumero;
  }
  for (const SErrorDef& st : DefinitionsErreurs()) {
    EXPECT_TRUE(pszModeleIntegre(st.nMessage)) << st.nErreur << " has no message " << st.nMessage;
  }
}

TEST(Messages, SpeaksTheLanguageOfTheEngine) {
  EXPECT_EQ(Charge(28475), "date");
  EXPECT_EQ(Charge(0x10000 + 28517), "heure");
  EXPECT_EQ(Charge(1), "none, before");
  gnLangue = 3;
  EXPECT_EQ(Charge(28517), "time");
  gnLangue = kLangueFrancais;
}

TEST(Messages, FillsOnlyWhatWasPassed) {
  const auto Formate = [](uint32_t nMessage, auto... inserts) {
    CXSz szTexte;
    EXPECT_TRUE(bChargeMessageFormate(nMessage, szTexte, inserts...));
    return std::string(szTexte.psz());
  };
  // Inserts go by number, not by place: this template names the second argument before the first.
  EXPECT_EQ(Formate(28401, "A.DLL", "B.DLL", 7),
            "Le module 'B.DLL' ne peut pas être déclaré : 'A.DLL' porte déjà le numéro 7.");
  EXPECT_EQ(Formate(1302), "Une partie de chaîne n'a pas de membres.");
  EXPECT_EQ(Formate(995, nullptr), "L'objet  n'a pas été alloué.");  // a missing or null text is empty
  EXPECT_EQ(Formate(995), "L'objet  n'a pas été alloué.");
  EXPECT_EQ(Formate(995, -4), "L'objet -4 n'a pas été alloué.");
  // A text passed where the template wants a number prints 0, not the address of the text.
  EXPECT_EQ(Formate(1898, "text"), "Le paramètre 0 est obligatoire et n'a pas été passé.");
}

TEST(Messages, CopiesIntoABuffer) {
  char szTampon[8] = "xxxxxxx";
  // With no room at all, not even a terminator is written.
  EXPECT_EQ(nCopieMessage(28475, szTampon, 0), 0u);
  EXPECT_EQ(szTampon[0], 'x');
  EXPECT_EQ(nCopieMessage(28475, szTampon, 8), 4u);
  EXPECT_STREQ(szTampon, "date");
  // Eight bytes hold seven characters and the terminator; the result counts what was copied, not
  // the full length.
  EXPECT_EQ(nCopieMessage(28996, szTampon, 8), 7u);
  EXPECT_STREQ(szTampon, "L'éléme");
  EXPECT_EQ(nCopieMessage(1, szTampon, 8), 0u);
}

TEST(Messages, AnswerOtherModules) {
  char szTampon[8];
  // nLongueur starts at 9, so the checks below show that it is written on success and on failure
  // alike.
  SDemandeMessage stDemande{sizeof stDemande, 28475, szTampon, sizeof szTampon, 9};
  // The address travels as a 32-bit number, so this needs a build with 32-bit pointers.
  EXPECT_EQ(CommandeComposante(3, reinterpret_cast<uint32_t>(&stDemande)), 4);
  EXPECT_EQ(stDemande.nLongueur, 4u);
  EXPECT_STREQ(szTampon, "date");
  stDemande.nMessage = 1;
  EXPECT_EQ(CommandeComposante(3, reinterpret_cast<uint32_t>(&stDemande)), 0);
  EXPECT_EQ(stDemande.nLongueur, 0u);
  EXPECT_EQ(CommandeComposante(4, 28475), 0);
  EXPECT_EQ(CommandeComposante(4, 1), -1);
  EXPECT_EQ(CommandeComposante(2, 0), 0);
}

// Another module's table: message 1 is long, 995 has an insert too many, 28475 is its own.
int nAppels;
int32_t Crochet(uint32_t nCode, uint32_t nArgument) {
  if (nCode == 4) return 9;
  ++nAppels;
  SDemandeMessage& demande = *reinterpret_cast<SDemandeMessage*>(nArgument);
  EXPECT_EQ(demande.nTaille, 20u);
  const std::string texte = demande.nMessage == 1       ? std::string(600, 'm')
                            : demande.nMessage == 995   ? "%1 %2"
                            : demande.nMessage == 28475 ? "%1!d!"
                                                        : "";
  // Keeps one byte for the terminator and cuts longer texts without saying so; the caller can tell
  // just from a full buffer.
  const uint32_t nLongueur = std::min<size_t>(texte.size(), demande.nCapacite - 1);
  memcpy(demande.pszTampon, texte.data(), nLongueur);
  demande.pszTampon[nLongueur] = 0;
  return nLongueur;
}

TEST(Messages, AsksAnotherModuleFirst) {
  SetCrochetMessages(Crochet);
  nAppels = 0;
  EXPECT_EQ(Charge(1), std::string(600, 'm'));
  // Because the hook cuts the text to the room it is given, the 600 characters take three
  // requests.
  EXPECT_EQ(nAppels, 3);
  std::string autre;
  std::thread([&] { autre = Charge(1); }).join();  // its messages do not come from that module
  EXPECT_EQ(autre, "none, before");
  // The hook answers this number with an empty text, which counts as not found and leads to the
  // built-in table.
  EXPECT_EQ(Charge(28517), "heure");
  EXPECT_EQ(Charge(995), "%1 %2");
  // Its template serves only when the caller passed all that it asks for.
  CXSz szTexte;
  EXPECT_TRUE(bChargeMessageFormate(995, szTexte, "x"));
  EXPECT_STREQ(szTexte.psz(), "L'objet x n'a pas été alloué.");
  // One argument is enough in number here, but the hook's template wants an integer and gets a
  // text, so the built-in "date" is used.
  EXPECT_TRUE(bChargeMessageFormate(28475, szTexte, "x"));
  EXPECT_STREQ(szTexte.psz(), "date");
  EXPECT_TRUE(bChargeMessageFormate(28475, szTexte, 12));
  EXPECT_STREQ(szTexte.psz(), "12");
  EXPECT_EQ(CommandeComposante(4, 1), 9);
  char szTampon[4];
  EXPECT_EQ(nCopieMessage(1, szTampon, 4), 3u);
  SetCrochetMessages(nullptr);
  EXPECT_EQ(Charge(1), "none, before");
}

}  // namespace
