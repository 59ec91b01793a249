/*
 * Builds images of compiled procedures, has CModuleCode parse them and checks what it makes of
 * them. Module keeps the bytes, the error and the parsed code together, and Image() supplies one
 * procedure rich enough to reach the parser's different tables. The tests read that procedure in
 * several format versions, spoil chosen fields or whole stretches of it, and then use the parsed
 * code to count parameters, find lines and set breakpoints. A refused image has to be left exactly
 * as it was given.
 */
#include "project/code/ModuleCode.h"

#include "foundation/errors/Error.h"
#include "support/Damage.h"
#include "support/Programme.h"

namespace {

/// A module over its own copy of an image.
struct Module {
  explicit Module(std::string_view bytes) : image(bytes.begin(), bytes.end()) {
    loaded = code->bAnalyseEntete(image.data(), image.size(), nullptr, &error);
  }
  // Runs before the members are destroyed, so the code is released while the image it was parsed
  // from still exists.
  ~Module() { code->Release(); }
  CModuleCode* operator->() const { return code; }

  std::vector<uint8_t> image;
  CXError error;
  // Created before the constructor's body runs, which needs it. The key {1, 2} differs from the
  // one in Image(), so a test that reads the key back sees that parsing took it from the image.
  CModuleCode* code = new CModuleCode({1, 2}, nullptr);
  bool loaded;
};

/// A procedure that has a bit of everything.
std::string Image(int version) {
  Programme p(version, "Fenêtre.kvw");
  p.procedure("Calcule")
      .cle(0x1234567890, 29 << 16 | 7)
      .parametre("n", 8)
      .optionnel("texte", 19, Procedure::kParReference)
      .locale("octet", 2)
      .locale("réel", 12)
      .secondaire("total", 10)
      .referenceExterne(6, "Client")
      .code([](Code& c) {
        c.ligne(3).lis("n").ligne(5).chaine("bonjour").renvoie();
        c.ligne(8).casErreur().chaine("erreur").ligne(9).finProcedure().fin();
      });
  return p.image("Calcule");
}

TEST(CodeModule, ReadsAllLayouts) {
  for (const int version : {101, 299, 300, 399, 400, 402, 500}) {
    SCOPED_TRACE(version);
    const Module module(Image(version));
    ASSERT_TRUE(module.loaded);
    EXPECT_EQ(module->stCle(), (SCleCode{0x1234567890, 29 << 16 | 7}));
    EXPECT_EQ(module->nProprietaire(), 0x1234567890u);
    EXPECT_STREQ(module->pszNomModule(), "Fenêtre.kvw");
    EXPECT_STREQ(module->pszNomModuleCourt(), "Fenêtre");
    EXPECT_STREQ(module->pszNomElement(), "Calcule");
    EXPECT_STREQ(module->pszNomAffiche(), "Fenêtre.kvw.Calcule");
    EXPECT_EQ(module->nTraitement(1) != 0, version >= 300);

    // One required and one optional parameter give the range 1 to 2.
    EXPECT_EQ(module->nParametresMinimum(), 1);
    EXPECT_EQ(module->nParametresMaximum(), 2);
    std::string locals;
    for (const STDescripteurVariable& local : module->stLocales()) {
      locals += std::string(local.pszNom) + ':' + std::to_string(local.wType) + '@' +
                std::to_string(local.nPlace) + ' ';
    }
    // Each entry reads name:type@place. Both parameters report place 0, while the real locals lie
    // at 4 and 8 and the placed part ends at 16.
    EXPECT_EQ(locals, "n:8@0 texte:19@0 octet:2@4 réel:12@8 ");
    EXPECT_EQ(module->stLocales().nTaillePlacees, 16u);
    EXPECT_EQ(module->stLocales().nTaille, 20u);
    EXPECT_STREQ(module->pstParametre(1)->pszNom, "texte");
    EXPECT_EQ(module->pstParametre(1)->nDrapeaux, DD_PAR_REFERENCE | DD_CONTENU);
    EXPECT_EQ(module->pstParametre(2), nullptr);
    EXPECT_STREQ(module->stGlobales().begin()->pszNom, "total");

    // The text constant of the code and the operand of the reference are links.
    uint64_t link = 0;
    // The text instruction starts at position 3, so its link follows at 4. Links are four bytes
    // wide before version 400 and eight from then on; link starts at 0 so that the short copy
    // leaves its upper half clear.
    std::memcpy(&link, module->pCode() + 4, version < 400 ? 4 : 8);
    EXPECT_STREQ(module->pszTexte(link), "bonjour");
    const uint8_t* const reference = module->pReferenceExterne(0, version < 400 ? 12 : 20);
    ASSERT_NE(reference, nullptr);
    std::memcpy(&link, reference + 4, 4);
    EXPECT_STREQ(module->pszTexte(link), "Client");
    // The procedure has a single external reference and no element reference, so index 1 of the
    // first list and index 0 of the second are already past the end.
    EXPECT_EQ(module->pReferenceExterne(1, 12), nullptr);
    EXPECT_EQ(module->pReferenceElement(0, 20), nullptr);
  }
}

TEST(CodeModule, RefusesWhatDoesNotFit) {
  const std::string valid = Image(500);
  const auto number = [&](size_t at) {
    uint32_t value;
    std::memcpy(&value, &valid[at], 4);
    return value;
  };
  // The length of the code is stored two bytes into it, and the trailer follows directly: code at
  // 100 with a length of 50 would put the trailer at 150.
  const uint32_t code = number(4), links = number(12), trailer = code + number(code + 2);
  // Each case overwrites the given number of bytes at one place with the low end of its value. For
  // example 0x0102 at trailer + 14 stores 2 and then 1, which asks for at least two parameters but
  // allows only one.
  const struct {
    const char* what;
    size_t at;
    uint32_t value;
    size_t bytes;
  } cases[] = {
      {"magic number", 0, 0x0CB2, 2},
      {"version below 100", 2, 99, 2},
      {"version above 500", 2, 501, 2},
      {"code outside", 4, uint32_t(valid.size()), 4},
      {"name mark outside", 24, 0xFFFFFFFF, 4},
      {"no name mark", 24, 0, 4},
      {"reserved section without mark", 8, 2, 4},
      {"lines without mark", 16, 2, 4},
      {"references without mark", 20, 2, 4},
      {"element references without mark", 56, 2, 4},
      {"error case outside the code", 64, number(code + 2), 4},
      {"code longer than the image", code + 2, uint32_t(valid.size()), 4},
      {"code shorter than its header", code + 2, 5, 4},
      {"more locals than there are", trailer + 2, 500, 2},
      {"fewer parameters at most than at least", trailer + 14, 0x0102, 2},
      {"parameter beyond the last", trailer + 15, 1, 1},
      {"link outside", links + 4, 0xFFFFFFF0, 4},
      {"text longer than the image", links + 2, 0xFFFF, 2},
  };
  for (const auto& test : cases) {
    std::string image = valid;
    std::memcpy(&image[test.at], &test.value, test.bytes);
    const Module module(image);
    EXPECT_FALSE(module.loaded) << test.what;
    EXPECT_EQ(module.error.m_nErreur, 1004u) << test.what;
    EXPECT_STREQ(module.error.m_pszInfoDev, "Le module n'a pas le bon format") << test.what;
    // Whatever parsing had altered before it gave up must have been put back.
    EXPECT_EQ(std::string(module.image.begin(), module.image.end()), image) << test.what;
  }
}

TEST(CodeModule, RefusesLinksThatLeadInCircles) {
  std::string image = Image(500);
  uint32_t links, first;
  std::memcpy(&links, &image[12], 4);
  std::memcpy(&first, &image[links + 4], 4);
  // The first link leads to a place that now holds its own position, so following the chain would
  // come back to the same spot without end. Parsing has to notice this and still restore the
  // image.
  std::memcpy(&image[first], &first, 4);
  const Module module(image);
  EXPECT_FALSE(module.loaded);
  EXPECT_EQ(std::string(module.image.begin(), module.image.end()), image);
}

TEST(CodeModule, SurvivesDamage) {
  for (const int version : {299, 500}) {
    support::damage(Image(version), 4, [](std::string_view bytes) {
      const Module module(bytes);
      if (!module.loaded) return module->nVersion() != 0;
      // Takes the length of the texts instead of just fetching the pointers, so that a damaged
      // link that got through is really followed.
      size_t read = strlen(module->pszNomAffiche()) + strlen(module->pszNomModule());
      for (const auto* list : {&module->stLocales(), &module->stGlobales()}) {
        for (const STDescripteurVariable& variable : *list) read += strlen(variable.pszNom);
      }
      for (uint32_t i = 0; i < module->nReferencesExternes(); ++i) {
        if (const uint8_t* const entry = module->pReferenceExterne(i, 20)) {
          uint64_t link;
          std::memcpy(&link, entry + 4, 8);
          read += strlen(module->pszTexte(link));
        }
      }
      // Setting and removing stops walks the line table and writes into the code, both of which
      // may rest on damaged bytes.
      for (int line = 0; line < 10; ++line) module.code->nPoseArret(line, 1, 0);
      module.code->EnleveArrets(1);
      // The total read is held to a multiple of the image size, so a damaged count that makes
      // lists or texts run on shows up here.
      EXPECT_LE(read + module->nTailleCode(), 100 * bytes.size());
      return true;
    });
  }
}

TEST(CodeModule, CountsParameters) {
  // Builds a procedure with the given range of parameters, the first ones required and the rest
  // optional, and checks a call that passes some number of them. The answer is empty if the call
  // is accepted, otherwise the error number and message.
  const auto errorOf = [](int kind, int least, int most, int passed, bool free = false) {
    Programme p(500, "Module");
    Procedure& procedure = p.procedure("Élément").genre(kind);
    for (int i = 0; i < most; ++i) {
      const std::string name(1, 'a' + i);
      i < least ? procedure.parametre(name, 8) : procedure.optionnel(name, 8);
    }
    procedure.code([](Code& c) { c.vide().renvoie(); });
    const Module module(p.image("Élément"));
    CXError error;
    const bool accepted = module->bVerifieNbParametres(passed, free, true, &error);
    EXPECT_EQ(accepted, !error.bErreur());
    return error.bErreur() ? std::to_string(error.m_nErreur) + ' ' + error.m_pszMessage : "";
  };
  // Joined into one text so that a single refusal shows. Kind 4 takes three arguments although its
  // range ends at two, and the free flag lifts the upper limit for kind 0 as well.
  EXPECT_EQ(errorOf(0, 1, 2, 1) + errorOf(0, 1, 2, 2) + errorOf(4, 1, 2, 3) + errorOf(0, 1, 2, 3, true), "");
  EXPECT_EQ(errorOf(0, 2, 2, 1), "1003 La procédure 'Élément' attend 2 paramètre(s) et en a reçu 1.");
  EXPECT_EQ(errorOf(0, 1, 2, 3),
            "1079 La procédure 'Élément' attend entre 1 et 2 paramètres et en a reçu 3.");
  // For kind 43 the message names the module instead of the procedure, and the error numbers
  // differ too.
  EXPECT_EQ(errorOf(43, 0, 0, 1), "1002 L'élément 'Module' attend 0 paramètre(s) et en a reçu 1.");
  EXPECT_EQ(errorOf(43, 0, 1, 2), "1077 L'élément 'Module' attend entre 0 et 1 paramètres et en a reçu 2.");
  EXPECT_EQ(errorOf(139, 1, 1, 0),
            "1064 Le traitement de 'Module' attend 1 paramètre(s) et en a reçu 0.\r\n"
            "Les paramètres ont peut-être changé depuis que l'appel a été compilé.");
}

TEST(CodeModule, FindsLines) {
  const Module module(Image(500));
  // Line 3 at 0, line 5 at 3, line 8 at 13, line 9 at 22.
  std::string lines;
  for (const uint32_t position : {0, 2, 3, 12, 13, 22})
    lines += std::to_string(module->nGetLigne(position)) + ' ';
  EXPECT_EQ(lines, "3 3 5 5 8 9 ");
  EXPECT_EQ(module->nGetPositionLigne(4), 3u);
  EXPECT_EQ(module->nGetPositionLigne(10), ~0u);
}

TEST(CodeModule, KeepsTheCodeUnderBreakpoints) {
  const Module module(Image(500));
  uint8_t* const code = module->pCode();
  EXPECT_EQ(module.code->nPoseArret(10, 1, 0), -1);
  // Answers with the line really used: 4 moves on to 5, whose first instruction is at position 3.
  // The second argument tells the owners of stops apart, so 1 and 2 can both hold the same place.
  EXPECT_EQ(module.code->nPoseArret(4, 1, 77), 5);
  EXPECT_EQ(module.code->nPoseArret(5, 2, 0), 5);
  EXPECT_EQ(code[3], 76);
  STPointArret stop;
  ASSERT_TRUE(module.code->bLitArret(3, 1, stop));
  EXPECT_EQ(stop.nOpcode, 224u);
  EXPECT_EQ(stop.nMot, 77u);

  // An instruction that rewrites itself changes what will be put back.
  module.code->SetOpcode(3, 10);
  module.code->EnleveArretLigne(5, 1);
  // Owner 2 still holds the place, so the stop stays in the code. When the last owner leaves, the
  // opcode put back is 10, set in the meantime, and not the 224 that was there at first.
  EXPECT_EQ(code[3], 76);
  module.code->EnleveArrets(2);
  EXPECT_EQ(code[3], 10);

  // One that is to be reached once goes when it is, but not the lasting one of somebody else.
  EXPECT_EQ(module.code->nPoseArretTemporaire(5, 1), 3);
  module.code->nPoseArret(5, 2, 0);
  module.code->ArretAtteint(3, 1);
  EXPECT_EQ(code[3], 76);
  module.code->EnleveArrets(2);
  EXPECT_EQ(code[3], 10);
}

}  // namespace
