// Recordings of a drive: their stored form, and recording and playing them.
#include <gmock/gmock.h>
#include "engine/net/Ciphers.h"
#include "game/race/replays/ReplayCodec.h"
#include "game/race/replays/ReplaySystem.h"
#include "tests/World.h"
#include "tests/race/RecordedDrive.h"

using namespace KovraEngine::Replays;
using testing::ElementsAre;

static std::vector<float> Times(const Replay& replay) {
  std::vector<float> times;
  for (const ReplayKeyframe& keyframe : replay.Keyframes) times.push_back(keyframe.Timestamp);
  return times;
}

// Sizes in bytes of the current format.
static constexpr size_t headerSize = 20, fullKeyframeSize = 31, differenceSize = 17;

// The first and the last keyframe are stored in full, those between them as differences.
TEST(Replay, HasAFixedBinaryFormat) {
  Replay replay;
  replay.SetLapTime(1);
  replay.SetLevelID(7);
  for (float t : {0.f, .5f, 1.f}) replay.AddKeyframe({ReplayKeyframe::Full, t, {t * 2, 0, 0}});
  EXPECT_EQ(engine::ToHex(replay.Serialize()),
      "020000803f0700000003000000414141"  // header: version, lap time, level, preset
      "03000000"                          // number of keyframes
      // first keyframe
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
      // third keyframe, like the first
      "0100"
      "0000803f"
      "000000400000000000000000"
      "000000000000000000000000"
      "00");
}

TEST(Replay, SurvivesSerialisation) {
  for (const float degreesPerKeyframe : {1.f, -.6f}) {
    const Replay replay = RecordedDrive(45, 1.f / 12, degreesPerKeyframe);
    constexpr size_t fullKeyframes =
        2 + 2;  // one keyframe at either end, and two in between, since the rounding errors of differences add up
    constexpr size_t differences = 43;
    EXPECT_EQ(replay.Serialize().size(), headerSize + fullKeyframes * fullKeyframeSize + differences * differenceSize);
    Replay copy;
    copy.Deserialize(replay.SerializeToBase64());
    ASSERT_EQ(copy.Keyframes.size(), 45u);
    for (size_t i = 0; i < 45; ++i) {
      const ReplayKeyframe& was = replay.Keyframes[i];
      const ReplayKeyframe& is = copy.Keyframes[i];
      EXPECT_NEAR(is.Timestamp, was.Timestamp, .002f);
      EXPECT_LT(engine::Distance(is.Position, was.Position), .02f);
      EXPECT_LT(engine::Angle(is.Rotation, was.Rotation), .1f) << i;
      EXPECT_EQ(is.Flags, was.Flags);
      EXPECT_EQ(is.Type, ReplayKeyframe::Full);
    }
    EXPECT_NEAR(copy.MaxKeyframeDeltaTime(), 1.f / 12, .002f);
  }
}

// Version 1 stores three characters of the preset.
TEST(Replay, ReadsVersion1) {
  Replay drive = RecordedDrive(45);
  drive.SetLevelPresetID("A_B_C");
  const auto bytes = ReplayCodec::Serialize(drive, 1);
  EXPECT_EQ(engine::ToHex({bytes.begin(), bytes.begin() + 16}), "010000000000000000415f422d000000");
  Replay replay;
  replay.Deserialize(bytes);
  EXPECT_EQ(replay.Keyframes.size(), 45u);
  EXPECT_EQ(replay.LevelPresetID(), "A_B");
}

TEST(Replay, RefusesToWriteWhatAnOlderVersionCannotStore) {
  Replay drive = RecordedDrive(45);
  drive.SetLevelPresetID("A");
  EXPECT_THROW(ReplayCodec::Serialize(drive, 1), std::out_of_range);
  EXPECT_THROW(ReplayCodec::Serialize(drive, 0), std::logic_error);
}

// Version 0 has a header of 16 bytes, followed by keyframes of 15 bytes each.
TEST(Replay, ReadsVersion0) {
  constexpr size_t firstKeyframe = 16, secondKeyframe = firstKeyframe + 15, end = secondKeyframe + 15;
  // Where a keyframe stores its time and angle, in bytes. Both are half-precision numbers; their second byte has the exponent.
  constexpr size_t timeOffset = 0, angleOffset = 8;
  std::vector<uint8_t> bytes(end);
  bytes[secondKeyframe + timeOffset + 1] = 0x3C;  // 1 s
  bytes[firstKeyframe + angleOffset + 1] = 0x7E;  // not a number, but the keyframe is read all the same
  Replay replay;
  replay.Deserialize(bytes);
  EXPECT_THAT(Times(replay), ElementsAre(0, 1));
  bytes.push_back(0);
  EXPECT_THROW(replay.Deserialize(bytes), std::out_of_range);
  EXPECT_EQ(replay.Keyframes.size(), 2u) << "invalid data changes the replay";
}

TEST(Replay, RejectsDamagedData) {
  const std::vector<uint8_t> validData = RecordedDrive(3).Serialize();
  // Position of the last keyframe's time, which follows its format and type
  const size_t lastTimestamp = validData.size() - fullKeyframeSize + 2;
  // Positions of other fields, see Replay.HasAFixedBinaryFormat; the name is that of the level's preset
  constexpr size_t version = 0, nameLength = 9, keyframeCount = 16, firstKeyframe = headerSize, firstPosition = headerSize + 6;
  const struct {
    const char* description;
    size_t offset;
    std::vector<uint8_t> bytes;  // these replace the bytes at the offset
  } damages[] = {
      {"unknown version", version, {7}},
      {"name with a length of 2 GB", nameLength, {255, 255, 255, 127}},
      {"two billion keyframes", keyframeCount, {255, 255, 255, 127}},
      {"unknown keyframe format", firstKeyframe, {5}},
      {"infinitely far away", firstPosition, {0, 0, 128, 127}},
      {"10^30 m away", firstPosition, {202, 242, 73, 113}},
      {"duration of 16 million s", lastTimestamp, {0, 36, 116, 75}},
      {"negative duration", lastTimestamp, {0, 0, 128, 191}},
  };
  for (const auto& [description, offset, bytes] : damages) {
    std::vector<uint8_t> data = validData;
    std::ranges::copy(bytes, data.begin() + offset);
    Replay replay;
    EXPECT_ANY_THROW(replay.Deserialize(data)) << description;
  }
}

TEST(Replay, KeepsItsDataIfOthersCannotBeRead) {
  Replay replay;
  EXPECT_TRUE(Replay::TryDeserialize(replay, RecordedDrive(3).SerializeToBase64(), /*logErrors=*/true));
  EXPECT_FALSE(Replay::TryDeserialize(replay, /*unknown version 7*/ "BwAA", /*logErrors=*/false));
  EXPECT_EQ(replay.Keyframes.size(), 3u);
}

// Unlike that of ReplaySystem, EraseLastSeconds erases nothing if the whole replay is shorter than this time.
TEST(Replay, ErasesTheLastSeconds) {
  for (const auto& [seconds, erasedKeyframes] : {std::pair(.25f, 1), {.5f, 2}, {1.f, 3}, {5.f, 0}}) {
    Replay replay = RecordedDrive(5);
    EXPECT_EQ(replay.EraseLastSeconds(seconds), erasedKeyframes) << seconds;
    EXPECT_EQ(replay.Keyframes.size(), size_t(5 - erasedKeyframes));
  }
}

// With this number of keyframes, the rounded time of the last smoothed one would be after the end of the recording.
TEST(Replay, EndsAtTheSamePlaceAfterSmoothing) {
  Replay replay = RecordedDrive(/*keyframes=*/98, /*interval=*/1 / 12.f);
  const float end = replay.Keyframes.back().Position.x;
  replay.BuildSmoothedKeyframes();
  EXPECT_NEAR(replay.Keyframes.back().Position.x, end, 1);  // the car drives 0.8 m in each step
}

namespace {
// Tests of an object that a ReplaySystem records or moves.
struct RecordedObject : testing::Test {
  const engine::Ref<engine::Transform> transform = engine::SceneObject::Create("car")->Transform();
  ReplaySystem replaySystem;
  // Called in each frame of a race, but a keyframe is added only when it is due.
  void Record(float time) { replaySystem.TryRecordKeyframe(time, /*car=*/nullptr, /*force=*/false); }
};
}  // namespace

TEST_F(RecordedObject, IsRecordedInEqualSteps) {
  constexpr float step = 1 / 12.f, tolerance = 1e-5f;  // s
  EXPECT_THROW(Record(0), std::logic_error) << "recording hasn't started";
  replaySystem.StartRecording(transform);
  Record(0);
  transform->SetLocalPosition({3.6f, 0, 0});
  Record(.3f);
  Record(.31f);
  using testing::FloatNear;
  EXPECT_THAT(Times(*replaySystem.Replay()),
      ElementsAre(0, FloatNear(step, tolerance), FloatNear(2 * step, tolerance), FloatNear(3 * step, tolerance)));
  EXPECT_NEAR(replaySystem.Replay()->Keyframes[1].Position.x, 1, 1e-4f);  // 12 m/s
  replaySystem.TryRecordKeyframe(.32f, /*car=*/nullptr, /*force=*/true);  // landings force a keyframe
  EXPECT_EQ(replaySystem.Replay()->Keyframes.size(), 5u);
}

TEST_F(RecordedObject, IsRecordedInOrderAfterItsLastSecondsWereErased) {
  replaySystem.StartRecording(transform);
  for (const float time : {0.f, .3f, .32f}) Record(time);
  replaySystem.EraseLastSeconds(.2f);
  const float lastTime = replaySystem.CurrentTimestamp();
  EXPECT_LT(lastTime, .15f);
  Record(.15f);
  EXPECT_TRUE(std::ranges::is_sorted(Times(*replaySystem.Replay())));
}

TEST_F(RecordedObject, IsRecordedFromTheStartAfterAllWasErased) {
  replaySystem.StartRecording(transform);
  for (const float time : {0.f, .3f}) Record(time);
  replaySystem.EraseLastSeconds(5);
  for (const float time : {0.f, .1f}) Record(time);
  EXPECT_THAT(Times(*replaySystem.Replay()), ElementsAre(0, testing::FloatNear(1 / 12.f, 1e-5f)));
}

TEST_F(RecordedObject, IsEasedToTheRecordedLine) {
  constexpr float tolerance = 1e-3f;  // m
  transform->SetLocalPosition({0, 0, 20});
  replaySystem.StartPlayback(engine::MakeShared<Replay>(RecordedDrive(41)), transform, 0);
  EXPECT_FLOAT_EQ(transform->LocalPosition().z, 20);
  replaySystem.Playback(2.25f);  // this time is between two keyframes
  EXPECT_NEAR(transform->LocalPosition().x, 22.5f, tolerance);
  EXPECT_LT(transform->LocalPosition().z, 20);
  replaySystem.Playback(10);
  EXPECT_FLOAT_EQ(transform->LocalPosition().z, 0);
  EXPECT_NEAR(replaySystem.GetPlaybackAverageVelocity().x, 10, tolerance);
  replaySystem.Playback(3.25f);  // backwards in time
  EXPECT_NEAR(transform->LocalPosition().x, 32.5f, tolerance);
  EXPECT_TRUE(replaySystem.IsPlaybackAlmostComplete(17));  // the recording lasts 20 s
  EXPECT_FALSE(replaySystem.IsComplete());
}
