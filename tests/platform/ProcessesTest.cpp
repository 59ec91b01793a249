#include "platform/processes.h"

#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <fstream>

#include "platform/errors.h"
#include "platform/settings.h"
#include "support/Sandbox.h"

namespace {

using platform::Override;
using platform::settings;

std::string written(const std::string& name) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
  std::string content;
  while (content.empty() && std::chrono::steady_clock::now() < end) {
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    std::ifstream file(support::drive_folder() + "/" + name);
    std::getline(file, content, '\0');
  }
  return content;
}

TEST(Processes, StartsAProgramWithItsArguments) {
  std::ofstream(support::drive_folder() + "/\xC3\xA9t\xC3\xA9.sh")
      << "#!/bin/sh\nprintf '%s|' \"$PWD\" \"$@\" > \"$1\"\n";
  std::filesystem::permissions(support::drive_folder() + "/\xC3\xA9t\xC3\xA9.sh",
                               std::filesystem::perms::owner_all);
  const std::string target = support::drive_folder() + "/arguments";
  ASSERT_TRUE(
      platform::start_program("T:\\ÉTÉ.sh", ("\"" + target + "\" a \"b c\" \"\" é\\\"").c_str(), "T:\\"));
  EXPECT_EQ(written("arguments"), support::drive_folder() + "|" + target + "|a|b c||\xC3\xA9\"|");
}

TEST(Processes, ReportsWhatCannotStart) {
  EXPECT_FALSE(platform::start_program("T:\\missing.exe", nullptr, nullptr));
  EXPECT_EQ(platform::last_error(), platform::kFileMissing);
  EXPECT_FALSE(platform::start_command("no-such-program-anywhere x"));
  EXPECT_FALSE(platform::start_command(""));
}

TEST(Processes, SplitsACommandAtItsProgram) {
  std::string started;
  Override fixed{settings().start_program, [&](const std::string& program, const std::string& arguments) {
                   started = program + "|" + arguments;
                   return true;
                 }};
  EXPECT_TRUE(platform::start_command(" \"C:\\My Tool.exe\" a \"b c\""));
  EXPECT_EQ(started, "C:\\My Tool.exe| a \"b c\"");
  EXPECT_TRUE(platform::start_command("tool.exe"));
  EXPECT_EQ(started, "tool.exe|");
}

TEST(Processes, KnowsItself) {
  char path[260];
  ASSERT_TRUE(platform::program_path(path, sizeof path));
  EXPECT_TRUE(std::string(path).ends_with("\\test_platform")) << path;
  EXPECT_FALSE(platform::program_path(path, 4));
  EXPECT_NE(platform::command_line().find("test_platform"), std::string::npos);
  EXPECT_EQ(platform::process_id(), static_cast<uint32_t>(getpid()));
}

}  // namespace
