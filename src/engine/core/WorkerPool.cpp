#include "engine/core/WorkerPool.h"
#include <malloc.h>
#include <sys/prctl.h>
#include "engine/core/Event.h"
#include "engine/core/Frame.h"
#include "engine/core/Static.h"

namespace engine {

// Lets all threads share two memory pools of the allocator, so that each reuses what others have freed.
static const AtStartup shareMemory([] { mallopt(M_ARENA_MAX, 2); });

WorkerPool::WorkerPool(std::string name, int count) {
  for (int i = 0; i < count; ++i)
    threads.emplace_back([this, name = name + std::to_string(i)] {
      prctl(PR_SET_NAME, name.c_str());  // the system keeps the first 15 characters
      ProcessQueue();
    });
}

WorkerPool::~WorkerPool() {
  {
    std::lock_guard lock(mutex);
    isStopping = true;
  }
  queueChanged.notify_all();
  for (auto& thread : threads) thread.join();
}

void WorkerPool::Run(std::function<void()> work) {
  {
    std::lock_guard lock(mutex);
    queue.push_back(std::move(work));
  }
  queueChanged.notify_one();
}

void WorkerPool::ProcessQueue() {
  std::unique_lock lock(mutex);
  while (true) {
    queueChanged.wait(lock, [this] { return isStopping || !queue.empty(); });
    if (queue.empty()) return;  // it is stopping, and all work is done
    const std::function<void()> work = std::move(queue.front());
    queue.pop_front();
    lock.unlock();
    try {
      work();
    } catch (...) {
      ReportException(nullptr);
    }
    lock.lock();
  }
}

// ---- the main thread

static const std::thread::id mainThreadId = std::this_thread::get_id();

// Derives from StaticBase so that a reset drops the pending tasks: they belong to the world that ends.
struct MainThreadTasks : StaticBase {
  std::mutex mutex;
  std::vector<std::function<void()>> pending;
  std::vector<std::function<void()>> TakeAll() {
    std::lock_guard lock(mutex);
    return std::exchange(pending, {});
  }
  void ResetValue() override { TakeAll(); }
};
static MainThreadTasks mainThreadTasks;

bool MainThread::IsCurrent() { return std::this_thread::get_id() == mainThreadId; }
void MainThread::Run(std::function<void()> task) {
  if (IsCurrent()) task();
  else Later(std::move(task));
}

void MainThread::Later(std::function<void()> task) {
  std::lock_guard lock(mainThreadTasks.mutex);
  mainThreadTasks.pending.push_back(std::move(task));
}

static const EveryFrame runTasks([] {
  for (auto& task : mainThreadTasks.TakeAll()) {
    try {
      task();
    } catch (...) {
      ReportException(nullptr);
    }
  }
});

}  // namespace engine
