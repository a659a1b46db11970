#pragma once
#include "engine/core/Scene.h"
#include "engine/render/Projector.h"

namespace content {

inline constexpr const char* modelPrefix = "model_";  // of the names of parts: "Vehicle/Model/Rims/model_rimDefault"

engine::Mesh* KeepMesh(engine::Ref<engine::SceneObject> model, engine::Owned<engine::Mesh> mesh);  // as long as the model

// Each of these adds an object below a model that draws a mesh without casting a shadow. They return null for a mesh without faces.
// For pieces that races merge with others, and which then get levels of detail as a whole:
engine::Ref<engine::MeshRenderer> AddMergeablePiece(engine::SceneObject& model, const char* name, engine::Owned<engine::Mesh> mesh);
// For other pieces of cars, with levels of detail:
engine::Ref<engine::MeshRenderer> AddCarPiece(engine::SceneObject& model, const char* name, engine::Owned<engine::Mesh> mesh);
// For anything else. The mesh's vertices are freed once they are on the graphics card:
engine::Ref<engine::MeshRenderer> AddPiece(engine::SceneObject& model, const char* name, engine::Owned<engine::Mesh> mesh);

// Adds the soft contact shadow below a car. It is projected onto any ground and needs no sun.
engine::Ref<engine::Projector> AddSoftShadow(engine::SceneObject& model, engine::Vector2 size, float centreZ);

// Adds a turret to a tank that fires at the player: a cannon or rockets, at random. deck: in the space of the car's template.
void AddTankTurrets(engine::SceneObject& vehicle, engine::Vector3 deck);

// The boss's additions to the car "truckTrailer", in the space of its body.
struct BossTrim {
  engine::Owned<engine::Mesh> mesh;
  engine::Vector3 chimney;  // the opening of the right one
};
BossTrim MakeBossTrim();

}  // namespace content
