#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine::Vehicles {

// On the projector of a car's soft shadow: it looks at the ground however the car lies, and reaches less far the more that is on its
// side, so that no wall gets a shadow.
class VehicleShadow : public engine::Component {
 public:
  void AtFirstFrame() override;
  void EachFrame() override;
 private:
  float reach = 0;                                     // m, of a car that stands
};

}  // namespace KovraEngine::Vehicles
