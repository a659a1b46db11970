#pragma once
#include "engine/core/Scene.h"
#include "engine/render/Projector.h"

namespace content {

// An object below a model that shows a mesh and throws no shadow; none for a mesh without faces. The mesh is kept as long as the
// resources last; its vertices only until the card has them.
engine::Ref<engine::MeshRenderer> AddPiece(engine::SceneObject& model, const char* name, engine::Owned<engine::Mesh> mesh);

// What is dark under a car, on whatever it stands, also without a sun.
engine::Ref<engine::Projector> AddSoftShadow(engine::SceneObject& model, engine::Vector2 size, float middle);

// A turret of one kind or another, for tanks that fire at the player; in the space of that car's template.
void AddTankTurrets(engine::SceneObject& vehicle, engine::Vector3 deck);

// What the boss of trucks wears over "truckTrailer", in the space of that car's body.
struct BossTrim {
  engine::Owned<engine::Mesh> mesh;  // the mouth of the right one
  engine::Vector3 chimney;
};
BossTrim MakeBossTrim();

}  // namespace content
