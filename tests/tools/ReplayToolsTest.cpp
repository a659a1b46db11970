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

namespace {
// Returns the replay of a car that drives straight ahead for ten seconds, at 1 m/s.
std::string Drive() {
  Replay replay;
  for (int i = 0; i <= 10; ++i) replay.AddKeyframe({.Timestamp = float(i), .Position = {0, 0, float(i)}});
  return replay.SerializeToBase64();
}
}  // namespace

TEST(ReplayPlayback, ReadsPastedReplaysAndMovesTheCar) {
  world::CapturedLog log;
  Ref<ReplayPlayback> playback = world::Make<ReplayPlayback>("car");
  playback->m_VehicleTransform = playback->object->Transform();
  playback->m_GhostJson = "{broken";
  playback->m_ReplayBase64 = Drive();
  playback->AutoPlay = false;
  playback->m_HeadStart = 2;
  world::Frames();
  EXPECT_TRUE(log.Has("Failed to deserialize JSON replay data."));
  ASSERT_EQ(playback->ReplayData()->Keyframes.size(), 11u);
  playback->SetPlaybackTime(5);
  EXPECT_NEAR(playback->object->Transform()->Position().z, 7, .05f);  // after 5 s and 2 s of head start, at 1 m/s

  playback->m_GhostJson = R"({"ghostData": ""})";  // valid, but empty
  EXPECT_TRUE(playback->ParseReplay()->Keyframes.empty());
}

// GhostReplayTesting is a tool to try the replay recorder out: keys steer a marker, record its path and play it.
struct ReplayRecorder : testing::Test {
  static constexpr Key recordKey = Key::Space;  // records, then plays, then stops
  static constexpr Key eraseToMarkerKey = Key::T;
  static constexpr float keyframeDistance = 1.5f;  // maximum distance between two keyframes in m; they are several frames apart

  ReplayRecorder() {
    Timers::Instance();
    tester->targetTransform = SceneObject::Create("steered")->Transform();
    tester->playbackTransform = SceneObject::Create("played")->Transform();
  }
  static void Press(Key key) {
    Input::KeyDown(key);
    world::Frames();
    Input::KeyUp(key);
    world::Frames();
  }
  float SteerForTwoSeconds() {  // returns the distance
    Input::KeyDown(Key::Up);
    world::Play(2);
    Input::KeyUp(Key::Up);
    return tester->targetTransform->Position().z;
  }
  world::CapturedLog log;
  const Ref<GhostReplayTesting> tester = world::Make<GhostReplayTesting>();
};

TEST_F(ReplayRecorder, ErasesBackToThePlaybackMarker) {
  Press(recordKey);
  EXPECT_EQ(tester->CurrentState(), GhostReplayTesting::GhostState::Recording);
  tester->playbackTransform->SetPosition({0, 0, SteerForTwoSeconds() / 2});
  Press(eraseToMarkerKey);
  EXPECT_NEAR(tester->targetTransform->Position().z, tester->playbackTransform->Position().z, keyframeDistance);
}

TEST_F(ReplayRecorder, ErasesTheWholePathIfTheMarkerIsAtItsStart) {
  Press(recordKey);
  tester->playbackTransform->SetPosition(tester->targetTransform->Position());
  SteerForTwoSeconds();
  Press(eraseToMarkerKey);
  EXPECT_EQ(tester->CurrentState(), GhostReplayTesting::GhostState::Recording);
}

TEST_F(ReplayRecorder, PlaysScrubsAndSmooths) {
  Press(recordKey);
  const float distance = SteerForTwoSeconds();
  EXPECT_GT(distance, 10);

  Press(recordKey);
  ASSERT_EQ(tester->CurrentState(), GhostReplayTesting::GhostState::Playback);
  EXPECT_EQ(tester->TrackingPoints().size(), 5u);  // every fifth of about 24 keyframes
  tester->ScrubTo(.5f);
  world::Frames();
  EXPECT_NEAR(tester->playbackTransform->Position().z, distance / 2, distance / 8);

  const Vector3 last = tester->TrackingPoints().back();
  tester->Smooth();  // a straight path stays as it is
  EXPECT_LT(Distance(tester->TrackingPoints().back(), last), keyframeDistance);

  Press(recordKey);
  EXPECT_EQ(tester->CurrentState(), GhostReplayTesting::GhostState::Idle);
}

TEST(SavedReplays, AreLoadedInTheNextSession) {
  const Shared<Replay> drive = MakeShared<Replay>();
  drive->Deserialize(Drive());
  const Owned<SavedReplays> kept(new SavedReplays);
  kept->SaveAs("my drive", drive);
  kept->SaveAs("my drive", drive);  // replaces the first recording
  // Load finds nothing until the file is written, so it is repeated.
  Shared<Replay> loaded;
  const auto load = [&] {
    kept->Load("my drive", [&](Shared<Replay> chosen) { loaded = chosen; });
    return world::Await([&] { return bool(loaded); }, .5);
  };
  ASSERT_TRUE(world::Await(load));
  EXPECT_EQ(loaded->Keyframes.size(), drive->Keyframes.size());

  // Races can use the saved recording, too.
  GhostsManager::ghostList.clear();
  GhostsManager::Load();
  ASSERT_EQ(GhostsManager::ghostList.size(), 1u);
  EXPECT_EQ(GhostsManager::ghostList[0]->lapTime, 10);
}
