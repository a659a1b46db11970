#pragma once
#include "engine/render/Projector.h"

namespace KovraEngine {
class DriftCar;
}
namespace KovraEngine::Vehicles {
class Vehicle;
}

// Lights the lamps of a race's car where it is dark, with what they throw on the road ahead, and its image in the wet behind it.
// While it boosts, the tail lamps draw lines. A rival's brake lights tell of a bend.
class CarLamps : public engine::Component {
 public:
  engine::Ref<engine::Projector> beam, mirror;
  void Declare(engine::Declaration& d) override;
  void AfterFrame() override;

 private:
  using Lamps = std::vector<engine::Ref<engine::SceneObject>>;
  void ShowBraking(const KovraEngine::DriftCar& car);
  void ShineOnPlayer(const KovraEngine::DriftCar& car);
  static void SwitchTailLamps(Lamps& lamps, const char* kind, KovraEngine::Vehicles::Vehicle& vehicle, bool on);
  float airTime = 0;             // s
  float speed = 0, slowsBy = 0;  // m/s; m/s²
  float reach = 1;               // of the beam; 1: as usual
  float turn = 0, rise = 0;      // of it; degrees
  Lamps tailLamps, tailLines;    // made when they are first on
};

// The glare of a traffic car's lamps, which are the objects below it, also by day: from afar, white ones come towards the player. A
// low quality does without.
class TrafficLamps : public engine::Component {
 public:
  void AtFirstFrame() override;
  void AfterFrame() override;
};
