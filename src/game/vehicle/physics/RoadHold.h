#pragma once
#include "engine/core/Maths.h"

namespace KovraEngine {

// Keeps a fast car on its wheels where its springs, which only push, would let it fly: over crests, out of dips, down from a banked
// bend. Off a ramp it does fly, and is free until it touches ground again.
class RoadHold {
 public:
  // m/s that the car is pulled down in this step. isOnWheels: one of them touches ground
  float Pull(engine::Vector3 place, engine::Vector3 velocity, bool isOnWheels, float step);

 private:
  bool isHeld = false;
};

}  // namespace KovraEngine
