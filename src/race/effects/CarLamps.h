#pragma once
#include "engine/render/Projector.h"

namespace KovraEngine::Vehicles { class Vehicle; }

// Lights the lamps of a race's car where it is dark, with what they throw on the road ahead, and its image in the wet behind it.
class CarLamps : public engine::Component {
 public:
  engine::Ref<engine::Projector> beam, mirror;
  void Declare(engine::Declaration& d) override;
  void AfterFrame() override;

 private:
  void AddTailLamps(KovraEngine::Vehicles::Vehicle& vehicle);
  float airTime = 0;                                   // s
  std::vector<engine::Ref<engine::SceneObject>> tailLamps;             // made when it first gets dark
};

// The glare of a traffic car's lamps, which are the objects below it: where it is dark, and not too far away. A low quality
// does without.
class TrafficLamps : public engine::Component {
 public:
  void AtFirstFrame() override;
  void AfterFrame() override;
};
