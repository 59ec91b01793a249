// The sample project from the start of its launcher on, beside the same program in Lua: milliseconds until the
// first line is there and until the end.

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <string>
#include <vector>

namespace {

// Runs the engine's launcher and Lua as child processes that write into a pipe, and takes the time
// from before the spawn until the first bytes arrive and until the child has ended. Run repeats a
// command kRounds times and keeps the least of each time, so the two may come from different
// rounds. main runs the sample tool with the project's path before it measures.
constexpr int kRounds = 30;
// Each line is flushed, since Lua holds back output to a pipe and the first line would otherwise
// arrive late.
constexpr char kLua[] = R"(
local function steps(cx, cy)
  local x, y, n = 0, 0, 0
  while x * x + y * y < 4 and n < 60 do
    x, y = x * x - y * y + cx, 2 * x * y + cy
    n = n + 1
  end
  return n
end
local inside = 0
for row = 0, 24 do
  local line = ""
  for column = 0, 77 do
    local n = steps(column * 3 / 78 - 2.1, row * 24 / 240 - 1.2)
    if n == 60 then inside = inside + 1 line = line .. "#"
    elseif n > 9 then line = line .. "+"
    elseif n > 4 then line = line .. "."
    else line = line .. " " end
  end
  print(line) io.flush()
end
print(inside .. " points are inside.")
)";

struct Times {
  double first = 1e9, all = 1e9;
};

Times Run(std::vector<std::string> command) {
  // posix_spawnp wants writable strings and a null pointer at the end. command is Run's own copy
  // and does not change from here on, so the pointers stay valid.
  std::vector<char*> arguments;
  for (std::string& argument : command) arguments.push_back(argument.data());
  arguments.push_back(nullptr);
  Times best;
  for (int i = 0; i < kRounds; ++i) {
    int ends[2];
    // Both ends close by themselves when the child starts its program; the duplicate placed on
    // descriptor 1 stays open.
    if (pipe2(ends, O_CLOEXEC)) return best;
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[1], 1);
    const auto start = std::chrono::steady_clock::now();
    const auto passed = [=] {
      return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    };
    pid_t child;
    const int refused = posix_spawnp(&child, arguments[0], &actions, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    // With this end still open here, the reads below would never see the end of the output.
    close(ends[1]);
    char block[4096];
    if (!refused && read(ends[0], block, sizeof block) > 0) best.first = std::min(best.first, passed());
    // Empties the pipe, so that a child with much output does not block on a full one.
    while (!refused && read(ends[0], block, sizeof block) > 0) {
    }
    close(ends[0]);
    if (refused || waitpid(child, nullptr, 0) != child) return best;
    best.all = std::min(best.all, passed());
  }
  return best;
}

}  // namespace

int main() {
  // Two levels up from the program: /b/bench/start gives /b.
  const std::filesystem::path build = std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path();
  const std::string project = (build / "Mandelbrot.KVL").string();
  std::string enginePath = "C:" + project;
  std::ranges::replace(enginePath, '/', '\\');
  Run({build / "tools/sample", enginePath});
  const Times engine = Run({build / "tools/launcher", build / "src/libkv160vm.so", project});
  const Times lua = Run({"lua5.4", "-e", kLua});
  std::printf("%-12s %8s %8s\n", "ms", "engine", "lua5.4");
  std::printf("%-12s %8.1f %8.1f\n%-12s %8.1f %8.1f\n", "first line", engine.first, lua.first, "whole run",
              engine.all, lua.all);
}
