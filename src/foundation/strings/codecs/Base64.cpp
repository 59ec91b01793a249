#include "foundation/strings/codecs/Base64.h"

namespace {

constexpr char szAlphabet[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

constexpr std::array<uint8_t, 256> tabValeurs = [] {
  std::array<uint8_t, 256> tab{};
  for (int i = 0; i < 256; ++i) tab[i] = static_cast<uint8_t>(i);
  for (int i = 0; i < 64; ++i) tab[static_cast<uint8_t>(szAlphabet[i])] = static_cast<uint8_t>(i);
  return tab;
}();

}  // namespace

std::string Base64Encode(std::string_view octets, bool bLignes) {
  constexpr size_t kOctetsParLigne = 54;
  std::string sTexte;
  sTexte.reserve((octets.size() + 2) / 3 * 4 + (bLignes ? octets.size() / kOctetsParLigne * 2 : 0));
  for (size_t i = 0; i < octets.size(); i += 3) {
    const size_t nReste = octets.size() - i;
    const auto nOctet = [&](size_t n) { return n < nReste ? static_cast<uint8_t>(octets[i + n]) : 0u; };
    const uint32_t nGroupe = nOctet(0) << 16 | nOctet(1) << 8 | nOctet(2);
    sTexte += szAlphabet[nGroupe >> 18];
    sTexte += szAlphabet[nGroupe >> 12 & 63];
    sTexte += nReste > 1 ? szAlphabet[nGroupe >> 6 & 63] : '=';
    sTexte += nReste > 2 ? szAlphabet[nGroupe & 63] : '=';
    if (bLignes && nReste > 2 && (i + 3) % kOctetsParLigne == 0) sTexte += "\r\n";
  }
  return sTexte;
}

std::string Base64Decode(std::string_view texte) {
  std::string sOctets;
  sOctets.reserve(texte.size() / 4 * 3 + 3);
  uint32_t nGroupe = 0;
  int nCaracteres = 0;
  // A group of n characters, whole or not, holds n - 1 bytes.
  const auto FinGroupe = [&] {
    nGroupe <<= 6 * (4 - nCaracteres);
    for (int i = 1; i < nCaracteres; ++i) sOctets += static_cast<char>(nGroupe >> (24 - 8 * i));
    nGroupe = 0;
    nCaracteres = 0;
  };
  for (const char c : texte) {
    if (c == ' ' || c == '\r' || c == '\n') continue;
    if (c == '=') {
      FinGroupe();
      continue;
    }
    nGroupe = nGroupe << 6 | tabValeurs[static_cast<uint8_t>(c)];
    if (++nCaracteres == 4) FinGroupe();
  }
  FinGroupe();
  return sOctets;
}
