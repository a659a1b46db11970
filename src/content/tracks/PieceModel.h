#pragma once
#include <map>
#include <optional>
#include <string>
#include "content/tracks/PieceNames.h"
#include "game/vehicle/physics/RoadSurface.h"

namespace engine {
class PhysicMaterial;
}

// The pieces of track by their names, such as "trackPiece_LA_RVR_bendLeft_B". Their templates, which PieceTemplates.cpp makes, are
// resources: "Development/Trackpieces/trackPiece_LA_RVR_bendLeft_B".
namespace content {

// The meshes of a piece, which can be made on any thread.
struct PieceModel : engine::Object {
  Piece piece;
  std::map<Kovra::RoadSurfaceType, Owned<Mesh>> ground;  // the road's colliders
};
Piece MakePieceNamed(const std::string& pieceName);
const Piece& LoadPiece(const std::string& pieceName);     // enough for most callers; valid until Resources::UnloadUnused
Ref<PieceModel> LoadModel(const std::string& pieceName);  // the piece with its colliders
std::string ModelPath(const std::string& pieceName);      // path of that resource, for loading it in advance

struct GroundPoint {
  Vector3 position;
  Vector3 normal;
};
// Returns the highest ground above or below a place, in the piece's space. Returns nothing if there is no ground, as beside the
// piece.
std::optional<GroundPoint> GroundAt(const std::string& pieceName, Vector3 position);

engine::Ref<engine::PhysicMaterial> GroundMaterial(Kovra::RoadSurfaceType surface);  // shared by all ground of this kind

}  // namespace content
