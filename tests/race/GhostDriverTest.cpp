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

// Returns a ghost that drives for 10 s at 10 m/s.
static Shared<DGhost> MakeGhost(ReplayKeyframe::KeyframeFlags flagAtEnd = ReplayKeyframe::None) {
  Replay drive = RecordedDrive(/*keyframes=*/21);  // a keyframe every 0.5 s
  if (flagAtEnd) drive.Keyframes.back().Flags = flagAtEnd;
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
  EXPECT_NEAR(car->object->Transform()->Position().x, 90, .1f);  // after 9 s of the recording
}

TEST(GhostDriver, SwitchesToTheAIWhereTheRecordingEnds) {
  GhostBench bench;
  const Ref<DriftCar> car = bench.AddGhost(MakeGhost());
  car->GhostDriver()->SetReplayTime(10);
  EXPECT_FALSE(car->IsReplayMode());
  EXPECT_NEAR(car->Handling()->carRB->Velocity().x, 10, .1f);
}

TEST(GhostDriver, DoesNotSwitchToTheAIAfterACrash) {
  GhostBench bench;
  const Ref<DriftCar> car = bench.AddGhost(MakeGhost(ReplayKeyframe::Crashed));
  car->GhostDriver()->SetReplayTime(10);
  EXPECT_TRUE(car->IsReplayMode());
}

// An endless road may have changed since the recording, so that the recording now leads through a wall.
TEST(GhostDriver, SwitchesToTheAIInFrontOfAWall) {
  GhostBench bench;
  // A road with a track manager counts as endless.
  bench.level->trackManager = engine::SceneObject::Create("track", bench.level->object)->Add<TrackManager>();
  bench.AddBox(Layers::EngineWall, {50, 1, 0}, {1, 4, 30});
  const Ref<DriftCar> car = bench.AddGhost(MakeGhost());
  const struct {
    float time;      // s
    float position;  // m along x
    bool isRecorded;
  } steps[] = {
      {4, 40, true}, {4.8f, 48, true}, {5.3f, 48, false},  // the AI has taken over in front of the wall
  };
  for (const auto& [time, position, isRecorded] : steps) {
    car->GhostDriver()->SetReplayTime(time);
    EXPECT_EQ(car->IsReplayMode(), isRecorded) << time;
    EXPECT_NEAR(car->object->Transform()->Position().x, position, .1f) << time;
  }
}

// The server can assign another player's replay to a leader of a challenge. The ghost then crashes where that player crashed, not
// at the leader's own distance.
TEST(GhostDriver, CrashesWhereAnAssignedReplayCrashed) {
  GhostBench bench;
  Storage::User().ProgressData().eGameMode = eGameMode::Challenge;
  const Shared<DGhost> ghost = MakeGhost(ReplayKeyframe::Crashed);
  ghost->distance = 9000;  // m; the leader's own result
  const Ref<DriftCar> car = bench.AddGhost(ghost);
  // The recording ends after 10 s, and the ghost crashes in the last .1 s of it.
  for (const auto& [time, isWrecked] : {std::pair(5.f, false), {9.95f, true}}) {
    bench.race->OverrideTimeElapsed(time);
    bench.race->CarManager()->UpdateGhosts();
    EXPECT_EQ(car->DidCrash, isWrecked) << time;
  }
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
  bench.race->OverrideTimeElapsed(100);
  std::vector<float> times;
  for (const auto& car : cars->GetCarsFinishingList()) times.push_back(car->FinishedLaptime());
  EXPECT_THAT(times, ElementsAre(50, 60, 70));
}
