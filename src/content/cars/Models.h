#pragma once
#include "engine/core/Scene.h"
#include "engine/render/Projector.h"

namespace content {

// Adds an object below a model that draws a mesh without casting a shadow; returns null for a mesh without faces. The mesh lives as
// long as the model; its vertices are freed once they are on the graphics card.
engine::Ref<engine::MeshRenderer> AddPiece(engine::SceneObject& model, const char* name, engine::Owned<engine::Mesh> mesh);

// Adds the soft contact shadow below a car. It is projected onto any ground and needs no sun.
engine::Ref<engine::Projector> AddSoftShadow(engine::SceneObject& model, engine::Vector2 size, float centreZ);

// Adds a turret to a tank that fires at the player: a cannon or rockets, at random. deck: in the space of the car's template.
void AddTankTurrets(engine::SceneObject& vehicle, engine::Vector3 deck);

// The boss's additions to the car "truckTrailer", in the space of its body.
struct BossTrim {
  engine::Owned<engine::Mesh> mesh;
  // The opening of the right chimney.
  engine::Vector3 chimney;
};
BossTrim MakeBossTrim();

}  // namespace content
