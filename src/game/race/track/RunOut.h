#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine {
class DriftCar;
}

// Behind the finish of a fixed track: there all cars slow down and stop in a row before the road ends, whoever drives them.
class RunOut : public engine::Component {
 public:
  void EachStep() override;

 private:
  struct Arrival {
    engine::Ref<KovraEngine::DriftCar> car;
    float speed = 1e9f;  // m/s, to which it has been slowed down: its engine pushes it on
  };
  void SlowDown(Arrival& arrival, float way) const;                       // m that are left to it
  void Slide(KovraEngine::DriftCar& car, int place, float middle) const;  // from 0; x of the road's
  std::vector<Arrival> arrived;                                           // in their order
};
