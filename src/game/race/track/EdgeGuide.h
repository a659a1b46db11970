#pragma once
#include <vector>
#include "engine/core/Scene.h"

namespace KovraEngine {

class DriftCar;

// Guides cars past an edge in the middle of the road, such as the nose of a traffic island or the side of a large ramp. Cars that
// would hit it are pushed to the side on which they would arrive, if they can still get there. The edge is at z 0 of the object,
// with a trigger in front of it.
class EdgeGuide : public engine::Component {
 public:
  bool isRail = false;  // the edge runs along the road and mustn't be crossed, so cars are also turned parallel to it

  void Declare(engine::Declaration& d) override;
  void AtTriggerEnter(engine::Ref<engine::Collider> other) override;
  void AtTriggerExit(engine::Ref<engine::Collider> other) override;
  void EachStep() override;

 private:
  void GuidePast(DriftCar& car) const;
  void AlignWithEdge(DriftCar& car, float side) const;
  std::vector<engine::Ref<DriftCar>> approachingCars;  // one entry for each collider of a car
};

}  // namespace KovraEngine
