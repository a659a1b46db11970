#pragma once
#include <functional>
#include <memory>
#include <string>

namespace engine {

// A text file that nobody wants to lose, as the player's settings. What is written is on the disk before it takes the place of the
// text before it, which stays beside it as NAME.last and stands in when the file is lost or damaged. Only one program has it at a
// time, from the first to the last KeptFile with that path.
class KeptFile {
 public:
  explicit KeptFile(const std::string& path);  // std::runtime_error when another program has it and keeps it for seconds

  // Hands over the text, else the one before it, Earlier. A text at which `take` throws is damaged: it is put aside as
  // NAME.damaged, and told.
  enum class Found { Nothing, Last, Earlier };
  Found Read(const std::function<void(const std::string& text)>& take) const;
  void Write(const std::string& text) const;  // on any thread, one at a time; what keeps it from that is thrown

  // Renames a file, without taking the place of earlier ones: NAME.damaged, NAME.damaged2 … Its new path.
  static std::string PutAside(const std::string& path, const std::string& ending);

 private:
  std::string path;
  std::shared_ptr<const int> lock;  // an open file
};

}  // namespace engine
