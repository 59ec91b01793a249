/*
 * Turns a text into the raw bytes of a typed value and back, so that conversion tests can state
 * inputs and results as text. read() runs from the constructor and picks the storage by type code:
 * small values lie directly in the bytes, while strings, numerics and memos leave a pointer there.
 * text() makes the same choice in reverse, and the destructor hands what the bytes hold to
 * FinConversion. A value can also start as zero bytes and be filled from outside, so some paths
 * accept a null pointer.
 */
#include "values/conversion/Data.h"

#include <charconv>

#include "foundation/errors/texts/FicheTextes.h"
#include "foundation/strings/Conversions.h"
#include "foundation/strings/TexteC.h"
#include "kovalin/conversion.h"
#include "values/calendar/DateHeure.h"
#include "values/numbers/AllocateurNumerique.h"
#include "values/numbers/Monetaire.h"

namespace {

template <class T>
std::string shortest(T value) {
  char text[64];
  // Without a precision, to_chars gives the fewest digits that read back as the same value. It
  // writes no terminator, hence the end pointer.
  return {text, std::to_chars(text, std::end(text), value).ptr};
}

/// Code page 1252 and 16-bit text, whatever the current character set is.
CXChaine wide(std::string_view text) {
  CXChaine chaine;
  EXPECT_EQ(nMultiByteVersChaineUnicode(chaine, text.data(), text.size(), 1252), 0);
  return chaine;
}
std::string narrow(std::u16string_view text) {
  CXChaine chaine;
  EXPECT_EQ(nUnicodeVersChaineAnsi(chaine, text.data(), text.size(), 1252), 0);
  return std::string(chaine.Vue());
}

}  // namespace

void Data::read(std::string_view text) {
  // A string_view need not end in a zero, which the parsers below rely on.
  const std::string copy(text);
  const char* const psz = copy.c_str();
  switch (m_type) {
    case zqBooléen:
    case zqHandle:
      return set<int32_t>(strtoll(psz, nullptr, 10));
    case zqMonétaire: {
      SMonetaire value;
      EXPECT_TRUE(value.bDepuisTexteA(psz));
      return set(value);
    }
    case zqRéel_4:
      return set(strtof(psz, nullptr));
    case zqRéel_8:
      return set(strtod(psz, nullptr));
    case zqNumérique: {
      CNumerique* const value = gclAllocateurNumerique.pclAlloue();
      // Status 1, decimals dropped, is accepted; 2 means that the number does not fit.
      EXPECT_LT(value->nSetTexteA(psz), 2);
      return set(value);
    }
    case zqChaîneUnicode: {
      CXChaine chaine = wide(text);
      set(chaine.pBloc());
      // The stored block must outlive this local string, so the string gives it up before its
      // destructor runs.
      return chaine.Init();
    }
    case zqChaîne:
    case zqSourceDeDonnées:
    case zqBuffer: {
      CXChaine chaine;
      EXPECT_EQ(
          m_type == zqBuffer ? chaine.nSetOctets(psz, text.size()) : chaine.nSetBuffer(psz, text.size()), 0);
      set(chaine.pBloc());
      return chaine.Init();
    }
    case zqTexteAnsi:
      return set(strdup(psz));
    case zqTexteUnicode:
      // The string from wide() is a temporary that dies with this statement, so its characters are
      // duplicated.
      return set(WszDuplique(wide(text).pwszTexte()));
    case zqCaractère:
    case zqDate:
    case zqHeure:
      // Nine characters hold a time with milliseconds such as 123059999; the zeroed bytes behind
      // them end the text.
      text.copy(m_bytes + 1, 9);
      return;
    case zqDateHeure: {
      SDateHeure value;
      value.nSetTexte(psz);
      return set(value);
    }
    case zqMémoBinaire: {
      auto* const memo = new CXFicheTextes;
      memo->AjouteReference();
      memo->SetTexte1(psz);
      return set(memo);
    }
    default:  // the low bytes of a 64-bit integer
      // -5 becomes 0xFFFFFFFFFFFFFFFB, whose first byte alone still reads as -5 on a little-endian
      // machine. strtoull keeps values above INT64_MAX.
      return set<uint64_t>(*psz == '-' ? strtoll(psz, nullptr, 10) : strtoull(psz, nullptr, 10));
  }
}

Data::~Data() {
  if (m_type == zqMémoBinaire && get<void*>()) get<CXFicheTextes*>()->Release();
  // read() builds a data source exactly like a zqChaîne, so it can end as one.
  if (m_type == zqSourceDeDonnées) m_type = zqChaîne;
  FinConversion(*this, m_type);
}

std::string Data::text() const {
  switch (m_type) {
    case zqEntierSansSigne_1:
      return std::to_string(get<uint8_t>());
    case zqEntierSansSigne_2:
      return std::to_string(get<uint16_t>());
    case zqEntierSansSigne_4:
      return std::to_string(get<uint32_t>());
    case zqEntierSansSigne_8:
      return std::to_string(get<uint64_t>());
    case zqEntier_1:
      return std::to_string(get<int8_t>());
    case zqEntier_2:
      return std::to_string(get<int16_t>());
    case zqEntier_8:
    case zqDurée:
      return std::to_string(get<int64_t>());
    case zqMonétaire: {
      char text[SMonetaire::kTailleTexte];
      return get<SMonetaire>().pszVersTexte(text);
    }
    case zqRéel_4:
      return shortest(get<float>());
    case zqRéel_8:
      return shortest(get<double>());
    case zqNumérique: {
      char text[99];
      get<CNumerique*>()->nFormate(text, {}, sizeof text);
      return text;
    }
    case zqChaîneUnicode:
    case zqChaîne:
    case zqSourceDeDonnées:
    case zqBuffer: {
      const auto* const block = get<char*>();
      if (!block) return "";
      // The header lies right before the characters and counts bytes, so 6 means three characters
      // of 16-bit text.
      const uint32_t length = reinterpret_cast<const SEnteteChaine*>(block)[-1].nLongueur;
      if (m_type != zqChaîneUnicode) return {block, length};
      return narrow({reinterpret_cast<const char16_t*>(block), length / 2});
    }
    case zqTexteAnsi:
      return get<char*>();
    case zqTexteUnicode:
      return narrow(get<char16_t*>());
    case zqCaractère:
    case zqDate:
    case zqHeure:
      return m_bytes + 1;
    case zqDateHeure: {
      char text[18];
      get<SDateHeure>().FormateTexte(text);
      return text;
    }
    case zqMémoBinaire:
      return get<CXFicheTextes*>()->m_szTexte1.psz();
    default:
      return std::to_string(get<int32_t>());
  }
}
