#pragma once
#include "engine/core/Maths.h"

namespace KovraEngine {

// The air behind somebody fast draws along whoever drives there: more and more, until he closes in fast enough to pass. As he pulls
// out it holds him for a moment.
class Slipstream {
 public:
  struct Mover {
    engine::Vector3 place, velocity;  // m; m/s
  };
  struct Wake {
    float shelter = 0;  // 0 to 1: how much of the wind it keeps off
    float closing = 0;  // m/s
  };
  static Wake Behind(const Mover& other, const Mover& own);
  void Feel(const Wake& best, float time);  // s

  bool IsIn() const { return in.shelter > 0; }
  float Strength() const { return strength; }  // 0 to 1
  float Pull() const;                          // m/s²

 private:
  Wake in;
  float strength = 0;
};

}  // namespace KovraEngine
