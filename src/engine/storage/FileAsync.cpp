#include "engine/storage/FileAsync.h"

namespace engine {

static Workers& Worker() {
  static Workers worker("FileAsyncWorker", 1);
  return worker;
}
template <class T> static Shared<FileTask<T>> Start(std::function<T()> action) { return StartTask(Worker(), std::move(action)); }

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
Shared<FileTask<>> FileAsync::WriteAllText(std::string path, std::string contents, Encoding as) {
  return Start<void>([path = std::move(path), contents = std::move(contents), as] { Files::WriteAllText(path, contents, as); });
}
Shared<FileTask<>> FileAsync::WriteAllLines(std::string path, std::vector<std::string> contents, Encoding as) {
  return Start<void>([path = std::move(path), contents = std::move(contents), as] { Files::WriteAllLines(path, contents, as); });
}

}  // namespace engine
