#pragma once
#include <vector>
#include "engine/core/Scene.h"

namespace KovraEngine {

class DriftCar;

// For an edge in the middle of the road, such as the nose of a traffic island or the side of a large ramp. The edge is at z 0 of
// the object, with a trigger in front of it. Cars that approach it head-on slide past on the side where they are, instead of
// stopping dead.
class EdgeGuide : public engine::Component {
 public:
  void Declare(engine::Declaration& d) override;
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;
  void AtTriggerExit(engine::Ref<engine::Collider> other) override;
  void EachStep() override;
  bool isRail = false;  // the edge runs along the road and mustn't be crossed, so cars are also turned parallel to it

 private:
  void GuidePast(DriftCar& car) const;
  void AlignWithEdge(DriftCar& car, float side) const;
  std::vector<engine::Ref<DriftCar>> approachingCars;  // one entry for each collider of a car
};

}  // namespace KovraEngine
