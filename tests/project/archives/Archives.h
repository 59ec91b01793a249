#pragma once

#include <string>

#include "project/archives/KVL.h"

// Archives as the tests make them.

constexpr uint32_t kFrench = 1, kEnglish = 2, kGerman = 3, kCanadian = 6;

inline std::string Bytes(const CXBlocMemoire& block) {
  return {reinterpret_cast<const char*>(block.pDonnees()), block.nTaille()};
}

/// The text of element `i` in a language. Some are long and repeat themselves, some are short.
inline std::string Content(int i, uint32_t language) {
  std::string text = "element " + std::to_string(i) + " in " + std::to_string(language) + '\n';
  const std::string line = text;
  for (int n = i % 40; n; --n) text += line;
  return text;
}
inline std::string Name(int i) {
  return "Fenêtre_" + std::to_string(i);
}

/// An archive in the making with so many elements in three languages, of which every seventh lacks one.
inline void Fill(CKVL& archive, int elements) {
  for (int i = 0; i < elements; ++i) {
    const std::string name = Name(i), source = "C:\\Projet\\src\\" + name + ".kvw";
    const uint32_t options = i % 3 == 0 ? 0 : i % 3 == 1 ? kCompresseAjout : kCompresseAjout | DE_BROUILLE;
    for (const uint32_t language : {kFrench, kEnglish, kGerman}) {
      const std::string content = Content(i, language);
      if (i % 7 == 6 && language == kGerman) continue;
      ASSERT_TRUE(archive.bAjoutePartie({name.c_str(), 2, source.c_str(), nullptr, language, options, 5},
                                        content.data(), content.size()));
    }
  }
}

/// What the archive has for an element in a language, or "-" and the message of the error.
inline std::string Read(CKVL& archive, const char* name, uint32_t language) {
  CXBlocMemoire block;
  STElementKVL* const element = archive.pclChercheElement(name, nullptr);
  if (!element) return "-absent";
  const int32_t part = archive.nCherchePartieLangue(element, language);
  if (part < 0) return "-language";
  if (archive.bLitPartie(element, part, &block)) return Bytes(block);
  return std::string("-") + archive.pclGetErreur()->m_pszMessage;
}
