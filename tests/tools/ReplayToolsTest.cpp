// Tools that record, play and store drives.
#include "core/Timers.h"
#include "engine/input/Input.h"
#include "game/race/replays/GhostsManager.h"
#include "game/race/replays/Replay.h"
#include "tests/World.h"
#include "tools/replays/GhostReplayTesting.h"
#include "tools/replays/ReplayPlayback.h"

using namespace engine;
using namespace KovraEngine::Replays;

// Returns the replay of a car that drives straight ahead for ten seconds, at 1 m/s, with a keyframe for each second.
static Shared<Replay> StraightDrive() {
  const Shared<Replay> replay = MakeShared<Replay>();
  for (int i = 0; i <= 10; ++i) replay->AddKeyframe({.Timestamp = float(i), .Position = {0, 0, float(i)}});
  return replay;
}

// ---- ReplayPlayback moves a car along a recording

TEST(ReplayPlayback, MovesTheCar) {
  const Ref<ReplayPlayback> playback = world::Make<ReplayPlayback>("car");
  playback->m_VehicleTransform = playback->object->Transform();
  playback->m_ReplayBase64 = StraightDrive()->SerializeToBase64();
  playback->m_HeadStart = 2;
  playback->AutoPlay = false;
  world::Frames();
  playback->SetPlaybackTime(5);
  EXPECT_NEAR(playback->object->Transform()->Position().z, 7, .05f);  // after 5 s and 2 s of head start, at 1 m/s
}

TEST(ReplayPlayback, ReadsTheSecondFormatIfTheFirstIsInvalid) {
  world::CapturedLog log;
  const Ref<ReplayPlayback> playback = world::Make<ReplayPlayback>();
  playback->m_GhostJson = "{broken";
  playback->m_ReplayBase64 = StraightDrive()->SerializeToBase64();
  EXPECT_EQ(playback->ParseReplay()->Keyframes.size(), 11u);
  EXPECT_TRUE(log.Has("Failed to deserialize JSON replay data."));
}

TEST(ReplayPlayback, AcceptsAnEmptyRecording) {
  const Ref<ReplayPlayback> playback = world::Make<ReplayPlayback>();
  playback->m_GhostJson = R"({"ghostData": ""})";
  playback->m_ReplayBase64 = StraightDrive()->SerializeToBase64();
  EXPECT_TRUE(playback->ParseReplay()->Keyframes.empty());
}

// ---- GhostReplayTesting is a tool to try the replay recorder out: keys steer a marker, record its path and play it

struct ReplayRecorder : testing::Test {
  using GhostState = GhostReplayTesting::GhostState;
  static constexpr Key recordKey = Key::Space;  // records, then plays, then stops
  static constexpr Key eraseToMarkerKey = Key::T;
  static constexpr float keyframeDistance = 1.5f;  // maximum distance between two keyframes in m; they are several frames apart

  ReplayRecorder() {
    Timers::Instance();  // creates the timers, without which no time passes for the recorder
    tester->targetTransform = steered;
    tester->playbackTransform = played;
  }
  static void Press(Key key) {
    Input::KeyDown(key);
    world::Frames();
    Input::KeyUp(key);
    world::Frames();
  }
  float SteerForTwoSeconds() {  // returns the distance from the start, in m
    Input::KeyDown(Key::Up);
    world::Play(2);
    Input::KeyUp(Key::Up);
    return steered->Position().z;
  }
  float RecordAndPlay() {  // returns the length of the recorded path in m
    Press(recordKey);
    const float distance = SteerForTwoSeconds();
    Press(recordKey);
    return distance;
  }

  world::CapturedLog log;
  const Ref<Transform> steered = SceneObject::Create("steered")->Transform();
  const Ref<Transform> played = SceneObject::Create("played")->Transform();
  const Ref<GhostReplayTesting> tester = world::Make<GhostReplayTesting>();
};

TEST_F(ReplayRecorder, RecordsPlaysAndStopsWithOneKey) {
  Press(recordKey);
  EXPECT_EQ(tester->CurrentState(), GhostState::Recording);
  SteerForTwoSeconds();
  Press(recordKey);
  EXPECT_EQ(tester->CurrentState(), GhostState::Playback);
  EXPECT_EQ(tester->TrackingPoints().size(), 5u);  // every fifth of about 24 keyframes
  Press(recordKey);
  EXPECT_EQ(tester->CurrentState(), GhostState::Idle);
}

TEST_F(ReplayRecorder, JumpsToAnyMoment) {
  const float distance = RecordAndPlay();
  EXPECT_GT(distance, 10);
  tester->ScrubTo(.5f);
  world::Frames();
  EXPECT_NEAR(played->Position().z, distance / 2, distance / 8);
}

TEST_F(ReplayRecorder, SmoothingKeepsAStraightPath) {
  RecordAndPlay();
  const Vector3 end = tester->TrackingPoints().back();
  tester->Smooth();
  EXPECT_LT(Distance(tester->TrackingPoints().back(), end), keyframeDistance);
}

TEST_F(ReplayRecorder, ErasesBackToThePlaybackMarker) {
  Press(recordKey);
  const float distance = SteerForTwoSeconds();
  played->SetPosition({0, 0, distance / 2});
  Press(eraseToMarkerKey);
  EXPECT_NEAR(steered->Position().z, played->Position().z, keyframeDistance);
}

TEST_F(ReplayRecorder, GoesOnRecordingAfterErasingTheWholePath) {
  Press(recordKey);
  played->SetPosition(steered->Position());
  SteerForTwoSeconds();
  Press(eraseToMarkerKey);
  EXPECT_EQ(tester->CurrentState(), GhostState::Recording);
}

// ---- SavedReplays stores recordings under a name

TEST(SavedReplays, CanBeLoaded) {
  const Shared<Replay> drive = StraightDrive();
  const Owned<SavedReplays> saved(new SavedReplays);
  saved->SaveAs("my drive", drive);
  Shared<Replay> loaded;
  const auto load = [&] {
    saved->Load("my drive", [&](Shared<Replay> replay) { loaded = replay; });
    return world::Await([&] { return bool(loaded); }, .5);
  };
  ASSERT_TRUE(world::Await(load)) << "repeated, since nothing is found until the file is written";
  EXPECT_EQ(loaded->Keyframes.size(), drive->Keyframes.size());
}

TEST(SavedReplays, AreListedInTheNextSessionOnceForEachName) {
  const Owned<SavedReplays> saved(new SavedReplays);
  saved->SaveAs("my drive", StraightDrive());
  saved->SaveAs("my drive", StraightDrive());
  GhostsManager::ghostList.clear();  // as when the game is closed
  GhostsManager::Load();
  ASSERT_EQ(GhostsManager::ghostList.size(), 1u);
  EXPECT_EQ(GhostsManager::ghostList[0]->lapTime, 10);
}
