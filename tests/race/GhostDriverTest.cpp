// Cars that follow a recording, until the AI takes over.
#include <gmock/gmock.h>
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/replays/GhostDriver.h"
#include "game/race/track/TrackManager.h"
#include "tests/race/RaceBench.h"
#include "tests/race/RecordedDrive.h"

using namespace KovraEngine;
using namespace KovraEngine::Replays;
using engine::Ref, engine::Shared, testing::ElementsAre;

static constexpr float recordedTime = 10;   // s
static constexpr float recordedSpeed = 10;  // m/s along x, from x = 0

static Shared<DGhost> MakeGhost(ReplayKeyframe::KeyframeFlags flagAtEnd = ReplayKeyframe::None) {
  constexpr float interval = .5f;  // s between keyframes
  Replay drive = RecordedDrive(/*keyframes=*/int(recordedTime / interval) + 1, interval);
  drive.Keyframes.back().Flags = flagAtEnd;
  const auto ghost =
      engine::MakeShared<DGhost>(/*userID=*/7, /*userName=*/"Kim", Vehicles::VehicleDescriptor("Car=civic"), /*pi=*/600);
  ghost->SetReplay(engine::MakeShared<Replay>(drive));
  return ghost;
}

namespace {
// A race on a straight road along z. Ghosts drive across it, along x, and the player's car stands beside their line.
struct GhostBench : RaceBench {
  GhostBench() {
    AddRoad(600);
    AddPlayer("civic", middling, {20, 0, 20});
  }
  // headStart: s
  Ref<DriftCar> AddGhost(const Shared<DGhost>& ghost, float headStart = 0) {
    return race->CarManager()->CreateGhostDriver(race->aiCar, {.ghost = ghost, .headstart = headStart, .allowCollisions = true});
  }
};
}  // namespace

TEST(GhostDriver, FollowsItsRecordingWithAHeadStart) {
  GhostBench bench;
  const Ref<DriftCar> car = bench.AddGhost(MakeGhost(), /*headStart=*/1);
  ASSERT_TRUE(car->IsReplayMode());
  EXPECT_TRUE(car->Handling()->carRB->IsKinematic());
  car->GhostDriver()->SetReplayTime(8);
  EXPECT_NEAR(engine::PositionOf(*car).x, (1 + 8) * recordedSpeed, .1f);
}

TEST(GhostDriver, SwitchesToTheAIWhereTheRecordingEnds) {
  GhostBench bench;
  const Ref<DriftCar> car = bench.AddGhost(MakeGhost());
  car->GhostDriver()->SetReplayTime(recordedTime);
  EXPECT_FALSE(car->IsReplayMode());
  EXPECT_NEAR(car->Handling()->carRB->Velocity().x, recordedSpeed, .1f);
}

TEST(GhostDriver, DoesNotSwitchToTheAIAfterACrash) {
  GhostBench bench;
  const Ref<DriftCar> car = bench.AddGhost(MakeGhost(ReplayKeyframe::Crashed));
  car->GhostDriver()->SetReplayTime(recordedTime);
  EXPECT_TRUE(car->IsReplayMode());
}

// An endless road may have changed since the recording, so that the recording now leads through a wall.
TEST(GhostDriver, SwitchesToTheAIInFrontOfAWall) {
  GhostBench bench;
  // A road with a track manager counts as endless.
  bench.level->trackManager = engine::SceneObject::Create("track", bench.level->object)->Add<TrackManager>();
  bench.AddBox(Layers::EngineWall, /*center=*/{50, 1, 0}, /*size=*/{1, 4, 30});
  const Ref<DriftCar> car = bench.AddGhost(MakeGhost());

  constexpr float timeBeforeWall = 4.8f, timeBehindWall = 5.3f;  // s
  car->GhostDriver()->SetReplayTime(timeBeforeWall);
  EXPECT_TRUE(car->IsReplayMode());
  car->GhostDriver()->SetReplayTime(timeBehindWall);
  EXPECT_FALSE(car->IsReplayMode());
  EXPECT_NEAR(engine::PositionOf(*car).x, timeBeforeWall * recordedSpeed, .1f) << "the car has driven through the wall";
}

// The server can assign another player's replay to a leader of a challenge. The ghost then crashes where that player crashed, not
// at the leader's own distance.
TEST(GhostDriver, CrashesWhereAnAssignedReplayCrashed) {
  GhostBench bench;
  Storage::User().ProgressData().eGameMode = eGameMode::Challenge;
  const Shared<DGhost> ghost = MakeGhost(ReplayKeyframe::Crashed);
  ghost->distance = 9000;  // m; the leader's own result
  const Ref<DriftCar> car = bench.AddGhost(ghost);
  const auto isWreckedAfter = [&](float time) {
    bench.race->OverrideTimeElapsed(time);
    bench.race->CarManager()->UpdateGhosts();
    return car->DidCrash;
  };
  EXPECT_FALSE(isWreckedAfter(recordedTime / 2));
  EXPECT_TRUE(isWreckedAfter(recordedTime - .05f));  // ghosts crash in the last 0.1 s of their recording
}

TEST(GhostDriver, IsRankedByItsRecordedTime) {
  GhostBench bench;
  for (const float time : {70.f, 50.f, 60.f}) {
    const Shared<DGhost> ghost = MakeGhost();
    ghost->lapTime = time;
    bench.AddGhost(ghost);
  }
  const Ref<CarManager> cars = bench.race->CarManager();
  cars->RefreshAllCarsList();
  bench.race->OverrideTimeElapsed(100);  // all ghosts have finished
  std::vector<float> times;
  for (const auto& car : cars->GetCarsFinishingList()) times.push_back(car->FinishedLaptime());
  EXPECT_THAT(times, ElementsAre(50, 60, 70));
}
