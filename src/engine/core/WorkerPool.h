#pragma once
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace engine {

// Threads that process one queue. Work begins in the order of the queue; with several threads, it may end in another. The
// destructor waits until the queue is empty. Work may create textures and meshes, but must not use scene objects or read a Ref. It
// hands its results over with MainThread.
class WorkerPool {
 public:
  WorkerPool(std::string name, int count);  // name: prefix of the threads' names, followed by a number
  ~WorkerPool();
  WorkerPool(const WorkerPool&) = delete;
  WorkerPool& operator=(const WorkerPool&) = delete;
  void Run(std::function<void()> work);  // exceptions are logged

 private:
  void ProcessQueue();
  std::mutex mutex;
  std::condition_variable queueChanged;
  std::deque<std::function<void()>> queue;
  bool isStopping = false;
  std::vector<std::thread> threads;
};

// Runs functions on the main thread, for the results of other threads.
struct MainThread {
  static bool IsCurrent();
  static void Run(std::function<void()> task);    // at once if called on the main thread, otherwise in the next frame
  static void Later(std::function<void()> task);  // always in the next frame
};

}  // namespace engine
