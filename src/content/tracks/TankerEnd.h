#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine::Tutorials {
class TutorialTankerTakedown;
}

namespace content {

// How the tanker of the third lesson ends: what is left of it, the blast of its fuel, the pieces that fly, and the film of it.
void AddTankerEnd(engine::SceneObject& parent, KovraEngine::Tutorials::TutorialTankerTakedown& lesson);

// To the template of the truck: in other races it blows up as it is taken down, and burns while it flies.
void AddTankerBlast(engine::SceneObject& truck);

}  // namespace content
