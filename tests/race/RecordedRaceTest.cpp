// Recording a drive, and racing against the recording.
#include "game/race/replays/ReplaySystem.h"
#include "game/race/track/TrackManager.h"
#include "tests/race/WholeRace.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

// Ghosts move in a straight line from one keyframe to the next. Without a keyframe at the landing they would cut the corner.
TEST(WholeRace, LandingsAreRecorded) {
  WholeRace whole({.rivals = 0});
  whole.Start();
  DriftHandling& handling = *whole.Player().Handling();
  const auto playUntil = [&](bool isDown) {
    for (int frames = 0; frames < 300 && handling.IsTouchingGround() != isDown; ++frames) world::Frames(1, 1 / 60.);
  };
  for (int leap = 0; leap < 3; ++leap) {
    world::Frames(120, 1 / 60.);
    playUntil(true);
    handling.AddVelocity({0, 4 - handling.velocity().y, 0});
    playUntil(false);
    playUntil(true);
    EXPECT_FLOAT_EQ(whole.race->CarManager()->PlayerRecorder()->Replay()->Duration(), whole.race->TimeElapsed());
  }
  const auto showsFlames = [&] { return whole.race->CarManager()->PlayerRecorder()->Replay()->Keyframes.back().IsBoosting(); };
  for (int frames = 0; frames < 60 && !showsFlames(); ++frames) {
    handling.RefillBoost(1);
    if (!handling.IsBoosting()) handling.TriggerBoost();  // a hit may have ended the boost
    world::Frames(1, 1 / 60.);
  }
  EXPECT_TRUE(showsFlames());
}

namespace {
// A race on one level that is driven twice: to record a drive, and against the recording.
struct RaceAgainstRecording {
  const char* level;
  std::string replay;  // in its stored form
  float lapTime = 0;   // s of the recorded drive

  void Start(WholeRace& whole, int playerPI, const std::vector<Shared<DGhost>>& ghosts) const {
    whole.rules.level = level;
    whole.rules.requiredPlacement = 4;
    const auto driver = MakeShared<DGhost>(0, "", Vehicles::VehicleDescriptor("Car=gtx"), playerPI);
    ASSERT_TRUE(world::Finish(whole.race->SetupRaceAsync(&whole.rules, driver, ghosts, 3)));
    whole.race->StartRace();
    ASSERT_TRUE(whole.PlayUntil(running, 20));
    whole.Player().SwitchToAiControlled();
  }
  void Record() {
    WholeRace whole({.rivals = 0});
    Start(whole, 1000, {});
    ASSERT_TRUE(whole.PlayUntil(wonLevel));
    replay = whole.race->CarManager()->PlayerRecorder()->Replay()->SerializeToBase64();
    lapTime = whole.Player().Laptime();
  }
  Shared<DGhost> MakeGhost() const {
    const auto stored = MakeShared<Replays::Replay>();
    stored->Deserialize(replay);
    const auto ghost = MakeShared<DGhost>(7, "Kim", Vehicles::VehicleDescriptor("Car=gtx"), 1000);
    ghost->SetReplay(stored);
    return ghost;
  }
  void ExpectGhostOnTheRoad() const {
    WholeRace whole({.rivals = 0});
    Start(whole, 300, {MakeGhost()});  // the player's car is slow, so that it doesn't finish before the ghost
    const Ref<DriftCar> car = whole.race->CarManager()->GetRivalCarNonAlloc(0);
    ASSERT_TRUE(car);
    ASSERT_TRUE(car->IsReplayMode());
    float maxHeight = 0, minHeight = 0;  // m above the road
    while (car->IsReplayMode() && whole.race->TimeElapsed() < lapTime - .5f) {
      world::Frames(1, 1 / 60.);
      // The player could overtake a ghost that a wall has slowed down, but the race must not end before the ghost finishes.
      if (whole.Player().TrackProgressVal() > car->TrackProgressVal()) whole.Player().Handling()->SetVelocity(Vector3Zero);
      float ground = 0;
      const Vector3 position = PositionOf(*car);
      ASSERT_TRUE(whole.race->Level()->TryGetGroundHeightAt(position, ground, {.heightOffset = 30}))
          << "beside the road after " << whole.race->TimeElapsed() << " s";
      maxHeight = std::max(maxHeight, position.y - ground);
      minHeight = std::min(minHeight, position.y - ground);
    }
    EXPECT_NEAR(whole.race->TimeElapsed(), lapTime, 1);
    EXPECT_GT(minHeight, -.5f);
    EXPECT_LT(maxHeight, 15);
  }
};
}  // namespace

// This also holds for a stored replay on another day, since the road depends only on the seed.
TEST(WholeRace, AGhostFollowsItsRoadToTheFinish) {
  for (const char* level : {"track_LA_RVR_QRY_redRiver", "track_SI_BNK_siloDropDropDrop", "track_LA_DTN_jumpCity"}) {
    SCOPED_TRACE(level);
    RaceAgainstRecording race{level};
    Reset();
    race.Record();
    Reset();
    race.ExpectGhostOnTheRoad();
  }
}

// The road may have changed since the recording.
TEST(WholeRace, TheAIReplacesAGhostRecordedBesideTheRoad) {
  std::vector<Vector3> nodePositions;
  {
    WholeRace before({.rivals = 0});
    before.Load();
    for (auto node = before.race->Level()->FirstPiece()->firstAINode(); node; node = node->nextNode)
      nodePositions.push_back(node->Position());
  }
  Reset();
  std::vector<Shared<DGhost>> rivals;
  for (float lateralOffset : {0.f, 30.f}) {
    const auto drive = MakeShared<Replays::Replay>();
    for (size_t i = 0; i < nodePositions.size(); ++i)
      drive->AddKeyframe({Replays::ReplayKeyframe::Full, float(i) * .5f,
          nodePositions[i] + Vector3(i * 2 < nodePositions.size() ? 0 : lateralOffset, 0, 0)});
    rivals.push_back(MakeShared<DGhost>(7, "Kim", Vehicles::VehicleDescriptor("Car=gtx"), 1000));
    rivals.back()->SetReplay(drive);
  }
  WholeRace whole({.rivals = 0});
  const auto driver = MakeShared<DGhost>(0, "", Vehicles::VehicleDescriptor("Car=gtx"), 1000);
  ASSERT_TRUE(world::Finish(whole.race->SetupRaceAsync(&whole.rules, driver, rivals, 3)));
  EXPECT_TRUE(whole.race->CarManager()->GetRivalCarNonAlloc(0)->IsReplayMode());
  EXPECT_FALSE(whole.race->CarManager()->GetRivalCarNonAlloc(1)->IsReplayMode());
}
