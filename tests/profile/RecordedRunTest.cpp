// The player's best runs are recorded, to race against them as ghosts.
#include <filesystem>
#include "engine/storage/Files.h"
#include "game/data/events/DChainRace.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/meta/events/EventInfos.h"
#include "game/race/replays/GhostReplay.h"
#include "game/race/replays/ReplaySystem.h"
#include "tests/profile/RaceEnds.h"

using KovraEngine::Replays::GhostReplay;
namespace fs = std::filesystem;

// A recorded drive, with which a test can finish a race of a chain event or the daily run. Its length is RaceEnds::distance.
struct RecordedRun : RaceEnds {
  const Row<DChainEvent> chain = Data_Events::ChainEvents().Item(0);
  const Row<DRace> race = chain->races[0];
  const Row<DChallenge> daily = Data_Gameplay::Challenges().Daily_Distance();
  const engine::Shared<ChallengeInfo> today = engine::MakeShared<ChallengeInfo>(daily);
  const std::string folder = engine::Files::DataFolder() + "/localGhosts/";
  const std::string chainFile = folder + GhostReplay::persistentPrefix + race->id, dailyFile = folder + today->LocalGhostID();

  RecordedRun() {
    progress.AddEventInfo(today);
    CarManager& cars = *bench.race->CarManager();
    const auto start = engine::SceneObject::Create("start", bench.level->object)->Add<GenericEventNode>();
    // Prepares the recorder of the player's car.
    const auto driver = bench.MakeGhost(middling, "civic");
    cars.SetupPlayer(bench.race->playerSetupCar(), start, driver, bench.level, /*gridPosition=*/0);
    bench.race->SetEngineState(ENGINESTATE::paused);  // otherwise, the race would continue behind the results
    for (const float time : {0.f, 1.f}) cars.PlayerRecorder()->TryRecordKeyframe(time, bench.player, /*forceRecord=*/true);
  }
  void FinishChainRace(int bestDistance) {
    const Value scores = Value::Map{{"previous", bestDistance}, {"current", distance}, {"best", std::max(bestDistance, distance)}};
    const Value event = Value::Map{{"stringID", chain->id}, {"entered", 1}, {"progress", Value::Map{{race->id, scores}}}};
    server.SetAnswer([event](const Request& request) {
      return GameServerDouble::Ok(request, Value::Map{{"status", "ok"}, {"chainEvents", Value::Map{{"1", event}}}});
    });
    SetUpFinish(chain, race);
    Finish(chain);
  }
  void FinishDailyRun(int bestDistance) {
    today->SetScore(bestDistance, /*rank=*/1);
    SetUpFinish(daily, daily->races[0]);
    Finish(daily);
  }
  // Waits until all save jobs have ended, so that no job writes its file after the test has looked for it. Jobs run in order: this
  // function adds another job and waits for its file. That job also deletes the file of the daily run, since only the latest run is
  // kept.
  void AwaitSaveJobs() {
    constexpr const char* lastJob = "last";
    const std::string lastFile = folder + lastJob;
    GhostReplay::EnqueueSaveJob(lastJob, bench.race->CarManager()->GetPlayerReplay(), {.storeLocally = true});
    GhostReplay::ExecuteSaveJobs();
    EXPECT_TRUE(world::Await([&] { return engine::Files::Exists(lastFile); }));
    fs::remove(lastFile);
  }
};

TEST_F(RecordedRun, IsSavedIfItIsTheBest) {
  for (const int bestDistance : {0, distance - 1}) {
    FinishChainRace(bestDistance);
    FinishDailyRun(bestDistance);
    EXPECT_TRUE(world::Await([&] { return engine::Files::Exists(chainFile) && engine::Files::Exists(dailyFile); }))
        << "best distance so far: " << bestDistance;
    AwaitSaveJobs();
    for (const std::string& file : {chainFile, dailyFile}) fs::remove(file);
  }
}

TEST_F(RecordedRun, IsNotSavedIfAnotherWasAsGood) {
  for (const int bestDistance : {distance, distance + 1}) {
    FinishChainRace(bestDistance);
    FinishDailyRun(bestDistance);
    AwaitSaveJobs();
    EXPECT_FALSE(engine::Files::Exists(chainFile)) << "best distance so far: " << bestDistance;
    EXPECT_FALSE(engine::Files::Exists(dailyFile)) << "best distance so far: " << bestDistance;
  }
}
