#pragma once
#include <string>
#include <vector>
#include "content/tracks/PieceNames.h"
#include "engine/physics/PhysicsQueries.h"

// Helpers for tests of track pieces.

// Returns all values of content::Area or content::Shape.
template <class Enum> std::vector<Enum> All() {
  std::vector<Enum> values;
  for (int value = 0; value < int(Enum::Count); ++value) values.push_back(Enum(value));
  return values;
}

// Returns a name of the piece for the messages of failed tests.
inline std::string Describe(const content::Piece& piece) {
  return std::string(content::CodeOf(piece.area)) + " " + content::NameOf(piece.shape);
}

// Makes a mesh solid as long as this object exists, so that raycasts can hit it.
class SolidMesh {
 public:
  explicit SolidMesh(engine::Mesh& mesh, int layer = 0) {
    collider->layer = layer;
    collider->Add<engine::MeshCollider>()->SetMesh(&mesh);
  }
  SolidMesh(const SolidMesh&) = delete;
  ~SolidMesh() { collider->Destroy(); }

 private:
  const engine::Ref<engine::SceneObject> collider = engine::SceneObject::Create("solid mesh");
};
