/*
 * Turns calls of Files into tasks: each function packs its arguments into a lambda, Start queues
 * it for the one worker thread, and the caller gets the task at once. What Files throws is thrown
 * inside the task, not at the call.
 */
#include "engine/storage/FileAsync.h"

namespace engine {

static WorkerPool& FileThread() {
  // A second thread could let a read overtake the write that was requested before it.
  static WorkerPool thread("FileAsyncWorker", 1);
  return thread;
}
// Returns a task with the result of the work.
template <class F> static auto Start(F work) { return StartTask(FileThread(), std::function(std::move(work))); }

Shared<FileTask<>> FileAsync::Run(std::function<void()> work) { return Start(std::move(work)); }

// ---- reading

Shared<FileTask<std::vector<uint8_t>>> FileAsync::ReadAllBytes(std::string path) {
  // The lambda owns its path, since it may run after this function has returned.
  return Start([path = std::move(path)] { return Files::ReadAllBytes(path); });
}
Shared<FileTask<std::string>> FileAsync::ReadAllText(std::string path) {
  return Start([path = std::move(path)] { return Files::ReadAllText(path); });
}
Shared<FileTask<std::vector<std::string>>> FileAsync::ReadAllLines(std::string path) {
  return Start([path = std::move(path)] { return Files::ReadAllLines(path); });
}

// ---- writing

Shared<FileTask<>> FileAsync::WriteAllBytes(std::string path, std::vector<uint8_t> bytes) {
  // Moving spares a copy of the bytes here, which can be large.
  return Start([path = std::move(path), bytes = std::move(bytes)] { Files::WriteAllBytes(path, bytes); });
}
Shared<FileTask<>> FileAsync::WriteAllText(std::string path, std::string contents, Encoding encoding) {
  return Start(
      [path = std::move(path), contents = std::move(contents), encoding] { Files::WriteAllText(path, contents, encoding); });
}
Shared<FileTask<>> FileAsync::WriteAllLines(std::string path, std::vector<std::string> contents, Encoding encoding) {
  return Start(
      [path = std::move(path), contents = std::move(contents), encoding] { Files::WriteAllLines(path, contents, encoding); });
}

}  // namespace engine
