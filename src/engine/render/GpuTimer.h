#pragma once
#include <array>

namespace engine {

// Measures how long the graphics card draws. Results come some frames later: reading them at once would wait for the card.
class GpuTimer {
 public:
  void Open();  // call this for each new OpenGL context
  // Returns the result of the oldest measurement in milliseconds; 0: unknown. To be called before Begin, which reuses its query.
  float TakeOldestResult();
  void Begin();
  void End();

 private:
  struct Query {
    unsigned name = 0;
    bool isStarted = false;  // its result hasn't been taken yet
  };
  std::array<Query, 4> queries{};
  size_t next = 0;
  bool isRunning = false;
};

}  // namespace engine
