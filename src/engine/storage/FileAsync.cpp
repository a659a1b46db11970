#include "engine/storage/FileAsync.h"
#include "engine/core/Workers.h"

namespace engine {

Routine FileTaskBase::WaitUntilComplete() const { co_await Until([this] { return IsComplete(); }); }

void FileTaskBase::Execute() {
  try { ExecuteTask(); }
  catch (const std::exception& e) { message = e.what(), mFailed = true; }
  mComplete = true;                                    // last: whoever sees it sees the rest
  mComplete.notify_all();
}

void FileAsync::Enqueue(std::shared_ptr<FileTaskBase> task) {
  static Workers worker("FileAsyncWorker", 1);
  worker.Run([task = std::move(task)] { task->Execute(); });
}

template <class T> Shared<FileTask<T>> FileAsync::Start(std::function<T()> action) {
  auto task = MakeShared<FileTask<T>>(std::move(action));
  Enqueue(task);
  return task;
}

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
Shared<FileTask<>> FileAsync::WriteAllText(std::string path, std::string contents) {
  return Start<void>([path = std::move(path), contents = std::move(contents)] { Files::WriteAllText(path, contents); });
}
Shared<FileTask<>> FileAsync::WriteAllLines(std::string path, std::vector<std::string> contents) {
  return Start<void>([path = std::move(path), contents = std::move(contents)] { Files::WriteAllLines(path, contents); });
}

}  // namespace engine
