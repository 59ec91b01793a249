/*
 * Tests the reading, copying, lookup and writing of a list of typed attributes in its binary form.
 * Block, Item and List build such a list by hand from nested blocks that start with their size, so
 * a reader can skip what it does not know. The tests then check complete, empty, partly unknown
 * and damaged lists.
 */
#include "foundation/records/Descripteurs.h"

#include "foundation/serialisation/SerialBuffer.h"
#include "support/Damage.h"

namespace {

using Kind = CXDescripteur::Genre;

// Opens a block when created and fills in its size when it goes out of scope. The braces in the
// helpers below therefore decide which bytes belong to which block, and inner blocks close before
// outer ones.
class Block {
 public:
  explicit Block(CXSerialBuffer& buffer) : m_buffer(buffer), m_start(buffer.DebutBloc()) {}
  ~Block() { m_buffer.EcritTailleBloc(m_start); }

 private:
  CXSerialBuffer& m_buffer;
  const uint32_t m_start;
};

/// An item as the compiler writes it; a newer one may say more.
template <class Data>
void Item(CXSerialBuffer& buffer, uint32_t kind, uint32_t identifier, const char* name, Data data,
          bool newer = false) {
  const Block item(buffer);
  buffer.__FluxEcritU32(kind);
  {
    const Block common(buffer);
    buffer.__FluxEcritU32(identifier).EcritSz(name);
    // The extra word lies inside the common block, whose size lets an older reader step over it to
    // the data.
    if (newer) buffer.__FluxEcritU32(0);
  }
  data();
}

void List(CXSerialBuffer& buffer, uint32_t last_kind = 4) {
  const Block list(buffer);
  buffer.__FluxEcritU32(1);
  { const Block reserved(buffer); }
  // The number of items; it must match the five Item calls below.
  buffer.__FluxEcritU32(5);
  Item(buffer, 1, 18, "flag", [] {});
  Item(
      buffer, 2, 7, "n", [&] { buffer.__FluxEcritU32(-5); }, true);
  Item(buffer, 3, 14, "text", [&] { buffer.EcritSz("Été"); });
  CValeurDynamique value;
  DynSetEntier(value, 42);
  Item(buffer, 4, 20, "", [&] { value.Serialise(buffer); });
  value.SetBufferTaille("block", 5);
  Item(buffer, last_kind, 21, "", [&] { value.Serialise(buffer, zqBloc); });
}

TEST(Attributes, OfEachKindAreRead) {
  CXPorteurDescripteurs holder;
  {
    CXSerialBuffer buffer;
    List(buffer);
    // A marker behind the list: reading 77 afterwards shows that the reader stopped exactly at the
    // end of the list.
    buffer.__FluxEcritU32(77);
    buffer.Rembobine();
    EXPECT_TRUE(holder.bLit(buffer));
    uint32_t next;
    buffer.__FluxLitU32(next);
    EXPECT_EQ(next, 77u);
  }
  const CXPorteurDescripteurs copy = holder;
  struct {
    uint32_t identifier;
    int32_t number;
    // Asking for the wrong form is harmless: a text gives the number 0, a number gives an empty
    // text, and a flag counts as 1.
    const char* text;
  } const expected[] = {{18, 1, ""}, {7, -5, ""}, {14, 0, "Été"}, {20, 42, ""}};
  for (const auto& [identifier, number, text] : expected) {
    const CXDescripteur* item = copy.pChercheElement(identifier);
    ASSERT_TRUE(item) << identifier;
    EXPECT_EQ(item->nGetEntier(), number);
    EXPECT_STREQ(item->pszGetTexte(), text);
  }
  EXPECT_STREQ(copy.pChercheElement(7)->m_szNom.psz(), "n");
  EXPECT_EQ(copy.Elements().size(), 5u);
  EXPECT_EQ(copy.Elements()[1].m_nIdentifiant, 7u);
  EXPECT_EQ(copy.pChercheElement(1), nullptr);
  const void* bytes;
  ASSERT_EQ(copy.pChercheElement(21)->m_valeur->nGetAdresseC(bytes), 0);
  EXPECT_EQ(memcmp(bytes, "block", 5), 0);  // the buffer is gone

  // Written, read and written again, the list must give the same bytes both times.
  CXSerialBuffer written, again;
  holder.EcritListeDescripteurs(written);
  written.Rembobine();
  CXPorteurDescripteurs second;
  EXPECT_TRUE(second.bLit(written));
  second.EcritListeDescripteurs(again);
  EXPECT_EQ(std::string_view(reinterpret_cast<const char*>(written.pContenu()), written.nTaille()),
            std::string_view(reinterpret_cast<const char*>(again.pContenu()), again.nTaille()));
}

TEST(Attributes, AnEmptyHolderWritesSixteenBytes) {
  CXSerialBuffer buffer;
  CXPorteurDescripteurs().EcritListeDescripteurs(buffer);
  // Four words: the size 16, which includes itself, then 1, then an empty inner block of size 4,
  // then no items.
  const uint32_t expected[] = {16, 1, 4, 0};
  ASSERT_EQ(buffer.nTaille(), sizeof expected);
  EXPECT_EQ(memcmp(buffer.pContenu(), expected, sizeof expected), 0);
  EXPECT_TRUE(CXPorteurDescripteurs().Elements().empty());
}

TEST(Attributes, AnUnknownKindEndsTheList) {
  CXSerialBuffer buffer;
  // Gives the last item kind 5, one beyond those that are known.
  List(buffer, 5);
  const uint32_t end = buffer.nPosition();
  buffer.Rembobine();
  CXPorteurDescripteurs holder;
  EXPECT_FALSE(holder.bLit(buffer));
  // Even after the failure the reader stands behind the whole list, so whatever follows it can
  // still be read.
  EXPECT_EQ(buffer.nPosition(), end);
  // Items read before the unknown one are kept.
  EXPECT_TRUE(holder.pChercheElement(20));
  EXPECT_FALSE(holder.pChercheElement(21));
}

TEST(Attributes, SurviveAnyInput) {
  CXSerialBuffer buffer;
  List(buffer);
  support::damage({reinterpret_cast<const char*>(buffer.pContenu()), buffer.nTaille()}, 16,
                  [](std::string_view bytes) {
                    CXSerialBuffer received(bytes.data(), bytes.size());
                    CXPorteurDescripteurs holder;
                    // A damaged list may be refused, but the callback also reports whether at
                    // least the first item, 18, came through.
                    const bool whole = holder.bLit(received);
                    return whole || holder.pChercheElement(18);
                  });
}

}  // namespace
