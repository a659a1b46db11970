#pragma once
#include <string>
#include <vector>
#include "content/tracks/PieceNames.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/render/Display.h"

// Helpers for tests of track pieces.

// Returns all values of content::Area or content::Shape.
template <class Enum> std::vector<Enum> All() {
  std::vector<Enum> values;
  for (int value = 0; value < int(Enum::Count); ++value) values.push_back(Enum(value));
  return values;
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

// Opens a display without a window for as long as it exists. Only then do pieces have levels of detail.
struct OffscreenDisplay {
  OffscreenDisplay() { engine::Display::Open(engine::Display::Kind::OffScreen); }
  ~OffscreenDisplay() { engine::Display::Close(); }
};
