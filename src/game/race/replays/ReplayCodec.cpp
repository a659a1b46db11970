#include "game/race/replays/ReplayCodec.h"
#include <cstring>
#include "core/float16.h"
#include "game/race/replays/Replay.h"

using engine::Vector3;

namespace KovraEngine::Replays {

namespace {

// Numbers are stored in little-endian order, which is also this machine's.
static_assert(std::endian::native == std::endian::little);

class Writer {
 public:
  std::vector<uint8_t> bytes;
  template <class T> void Put(T value) {
    const auto* at = reinterpret_cast<const uint8_t*>(&value);
    bytes.insert(bytes.end(), at, at + sizeof(T));
  }
  void PutHalf(float value) { Put(float16::GetBits(float16(value))); }
};

class Reader {
 public:
  explicit Reader(std::span<const uint8_t> data) : left(data) {}
  bool IsAtEnd() const { return left.empty(); }
  template <class T> T Take() {
    T value;
    std::memcpy(&value, TakeBytes(sizeof(T)), sizeof(T));
    return value;
  }
  float TakeHalf() { return float16::Tofloat16(Take<uint16_t>()); }
  float TakeHalfAngle() {
    const float angle = TakeHalf();
    return std::isnan(angle) ? 0 : angle;
  }
  std::string TakeText(int length) {
    return length <= 0 ? "" : std::string(reinterpret_cast<const char*>(TakeBytes(size_t(length))), size_t(length));
  }

 private:
  const uint8_t* TakeBytes(size_t count) {
    if (count > left.size()) throw std::out_of_range("The replay ends early");
    const uint8_t* at = left.data();
    left = left.subspan(count);
    return at;
  }
  std::span<const uint8_t> left;
};

const ReplayKeyframe& Checked(const ReplayKeyframe& k) {  // throws if a car can't be placed there
  constexpr float maxCoordinate = 1e6f;                   // m; beyond it physics can't compute the car's speed
  const bool isInReach = engine::Magnitude(k.Position) < maxCoordinate;
  if (!std::isfinite(k.Timestamp) || !isInReach || !engine::IsFinite(k.Rotation))
    throw std::invalid_argument("The replay is damaged");
  return k;
}

// ---- versions 1 and 2: differences between successive keyframes in half precision, and a complete keyframe at intervals, so that
// rounding errors don't add up

enum class KeyframeFormat : uint8_t { Float16, Float32, Hybrid };
constexpr int ErrorCorrectionInterval = 20;  // keyframes

void WriteKeyframe(Writer& to, const ReplayKeyframe& k, KeyframeFormat format) {
  Vector3 angles = engine::ToEuler(k.Rotation) + engine::Vector3Zero;  // avoids -0
  if (format != KeyframeFormat::Float32)
    for (int i = 0; i < 3; ++i)
      if (angles[i] > 180) angles[i] -= 360;  // keeps the precision of small angles: 359.9 would be rounded to 360
  to.Put(format);
  to.Put(k.Type);
  for (float value : {k.Timestamp, k.Position.x, k.Position.y, k.Position.z, angles.x, angles.y, angles.z})
    if (format == KeyframeFormat::Float32) to.Put(value);
    else to.PutHalf(value);
  to.Put(k.Flags);
}

ReplayKeyframe ReadKeyframe(Reader& from) {
  ReplayKeyframe k;
  Vector3 angles;
  const auto format = from.Take<KeyframeFormat>();
  if (format > KeyframeFormat::Hybrid)
    throw std::invalid_argument("Unknown keyframe format encountered: " + std::to_string(int(format)));
  k.Type = from.Take<ReplayKeyframe::KeyframeType>();
  if (format == KeyframeFormat::Float32) {
    for (float* value : {&k.Timestamp, &k.Position.x, &k.Position.y, &k.Position.z, &angles.x, &angles.y, &angles.z})
      *value = from.Take<float>();
  } else {
    if (format == KeyframeFormat::Hybrid)
      for (float* value : {&k.Timestamp, &k.Position.x, &k.Position.z}) *value = from.Take<float>();
    else
      for (float* value : {&k.Timestamp, &k.Position.x}) *value = from.TakeHalf();
    k.Position.y = from.TakeHalf();
    if (format == KeyframeFormat::Float16) k.Position.z = from.TakeHalf();
    for (float* value : {&angles.x, &angles.y, &angles.z}) *value = from.TakeHalfAngle();
  }
  k.Rotation = engine::Euler(angles);
  k.Flags = from.Take<uint8_t>();
  return Checked(k);
}

void WriteKeyframes(Writer& to, const std::vector<ReplayKeyframe>& keyframes) {
  to.Put(int32_t(keyframes.size()));
  for (size_t i = 0; i < keyframes.size(); ++i) {
    const ReplayKeyframe& k = keyframes[i];
    if (i == 0 || i + 1 == keyframes.size()) {
      WriteKeyframe(to, k, KeyframeFormat::Float32);
      continue;
    }
    const ReplayKeyframe& before = keyframes[i - 1];
    WriteKeyframe(to,
        {ReplayKeyframe::Delta, k.Timestamp - before.Timestamp, k.Position - before.Position,
            engine::Inverse(before.Rotation) * k.Rotation, k.Flags},
        KeyframeFormat::Float16);
    if (i % ErrorCorrectionInterval) continue;
    ReplayKeyframe whole = k;
    whole.Type = ReplayKeyframe::ErrorCorrection;
    WriteKeyframe(to, whole, KeyframeFormat::Float32);
  }
}

void ReadKeyframes(Reader& from, std::vector<ReplayKeyframe>& keyframes) {
  const auto count = from.Take<int32_t>();
  while (int(keyframes.size()) < count) {
    ReplayKeyframe k = ReadKeyframe(from);
    if (keyframes.empty() || k.Type == ReplayKeyframe::Full) {
      keyframes.push_back(k);
    } else if (ReplayKeyframe& last = keyframes.back(); k.Type == ReplayKeyframe::Delta) {
      keyframes.push_back(Checked(
          {ReplayKeyframe::Full, last.Timestamp + k.Timestamp, last.Position + k.Position, last.Rotation * k.Rotation, k.Flags}));
    } else if (k.Type == ReplayKeyframe::ErrorCorrection) {
      last.Timestamp = k.Timestamp;
      last.Position = k.Position;
      last.Rotation = k.Rotation;
    }
  }
}

// ---- version 0: complete keyframes in half precision, up to the end of the data

void ReadHalfKeyframes(Reader& from, std::vector<ReplayKeyframe>& keyframes) {
  from.Take<int32_t>();  // length of the remaining data
  while (!from.IsAtEnd()) {
    ReplayKeyframe k;
    Vector3 angles;
    for (float* value : {&k.Timestamp, &k.Position.x, &k.Position.y, &k.Position.z}) *value = from.TakeHalf();
    for (float* value : {&angles.x, &angles.y, &angles.z}) *value = from.TakeHalfAngle();
    k.Rotation = engine::Euler(angles);
    k.Flags = from.Take<uint8_t>();
    keyframes.push_back(Checked(k));
  }
}

}  // namespace

// ---- complete replay

std::vector<uint8_t> ReplayCodec::Serialize(const Replay& replay, int version) {
  if (version == 0) throw std::logic_error("ReplayCodecV0 is obsolete and cannot be used for serialization.");
  const std::string& preset = replay.LevelPresetID();
  Writer to;
  to.Put(uint8_t(version));
  to.Put(replay.LapTime());
  to.Put(int32_t(replay.LevelID()));
  if (version == 2) to.Put(int32_t(preset.size()));
  for (size_t i = 0; i < (version == 2 ? preset.size() : 3); ++i) to.Put(preset.at(i));
  WriteKeyframes(to, replay.Keyframes);
  return std::move(to.bytes);
}

void ReplayCodec::Deserialize(std::span<const uint8_t> data, Replay& replay) {
  Reader from(data);
  const auto version = from.Take<uint8_t>();
  if (version > 2) throw std::logic_error("No serialization codec available.");
  replay.SetLapTime(from.Take<float>());
  replay.SetLevelID(from.Take<int32_t>());
  replay.SetLevelPresetID(from.TakeText(version == 2 ? from.Take<int32_t>() : 3));
  if (version == 0) ReadHalfKeyframes(from, replay.Keyframes);
  else ReadKeyframes(from, replay.Keyframes);
}

}  // namespace KovraEngine::Replays
