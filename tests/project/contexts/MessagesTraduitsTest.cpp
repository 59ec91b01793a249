/*
 * Writes tables of translated messages in the stored forms 1 to 6, puts them into a library and
 * reads them back through CMessagesTraduits. Table() makes the bytes, Load() attaches them by
 * language to an element and gives the library to the context, and Text() turns an answer or an
 * error into a comparable string. The tests cover the forms, the choice of language and damaged
 * tables.
 */
#include "project/contexts/MessagesTraduits.h"

#include "foundation/serialisation/SerialBuffer.h"
#include "host/Application.h"
#include "project/archives/RegistreKVL.h"
#include "support/Archives.h"
#include "support/Description.h"
#include "support/Hote.h"
#include "support/Machine.h"
#include "support/Programme.h"

namespace {

// Ties a table to its element: Table() writes it into the header, Load() gives it to the element,
// and the tests ask for messages under it.
constexpr uint64_t kOwn = 77;

/// The messages 0 (when there is a base), 2 and 5 of a language in a stored form.
std::string Table(uint32_t version, const std::string& language, uint32_t maximum = 5) {
  Image texts, header, table;
  const auto add = [&](uint32_t number, const std::string& text) {
    if (version < 5) {
      texts.u32(number).u32(text.size()).text(text);
    } else {
      texts.block(Image().u32(number).u32(0).text(text).text("later fields"));
    }
  };
  // Number 2 is added twice, and the later text must win.
  add(2, "old");
  add(2, language + " two");
  add(5, language + " five");
  add(0, language + " zero");
  header.u64(kOwn);
  if (version >= 3) header.u32(0);
  // The count of messages, which has to match the four calls of add above.
  header.u32(4);
  if (version >= 2) header.u32(1000);
  header.u32(maximum);
  if (version >= 5) {
    table.u32(5).block(header.text("later fields"));
  } else {
    table.append(header);
  }
  table.u32(texts.size()).append(texts);
  // The version stays readable in front, because it decides whether the rest must be decoded
  // first.
  if (version < 4) return Image().u32(version).append(table);
  CXSerialBuffer buffer(table.data(), table.size());
  buffer.SetCompression(true);
  buffer.SetModeBrouillage();
  buffer.Encode();
  return Image().u32(version).append(reinterpret_cast<const char*>(buffer.pContenu()), buffer.nTaille());
}

/// A context whose library has such tables.
class Messages : public testing::Test {
 protected:
  void Load(const std::vector<std::pair<uint32_t, std::string>>& tables) {
    CKVL archive;
    Must(archive.bCree(), "archive");
    Add(archive, "Messages", 0, "", 0, 11);
    for (const auto& [language, table] : tables) {
      Must(archive.bAjouteAnnexe("Messages", 11, language, table.data(), table.size()), "table");
    }
    archive.pclChercheElement("Messages", nullptr)->nIdentifiant = kOwn;
    Must(archive.bEnregistre("T:\\Messages.KVL"), "file");
    // Drops the library of an earlier Load(), so that tests calling it in a loop read the new
    // table and not the previous one.
    context.LibereBibliotheques();
    context.AjouteKVL(*pclChargeKVL(&error, {.pszChemin = "T:\\Messages.KVL"}, nullptr), context.m_origine,
                      SEntreeKVL::kPropre);
  }
  ~Messages() { context.LibereBibliotheques(); }
  std::string Text(CMessagesTraduits& messages, uint32_t language, uint32_t number, bool relative = false) {
    const char* const text = messages.pszGetMessageTraduit(language, number, relative, &error);
    return text ? text : "error " + std::to_string(error.m_nErreur);
  }

  CApplication& host = InitHote();
  Programme program;
  ContexteEssai& context = program.contexte();
  CXError error;
};

TEST_F(Messages, AreReadInEveryForm) {
  for (uint32_t version = 1; version <= 6; ++version) {
    SCOPED_TRACE(version);
    Load({{kFrench, Table(version, "French")}});
    CMessagesTraduits messages(context, nullptr, kOwn);
    EXPECT_EQ(Text(messages, kFrench, 2), "French two");
    EXPECT_EQ(Text(messages, kFrench, 5), "French five");
    EXPECT_EQ(Text(messages, kFrench, 1), "error 2504");
    EXPECT_EQ(Text(messages, kFrench, 6), "error 2504");
    // Relative numbers count from the base, so 1000 with base 1000 leads to message 0. Version 1
    // stores no base, and there -1 leads to it.
    EXPECT_EQ(Text(messages, kFrench, version < 2 ? -1 : 1000, true), "French zero");
  }
}

TEST_F(Messages, FollowTheLanguageOfTheRun) {
  Load({{kFrench, Table(5, "French")}, {kEnglish, Table(5, "English", 4)}});
  CMessagesTraduits& messages = pclMessagesTraduitsNom(context, "C:\\Projet\\src\\Messages.kvw");
  EXPECT_EQ(Text(messages, 0, 2), "");
  const char* const french = messages.pszGetMessageTraduit(kFrench, 2, false, &error);
  EXPECT_EQ(Text(messages, kEnglish, 2), "English two");
  // The English table does contain message 5, but its header gives 4 as the highest number, and
  // that decides.
  EXPECT_EQ(Text(messages, kEnglish, 5), "error 2504") << "beyond the highest number";
  EXPECT_EQ(messages.pszGetMessageTraduit(kFrench, 2, false, &error), french) << "read once";

  host.m_clTrace.m_nLangue = kEnglish;
  Machine& machine = program.machine();
  EXPECT_EQ(machine.fonction("MessTraduit", {"c:\\projet\\src\\messages.kvw", 2}), "English two");
  EXPECT_EQ(machine.fonction("MessTraduit", {2}), Erreur(2501));
  EXPECT_EQ(pszTraduitMessage(context, 2, &error), nullptr) << "the project itself has none";
  // One entry for the element, shared by both spellings of its path, and one for the project
  // itself.
  EXPECT_EQ(context.m_tabMessages.size(), 2u);
  EXPECT_STREQ(error.m_pszInfoDev,
               "Echec du chargement : 472\r\nLangue demandée : 2\r\n"
               "Identifiant de ressource de l'élément manipulé : 0x0000000000000000");
}

TEST_F(Messages, ThatAreDamagedAreRefused) {
  // Version 3 is stored without compression, so the cuts and changed bytes reach the table reader
  // directly.
  const std::string table = Table(3, "French");
  for (size_t size = 0; size < table.size(); ++size) {
    Load({{kFrench, table.substr(0, size)}});
    // Made anew for each size, since tables once read are kept. Message 2 may lie whole within the
    // cut table, yet the table is still refused.
    CMessagesTraduits messages(context, nullptr, kOwn);
    ASSERT_EQ(Text(messages, kFrench, 2), "error 2501") << size;
  }
  for (size_t place = 0; place < table.size(); ++place) {
    STTableMessages read(kFrench);
    std::string damaged = table;
    damaged[place] = '\xFF';
    CXBlocMemoire block;
    Must(block.SetContenu(damaged.data(), damaged.size()), "memory");
    // Either result is accepted. What matters is that the texts kept end within the size of the
    // table.
    static_cast<void>(read.pclLitTableMessages(block));
    for (const auto& message : read.tabMessages) EXPECT_LE(strlen(message.second), table.size());
  }
}

}  // namespace
