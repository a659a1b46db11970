#pragma once
#include "engine/core/Scene.h"

namespace content {

// Measures of a case, in m
inline constexpr float caseWidth = 2.1f;
inline constexpr float caseBodyHeight = .62f;  // without its lid

// Adds the model of a closed case: the object "Case" with the child "Lid". It stands on its parent's origin, with its front towards
// -z. CaseAnimation opens it, and gives it the materials and clips of one kind of case.
engine::Ref<engine::SceneObject> AddCase(engine::Ref<engine::SceneObject> parent);

}  // namespace content
