#pragma once
#include "engine/core/Scene.h"

namespace KovraEngine::Tutorials {
class TutorialTankerTakedown;
}

namespace content {

// Radius of the tanker's tank, in m. Its wreck and its debris (TankerDebris.cpp) have to fit.
inline constexpr float truckTankRadius = .92f;

// Adds what happens when the player takes down the tanker in the third training race: its wreck, the explosion of its fuel, flying
// debris, and the film that shows them.
void AddTankerEnd(engine::SceneObject& parent, KovraEngine::Tutorials::TutorialTankerTakedown& lesson);

// Adds an explosion and flames to the tanker's template, for all other races in which it is taken down. carOrigin: position in the
// template of the origin of the car's shape
void AddTankerBlast(engine::SceneObject& truck, engine::Vector3 carOrigin);

}  // namespace content
