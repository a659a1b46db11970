#pragma once
#include "engine/core/NotBuilt.h"

namespace KovraEngine::Replays {

// One recorded drive of one car.
class Replay {
 public:
  float LapTime() const { return engine::NotBuilt("Replay::LapTime"); }                // s; 0: not finished
  float Duration() const { return engine::NotBuilt("Replay::Duration"); }              // s
};

}  // namespace KovraEngine::Replays
