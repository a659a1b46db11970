#pragma once
#include <vector>
#include "engine/render/Projector.h"

namespace KovraEngine::Vehicles {
class Vehicle;
}

// Switches on a race car's lamps in the dark, with a beam on the road ahead, and shows the car's reflection behind it on wet roads.
// While the car boosts, its tail lamps leave trails.
class CarLamps : public engine::Component {
 public:
  engine::Ref<engine::Projector> beam;    // light on the road ahead
  engine::Ref<engine::Projector> mirror;  // the car's reflection on the road
  void Declare(engine::Declaration& d) override;
  void AfterFrame() override;

 private:
  using Lamps = std::vector<engine::Ref<engine::SceneObject>>;
  static void SwitchTailLamps(Lamps& lamps, const char* templateName, KovraEngine::Vehicles::Vehicle& vehicle, bool on);
  float airTime = 0;  // s since the car left the ground
  Lamps tailLamps;    // created on first use
  Lamps tailTrails;   // created on first use
};
