// Races with ghosts: recorded drives of other players, and the player's own best one.
#include "core/UnbiasedTime.h"
#include "engine/storage/Files.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/ui/Copy/GameEnd.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ServerSettings.h"
#include "game/race/replays/GhostReplay.h"
#include "game/race/replays/Replay.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/RaceLoader.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tests/profile/GameServerDouble.h"
#include "tests/toolkit/framework/Interface.h"

using engine::Ref, engine::Value;
using KovraEngine::Replays::GhostReplay, KovraEngine::Replays::Replay, KovraEngine::Replays::ReplayKeyframe,
    KovraEngine::Replays::ReplaySaveOptions;
using testing::UnorderedElementsAre;

// A player whose own drives are recorded on the device. The server has the drives of other players.
struct Ghosts : Interface {
  GameServerDouble server;

  Ghosts() {
    Storage::ServerSettings().SetServerURL(server.Address());
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();
  }
  // Saves a drive of the player on the device, for one second at 40 m/s.
  static void SaveOwnDrive(const std::string& id, const ReplaySaveOptions& options) {
    const auto recording = engine::MakeShared<Replay>();
    recording->AddKeyframe({ReplayKeyframe::Full, /*time=*/0, {0, 0, 0}});
    recording->AddKeyframe({ReplayKeyframe::Full, /*time=*/1, {0, 0, 40}});
    // This only queues the job, and ExecuteSaveJobs gets it going. The file can appear later, so
    // the function waits for it; otherwise a race might be loaded before its ghost exists.
    GhostReplay::EnqueueSaveJob(id, recording, options);
    GhostReplay::ExecuteSaveJobs();
    // Persistent recordings carry a prefix in their file name. Without it the wait would look for
    // a file that is never written.
    const std::string fileName = (options.persistent ? GhostReplay::persistentPrefix : "") + id;
    EXPECT_TRUE(world::Await([&] { return engine::Files::Exists(engine::Files::DataFolder() + "/localGhosts/" + fileName); }));
  }
  // A failed ASSERT leaves only this function, not the test that calls it. Tests that need the
  // loaded race therefore wrap the call in ASSERT_NO_FATAL_FAILURE.
  static void LoadAndStart(Row<DRace> race) {
    Storage::User().ProgressData().currentRaceServerID = "a race";
    RaceLoadOptions options;
    options.ShowLoadingScreen = false;
    // A test can load several races in a row, so the previous one has to make way.
    options.ForceUnloadCurrentRace = true;
    ASSERT_TRUE(RaceLoader::LoadRaceAndStart(race, options));
    const Ref<RaceLoader> loader = RaceLoader::Instance();
    // Both conditions are needed: while the races change, the previous one could still be reported
    // as loaded.
    ASSERT_TRUE(world::Await([&] { return loader->CurrentRace() == race && loader->CurrentRaceHasLoaded(); }));
  }
  static std::vector<std::string> DriversOf(const std::vector<engine::Shared<DGhost>>& ghosts) {
    std::vector<std::string> names;
    for (const auto& ghost : ghosts) names.push_back(ghost->userName);
    return names;
  }
  static std::string You() { return UICopy::GameEnd_You()->copy(); }  // the driver of the player's own ghost
};

// ---- the daily run

// The player starts the daily run with a damaged car. The best four players are "No. 1" to "No. 4"; the player's rank is lower.
struct DailyRunWithGhosts : Ghosts {
  const Row<DChallenge> mode = Data_Gameplay::Challenges().Daily_Distance();
  const engine::Shared<ChallengeInfo> today = engine::MakeShared<ChallengeInfo>(mode);

  // The order matters. The event gets its round before it is asked for its race and the id of its
  // ghost. The server's answer, the saved drive and the damaged car must all be in place before
  // LoadAndStart, because the race begins with them.
  DailyRunWithGhosts() {
    Storage::User().ProgressData().AddEventInfo(today);
    today->ParseServerData(Value::Map{{"currentRound", Value::Map{{"eventRoundID", 9}, {"seed", 5}}}});
    AnswerWithGhosts();
    today->UpdateYourPlayerLeaderboardData(Value::Map{
        {"position", 9}, {"scoreDetails", Value::Map{{"score", 2000}}}, {"carDetails", Value::Map{{"display", "Car=civic"}}}});
    SaveOwnDrive(today->LocalGhostID(), {.storeLocally = true});
    today->Race()->SetAsCurrentRace();
    SelectDamagedCar();
    LoadAndStart(today->Race());
  }
  void AnswerWithGhosts() {
    Value::List ghosts;
    // The level is taken from today's race, so that the recordings belong to the road that is
    // driven.
    for (const int64_t rank : {1, 2, 3, 4})
      ghosts.push_back(Value::Map{{"userID", rank}, {"userDisplayName", "No. " + std::to_string(rank)},
          {"levelID", today->Race()->LevelName()}, {"carDetails", "Car=gtx"}, {"distance", 3000}});
    // The list is captured by value, because the function runs later in the server's thread, when
    // the local variable is gone. It gives the same payload to every call, whatever its name.
    server.SetAnswer([ghosts](const GameServerDouble::Request& request) {
      return GameServerDouble::Ok(request, Value::Map{{"status", "ok"}, {"ghostData", ghosts}});
    });
  }
  void SelectDamagedCar() const {
    constexpr int64_t minute = 60 * engine::Clock::TicksPerSecond;
    const auto car = engine::MakeShared<UserCarData>("guid-1", "civic");
    // Damage of 30 leaves 70 of 100, which the test below sees as a health of .7. The next repair
    // is a minute away, so that none improves the car while the race loads.
    car->ParseCarDamage(/*damage=*/30, /*nextRepair=*/UnbiasedTime::Now() + minute, /*interval=*/minute);
    mode->SelectCar(car);
  }
};

TEST_F(DailyRunWithGhosts, BeginsWithTheDamageOfTheCar) { EXPECT_FLOAT_EQ(GameEngine::PlayerCar()->HealthP(), .7f); }

TEST_F(DailyRunWithGhosts, IsAgainstTheBestPlayersAndTheOwnBestRun) {
  std::vector<engine::Shared<DGhost>> rivals;
  // Takes the ghosts from the cars on the road rather than from the mode, so that loading them is
  // tested as well.
  for (const auto& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc()) rivals.push_back(rival->ghost);
  // At rank 9 the player isn't one of the four that the server sent. The own recording then takes
  // the last of four places, and "No. 4" is left out.
  EXPECT_THAT(DriversOf(rivals), UnorderedElementsAre("No. 1", "No. 2", "No. 3", You()));
}

TEST_F(DailyRunWithGhosts, HasRivalsThatCannotCollide) {
  for (const auto& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc()) EXPECT_FALSE(rival->AllowCollisions());
}

TEST_F(DailyRunWithGhosts, IsOnlyAgainstTheBestPlayersForOneOfThem) {
  // Rank 4 replaces the rank 9 of the fixture, so the own best run is already among the four from
  // the server and must not be added again. The mode is asked directly, since the cars of the
  // running race were chosen with the old rank.
  today->UpdateYourRank(4);
  EXPECT_THAT(DriversOf(mode->GetOpponentGhosts()), UnorderedElementsAre("No. 1", "No. 2", "No. 3", "No. 4"));
}

// ---- chain events

// Each race of a chain event has its own road, so the player can only race against a recording of the same race.
TEST_F(Ghosts, AreForTheSameRaceOfAChainEvent) {
  const Row<DChainEvent> chain = Data_Events::ChainEvents().Item(0);
  const Row<DRace> drivenBefore = chain->races[0];
  const Row<DRace> neverDriven = chain->races[1];
  Storage::User().ProgressData().AddEventInfo(engine::MakeShared<ChainEventInfo>(chain));
  // The recording is stored under the id of the first race, which is what ties it to that race and
  // not to the whole chain.
  SaveOwnDrive(drivenBefore->id, {.storeLocally = true, .persistent = true});

  chain->SetAsCurrent(drivenBefore);
  ASSERT_NO_FATAL_FAILURE(LoadAndStart(drivenBefore));
  EXPECT_THAT(DriversOf(chain->GetOpponentGhosts()), testing::ElementsAre(You()));

  // The recording of the first race is still on the device, so an empty list shows that it isn't
  // used for another race of the same chain.
  chain->SetAsCurrent(neverDriven);
  ASSERT_NO_FATAL_FAILURE(LoadAndStart(neverDriven));
  EXPECT_THAT(DriversOf(chain->GetOpponentGhosts()), testing::IsEmpty());
}
