#pragma once
#include <functional>
#include <memory>
#include <string>

namespace engine {

class FileDescriptor;

// A text file that must not be lost, such as the player's settings. A new text is on the disk before it replaces the previous one,
// which is kept as NAME.last and is the fallback if the file is lost or damaged. The file is locked as long as the DurableFile or a
// copy of it exists: no other program, and no other DurableFile, can use it.
class DurableFile {
 public:
  // Throws std::runtime_error if another program, or another DurableFile, uses the file and doesn't release it within 3 s.
  explicit DurableFile(const std::string& path);

  enum class Version { None, Latest, Previous };
  using Parser = std::function<void(const std::string& text)>;  // throws if the text is damaged
  // Passes the latest text to `parse`, or the previous one if the latest is lost or damaged. Returns which of them was read. A
  // damaged file is renamed to NAME.damaged, and an error is logged.
  Version Read(const Parser& parse) const;

  void Write(const std::string& text) const;  // may be called on any thread, but not concurrently; throws if it fails

 private:
  std::string path;
  std::shared_ptr<const FileDescriptor> lock;  // holds the lock; not open in a folder without write access
};

}  // namespace engine
