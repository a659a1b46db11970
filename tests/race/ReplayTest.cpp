// Recordings of a drive: their keyframes, and the bytes in which they are stored.
#include <gmock/gmock.h>
#include <bit>
#include "engine/net/Ciphers.h"
#include "game/race/replays/ReplayCodec.h"
#include "tests/race/RecordedDrive.h"

using namespace KovraEngine::Replays;

// ---- keyframes

// Unlike that of ReplaySystem, EraseLastSeconds erases nothing if the whole replay is shorter than this time.
TEST(Replay, ErasesTheLastSeconds) {
  constexpr int keyframes = 5;  // at intervals of 0.5 s
  for (const auto& [seconds, erasedKeyframes] : {std::pair(.25f, 1), {.5f, 2}, {1.f, 3}, {5.f, 0}}) {
    Replay replay = RecordedDrive(keyframes);
    EXPECT_EQ(replay.EraseLastSeconds(seconds), erasedKeyframes) << seconds;
    EXPECT_EQ(replay.Keyframes.size(), size_t(keyframes - erasedKeyframes)) << seconds;
  }
}

// With 98 keyframes, rounding would place the last smoothed keyframe after the end of the recording.
TEST(Replay, EndsAtTheSamePlaceAfterSmoothing) {
  Replay replay = RecordedDrive(/*keyframes=*/98, /*interval=*/1 / 12.f);
  const float end = replay.Keyframes.back().Position.x;
  replay.BuildSmoothedKeyframes();
  EXPECT_NEAR(replay.Keyframes.back().Position.x, end, 1);  // the car drives 0.8 m in each step
}

// ---- the current format. Sizes and positions are in bytes.

static constexpr size_t headerSize = 20, fullKeyframeSize = 31, differenceSize = 17;

TEST(Replay, HasAFixedBinaryFormat) {
  Replay replay;
  replay.SetLapTime(1);
  replay.SetLevelID(7);
  for (const float time : {0.f, .5f, 1.f}) replay.AddKeyframe({.Timestamp = time, .Position = {time * 2, 0, 0}});
  EXPECT_EQ(engine::ToHex(replay.Serialize()),
      "020000803f0700000003000000414141"  // header: version, lap time, level, length and name of the level's preset
      "03000000"                          // number of keyframes
      // first keyframe, in full
      "0100"                      // format and type
      "00000000"                  // time
      "000000000000000000000000"  // position
      "000000000000000000000000"  // angles
      "00"                        // flags
      // second keyframe, as half-precision differences
      "0001"          // format and type
      "0038"          // time
      "003c00000000"  // position
      "000000000000"  // angles
      "00"            // flags
      // last keyframe, in full
      "0100"
      "0000803f"
      "000000400000000000000000"
      "000000000000000000000000"
      "00");
}

// The rounding errors of the differences add up, so every twentieth one is followed by the full keyframe.
TEST(Replay, IsStoredAsDifferencesWithCorrections) {
  constexpr size_t firstAndLast = 2, differences = 43, corrections = 2;
  EXPECT_EQ(RecordedDrive(firstAndLast + differences).Serialize().size(),
      headerSize + (firstAndLast + corrections) * fullKeyframeSize + differences * differenceSize);
}

TEST(Replay, SurvivesSerialisation) {
  constexpr float interval = 1 / 12.f;  // s
  for (const float degreesPerKeyframe : {1.f, -.6f}) {
    const Replay original = RecordedDrive(45, interval, degreesPerKeyframe);
    Replay copy;
    copy.Deserialize(original.SerializeToBase64());
    ASSERT_EQ(copy.Keyframes.size(), original.Keyframes.size());
    for (size_t i = 0; i < copy.Keyframes.size(); ++i) {
      SCOPED_TRACE(i);
      const ReplayKeyframe& expected = original.Keyframes[i];
      const ReplayKeyframe& keyframe = copy.Keyframes[i];
      EXPECT_NEAR(keyframe.Timestamp, expected.Timestamp, .002f);
      EXPECT_LT(engine::Distance(keyframe.Position, expected.Position), .02f);
      EXPECT_LT(engine::Angle(keyframe.Rotation, expected.Rotation), .1f);
      EXPECT_EQ(keyframe.Flags, expected.Flags);
      EXPECT_EQ(keyframe.Type, ReplayKeyframe::Full);
    }
    EXPECT_NEAR(copy.MaxKeyframeDeltaTime(), interval, .002f);
  }
}

// ---- older formats

// Version 1 stores three characters of the preset.
TEST(Replay, ReadsVersion1) {
  Replay drive = RecordedDrive(45);
  drive.SetLevelPresetID("A_B_C");
  const std::vector<uint8_t> bytes = ReplayCodec::Serialize(drive, /*version=*/1);
  constexpr long oldHeaderSize = 16;
  EXPECT_EQ(engine::ToHex({bytes.begin(), bytes.begin() + oldHeaderSize}),
      "01"          // version
      "00000000"    // lap time
      "00000000"    // level
      "415f42"      // preset
      "2d000000");  // number of keyframes
  Replay replay;
  replay.Deserialize(bytes);
  EXPECT_EQ(replay.Keyframes.size(), 45u);
  EXPECT_EQ(replay.LevelPresetID(), "A_B");
}

TEST(Replay, RefusesToWriteWhatAnOlderVersionCannotStore) {
  Replay drive = RecordedDrive(45);
  drive.SetLevelPresetID("A");
  EXPECT_THROW(ReplayCodec::Serialize(drive, /*version=*/1), std::out_of_range);
  EXPECT_THROW(ReplayCodec::Serialize(drive, /*version=*/0), std::logic_error);
}

TEST(Replay, ReadsVersion0) {
  constexpr size_t oldHeaderSize = 16, keyframeSize = 15;
  // Byte offsets of the time and the angles in a keyframe. These are half-precision numbers with the exponent in the second byte.
  constexpr size_t time = 0, angles = 8;
  std::vector<uint8_t> bytes(oldHeaderSize + 2 * keyframeSize);
  bytes[oldHeaderSize + angles + 1] = 0x7E;               // the first angle isn't a number, but the keyframe is read all the same
  bytes[oldHeaderSize + keyframeSize + time + 1] = 0x3C;  // the second keyframe follows after 1 s
  Replay replay;
  replay.Deserialize(bytes);
  ASSERT_EQ(replay.Keyframes.size(), 2u);
  EXPECT_EQ(replay.Keyframes[0].Timestamp, 0);
  EXPECT_EQ(replay.Keyframes[1].Timestamp, 1);
  bytes.push_back(0);  // begins a third keyframe
  EXPECT_THROW(replay.Deserialize(bytes), std::out_of_range);
}

// ---- damaged data

template <class T> static std::vector<uint8_t> BytesOf(T value) {
  const auto bytes = std::bit_cast<std::array<uint8_t, sizeof(T)>>(value);
  return {bytes.begin(), bytes.end()};
}

TEST(Replay, RejectsDamagedData) {
  const std::vector<uint8_t> validData = RecordedDrive(3).Serialize();
  // Positions of some fields, see HasAFixedBinaryFormat above.
  constexpr size_t version = 0, presetLength = 9, keyframeCount = 16;
  constexpr size_t firstFormat = headerSize, firstPosition = headerSize + 6;
  const size_t lastTime = validData.size() - fullKeyframeSize + 2;
  const struct {
    const char* description;
    size_t offset;
    std::vector<uint8_t> bytes;  // these replace the bytes at the offset
  } damages[] = {
      {"unknown version", version, {7}},
      {"name with a length of 2 GB", presetLength, BytesOf(std::numeric_limits<int32_t>::max())},
      {"two billion keyframes", keyframeCount, BytesOf(std::numeric_limits<int32_t>::max())},
      {"unknown keyframe format", firstFormat, {5}},
      {"infinitely far away", firstPosition, BytesOf(engine::Infinity)},
      {"10^30 m away", firstPosition, BytesOf(1e30f)},
      {"duration of 16 million s", lastTime, BytesOf(16e6f)},
      {"negative duration", lastTime, BytesOf(-1.f)},
  };
  for (const auto& [description, offset, bytes] : damages) {
    std::vector<uint8_t> data = validData;
    std::ranges::copy(bytes, data.begin() + long(offset));
    Replay replay;
    EXPECT_ANY_THROW(replay.Deserialize(data)) << description;
  }
}

TEST(Replay, KeepsItsDataIfOthersCannotBeRead) {
  Replay replay = RecordedDrive(3);
  std::vector<uint8_t> incomplete = RecordedDrive(5).Serialize();
  incomplete.pop_back();
  EXPECT_THROW(replay.Deserialize(incomplete), std::out_of_range);
  EXPECT_EQ(replay.Keyframes.size(), 3u);
}

TEST(Replay, CanTryToReadData) {
  Replay replay;
  EXPECT_TRUE(Replay::TryDeserialize(replay, RecordedDrive(3).SerializeToBase64(), /*logErrors=*/true));
  EXPECT_FALSE(Replay::TryDeserialize(replay, /*unknown version 7*/ "BwAA", /*logErrors=*/false));
  EXPECT_EQ(replay.Keyframes.size(), 3u);
}
