#pragma once
#include "engine/core/Transform.h"

namespace KovraEngine::Tutorials {
class TutorialTankerTakedown;
}

namespace content {

// Adds what happens when the player takes down the tanker in the third training race: its burning wreck, the explosion of its fuel,
// flying debris, and the film that shows them.
void AddTankerEnd(engine::SceneObject& parent, KovraEngine::Tutorials::TutorialTankerTakedown& lesson);

// Adds an explosion and flames to the tanker's template, for all other races in which it is taken down. carOrigin: origin of the
// truck's shape, in the space of the template
void AddTankerBlast(engine::SceneObject& truck, engine::Vector3 carOrigin);

}  // namespace content
