#pragma once

// Inside the layer only: the files that stand for names which processes share.

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>

#include "platform/files/disk.h"
#include "platform/waits.h"

namespace platform {

/// A random number that stands for this process among those that share its names; at least 2.
uint32_t process_token();

/// One holder of a name. Every holder keeps a lock on the name's file, which the system takes back when the
/// process dies: a file without a lock is no object, and the next one to meet it removes it.
class NamedFile {
 public:
  struct Content {
    const void* data;  // the first bytes; the rest is 0
    size_t length;
    size_t size;
  };
  /// Joins the holders of the name, or becomes the first one when there is a content. `kind` keeps the names
  /// of different kinds apart; a kind whose layout changes gets a new letter. Null: an error number says why.
  static std::unique_ptr<NamedFile> open(char kind, const Name& name, const Content* initial);
  ~NamedFile();
  NamedFile(const NamedFile&) = delete;
  NamedFile& operator=(const NamedFile&) = delete;

  bool created() const { return m_created; }
  uint64_t size() const;
  bool owner_trusted() const;
  bool held_by(uint32_t process) const;
  void* map(size_t size, bool read_only = false) const;

  /// Frees the name when there is no other holder; false when there is.
  bool leave();

 private:
  NamedFile(std::string path, Descriptor file) : m_path(std::move(path)), m_file(std::move(file)) {}
  /// Null with errno EEXIST: somebody else was first.
  static std::unique_ptr<NamedFile> create(const std::string& path, Audience audience,
                                           const Content& content);

  const std::string m_path;
  const Descriptor m_file;
  bool m_created = false;
  bool m_holds = false;  // the name is ours to free
};

}  // namespace platform
