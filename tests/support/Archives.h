#pragma once

#include <stdexcept>
#include <string>

#include "foundation/streams/FileStream.h"
#include "project/archives/KVL.h"

// Archives as the tests and their programs make them.

constexpr uint32_t kFrench = 1, kEnglish = 2, kGerman = 3, kCanadian = 6;

inline void Must(bool done, const char* what) {
  if (!done) throw std::runtime_error(what);
}

inline std::string ReadFile(const char* path) {
  CXFileStream file;
  Must(file.bOuvre(path, platform::kRead, 3, platform::kOpenExisting, 0, nullptr), path);
  std::string bytes(file.nGetTaille(), 0);
  Must(file.bLit(bytes.data(), bytes.size(), nullptr), path);
  return bytes;
}

inline void WriteFile(const char* path, std::string_view bytes) {
  CXFileStream file;
  Must(file.bOuvre(path, platform::kWrite, 3, platform::kCreateAlways, 0, nullptr), path);
  Must(file.bEcrit(bytes.data(), bytes.size(), nullptr), path);
}

inline std::string Bytes(const CXBlocMemoire& block) {
  return {reinterpret_cast<const char*>(block.pDonnees()), block.nTaille()};
}

/// What an archive has for an element in a language; "-" with the message of the error when it fails.
inline std::string Read(CKVL& archive, const char* name, uint32_t language) {
  STElementKVL* const element = archive.pclChercheElement(name, nullptr);
  if (!element) return "-no element";
  const int32_t part = archive.nCherchePartieLangue(element, language);
  if (part < 0) return "-no language";
  CXBlocMemoire block;
  return archive.bLitPartie(element, part, &block) ? Bytes(block)
                                                   : std::string("-") + archive.pclGetErreur()->m_pszMessage;
}

inline void Add(CKVL& archive, const char* name, uint32_t language, const std::string& content,
                uint32_t options = 0, uint32_t kind = 2) {
  const std::string source = "C:\\Projet\\src\\" + std::string(name) + ".kvw";
  Must(archive.bAjoutePartie({name, kind, source.c_str(), nullptr, language, options}, content.data(),
                             content.size()),
       name);
}

// A large archive: elements in three languages, of which every seventh lacks one; some are long and repeat
// themselves, some are short; they are kept in all ways.

inline std::string Name(int i) {
  return "Fenêtre_" + std::to_string(i);
}
inline std::string Content(int i, uint32_t language) {
  const std::string line = "element " + std::to_string(i) + " in " + std::to_string(language) + '\n';
  std::string text = line;
  for (int n = i % 40; n; --n) text += line;
  return text;
}
inline void Fill(CKVL& archive, int elements) {
  constexpr uint32_t kOptions[] = {0, kCompresseAjout, kCompresseAjout | DE_BROUILLE};
  for (int i = 0; i < elements; ++i) {
    for (const uint32_t language : {kFrench, kEnglish, kGerman}) {
      if (language == kGerman && i % 7 == 6) continue;
      Add(archive, Name(i).c_str(), language, Content(i, language), kOptions[i % 3]);
    }
  }
}
/// The first element that differs from what Fill made; `elements` when there is none. One may have the
/// content of the last one.
inline int Differs(CKVL& archive, int elements, int patched = -1) {
  if (archive.nGetNombre() != uint32_t(elements)) return -1;
  for (int i = 0; i < elements; ++i) {
    const std::string name = Name(i);
    const uint32_t german = i % 7 == 6 ? kEnglish : kGerman;
    const int content = i == patched ? elements - 1 : i;
    if (Read(archive, name.c_str(), kFrench) != Content(content, kFrench) ||
        Read(archive, name.c_str(), kEnglish) != Content(content, kEnglish) ||
        Read(archive, name.c_str(), kGerman) != Content(content, german) ||
        Read(archive, name.c_str(), kCanadian) != Content(content, kFrench))
      return i;
  }
  return elements;
}
