#pragma once
#include "game/race/track/AISteeringNode.h"

namespace KovraEngine {

// How fast somebody who drives well goes at each place of a road, slides and boosts included, and how long it takes him there: the
// road's clock. It tells how well a car is driven also where a bend holds it, and how far apart two cars are.
class RoadPace {
 public:
  void Foresee(engine::Ref<AISteeringNode> start, float topSpeed, float speed);  // m/s: of the car; at which it sets out
  bool IsForeseen() const { return !_speeds.empty(); }
  float SpeedAt(float way) const { return At(_speeds, way); }  // m along the road; m/s
  float BendAt(float way) const { return At(_bends, way); }    // the same, if nothing but the bend there held him back
  float TimeTo(float way) const { return At(_times, way); }    // s
  float Fastest() const { return _fastest; }                   // m/s, on open road without a boost
  float TimeToEnd() const { return _times.back(); }

 private:
  static float At(const std::vector<float>& values, float way);
  std::vector<float> _speeds, _bends, _times;
  float _fastest = 0;
};

}  // namespace KovraEngine
