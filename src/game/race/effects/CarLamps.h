#pragma once
#include "engine/render/Projector.h"

namespace KovraEngine::Vehicles {
class Vehicle;
}

// Lights the lamps of a race's car where it is dark, with what they throw on the road ahead, and its image in the wet behind it.
// While it boosts, the tail lamps draw lines.
class CarLamps : public engine::Component {
 public:
  engine::Ref<engine::Projector> beam, mirror;
  void Declare(engine::Declaration& d) override;
  void AfterFrame() override;

 private:
  using Lamps = std::vector<engine::Ref<engine::SceneObject>>;
  static void SwitchTailLamps(Lamps& lamps, const char* kind, KovraEngine::Vehicles::Vehicle& vehicle, bool on);
  float airTime = 0;           // s
  Lamps tailLamps, tailLines;  // made when they are first on
};

// The glare of a traffic car's lamps, which are the objects below it, also by day: from afar, white ones come towards the player. A
// low quality does without.
class TrafficLamps : public engine::Component {
 public:
  void AtFirstFrame() override;
  void AfterFrame() override;
};
