/*
 * Checks that an error written to a serial buffer comes back whole, that its byte layout stays
 * fixed and that unsuitable input is refused. Remplit builds a rich error, Ecrit turns an error
 * into bytes and bLit reads bytes into one. Rapport gives the text by which two errors are
 * compared. The tests reuse a target that already holds an error, so reading must also replace
 * what was there.
 */
#include "foundation/errors/Error.h"
#include "foundation/errors/texts/TextesErreur.h"
#include "foundation/serialisation/SerialBuffer.h"
#include "foundation/strings/Sz.h"
#include "support/Damage.h"

namespace {

std::string Rapport(const CXError& erreur) {
  CXSz szRapport;
  erreur.GetRapport(szRapport);
  return szRapport.psz();
}

/// An error with every kind of field, two nested errors and one nested in the second.
void Remplit(CXError& erreur) {
  // The value 2^40 does not fit in 32 bits, so a narrower field in the stream would show.
  const int64_t nEnregistrement = 1LL << 40;
  const uint32_t nCode = 12;
  erreur.SetErreur(1036, "+", "date", "chaîne");
  erreur.AjouteInfoDevTexte("dev");
  erreur.SetFonction("Milieu", 2);
  erreur.SetErreurSysteme(5);
  erreur.SetInfo(EIT_SRCFILE, "a.txt");
  erreur.SetInfo(EIT_DSTFILEUNICODE, u"stays");
  erreur.SetInfo(EIT_RECNUM, &nEnregistrement);
  erreur.SetInfo(EIT_BASECODE, &nCode);
  erreur.RemplaceTexte(&erreur.m_pszPosition, "Window");
  erreur.RemplaceTexte(&erreur.m_pszQualificatif, "Button");
  erreur.m_wLigne = 3;
  erreur.m_wColonne = 4;
  erreur.m_nCodeSupplementaire = -5;
  CXError premiere(1001), seconde(1063);
  seconde.AjouteErreurImbriquee(&premiere, false, true);
  // The first false makes the call copy the nested error and leave it intact, which is why
  // premiere can be added twice.
  erreur.AjouteErreurImbriquee(&premiere, false, true);
  erreur.AjouteErreurImbriquee(&seconde, false, true);
}

bool bLit(std::string_view octets, CXError& erreur) {
  CXSerialBuffer buffer(octets.data(), octets.size());
  return erreur.bLitDepuisStream(buffer);
}

std::string Ecrit(const CXError& erreur) {
  CXSerialBuffer buffer;
  erreur.EcritDansStream(buffer);
  return {reinterpret_cast<const char*>(buffer.pContenu()), buffer.nTaille()};
}

TEST(ErrorStream, KeepsAllThatCanTravel) {
  CXError erreur, lue(1002);
  Remplit(erreur);
  erreur.RemplaceTexte(&erreur.m_pszModuleCreateur, "KV160QD.DLL");
  ASSERT_TRUE(bLit(Ecrit(erreur), lue));
  EXPECT_STREQ(lue.m_pszModuleCreateur, "KV160QD.DLL");
  // The creating module travels for each error separately: the nested one keeps its own.
  EXPECT_STREQ(lue.m_ptabImbriquees->Element<CXError*>(0)->m_pszModuleCreateur, "KV160VM.DLL");
  // The wide text is not written to the stream, so it is taken out of the source before the
  // reports are compared.
  erreur.SupprimeInfo(EIT_DSTFILEUNICODE);
  EXPECT_EQ(Rapport(lue), Rapport(erreur));

  ASSERT_TRUE(bLit(Ecrit(CXError()), lue));
  // Reading an error without nested ones removes those left by the previous read.
  EXPECT_EQ(lue.m_ptabImbriquees, nullptr);
  // The empty texts that come back count as absent.
  lue.SetMessage(28475);
  EXPECT_STREQ(lue.m_pszMessage, "date");
  EXPECT_STREQ(lue.m_pszModule, "KV160VM.DLL");
}

TEST(ErrorStream, HasTheAgreedForm) {
  CXError erreur;
  erreur.m_nNiveau = 3;
  erreur.m_nErreur = 7;
  erreur.InsereTexte("m");
  erreur.SetFonction("f", 2);
  erreur.m_nCodePublic = 8;
  erreur.SetInfo(EIT_DSTFILEUNICODE, u"x");
  erreur.SetInfo(EIT_SRCFILE, "s");
  // Gives the four bytes as they lie in memory, so Mot(1) is 01 00 00 00 on a little-endian
  // machine.
  const auto Mot = [](uint32_t n) { return std::string(reinterpret_cast<const char*>(&n), 4); };
  // Built by count, since a string made from the literal "\0" would be empty.
  const std::string nul(1, '\0');
  // The values set above differ from one another, so each can be recognised by its place: 3, 7,
  // "m", "f", 8 and "s" come in this order. The wide "x" does not appear. A change to any byte
  // here means that errors already written in this form may no longer be read.
  EXPECT_EQ(Ecrit(erreur), Mot(12) + Mot(1) + Mot(1) + Mot(3) + Mot(7) + "m" + nul + nul + "f" + nul + nul +
                               nul + "\x02" + Mot(8) + Mot(0) + Mot(2) + Mot(4) + Mot(10) + Mot(1) + "s" +
                               nul + Mot(0) + nul + nul + Mot(0) + Mot(0) + nul + "KV160VM.DLL" + nul +
                               Mot(0));
}

TEST(ErrorStream, RefusesOtherVersionsAndEndlessNesting) {
  const std::string octets = Ecrit(CXError());
  const struct {
    char cVersion, cRequise;
    // A newer version is accepted as long as it requires no more than 1, so {2, 1} passes and {2,
    // 2} does not.
    bool bAccepte;
  } cas[] = {{1, 1, true}, {2, 1, true}, {2, 2, false}, {0, 1, false}};
  CXError lue;
  for (const auto& c : cas) {
    std::string autre = octets;
    // Offsets 4 and 8 are the low bytes of the second and third 32-bit words, which hold the
    // version and the version required.
    autre[4] = c.cVersion;
    autre[8] = c.cRequise;
    EXPECT_EQ(bLit(autre, lue), c.bAccepte) << int{c.cVersion} << int{c.cRequise};
  }
  CXError profonde;
  for (int i = 0; i < 100; ++i) {
    CXError suivante;
    // Each round wraps the whole chain in a new error, then moves that error back into profonde,
    // which ends up 100 levels deep. The reader must refuse such a depth.
    suivante.AjouteErreurImbriquee(&profonde, true, true);
    profonde.Transfere(suivante);
  }
  EXPECT_FALSE(bLit(Ecrit(profonde), lue));
}

TEST(ErrorStream, SurvivesDamage) {
  CXError erreur;
  Remplit(erreur);
  support::damage(Ecrit(erreur), 12, [](std::string_view octets) {
    CXError lue;
    const bool bLue = bLit(octets, lue);
    CXSz szTexte;
    // The message and the report are composed even after a failed read, because a partly filled
    // error must still be usable.
    ComposeMessageErreur(szTexte, lue);
    Rapport(lue);
    return bLue || lue.bErreur();
  });
}

}  // namespace
