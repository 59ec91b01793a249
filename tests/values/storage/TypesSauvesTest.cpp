/*
 * Checks the saved form of types by reading bytes into an STypeVM and writing that type out again.
 * A form that survives the trip must give the same bytes, and a refused one gives "?". The fixture
 * supplies the catalogue that resolves names and sets a global hook for the names of objects,
 * which its destructor clears together with the memory model. The later tests feed in options,
 * impossible forms and damaged bytes.
 */
#include "values/storage/TypesSauves.h"

#include "Catalogue.h"
#include "foundation/errors/texts/NomsTypes.h"
#include "support/Damage.h"

namespace {

using std::string_literals::operator""s;

class TypesSauves : public testing::Test {
 protected:
  TypesSauves() {
    gstConnaissanceTypes.pfnNomObjet = [](const STypeVM& stType, const void*, uint32_t) {
      return stType.pDescription<DescriptionNommee>()->szNom.psz();
    };
  }
  ~TypesSauves() override {
    gstConnaissanceTypes = {};
    gnModeleMemoire = 0;
  }

  std::string ecrit(const STypeVM& stType, const CDescriptionType* pclStructure = nullptr) {
    CXSerialBuffer buffer;
    bEcritValeurTypee(buffer, stType, &catalogue, 16, pclStructure);
    // The length is passed because the bytes contain zeros, at which a plain C string would end.
    return {reinterpret_cast<const char*>(buffer.pContenu()), buffer.nTaille()};
  }
  /// Writes again what it reads; "?" for a refusal.
  std::string relit(const std::string& octets, uint32_t nOptions = 16,
                    CDescriptionType* pclStructure = nullptr) {
    CXSerialBuffer buffer(octets.data(), octets.size());
    STypeVM stType;
    if (!bLitValeurTypee(buffer, stType, nOptions, &catalogue, pclStructure)) {
      // A refusal must also leave the type at 0, not half filled.
      EXPECT_EQ(+stType.wCode, 0);
      return "?";
    }
    // A type that is accepted must have used up its bytes to the last one.
    EXPECT_EQ(buffer.nReste(), 0u);
    const std::string relu = ecrit(stType, pclStructure);
    // Emptied only after the rewrite, which still needs the description.
    stType.Vide();
    return relu;
  }

  CatalogueEssai catalogue;
};

TEST_F(TypesSauves, KeepTheirForm) {
  // The code takes two bytes, low byte first, and its description follows. In the numeric, 02 05
  // 00 00 is 0x0502: precision 5, scale 2.
  const std::string tabTypes[] = {
      "\x08\0"s,
      "\x0F\0"s,              // handle
      "\x1E\0"s,              // memo
      "\x13\x01"s,            // a null string
      "\x0D\0\x02\x05\0\0"s,  // numeric of 5 digits, 2 decimals
      "\x4E\0\x1E\0\0\0"s,    // strings with a capacity
      "\x4F\0\x1E\0\0\0"s,
      "\x4D\0\x1E\0\0\0"s,
      "\x15\0\x05\0\0\0"s,
      "\x25\0Class\0"s,
      "\x25\0\0"s,  // any class
      "\x25\x10"
      "Class\0"s,
      "\x6F\0Object\0"s,
      "\x24\0Structure\0"s,
      "\x24\x10Structure\0"s,
      "\x3D\0\x08\0\0\0\x01\0\0\0"s,    // procedure reference
      "\x22\x10\x01\x03\0\0\0\x08\0"s,  // array of 3 integers
      "\x57\0\x0D\0\0\0\x22\x10\x01\x03\0\0\0\x08\0"s,
      "\x57\0\x0D\0\0\0\x22\0\x01\x03\0\0\0\x08\0"s,
      "\x71\0"s,  // list
  };
  for (const std::string& octets : tabTypes) EXPECT_EQ(relit(octets), octets);

  DescriptionNommee structure("Structure");
  // The structure is on the stack, so the test holds a reference of its own to keep the count
  // above zero when types that refer to it are released.
  structure.AjouteReference();
  // A structure that refers to itself is saved as two bytes without a name, so it can be read only
  // when the caller passes that structure again.
  EXPECT_EQ(ecrit({4132, reinterpret_cast<uint32_t>(&structure)}, &structure), "\x24\x11");
  EXPECT_EQ(relit("\x24\x11", 16, &structure), "\x24\x11");
  EXPECT_EQ(relit("\x24\x11"), "?");
  EXPECT_EQ(ecrit({4130}), "\x32\0"s);  // without a description: any value
}

TEST_F(TypesSauves, UnicodeProjectsHaveUnicodeStrings) {
  // With this model, option 16 turns 19 into 16 and 0x4E into 0x4F, while option 8 leaves the code
  // as it was.
  gnModeleMemoire = 1;
  EXPECT_EQ(relit("\x13\0"s), "\x10\0"s);
  EXPECT_EQ(relit("\x4E\0\x1E\0\0\0"s), "\x4F\0\x1E\0\0\0"s);
  EXPECT_EQ(relit("\x13\0"s, 8), "\x13\0"s);
}

TEST_F(TypesSauves, ExternalClassesAreNamedOrNot) {
  // The name is read in full and then dropped with option 0, and kept with option 1.
  EXPECT_EQ(relit("\x48\0Class\0"s, 0), "\x48\0\0"s);
  EXPECT_EQ(relit("\x48\0Class\0"s, 1), "\x48\0Class\0"s);
  EXPECT_EQ(relit("\x48\0"s, 10), "\x48\0\0"s);
  EXPECT_EQ(relit("\x48\0Class\0"s, 3), "\x48\0Class\0"s);
  EXPECT_EQ(relit("\x48\x10"s, 3), "\x48\x10\0"s);
  EXPECT_EQ(relit("\x48\0class\0"s, 1), "?");
  EXPECT_EQ(catalogue.wInconnu, 72);
}

TEST_F(TypesSauves, RefuseWhatCannotBe) {
  // Among these are an empty input, half a code, a precision of 39 (0x27), a huge capacity, a name
  // without its end and an unknown code.
  for (const std::string& octets :
       {""s, "\x08"s, "\x0D\0\0\x27\0\0"s, "\x4E\0\xFF\xFF\xFF\x7F"s, "\x4E\0\x1E"s, "\x25\0Class"s,
        "\x25\0class\0"s, "\x57\0\x06\0\0\0\x08\0"s, "\x99\0"s}) {
    EXPECT_EQ(relit(octets), "?");
  }
  EXPECT_EQ(catalogue.wInconnu, 0x99);
  std::string profond;
  // Each turn adds one more array around the next, so a reader that went down without a limit
  // would exhaust the stack.
  for (int i = 0; i < 100000; ++i) profond += "\x22\x10\0"s;
  EXPECT_EQ(relit(profond + "\x08\0"s), "?");
}

TEST_F(TypesSauves, SurviveDamage) {
  TableauEssai tableau;
  tableau.AjouteReference();
  CXDescriptionCollection collection;
  collection.AjouteReference();
  tableau.m_nNbDimensions = 2;
  tableau.m_anTailleDimension[0] = tableau.m_anTailleDimension[1] = 3;
  tableau.m_bComplet = true;
  tableau.m_stTypeElement = {19, 30};
  collection.m_stTypeElement.wCode = 4130;
  collection.m_stTypeElement.SetDescription(&tableau);
  support::damage(ecrit({62, reinterpret_cast<uint32_t>(&collection)}), 2, [this](std::string_view octets) {
    CXSerialBuffer buffer(octets.data(), octets.size());
    STypeVM stType;
    const bool lu = bLitValeurTypee(buffer, stType, 16, &catalogue);
    // True once reading has gone beyond the two bytes of the code.
    const bool connu = buffer.nPosition() > 2;
    stType.Vide();
    return lu || connu;
  });
}

}  // namespace
