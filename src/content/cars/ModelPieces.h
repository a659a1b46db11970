#pragma once
#include "engine/core/Scene.h"
#include "engine/render/Projector.h"

// Meshes and shadows of generated models.
namespace content {

// Prefix in the names of parts' models, such as "Vehicle/Model/Rims/model_rimDefault".
inline constexpr const char* modelPrefix = "model_";

// Keeps a mesh at least until its model is destroyed. Returns the mesh, for the model's renderers, which don't own their meshes.
engine::Mesh* KeepMesh(engine::Ref<engine::SceneObject> model, engine::Owned<engine::Mesh> mesh);

enum class MeshUse {
  OnlyDrawn,  // has levels of detail; its vertices are freed once they are on the graphics card
  Readable,   // has levels of detail; its vertices stay in memory, for code that reads them
  Mergeable,  // races merge it with others, and the result gets levels of detail
};

// Adds an object that draws a mesh without casting a shadow, as a child of a model. Returns null for a mesh without faces.
engine::Ref<engine::MeshRenderer> AddPiece(
    engine::SceneObject& model, const char* name, engine::Owned<engine::Mesh> mesh, MeshUse use = MeshUse::OnlyDrawn);

// Adds the soft contact shadow below a car. It is projected onto any ground and needs no sun. size: the car's width and length;
// centerZ: z of the car's middle
engine::Ref<engine::Projector> AddSoftShadow(engine::SceneObject& model, engine::Vector2 size, float centerZ);

}  // namespace content
