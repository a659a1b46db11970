#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine {

class DriftCar;

// At an edge that stands in the road, a road island's nose or a great ramp's side, which is at its z 0, with a trigger before it. Who
// comes straight at it slides past on the side where he is, instead of stopping dead.
class EdgeGuide : public engine::Component {
 public:
  void Declare(engine::Declaration& d) override;
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;
  void AtTriggerExit(engine::Ref<engine::Collider> other) override;
  void EachStep() override;
  bool isRail = false;  // who would leave the edge that ends here is turned along it, too

 private:
  void LeadPast(DriftCar& car) const;
  void TurnAlong(DriftCar& car, float side) const;
  std::vector<engine::Ref<DriftCar>> coming;  // once for each of their colliders
};

}  // namespace KovraEngine
