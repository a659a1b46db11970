#include "engine/core/Task.h"

namespace engine {

Routine TaskBase::WaitUntilComplete() const {
  co_await Until([this] { return IsComplete(); });
}

void TaskBase::Execute() {
  try {
    ExecuteTask();
  } catch (const std::exception& e) {
    mMessage = e.what();
    mFailed = true;
  } catch (...) {
    mMessage = "unknown exception";
    mFailed = true;
  }
  mComplete = true;  // set last: a thread that sees it also sees the result
  mComplete.notify_all();
}

}  // namespace engine
