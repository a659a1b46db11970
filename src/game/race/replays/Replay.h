#pragma once
#include <string>
#include <vector>
#include "engine/core/Maths.h"
#include "engine/core/Object.h"
#include "game/race/track/NodeID.h"

class LevelController;

namespace KovraEngine::Replays {

// Where a car was at one moment, and what it did.
struct ReplayKeyframe {
  enum KeyframeType : uint8_t { Full, Delta, ErrorCorrection };  // the last two in the stored form only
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

// One recorded drive of one car. The recorder fills it, ghosts are driven by it; its stored form is ReplayCodec's.
class Replay {
 public:
  static constexpr float SmoothedTimeStep = 1.f / 12;  // s

  Replay() { Keyframes.reserve(1000); }
  explicit Replay(engine::Ref<LevelController> level) : Replay() { ReadLevelData(level); }

  std::vector<ReplayKeyframe> Keyframes;  // by time
  float MaxKeyframeDeltaTime = 0;         // s, the longest between two of them

  float LapTime() const { return mLapTime; }  // s; 0: not finished
  void SetLapTime(float seconds) { mLapTime = seconds; }
  int LevelID() const { return mLevelID; }
  void SetLevelID(int id) { mLevelID = id; }
  const std::string& LevelPresetID() const { return mLevelPresetID; }  // which of the level's places were in use
  void SetLevelPresetID(std::string id) { mLevelPresetID = std::move(id); }
  float Duration() const { return Keyframes.empty() ? 0 : Keyframes.back().Timestamp; }  // s
  bool IsValid() const { return Keyframes.size() >= 2 && Duration() > 0; }

  void AddKeyframe(const ReplayKeyframe& keyframe);
  int EraseLastSeconds(float eraseDuration);                                    // how many keyframes; none when it is all shorter
  int GetNextKeyframeFromTimestamp(float timestamp, int startIndex = 0) const;  // the first after it; -1: none
  engine::Vector3 GetAverageVelocityAtFrame(int keyframeIndex, int keyframeCount) const;  // over so many steps back
  engine::Vector3 GetAverageVelocityAtTime(float timestamp, int keyframeCount) const;
  // Returns the keyframe after that time; beyond the last one, an empty one.
  ReplayKeyframe GetTransformAtTime(float time, engine::Vector3& position, engine::Quaternion& rotation) const;
  void BuildSmoothedKeyframes();  // the same drive in equal steps
  void ReadLevelData(engine::Ref<LevelController> level);
  bool LeadsAlong(const LevelController& level) const;  // false: its road has changed since. Endless ones aren't known ahead
  static bool IsWallBetween(engine::Vector3 from, engine::Vector3 to);  // where a car was at two moments, one after the other
  static std::string GetNodeId(const std::vector<NODE_ID>& ids, NODE_ID defaultValue);  // their names in a row

  std::vector<uint8_t> Serialize() const;              // without keyframes: empty
  void Deserialize(const std::vector<uint8_t>& data);  // what can't be read is an exception and changes nothing
  std::string SerializeToBase64() const;
  void Deserialize(const std::string& base64Data);                                            // "" changes nothing
  static bool TryDeserialize(Replay& replay, const std::string& base64Data, bool logErrors);  // false: it can't be read
  std::string ToString() const;
  std::string ToHumanReadableString(const std::string& delimiter) const;  // with a line for each keyframe

 private:
  float ComputeMaxKeyframeDeltaTime() const;
  float mLapTime = 0;
  int mLevelID = 0;
  std::string mLevelPresetID = "AAA";
};

}  // namespace KovraEngine::Replays
