/*
 * Serves one shared table of exchange rates and currency symbols, completed on the first request.
 * The free slots between the two groups of fixed currencies get numbered names from a message
 * text, and the first symbol may become the euro sign.
 */
#include "foundation/ModePlateforme.h"
#include "foundation/errors/Messages.h"
#include "foundation/strings/TexteC.h"
#include "kovalin/currencies.h"
#include "platform/display.h"

namespace {

constexpr int kMonnaies = 36;
constexpr int kPremiereLibre = 16;
constexpr int kLibres = 10;
constexpr int kTailleSymbole = 8;

// Units for one euro, times a million: 6559570 stands for 6.55957 francs. Slots without an
// initialiser hold 0.
int32_t gtabTaux[kMonnaies] = {
    1000000,   6559570, 1936270000, 40339900,  40339900, 1955830, 13760300,  0,
    166386000, 787564,  2203710,    200482000, 0,        0,       340750000, 5945730,
};

char gtabSymboles[kMonnaies][kTailleSymbole] = {
    "EURO", "F",   "ITL", "BEF", "LUF", "DEM", "ATS", "DKK", "ESP", "IEP", "NLG", "PTE",
    "GBP",  "SEK", "GRD", "FIM", "",    "",    "",    "",    "",    "",    "",    "",
    "",     "",    "CYP", "CZK", "EEK", "HUF", "LTL", "LVL", "MTL", "PLN", "SIT", "SKK",
};

/// The name of the free slots: a message such as "libre 1", without its last character.
int32_t nNomLibre(char (&szNom)[kTailleSymbole]) {
  const auto n = static_cast<int32_t>(nCopieMessage(3389, szNom, kTailleSymbole));
  // A message of one character or less leaves no usable stem, so the built-in one replaces it.
  return n > 1 ? n - 1 : nCopieSzBornee("libre ", szNom, kTailleSymbole);
}

STauxDeChange stConstruit() {
  char szNom[kTailleSymbole];
  const int32_t nNom = nNomLibre(szNom);
  // Fills slots 16 to 25; "libre10" takes seven characters and leaves the eighth byte for the NUL.
  for (int i = 1; i <= kLibres; ++i) {
    // The last one has two digits and goes without the blank.
    nFormateTampon(gtabSymboles[kPremiereLibre + i - 1], kTailleSymbole - 1, "%.*s%d", nNom - (i == kLibres),
                   szNom, i);
  }
  if (gnModePlateforme == kModeWeb || platform::display().font_has_euro()) {
    nCopieSzBornee("€", gtabSymboles[0], kTailleSymbole);
  }
  return {gtabTaux, gtabSymboles, kMonnaies};
}

}  // namespace

STauxDeChange* OBJ_pclGetTauxDeChange() {
  // Built once: a later change of mode or font no longer alters the symbol.
  static STauxDeChange stTable = stConstruit();
  return &stTable;
}
