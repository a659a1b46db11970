#pragma once
#include <vector>
#include "engine/core/Scene.h"

namespace KovraEngine {

class DriftCar;

// Guides cars past an edge in the middle of the road, such as the nose of a traffic island or the side of a large ramp: cars that
// would hit it are pushed aside. The object stands at the edge and faces along the road. Its trigger covers the road before the
// edge, where cars approach.
class EdgeGuide : public engine::Component {
 public:
  bool isRail = false;  // true for the side of a ramp: cars drive along it, so they are also turned parallel to it

  void Declare(engine::Declaration& d) override;
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;
  void AtTriggerExit(engine::Ref<engine::Collider> other) override;
  void EachStep() override;

 private:
  void GuidePast(DriftCar& car) const;
  void TurnAlongEdge(DriftCar& car, float x) const;
  std::vector<engine::Ref<DriftCar>> approachingCars;  // one entry for each collider of a car
};

}  // namespace KovraEngine
