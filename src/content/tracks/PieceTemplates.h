#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>
#include "content/tracks/Piece.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/RoadSurface.h"

namespace engine {
class PhysicMaterial;
}

// Names by which levels refer to pieces: "trackPiece_LA_RVR_bendLeft_B", "trackPiece_transition_LA_RVR_DTN".
namespace content {

struct AreaInfo {
  Area area;
  const char* region;
  const char* code;
  BIOME biome;
};
const std::vector<AreaInfo>& Areas();  // each once, under its usual code
const AreaInfo& InfoOf(Area area);
const AreaInfo* AreaOf(std::string_view region, std::string_view code);  // null: no such area
Area AreaOf(BIOME biome);

engine::Ref<engine::PhysicMaterial> GroundMaterial(Kovra::RoadSurfaceType surface);  // shared by all ground of this kind
const Piece& ModelOf(const std::string& piece);                                      // by its name

struct GroundPoint {
  Vector3 position;
  Vector3 normal;
};
// In the piece's space; none if the place is too far away.
std::optional<GroundPoint> GroundBelow(const std::string& piece, Vector3 position);

std::string StartPieceOf(Area area, bool isRow = false);  // with starting places for all cars, in rows or staggered
std::string PrerollOf(Area area);                         // the same road without a race on it
std::string PostrollOf(Area area);                        // behind the finish line
std::string AirstripOf(Area area);                        // the last piece of a road that leads to a plane
std::string PieceName(Area area, Shape shape, int variant);
std::string TransitionName(Area from, Area to);
// Returns false if a car that flies off the first piece would land beside the second one, behind a barrier or on a roof.
bool CanFollow(Shape before, Shape shape);

}  // namespace content
