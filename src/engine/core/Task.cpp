#include "engine/core/Task.h"

namespace engine {

Routine TaskBase::WaitUntilComplete() const {
  co_await Until([this] { return IsComplete(); });
}

void TaskBase::Execute() {
  try {
    ExecuteTask();
  } catch (const std::exception& e) {
    message = e.what();
    mFailed = true;
  }
  mComplete = true;  // last: whoever sees it sees the rest
  mComplete.notify_all();
}

}  // namespace engine
