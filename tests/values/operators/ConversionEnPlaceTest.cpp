/*
 * Checks the conversion of a VM value in place to the type that a parameter asks for. The fixture
 * keeps one VM and one value: a test fills the value from a text, an element or raw content, calls
 * bConvertit, and reads back the type, the content and the error left in the VM. Hooks for objects
 * and windows are global tables, so tests that replace an entry put the former one back, and the
 * fixture clears the window hooks and the platform mode.
 */
#include "elements/Element.h"
#include "foundation/ModePlateforme.h"
#include "foundation/containers/TableauMarque.h"
#include "foundation/errors/texts/FicheTextes.h"
#include "foundation/strings/TableauChaines.h"
#include "interpreter/VM.h"
#include "values/ActionsTypes.h"
#include "values/access/Setteurs.h"
#include "values/conversion/Data.h"
#include "values/conversion/Objets.h"
#include "values/dynamic/ValeurDynamique.h"
#include "values/operators/Objets.h"

namespace {

/// An element with a value, or one that designates an object.
struct Element final : CElement {
  int32_t eGetGenreElement() override { return kind; }
  uint16_t wGetTypeValeur() override { return type.wCode; }
  STypeVM* pGetDescriptionType() override { return &type; }
  CElement* pclClone() override { return nullptr; }
  // Only takes note, since the elements of these tests are local variables and must not be
  // deleted.
  void Detruit(uint32_t) override { deleted = true; }
  int32_t bGetValeur(SValeurVM* value, CVM*, CXError*) override {
    // The value is 65 whatever type the element declares, so a conversion to text gives "65".
    value->SetEntier(65);
    return 1;
  }
  void* pGetStockageAux() override { return this; }
  void* pclGetProprietaire() override { return owner; }
  int32_t bNumeroProprieteDefini() override { return property; }
  CVarInterfaceExterne* piGetVariable(CVM*) override {
    // No real interface, only an address that the tests can recognise; a call through it would not
    // work.
    return reinterpret_cast<CVarInterfaceExterne*>(&type);
  }
  // Hands out the address of owner, which the conversion to 89 has to store as its second pointer.
  int32_t pGetAdresse(void** address, uint32_t) override {
    *address = &owner;
    return 1;
  }

  int32_t kind = GE_VARIABLE;
  STypeVM type{8};
  void* owner = nullptr;
  bool property = false;
  bool deleted = false;
};

class ConversionInPlace : public testing::Test {
 protected:
  // The value goes first because its release is given the VM. The globals are reset so that the
  // next test starts without hooks.
  ~ConversionInPlace() override {
    value.Libere(&vm);
    gstObjetsCadre = {};
    gnModePlateforme = 0;
    vm.Release();
  }

  void set(uint16_t type, std::string_view text) {
    Data data(type, text);
    value.Libere(&vm);
    ASSERT_TRUE(bSetNatif(value, type, data));
  }
  // The reference added here belongs to the value: nLiberation tells Libere to give it back. The
  // final Release in the test of elements relies on this balance.
  void set(Element& element) {
    value.Libere(&vm);
    element.AddRef();
    value.Set<CElement*>(0xFE00, &element);
    value.nLiberation = 1;
  }
  uint32_t error() const { return vm.m_clErreur.m_nErreur; }

  CVM& vm = *new CVM({});
  SValeurVM value;
};

}  // namespace

TEST_F(ConversionInPlace, TypesOfParameters) {
  // A target may accept several types. 75 leaves type 16 as it is but turns the integer 5 into a
  // text of type 19, and 104 turns the text "12" into type 8. So each row gives the target and the
  // type that results.
  static const struct {
    uint16_t source;
    const char* text;
    uint16_t target, type;
    const char* converted;
  } cases[] = {
      {19, "12", 8, 8, "12"},     {19, "12", 104, 8, "12"}, {8, "12", 39, 19, "12"},
      {8, "12", 114, 19, "12"},   {16, "é", 75, 16, "é"},   {8, "5", 75, 19, "5"},
      {19, "x", 47, 19, "x"},     {8, "5", 106, 8, "5"},    {12, "1.5", 31, 12, "1.5"},
      {12, "1.5", 73, 12, "1.5"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << c.source << " to " << c.target);
    set(c.source, c.text);
    EXPECT_TRUE(value.bConvertit(c.target, vm));
    // The unary plus passes a promoted copy instead of the field itself, which the macro would
    // take by reference.
    ASSERT_EQ(+value.stType.wCode, c.type);
    SValeurVM copy;
    // The bytes go to Data from a copy, so value keeps its own content for the next set to
    // release.
    SValeurVM::Copie(value, copy);
    Data data(c.type);
    memcpy(data, copy.tabContenu, sizeof copy.tabContenu);
    EXPECT_EQ(data.text(), c.converted);
  }
  // Both are accepted without change: the value keeps its source type. 4153 is 57 with the bit
  // 0x1000.
  for (const auto& [source, target] : {std::pair(44, 46), {57, 4153}}) {
    value.Libere(&vm);
    value.SetScalaire(source, 7);
    EXPECT_TRUE(value.bConvertit(target, vm));
    EXPECT_EQ(+value.stType.wCode, source);
  }
  set(24, "20240229");
  // A refused conversion reports through the VM and leaves the value with its old type.
  EXPECT_FALSE(value.bConvertit(1, vm));
  EXPECT_EQ(error(), 1021u);
  EXPECT_EQ(+value.stType.wCode, 24);
}

TEST_F(ConversionInPlace, TextsAndNullInOtherForms) {
  set(19, "abc");
  EXPECT_TRUE(value.bConvertit(30, vm));
  EXPECT_EQ(+value.stType.wCode, 30);
  // A text lands in the first text of the memo, whereas a buffer of type 28 becomes its content.
  EXPECT_STREQ(value.Contenu<CXFicheTextes*>()->m_szTexte1.psz(), "abc");
  set(28, "abc");
  EXPECT_TRUE(value.bConvertit(30, vm));
  EXPECT_EQ(value.Contenu<CXFicheTextes*>()->pGetContenu()->Vue(), "abc");

  set(19, "abc");
  EXPECT_TRUE(value.bConvertit(86, vm));
  // Here the pointer at offset 4 repeats the one at offset 0; for an element it is the storage.
  EXPECT_EQ(value.Contenu<void*>(4), value.Contenu<void*>());

  value.Libere(&vm);
  // 0x0108 is type 8 with the bit 0x100, the form of a null in these tests.
  value.SetScalaire(0x0108, 0);
  EXPECT_TRUE(value.bConvertit(72, vm));
  EXPECT_EQ(+value.stType.wCode, 72);
}

TEST_F(ConversionInPlace, AnObjectGivesAMemoThatCannotBeRead) {
  // Every read fails and leaves 3304 as the last error, which has to travel through memo and
  // object up to the VM.
  struct Source final : ISourceMemo {
    int32_t bLitMemo(const char*, const char*, int32_t, int32_t, CValeurDynamique*) override { return 0; }
    const CXError* pclDerniereErreur() override { return &last; }

    CXError last{3304};
  } source;
  CXFicheTextes memo;
  // The cast to the interface comes first, because the number must be the address of the
  // ISourceMemo part.
  memo.SetValeur3(reinterpret_cast<uintptr_t>(static_cast<ISourceMemo*>(&source)));
  // The table is global, so the former entry is kept and put back at the end.
  const SActionsType former = ActionsType(111);
  SetActionsType(111, {.pfnLitValeur = [](void* object, SValeurVM& value, CVM*, CXError*) {
                   value.SetScalaire(30, *static_cast<void**>(object));
                   return true;
                 }});
  void* object = &memo;
  // The content is the address of the pointer; the hook follows it once to reach the memo.
  value.SetScalaire(111, &object);
  EXPECT_FALSE(value.bConvertit(19, vm));
  EXPECT_EQ(error(), 3304u);
  EXPECT_EQ(+value.stType.wCode, 111);
  SetActionsType(111, former);
}

TEST_F(ConversionInPlace, HoldersAsArrays) {
  // Builds a fresh array of type 83 for each conversion, since a successful one replaces it. The
  // holders are constructed in a malloc block that passes to the value, with the count 2 at offset
  // 4.
  const auto holders = [&] {
    value.Libere(&vm);
    auto* const block = static_cast<CValeurDynamique*>(malloc(2 * sizeof(CValeurDynamique)));
    DynSetChaine(*new (&block[0]) CValeurDynamique, "12");
    DynSetEntier(*new (&block[1]) CValeurDynamique, 3);
    value.Set(83, block);
    value.SetContenu(2, 4);
  };
  holders();
  EXPECT_TRUE(value.bConvertit(58, vm));
  EXPECT_EQ(value.Contenu<CXTableauChaines*>()->ppGetElement(1)->Vue(), "3");
  holders();
  EXPECT_TRUE(value.bConvertit(64, vm));
  EXPECT_EQ(*value.Contenu<CXTableauMarque*>()->pGetElement(0), 12u);
  holders();
  EXPECT_TRUE(value.bConvertit(82, vm));
  EXPECT_EQ(value.Contenu<CXTableauPool*>()->pGetElement(0)->nType(), 19);
  holders();
  // Turns the integer 3 into an invalid date. The first holder could be converted, but the array
  // fails as a whole and stays at 83.
  value.Contenu<CValeurDynamique*>()[1].SetType(24);
  EXPECT_FALSE(value.bConvertit(64, vm));
  EXPECT_EQ(error(), 1104u);  // no day has that number
  EXPECT_EQ(+value.stType.wCode, 83);
}

TEST_F(ConversionInPlace, Elements) {
  Element element;
  set(element);
  EXPECT_TRUE(value.bConvertit(93, vm));  // stays a reference
  EXPECT_EQ(value.Contenu<CElement*>(), &element);
  // Works on the reference that the conversion to 93 left in place, and only now reads the value.
  EXPECT_TRUE(value.bConvertit(8, vm));
  EXPECT_EQ(value.Contenu<int32_t>(), 65);
  set(element);
  EXPECT_TRUE(value.bConvertit(19, vm));
  EXPECT_EQ(value.Chaine().Vue(), "65");
  set(element);
  EXPECT_TRUE(value.bConvertit(86, vm));
  EXPECT_EQ(value.Contenu<void*>(4), &element);  // its storage
  set(element);
  EXPECT_TRUE(value.bConvertit(88, vm));
  EXPECT_EQ(value.pContenu(), &element.type);

  // Static, so that the hooks can use it without a capture and still become function pointers. It
  // is set to 0 again in case the test runs more than once.
  static int references;
  references = 0;
  const SActionsType former = ActionsType(89);
  SetActionsType(89, {.pfnLibere = [](SValeurVM&, CVM*) { --references; },
                      .pfnPartage = [](SValeurVM&) { ++references; }});
  element.type.wCode = 19;
  set(element);
  EXPECT_TRUE(value.bConvertit(89, vm));
  EXPECT_EQ(value.pContenu(), &element.type);
  EXPECT_EQ(value.Contenu<void*>(4), &element.owner);
  // The conversion takes one share, and Libere gives back exactly that one.
  EXPECT_EQ(references, 1);
  value.Libere(&vm);
  EXPECT_EQ(references, 0);
  SetActionsType(89, former);
  // 0 proves that every reference taken by set has been returned and that only the element's own
  // was left.
  EXPECT_EQ(element.Release(), 0);
}

TEST_F(ConversionInPlace, ObjectsOfWindows) {
  Element element;
  int object = 7;
  element.owner = &object;
  // The hooks derive their answers from the number 7 in object, so that results show which one was
  // called: a handle or identifier is 7 for a window and 8 for a page, and the attached number is
  // object less 7.
  gstObjetsCadre = {
      .pfnNom = [](void*) { return "Field"; },
      .pfnPoignee =
          [](void* object, bool page, int32_t& handle) {
            handle = *static_cast<int*>(object) + page;
            return true;
          },
      .pfnIdentifiant =
          [](void* object, bool page, int32_t& id) {
            id = *static_cast<int*>(object) + page;
            return true;
          },
      .pfnObjetCadre = [](void* object, bool page) { return page ? nullptr : object; },
      .pfnAttache =
          [](void* object, const char*& name, int32_t& number) {
            name = "Field";
            number = *static_cast<int*>(object) - 7;
            return true;
          },
  };
  gnModePlateforme = kModeWeb;
  const struct {
    uint16_t target, type;
    int32_t content;
  } cases[] = {{15, 15, 7}, {41, 43, 8}, {46, 8, 65}};  // pages have no object here: the value counts
  for (const auto& c : cases) {
    set(element);
    // Target 46 is the one refused: no object is found for the page, so the value 65 is read and
    // stays as type 8.
    EXPECT_EQ(value.bConvertit(c.target, vm), c.type != 8) << c.target;
    EXPECT_EQ(+value.stType.wCode, c.type);
    EXPECT_EQ(value.Contenu<int32_t>(), c.content);
  }
  set(element);
  EXPECT_TRUE(value.bConvertit(102, vm));
  EXPECT_EQ(value.Chaine().Vue(), "Field");
  set(element);
  EXPECT_FALSE(value.bConvertit(66, vm));
  EXPECT_EQ(error(), 1086u);
  // With 7 the attached number was 0 and the conversion failed with 1086; with 8 it is 1 and is
  // accepted.
  object = 8;
  EXPECT_TRUE(value.bConvertit(66, vm));
  EXPECT_EQ(value.Contenu<int32_t>(), 1);
  // Once a property is designated, the text comes from the value and no longer from the name
  // "Field".
  element.property = true;
  set(element);
  EXPECT_TRUE(value.bConvertit(102, vm));
  EXPECT_EQ(value.Chaine().Vue(), "65");
}
