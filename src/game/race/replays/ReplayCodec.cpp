#include "game/race/replays/ReplayCodec.h"
#include <cstring>
#include "core/float16.h"
#include "game/race/replays/Replay.h"

using engine::Quaternion, engine::Vector3;

namespace KovraEngine::Replays {

namespace {

// ---- numbers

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
  void WriteVector(Vector3 vector) {
    for (int axis = 0; axis < 3; ++axis) Write(vector[axis]);
  }
  void WriteHalfVector(Vector3 vector) {
    for (int axis = 0; axis < 3; ++axis) WriteHalf(vector[axis]);
  }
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
  Vector3 ReadVector() {
    Vector3 vector;
    for (int axis = 0; axis < 3; ++axis) vector[axis] = Read<float>();
    return vector;
  }
  Vector3 ReadHalfVector() {
    Vector3 vector;
    for (int axis = 0; axis < 3; ++axis) vector[axis] = ReadHalf();
    return vector;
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

// ---- one keyframe: time, position, rotation and flags

// Returns the keyframe. Throws if its time, position or rotation is impossible for a car.
const ReplayKeyframe& Validated(const ReplayKeyframe& k) {
  constexpr float maxCoordinate = 1e6f;  // m; beyond it physics can't compute the car's speed
  const bool isInRange = engine::Magnitude(k.Position) < maxCoordinate;
  if (!std::isfinite(k.Timestamp) || !isInRange || !engine::IsFinite(k.Rotation))
    throw std::invalid_argument("The replay is damaged");
  return k;
}

// Rotations are stored as angles in degrees.
Vector3 AnglesOf(Quaternion rotation) { return engine::ToEuler(rotation) + engine::Vector3Zero; }  // adding 0 turns -0 into 0

// Returns the angles from -180 to 180 instead of 0 to 360. Small angles are then precise in half precision, which would round 359.9
// to 360.
Vector3 AroundZero(Vector3 angles) {
  for (int axis = 0; axis < 3; ++axis)
    if (angles[axis] > 180) angles[axis] -= 360;
  return angles;
}

Quaternion ReadHalfRotation(Reader& reader) {
  Vector3 angles = reader.ReadHalfVector();
  for (int axis = 0; axis < 3; ++axis)
    if (std::isnan(angles[axis])) angles[axis] = 0;  // tolerated, unlike a damaged position
  return engine::Euler(angles);
}

ReplayKeyframe ReadHalfKeyframe(Reader& reader) {
  ReplayKeyframe k;
  k.Timestamp = reader.ReadHalf();
  k.Position = reader.ReadHalfVector();
  k.Rotation = ReadHalfRotation(reader);
  k.Flags = reader.Read<uint8_t>();
  return Validated(k);
}

ReplayKeyframe ReadSingleKeyframe(Reader& reader) {
  ReplayKeyframe k;
  k.Timestamp = reader.Read<float>();
  k.Position = reader.ReadVector();
  k.Rotation = engine::Euler(reader.ReadVector());
  k.Flags = reader.Read<uint8_t>();
  return Validated(k);
}

// Reads a keyframe with its height and rotation in half precision, and the rest in single precision.
ReplayKeyframe ReadHybridKeyframe(Reader& reader) {
  ReplayKeyframe k;
  k.Timestamp = reader.Read<float>();
  k.Position.x = reader.Read<float>();
  k.Position.z = reader.Read<float>();
  k.Position.y = reader.ReadHalf();
  k.Rotation = ReadHalfRotation(reader);
  k.Flags = reader.Read<uint8_t>();
  return Validated(k);
}

// ---- versions 1 and 2: the first and the last keyframe are complete, the others are stored as differences from the previous one

enum class KeyframeFormat : uint8_t {
  Float16,
  Float32,
  Hybrid,  // only in old recordings: can be read, but is no longer written
};

void WriteComplete(Writer& writer, const ReplayKeyframe& k, ReplayKeyframe::KeyframeType type) {
  writer.Write(KeyframeFormat::Float32);
  writer.Write(type);
  writer.Write(k.Timestamp);
  writer.WriteVector(k.Position);
  writer.WriteVector(AnglesOf(k.Rotation));
  writer.Write(k.Flags);
}

void WriteDifference(Writer& writer, const ReplayKeyframe& previous, const ReplayKeyframe& k) {
  writer.Write(KeyframeFormat::Float16);
  writer.Write(ReplayKeyframe::Delta);
  writer.WriteHalf(k.Timestamp - previous.Timestamp);
  writer.WriteHalfVector(k.Position - previous.Position);
  writer.WriteHalfVector(AroundZero(AnglesOf(engine::Inverse(previous.Rotation) * k.Rotation)));
  writer.Write(k.Flags);
}

constexpr size_t ErrorCorrectionInterval = 20;  // keyframes

void WriteKeyframes(Writer& writer, const std::vector<ReplayKeyframe>& keyframes) {
  writer.Write(int32_t(keyframes.size()));  // number of keyframes without the corrections
  for (size_t i = 0; i < keyframes.size(); ++i) {
    const bool isFirstOrLast = i == 0 || i + 1 == keyframes.size();
    if (isFirstOrLast) {
      WriteComplete(writer, keyframes[i], ReplayKeyframe::Full);
      continue;
    }
    WriteDifference(writer, keyframes[i - 1], keyframes[i]);
    // Corrects the rounding errors of the differences, which would add up.
    if (i % ErrorCorrectionInterval == 0) WriteComplete(writer, keyframes[i], ReplayKeyframe::ErrorCorrection);
  }
}

ReplayKeyframe ReadKeyframe(Reader& reader, KeyframeFormat format) {
  switch (format) {
    case KeyframeFormat::Float16: return ReadHalfKeyframe(reader);
    case KeyframeFormat::Float32: return ReadSingleKeyframe(reader);
    case KeyframeFormat::Hybrid: return ReadHybridKeyframe(reader);
  }
  throw std::invalid_argument("Unknown keyframe format encountered: " + std::to_string(int(format)));
}

void ReadKeyframes(Reader& reader, std::vector<ReplayKeyframe>& keyframes) {
  const auto count = reader.Read<int32_t>();
  while (int(keyframes.size()) < count) {
    const auto format = reader.Read<KeyframeFormat>();
    const auto type = reader.Read<ReplayKeyframe::KeyframeType>();
    const ReplayKeyframe k = ReadKeyframe(reader, format);
    if (keyframes.empty() || type == ReplayKeyframe::Full) {
      keyframes.push_back(k);
      continue;
    }

    ReplayKeyframe& last = keyframes.back();
    if (type == ReplayKeyframe::Delta) {
      keyframes.push_back(Validated({
          .Timestamp = last.Timestamp + k.Timestamp,
          .Position = last.Position + k.Position,
          .Rotation = last.Rotation * k.Rotation,
          .Flags = k.Flags,
      }));
    } else if (type == ReplayKeyframe::ErrorCorrection) {
      last.Timestamp = k.Timestamp;
      last.Position = k.Position;
      last.Rotation = k.Rotation;
    }
  }
}

// ---- version 0: complete keyframes in half precision, up to the end of the data

void ReadHalfKeyframes(Reader& reader, std::vector<ReplayKeyframe>& keyframes) {
  reader.Read<int32_t>();  // length of the remaining data
  while (!reader.IsAtEnd()) keyframes.push_back(ReadHalfKeyframe(reader));
}

}  // namespace

// ---- complete replay

static constexpr int oldPresetLength = 3;  // number of characters of the level's preset that versions 0 and 1 store

std::vector<uint8_t> ReplayCodec::Serialize(const Replay& replay, int version) {
  if (version == 0) throw std::invalid_argument("ReplayCodecV0 is obsolete and cannot be used for serialization.");
  const std::string& preset = replay.LevelPresetID();
  const int presetLength = version == 1 ? oldPresetLength : int(preset.size());
  Writer writer;
  writer.Write(uint8_t(version));
  writer.Write(replay.LapTime());
  writer.Write(int32_t(replay.LevelID()));
  if (version == 2) writer.Write(int32_t(presetLength));
  for (int i = 0; i < presetLength; ++i) writer.Write(preset.at(i));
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
