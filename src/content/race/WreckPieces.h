#pragma once
#include <functional>
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"

// Flying pieces of a wreck, for KovraEngine::Debris. Lengths in metres.
namespace content {

class MeshBuilder;

// Adds a piece with the mesh that `build` draws. size: of its collider
engine::Ref<engine::SceneObject> AddDebrisPiece(engine::SceneObject& debris, const char* name, engine::Vector3 position,
    engine::Vector3 size, const std::function<void(MeshBuilder&)>& build);

// Lets an object fly. It bounces off the road and passes through cars.
void AddDebrisPhysics(engine::SceneObject& piece, engine::Vector3 size);

}  // namespace content
