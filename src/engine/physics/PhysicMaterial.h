#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/Object.h"

namespace engine {

// How the values of two touching materials become one. When the two differ, the later in this list holds.
ENUM(Combine, Average, Minimum, Multiply, Maximum)

// What a collider's surface is like. Shared: whoever asks what lies under a wheel knows the material by its identity.
class PhysicMaterial : public Object {
 public:
  std::string name;
  float staticFriction = .6f;   // of what rests or sticks; 0: ice, 1: rubber on asphalt
  float dynamicFriction = .6f;  // of what slides
  float bounciness = 0;         // share of the speed that comes back: 0 to 1
  Combine frictionCombine = Combine::Average, bounceCombine = Combine::Average;
};

}  // namespace engine
