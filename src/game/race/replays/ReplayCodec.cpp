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
  template <class T> void Write(T value) {
    const auto* firstByte = reinterpret_cast<const uint8_t*>(&value);
    bytes.insert(bytes.end(), firstByte, firstByte + sizeof(T));
  }
  void WriteHalf(float value) { Write(float16::GetBits(float16(value))); }
};

class Reader {
 public:
  explicit Reader(std::span<const uint8_t> data) : remaining(data) {}
  bool IsAtEnd() const { return remaining.empty(); }
  template <class T> T Read() {
    T value;
    std::memcpy(&value, ReadBytes(sizeof(T)), sizeof(T));
    return value;
  }
  float ReadHalf() { return float16::Tofloat16(Read<uint16_t>()); }
  float ReadHalfAngle() {
    const float angle = ReadHalf();
    return std::isnan(angle) ? 0 : angle;  // tolerated, unlike a damaged position
  }
  std::string ReadText(int length) {
    return length <= 0 ? "" : std::string(reinterpret_cast<const char*>(ReadBytes(size_t(length))), size_t(length));
  }

 private:
  const uint8_t* ReadBytes(size_t count) {
    if (count > remaining.size()) throw std::out_of_range("The replay is incomplete");
    const uint8_t* start = remaining.data();
    remaining = remaining.subspan(count);
    return start;
  }
  std::span<const uint8_t> remaining;
};

// Returns the keyframe. Throws if its time, position or rotation is impossible for a car.
const ReplayKeyframe& Validated(const ReplayKeyframe& k) {
  constexpr float maxCoordinate = 1e6f;  // m; beyond it physics can't compute the car's speed
  const bool isInRange = engine::Magnitude(k.Position) < maxCoordinate;
  if (!std::isfinite(k.Timestamp) || !isInRange || !engine::IsFinite(k.Rotation))
    throw std::invalid_argument("The replay is damaged");
  return k;
}

// ---- versions 1 and 2: differences between successive keyframes in half precision, and a complete keyframe at intervals, so that
// rounding errors don't add up

enum class KeyframeFormat : uint8_t {
  Float16,
  Float32,
  Hybrid,  // only read: time, x and z in single precision, the rest in half
};
constexpr int ErrorCorrectionInterval = 20;  // keyframes

void WriteKeyframe(Writer& writer, const ReplayKeyframe& k, KeyframeFormat format) {
  Vector3 angles = engine::ToEuler(k.Rotation) + engine::Vector3Zero;  // avoids -0
  if (format != KeyframeFormat::Float32)
    for (int i = 0; i < 3; ++i)
      if (angles[i] > 180) angles[i] -= 360;  // keeps the precision of small angles: 359.9 would be rounded to 360
  writer.Write(format);
  writer.Write(k.Type);
  for (float value : {k.Timestamp, k.Position.x, k.Position.y, k.Position.z, angles.x, angles.y, angles.z})
    if (format == KeyframeFormat::Float32) writer.Write(value);
    else writer.WriteHalf(value);
  writer.Write(k.Flags);
}

ReplayKeyframe ReadKeyframe(Reader& reader) {
  ReplayKeyframe k;
  Vector3 angles;
  const auto format = reader.Read<KeyframeFormat>();
  if (format > KeyframeFormat::Hybrid)
    throw std::invalid_argument("Unknown keyframe format encountered: " + std::to_string(int(format)));
  k.Type = reader.Read<ReplayKeyframe::KeyframeType>();
  const bool isSingle = format == KeyframeFormat::Float32;
  if (format == KeyframeFormat::Hybrid) {
    for (float* value : {&k.Timestamp, &k.Position.x, &k.Position.z}) *value = reader.Read<float>();
    k.Position.y = reader.ReadHalf();
  } else {
    for (float* value : {&k.Timestamp, &k.Position.x, &k.Position.y, &k.Position.z})
      *value = isSingle ? reader.Read<float>() : reader.ReadHalf();
  }
  for (float* angle : {&angles.x, &angles.y, &angles.z}) *angle = isSingle ? reader.Read<float>() : reader.ReadHalfAngle();
  k.Rotation = engine::Euler(angles);
  k.Flags = reader.Read<uint8_t>();
  return Validated(k);
}

void WriteKeyframes(Writer& writer, const std::vector<ReplayKeyframe>& keyframes) {
  writer.Write(int32_t(keyframes.size()));  // number of keyframes without the error corrections
  for (size_t i = 0; i < keyframes.size(); ++i) {
    const ReplayKeyframe& k = keyframes[i];
    if (i == 0 || i + 1 == keyframes.size()) {
      WriteKeyframe(writer, k, KeyframeFormat::Float32);
      continue;
    }
    const ReplayKeyframe& previous = keyframes[i - 1];
    WriteKeyframe(writer,
        {ReplayKeyframe::Delta, k.Timestamp - previous.Timestamp, k.Position - previous.Position,
            engine::Inverse(previous.Rotation) * k.Rotation, k.Flags},
        KeyframeFormat::Float16);
    const bool needsCorrection = i % ErrorCorrectionInterval == 0;
    if (!needsCorrection) continue;
    ReplayKeyframe fullKeyframe = k;
    fullKeyframe.Type = ReplayKeyframe::ErrorCorrection;
    WriteKeyframe(writer, fullKeyframe, KeyframeFormat::Float32);
  }
}

void ReadKeyframes(Reader& reader, std::vector<ReplayKeyframe>& keyframes) {
  const auto count = reader.Read<int32_t>();
  while (int(keyframes.size()) < count) {
    ReplayKeyframe k = ReadKeyframe(reader);
    if (keyframes.empty() || k.Type == ReplayKeyframe::Full) {
      keyframes.push_back(k);
      continue;
    }
    ReplayKeyframe& last = keyframes.back();
    if (k.Type == ReplayKeyframe::Delta) {
      keyframes.push_back(Validated(
          {ReplayKeyframe::Full, last.Timestamp + k.Timestamp, last.Position + k.Position, last.Rotation * k.Rotation, k.Flags}));
    } else if (k.Type == ReplayKeyframe::ErrorCorrection) {
      last.Timestamp = k.Timestamp;
      last.Position = k.Position;
      last.Rotation = k.Rotation;
    }
  }
}

// ---- version 0: complete keyframes in half precision, up to the end of the data

void ReadHalfKeyframes(Reader& reader, std::vector<ReplayKeyframe>& keyframes) {
  reader.Read<int32_t>();  // length of the remaining data
  while (!reader.IsAtEnd()) {
    ReplayKeyframe k;
    Vector3 angles;
    for (float* value : {&k.Timestamp, &k.Position.x, &k.Position.y, &k.Position.z}) *value = reader.ReadHalf();
    for (float* value : {&angles.x, &angles.y, &angles.z}) *value = reader.ReadHalfAngle();
    k.Rotation = engine::Euler(angles);
    k.Flags = reader.Read<uint8_t>();
    keyframes.push_back(Validated(k));
  }
}

}  // namespace

// ---- complete replay

static constexpr int oldPresetLength = 3;  // length of the preset in versions 0 and 1, which don't store it

std::vector<uint8_t> ReplayCodec::Serialize(const Replay& replay, int version) {
  if (version == 0) throw std::invalid_argument("ReplayCodecV0 is obsolete and cannot be used for serialization.");
  const std::string& preset = replay.LevelPresetID();
  Writer writer;
  writer.Write(uint8_t(version));
  writer.Write(replay.LapTime());
  writer.Write(int32_t(replay.LevelID()));
  const size_t presetLength = version == 2 ? preset.size() : oldPresetLength;
  if (version == 2) writer.Write(int32_t(presetLength));
  for (size_t i = 0; i < presetLength; ++i) writer.Write(preset.at(i));
  WriteKeyframes(writer, replay.Keyframes);
  return std::move(writer.bytes);
}

void ReplayCodec::Deserialize(std::span<const uint8_t> data, Replay& replay) {
  Reader reader(data);
  const auto version = reader.Read<uint8_t>();
  if (version > 2) throw std::invalid_argument("No serialization codec available.");
  replay.SetLapTime(reader.Read<float>());
  replay.SetLevelID(reader.Read<int32_t>());
  replay.SetLevelPresetID(reader.ReadText(version == 2 ? reader.Read<int32_t>() : oldPresetLength));
  if (version == 0) ReadHalfKeyframes(reader, replay.Keyframes);
  else ReadKeyframes(reader, replay.Keyframes);
}

}  // namespace KovraEngine::Replays
