#pragma once
#include <string>
#include <vector>
#include "content/tracks/PieceNames.h"
#include "engine/physics/PhysicsQueries.h"

// Helpers for tests of track pieces.

inline std::vector<content::Area> AllAreas() {
  std::vector<content::Area> areas;
  for (int area = 0; area < int(content::Area::Count); ++area) areas.push_back(content::Area(area));
  return areas;
}

inline std::vector<content::Shape> AllShapes() {
  std::vector<content::Shape> shapes;
  for (int shape = 0; shape < int(content::Shape::Count); ++shape) shapes.push_back(content::Shape(shape));
  return shapes;
}

// Returns a name of the piece for the messages of failed tests (SCOPED_TRACE).
inline std::string Describe(const content::Piece& piece) {
  return std::string(content::CodeOf(piece.area)) + " " + content::NameOf(piece.shape);
}

// Adds an object for raycasts against a mesh. It stays until it is destroyed, or the test ends.
inline engine::Ref<engine::SceneObject> AddCollider(engine::Mesh& mesh, int layer = 0) {
  engine::Ref<engine::SceneObject> object = engine::SceneObject::Create("collider");
  object->layer = layer;
  object->Add<engine::MeshCollider>()->SetMesh(&mesh);
  return object;
}
