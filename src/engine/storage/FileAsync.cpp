#include "engine/storage/FileAsync.h"

namespace engine {

static WorkerPool& FileThread() {
  static WorkerPool thread("FileAsyncWorker", 1);
  return thread;
}
// StartTask needs a std::function to find out the type of the result. This converts the lambdas below.
template <class T> static Shared<FileTask<T>> Start(std::function<T()> action) {
  return StartTask(FileThread(), std::move(action));
}

Shared<FileTask<>> FileAsync::Run(std::function<void()> work) { return Start<void>(std::move(work)); }
Shared<FileTask<std::vector<uint8_t>>> FileAsync::ReadAllBytes(std::string path) {
  return Start<std::vector<uint8_t>>([path = std::move(path)] { return Files::ReadAllBytes(path); });
}
Shared<FileTask<std::string>> FileAsync::ReadAllText(std::string path) {
  return Start<std::string>([path = std::move(path)] { return Files::ReadAllText(path); });
}
Shared<FileTask<std::vector<std::string>>> FileAsync::ReadAllLines(std::string path) {
  return Start<std::vector<std::string>>([path = std::move(path)] { return Files::ReadAllLines(path); });
}
Shared<FileTask<>> FileAsync::WriteAllBytes(std::string path, std::vector<uint8_t> bytes) {
  return Start<void>([path = std::move(path), bytes = std::move(bytes)] { Files::WriteAllBytes(path, bytes); });
}
Shared<FileTask<>> FileAsync::WriteAllText(std::string path, std::string contents, Encoding encoding) {
  return Start<void>(
      [path = std::move(path), contents = std::move(contents), encoding] { Files::WriteAllText(path, contents, encoding); });
}
Shared<FileTask<>> FileAsync::WriteAllLines(std::string path, std::vector<std::string> contents, Encoding encoding) {
  return Start<void>(
      [path = std::move(path), contents = std::move(contents), encoding] { Files::WriteAllLines(path, contents, encoding); });
}

}  // namespace engine
