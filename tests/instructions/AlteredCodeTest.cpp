// Compiled code is data from disk: whatever a damaged file says, it ends in the engine's errors.

#include <chrono>
#include <mutex>
#include <thread>

#include "support/Damage.h"
#include "support/Machine.h"
#include "support/Programme.h"

namespace {

/// Stops machines that run for too long, as a user would.
class Watchdog {
 public:
  Watchdog() {
    m_thread = std::jthread([this](std::stop_token stop) {
      while (!stop.stop_requested()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        const std::lock_guard lock(m_mutex);
        // The first tick after watch() only counts; later ones ask for the stop, so a machine gets
        // roughly 5 to 10 ms. The request repeats at each tick until the next watch(), so it also
        // reaches a second call made under the same watch.
        if (m_vm && ++m_ticks > 1) m_vm->DemandeEtat(kArret);
      }
    });
  }
  // Once watch(nullptr) has returned, the mutex guarantees that the thread no longer touches the
  // former machine, which may then be destroyed.
  void watch(CVM* vm) {
    const std::lock_guard lock(m_mutex);
    m_vm = vm;
    m_ticks = 0;
  }

 private:
  std::mutex m_mutex;
  CVM* m_vm = nullptr;
  int m_ticks = 0;
  // Declared last and so destroyed first: its destructor requests the stop and joins while the
  // mutex and the pointer still exist.
  std::jthread m_thread;
};

// Undamaged, the loop makes four passes: 216 adds one to i, and 191 jumps to "end" once i < 4 is
// false. On the way r gathers 1 + 2 + 3 + 4 = 10, and m takes r / 3.
void calculates(Programme& p) {
  p.procedure("f").locale("i", 8).locale("r", 12).locale("s", 19).locale("m", 10).locale("t", 19).code(
      [](Code& c) {
        c.ici("again").ligne(1).op(216).variable("i").chaine("ab").lis("s").op(45).ecris("s");
        c.lis("i").reference("r").op(12).lis("r").entier(3).op(48).ecris("m").lis("s").reference("t").op(37);
        c.reference("s").reference("t").op(249).lis("m").lis("t").op(53).op(57).op(70);
        c.op(75).u16(28).u16(0).u32(3).octets("abc").op(246).u8(0).op(127).op(70);
        c.op(162).variable("i").entier(4).op(191).vers("end").saute("again").ici("end").ligne(2);
        c.op(154).variable("i").variable("s").lis("s").lis("m").op(45).renvoie().fin();
      });
}

// Makes three passes. In the last, joins gives "x3" and changes turns s into "x3!" through the
// reference. A returned value has to be stored or popped by 70; the call with false is followed by
// neither.
void calls(Programme& p) {
  p.procedure("f").locale("i", 8).locale("s", 19).code([](Code& c) {
    c.ici("again").op(216).variable("i");
    c.vide()
        .lis("i")
        .chaine("x")
        .appelle("joins", 2)
        .ecris("s")
        .vide()
        .reference("s")
        .appelle("changes", 1, false);
    c.vide().lis("i").appelle("joins", 1).op(70).vide().entier(5).appelle("sums", 1).op(70);
    c.lis("i").entier(3).op(191).vers("end").saute("again").ici("end").lis("s").renvoie().fin();
  });
  // With two arguments, 4 jumps over the default. With one, t becomes "none", so that 1 gives
  // "none1".
  p.procedure("joins").parametre("n", 8).optionnel("t", 19).code([](Code& c) {
    c.op(4).vers("there").chaine("none").op(3).variable("t").ici("there").lis("t").lis("n").op(45).renvoie();
  });
  p.procedure("changes").parametre("t", 19, Procedure::kParReference).code([](Code& c) {
    c.lis("t").chaine("!").op(45).ecris("t").fin();
  });
  // Calls itself for n - 1 and adds n, so 5 gives 15. 193 jumps to "more" unless n is 0, which
  // means that only a start of 0 or more reaches the end.
  p.procedure("sums").parametre("n", 8).code([](Code& c) {
    c.lis("n").entier(0).op(193).vers("more").entier(0).renvoie();
    c.ici("more").vide().lis("n").entier(1).op(135).appelle("sums", 1).lis("n").op(134).renvoie();
  });
}

void fails(Programme& p) {
  p.procedure("f").locale("i", 8).locale("s", 19).code([](Code& c) {
    c.op(30).u8(0).position("handler").chaine("kept").vide().chaine("x").appelle("divides", 1).ecris("s");
    c.saute("end").ici("handler").op(30).u8(4).chaine("caught").ecris("s").op(30).u8(5).ici("end").op(30).u8(
        3);
    c.lis("s").renvoie().fin();
  });
  // The remainder of 1 by 0 fails while "left" is still on the stack. The part behind casErreur()
  // returns s, which was filled from t before the failure.
  p.procedure("divides").parametre("t", 19).locale("s", 19).code([](Code& c) {
    c.lis("t").ecris("s").chaine("left").entier(1).entier(0).op(73).renvoie().casErreur().lis("s").renvoie();
    c.finProcedure().fin();
  });
}

struct Case {
  void (*define)(Programme&);
  int version;
};
// GoogleTest finds this through the argument's type and prints a case as "calls102", for example.
// A further define function needs a branch of its own, or it prints as "fails".
void PrintTo(const Case& c, std::ostream* out) {
  *out << (c.define == calculates ? "calculates" : c.define == calls ? "calls" : "fails") << c.version;
}
class AlteredCode : public testing::TestWithParam<Case> {};
INSTANTIATE_TEST_SUITE_P(Each, AlteredCode,
                         testing::Values(Case{calculates, 500}, Case{calculates, 102}, Case{calls, 500},
                                         Case{calls, 102}, Case{fails, 500}, Case{fails, 102}));

// Runs the whole file once, then loads and calls each altered form. The callback reports false for
// a form that throws and true for one that ran through. What the calls return is not compared,
// since altered code may return anything.
TEST_P(AlteredCode, EndsInErrors) {
  Programme p(GetParam().version);
  GetParam().define(p);
  const std::string file = p.fichier();
  // Only the type is compared, so an error of any number ends the test before the damage starts.
  ASSERT_NE(p.appelle("f").type, Erreur(0).type) << p.machine().erreur().m_nErreur;
  Watchdog watchdog;
  support::damage(file, file.find(p.image("f")), [&](std::string_view bytes) {
    try {
      p.charge(bytes);
      watchdog.watch(&p.machine().vm());
      for (int i = 0; i < 2; ++i) p.appelle("f");  // the second time with what the first has resolved
    } catch (const std::exception&) {              // the loader refuses the file
      watchdog.watch(nullptr);
      return false;
    }
    watchdog.watch(nullptr);
    return true;
  });
}

/// Each instruction on cells and operands that no compiler would give it.
TEST(AlteredInstructions, TakeAnyCellsAndOperands) {
  const std::function<void(Code&)> cells[] = {
      [](Code&) {},
      [](Code& c) { c.entier(-1); },
      [](Code& c) { c.chaine("a").chaine("b").chaine("c").chaine("d"); },
      [](Code& c) { c.reference("i").reference("s").reference("s"); },
      [](Code& c) { c.chaine("a").reference("s").chaine("b").entier(1); },
      [](Code& c) { c.vide().chaine("a").entier(2).entier(1).reference("i").entier(1); },
  };
  Watchdog watchdog;
  for (const int version : {102, 500}) {
    for (int opcode = 0; opcode < 256; ++opcode) {
      for (const auto& pushes : cells) {
        for (const int operand : {0, 1, 2, 255}) {
          Programme p(version);
          p.procedure("f").locale("i", 8).locale("s", 19).code([&](Code& c) {
            pushes(c);
            // Operands wider than a byte read on into the filler: a 16-bit one becomes 0, 1 or 2
            // before zeros, and 65535 when every byte is 255.
            c.op(opcode).u8(operand).octets(std::string(40, operand == 255 ? operand : 0)).renvoie();
          });
          SCOPED_TRACE(opcode);
          watchdog.watch(&p.machine().vm());
          for (int i = 0; i < 2; ++i) p.appelle("f");
          // The watchdog outlives p here, so it must let go of the machine before the iteration
          // destroys it.
          watchdog.watch(nullptr);
          // Any result will do, but the stack has to be back at its base, also after a call that
          // failed.
          EXPECT_EQ(p.machine().vm().pSommet(), p.machine().vm().m_pBase) << opcode;
        }
      }
    }
  }
}

/// The loader refuses a type, or its variables can be read and written.
TEST(AlteredVariables, HaveAnyType) {
  for (const int version : {102, 500}) {
    // From 256 on, the types 0 to 255 come again with the null mark 0x100: 264 is 0x108, the null
    // integer.
    for (int type = 0; type < 512; ++type) {
      Programme p(version);
      // The handler's position is also where the code arrives by itself, so the steps after "next"
      // follow whether or not x could be copied to y.
      p.procedure("f").locale("x", type).locale("y", type).locale("s", 19).code([](Code& c) {
        c.op(30).u8(0).position("next").lis("x").ecris("y").ici("next").op(30).u8(4).op(30).u8(5);
        c.op(216)
            .variable("x")
            .reference("x")
            .op(38)
            .lis("x")
            .ecris("s")
            .chaine("7")
            .ecris("x")
            .lis("x")
            .renvoie();
      });
      // g, h and i repeat single steps on fresh variables, which a failure early in f would
      // otherwise keep from running.
      p.procedure("g").locale("x", type).code([](Code& c) { c.op(216).variable("x").lis("x").renvoie(); });
      p.procedure("h").locale("x", type).code([](Code& c) { c.chaine("7").ecris("x").lis("x").renvoie(); });
      p.procedure("i").locale("x", type).code(
          [](Code& c) { c.reference("x").op(36).lis("x").op(45).renvoie(); });
      for (const char* const name : {"f", "g", "h", "i"}) {
        try {
          p.appelle(name);
        } catch (const std::exception&) {
        }
      }
    }
  }
}

}  // namespace
