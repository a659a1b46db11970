#pragma once
#include <array>

namespace engine {

// Tells how long the card draws, some frames later: who asks at once waits until it is done.
class CardClock {
 public:
  void Open();    // once there is a context
  float Begin();  // milliseconds between an earlier Begin and its End; 0: not known
  void End();

 private:
  struct Query {
    unsigned name = 0;
    bool isAsked = false;
  };
  std::array<Query, 4> queries{};
  size_t next = 0;
  bool isRunning = false;
};

}  // namespace engine
