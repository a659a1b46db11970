#pragma once
#include <map>
#include <optional>
#include <string>
#include "content/tracks/Piece.h"
#include "content/tracks/PieceNames.h"
#include "game/vehicle/physics/RoadSurface.h"

namespace engine {
class PhysicMaterial;
}

// Track pieces by their names, such as "trackPiece_LA_RVR_bendLeft_B". PieceTemplates.cpp turns them into templates for races.
namespace content {

// A piece as a resource. It is made once, on any thread, and kept until the race is unloaded.
struct PieceModel : engine::Object {
  Piece piece;
  std::map<Kovra::RoadSurfaceType, Owned<Mesh>> ground;  // colliders of the road, one for each kind of surface
};

const Piece& LoadPiece(const std::string& pieceName);     // valid until the race is unloaded
Ref<PieceModel> LoadModel(const std::string& pieceName);  // also gives access to the colliders, unlike LoadPiece
std::string ModelPath(const std::string& pieceName);      // path of the resource, for loading it in advance

// Makes a new piece. Unlike those of a loaded piece, its visible meshes stay in memory, so that tests can read them.
Piece MakePieceNamed(const std::string& pieceName);

struct GroundPoint {
  Vector3 position;
  Vector3 normal;
};
// Returns the highest ground above or below a position in the piece's space, or nothing beside the piece.
std::optional<GroundPoint> GroundAt(const std::string& pieceName, Vector3 position);

// Returns the material of all colliders with this surface. Cars recognise the surface by it.
Ref<engine::PhysicMaterial> GroundMaterial(Kovra::RoadSurfaceType surface);

}  // namespace content
