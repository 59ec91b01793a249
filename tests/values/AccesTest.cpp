/*
 * Checks how cells that hold element references or objects are read, written, dispatched to
 * operations and turned into holders. A fake element and a fake object count their references, and
 * the fixture installs an action table that leads the engine to the fake object. Each test then
 * compares the resulting cell, the error number and often the counts, which must return to where
 * they began. The action tables are shared by the whole process, so the fixture has to put the
 * former ones back.
 */
#include "values/access/Acces.h"

#include "composites/ReferenceObjet.h"
#include "elements/Element.h"
#include "foundation/errors/Error.h"
#include "foundation/strings/Chaine.h"
#include "interpreter/VM.h"
#include "values/ActionsTypes.h"
#include "values/access/CallbackConteneur.h"
#include "values/access/Lectures.h"
#include "values/dynamic/Objets.h"

namespace {

CVM* const kVM = nullptr;

/// An element that stands for a text, and each of whose parts is itself.
class CElementTest final : public CElement {
 public:
  int32_t eGetGenreElement() override { return GE_VALEUR; }
  uint16_t wGetTypeValeur() override { return zqChaîne; }
  CElement* pclClone() override { return nullptr; }
  void Detruit(uint32_t) override {}
  int32_t bGetValeur(SValeurVM* pclValeur, CVM*, CXError*) override {
    // An unreadable element leaves the cell untouched and answers 0, which lets a test check what
    // a failed read leaves behind.
    if (bLisible) pclValeur->SetChaine(CXChaine("abc"));
    return bLisible;
  }
  int32_t bGetValeurIndice(SValeurVM* pclValeur, stIndicesTableau*, CVM* pclVM, CXError* pclErreur) override {
    return bGetValeur(pclValeur, pclVM, pclErreur);
  }
  int32_t bSetValeur(const SValeurVM* pclValeur, CVM*, CXError*, uint32_t) override {
    nEcrit = pclValeur->Contenu<int32_t>();
    return 1;
  }
  CElement* pclGetMembre(const char*, CVM*, CXError*) override { return pclPartie(); }
  CElement* pclGetSousElementIndice(stIndicesTableau*, CVM*, CXError*) override { return pclPartie(); }
  void* pclGetObjet() override { return this; }
  int32_t bAppliqueOperation(CCallbackConteneur* pclOperation) override {
    // Presents itself as a list, so an operation applied to a reference on this element ends in
    // bListe.
    return pclOperation->bListe(nullptr);
  }

  // The caller receives a reference of its own and must release it. A leaked part therefore shows
  // as a count above 1 at the end of a test.
  CElement* pclPartie() {
    AddRef();
    return this;
  }
  int32_t nReferences() const { return m_nReferences; }

  bool bLisible = true;
  int32_t nEcrit = 0;
};

/// An object whose value is another one, and then a number.
struct SObjetTest final : IObjetReference {
  int32_t AddRef() override { return ++nReferences; }
  // Never deletes, because the objects live on the test's stack. The count starts at 0, so
  // balanced use brings it back to 0.
  int32_t Release() override { return --nReferences; }

  int nReferences = 0;
  SObjetTest* pstValeur = nullptr;
  bool bValide = true;
};

SObjetTest* pstObjet(const SValeurVM& valeur) {
  return static_cast<SObjetTest*>(valeur.pContenu());
}

const SActionsType kActions = {
    .pfnLibere = [](SValeurVM& valeur, CVM*) { pstObjet(valeur)->Release(); },
    .pfnPartage = [](SValeurVM& copie) { pstObjet(copie)->AddRef(); },
    .pfnVerifie =
        [](void* pObjet, CXError* pclErreur) {
          // The error receiver may be null; the refusal is then told by the result alone.
          const bool bValide = static_cast<SObjetTest*>(pObjet)->bValide;
          if (!bValide && pclErreur) pclErreur->SetErreur(2402);
          return bValide;
        },
    .pfnLitValeur =
        [](void* pObjet, SValeurVM& valeur, CVM*, CXError*) {
          // Follows one link per call: an object with a successor yields that successor with a
          // reference added, and the last one yields the number 42.
          auto* const pstSuivant = static_cast<SObjetTest*>(pObjet)->pstValeur;
          if (!pstSuivant) {
            valeur.SetEntier(42);
          } else {
            pstSuivant->AddRef();
            valeur.Set(zqTypeAvancé, pstSuivant);
          }
          return true;
        },
    .pfnReference =
        [](const SValeurVM& valeur, STReferenceObjet& stReference) {
          // The designation takes the bare pointer without adding a reference.
          stReference = {GR_INSTANCE, valeur.pContenu()};
        },
    .pfnInterface = [](const SValeurVM& valeur, bool, CVM*, CXError*) -> IObjetReference* {
      // The interface is handed out with a reference of its own, which its receiver has to
      // release.
      pstObjet(valeur)->AddRef();
      return static_cast<IObjetReference*>(pstObjet(valeur));
    },
};

class Acces : public testing::Test {
 protected:
  // Saves each table before replacing it. The saved ones stand in the order of kCodes, which the
  // destructor relies on to match them by index.
  Acces() {
    for (const uint16_t wCode : kCodes) {
      m_stAnciennes.push_back(ActionsType(wCode));
      SetActionsType(wCode, kActions);
    }
  }
  ~Acces() override {
    for (size_t i = 0; i < std::size(kCodes); ++i) SetActionsType(kCodes[i], m_stAnciennes[i]);
  }
  // The cell takes over the reference that pclPartie adds, and nLiberation = 1 makes Libere give
  // it back.
  SValeurVM Reference(CElementTest& element) {
    SValeurVM valeur;
    valeur.Set(zqReferenceElement, element.pclPartie());
    valeur.nLiberation = 1;
    return valeur;
  }
  SValeurVM Objet(uint16_t wCode, SObjetTest* pst) {
    SValeurVM valeur;
    valeur.Set(wCode, pst);
    if (pst) pst->AddRef();
    return valeur;
  }

  // A code has to stand here for its objects to meet kActions; 36, used further down, keeps the
  // actions that it already has.
  static constexpr uint16_t kCodes[] = {37, 111, 4130, 4132};
  std::vector<SActionsType> m_stAnciennes;
  CXError erreur;
};

TEST_F(Acces, ReferencesAndObjectsBecomeTheirValues) {
  CElementTest element;
  SValeurVM valeur = Reference(element);
  EXPECT_EQ(valeur.pclGetObjet(), &element);
  // A failed read must keep the reference in the cell, so that the same cell can be read again
  // once the element is readable.
  element.bLisible = false;
  EXPECT_FALSE(valeur.bDereference(kVM, &erreur));
  EXPECT_EQ(+valeur.stType.wCode, 0xFE00);
  element.bLisible = true;
  EXPECT_TRUE(valeur.bDereference(kVM, &erreur));
  EXPECT_EQ(valeur.Chaine().Vue(), "abc");
  // Back to the element's own count: replacing the reference by the text released what the cell
  // held.
  EXPECT_EQ(element.nReferences(), 1);
  valeur.Libere(kVM);

  SObjetTest nombre, objet;
  // Two links to follow: objet yields nombre, which has no successor and yields 42. Both counts
  // must be 0 afterwards, so each object passed on the way was released.
  objet.pstValeur = &nombre;
  valeur = Objet(111, &objet);
  EXPECT_TRUE(valeur.bLitElement(kVM, &erreur));
  EXPECT_TRUE(valeur.bDereference(kVM, &erreur));
  EXPECT_EQ(valeur.Contenu<int32_t>(), 42);
  EXPECT_EQ(objet.nReferences, 0);
  EXPECT_EQ(nombre.nReferences, 0);
  // A null object has no value to read: the call fails and leaves the cell empty, with type 0.
  valeur = Objet(111, nullptr);
  EXPECT_FALSE(valeur.bDereference(kVM, &erreur));
  EXPECT_EQ(+valeur.stType.wCode, 0);
}

TEST_F(Acces, PartsAreReadAndWrittenThroughTheirElements) {
  CElementTest element;
  SValeurVM reference = Reference(element), nombre, source;
  CElement* pclMembre = reference.pclGetMembre("x", kVM, &erreur);
  EXPECT_EQ(pclMembre, &element);
  pclMembre->Release();
  source.SetEntier(5);
  // The action is a plain function pointer, so its lambda can't capture the element; a static
  // variable brings it in.
  static CElementTest* s_pclElement;
  s_pclElement = &element;
  // This table has just the one action. The fixture's destructor puts the former table back.
  SetActionsType(
      4130, {.pfnSousElement = [](void*, stIndicesTableau*, CXError*) { return s_pclElement->pclPartie(); }});
  SValeurVM tableau;
  tableau.SetScalaire(4130, &element);
  EXPECT_TRUE(bEcritElementConteneur(tableau, nullptr, source, kVM, &erreur));
  EXPECT_EQ(element.nEcrit, 5);
  // Reading a part replaces the container in its own cell by the part's value, so Libere then
  // frees a text and no longer a container.
  for (SValeurVM* pclConteneur : {&tableau, &reference}) {
    EXPECT_TRUE(bLitElementConteneur(*pclConteneur, nullptr, kVM, &erreur));
    EXPECT_EQ(pclConteneur->Chaine().Vue(), "abc");
    pclConteneur->Libere(kVM);
  }
  EXPECT_EQ(element.nReferences(), 1);

  // A plain number has no parts, members or adapter, and each request reports an error number of
  // its own.
  nombre.SetEntier(5);
  EXPECT_FALSE(bLitElementConteneur(nombre, nullptr, kVM, &erreur));
  EXPECT_EQ(erreur.m_nErreur, 1151u);
  EXPECT_EQ(nombre.pclGetMembre("x", kVM, &erreur), nullptr);
  EXPECT_EQ(erreur.m_nErreur, 1068u);
  EXPECT_EQ(nombre.pclGetAdaptateur(0, kVM, &erreur), nullptr);
  EXPECT_EQ(erreur.m_nErreur, 1132u);
  // The type is a container this time but the pointer is null, which gives 2301 instead of 1132.
  nombre.SetScalaire<void*>(4130, nullptr);
  EXPECT_EQ(nombre.pclGetAdaptateur(0, kVM, &erreur), nullptr);
  EXPECT_EQ(erreur.m_nErreur, 2301u);
}

// Each method records a different non-zero number and returns it, so the number tells which method
// ran and also counts as success.
class COperationTest final : public CCallbackConteneur {
 public:
  explicit COperationTest(CXError* pclErreur) : CCallbackConteneur(nullptr, pclErreur) {}
  int32_t bTableau(CTableau*) override { return nAppel = 1; }
  int32_t bStructure(void*, CDescriptionType*) override { return nAppel = 4; }
  int32_t bListe(CConteneur*) override { return nAppel = 8; }
  void Detruit(uint32_t) override {}
  int32_t bInstanceClasse(CInstanceClasse*) override { return nAppel = 10; }
  int32_t bObjet(CWrapperObjet*) override { return nAppel = 11; }
  int32_t bStructureDynamique(CInstanceStructure*) override { return nAppel = 12; }

  int nAppel = 0;
};

TEST_F(Acces, TheFittingOperationGetsTheContent) {
  CElementTest element;
  SObjetTest objet;
  COperationTest operation(&erreur);
  const auto Applique = [&](const SValeurVM& valeur) {
    operation.nAppel = 0;
    const bool bFaite = bAppliqueOperationConteneur(operation, valeur);
    // Success has to mean that a method was called. The reset above keeps the preceding case from
    // being mistaken for this one.
    EXPECT_EQ(bFaite, operation.nAppel != 0);
    return operation.nAppel;
  };
  SValeurVM reference = Reference(element), nombre;
  EXPECT_EQ(Applique(reference), 8);
  reference.Libere(kVM);
  nombre.SetEntier(5);
  EXPECT_EQ(Applique(nombre), 0);
  struct {
    uint16_t wCode;
    int nAppel;
  } const tabCas[] = {{36, 4}, {37, 10}, {111, 11}, {4130, 1}, {4132, 12}};
  for (const auto& cas : tabCas) EXPECT_EQ(Applique(Objet(cas.wCode, &objet)), cas.nAppel) << cas.wCode;
  objet.bValide = false;
  // The check of the object comes before the dispatch: no method runs, and the error is the one
  // set by pfnVerifie.
  EXPECT_EQ(Applique(Objet(4132, &objet)), 0);
  EXPECT_EQ(erreur.m_nErreur, 2402u);
}

TEST_F(Acces, OnlyLiveObjectsAreDesignated) {
  SObjetTest objet;
  STReferenceObjet stReference;
  EXPECT_TRUE(bCreeInstance(Objet(37, &objet), stReference, "x", kVM, &erreur));
  EXPECT_EQ(stReference.pObjet, &objet);
  SValeurVM nulle, liberee, nombre;
  // The content is read as two halves of 32 bits. Both at 0 mean no object (2401), while a zero
  // pointer with 1 in the upper half, as below, means an instance that was freed (2402).
  nulle.SetScalaire<uint64_t>(4132, 0);
  EXPECT_FALSE(bCreeInstance(nulle, stReference, "x", kVM, &erreur));
  EXPECT_EQ(erreur.m_nErreur, 2401u);
  EXPECT_STREQ(erreur.m_pszInfoDev, "Structure:CreeInstance");
  liberee.SetScalaire<uint64_t>(4132, 1ull << 32);
  EXPECT_FALSE(bCreeInstance(liberee, stReference, "x", kVM, &erreur));
  EXPECT_EQ(erreur.m_nErreur, 2402u);
  nombre.SetEntier(5);
  EXPECT_FALSE(bCreeInstance(nombre, stReference, "x", kVM, &erreur));
  EXPECT_EQ(erreur.m_nErreur, 2403u);
}

TEST_F(Acces, HoldersCarryObjectsAsInterfaces) {
  SObjetTest objet;
  CElementTest element;
  CValeurDynamique porteur;
  SValeurVM instance = Objet(37, &objet), reference = Reference(element), vide;
  EXPECT_TRUE(bValeurVersDynamique(instance, porteur, kVM, &erreur));
  EXPECT_EQ(porteur->m_wCode, 108);
  // One reference belongs to the cell and one to the holder. Giving the holder another content
  // releases its own, hence 1 after the next conversion.
  EXPECT_EQ(objet.nReferences, 2);
  EXPECT_TRUE(bValeurVersDynamique(reference, porteur, kVM, &erreur));
  EXPECT_EQ(objet.nReferences, 1);
  // The element is converted through its value, so the holder receives the text and not the
  // reference.
  EXPECT_EQ(porteur->m_wCode, 19);
  reference.Libere(kVM);
  instance.Libere(kVM);

  EXPECT_TRUE(__bValeurVersDynamique(vide, porteur, &erreur));
  EXPECT_TRUE(porteur.bVide());
  vide.stType.wCode = 53;
  EXPECT_FALSE(__bValeurVersDynamique(vide, porteur, &erreur));
  EXPECT_EQ(erreur.m_nErreur, 1053u);

  // Clears the 1053 left by the conversion above, which would otherwise satisfy the last check by
  // itself.
  erreur.Vide();
  porteur.SetC(83, &porteur, 1);  // no cell can hold a list of values
  EXPECT_FALSE(vide.bSetDepuisDynamique(&porteur, &erreur));
  EXPECT_EQ(erreur.m_nErreur, 1053u);
}

}  // namespace
