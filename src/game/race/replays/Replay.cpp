#include "game/race/replays/Replay.h"
#include "core/Layers.h"
#include "core/QuonLog.h"
#include "core/SuperString.h"
#include "engine/net/Ciphers.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/data/races/DLevel.h"
#include "game/data/races/DRace.h"
#include "game/race/replays/ReplayCodec.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"

using engine::Quaternion, engine::Vector3, StringCollider::SuperString;

namespace KovraEngine::Replays {

void Replay::AddKeyframe(const ReplayKeyframe& keyframe) {
  if (!Keyframes.empty()) MaxKeyframeDeltaTime = std::max(MaxKeyframeDeltaTime, keyframe.Timestamp - Keyframes.back().Timestamp);
  Keyframes.push_back(keyframe);
}

int Replay::EraseLastSeconds(float eraseDuration) {
  const float threshold = Duration() - eraseDuration;
  const auto lastKept =
      std::find_if(Keyframes.rbegin(), Keyframes.rend(), [&](const ReplayKeyframe& k) { return k.Timestamp < threshold; });
  if (lastKept == Keyframes.rend()) return 0;
  const int erased = int(lastKept - Keyframes.rbegin());
  Keyframes.erase(lastKept.base(), Keyframes.end());
  return erased;
}

int Replay::GetNextKeyframeFromTimestamp(float timestamp, int startIndex) const {
  for (int i = std::max(startIndex, 0); i < int(Keyframes.size()); ++i)
    if (Keyframes[i].Timestamp > timestamp) return i;
  return -1;
}

Vector3 Replay::GetAverageVelocityAtFrame(int keyframeIndex, int keyframeCount) const {
  if (keyframeIndex < 0 || keyframeIndex >= int(Keyframes.size())) return engine::Vector3Zero;
  Vector3 sum{0};
  int pairs = 0;
  for (int k = keyframeIndex; k > 0 && k > keyframeIndex - std::max(keyframeCount, 1); --k) {
    const float time = Keyframes[k].Timestamp - Keyframes[k - 1].Timestamp;
    if (time <= 0) continue;  // forced keyframes can have the same timestamp
    sum += (Keyframes[k].Position - Keyframes[k - 1].Position) / time;
    ++pairs;
  }
  return pairs ? sum / float(pairs) : sum;
}
Vector3 Replay::GetAverageVelocityAtTime(float timestamp, int keyframeCount) const {
  return GetAverageVelocityAtFrame(GetNextKeyframeFromTimestamp(timestamp), keyframeCount);
}

ReplayKeyframe Replay::GetTransformAtTime(float time, Vector3& position, Quaternion& rotation) const {
  position = engine::Vector3Zero;
  rotation = {1, 0, 0, 0};
  for (size_t n = 1; n < Keyframes.size(); ++n) {
    const ReplayKeyframe &previous = Keyframes[n - 1], &next = Keyframes[n];
    if (time > next.Timestamp) continue;
    // A wreck is put where it was recorded, without gliding there.
    const float weight = next.IsCrashed() ? 1 : engine::InverseLerp(previous.Timestamp, next.Timestamp, time);
    position = engine::Lerp(previous.Position, next.Position, weight);
    rotation = engine::Slerp(previous.Rotation, next.Rotation, weight);
    return next;
  }
  return {};
}

void Replay::BuildSmoothedKeyframes() {
  std::vector<ReplayKeyframe> smoothed(size_t(std::ceil(Duration() / SmoothedTimeStep)));
  float time = 0;
  for (ReplayKeyframe& keyframe : smoothed) {
    keyframe.Flags = GetTransformAtTime(time, keyframe.Position, keyframe.Rotation).Flags;
    keyframe.Timestamp = time;
    time += SmoothedTimeStep;
  }
  Keyframes = std::move(smoothed);
  MaxKeyframeDeltaTime = ComputeMaxKeyframeDeltaTime();
}

float Replay::ComputeMaxKeyframeDeltaTime() const {
  float longest = 0;
  for (size_t i = 1; i < Keyframes.size(); ++i) longest = std::max(longest, Keyframes[i].Timestamp - Keyframes[i - 1].Timestamp);
  return longest;
}

// ---- level and road

void Replay::ReadLevelData(engine::Ref<LevelController> level) {
  if (const Row<DRace> race = GameEngine::currentRace; race && race->Level()) mLevelID = race->Level()->uniqueID;
  if (level)
    mLevelPresetID = GetNodeId(level->spawn_designID(), NODE_ID::A) + "_" + GetNodeId(level->story_designID(), NODE_ID::A) + "_" +
        GetNodeId(level->end_designID(), NODE_ID::A);
}

std::string Replay::GetNodeId(const std::vector<NODE_ID>& ids, NODE_ID defaultValue) {
  std::string names;
  for (NODE_ID id : ids) names += engine::EnumNames<NODE_ID>::Of(id);
  return ids.empty() ? std::string(engine::EnumNames<NODE_ID>::Of(defaultValue)) : names;
}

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

// ---- serialisation

std::vector<uint8_t> Replay::Serialize() const {
  return Keyframes.empty() ? std::vector<uint8_t>() : ReplayCodec::Serialize(*this);
}

// Races can take hours, but they are recorded continuously: few keyframes over a long time mean damaged data.
static constexpr float maxAverageInterval = 1;  // s, on average

void Replay::Deserialize(const std::vector<uint8_t>& data) {
  if (data.empty()) {
    Keyframes.clear();
    MaxKeyframeDeltaTime = 0;
    return;
  }
  Replay replay;
  ReplayCodec::Deserialize(data, replay);
  if (replay.Duration() < 0 || replay.Duration() > maxAverageInterval * float(replay.Keyframes.size()))
    throw std::invalid_argument("The replay is damaged: it lasts " + std::to_string(replay.Duration()) + " s");
  replay.MaxKeyframeDeltaTime = replay.ComputeMaxKeyframeDeltaTime();
  *this = std::move(replay);
}

std::string Replay::SerializeToBase64() const { return engine::ToBase64(Serialize()); }
void Replay::Deserialize(const std::string& base64Data) {
  if (!base64Data.empty()) Deserialize(engine::FromBase64(base64Data));
}
bool Replay::TryDeserialize(Replay& replay, const std::string& base64Data, bool logErrors) {
  try {
    replay.Deserialize(base64Data);
    return true;
  } catch (const std::exception& error) {
    if (logErrors) QuonLog::LogError(error.what());
    return false;
  }
}

std::string Replay::ToString() const { return SuperString::Format(mLevelID, " ", mLevelPresetID, " ", mLapTime); }
std::string Replay::ToHumanReadableString(const std::string& delimiter) const {
  std::string text = SuperString::Format(mLapTime, delimiter, "LEVELID: ", mLevelID, delimiter, "LEVELPRESET: ", mLevelPresetID,
      delimiter, "KEYFRAMECOUNT: ", int(Keyframes.size()), "\n");
  for (const ReplayKeyframe& k : Keyframes)
    text += SuperString::Format(k.Timestamp, " ", k.Position.x, " ", k.Position.y, " ", k.Position.z, " ", int(k.Flags), "\n");
  return text;
}

}  // namespace KovraEngine::Replays
