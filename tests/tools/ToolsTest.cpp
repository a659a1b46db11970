/*
 * Runs the developer tools for replays and mesh painting in a simulated world, and checks what
 * they do to objects, files and vertex colours. Drive makes the replay for the tests of playback
 * and saving, so their expected numbers follow from its keyframes. The recorder tests share a
 * fixture that steers with simulated keys; there, the space key leads from recording to playback
 * and then to idle, so the order of key presses matters.
 */
#include "core/Timers.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"
#include "game/race/replays/GhostsManager.h"
#include "game/race/replays/Replay.h"
#include "tests/World.h"
#include "tools/MeshPaint.h"
#include "tools/replays/GhostReplayTesting.h"
#include "tools/replays/ReplayPlayback.h"

using namespace engine;
using namespace KovraEngine::Replays;

namespace {
// Returns the replay of a car that drives straight ahead for ten seconds, at 1 m/s.
std::string Drive() {
  Replay replay;
  // Both ends are included, which makes eleven keyframes with times from 0 to 10. The position z
  // in metres equals the time in seconds.
  for (int i = 0; i <= 10; ++i) replay.AddKeyframe({.Timestamp = float(i), .Position = {0, 0, float(i)}});
  return replay.SerializeToBase64();
}
}  // namespace

TEST(ReplayPlayback, ReadsPastedReplaysAndMovesTheCar) {
  world::CapturedLog log;
  Ref<ReplayPlayback> playback = world::Make<ReplayPlayback>("car");
  playback->m_VehicleTransform = playback->object->Transform();
  // The broken JSON must only be reported; the eleven keyframes then come from the base64 text.
  playback->m_GhostJson = "{broken";
  playback->m_ReplayBase64 = Drive();
  playback->AutoPlay = false;
  playback->m_HeadStart = 2;
  world::Frames();
  EXPECT_TRUE(log.Has("Failed to deserialize JSON replay data."));
  ASSERT_EQ(playback->ReplayData()->Keyframes.size(), 11u);
  playback->SetPlaybackTime(5);
  // The head start is added to the playback time: 5 s + 2 s at 1 m/s puts the car at 7 m.
  EXPECT_NEAR(playback->object->Transform()->Position().z, 7, .05f);

  // The base64 text is still set, so the empty result shows that readable JSON takes precedence
  // over it.
  playback->m_GhostJson = R"({"ghostData": ""})";  // valid, but empty
  EXPECT_TRUE(playback->ParseReplay()->Keyframes.empty());
}

struct ReplayRecorder : testing::Test {
  ReplayRecorder() {
    Timers::Instance();
    tester->targetTransform = SceneObject::Create("steered")->Transform();
    tester->playbackTransform = SceneObject::Create("played")->Transform();
  }
  static void Press(Key key) {
    Input::KeyDown(key);
    // Frames must run both after pressing and after releasing the key, so that the tool sees each
    // change and a second press counts as a new one.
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
  Press(Key::Space);
  EXPECT_EQ(tester->CurrentState(), GhostReplayTesting::GhostState::Recording);
  // The marker is placed at half the distance driven, and the key T must then bring the steered
  // object back to it.
  tester->playbackTransform->SetPosition({0, 0, SteerForTwoSeconds() / 2});
  Press(Key::T);
  EXPECT_NEAR(tester->targetTransform->Position().z, tester->playbackTransform->Position().z, 1.5f);
}

TEST_F(ReplayRecorder, PlaysScrubsAndSmooths) {
  Press(Key::Space);
  const float distance = SteerForTwoSeconds();
  EXPECT_GT(distance, 10);

  Press(Key::Space);
  ASSERT_EQ(tester->CurrentState(), GhostReplayTesting::GhostState::Playback);
  // The keyframes 0, 5, 10, 15 and 20 make five points.
  EXPECT_EQ(tester->TrackingPoints().size(), 5u);  // every fifth of about 24 keyframes
  tester->ScrubTo(.5f);
  world::Frames();
  EXPECT_NEAR(tester->playbackTransform->Position().z, distance / 2, distance / 8);

  const Vector3 last = tester->TrackingPoints().back();
  tester->Smooth();  // a straight path stays as it is
  EXPECT_LT(Distance(tester->TrackingPoints().back(), last), 1.5f);

  Press(Key::Space);
  EXPECT_EQ(tester->CurrentState(), GhostReplayTesting::GhostState::Idle);
}

TEST(SavedReplays, AreLoadedInTheNextSession) {
  const Shared<Replay> drive = MakeShared<Replay>();
  drive->Deserialize(Drive());
  const Owned<SavedReplays> kept(new SavedReplays);
  kept->SaveAs("to the end", drive);
  kept->SaveAs("to the end", drive);  // replaces the first one
  Shared<Replay> fetched;
  // Load delivers the replay through a callback, so each attempt waits up to half a second for it.
  const auto fetch = [&] {
    kept->Load("to the end", [&](Shared<Replay> chosen) { fetched = chosen; });
    return world::Await([&] { return bool(fetched); }, .5);
  };
  EXPECT_TRUE(world::Await(fetch));  // repeated until the file is written
  // Emptying the list in memory imitates a new session, so the replay found below must come from
  // the file.
  GhostsManager::ghostList.clear();
  GhostsManager::Load();
  // A single entry shows that the second SaveAs replaced the first.
  ASSERT_EQ(GhostsManager::ghostList.size(), 1u);
  EXPECT_EQ(GhostsManager::ghostList[0]->lapTime, 10);
  ASSERT_TRUE(fetched);
  EXPECT_EQ(fetched->Keyframes.size(), drive->Keyframes.size());
}

TEST(MeshPaint, PaintsMoreTowardsTheEdgeOfItsBrush) {
  world::CapturedLog log;
  Mesh mesh;
  // These vertices lie at the centre of the brush, halfway to its edge, and outside it.
  for (float x : {0.f, .5f, 2.f}) mesh.vertices.push_back({.position = {x, 0, 0}});
  Ref<SceneObject> ground = SceneObject::Create("ground");
  ground->Add<MeshRenderer>()->mesh = &mesh;
  ground->Add<BoxCollider>()->SetCenter({0, -.5f, 0});
  Ref<MeshPaint> paint = ground->Add<MeshPaint>();
  const Camera::Ray down{{0, 5, 0}, {0, -1, 0}};
  paint->Paint(down);  // without vertex colours, nothing happens
  EXPECT_TRUE(paint->Colors().empty());
  paint->FloodBlack();
  EXPECT_TRUE(log.Has("colorArray.Length: 3"));
  paint->value = 2;
  paint->Paint(down);
  EXPECT_EQ(paint->Colors()[0], (Color{0, 0, 0, 1}));
  EXPECT_EQ(paint->Colors()[1], (Color{0, 0, 1, 1.5f}));  // half the strength; blue is limited to 1
  EXPECT_EQ(paint->Colors()[2], (Color{0, 0, 0, 1}));
  // The renderer points to the local mesh, so the object has to go before the test returns.
  ground->Destroy();
}
