#include "engine/core/Workers.h"
#include <malloc.h>
#include <sys/prctl.h>
#include "engine/core/Event.h"
#include "engine/core/Frame.h"
#include "engine/core/Static.h"

namespace engine {

// Only two arenas, so that threads reuse memory that others have freed.
[[maybe_unused]] static const int isMemoryShared = mallopt(M_ARENA_MAX, 2);

Workers::Workers(std::string name, int count) {
  for (int i = 0; i < count; ++i)
    threads.emplace_back([this, name = name + std::to_string(i)] {
      prctl(PR_SET_NAME, name.c_str());  // the system keeps the first 15 characters
      ProcessQueue();
    });
}

Workers::~Workers() {
  {
    std::lock_guard lock(mutex);
    ending = true;
  }
  changed.notify_all();
  for (auto& thread : threads) thread.join();
}

void Workers::Run(std::function<void()> work) {
  {
    std::lock_guard lock(mutex);
    queue.push_back(std::move(work));
  }
  changed.notify_one();
}

void Workers::ProcessQueue() {
  for (std::unique_lock lock(mutex);;) {
    changed.wait(lock, [this] { return ending || !queue.empty(); });
    if (queue.empty()) return;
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

static const std::thread::id mainThread = std::this_thread::get_id();
struct Tasks : StaticBase {
  std::mutex mutex;
  std::vector<std::function<void()>> waiting;
  std::vector<std::function<void()>> Take() {
    std::lock_guard lock(mutex);
    return std::exchange(waiting, {});
  }
  void ResetValue() override { Take(); }  // pending tasks belong to the world that ends
};
static Tasks tasks;

bool MainThread::IsThis() { return std::this_thread::get_id() == mainThread; }
void MainThread::Run(std::function<void()> task) {
  if (IsThis()) task();
  else Later(std::move(task));
}
void MainThread::Later(std::function<void()> task) {
  std::lock_guard lock(tasks.mutex);
  tasks.waiting.push_back(std::move(task));
}

static const EveryFrame runTasks([] {
  for (auto& task : tasks.Take()) {
    try {
      task();
    } catch (...) {
      ReportException(nullptr);
    }
  }
});

}  // namespace engine
