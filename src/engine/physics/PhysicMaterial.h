#pragma once
#include <string>
#include "engine/core/EnumNames.h"
#include "engine/core/Object.h"

namespace engine {

// How the values of two touching materials are combined. If their settings differ, the later one in this list applies.
ENUM(Combine, Average, Minimum, Multiply, Maximum)

// The surface properties of colliders. Materials are shared, so the surface under a wheel can be identified by its material.
class PhysicMaterial : public Object {
 public:
  std::string name;
  float staticFriction = .6f;   // without sliding; 0: ice, 1: rubber on asphalt
  float dynamicFriction = .6f;  // while sliding
  float bounciness = 0;         // fraction of the speed that is kept in a bounce, 0 to 1
  Combine frictionCombine = Combine::Average;
  Combine bounceCombine = Combine::Average;
};

}  // namespace engine
