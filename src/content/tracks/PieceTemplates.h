#pragma once
#include <optional>
#include <string>
#include "content/tracks/PieceNames.h"
#include "game/vehicle/physics/RoadSurface.h"

namespace engine {
class PhysicMaterial;
}

// The finished pieces, by their names. Their templates are resources: "Development/Trackpieces/trackPiece_LA_RVR_bendLeft_B".
namespace content {

const Piece& ModelOf(const std::string& piece);

struct GroundPoint {
  Vector3 position;
  Vector3 normal;
};
// Returns the ground below or above a place, in the piece's space; none if the place is too far away.
std::optional<GroundPoint> GroundBelow(const std::string& piece, Vector3 position);

engine::Ref<engine::PhysicMaterial> GroundMaterial(Kovra::RoadSurfaceType surface);  // shared by all ground of this kind

}  // namespace content
