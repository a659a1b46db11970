#pragma once
#include <atomic>
#include <functional>
#include <stdexcept>
#include <string>
#include <utility>
#include <variant>
#include "engine/core/Pointers.h"
#include "engine/core/Routine.h"
#include "engine/core/WorkerPool.h"

namespace engine {

// Work that another thread does. Wait for it in a routine: co_await task
class TaskBase {
 public:
  virtual ~TaskBase() = default;
  bool IsComplete() const { return mComplete; }  // also true after a failure
  bool IsDone() const { return IsComplete(); }   // the name that co_await needs
  bool IsFailed() const { return mFailed; }
  std::string Exception() const { return mMessage; }  // message of the failure, or ""
  // Blocks the calling thread until the task is complete. That can take long: earlier tasks of the same WorkerPool come first.
  void Wait() const { mComplete.wait(false); }
  void Execute();  // called once by the worker thread

  // ---- not called by the game yet
  Routine WaitUntilComplete() const;  // the caller has to keep the task alive until then; `co_await task` does so by itself

 protected:
  virtual void ExecuteTask() = 0;

 private:
  std::atomic<bool> mFailed = false;
  std::atomic<bool> mComplete = false;
  std::string mMessage;
};

// A task whose action returns a TResult. StartTask creates and starts it.
template <class TResult = void> class Task final : public TaskBase {
 public:
  // std::monostate is an empty type, for tasks without a result.
  using ResultType = std::conditional_t<std::is_void_v<TResult>, std::monostate, TResult>;
  explicit Task(std::function<TResult()> taskAction) : mTaskAction(std::move(taskAction)) {
    if (!mTaskAction) throw std::invalid_argument("a task needs an action");
  }
  const ResultType& Result() const {  // waits for the task; returns a default value after a failure
    Wait();
    return mResult;
  }
  void Dispose() { mResult = ResultType(); }  // frees the result; only after the task is complete

 private:
  void ExecuteTask() override {
    const std::function<TResult()> action = std::exchange(mTaskAction, nullptr);  // its captures are freed even after a failure
    if constexpr (std::is_void_v<TResult>) action();
    else mResult = action();
  }
  std::function<TResult()> mTaskAction;
  ResultType mResult{};
};

template <class T> Shared<Task<T>> StartTask(WorkerPool& workers, std::function<T()> action) {
  auto task = MakeShared<Task<T>>(std::move(action));
  workers.Run([task] { task->Execute(); });
  return task;
}

}  // namespace engine
