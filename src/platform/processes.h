#pragma once

#include <cstdint>
#include <string>

namespace platform {

bool program_path(char* out, int capacity);  // engine path; empty when it does not fit
uint32_t process_id();
[[noreturn]] void end_process(int code);  // at once, without clean-up

/// The program and its arguments as one text; those with blanks or quotes are quoted.
std::string command_line();

/// Starts a program that nobody waits for. It inherits no file. False: it could not be started. The folder
/// may be null: the current one.
bool start_program(const char* path, const char* arguments, const char* folder);
/// The same from one text: its first word or quoted part is the program, the rest its arguments.
bool start_command(const char* line);

std::string user_name();  // these two: empty when unknown
std::string computer_name();

/// Writes a line to the standard output; answers the characters written, with CR LF.
int write_output(const char* text);
void debug_output(const char* text);

/// The system that programs ask about.
struct SystemVersion {
  uint32_t platform = 2, major = 6, minor = 1, build = 7601;
  const char* service = "Service Pack 1";
  uint32_t product = 1, processor = 0;
};
constexpr SystemVersion system_version() {
  return {};
}

}  // namespace platform
