#pragma once
#include "engine/core/Object.h"

namespace KovraEngine {

class DriftCar;

// The air behind somebody fast draws along whoever drives there: more and more, until he closes in fast enough to pass. As he pulls
// out it holds him for a moment.
class Slipstream {
 public:
  void Feel(const DriftCar& car, bool isRacing, float time);  // once a frame; s

  bool IsIn() const { return in.shelter > 0; }
  float Strength() const { return strength; }                     // 0 to 1
  float Pull() const;                                             // m/s²
  const engine::Ref<DriftCar>& Leader() const { return leader; }  // the next rival ahead, if one could pull into his wake

 private:
  struct Wake {
    float behind = 0;   // m from whoever leaves it; 0: it doesn't reach so far
    float shelter = 0;  // 0 to 1: how much of the wind it keeps off
    float closing = 0;  // m/s
  };
  static Wake Behind(engine::Vector3 place, engine::Vector3 velocity, const DriftCar& own);

  Wake in;
  engine::Ref<DriftCar> leader;
  float strength = 0;
};

}  // namespace KovraEngine
