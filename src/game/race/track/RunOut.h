#pragma once
#include <vector>
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"

namespace KovraEngine {
class DriftCar;
}

// Brakes all cars after the finish of a fixed track, including the player's. They stop in a line before the road ends.
class RunOut : public engine::Component {
 public:
  void EachStep() override;

 private:
  struct Arrival {
    engine::Ref<KovraEngine::DriftCar> car;
    float speed = engine::Infinity;  // m/s to which the car was last slowed down
  };
  std::vector<Arrival> arrivals;  // cars that have finished, the first one first
};
