#pragma once
#include <array>

namespace engine {

// Measures how long the graphics card draws. Results come some frames later: reading them at once would wait for the card.
class GpuTimer {
 public:
  void Open();  // call this for each new OpenGL context
  // Returns the result of the oldest measurement in milliseconds; 0: unknown. Call this before Begin, which skips its measurement
  // if no query is free.
  float TakeOldestResult();
  void Begin();
  void End();

 private:
  struct Query {
    unsigned name = 0;       // of the OpenGL object; 0: the driver can't measure times
    bool isStarted = false;  // its result hasn't been taken yet
  };
  std::array<Query, 4> queries{};  // used in turn
  size_t oldest = 0;               // query with the oldest measurement, which the next one replaces
  bool isRunning = false;
};

}  // namespace engine
