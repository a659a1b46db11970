#pragma once
#include <unistd.h>
#include <utility>

namespace engine {

// Owns an open file or folder of the operating system, and closes it at the end.
class FileDescriptor {
 public:
  explicit FileDescriptor(int number = -1) : number(number) {}  // -1: opening has failed
  FileDescriptor(FileDescriptor&& other) noexcept : number(std::exchange(other.number, -1)) {}
  FileDescriptor& operator=(FileDescriptor&& other) noexcept {
    std::swap(number, other.number);
    return *this;
  }
  ~FileDescriptor() {
    if (IsOpen()) ::close(number);
  }
  bool IsOpen() const { return number >= 0; }
  int Number() const { return number; }

 private:
  int number;
};

}  // namespace engine
