#pragma once
#include "content/tracks/TrackMaker.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/RoadSurface.h"

namespace engine {
class PhysicMaterial;
}

// The names by which levels ask for pieces: "trackPiece_LA_RVR_bendLeft_B", "trackPiece_transition_LA_RVR_DTN".
namespace content {

struct AreaInfo {
  Area area;
  const char* region;
  const char* code;
  BIOME biome;
};
const std::vector<AreaInfo>& Areas();  // each once, under its usual code
const AreaInfo& InfoOf(Area area);
const AreaInfo* AreaOf(std::string_view region, std::string_view code);  // none: no such place
Area AreaOf(BIOME biome);

engine::Ref<engine::PhysicMaterial> GroundMaterial(Kovra::RoadSurfaceType surface);  // of all that wheels find so
const Piece& ModelOf(const std::string& piece);                                      // by its name

struct GroundPoint {
  Vector3 place, normal;
};
std::optional<GroundPoint> GroundBelow(const std::string& piece, Vector3 place);  // in the piece's space; none: it is too far off

std::string StartPieceOf(Area area, bool isRow = false);  // with places for all cars; abreast, or each by itself
std::string PrerollOf(Area area);                         // the same road without a race on it
std::string PostrollOf(Area area);                        // behind the finish
std::string AirstripOf(Area area);                        // the last of a road that leads to a plane
std::string PieceName(Area area, Shape shape, int variant);
std::string TransitionName(Area from, Area to);
bool CanFollow(Shape before, Shape shape);  // else who flies off the one lands beside the other, behind a barrier or on a roof

}  // namespace content
