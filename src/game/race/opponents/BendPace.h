#pragma once
#include "game/race/opponents/RoadPace.h"

namespace KovraEngine {

// How fast a rival may be at each place of a road, so that it can still slow down for all bends that come. Worked out once for a
// race, from its end to its start; the numbers stand in the source file.
class BendPace {
 public:
  void Foresee(engine::Ref<AISteeringNode> near, const RoadPace& road);  // near: any node of that road
  bool IsForeseen() const { return !_most.empty(); }
  float At(float way) const;  // m along the road; m/s

 private:
  std::vector<float> _most;
};

}  // namespace KovraEngine
