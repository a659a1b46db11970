// Recording an object's movement, and moving an object along a recording.
#include <gmock/gmock.h>
#include "game/race/replays/ReplaySystem.h"
#include "tests/World.h"
#include "tests/race/RecordedDrive.h"

using namespace KovraEngine::Replays;
using testing::ElementsAre, testing::FloatNear;

static constexpr float keyframeInterval = 1.f / ReplaySystem::RecordFrameRate;  // s

namespace {
struct RecordedObject : testing::Test {
  const engine::Ref<engine::Transform> transform = engine::SceneObject::Create("car")->Transform();
  ReplaySystem replaySystem;

  // The game calls this in each frame, but a keyframe is added only when it is due.
  void Record(float time) { replaySystem.TryRecordKeyframe(time, /*car=*/nullptr, /*forceRecord=*/false); }

  std::vector<float> RecordedTimes() const {
    std::vector<float> times;
    for (const ReplayKeyframe& keyframe : replaySystem.Replay()->Keyframes) times.push_back(keyframe.Timestamp);
    return times;
  }
};
}  // namespace

// ---- recording

TEST_F(RecordedObject, IsRecordedInEqualSteps) {
  constexpr float tolerance = 1e-5f;
  replaySystem.StartRecording(transform);
  Record(0);
  transform->SetLocalPosition({3.6f, 0, 0});  // 12 m/s
  Record(.3f);
  Record(.31f);
  EXPECT_THAT(RecordedTimes(),
      ElementsAre(0, FloatNear(keyframeInterval, tolerance), FloatNear(2 * keyframeInterval, tolerance),
          FloatNear(3 * keyframeInterval, tolerance)));
  EXPECT_NEAR(replaySystem.Replay()->Keyframes[1].Position.x, 12 * keyframeInterval, 1e-4f);
}

TEST_F(RecordedObject, CanBeRecordedBetweenTwoSteps) {
  replaySystem.StartRecording(transform);
  Record(0);
  replaySystem.TryRecordKeyframe(.01f, /*car=*/nullptr, /*forceRecord=*/true);  // as for landings
  EXPECT_THAT(RecordedTimes(), ElementsAre(0, .01f));
}

TEST_F(RecordedObject, IsNotRecordedBeforeTheStart) { EXPECT_THROW(Record(0), std::logic_error); }

TEST_F(RecordedObject, IsRecordedInOrderAfterItsLastSecondsWereErased) {
  replaySystem.StartRecording(transform);
  for (const float time : {0.f, .3f, .32f}) Record(time);
  replaySystem.EraseLastSeconds(.2f);
  EXPECT_LT(replaySystem.CurrentTimestamp(), .15f);
  Record(.15f);
  EXPECT_TRUE(std::ranges::is_sorted(RecordedTimes()));
}

TEST_F(RecordedObject, IsRecordedFromTheStartAfterAllWasErased) {
  replaySystem.StartRecording(transform);
  for (const float time : {0.f, .3f}) Record(time);
  replaySystem.EraseLastSeconds(5);
  for (const float time : {0.f, .1f}) Record(time);
  EXPECT_THAT(RecordedTimes(), ElementsAre(0, FloatNear(keyframeInterval, 1e-5f)));
}

// ---- playing

namespace {
// An object 20 m beside the line of a recording, which leads along x at 10 m/s for 20 s.
struct ReplayedObject : RecordedObject {
  ReplayedObject() {
    transform->SetLocalPosition({0, 0, 20});
    replaySystem.StartPlayback(engine::MakeShared<Replay>(RecordedDrive(/*keyframes=*/41)), transform, /*startTime=*/0);
  }
};
}  // namespace

TEST_F(ReplayedObject, IsEasedToTheRecordedLine) {
  EXPECT_FLOAT_EQ(transform->LocalPosition().z, 20);
  replaySystem.Playback(1);
  EXPECT_LT(transform->LocalPosition().z, 20);
  replaySystem.Playback(10);
  EXPECT_FLOAT_EQ(transform->LocalPosition().z, 0);
}

TEST_F(ReplayedObject, MovesLikeTheRecordedOne) {
  constexpr float tolerance = 1e-3f;
  for (const float time : {2.25f, 10.f, 3.25f}) {  // s; also between two keyframes, and backwards in time
    replaySystem.Playback(time);
    EXPECT_NEAR(transform->LocalPosition().x, 10 * time, tolerance);
  }
  EXPECT_NEAR(replaySystem.GetPlaybackAverageVelocity().x, 10, tolerance);
}

TEST_F(ReplayedObject, KnowsWhenTheRecordingEnds) {
  replaySystem.Playback(4);
  EXPECT_FALSE(replaySystem.IsPlaybackAlmostComplete(/*margin=*/15));
  EXPECT_TRUE(replaySystem.IsPlaybackAlmostComplete(/*margin=*/17));
  EXPECT_FALSE(replaySystem.IsComplete());
  replaySystem.Playback(20);
  EXPECT_TRUE(replaySystem.IsComplete());
}
