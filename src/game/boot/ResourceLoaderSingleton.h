#pragma once
#include <functional>
#include <utility>
#include <vector>
#include "core/MonoSingleton.h"
#include "engine/core/Routine.h"

namespace Kovra {

// A manager that loads a set of resources in parallel, and unloads them before the next set. It is created at its first use.
// Derived classes override Load to queue their tasks, and destroy in OnUnload what the tasks have created:
//   engine::Ref<engine::RunningRoutine> Load() override {
//     EnqueueTask([this] { return LoadPictures(); });
//     return ResourceLoaderSingleton::Load();
//   }
template <class T> class ResourceLoaderSingleton : public MonoSingleton<T>::Default {
 public:
  using Task = std::function<engine::Routine()>;
  ResourceLoaderSingleton& EnqueueTask(Task task) {
    if (task) mQueuedTasks.push_back(std::move(task));
    return *this;
  }
  virtual engine::Ref<engine::RunningRoutine> Load() {  // the result becomes null when everything is loaded
    Unload();
    return this->StartRoutine(LoadAll());
  }
  bool Unload() override {  // returns true: the memory was freed, see Object::Unload
    for (auto& task : std::exchange(mCurrentLoadTasks, {}))
      if (task) task->Stop();
    OnUnload();
    return true;
  }

  // ---- not called by the game yet
  void ClearQueuedTasks() { mQueuedTasks.clear(); }

 protected:
  virtual void OnUnload() {}

 private:
  engine::Routine LoadAll() {
    for (Task& task : std::exchange(mQueuedTasks, {})) mCurrentLoadTasks.push_back(this->StartRoutine(task()));
    const auto tasks = mCurrentLoadTasks;  // a copy, since Unload may empty the list meanwhile
    for (auto& task : tasks)
      while (task) co_await engine::NextFrame();
  }
  std::vector<Task> mQueuedTasks;
  std::vector<engine::Ref<engine::RunningRoutine>> mCurrentLoadTasks;
};

}  // namespace Kovra
