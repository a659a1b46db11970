// The level and the road on which a replay was recorded.
#include "core/Layers.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/data/races/DLevel.h"
#include "game/data/races/DRace.h"
#include "game/race/replays/Replay.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"

using engine::Vector3;

namespace KovraEngine::Replays {

// ---- level

std::string Replay::GetNodeId(const std::vector<NODE_ID>& ids, NODE_ID defaultValue) {
  if (ids.empty()) return std::string(engine::EnumNames<NODE_ID>::Of(defaultValue));
  std::string names;
  for (NODE_ID id : ids) names += engine::EnumNames<NODE_ID>::Of(id);
  return names;
}

void Replay::ReadLevelData(engine::Ref<LevelController> level) {
  if (const Row<DRace> race = GameEngine::currentRace; race && race->Level()) mLevelID = race->Level()->uniqueID;
  if (!level) return;
  const std::string spawn = GetNodeId(level->spawn_designID(), NODE_ID::A);
  const std::string story = GetNodeId(level->story_designID(), NODE_ID::A);
  const std::string end = GetNodeId(level->end_designID(), NODE_ID::A);
  mLevelPresetID = spawn + "_" + story + "_" + end;
}

// ---- road

bool Replay::IsWallBetween(Vector3 from, Vector3 to) {
  constexpr float maxStep = 15;  // m; larger steps are respawns
  constexpr float height = .6f;  // m above the ground
  const Vector3 up = engine::Vector3Up * height;
  return engine::Distance(from, to) < maxStep && engine::Physics::Linecast(from + up, to + up, LayerMasks::EngineWall);
}

static bool IsNearRoad(const TrackManager& track, Vector3 position) {
  constexpr float maxRoadDistance = 25;  // m; a car on the road is never further from its driving line
  constexpr float maxNodeDistance = 60;  // m along the road
  const auto isClose = [&](const engine::Ref<AISteeringNode>& node) {
    if (std::abs(node->Position().z - position.z) > maxNodeDistance) return false;
    const Vector3 linePoint = node->NearestPointOnLine(position);
    return std::hypot(linePoint.x - position.x, linePoint.z - position.z) < maxRoadDistance;
  };
  return std::ranges::any_of(track.ActiveTrackPieces(),
      [&](const engine::Ref<TrackPiece>& piece) { return std::ranges::any_of(piece->aiNodes(), isClose); });
}

static bool IsBelowGround(const LevelController& level, Vector3 position) {
  constexpr float maxDepth = 1.5f;   // m; deeper cars would drive through a ramp or a hill
  constexpr float probeHeight = 30;  // m
  float groundHeight = 0;
  const bool isFound = level.TryGetGroundHeightAt(position, groundHeight, {.heightOffset = probeHeight});
  return isFound && groundHeight > position.y + maxDepth;
}

bool Replay::MatchesRoad(const LevelController& level) const {
  if (!level.trackManager || !level.trackManager->IsFixed()) return true;
  constexpr size_t step = 10;  // checks every tenth keyframe, that is more than once per second
  for (size_t i = 0; i < Keyframes.size(); i += step) {
    const Vector3 position = Keyframes[i].Position;
    if (!IsNearRoad(*level.trackManager, position) || IsBelowGround(level, position)) return false;
  }
  for (size_t i = 1; i < Keyframes.size(); ++i)
    if (IsWallBetween(Keyframes[i - 1].Position, Keyframes[i].Position)) return false;
  return true;
}

}  // namespace KovraEngine::Replays
