// The player's best runs are recorded, to race against them as ghosts.
#include "engine/storage/Files.h"
#include "game/data/events/DChainRace.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/meta/events/EventInfos.h"
#include "game/race/replays/GhostReplay.h"
#include "game/race/replays/ReplaySystem.h"
#include "tests/profile/RaceEnds.h"

using KovraEngine::Replays::GhostReplay;

// Test fixture: the player has driven a race of a chain event and the daily run, and has reached RaceEnds::distance in both.
struct RecordedRun : RaceEnds {
  const Row<DChainEvent> chain = Data_Events::ChainEvents().Item(0);
  const Row<DRace> chainRace = chain->races[0];
  const Row<DChallenge> daily = Data_Gameplay::Challenges().Daily_Distance();
  const engine::Shared<ChallengeInfo> today = engine::MakeShared<ChallengeInfo>(daily);

  const std::string folder = engine::Files::DataFolder() + "/localGhosts/";
  const std::string chainFile = folder + GhostReplay::persistentPrefix + chainRace->id;
  const std::string dailyFile = folder + today->LocalGhostID();

  RecordedRun() {
    progress.AddEventInfo(today);
    RecordDrive();
  }
  // Records a drive of one second, which the game uses as the recording of the finished race.
  void RecordDrive() {
    CarManager& cars = *bench.race->CarManager();
    const auto start = engine::SceneObject::Create("start", bench.level->object)->Add<GenericEventNode>();
    const auto driver = bench.MakeGhost(middling, "civic");
    cars.SetupPlayer(bench.race->playerSetupCar(), start, driver, bench.level, /*gridPosition=*/0);
    bench.race->SetEngineState(ENGINESTATE::paused);  // otherwise, the race would continue during the test
    for (const float time : {0.f, 1.f}) cars.PlayerRecorder()->TryRecordKeyframe(time, bench.player, /*forceRecord=*/true);
  }

  // Finishes both races, and waits until their recordings are saved. bestDistance: the player's previous best distance in both
  // races
  void FinishBoth(int bestDistance) {
    FinishChainRace(bestDistance);
    FinishDailyRun(bestDistance);
    AwaitSaveJobs();
  }

 private:
  void FinishChainRace(int bestDistance) {
    const Value scores = Value::Map{{"previous", bestDistance}, {"current", distance}, {"best", std::max(bestDistance, distance)}};
    const Value event = Value::Map{{"stringID", chain->id}, {"entered", 1}, {"progress", Value::Map{{chainRace->id, scores}}}};
    Answer("raceEnd", Value::Map{{"chainEvents", Value::Map{{"1", event}}}});
    SetUpFinish(chain, chainRace);
    Finish(chain);
  }
  void FinishDailyRun(int bestDistance) {
    today->SetScore(bestDistance, /*rank=*/1);
    SetUpFinish(daily, daily->races[0]);
    Finish(daily);
  }
  // Waits until all recordings are saved. They are saved in order, so it is enough to save another recording and wait for it.
  void AwaitSaveJobs() {
    // Saving a recording deletes other recordings, but not the one with the same id. So this recording has the id of the daily run,
    // whose recording must remain.
    const std::string id = today->LocalGhostID(), lastFile = folder + GhostReplay::persistentPrefix + id;
    GhostReplay::EnqueueSaveJob(id, bench.race->CarManager()->GetPlayerReplay(), {.storeLocally = true, .persistent = true});
    GhostReplay::ExecuteSaveJobs();
    EXPECT_TRUE(world::Await([&] { return engine::Files::Exists(lastFile); }));
    engine::Files::Delete(lastFile);
  }
};

TEST_F(RecordedRun, IsSavedIfItIsTheBest) {
  for (const int bestDistance : {0, distance - 1}) {
    FinishBoth(bestDistance);
    for (const std::string& file : {chainFile, dailyFile}) {
      EXPECT_TRUE(engine::Files::Exists(file)) << file << ", best distance so far: " << bestDistance;
      engine::Files::Delete(file);
    }
  }
}

TEST_F(RecordedRun, IsNotSavedIfAnotherWasAsGood) {
  for (const int bestDistance : {distance, distance + 1}) {
    FinishBoth(bestDistance);
    for (const std::string& file : {chainFile, dailyFile})
      EXPECT_FALSE(engine::Files::Exists(file)) << file << ", best distance so far: " << bestDistance;
  }
}
