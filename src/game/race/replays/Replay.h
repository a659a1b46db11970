#pragma once
#include <cstdint>
#include <string>
#include <utility>
#include <vector>
#include "engine/core/Maths.h"
#include "engine/core/Object.h"
#include "game/race/track/NodeID.h"

class LevelController;

namespace KovraEngine::Replays {

// The pose and the state of a car at one moment.
struct ReplayKeyframe {
  enum KeyframeType : uint8_t { Full, Delta, ErrorCorrection };  // the last two occur only in the stored form
  enum KeyframeFlags : uint8_t { None = 0, Crashed = 1, Boosting = 2, Grounded = 4 };

  KeyframeType Type = Full;
  float Timestamp = 0;  // s of the race
  engine::Vector3 Position{0};
  engine::Quaternion Rotation{1, 0, 0, 0};
  uint8_t Flags = None;

  bool IsCrashed() const { return Flags & Crashed; }
  bool IsBoosting() const { return Flags & Boosting; }
  bool IsGrounded() const { return Flags & Grounded; }
};

// The recording of one car's drive. ReplaySystem records it, and ghosts follow it.
//   Replay.cpp       keyframes, and the conversion to bytes and text
//   ReplayLevel.cpp  the level and the road on which it was recorded
class Replay {
 public:
  Replay() { Keyframes.reserve(1000); }
  explicit Replay(engine::Ref<LevelController> level) : Replay() { ReadLevelData(level); }

  // ---- keyframes
  std::vector<ReplayKeyframe> Keyframes;  // sorted by time
  void AddKeyframe(const ReplayKeyframe& keyframe) { Keyframes.push_back(keyframe); }
  int EraseLastSeconds(float eraseDuration);  // returns the number of erased keyframes; erases none if the whole replay is shorter

  float LapTime() const { return mLapTime; }  // s; 0 if not finished
  void SetLapTime(float seconds) { mLapTime = seconds; }
  float Duration() const { return Keyframes.empty() ? 0 : Keyframes.back().Timestamp; }  // s
  bool IsValid() const { return Keyframes.size() >= 2 && Duration() > 0; }

  // Returns the index of the first keyframe after the timestamp, or -1 if there is none. startIndex: where the search begins.
  int GetNextKeyframeFromTimestamp(float timestamp, int startIndex = 0) const;
  // Returns the interpolated pose at this time, with the flags of the next keyframe; an empty keyframe after the end.
  ReplayKeyframe GetTransformAtTime(float time) const;
  // Returns the average velocity over the last keyframeCount steps before this keyframe.
  engine::Vector3 GetAverageVelocityAtFrame(int keyframeIndex, int keyframeCount) const;
  // The same for the first keyframe after this time.
  engine::Vector3 GetAverageVelocityAtTime(float timestamp, int keyframeCount) const;

  // For smoothing: replaces the keyframes by interpolated ones in equal time steps.
  static constexpr float SmoothedTimeStep = 1.f / 12;  // s
  void BuildSmoothedKeyframes();

  // ---- level and road
  void ReadLevelData(engine::Ref<LevelController> level);  // sets the following two values
  int LevelID() const { return mLevelID; }
  void SetLevelID(int id) { mLevelID = id; }
  // The level's spawn, story and end designs, such as "A_BC_A"; see NodeID.h.
  const std::string& LevelPresetID() const { return mLevelPresetID; }
  void SetLevelPresetID(std::string id) { mLevelPresetID = std::move(id); }
  static std::string GetNodeId(const std::vector<NODE_ID>& ids, NODE_ID defaultValue);  // joins the names of the ids, such as "BC"
  // Returns false if the road has changed since the recording. Always returns true on tracks that aren't fixed.
  bool MatchesRoad(const LevelController& level) const;
  // Returns true if a wall separates two successive positions of a car. Returns false if the car has respawned in between.
  static bool IsWallBetween(engine::Vector3 from, engine::Vector3 to);

  // ---- stored form, which ReplayCodec defines
  std::vector<uint8_t> Serialize() const;              // empty without keyframes
  void Deserialize(const std::vector<uint8_t>& data);  // empty data removes all keyframes; throws if the data is invalid
  std::string SerializeToBase64() const;
  void Deserialize(const std::string& base64Data);                        // an empty text changes nothing
  std::string ToHumanReadableString(const std::string& delimiter) const;  // for developers; one line per keyframe

  // ---- not called by the game yet
  static bool TryDeserialize(Replay& replay, const std::string& base64Data, bool logErrors);  // false if the data is invalid
  float MaxKeyframeDeltaTime() const;  // s; longest interval between two keyframes
  std::string ToString() const;

 private:
  float mLapTime = 0;
  int mLevelID = 0;
  std::string mLevelPresetID = "AAA";  // stands for a recording without a level
};

}  // namespace KovraEngine::Replays
