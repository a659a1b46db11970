#pragma once
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace engine {

// Threads that take work from one queue, first in, first out. Whoever ends them waits until the queue is empty.
// Work uses no scene objects and none of the engine's other objects: hand results over with MainThread.
class Workers {
 public:
  Workers(std::string name, int count);  // threads are named with their number behind it
  ~Workers();
  Workers(const Workers&) = delete;
  Workers& operator=(const Workers&) = delete;
  void Run(std::function<void()> work);  // what it throws is logged

 private:
  void Take();
  std::mutex mutex;
  std::condition_variable changed;
  std::deque<std::function<void()>> queue;
  bool ending = false;
  std::vector<std::thread> threads;
};

// For what other threads found out.
struct MainThread {
  static bool IsThis();
  static void Run(std::function<void()> task);    // at once on the main thread, else in its next frame
  static void Later(std::function<void()> task);  // in its next frame
};

}  // namespace engine
