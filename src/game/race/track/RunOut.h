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
    // Speed in m/s to which the car has been slowed down. It is remembered, since the engine accelerates the car again.
    float speed = engine::Infinity;
  };
  void SlowDown(Arrival& arrival, float remainingDistance) const;  // remainingDistance: m
  // Turns the car across the road while it slows down, and keeps it away from the walls.
  void Slide(KovraEngine::DriftCar& car, int arrivalIndex, float roadCenterX) const;
  std::vector<Arrival> arrivals;  // cars that have finished, the first one first
};
