#include "platform/processes.h"

#include <fcntl.h>
#include <pwd.h>
#include <signal.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstdio>
#include <cstring>
#include <new>
#include <vector>

#include "platform/errors.h"
#include "platform/files/disk.h"
#include "platform/files/names.h"
#include "platform/formats.h"
#include "platform/paths.h"
#include "platform/settings.h"

namespace platform {

namespace {

/// The words of a text; quotes keep blanks, and \" is a quote inside a word.
std::vector<std::string> words(std::string_view text) {
  std::vector<std::string> found;
  bool quoted = false, inside = false;
  for (size_t i = 0; i < text.size(); ++i) {
    char c = text[i];
    if (is_blank(c) && !quoted) {
      inside = false;
      continue;
    }
    if (!inside) found.emplace_back();
    inside = true;
    if (c == '\\' && i + 1 < text.size() && text[i + 1] == '"') {
      c = text[++i];
    } else if (c == '"') {
      quoted = !quoted;
      continue;
    }
    found.back() += c;
  }
  return found;
}

std::string quoted(const std::string& word) {
  if (!word.empty() && word.find_first_of(" \t\"") == std::string::npos) return word;
  std::string text = "\"";
  for (char c : word) text.append(c == '"' ? "\\" : "").append(1, c);
  return text + "\"";
}

/// The machine's path of a program; a bare name is looked for where the system looks.
bool program_file(const std::string& name, std::string& path) {
  if (name.find_first_of("\\/:") == std::string::npos) {
    path = to_utf8(name);
    return !name.empty() || fail(kFileMissing);
  }
  return machine_path(name.c_str(), path);
}

/// Ends a child that could not become the program, and tells why through the pipe.
[[noreturn]] void give_up(int report) {
  const int error = errno;
  [[maybe_unused]] const ssize_t written = ::write(report, &error, sizeof error);
  _exit(127);
}

/// In the child, where only few calls are safe.
[[noreturn]] void become(const char* path, char* const* arguments, const char* folder, int report) {
  syscall(SYS_close_range, 3u, ~0u, 4u);  // 4: close on exec, the pipe as well
  sigset_t none;
  sigemptyset(&none);
  sigprocmask(SIG_SETMASK, &none, nullptr);
  if (!folder || chdir(folder) == 0) execvp(path, arguments);
  give_up(report);
}

bool start(const std::string& program, const std::vector<std::string>& words, const char* folder) {
  std::string path, place;
  if (!program_file(program, path) || (folder && *folder && !machine_path(folder, place))) return false;
  std::vector<std::string> texts{path};
  for (const std::string& word : words) texts.push_back(to_utf8(word));
  std::vector<char*> arguments;
  for (std::string& text : texts) arguments.push_back(text.data());
  arguments.push_back(nullptr);

  int ends[2];
  if (pipe2(ends, O_CLOEXEC) != 0) return fail_errno();
  const Descriptor reading(ends[0]);
  Descriptor writing(ends[1]);
  // The program is a grandchild: the system waits for it in our place.
  const pid_t child = fork();
  if (child < 0) return fail_errno();
  if (child == 0) {
    setsid();
    const pid_t own = vfork();  // no second copy of a large process
    if (own == 0) become(path.c_str(), arguments.data(), place.empty() ? nullptr : place.c_str(), ends[1]);
    if (own < 0) give_up(ends[1]);
    _exit(0);
  }
  writing = Descriptor();
  while (waitpid(child, nullptr, 0) < 0 && errno == EINTR) {
  }
  int error = 0;
  uint32_t done = 0;
  if (!read_all(reading.get(), &error, sizeof error, done) || done == 0) return true;
  errno = error;
  return fail_errno();
}

}  // namespace

bool program_path(char* out, int capacity) {
  if (capacity > 0) *out = '\0';
  if (settings().program_path) return give(*settings().program_path, out, capacity);
  char path[PATH_MAX];
  const ssize_t length = readlink("/proc/self/exe", path, sizeof path);
  return length > 0 ? give(engine_path(std::string(path, length)), out, capacity) : fail_errno();
}

uint32_t process_id() {
  return static_cast<uint32_t>(getpid());
}

void end_process(int code) {
  _exit(code);
}

std::string command_line() {
  if (settings().command_line) return *settings().command_line;
  std::string content, line, word;
  const Descriptor file(::open("/proc/self/cmdline", O_RDONLY | O_CLOEXEC));
  char block[4096];
  for (ssize_t length; (length = ::read(file.get(), block, sizeof block)) > 0;) content.append(block, length);
  for (size_t at = 0; at < content.size(); at += strlen(content.c_str() + at) + 1) {
    from_utf8(content.c_str() + at, word);
    line += (at ? " " : "") + quoted(word);
  }
  return line;
}

bool start_program(const char* path, const char* arguments, const char* folder) try {
  if (settings().start_program) return settings().start_program(path, arguments ? arguments : "");
  return start(path, words(arguments ? arguments : ""), folder);
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

bool start_command(const char* line) try {
  std::string_view rest = line;
  while (!rest.empty() && is_blank(rest.front())) rest.remove_prefix(1);
  const bool quotes = rest.starts_with('"');
  if (quotes) rest.remove_prefix(1);
  const size_t length = std::min(rest.find_first_of(quotes ? "\"" : " \t"), rest.size());
  const std::string program(rest.substr(0, length));
  rest.remove_prefix(std::min(length + 1, rest.size()));
  return start_program(program.c_str(), std::string(rest).c_str(), nullptr);
} catch (const std::bad_alloc&) {
  return fail(kNoMemory);
}

std::string user_name() {
  if (settings().user_name) return *settings().user_name;
  passwd entry, *found = nullptr;
  char buffer[4096];
  std::string name;
  if (getpwuid_r(geteuid(), &entry, buffer, sizeof buffer, &found) == 0 && found)
    from_utf8(found->pw_name, name);
  return name;
}

std::string computer_name() {
  if (settings().computer_name) return *settings().computer_name;
  char host[HOST_NAME_MAX + 1] = "";
  gethostname(host, HOST_NAME_MAX);
  std::string name;
  from_utf8(host, name);
  return name;
}

int write_output(const char* text) {
  const std::string line = std::string(text) + "\r\n";
  const std::string bytes = to_utf8(line);
  const bool written = fwrite(bytes.data(), 1, bytes.size(), stdout) == bytes.size() && fflush(stdout) == 0;
  return written ? static_cast<int>(line.size()) : 0;
}

void debug_output(const char* text) {
  fputs(to_utf8(text).c_str(), stderr);
}

}  // namespace platform
