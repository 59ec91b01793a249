/*
 * Checks the saved binary form of values: each test writes a Place to a CTamponValeurs, reads the
 * bytes into another Place and compares the two. The fixture stands in for the owners of arrays
 * and collections by replacing the global hooks and the actions of types 4130 and 62, and it puts
 * them back at the end. Arrays and collections keep their elements in a list, which the writer
 * walks through nVisite and the reader fills through pAjoute. The last tests feed in damaged
 * bytes.
 */
#include "values/storage/ValeursSauvees.h"

#include <list>

#include "Catalogue.h"
#include "Place.h"
#include "Proprietaire.h"
#include "composites/VisiteurElements.h"
#include "interpreter/VM.h"
#include "support/Damage.h"
#include "values/storage/VieStockage.h"

namespace {

using std::string_literals::operator""s;

/// Elements with a storage of their own, as their owner keeps them.
struct Elements {
  struct Element {
    Element(const CValeurDynamique& cle, const STypeVM& stType) : cle(cle), place(stType) {}
    CValeurDynamique cle;
    Place place;
  };
  // A list never moves its elements, which a Place could not do anyway, so an address given out by
  // pAjoute holds until that element is removed.
  std::list<Element> tab;

  // Stops at the first answer other than zero and returns it, so the visitor can end the walk.
  // Without bCles the key is null.
  int32_t nVisite(IVisiteurElements& visiteur, bool bCles) {
    for (Element& element : tab) {
      if (const int32_t n =
              visiteur.nElement(bCles ? &element.cle : nullptr, element.place, element.place.m_stType))
        return n;
    }
    return 0;
  }
  void* pAjoute(const STypeVM& stType, const CValeurDynamique& cle = {}) {
    return tab.emplace_back(cle, stType).place;
  }
};

struct TableauVivant final : CDescriptionDimensions, Elements {
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }
  uint32_t nOptions = 0;
};
struct CollectionVivante final : CXDescriptionCollection, Elements {
  void Detruit(uint32_t nDrapeaux) override { DetruitObjet(this, nDrapeaux); }
};

class ValeursSauvees : public testing::Test {
 protected:
  ValeursSauvees() {
    vm.AddRef();
    gstAccesTableaux.pfnOptions = [](void* p) { return static_cast<TableauVivant*>(p)->nOptions; };
    // Returns an array with one reference, which belongs to the caller, and one element for every
    // m_nTailleElement bytes of data. Four strings of 6 bytes make 24 bytes, so n runs over 0, 6,
    // 12 and 18.
    gstAccesTableaux.pfnCree = [](CVM&, const CDescriptionDimensions& forme, uint32_t nOptions) -> void* {
      auto* const pcl = new TableauVivant;
      pcl->AjouteReference();
      pcl->CopieFormeTableau(forme);
      pcl->nOptions = nOptions;
      // As a machine with little memory.
      const uint32_t nTaille = pcl->nGetTailleDonnees();
      // Above 1 MiB the array is given back and null returned, so a damaged dimension cannot make
      // the test allocate without bound.
      if (nTaille > 1 << 20) return pcl->Libere(), nullptr;
      for (uint32_t n = 0; n < nTaille; n += forme.m_nTailleElement) pcl->pAjoute(forme.m_stTypeElement);
      return pcl;
    };
  }
  ~ValeursSauvees() override {
    gstAccesTableaux = {};
    gnModeleMemoire = 0;
    vm.Release();
  }

  // Each call uses a new buffer, so no state passes from one write to the next.
  std::string ecrit(const Place& place) {
    CTamponValeurs tampon(vm, &catalogue);
    EXPECT_EQ(bEcritValeurBinaire(tampon, place, place.m_stType), 0);
    return {reinterpret_cast<const char*>(tampon.pContenu()), tampon.nTaille()};
  }
  void lit(std::string_view octets, const Place& place, uint32_t nErreur = 0) {
    CTamponValeurs tampon(vm, &catalogue);
    tampon.Ecrit(octets.data(), octets.size());
    // The bytes were appended at the end, so the position must go back before the read.
    tampon.SetPosition(0);
    // The read must return 0 even for bytes cut short. What went wrong is looked for in the error
    // of the buffer, which is expected to be 0 by default.
    EXPECT_EQ(bLitValeurBinaire(tampon, place, place.m_stType), 0);
    EXPECT_EQ(tampon.m_clErreur.m_nErreur, nErreur);
  }

  // Counted by references: the constructor takes one and the destructor gives it up, so nothing
  // else deletes the machine.
  CVM& vm = *new CVM({});
  CatalogueEssai catalogue;

 private:
  template <class T>
  static constexpr SActionsType kActions = {
      .pfnLibere = [](SValeurVM& valeur, CVM*) { valeur.Contenu<T*>()->Libere(); },
      .pfnPartage = [](SValeurVM& copie) { copie.Contenu<T*>()->AjouteReference(); },
      .pfnInitialiseStockage =
          [](CVM&, const STypeVM& stType, void* pStockage, bool, const char*, const CXPorteurDescripteurs*) {
            // Makes a collection whatever T is, with the shape of the description when there is
            // one. Its pointer is copied by bytes because the storage need not be aligned.
            auto* const pcl = new CollectionVivante;
            pcl->AjouteReference();
            if (stType.nDescription) pcl->Copie(*stType.pDescription<CXDescriptionCollection>());
            memcpy(pStockage, &pcl, sizeof pcl);
            return true;
          },
      .pfnVisiteElements =
          [](void* p, IVisiteurElements& visiteur) {
            // Only collections hand out their keys.
            return static_cast<T*>(p)->nVisite(visiteur, std::is_same_v<T, CollectionVivante>);
          },
      .pfnAjouteElement = [](void* p, const CValeurDynamique* pclCle, const STypeVM*& pstType,
                             CVM&) -> void* {
        // Tells the caller the type of the element through the reference, and returns the storage
        // where its value goes.
        pstType = &static_cast<T*>(p)->m_stTypeElement;
        return static_cast<T*>(p)->pAjoute(*pstType, pclCle ? *pclCle : CValeurDynamique());
      },
  };
  // These members end after the destructor body and restore the former actions. The places of a
  // derived fixture are gone by then, so they are still released with these actions.
  Proprietaire m_tableaux{4130, kActions<TableauVivant>};
  Proprietaire m_collections{62, kActions<CollectionVivante>};
};

TEST_F(ValeursSauvees, EveryPlainTypeComesBack) {
  // Only the content after the header of 8 bytes is listed. 1 in type 10 is 1000000, or 0x0F4240,
  // as it counts millionths; 1.5 in type 13 follows its scale and precision as 150, or 0x96. Texts
  // start with a word whose top bit is set for the wide type 16, then their length in characters.
  // Type 15 saves no content.
  struct {
    STypeVM stType;
    Valeur valeur;
    std::string contenu;
  } const tabCas[] = {
      {{1}, true, "\1\0\0\0"s},
      {{2}, 5, "\5"},
      {{7}, -2, "\xFE\xFF"},
      {{10}, 1, "\x40\x42\x0F\0\0\0\0\0\0\0"s},
      {{12}, 0.5, "\0\0\0\0\0\0\xE0\x3F"s},
      {{13, 0x302}, "1.5", "\3\2\x96"s + std::string(15, 0)},
      {{14}, -2, "\4\0\0\0\xFE\xFF\xFF\xFF"s},
      {{15}, 5, ""},
      {{16}, "ab", "\0\0\0\x80\2\0\0\0a\0b\0"s},
      {{16, 3}, "ab", "\0\0\0\x80\3\0\0\0a\0b\0\0\0"s},
      {{17}, "a", "\0\0\0\0\1\0\0\0a"s},
      {{19}, "ab", "\0\0\0\0\2\0\0\0ab"s},
      {{19, 3}, "ab", "\0\0\0\0\3\0\0\0ab\0"s},
      {{20}, "ab", "\0\0\0\0\2\0\0\0ab"s},
      {{21, 20}, "hello", "\0\0\0\0\5\0\0\0hello"s},
      {{22, 3}, "ab", "\0\0\0\0\3\0\0\0ab "s},
      {{23, 9}, "ab", "\0\0\0\0\2\0\0\0ab"s},
      {{24}, "20240229", "20240229"},
      {{25}, "120000000", "120000000"},
      {{27}, 5, "\5\0\0\0\0\0\0\0"s},
      {{28}, "ab", "\2\0\0\0ab"s},
      {{31}, "ab", "\x13\0\2\0\0\0ab"s},
      {{31}, 5, "\x08\0\4\0\0\0\5\0\0\0"s},
      {{31}, {0x0108, 0}, "\0\0\0\0\0\0"s},
  };
  for (const auto& cas : tabCas) {
    SCOPED_TRACE(std::to_string(cas.stType.wCode) + "(" + std::to_string(cas.stType.nDescription) + ")");
    Place place(cas.stType), relue(cas.stType);
    // Gives the storage something to replace; whether the type accepts this text is not checked.
    place.ecrit("longer");
    place.ecrit(cas.valeur);
    const std::string octets = ecrit(place);
    // The header is the whole size and then the code, or 0 when there is no content. For 5 in type
    // 2 the size is 8 + 1 = 9.
    EXPECT_EQ(octets.substr(0, 8),
              std::string({char(octets.size()), 0, 0, 0, cas.contenu.empty() ? '\0' : char(cas.stType.wCode),
                           0, 0, 0}));
    EXPECT_EQ(octets.substr(8), cas.contenu);
    lit(octets, relue);
    EXPECT_EQ(relue.texte(), cas.contenu.empty() ? "0" : place.texte());
    // Reads each shorter version, from no bytes to all but one, into the same place. None may
    // report an error.
    for (size_t n = 0; n < octets.size(); ++n) lit(octets.substr(0, n), relue);
  }
}

TEST_F(ValeursSauvees, OtherTypesAndTextsOfTheProject) {
  Place pascal({21, 20}), court({21, 3}), entier({8}), ansi({19}), unicode({16});
  pascal.ecrit("hello");
  lit(ecrit(pascal), court);
  // The saved text has five characters and the target takes three.
  EXPECT_EQ(court.texte(), "hel");
  entier.ecrit(7);
  lit(ecrit(pascal), entier);
  // "hello" is no number, so the 7 stays.
  EXPECT_EQ(entier.texte(), "7");

  ansi.ecrit("é");
  lit(ecrit(ansi), unicode);
  // Without the Unicode model the narrow "é" does not reach the wide text; with the model set to 1
  // it does.
  EXPECT_EQ(unicode.texte(), "");
  gnModeleMemoire = 1;
  lit(ecrit(ansi), unicode);
  EXPECT_EQ(unicode.texte(), "é");
  lit(ecrit(ansi), ansi);  // the bytes say how wide they are, not the project
  EXPECT_EQ(ansi.texte(), "é");
}

TEST_F(ValeursSauvees, SystemIntegersOfLargerMachines) {
  Place place({14});
  // The size 0x14 is 20: 8 for the header, 4 for the length and 8 for the integer. Here type 14 is
  // four bytes wide, so -2 can be narrowed, while the second value, 2^32 + 5, cannot and leaves -2
  // in place.
  const std::string entete = "\x14\0\0\0\x0E\0\0\0\x08\0\0\0"s;
  lit(entete + "\xFE\xFF\xFF\xFF\xFF\xFF\xFF\xFF", place);
  EXPECT_EQ(place.texte(), "-2");
  lit(entete + "\5\0\0\0\1\0\0\0"s, place);  // too large
  EXPECT_EQ(place.texte(), "-2");
}

TEST_F(ValeursSauvees, VariantsKeepMarksAndNoPointers) {
  Place place({31});
  // The size is 14 plus the content: 8 for the header, then type, marks and a length of 4 bytes.
  // Four bytes of content make 18.
  const auto Bloc = [](char cType, char cMarques, const std::string& contenu) {
    return std::string({char(14 + contenu.size()), 0, 0, 0, 31, 0, 0, 0, cType, cMarques,
                        char(contenu.size()), 0, 0, 0}) +
           contenu;
  };
  const auto Porteur = [&] {
    CValeurDynamique porteur;
    memcpy(static_cast<void*>(&porteur), place.p(), sizeof porteur);
    const auto wCode = porteur->m_wCode;
    // The copied bytes still belong to the place. An empty holder is built over them so that the
    // destructor of porteur does not release the value a second time.
    new (&porteur) CValeurDynamique;
    return wCode;
  };
  lit(Bloc(8, 5, "\5\0\0\0"s), place);
  // The marks are the high byte of the code: 5 over 8 gives 0x0508.
  EXPECT_EQ(Porteur(), 0x0508);
  lit(Bloc(29, 0, "abc"), place);  // a block becomes a buffer of its own
  EXPECT_EQ(Porteur(), 28);
  EXPECT_EQ(place.texte(), "abc");
  lit(Bloc(110, 0, "a\0b\0"s), place);
  EXPECT_EQ(place.texte(), "ab");
  // If four such bytes were kept as a pointer, replacing the value in the next turn would follow
  // it.
  for (const char cType : {30, 50, 65, 83, 108, 111}) lit(Bloc(cType, 0, "\x10\x20\x30\x40"), place);
  lit(Bloc(10, 0, "abc"), place);  // too short
  EXPECT_EQ(place.texte(), "0");
}

class TableauxSauves : public ValeursSauvees {
 protected:
  /// A 2 x 2 array of strings in a variable.
  TableauxSauves() {
    forme.m_stTypeElement = {19, 5};
    forme.m_nTailleElement = 6;
    forme.m_nNbDimensions = 2;
    forme.m_anTailleDimension[0] = forme.m_anTailleDimension[1] = 2;
    // The one reference made by pfnCree passes to the place, whose destructor releases it.
    place.ecritBrut(gstAccesTableaux.pfnCree(vm, forme, 8));
    int n = 0;
    for (auto& element : place.brut<TableauVivant*>()->tab) element.place.ecrit(++n);
  }

  TableauVivant forme;
  Place place{{4130}};
};

TEST_F(TableauxSauves, ComeBackWhole) {
  EXPECT_EQ(ecrit(Place({4130})), "\x0C\0\0\0\x22\x10\0\0\4\0\0\0"s);
  Place relu({4130});
  lit(ecrit(place), relu);
  auto* const pclRelu = relu.brut<TableauVivant*>();
  // The lines below follow this pointer, so the test must stop here if it is null.
  ASSERT_NE(pclRelu, nullptr);
  EXPECT_EQ(pclRelu->nOptions, 8u);
  EXPECT_TRUE(pclRelu->bMemeFormeTableau(forme));
  EXPECT_EQ(pclRelu->tab.back().place.texte(), "4");
  // Reading a saved null array must also clear an array that is already there.
  lit(ecrit(Place({4130})), relu);
  EXPECT_EQ(relu.brut<void*>(), nullptr);
}

TEST_F(TableauxSauves, AnObjectInsideItselfIsLeftOut) {
  auto* const pclTableau = place.brut<TableauVivant*>();
  // The element added next holds the same pointer as the place, so the array needs a second
  // reference.
  pclTableau->AjouteReference();
  const void* const pElement = pclTableau->pAjoute({4130});
  memcpy(const_cast<void*>(pElement), &pclTableau, sizeof pclTableau);
  // Following the array inside itself would never end; a small size shows that it was left out.
  EXPECT_LT(ecrit(place).size(), 200u);
  // Removing the element releases its reference. Without this the array would keep itself alive
  // after the place is gone.
  pclTableau->tab.pop_back();
}

TEST_F(TableauxSauves, AssociativeArraysMustBeOfTheSameType) {
  CollectionVivante type;
  type.AjouteReference();
  type.m_stTypeElement.wCode = 31;
  type.m_nOptions = 0x40000010;
  // The description is stored as a 32-bit number, so the cast needs pointers of that size. Both
  // places share this one type, which the test changes later.
  const STypeVM stType{62, reinterpret_cast<uint32_t>(&type)};
  Place tableau(stType), relu(stType);
  ASSERT_TRUE(bInitTableauStockage(vm, stType, tableau, 1, false, "", nullptr));
  CValeurDynamique cle;
  DynSetChaine(cle, "key");
  tableau.brut<CollectionVivante*>()->pAjoute({31}, cle);
  tableau.brut<CollectionVivante*>()->tab.back().place.ecrit("value");
  const std::string octets = ecrit(tableau);
  lit(octets, relu);
  auto* pclRelu = relu.brut<CollectionVivante*>();
  ASSERT_TRUE(pclRelu && pclRelu->tab.size() == 1);
  EXPECT_EQ(pclRelu->tab.front().place.texte(), "value");
  const char* pszCle = nullptr;
  pclRelu->tab.front().cle->nGetTexteA(pszCle);
  EXPECT_STREQ(pszCle, "key");

  // The bytes still say 31 for the elements, so they no longer fit the type, and relu must keep
  // the very object it had.
  type.m_stTypeElement.wCode = 19;
  lit(octets, relu);
  EXPECT_EQ(relu.brut<CollectionVivante*>(), pclRelu);
  // Put back so that the damaged bytes are not all turned away for their element type.
  type.m_stTypeElement.wCode = 31;
  support::damage(octets, 8, [&](std::string_view abimes) {
    Place autre(stType);
    CTamponValeurs tampon(vm, &catalogue);
    tampon.Ecrit(abimes.data(), abimes.size());
    tampon.SetPosition(0);
    // The result is ignored, as damaged bytes may be accepted or refused; the test is that reading
    // and then releasing autre does no harm.
    bLitValeurBinaire(tampon, autre, stType);
    return abimes.size() > 8;
  });
}

TEST_F(TableauxSauves, SurviveDamage) {
  support::damage(ecrit(place), 8, [&](std::string_view octets) {
    // A new place for each damaged version, so that whatever was read is released before the next
    // one.
    Place relu({4130});
    CTamponValeurs tampon(vm, &catalogue);
    tampon.Ecrit(octets.data(), octets.size());
    tampon.SetPosition(0);
    bLitValeurBinaire(tampon, relu, {4130});
    return octets.size() > 8;
  });
}

}  // namespace
