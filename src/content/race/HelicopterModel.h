#pragma once
#include <cstdint>
#include "engine/core/Transform.h"

// The model of a helicopter, without any behaviour. Lengths are in m: x to the right, y up, z forward.
namespace content {

enum class HelicopterPaint : uint32_t { Gray = 0x3A434C, Olive = 0x5A6248 };  // 0xRRGGBB

struct Helicopter {
  engine::Ref<engine::SceneObject> shape;
  engine::Ref<engine::Transform> mainRotor;
  engine::Ref<engine::Transform> tailRotor;
};
Helicopter AddHelicopter(engine::SceneObject& parent, HelicopterPaint paint = HelicopterPaint::Gray);

engine::Ref<engine::Transform> AddMainRotor(engine::SceneObject& parent);  // the rotor alone, for a wreck

// The helicopter has two pods below each wing, from which it fires. These are their places on the right wing; those on the left
// wing are negative.
inline constexpr float innerPodX = 1.75f, outerPodX = 2.6f;
inline engine::Vector3 PodMuzzle(float podX) { return {podX, -.55f, 1.4f}; }  // just ahead of the pod, relative to `shape`

}  // namespace content
