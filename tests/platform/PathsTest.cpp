#include "platform/paths.h"

#include <filesystem>
#include <fstream>

#include "platform/errors.h"
#include "platform/settings.h"
#include "support/Sandbox.h"

namespace {

using namespace platform;
namespace fs = std::filesystem;
using Drives = decltype(Settings::drives);

std::string utf8(const char8_t* text) {
  return reinterpret_cast<const char*>(text);
}

/// Makes an empty file below T:, with its folders.
void touch(const char8_t* name) {
  const fs::path path = support::drive_folder() + "/" + utf8(name);
  fs::create_directories(path.parent_path());
  std::ofstream{path};
}

std::string machine(const std::string& path) {
  std::string out;
  if (!machine_path(path.c_str(), out)) return "error " + std::to_string(last_error());
  return out.starts_with(support::drive_folder()) ? out.substr(support::drive_folder().size()) : out;
}

std::string full(const char* path) {
  char out[kMaxPath + 1];
  return full_path(path, out, sizeof out) ? out : "error " + std::to_string(last_error());
}

TEST(Paths, NamesAreFoundInAnyCase) {
  touch(u8"Dossier/été.TXT");
  touch(u8"Dossier/Prix €/Œuvre.kvl");
  touch(u8"Dossier/deux");
  touch(u8"Dossier/DEUX");
  const std::pair<const char*, const char8_t*> cases[] = {
      {"T:\\Dossier\\ÉTÉ.txt", u8"/Dossier/été.TXT"},
      {"t:/DOSSIER//prix €\\.\\œUVRE.KVL", u8"/Dossier/Prix €/Œuvre.kvl"},
      {"T:\\Dossier\\deux", u8"/Dossier/deux"},  // the exact name wins
      {"T:\\Dossier\\Deux", u8"/Dossier/DEUX"},  // else the first in byte order
      {"T:\\dossier\\Été.dat", u8"/Dossier/Été.dat"},
      {"T:\\dossier\\", u8"/Dossier"},
  };
  for (const auto& [path, expected] : cases) EXPECT_EQ(machine(path), utf8(expected)) << path;
  EXPECT_EQ(machine(engine_path("/") + support::drive_folder().substr(1) + "/dossier/ÉTÉ.txt"),
            utf8(u8"/Dossier/été.TXT"));
}

TEST(Paths, NamesOutsideTheCodePageOpenByTheirShortName) {
  for (const char8_t* name : {u8"Noms/日本.txt", u8"Noms/a\\b"}) {
    touch(name);
    const std::string shown = engine_path(support::drive_folder() + "/" + utf8(name));
    EXPECT_TRUE(shown.starts_with("T:\\Noms\\~")) << shown;
    EXPECT_EQ(machine(shown), "/" + utf8(name));
  }
}

TEST(Paths, WhatCannotBeReached) {
  touch(u8"Fichier");
  EXPECT_EQ(machine("Q:\\x"), "error 3");
  EXPECT_EQ(machine("\\\\serveur\\partage\\x"), "error 3");
  EXPECT_EQ(machine("T:\\absent\\x"), "error 3");
  EXPECT_EQ(machine("T:\\Fichier\\x"), "error 3");
  EXPECT_EQ(machine(""), "error 3");
  EXPECT_EQ(machine("T:\\" + std::string(200, 'é')), "error 206");  // 400 bytes on disk
  EXPECT_EQ(full(("C:\\" + std::string(257, 'x')).c_str()).size(), 260u);
  EXPECT_EQ(full(("C:\\" + std::string(258, 'x')).c_str()), "error 206");
  Override lost{settings().drives, Drives{{"T:", support::drive_folder() + "/gone"}}};
  EXPECT_EQ(machine("T:\\x"), "error 3");
}

TEST(Paths, FullPath) {
  Override fixed{settings().current_folder, "T:\\Un\\Deux"};
  const std::pair<const char*, const char*> cases[] = {
      {"a.txt", "T:\\Un\\Deux\\a.txt"},
      {"..\\a/b\\", "T:\\Un\\a\\b\\"},
      {"\\a", "T:\\a"},
      {"t:a", "T:\\Un\\Deux\\a"},
      {"C:a", "C:\\a"},
      {"C:\\..\\..\\a\\.\\b\\..", "C:\\a"},
      {"C:\\a\\..", "C:\\"},
      {"\\\\srv\\share\\..\\..\\a", "\\\\srv\\share\\a"},
      {"//srv/share", "\\\\srv\\share"},
  };
  for (const auto& [path, expected] : cases) EXPECT_EQ(full(path), expected) << path;

  char out[] = "untouched";
  EXPECT_EQ(full_path("", out, sizeof out), 0);
  EXPECT_EQ(full_path("C:\\abcdefg", out, sizeof out), 11);
  EXPECT_STREQ(out, "untouched");
  EXPECT_EQ(full_path("C:\\abcdef", out, sizeof out), 9);
}

TEST(Paths, CurrentFolder) {
  touch(u8"Courant/ici");
  const fs::path former = fs::current_path();
  ASSERT_TRUE(set_current_folder("T:\\COURANT"));
  char out[kMaxPath + 1];
  EXPECT_TRUE(current_folder(out, sizeof out));
  EXPECT_STREQ(out, "T:\\Courant");
  EXPECT_EQ(machine("ICI"), "/Courant/ici");
  EXPECT_FALSE(set_current_folder("T:\\Courant\\ici"));
  fs::current_path(former);
}

TEST(Paths, DrivesAndShares) {
  touch(u8"Partage/Base/x");
  const std::string root = support::drive_folder();
  Override fixed{
      settings().drives,
      Drives{{"t:", root}, {"\\\\srv\\share", root + "/Partage/"}, {"D:", root + "/Partage/Base"}}};
  EXPECT_EQ(engine_path(root + "/Partage/Base/x"), "D:\\x");
  EXPECT_EQ(engine_path(root + "/Partage/Baser"), "\\\\srv\\share\\Baser");
  EXPECT_EQ(machine("\\\\SRV\\Share\\base\\X"), "/Partage/Base/x");

  char list[16];
  EXPECT_EQ(drives(list, sizeof list), 12);
  EXPECT_EQ(std::string(list, 13), std::string("C:\\\0D:\\\0T:\\\0", 13));
  EXPECT_EQ(drives(list, 12), 13);

  EXPECT_EQ(drive_type("C:\\"), kDriveFixed);
  EXPECT_EQ(drive_type("D:\\"), kDriveFixed);
  EXPECT_EQ(drive_type("\\\\srv\\share\\"), kDriveNetwork);
  EXPECT_EQ(drive_type("Q:\\"), kDriveUnknown);
  EXPECT_NE(volume_serial("C:\\"), volume_serial("D:\\"));
}

TEST(Paths, SpecialFoldersLieInTheHomeFolder) {
  char out[kMaxPath + 1];
  ASSERT_TRUE(special_folder(kFolderUserData, out, sizeof out));
  std::string place;
  ASSERT_TRUE(machine_path(out, place));
  EXPECT_TRUE(fs::is_directory(place));
  EXPECT_EQ(fs::path(place).parent_path(), home_folder());
  EXPECT_FALSE(special_folder(0x99, out, sizeof out));
  Override none{settings().special_folder, [](uint32_t) { return std::nullopt; }};
  EXPECT_FALSE(special_folder(kFolderUserData, out, sizeof out));
}

}  // namespace
