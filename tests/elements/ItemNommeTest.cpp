/*
 * Reads a saved object from bytes put together here, then checks its properties, the search by
 * name and the behaviour on damaged bytes. The record is made of nested blocks, each led by a
 * length, so that a reader can pass over content that it does not know.
 */
#include "elements/ItemNomme.h"

#include "foundation/serialisation/SerialBuffer.h"
#include "support/Damage.h"

namespace {

using std::string_literals::operator""s;

std::string Number(uint32_t number) {
  return {reinterpret_cast<char*>(&number), sizeof number};
}
// The length counts its own four bytes, so an empty block holds the number 4.
std::string Block(const std::string& bytes) {
  return Number(bytes.size() + 4) + bytes;
}
/// With an integer as property 5 and a text as property 300.
std::string Record(const std::string& name) {
  // 0x2A is the 42 read back below, and 0x012C is property 300. The bytes after the text lie
  // within the length of its block and must be skipped.
  const std::string properties = Number(2) + Number(300) + Block("\x05\0\x08\0\x04\0\0\0\x2A\0\0\0"s) +
                                 Block("\x2C\x01\x13\0\x03\0\0\0ab\0later"s);
  return Block(Block("") + Block(Block(name + '\0')) + Block("later") + Block(properties));
}

std::unique_ptr<CItemNomme> Read(const std::string& name) {
  const std::string bytes = Record(name) + "next";
  CXSerialBuffer buffer(bytes.data(), bytes.size());
  auto item = std::make_unique<CItemNomme>();
  EXPECT_TRUE(item->bLit(buffer));
  // What remains is "next": reading stops exactly at the end of the record.
  EXPECT_EQ(buffer.nReste(), 4u);
  return item;
}

TEST(SavedObject, KeepsItsProperties) {
  const auto item = Read("Window");
  int32_t number;
  const char* text;
  ASSERT_TRUE(item->pclGetPropriete(5) && item->pclGetPropriete(300));
  EXPECT_EQ(item->pclGetPropriete(5)->nLitEntier(number), 0);
  EXPECT_EQ(number, 42);
  EXPECT_EQ((*item->pclGetPropriete(300))->nGetTexteA(text), 0);
  EXPECT_STREQ(text, "ab");
  EXPECT_EQ(item->pclGetPropriete(0), nullptr);
}

TEST(SavedObject, FindsChildrenAndWhatIsLinked) {
  const auto window = Read("Fenêtre");
  CItemNomme* const tab = window->pclAjouteFils(Read("Tab"), window.get());
  auto field = Read("Field");
  CItemNomme* const self = field.get();
  // The field is linked to itself, so the search for "other" below has to end instead of going
  // round for ever.
  EXPECT_EQ(tab->pclAjouteFils(std::move(field), self), self);
  EXPECT_EQ(window->pclCherche("FENETRE", false), window.get());
  EXPECT_EQ(window->pclCherche("TAB", false), tab);
  EXPECT_EQ(window->pclCherche("field", true), nullptr);  // a child's child
  EXPECT_EQ(tab->pclCherche("fenetre", true), window.get());
  EXPECT_EQ(tab->pclCherche("fenetre", false), nullptr);
  EXPECT_EQ(self->pclCherche("other", true), nullptr);
}

TEST(SavedObject, SurvivesDamage) {
  support::damage(Record("Window"), 4, [](std::string_view bytes) {
    CXSerialBuffer buffer(bytes.data(), bytes.size());
    CItemNomme item;
    // The search runs when reading failed, since an object filled halfway must still bear being
    // used.
    return item.bLit(buffer) || item.pclCherche("Window", false);
  });
}

}  // namespace
