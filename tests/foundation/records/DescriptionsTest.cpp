/*
 * Tests two type descriptions, the shape of fixed arrays and the type of associative arrays: how
 * they copy, compare, and keep their saved form. Several cases use literal bytes, so a change to
 * the format shows up here at once. Reading has to accept older and newer versions, while writing
 * gives the current one.
 */
#include "foundation/Operations.h"
#include "foundation/errors/Error.h"
#include "foundation/records/DescriptionCollection.h"
#include "foundation/records/DescriptionDimensions.h"
#include "foundation/serialisation/SerialBuffer.h"

namespace {

struct Shape final : CDescriptionDimensions {
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }
};

TEST(ArrayShape, CopiesAndCompares) {
  Shape shape, copy;
  shape.m_stTypeElement.wCode = zqEntier_2;
  shape.m_nNbDimensions = 2;
  shape.m_anTailleDimension[0] = 3;
  shape.m_anTailleDimension[1] = 5;
  copy.CopieFormeTableau(shape);
  EXPECT_EQ(copy.nGetTailleDonnees(), 2u * 3 * 5);
  copy.m_anTailleDimension[0] = 4;
  // Shapes match by number of dimensions, not by their sizes: 4 by 5 equals 3 by 5.
  EXPECT_TRUE(copy.bMemeFormeTableau(shape));
  // Two bytes times 0x10000 times 0x10000 is 2 to the power 33, which would wrap to 0 in 32 bits.
  copy.m_anTailleDimension[0] = copy.m_anTailleDimension[1] = 0x10000;
  EXPECT_EQ(copy.nGetTailleDonnees(), UINT32_MAX);  // no small number by overflow
  copy.m_nNbDimensions = 1;
  EXPECT_FALSE(copy.bMemeFormeTableau(shape));
}

TEST(ArrayShape, IsSavedWithItsElementType) {
  // One byte for the number of dimensions, four for each size, two for the element type: 1 + 8 + 2
  // = 11.
  const std::string bytes("\x02\x03\0\0\0\x05\0\0\0\x03\0", 11);
  CXSerialBuffer buffer(bytes.data(), bytes.size()), again;
  Shape shape;
  ASSERT_TRUE(shape.bLitFormeTableau(buffer, 0, nullptr, nullptr));
  EXPECT_EQ(shape.nGetTailleDonnees(), 2u * 3 * 5);
  shape.EcritFormeTableau(again, nullptr, 0);
  EXPECT_EQ(std::string(reinterpret_cast<const char*>(again.pContenu()), again.nTaille()), bytes);
  CXSerialBuffer variable("\x01\xFF\xFF\xFF\xFF\x08\0", 7);
  // A size of -1 passes because of the 8 given here; with 0 the same bytes are refused with error
  // 2329, as the next test shows.
  EXPECT_TRUE(shape.bLitFormeTableau(variable, 8, nullptr, nullptr));
  EXPECT_EQ(shape.m_anTailleDimension[0], -1);
}

TEST(ArrayShape, RefusesImpossibleDimensions) {
  const auto error = [](const std::string& bytes) {
    CXSerialBuffer buffer(bytes.data(), bytes.size());
    Shape shape;
    CXError error;
    EXPECT_FALSE(shape.bLitFormeTableau(buffer, 0, nullptr, &error));
    return error.m_nErreur;
  };
  EXPECT_EQ(error(std::string("\x01\xFF\xFF\xFF\xFF\x08\0", 7)), 2329u);
  // The bytes are complete, 11 sizes of four and a type of two making 46, so it is the count of 11
  // that is refused.
  EXPECT_EQ(error('\x0B' + std::string(46, 0)), 0u);  // more than there are places
  // Two dimensions are announced but the data ends after the first.
  EXPECT_EQ(error(std::string("\x02\x01\0\0\0", 5)), 0u);
}

TEST(AssociativeArrayType, CopiesAndCompares) {
  CXDescriptionCollection type, copy;
  EXPECT_EQ(type.m_nTypeCle, 19u);
  EXPECT_EQ(type.m_clValeurDefaut.nType(), 19);
  type.m_stTypeElement.wCode = zqRéel_8;
  type.m_nOptions = 0x10;
  EXPECT_FALSE(type.bEgal(copy));
  copy.Copie(type);
  // The default value takes no part in the comparison, whereas the key type does.
  DynSetEntier(copy.m_clValeurDefaut, 5);
  EXPECT_TRUE(type.bEgal(copy));
  copy.m_nTypeCle = zqEntier_4;
  EXPECT_FALSE(type.bEgal(copy));
}

std::string Saved(CXDescriptionCollection& type) {
  CXSerialBuffer buffer;
  type.EcritIdentite(&buffer, nullptr, 0);
  return {reinterpret_cast<const char*>(buffer.pContenu()), buffer.nTaille()};
}

TEST(AssociativeArrayType, IsSavedWithItsAttributes) {
  using std::string_literals::operator""s;
  const std::string plain =
      "\x0C\0"s            // reals
      "\x08\0\0\0"s        // by integer
      "\x08\0\x04\0\0\0"s  // first value 7
      "\x07\0\0\0"s
      "\x10\0\0\0"s;  // options
  const std::string attributes = "\x10\0\0\0\x01\0\0\0\x04\0\0\0\0\0\0\0"s;
  // The size word counts itself: 4 + 20 for the plain part + 16 for the attributes is 40, or 0x28.
  // The newer form adds five bytes and has 0x2D, the first one lacks the attributes and has 0x18.
  const std::string current = "\x02\0\0\0\x28\0\0\0"s + plain + attributes;
  CXDescriptionCollection type;
  // What a newer version adds is skipped; the first version had no attributes.
  for (const std::string& bytes :
       {current, "\x03\0\0\0\x2D\0\0\0"s + plain + attributes + "newer", "\x01\0\0\0\x18\0\0\0"s + plain}) {
    CXSerialBuffer buffer((bytes + "next").data(), bytes.size() + 4);
    EXPECT_TRUE(type.bCharge(&buffer, 0, nullptr));
    // The four bytes of "next" must remain: the reader goes to the end given by the size, no
    // further.
    EXPECT_EQ(buffer.nReste(), 4u);
    EXPECT_EQ(Saved(type), current);
  }
}

}  // namespace
