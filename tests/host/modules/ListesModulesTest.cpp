/*
 * Feeds CGestionnaireModules with lists of modules, once as bytes in memory and once as keys in
 * the registry, and compares what it has learned. List and Declare write the two forms, and
 * Modules turns the content of a manager into text, one line for each module, so that whole
 * results can be compared at once. The tests also check what remains after an error: modules read
 * before the faulty entry are kept.
 */
#include "host/modules/GestionnaireModules.h"
#include "platform/registry.h"

namespace {

using namespace std::string_literals;
using platform::kValueNumber;
using platform::kValueText;

struct Entry {
  int flags;
  const char* name;
  uint16_t number, index;
  int limits = 0;  // words behind it
};

// Appends the bytes as they lie in memory, so the type of the argument decides the width: two
// bytes for a uint16_t, four for an int.
template <class T>
void Add(std::string& list, T value) {
  list.append(reinterpret_cast<const char*>(&value), sizeof value);
}

// The list is a fixed heading, the version, two filler bytes and the entries. 0xFF then stands
// where the flags of a further entry would be, and marks the end.
std::string List(uint16_t version, std::initializer_list<Entry> entries) {
  std::string list = "***ZQL list***";
  Add(list, version);
  list.append("??");
  for (const Entry& entry : entries) {
    list += static_cast<char>(entry.flags);
    list.append(entry.name) += '\0';
    Add(list, entry.number);
    Add(list, entry.index);
    // The product is an int, so a limit takes four bytes. Number 4 with two limits gives 41 and
    // 42, which makes it visible from which entry a limit was read.
    for (int i = 1; i <= entry.limits; ++i) Add(list, entry.number * 10 + i);
  }
  return list += '\xFF';
}

/// What a manager knows after reading: number, file, flags, index and version limits of each module.
std::string Modules(CGestionnaireModules& manager) {
  std::string text;
  for (const auto& module : manager.tabModules()) {
    if (!module) continue;
    text += std::to_string(module->nModule) + ':' + module->fichier + ',' + std::to_string(module->wDrapeaux);
    // The manager is asked for each index below 60, and "@" is written where the answer is this
    // very module. An index of 60 or more would not appear.
    for (uint32_t i = 0; i < 60; ++i) {
      if (manager.pclGetModuleIndice(i, 2, nullptr) == module.get()) text += '@' + std::to_string(i);
    }
    text += ' ' + std::to_string(module->nVersion) + ' ' + std::to_string(module->nVersionCompatible) + '\n';
  }
  return text;
}

TEST(ModuleList, OfALauncher) {
  // The version decides how many limits stand behind an entry: none for 0x5800, one for 0x5900,
  // two for 0x5901. Limits of an entry with flags 0 are read over but not kept, otherwise the
  // entry behind it would be misread. The entry with flags 0x21 is passed over without an error
  // although its number 4 is taken. With flags 1, a second 4 ends the reading with 3006, and C is
  // not reached.
  const struct {
    std::string list;
    uint32_t error;
    const char* modules;
  } cases[] = {
      {List(0x5800, {}), 0, ""},
      {List(0x5800, {{1, "A.DLL", 4, 50}, {0x5E, "B.DLL", 5, 6}}), 0,
       "4:A.DLL,1@50 -1 -1\n5:B.DLL,94 -1 -1\n"},
      {List(0x5900, {{1, "A", 4, 4, 1}, {0, "B", 5, 5, 1}}), 0, "4:A,1@4 41 -1\n5:B,0 -1 -1\n"},
      {List(0x5901, {{1, "A", 4, 4, 2}, {0, "B", 5, 5, 2}, {1, "", 6, 6, 2}}), 0,
       "4:A,1@4 41 42\n5:B,0 -1 -1\n6:,1@6 61 62\n"},
      {List(0x5901, {{1, "A", 4, 4, 2}, {0x21, "engine", 4, 4, 2}}), 0, "4:A,1@4 41 42\n"},
      {List(0x5800, {{1, "A", 4, 4}, {1, "B", 4, 5}, {1, "C", 6, 6}}), 3006, "4:A,1@4 -1 -1\n"},
      {List(0x5902, {}), 3008, ""},
      {List(0x57FF, {}), 3008, ""},
      {"***zql list***"s, 3007, ""},
  };
  for (const auto& c : cases) {
    CGestionnaireModules manager(kModuleMoteur, nullptr);
    CXError error;
    EXPECT_EQ(manager.bLitListeFichier(c.list.data(), &error), !c.error);
    EXPECT_EQ(error.m_nErreur, c.error);
    EXPECT_EQ(Modules(manager), c.modules);
  }
  CGestionnaireModules manager(0, nullptr);
  CXError error;
  // Without a list the answer is false, but no error is recorded.
  EXPECT_FALSE(manager.bLitListeFichier(nullptr, &error));
  EXPECT_FALSE(error.bErreur());
}

// Lists of the installation, in its registry

constexpr char kNative[] = "SOFTWARE\\Brevant\\Kovalin\\16.0\\Common\\NativeDllList";

// A null name leaves the value out, and a size below 4 writes shortened flags; both serve to build
// faulty entries.
void Declare(const std::string& list, const char* key, const char* name, uint32_t flags, uint32_t number,
             uint32_t size = 4) {
  const auto entry = platform::open_key(nullptr, (list + '\\' + key).c_str(), true);
  if (name) platform::write_value(entry, "Name", kValueText, name, strlen(name) + 1);
  platform::write_value(entry, "Flags", kValueNumber, &flags, size);
  platform::write_value(entry, "DllNum", kValueNumber, &number, 4);
}

TEST(InstalledModules, AreDeclared) {
  CGestionnaireModules manager(kModuleMoteur, nullptr), other(kModuleMoteur, nullptr);
  CXError error;
  EXPECT_TRUE(manager.bLitListeRegistre(&error, nullptr, kNative)) << "no list";
  EXPECT_TRUE(manager.bChercheModuleRegistre(4, "NativeDllList", &error));
  EXPECT_EQ(Modules(manager), "");

  Declare(kNative, "1", "A.DLL", 1, 4);
  Declare(kNative, "2", "B.DLL", 0, 500);
  EXPECT_TRUE(manager.bLitListeRegistre(&error, nullptr, kNative));
  EXPECT_EQ(Modules(manager), "4:A.DLL,1@4 -1 -1\n500:B.DLL,0 -1 -1\n");
  const auto list = platform::open_key(nullptr, kNative, false);
  // Reads the same list from a key that is already open, and must arrive at the same modules.
  EXPECT_TRUE(other.bLitListeRegistreSansErreur(list.get(), nullptr));
  EXPECT_EQ(Modules(other), Modules(manager));

  // This manager has read no list. The search for 500 takes in that module alone, so A.DLL does
  // not appear.
  CGestionnaireModules asked(kModuleMoteur, nullptr);
  EXPECT_NE(asked.pclGetModule(500, &error), nullptr) << "the list is asked for unknown numbers";
  EXPECT_EQ(Modules(asked), "500:B.DLL,0 -1 -1\n");
  // A number of two bytes instead of four: the search passes over this key and finds nothing, also
  // when no error object is given.
  platform::write_value(platform::open_key(list, "3", true), "DllNum", kValueNumber, "??", 2);
  EXPECT_EQ(asked.pclGetModule(501, nullptr), nullptr);
  EXPECT_FALSE(asked.bChercheModuleRegistre(501, "NativeDllList", nullptr));
}

TEST(InstalledModules, AreRefusedWithNonsense) {
  // A name of 261 characters is treated in the same way as a missing one.
  const std::string tooLong(261, 'x');
  const struct {
    const char* name;
    uint32_t number, size;
    const char* reason;
  } cases[] = {
      {nullptr, 5, 4, "Valeur 'Name' manquante"},         {tooLong.c_str(), 5, 4, "Valeur 'Name' manquante"},
      {"B.DLL", 5, 2, "Valeur 'Flags' manquante"},        {"B.DLL", 4, 4, "Erreur lors de l'ajout"},
      {"B.DLL", 0xFFFFFFFA, 4, "Erreur lors de l'ajout"},
  };
  // The name of the list is counted up from "0" to "4", so that no case finds the keys of the one
  // before.
  for (char list[] = "0"; const auto& c : cases) {
    Declare(list, "a", "A.DLL", 1, 4);
    Declare(list, "b", c.name, 1, c.number, c.size);
    CGestionnaireModules manager(kModuleMoteur, nullptr);
    CXError error;
    EXPECT_FALSE(manager.bLitListeRegistre(&error, nullptr, list)) << c.reason;
    EXPECT_EQ(error.m_nErreur, 3015u);
    EXPECT_EQ(error.m_pszInfoDev, c.reason + "\r\nClé de DLL : b\r\nClé de base : "s + list);
    // The first entry was read before the faulty one and stays known, although the call as a whole
    // fails.
    EXPECT_EQ(Modules(manager), "4:A.DLL,1@4 -1 -1\n");
    ++*list;
  }
}

}  // namespace
