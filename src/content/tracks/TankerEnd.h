#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine::Tutorials {
class TutorialTankerTakedown;
}

namespace content {

inline constexpr float truckTankRadius = .92f;  // m; the tanker's tank, for its wreck and its debris

// Adds the end of the tanker in the third lesson: its wreck, the explosion of its fuel, flying debris, and the film of it.
void AddTankerEnd(engine::SceneObject& parent, KovraEngine::Tutorials::TutorialTankerTakedown& lesson);

// Prepares the truck's template: in other races the tanker explodes when it is taken down, and burns while it flies.
void AddTankerBlast(engine::SceneObject& truck);

}  // namespace content
