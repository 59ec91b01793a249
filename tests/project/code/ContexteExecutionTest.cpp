/*
 * Checks the execution context of one procedure without running its main code: the tests set the
 * position in the code by hand and ask the context where it would go on. They cover saved loops,
 * resuming after an error, the jump to error and exception cases, and handlers declared in the
 * code. Where arguments and global variables are bound, the values and their number are first
 * pushed on the stack of the machine. Frame ties each context to a machine of its own and expects
 * the program to hold a procedure "f".
 */
#include "project/code/ContexteExecution.h"

#include "elements/Variable.h"
#include "interpreter/VM.h"
#include "interpreter/errors/Traitement.h"
#include "project/code/CacheCode.h"
#include "support/Machine.h"
#include "support/Programme.h"

namespace {

/// A frame of the procedure f, on a machine of its own.
struct Frame {
  // The answer is dropped, so the code of "f" must be valid: the next line uses the context
  // without a check.
  explicit Frame(Programme& p) {
    vm->AddRef();
    static_cast<void>(nCreeContexteExecution(&p.bloc("f"), &frame, nullptr));
    frame->m_pclVM = vm;
  }
  // The context points to the machine and so has to be released before it.
  ~Frame() {
    frame->Release();
    vm->Release();
  }
  Frame(const Frame&) = delete;
  CContexteExecution* operator->() const { return frame; }
  // Positions are compared as offsets from the start of the code.
  uint32_t position() const { return frame->m_pPosition - frame->m_pDebutCode; }
  void go(uint32_t position) const { frame->m_pPosition = frame->m_pDebutCode + position; }

  CVM* vm = new CVM({});
  CContexteExecution* frame = nullptr;
};

TEST(Frame, KeepsTheBlocksOfEnclosingLoops) {
  Programme p;
  p.procedure("f").code([](Code& c) { c.vide().fin(); });
  const Frame frame(p);
  stParcours loop = {};
  loop.nCompteur = 7;
  // Taking from an empty stack gives false and leaves the block passed in as it was.
  EXPECT_FALSE(frame->bDepileSauvegarde(loop));
  EXPECT_EQ(loop.nCompteur, 7);
  for (loop.nCompteur = 1; loop.nCompteur <= 2; ++loop.nCompteur) frame->EmpileSauvegarde(loop);
  EXPECT_EQ(frame->pstSauvegarde(0)->nCompteur, 2);
  EXPECT_EQ(frame->pstSauvegarde(1)->nCompteur, 1);
  EXPECT_EQ(frame->pstSauvegarde(2), nullptr);
  // The result tells whether another saved block is left, not whether one was taken. After 1 and 2
  // were saved, this call brings back 2 and gives true; the next brings back 1 and gives false.
  EXPECT_TRUE(frame->bDepileSauvegarde(loop));
  EXPECT_FALSE(frame->bDepileSauvegarde(loop));
  EXPECT_EQ(loop.nCompteur, 1);
}

TEST(Frame, ResumesInTheInnermostProtectedBlock) {
  Programme p;
  // The key matters: code with the default key counts as a procedure, which goes to its end after
  // an error instead of giving 0.
  p.procedure("f").cle(1, 0).code([](Code& c) { c.octets(std::string(20, 8)).fin(); });
  const Frame frame(p);
  EXPECT_EQ(frame->nReprendApresErreur(), 0u);
  ASSERT_TRUE(frame->SauveBlocCourant(5, 1, false));
  // Saved between the two protected blocks, so the inner one notes a depth of 1.
  frame->EmpileSauvegarde({});
  ASSERT_TRUE(frame->SauveBlocCourant(9, 2, false));
  // The code has 20 filling bytes and an end, at positions 0 to 20. Position 21 lies behind it and
  // is refused, and the block 2 stays the current one.
  EXPECT_FALSE(frame->SauveBlocCourant(21, 3, false));
  EXPECT_EQ(frame->BlocCourant().nSauvegardes, 1u);
  // Goes to the position of the innermost block and uses it up, so that a further error inside the
  // same block does not lead there again.
  EXPECT_EQ(frame->nReprendApresErreur(), 0x8102u);
  EXPECT_EQ(frame.position(), 9u);
  EXPECT_EQ(frame->nReprendApresErreur(), 0u);  // once

  // The outer one protects again when the inner one has ended.
  EXPECT_EQ(frame->nRestaureBlocCourant(), 2u);
  EXPECT_EQ(frame->nReprendApresErreur(), 0x8102u);
  EXPECT_EQ(frame.position(), 5u);
  EXPECT_EQ(frame->nRestaureBlocCourant(), 1u);
  EXPECT_EQ(frame->nRestaureBlocCourant(), 0u);

  // With no protected block left, a position set for the error case is used, and the different
  // result tells the two ways apart.
  frame->Reprise(CContexteExecution::kCasErreur).pPosition = frame->m_pDebutCode + 12;
  EXPECT_EQ(frame->nReprendApresErreur(), 0x8103u);
  EXPECT_EQ(frame.position(), 12u);
}

TEST(Frame, IsNotKeptForCodeThatIsGone) {
  Programme p;
  p.procedure("f").code([](Code& c) { c.vide().fin(); });
  { const Frame first(p); }
  // The module exists only once a frame has been made, which is why the first one comes before
  // this. The flag is set so that the removal of the block is the reason for not keeping the
  // frame.
  p.bloc("f").pclModule.load()->m_bContextesSimples = true;
  const Frame frame(p);
  p.contexte().m_clCode.RetireBloc(p.bloc("f"));
  EXPECT_FALSE(frame->bGarde());
}

TEST(Frame, GoesToTheCasesOfItsCode) {
  Programme plain, p;
  plain.procedure("f").code([](Code& c) { c.vide().vide().fin(); });
  p.procedure("f").code([](Code& c) {
    c.ligne(1)
        .vide()
        .ligne(2)
        .vide()
        .renvoie()
        .casErreur()
        .vide()
        .casException()
        .vide()
        .finProcedure()
        .vide()
        .fin();
  });
  const Frame without(plain), frame(p);
  EXPECT_FALSE(without->bVaAuDeuxiemeTraitement());
  EXPECT_FALSE(without->bVaAuTroisiemeTraitement());
  EXPECT_EQ(without->nReprendApresErreur(), 0x8104u);  // a procedure: it ends
  EXPECT_EQ(without.position(), 2u);

  EXPECT_TRUE(frame->bVaAuDeuxiemeTraitement());
  EXPECT_EQ(frame.position(), 3u);
  EXPECT_TRUE(frame->bVaAuTroisiemeTraitement());
  EXPECT_EQ(frame.position(), 4u);
  frame->VaAuPremierTraitement(kSortieException);
  EXPECT_EQ(frame.position(), 5u);
  EXPECT_EQ(frame->m_eSortie, kSortieException);
  frame->VaAuPremierTraitement(kRenvoieApresErreur);  // without a handler that has a value
  EXPECT_EQ(frame->m_eSortie, kSortieNormale);

  EXPECT_TRUE(frame->bVaALigne(2));
  EXPECT_EQ(frame.position(), 1u);
  EXPECT_FALSE(frame->bVaALigne(3));
  EXPECT_EQ(frame->nGetLigneCourante(false), 2);
  EXPECT_EQ(frame->nGetLigneCourante(true), 1);
  frame.go(6);
  EXPECT_EQ(frame->nGetLigneCourante(false), 0xFFFF);
}

TEST(Frame, TellsComponentModulesAboutItsCode) {
  Programme p(500, "Fen.kvw");
  p.procedure("f").code([](Code& c) { c.ligne(4).vide().vide().fin(); });
  const Frame frame(p);
  frame.frame->m_pPosition += 1;
  const auto text = [&](uint32_t question) {
    // Some questions are answered with a number and others with an address in the same integer
    // type, so the caller has to know which one to convert.
    return reinterpret_cast<const char*>(frame->nGetInfo(question));
  };
  EXPECT_STREQ(text(1), "f");
  EXPECT_STREQ(text(2), "Fen.kvw.f");
  EXPECT_EQ(frame->nGetInfo(3), 4u);
  EXPECT_STREQ(text(4), "Fen.kvw.PROCEDURE.f");
  EXPECT_EQ(frame->nGetInfo(6) >> 16, 29u);
  EXPECT_EQ(reinterpret_cast<const SCleCode*>(frame->nGetInfo(7))->nCode, frame->nGetInfo(6));
  EXPECT_EQ(frame->nGetInfo(8), 0u);
}

TEST(Frame, RemembersTheElementsFoundLast) {
  Programme p;
  p.procedure("f").code([](Code& c) { c.vide().fin(); });
  CElement* const element = new (std::nothrow) CVariable;
  {
    const Frame frame(p);
    // Ten entries fit. With the keys 0 to 9 in place, looking up 0 makes it the latest, so key 10
    // pushes out 1 and not 0.
    for (uint32_t key = 0; key < 11; ++key) {
      frame->AjouteCacheNom("Élément", key, element);
      if (key == 9) {
        EXPECT_EQ(frame->pclChercheCacheNom("ÉLÉMENT", 0), element);  // now the latest
      }
    }
    EXPECT_EQ(frame->pclChercheCacheNom("Élément", 1), nullptr);
    EXPECT_EQ(frame->pclChercheCacheNom("Autre", 0), nullptr);
    EXPECT_EQ(frame->pclChercheCacheNom("Élément", 0), element);
    // 13 references are held: the test's own, ten of the cache and one for each of the two lookups
    // that found the element. The two releases give 12 and 11, together 23. The cache gives up its
    // ten with the frame, which leaves one for the last release.
    EXPECT_EQ(element->Release() + element->Release(), 2 * 10 + 3);
  }
  EXPECT_EQ(element->Release(), 0);
}

/// Two named handlers, one of them for a built-in function, then an instruction.
void Declares(Code& c) {
  // The first instruction stands before the declarations, so that position 0 has none and position
  // 1 starts the list.
  c.vide().op(131).u8(1).bloc([](Code& b) { b.u32(5).texte("Début").vide().fin(); });
  c.op(131).u8(2).bloc([](Code& b) { b.u8(3).u16(500).u8(2).vide().fin(); });
  c.op(131).u8(1).bloc([](Code& b) { b.u32(6).texte("Fin").vide().fin(); });
  c.ici("after").renvoie();
}

TEST(Frame, AsksTheFirstOfTheHandlersThatTheCodeDeclares) {
  for (const int version : {300, 500}) {
    Programme p(version);
    p.procedure("f").code(Declares);
    const Frame frame(p);
    FileTraitements saved;
    // The result is 1 when there is no declaration at the position, 2 when some were read and 0 on
    // an error. After reading, the position is at the instruction behind them.
    EXPECT_EQ(frame->nLitDeclarationsTraitements(saved), 1);
    frame.go(1);
    EXPECT_EQ(frame->nLitDeclarationsTraitements(saved), 2);
    EXPECT_EQ(*frame->m_pPosition, 5);

    IExecutionTraitement* found = nullptr;
    // Only the first handler in the queue is asked. "fin" is declared too but stands further back,
    // so the answer is 1; "DEBUT" matches, gives 0 and is taken from the queue, which leaves the
    // handler for function 500 in front. With an empty queue the answer is 2.
    EXPECT_EQ(frame->nChercheTraitement("fin", &found), 1);
    EXPECT_EQ(frame->nChercheTraitement("DEBUT", &found), 0);
    EXPECT_STREQ(found->pszGetNom(), "Début");
    EXPECT_FALSE(frame->pclPremierTraitement()->bCorrespond(3, 501));
    EXPECT_TRUE(frame->pclPremierTraitement()->bCorrespond(3, 500));

    // Handlers of an inner instruction take their place meanwhile.
    frame.go(1);
    // The queue of before goes into "saved" and the new one starts with all three handlers.
    // RestaureTraitements brings back the old one, from which "Début" had already been taken.
    EXPECT_EQ(frame->nLitDeclarationsTraitements(saved), 2);
    EXPECT_TRUE(frame->pclPremierTraitement()->bCorrespond("début"));
    frame->RestaureTraitements(saved);
    EXPECT_TRUE(frame->pclPremierTraitement()->bCorrespond(3, 500));

    IReferenceTraitement* const taken = frame->pclDepileTraitement();
    // The caller gets the reference of the queue along with the handler, so a single release ends
    // it.
    EXPECT_EQ(taken->Release(), 0);
    EXPECT_EQ(frame->pclDepileTraitement()->Release(), 0);
    EXPECT_EQ(frame->pclDepileTraitement(), nullptr);
    EXPECT_EQ(frame->nChercheTraitement("fin", &found), 2);
  }
}

TEST(Frame, RefusesHandlersThatItDoesNotKnow) {
  Programme p;
  // The first declaration has the unknown kind 3. The second has a known kind but a length of
  // 1000, far behind the end of the code. The first takes 1 + 1 + 4 + 1 bytes, so the second
  // begins at 7.
  p.procedure("f").code([](Code& c) { c.op(131).u8(3).u32(1).fin().op(131).u8(1).u32(1000).fin(); });
  const Frame frame(p);
  FileTraitements saved;
  EXPECT_EQ(frame->nLitDeclarationsTraitements(saved), 0);
  EXPECT_EQ(frame->pclVM()->m_clErreur.m_nErreur, 1050u);
  frame.go(7);
  EXPECT_EQ(frame->nLitDeclarationsTraitements(saved), 0);
  EXPECT_EQ(frame->pclVM()->m_clErreur.m_nErreur, 1004u);
}

/// What a call with these arguments gives the procedure f; an empty one counts as not passed.
std::string Bound(int kind, const std::vector<Valeur>& arguments) {
  Programme p;
  p.procedure("f")
      .cle(1, 0)
      .genre(kind)
      .parametre("a", 8)
      .optionnel("b", 8)
      .optionnel("c", 8)
      .locale("x", 8)
      .code([](Code& c) { c.vide().fin(); });
  const Frame frame(p);
  if (!frame.vm->__bReservePile()) return "no stack";
  const auto push = [&](const Valeur& value) {
    value.EcritDans(*frame.vm->pSommet());
    frame.vm->Empile();
  };
  for (const Valeur& argument : arguments) push(argument);
  // The number of arguments lies on top of the arguments themselves, and so one more value than
  // was passed is taken off at the end.
  push(static_cast<int>(arguments.size()));
  std::string result;
  if (frame->bPrepareAppel(arguments.size(), false, false)) {
    // Lists the variables in the order a, b, c, x and then whether b and c were passed. A skipped
    // optional one holds 0, and only the mark "-" tells it from a 0 that was passed.
    for (uint32_t i = 0; i < frame->nNombre(); ++i) result += std::to_string(frame->Locale<int32_t>(i)) + ' ';
    result += frame->m_tabNonPasses[0] ? "-" : "b";
    result += frame->m_tabNonPasses[1] ? "-" : "c";
  } else {
    result = std::to_string(frame.vm->m_clErreur.m_nErreur) + ' ' + frame.vm->m_clErreur.m_pszMessage;
  }
  frame.vm->Depile(arguments.size() + 1);
  return result;
}

TEST(Frame, TakesItsArguments) {
  const Valeur none;
  EXPECT_EQ(Bound(0, {1}), "1 0 0 0 --");
  EXPECT_EQ(Bound(0, {1, 2}), "1 2 0 0 b-");
  EXPECT_EQ(Bound(0, {1, none, 3}), "1 0 3 0 -c");
  EXPECT_EQ(Bound(0, {none}), "1083 Le paramètre 1 est obligatoire et n'a pas été passé.");
  // Kind 4 accepts more arguments than the three declared ones, but none of the additional ones
  // may be left empty.
  EXPECT_EQ(Bound(4, {1, 2, 3, none}), "1083 Le paramètre 4 est obligatoire et n'a pas été passé.");
  EXPECT_THAT(Bound(0, {}), testing::StartsWith("1079 "));
  EXPECT_THAT(Bound(0, {1, Valeur(26, "20240101")}),
              testing::StartsWith("1021 Le paramètre 2 n'est pas valide.\r\n"));
}

TEST(Frame, DeclaresGlobalsOnce) {
  Programme p;
  p.procedure("f").cle(1, 0).secondaire("total", 8).secondaire("nom", 19).code([](Code& c) {
    c.vide().fin();
  });
  const Frame first(p), second(p);
  // Both frames have to work on the same machine for this. The machine made for the second one is
  // still released by its Frame.
  second->m_pclVM = first.vm;
  ASSERT_TRUE(first.vm->__bReservePile());
  // The number of arguments is expected on the stack even when it is 0.
  first.vm->EmpileScalaire(8, 0);
  EXPECT_TRUE(first->bPrepareAppel(0, false, false));
  CTableVariables& globals = *first->pclTableGlobales();
  globals.Locale<int32_t>(0) = 5;
  // The second frame declares the same names again: it must find the two variables that exist,
  // neither adding more nor setting the 5 back to its initial value.
  EXPECT_TRUE(second->bPrepareAppel(0, false, false));
  EXPECT_EQ(globals.nNombre(), 2u);
  EXPECT_EQ(globals.Locale<int32_t>(0), 5);
}

TEST(Frame, LendsItsVariablesToDeclaredHandlers) {
  Programme p;
  p.procedure("f").parametre("n", 8).code([](Code& c) {
    // The handler adds 1 to variable 0, which is "n" of the surrounding procedure. It has no
    // variables of its own.
    c.op(131).u8(1).bloc([](Code& b) { b.u32(0).texte("Clic").op(162).u16(0).entier(1).op(134).renvoie(); });
    c.vide().renvoie();
  });
  const Frame frame(p);
  CVM& vm = *frame.vm;
  ASSERT_TRUE(vm.__bReservePile());
  vm.EmpileScalaire(8, 41);
  vm.EmpileScalaire(8, 1);
  ASSERT_TRUE(frame->bPrepareAppel(1, false, false));
  FileTraitements saved;
  ASSERT_EQ(frame->nLitDeclarationsTraitements(saved), 2);
  IExecutionTraitement* handler = nullptr;
  ASSERT_EQ(frame->nChercheTraitement("clic", &handler), 0);
  SValeurVM result;
  // With 41 passed for "n" the handler gives 41 + 1 = 42, and the variable itself keeps its 41, as
  // the sum is only returned.
  EXPECT_NE(handler->nExecute(&result), 0);
  EXPECT_EQ(Valeur(result), 42);
  EXPECT_EQ(frame->Locale<int32_t>(0), 41);
}

}  // namespace
