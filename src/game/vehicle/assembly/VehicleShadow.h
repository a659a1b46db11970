#pragma once
#include "engine/core/Scene.h"

namespace engine {
class Projector;
}

namespace KovraEngine::Vehicles {

class Vehicle;

// On the projector of a car's soft shadow: it looks at the ground however the car lies, and reaches less far the more that is on its
// side, so that no wall gets a shadow. A car that flies sees where it will land: the shadow stays on the road below, fainter with height.
class VehicleShadow : public engine::Component {
 public:
  void AtFirstFrame() override;
  void EachFrame() override;
  float strength = 1;  // less below a car that fades

 private:
  void LayBelow(engine::Projector& shadow, const Vehicle& vehicle) const;
  void SetDarkness(engine::Projector& shadow, float share) const;
  engine::Ref<Vehicle> vehicle;  // that it lies below
  engine::Ref<engine::Projector> projector;
  float reach = 0;  // m, of a car that stands
};

}  // namespace KovraEngine::Vehicles
