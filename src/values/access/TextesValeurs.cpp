// Values as the debugger and the dumps show them, and as someone types them there.

#include <algorithm>
#include <charconv>
#include <string>

#include "foundation/errors/Messages.h"
#include "platform/formats.h"
#include "values/access/Affichage.h"
#include "values/dynamic/ValeurDynamique.h"

namespace {

constexpr uint32_t kMessageFaux = 25209, kMessageVrai = 25223;

CXSz Message(uint32_t nMessage) {
  CXSz szTexte;
  bChargeMessage(nMessage, szTexte);
  return szTexte;
}

// Holds only while the integer codes from zqEntierSansSigne_1 to zqEntier_8 stay adjacent.
bool bEntier(uint8_t nType) {
  return (nType >= zqEntierSansSigne_1 && nType <= zqEntier_8) || nType == zqEntierSystème;
}
bool bOctets(uint8_t nType) {
  return nType == zqChaîneUnicode || nType == zqChaîne || nType == zqBuffer;
}
bool bTexte(uint8_t nType) {
  return (nType >= zqChaîneUnicode && nType <= zqChaîneASCIIZ) || nType == zqTexteUnicode;
}

// The view points into the holder's content, so it is good only while that holder lives unchanged.
// The limit counts source bytes, with 0 for none; a failure gives an empty view.
std::string_view Octets(const CValeurDynamique& porteur, uint32_t nLimite) {
  uint32_t nTaille = 0;
  const void* pOctets = nullptr;
  if (porteur->nGetTailleContenu(nTaille) != CR_OK || porteur->nGetAdresseC(pOctets) != CR_OK || !pOctets)
    return {};
  return {static_cast<const char*>(pOctets), nLimite ? std::min(nTaille, nLimite) : nTaille};
}

/// Control characters by their names or numbers.
std::string Lisible(std::string_view octets) {
  std::string texte;
  for (size_t i = 0; i < octets.size(); ++i) {
    // Unsigned, so that bytes from 128 up pass as characters instead of comparing as negative.
    const auto c = static_cast<uint8_t>(octets[i]);
    if (c >= ' ') {
      texte += octets[i];
    } else if (octets.substr(i, 2) == "\r\n") {
      texte += "<CRLF>";
      // Skips the line feed that has just been shown with its carriage return. A carriage return
      // alone appears as the number 13.
      ++i;
    } else {
      texte += '<' + (c == 4 ? "EOT" : c == '\t' ? "TAB" : c == 27 ? "ESC" : std::to_string(c)) + '>';
    }
  }
  return texte;
}

std::string Hexa(std::string_view octets) {
  std::string texte;
  for (const char c : octets) {
    // Without the cast a char above 127 could be negative and index before the digits.
    texte += "0123456789ABCDEF"[static_cast<uint8_t>(c) >> 4];
    texte += "0123456789ABCDEF"[c & 15];
  }
  return texte;
}

/// Texts stand between quotation marks. A limit of 0 is none.
bool bPose(CXSz& szTexte, uint8_t nType, std::string texte, uint32_t nLimite) {
  // The quotation marks count towards the limit: abcde with a limit of 5 grows to seven characters
  // and is cut to the opening mark and abcd.
  if (bTexte(nType)) texte = '"' + texte + '"';
  if (nLimite && texte.size() > nLimite) texte.resize(nLimite);
  szTexte.Affecte(texte.c_str());
  return true;
}

}  // namespace

bool bValeurVersTexteStandard(const CValeurDynamique& porteur, CXSz& szTexte, uint32_t nLimite) {
  const uint8_t nType = porteur.nType();
  // Of the null values only a zqEntier_4 has a text; the others answer false and leave szTexte
  // alone.
  if (porteur.bNul()) return nType == zqEntier_4 && bPose(szTexte, nType, "Null", nLimite);
  if (nType == zqBooléen) {
    int32_t bValeur = 0;
    porteur.nLitEntier(bValeur);
    return bPose(szTexte, nType, Message(bValeur ? kMessageVrai : kMessageFaux).psz(), nLimite);
  }
  // nConvertit changes its holder, so it works on a copy. nType keeps the original type, which is
  // why a converted number gets no quotation marks.
  CValeurDynamique texte(porteur);
  if (texte.nConvertit(zqChaîne) >= CR_MEMOIRE) return false;
  return bPose(szTexte, nType, Lisible(Octets(texte, nLimite)), nLimite);
}

bool bValeurVersTexteHexa(const CValeurDynamique& porteur, CXSz& szTexte, uint32_t nLimite) {
  const uint8_t nType = porteur.nType();
  if (porteur.bNul() || (!bOctets(nType) && !bEntier(nType)))
    return bValeurVersTexteStandard(porteur, szTexte, nLimite);
  const std::string_view octets = Octets(porteur, nLimite);
  if (bOctets(nType)) return bPose(szTexte, nType, Hexa(octets), nLimite);
  // The low byte of an integer comes first in memory, so the bytes are reversed: 258 lies there as
  // 02 01 00 00 and is shown as 0x00000102.
  return bPose(szTexte, nType, "0x" + Hexa(std::string(octets.rbegin(), octets.rend())), nLimite);
}

bool bTexteVersValeurStandard(const char* pszTexte, CValeurDynamique& porteur) {
  const uint8_t nType = porteur.nType();
  if (nType == zqBooléen) {
    // Any text is true except "0" and the message for false, whatever its case.
    porteur.SetBooleen(!Message(kMessageFaux).bEgalSansCasse(pszTexte) && strcmp(pszTexte, "0") != 0);
    return true;
  }
  // The second character is read only once the first is known to be 0, so an empty text is not
  // overrun.
  if (!bEntier(nType) || pszTexte[0] != '0' || platform::to_lower(pszTexte[1]) != 'x') {
    porteur.SetChaineSz(pszTexte);  // who takes the value converts it
    return true;
  }
  const char* const pChiffres = pszTexte + 2;
  uint64_t n;
  const auto [pFin, erreur] = std::from_chars(pChiffres, pChiffres + strlen(pChiffres), n, 16);
  // Refuses a prefix without digits, a number beyond 64 bits and anything that follows the digits.
  if (erreur != std::errc() || *pFin) return false;
  // The count of digits typed, not the value, picks the width: 0xFFFFFFFF becomes the 4-byte -1,
  // but 0x0FFFFFFFF the 8-byte 4294967295.
  if (pFin - pChiffres > 8) {
    porteur.SetEntier8(static_cast<int64_t>(n));
  } else {
    DynSetEntier(porteur, static_cast<int32_t>(n));
  }
  return true;
}

bool bTexteVersValeurHexa(const char* pszTexte, CValeurDynamique& porteur) {
  return !bOctets(porteur.nType()) && bTexteVersValeurStandard(pszTexte, porteur);
}
