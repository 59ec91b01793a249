#include "foundation/strings/OptionsLancement.h"

#include "foundation/strings/TexteC.h"
#include "foundation/strings/locale/Comparaison.h"
#include "platform/formats.h"

namespace {

/// What follows the keyword when its option stands at the cursor, else null.
const char* pszApresMotCle(const char* pszMotCle, const char* pszCurseur) {
  constexpr uint32_t kSansCasseNiAccents = 3;
  const size_t nMotCle = strlen(pszMotCle);
  if (*pszCurseur != '/' || strnlen(pszCurseur + 1, nMotCle) < nMotCle ||
      nCompareSzLocaleN(kSansCasseNiAccents, pszCurseur + 1, pszMotCle, nMotCle) != 0) {
    return nullptr;
  }
  return pszCurseur + 1 + nMotCle;
}

const char* pszPasseEspaces(const char* psz) {
  return psz + strspn(psz, " ");
}

/// The value of the option at the cursor, which moves to the next option.
bool bLitValeur(const char* pszMotCle, const char*& pszCurseur, bool bGuillemets, std::string_view& valeur) {
  const char* pszApres = pszApresMotCle(pszMotCle, pszCurseur);
  if (!pszApres) return false;
  const char* pszDebut = strchr(pszApres, '=');
  const char* pszFin = nullptr;
  if (pszDebut) {
    bGuillemets = bGuillemets && pszDebut[1] == '"';
    pszDebut += bGuillemets ? 2 : 1;
    pszFin = bGuillemets ? strchr(pszDebut, '"') : pszDebut + strcspn(pszDebut, " ");
  }
  if (!pszFin) {
    pszCurseur = pszApres + strlen(pszApres);
    return false;
  }
  valeur = {pszDebut, pszFin};
  pszCurseur = pszPasseEspaces(pszFin + bGuillemets);
  return true;
}

}  // namespace

bool bLitOptionDrapeau(const char* pszMotCle, const char*& pszCurseur, int32_t& bDrapeau) {
  const char* pszApres = pszApresMotCle(pszMotCle, pszCurseur);
  if (!pszApres) return false;
  bDrapeau = 1;
  pszCurseur = pszPasseEspaces(pszApres);
  return true;
}

bool bLitOptionTexte(const char* pszMotCle, const char*& pszCurseur, char* pszValeur, int32_t nTaille) {
  std::string_view valeur;
  if (!bLitValeur(pszMotCle, pszCurseur, true, valeur)) return false;
  nCopieSzBorneeN(valeur.data(), pszValeur, static_cast<int32_t>(valeur.size()), nTaille);
  return true;
}

bool bLitOptionEntier(const char* pszMotCle, const char*& pszCurseur, int32_t& nValeur) {
  std::string_view valeur;
  if (!bLitValeur(pszMotCle, pszCurseur, false, valeur)) return false;
  nValeur = static_cast<int32_t>(
      std::clamp<int64_t>(platform::text_to_integer(valeur.data()), INT32_MIN, INT32_MAX));
  return true;
}
