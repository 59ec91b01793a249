// Compiled programs beside the same ones in Lua: a counted loop, recursion, appends to a text.

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <ctime>
#include <sstream>

#include "interpreter/threads/ContexteThread.h"
#include "support/Machine.h"
#include "support/Programme.h"

namespace {

// Times procedures assembled instruction by instruction against Lua texts for the same tasks.
// define puts the procedures into a Programme, main runs each one kRounds times and keeps the
// shortest time, and lua does likewise with an external interpreter. Both sides count processor
// time, so waiting stays out of the ratio; above 1 the engine is the slower one. A test that fails
// in the engine prints its error and is not run in Lua.
constexpr int kRounds = 5;

struct Test {
  const char* name;
  const char* procedure;
  std::vector<Valeur> arguments;
  const char* lua;
};
// The second field must name a procedure from define, and the Lua text must do the same work, or
// the ratio means nothing. fib(32) makes 7,049,155 calls to reach 2,178,309.
const Test kTests[] = {
    {"50,000,000 additions", "count", {50000000}, "local i = 0 while i < 50000000 do i = i + 1 end"},
    {"fib(32)",
     "fib",
     {32},
     "local function fib(n) if n < 2 then return n end return fib(n - 1) + fib(n - 2) end fib(32)"},
    {"100,000 appends",
     "append",
     {100000},
     "local s, i = '', 0 while i < 100000 do s = s .. 'x' i = i + 1 end"},
};

void define(Programme& p) {
  p.procedure("count").parametre("n", 8).locale("i", 8).code([](Code& c) {
    // The label end is named here before ici places it further on, while again is already placed
    // when saute names it.
    c.ici("again").op(162).variable("i").op(162).variable("n").op(191).vers("end");
    c.op(162)
        .variable("i")
        .entier(1)
        .op(134)
        .ecris("i")
        .saute("again")
        .ici("end")
        .op(162)
        .variable("i")
        .renvoie();
  });
  p.procedure("fib").parametre("n", 8).code([](Code& c) {
    c.op(162).variable("n").entier(2).op(191).vers("sum").op(162).variable("n").renvoie();
    c.ici("sum").vide().op(162).variable("n").entier(1).op(135).appelle("fib", 1);
    c.vide().op(162).variable("n").entier(2).op(135).appelle("fib", 1).op(45).renvoie();
  });
  p.procedure("append").parametre("n", 8).locale("s", 19).locale("i", 8).code([](Code& c) {
    c.ici("again").op(162).variable("i").op(162).variable("n").op(191).vers("end");
    c.chaine("x")
        .reference("s")
        .op(12)
        .op(216)
        .variable("i")
        .saute("again")
        .ici("end")
        .op(162)
        .variable("i")
        .renvoie();
  });
}

/// Best time of Lua in seconds of its processor time, which it measures itself.
double lua(const char* code) {
  // The shell gets the code in double quotes, so the Lua texts may hold no double quote, dollar
  // sign or backtick. The clock is read inside Lua, which leaves the start of the interpreter out.
  const std::string command =
      std::string("lua5.4 -e \"local t = os.clock() ") + code + " print(os.clock() - t)\"";
  double best = 1e30;
  for (int i = 0; i < kRounds; ++i) {
    FILE* const pipe = popen(command.c_str(), "r");
    double seconds = 0;
    // A failed run counts as 1e30 and cannot beat a good one; if all of them fail, the ratio
    // prints as 0.00.
    if (!pipe || fscanf(pipe, "%lf", &seconds) != 1) seconds = 1e30;
    if (pipe) pclose(pipe);
    best = std::min(best, seconds);
  }
  return best;
}

}  // namespace

int main(int argc, char** argv) {
  bInitContextesThread();
  Programme program;
  define(program);
  for (const Test& test : kTests) {
    // An argument picks the tests whose names contain it, so fib runs the recursion alone.
    if (argc > 1 && !strstr(test.name, argv[1])) continue;
    double best = 1e30;
    Valeur result;
    for (int i = 0; i < kRounds; ++i) {
      const clock_t start = clock();
      result = program.appelle(test.procedure, test.arguments);
      best = std::min(best, static_cast<double>(clock() - start) / CLOCKS_PER_SEC);
    }
    std::ostringstream text;
    PrintTo(result, &text);
    if (result.type == -1) {
      printf("%-22s %s %s\n", test.name, text.str().c_str(), program.machine().erreur().m_pszInfoDev);
      continue;
    }
    const double other = lua(test.lua);
    printf("%-22s %6.3f s   lua5.4 %6.3f s   ratio %.2f   (%s)\n", test.name, best, other, best / other,
           text.str().c_str());
  }
}
