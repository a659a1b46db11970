/*
 * Answers queries about a car's recorded drive by binary search over keyframes, and converts the
 * drive to bytes, Base64 and text. The searches need the keyframes sorted by time, which nothing
 * here checks. Playback queries find the keyframes around a time and interpolate or average
 * between them. Loading decodes into a separate replay, checks its duration and only then replaces
 * the current one.
 */
#include "game/race/replays/Replay.h"
#include "core/QuonLog.h"
#include "core/SuperString.h"
#include "engine/net/Ciphers.h"
#include "game/race/replays/ReplayCodec.h"

using engine::Vector3, StringCollider::SuperString;

namespace KovraEngine::Replays {

// ---- keyframes

int Replay::EraseLastSeconds(float eraseDuration) {
  // A keyframe exactly at the threshold is erased too: with keyframes at 0, 1, 2 and 3 s, erasing
  // 1 s removes those at 2 and 3 s and returns 2.
  const float threshold = Duration() - eraseDuration;
  const auto firstErased = std::ranges::lower_bound(Keyframes, threshold, {}, &ReplayKeyframe::Timestamp);
  if (firstErased == Keyframes.begin()) return 0;
  // Counted before the erasure, which invalidates both iterators.
  const int erased = int(Keyframes.end() - firstErased);
  Keyframes.erase(firstErased, Keyframes.end());
  return erased;
}

int Replay::GetNextKeyframeFromTimestamp(float timestamp, int startIndex) const {
  // The result is never before startIndex, even if an earlier keyframe is also later than the
  // timestamp. A startIndex beyond the list gives -1.
  const auto start = Keyframes.begin() + std::clamp(startIndex, 0, int(Keyframes.size()));
  const auto next = std::ranges::upper_bound(start, Keyframes.end(), timestamp, {}, &ReplayKeyframe::Timestamp);
  return next == Keyframes.end() ? -1 : int(next - Keyframes.begin());
}

// Averages the velocities of the steps, not distance over total time: steps of 1 m in 0.1 s and 1
// m in 0.5 s give (10 + 2) / 2 = 6 m/s. Skipped steps still use up keyframeCount.
Vector3 Replay::GetAverageVelocityAtFrame(int keyframeIndex, int keyframeCount) const {
  if (keyframeIndex < 0 || keyframeIndex >= int(Keyframes.size())) return engine::Vector3Zero;
  Vector3 sum{0};
  int steps = 0;
  for (int k = keyframeIndex; k > 0 && k > keyframeIndex - std::max(keyframeCount, 1); --k) {
    const float time = Keyframes[k].Timestamp - Keyframes[k - 1].Timestamp;
    if (time <= 0) continue;  // a landing adds an extra keyframe, which can have the same time as the previous keyframe
    sum += (Keyframes[k].Position - Keyframes[k - 1].Position) / time;
    ++steps;
  }
  return steps ? sum / float(steps) : sum;
}

Vector3 Replay::GetAverageVelocityAtTime(float timestamp, int keyframeCount) const {
  // After the last keyframe the index is -1, which gives a zero velocity.
  return GetAverageVelocityAtFrame(GetNextKeyframeFromTimestamp(timestamp), keyframeCount);
}

ReplayKeyframe Replay::GetTransformAtTime(float time) const {
  if (Keyframes.size() < 2 || time > Duration()) return {};
  // Starting at the second keyframe ensures that a previous one exists. The check above ensures
  // that the search finds one.
  const auto next = std::ranges::lower_bound(Keyframes.begin() + 1, Keyframes.end(), time, {}, &ReplayKeyframe::Timestamp);
  const auto previous = next - 1;
  // A wreck appears where it was recorded, without gliding there.
  const float weight = next->IsCrashed() ? 1 : engine::InverseLerp(previous->Timestamp, next->Timestamp, time);
  return {
      .Timestamp = time,
      .Position = engine::Lerp(previous->Position, next->Position, weight),
      .Rotation = engine::Slerp(previous->Rotation, next->Rotation, weight),
      .Flags = next->Flags,
  };
}

void Replay::BuildSmoothedKeyframes() {
  if (!IsValid()) return;
  // A duration of 1.04 s gives ceil(12.48) = 13 keyframes, the last at about 1 s.
  std::vector<ReplayKeyframe> smoothed(size_t(std::ceil(Duration() / SmoothedTimeStep)));
  float time = 0;
  for (ReplayKeyframe& keyframe : smoothed) {
    // Beyond the end, GetTransformAtTime would return an empty keyframe at the origin.
    keyframe = GetTransformAtTime(std::min(time, Duration()));  // rounding can take the last step beyond the end
    time += SmoothedTimeStep;
  }
  Keyframes = std::move(smoothed);
}

// ---- stored form

std::vector<uint8_t> Replay::Serialize() const {
  return Keyframes.empty() ? std::vector<uint8_t>() : ReplayCodec::Serialize(*this);
}

void Replay::Deserialize(const std::vector<uint8_t>& data) {
  if (data.empty()) return Keyframes.clear();
  // If decoding or the check below throws, this replay stays unchanged.
  Replay replay;
  ReplayCodec::Deserialize(data, replay);
  // Races can take hours, but they are recorded continuously: few keyframes over a long time mean damaged data.
  constexpr float maxAverageInterval = 1;  // s
  // 100 keyframes may last 100 s at most. A replay without keyframes passes, as its duration and
  // limit are both 0.
  const float maxDuration = maxAverageInterval * float(replay.Keyframes.size());
  if (replay.Duration() < 0 || replay.Duration() > maxDuration)
    throw std::invalid_argument("The replay is damaged: it lasts " + std::to_string(replay.Duration()) + " s");
  *this = std::move(replay);
}

std::string Replay::SerializeToBase64() const { return engine::ToBase64(Serialize()); }
void Replay::Deserialize(const std::string& base64Data) {
  if (!base64Data.empty()) Deserialize(engine::FromBase64(base64Data));
}

std::string Replay::ToHumanReadableString(const std::string& delimiter) const {
  std::string text = SuperString::Format(mLapTime, delimiter, "LEVELID: ", mLevelID, delimiter, "LEVELPRESET: ", mLevelPresetID,
      delimiter, "KEYFRAMECOUNT: ", int(Keyframes.size()), "\n");
  for (const ReplayKeyframe& k : Keyframes)
    text += SuperString::Format(k.Timestamp, " ", k.Position.x, " ", k.Position.y, " ", k.Position.z, " ", int(k.Flags), "\n");
  return text;
}

// ---- not called by the game yet

bool Replay::TryDeserialize(Replay& replay, const std::string& base64Data, bool logErrors) {
  try {
    // An empty text counts as success and leaves the replay as it was.
    replay.Deserialize(base64Data);
    return true;
  } catch (const std::exception& error) {
    if (logErrors) QuonLog::LogError(error.what());
    return false;
  }
}

float Replay::MaxKeyframeDeltaTime() const {
  // Stays 0 with fewer than two keyframes.
  float longest = 0;
  for (size_t i = 1; i < Keyframes.size(); ++i) longest = std::max(longest, Keyframes[i].Timestamp - Keyframes[i - 1].Timestamp);
  return longest;
}

std::string Replay::ToString() const { return SuperString::Format(mLevelID, " ", mLevelPresetID, " ", mLapTime); }

}  // namespace KovraEngine::Replays
