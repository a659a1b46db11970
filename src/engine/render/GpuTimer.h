#pragma once
#include <array>

namespace engine {

// Measures how long the graphics card draws. Results come some frames later: reading them at once would wait for the card.
class GpuTimer {
 public:
  void Open();    // call this once there is an OpenGL context
  float Begin();  // starts a measurement; returns the result of an earlier one in milliseconds; 0: unknown
  void End();

 private:
  struct Query {
    unsigned name = 0;
    bool isStarted = false;
  };
  std::array<Query, 4> queries{};
  size_t next = 0;
  bool isRunning = false;
};

}  // namespace engine
