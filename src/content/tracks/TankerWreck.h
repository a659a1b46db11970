#pragma once
#include "engine/core/Transform.h"

// The burnt wreck of the tanker. Lengths are in m: x to the right, y up, z forward.
namespace content {

// The tank of the intact truck. The origin is on the ground, in the middle of the wheelbase.
inline constexpr float tankRadius = .92f;
inline constexpr float tankFront = .5f, tankBack = -5, tankBottom = 1.35f;
inline constexpr engine::Vector3 tankCenter{0, tankBottom + tankRadius - .05f, (tankFront + tankBack) / 2};  // sunk in by 5 cm

struct TankerWreck {
  engine::Ref<engine::SceneObject> object;  // its origin is at the height of the axles
  engine::Vector3 tankCenter;               // relative to this origin
};
TankerWreck AddTankerWreck(engine::SceneObject& parent);

}  // namespace content
