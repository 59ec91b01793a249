// Writes the sample project that ./run shows: it draws the Mandelbrot set.

#include "support/Projet.h"

namespace {

constexpr int kInteger = 8, kReal = 12, kText = 19;
// kSteps is both the limit of the loop in Steps and the mark of an inside point in Draw, so the
// two must use the same number.
constexpr int kWidth = 78, kHeight = 25, kSteps = 60;
constexpr int kPrint = 99;  // dbgSortieStandard

}  // namespace

int main(int, char** arguments) {
  Programme program;

  // How many steps a point takes to leave a circle of radius 2.
  program.procedure("Steps")
      .parametre("cx", kReal)
      .parametre("cy", kReal)
      .locale("x", kReal)
      .locale("y", kReal)
      .locale("next", kReal)
      .locale("n", kInteger)
      .code([](Code& c) {
        const auto real = [&](const char* name) -> Code& { return c.op(213).variable(name); };
        c.ici("again");
        real("x"), real("x").op(140);
        // The squares are compared with 4, the square of the radius, which spares a root.
        real("y"), real("y").op(140).op(138).entier(4).op(205).vers("end");
        real("x"), real("x").op(140);
        real("y"), real("y").op(140).op(139);
        // The new x waits in "next" because the line for y still needs the old one.
        real("cx").op(138).ecris("next");
        real("x"), real("y").op(140).entier(2).op(47);
        real("cy").op(138).ecris("y");
        real("next").ecris("x");
        c.op(216).variable("n").op(162).variable("n").entier(kSteps).op(194).vers("again");
        c.ici("end").op(162).variable("n").renvoie();
      });

  program.procedure("Draw")
      .cle(0, Projet::kDemarrage)
      .locale("row", kInteger)
      .locale("column", kInteger)
      .locale("line", kText)
      .locale("n", kInteger)
      .locale("inside", kInteger)
      .code([](Code& c) {
        const auto integer = [&](const char* name) -> Code& { return c.op(162).variable(name); };
        c.ici("rows").chaine("").ecris("line").entier(0).ecris("column");
        // The picture spans -2.1 to 0.9 and -1.2 to 1.2.
        c.ici("columns").vide();
        // Column 0 gives 0 * 3 / 78 - 21 / 10 = -2.1 and column 77 about 0.86. Rows are divided by
        // kHeight - 1, here scaled by ten, so row 24 gives 24 * 24 / 240 - 1.2 = 1.2 exactly.
        integer("column").entier(3).op(136).entier(kWidth).op(137).entier(21).entier(10).op(137).op(139);
        integer("row").entier(24).op(136).entier((kHeight - 1) * 10).op(137).entier(12).entier(10).op(137).op(139);
        c.appelle("Steps", 2).ecris("n");
        integer("n").entier(kSteps).op(193).vers("outside").op(216).variable("inside");
        c.chaine("#").saute("append").ici("outside");
        // Limits are tried from the highest down, and the first that fits jumps to "append" with
        // its sign. Tried the other way round, "." would also take the points meant for "+".
        integer("n").entier(9).op(195).vers("far").chaine("+").saute("append").ici("far");
        integer("n").entier(4).op(195).vers("farther").chaine(".").saute("append").ici("farther").chaine(" ");
        c.ici("append").reference("line").op(12);
        c.op(216).variable("column");
        integer("column").entier(kWidth).op(194).vers("columns");
        c.vide().lis("line").fonction(0, kPrint, 0, 1, false);
        c.op(216).variable("row");
        integer("row").entier(kHeight).op(194).vers("rows");
        c.vide().lis("inside").chaine(" points are inside.").op(45).fonction(0, kPrint, 0, 1, false).fin();
      });

  // The closing code gives the value with which the launcher ends, here 0.
  program.procedure("End").cle(0, Projet::kFermeture).code([](Code& c) { c.entier(0).renvoie(); });

  Projet("Mandelbrot").code(program).enregistre(arguments[1]);
}
