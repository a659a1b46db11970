#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine {
class DriftCar;
}

// Stops all cars behind the finish of a fixed track, regardless of who drives them: they slow down and stop in a row before the
// road ends.
class RunOut : public engine::Component {
 public:
  void EachStep() override;

 private:
  struct Arrival {
    engine::Ref<KovraEngine::DriftCar> car;
    float speed = 1e9f;  // m/s, to which the car has been slowed down, since its engine accelerates it again
  };
  void SlowDown(Arrival& arrival, float way) const;                       // way: remaining distance in m
  void Slide(KovraEngine::DriftCar& car, int place, float middle) const;  // place: from 0; middle: x of the road
  std::vector<Arrival> arrived;                                           // in order of arrival
};
