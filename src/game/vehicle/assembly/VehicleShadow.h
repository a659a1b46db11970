#pragma once
#include "engine/core/Scene.h"

namespace engine {
class Projector;
}

namespace KovraEngine::Vehicles {

class Vehicle;

// Controls the projector of a car's soft shadow, which stands on the same object and always points at the ground. Its range shrinks
// when the car tilts, so that walls get no shadow. While the car is in the air, the shadow stays on the road below, which shows
// where the car will land, and fades with the height.
class VehicleShadow : public engine::Component {
 public:
  float strength = 1;  // 0 to 1; reduced while the car fades out

  void AtFirstFrame() override;
  void EachFrame() override;

 private:
  void ProjectFromCar() const;
  void ProjectFromAir() const;
  void SetOpacity(float opacity) const;

  engine::Ref<Vehicle> vehicle;  // owner of the shadow
  engine::Ref<engine::Projector> projector;
  float maxRange = 0;  // m, while the car stands upright
};

}  // namespace KovraEngine::Vehicles
