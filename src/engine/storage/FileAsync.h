#pragma once
#include <atomic>
#include <exception>
#include <memory>
#include "engine/core/Pointers.h"
#include "engine/core/Routine.h"
#include "engine/storage/Files.h"

namespace engine {

// Something that the file worker does. Wait for it in a routine: co_await task->WaitUntilComplete(), or co_await task.
class FileTaskBase {
 public:
  virtual ~FileTaskBase() = default;
  bool IsComplete() const { return mComplete; }        // with or without failure
  bool IsFailed() const { return mFailed; }
  bool IsDone() const { return mComplete; }
  std::string Exception() const { return message; }    // why it failed; "" when it didn't
  void Wait() const { mComplete.wait(false); }         // stops the thread that calls, also for all tasks before it
  Routine WaitUntilComplete() const;

 protected:
  virtual void ExecuteTask() = 0;
 private:
  friend struct FileAsync;
  void Execute();
  std::atomic<bool> mFailed = false, mComplete = false;
  std::string message;
};

template <class TResult = void> class FileTask final : public FileTaskBase {
 public:
  explicit FileTask(std::function<TResult()> taskAction) : mTaskAction(std::move(taskAction)) {
    if (!mTaskAction) throw std::invalid_argument("taskAction");
  }
  const TResult& Result() const { Wait(); return mResult; }            // of a failed one: empty
  void Dispose() { mResult = TResult(); }              // lets go of the result
 private:
  void ExecuteTask() override { mResult = mTaskAction(); }
  std::function<TResult()> mTaskAction;
  TResult mResult{};
};
template <> class FileTask<void> final : public FileTaskBase {
 public:
  explicit FileTask(std::function<void()> taskAction) : mTaskAction(std::move(taskAction)) {
    if (!mTaskAction) throw std::invalid_argument("taskAction");
  }
 private:
  void ExecuteTask() override { mTaskAction(); }
  std::function<void()> mTaskAction;
};

// Whole-file reads and writes off the main thread, by one worker, in the order in which they were asked for. Those still
// queued when the game ends are done before it does.
struct FileAsync {
  static Shared<FileTask<std::vector<uint8_t>>> ReadAllBytes(std::string path);
  static Shared<FileTask<std::string>> ReadAllText(std::string path);
  static Shared<FileTask<std::vector<std::string>>> ReadAllLines(std::string path);
  static Shared<FileTask<>> WriteAllBytes(std::string path, std::vector<uint8_t> bytes);
  static Shared<FileTask<>> WriteAllText(std::string path, std::string contents);
  static Shared<FileTask<>> WriteAllLines(std::string path, std::vector<std::string> contents);
 private:
  static void Enqueue(std::shared_ptr<FileTaskBase> task);
  template <class T> static Shared<FileTask<T>> Start(std::function<T()> action);
};

}  // namespace engine
