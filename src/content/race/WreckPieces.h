#pragma once
#include <functional>
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"

// Flying pieces of a wreck, for KovraEngine::Debris. Lengths in metres.
namespace content {

class MeshBuilder;

// Adds a piece to an object that has the component Debris. size: of the piece's collider; build: draws the piece's mesh
engine::Ref<engine::SceneObject> AddDebrisPiece(engine::SceneObject& debris, const char* name, engine::Vector3 position,
    engine::Vector3 size, const std::function<void(MeshBuilder&)>& build);

// Adds a collider and a light rigid body, so that the object can be thrown about. It bounces off the road, and passes through cars
// as long as it is on the default layer.
void AddDebrisPhysics(engine::SceneObject& piece, engine::Vector3 size);

}  // namespace content
