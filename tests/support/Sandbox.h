#pragma once

#include <string>
#include <vector>

namespace support {

/// A folder of its own for everything that this test process keeps: KOVALIN_HOME, and T: as its drive for
/// files. Gone at the end of the process that made it; child processes inherit it through the environment.
class Sandbox {
 public:
  Sandbox();
  ~Sandbox();
  Sandbox(const Sandbox&) = delete;
  Sandbox& operator=(const Sandbox&) = delete;

 private:
  std::string m_folder;
};

/// The machine's path (UTF-8) of the folder behind T:.
std::string drive_folder();

/// Runs a program of the test build ("foundation_reader") with arguments; answers its exit code, -1 for a
/// signal. `output` receives what it wrote.
int run_program(const std::string& name, const std::vector<std::string>& arguments,
                std::string* output = nullptr);

}  // namespace support
