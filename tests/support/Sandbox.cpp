/*
 * Gives a test process a private folder tree with its own drive T:, and runs helper programs
 * within it. The first Sandbox creates the tree and publishes it through environment variables,
 * which programs started by run_program inherit. A Sandbox in such a program finds the drive
 * already named and reuses it. The creator alone removes the tree.
 */
#include "support/Sandbox.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>

namespace fs = std::filesystem;

namespace support {

namespace {
// A local static exists from its first use, whatever the order in which other static objects are
// built.
std::string& drive() {
  static std::string folder;
  return folder;
}
}  // namespace

Sandbox::Sandbox() {
  if (const char* inherited = getenv("KOVALIN_TEST_DRIVE")) {
    // m_folder stays empty, so the destructor leaves the folder to the process that made it.
    drive() = inherited;
    return;
  }
  std::string name = (fs::temp_directory_path() / "kovalin-test-XXXXXX").string();
  if (!mkdtemp(name.data())) abort();
  m_folder = name;
  fs::create_directory(m_folder + "/home");
  fs::create_directory(m_folder + "/drive");
  drive() = m_folder + "/drive";
  setenv("KOVALIN_HOME", (m_folder + "/home").c_str(), 1);
  setenv("KOVALIN_DRIVES", ("T:=" + drive()).c_str(), 1);
  setenv("KOVALIN_TEST_DRIVE", drive().c_str(), 1);
  fs::create_directory(m_folder + "/temporary");  // killed programs leave files there
  setenv("TMPDIR", (m_folder + "/temporary").c_str(), 1);
}

Sandbox::~Sandbox() {
  std::error_code ignored;
  if (!m_folder.empty()) fs::remove_all(m_folder, ignored);
}

std::string drive_folder() {
  return drive();
}

int run_program(const std::string& name, const std::vector<std::string>& arguments, std::string* output) {
  const char* folder = getenv("KOVALIN_TEST_PROGRAMS");
  const std::string path =
      (folder ? fs::path(folder) : fs::read_symlink("/proc/self/exe").parent_path()) / name;
  std::vector<char*> argv{const_cast<char*>(path.c_str())};
  for (const std::string& argument : arguments) argv.push_back(const_cast<char*>(argument.c_str()));
  argv.push_back(nullptr);

  int ends[2];
  if (pipe(ends) != 0) return -1;
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_adddup2(&actions, ends[1], 1);
  posix_spawn_file_actions_addclose(&actions, ends[0]);
  posix_spawn_file_actions_addclose(&actions, ends[1]);
  pid_t child = 0;
  const int refused = posix_spawn(&child, path.c_str(), &actions, nullptr, argv.data(), environ);
  posix_spawn_file_actions_destroy(&actions);
  // While the parent holds a write end, read would not report the end of the output.
  close(ends[1]);
  std::string text;
  char block[4096];
  // Reading to the end comes before waiting: a child that fills the pipe would otherwise block and
  // not exit.
  for (ssize_t n; !refused && (n = read(ends[0], block, sizeof block)) > 0;) text.append(block, n);
  close(ends[0]);
  if (output) *output = text;
  int status = 0;
  if (refused || waitpid(child, &status, 0) != child) return -1;
  return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

}  // namespace support
