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
#include "game/race/replays/GhostReplay.h"
#include "game/race/replays/Replay.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/RaceLoader.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tests/profile/GameServerDouble.h"
#include "tests/toolkit/framework/Interface.h"

using engine::Ref, engine::Value;
using KovraEngine::Replays::GhostReplay, KovraEngine::Replays::Replay, KovraEngine::Replays::ReplayKeyframe;
using Request = GameServerDouble::Request;

namespace {
// A recording of one second, at 40 m/s.
engine::Shared<Replay> ShortRecording() {
  const auto recording = engine::MakeShared<Replay>();
  for (const float time : {0.f, 1.f}) recording->AddKeyframe({ReplayKeyframe::Full, time, {0, 0, 40 * time}});
  return recording;
}
void AwaitGhostFile(const std::string& name) {
  GhostReplay::ExecuteSaveJobs();
  EXPECT_TRUE(world::Await([&] { return engine::Files::Exists(engine::Files::DataFolder() + "/localGhosts/" + name); }));
}
}  // namespace

// The player starts the daily run. The server has recordings of four other players, and sends the best one, number 11, first. The
// recording of the player's own run is stored locally.
struct StartOfDailyRun : Interface {
  GameServerDouble server;
  const Row<DChallenge> daily = Data_Gameplay::Challenges().Daily_Distance();
  const engine::Shared<ChallengeInfo> today = engine::MakeShared<ChallengeInfo>(daily);

  StartOfDailyRun() {
    Storage::ServerSettings().SetServerURL(server.Address());
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();
    Storage::User().ProgressData().AddEventInfo(today);
    today->ParseServerData(Value::Map{{"currentRound", Value::Map{{"eventRoundID", 9}, {"seed", 5}}}});
    Value::List recordings;
    for (const int64_t id : {11, 12, 13, 14})
      recordings.push_back(Value::Map{{"userID", id}, {"userDisplayName", "No. " + std::to_string(id)},
          {"levelID", today->Race()->LevelName()}, {"carDetails", "Car=gtx"}, {"distance", 3000}});
    server.SetAnswer([recordings](const Request& request) {
      return GameServerDouble::Ok(request, Value::Map{{"status", "ok"}, {"ghostData", recordings}});
    });
    constexpr int rank = 9;  // a rank that isn't among the best four
    today->UpdateYourPlayerLeaderboardData(Value::Map{
        {"position", rank}, {"scoreDetails", Value::Map{{"score", 2000}}}, {"carDetails", Value::Map{{"display", "Car=civic"}}}});
    GhostReplay::EnqueueSaveJob(today->LocalGhostID(), ShortRecording(), {.storeLocally = true});
    AwaitGhostFile(today->LocalGhostID());
  }
  // Starts the run with a damaged car.
  void StartRun() {
    constexpr int64_t minute = 60 * engine::Clock::TicksPerSecond;
    today->Race()->SetAsCurrentRace();
    const auto car = engine::MakeShared<UserCarData>("guid-1", "civic");
    car->ParseCarDamage(30, UnbiasedTime::Now() + minute, minute);
    daily->SelectCar(car);
    Storage::User().ProgressData().currentRaceServerID = "a race";
    RaceLoadOptions options;
    options.ShowLoadingScreen = false;
    ASSERT_TRUE(RaceLoader::LoadRaceAndStart(today->Race(), options));
    ASSERT_TRUE(world::Await([] { return RaceLoader::Instance()->CurrentRaceHasLoaded(); }));
  }
};

TEST_F(StartOfDailyRun, TheCarHasItsDamage) {
  ASSERT_NO_FATAL_FAILURE(StartRun());
  EXPECT_FLOAT_EQ(GameEngine::PlayerCar()->HealthP(), .7f);
}

TEST_F(StartOfDailyRun, RivalsAreTheGhostsOfTheBestPlayersAndOfTheOwnBestRun) {
  ASSERT_NO_FATAL_FAILURE(StartRun());
  std::vector<std::string> rivals;
  for (const auto& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc()) {
    rivals.push_back(rival->ghost->userName);
    EXPECT_FALSE(rival->AllowCollisions()) << "ghosts can't collide";
  }
  EXPECT_THAT(rivals, testing::UnorderedElementsAre(UICopy::GameEnd_You()->copy(), "No. 13", "No. 12", "No. 11"));
}

TEST_F(StartOfDailyRun, TheOwnRunIsNoGhostForAPlayerAmongTheBestFour) {
  ASSERT_NO_FATAL_FAILURE(StartRun());
  today->UpdateYourRank(4);  // from this rank on, the player's own ghost doesn't replace the weakest of the four
  std::vector<std::string> rivals;
  for (const auto& ghost : daily->GetOpponentGhosts()) rivals.push_back(ghost->userName);
  EXPECT_THAT(rivals, testing::UnorderedElementsAre("No. 11", "No. 12", "No. 13", "No. 14"));
}

// Each race of a chain event has its own road, so the player can only race against a recording of the same race.
TEST_F(Interface, ChainRacesGetTheGhostOfTheOwnRunOfTheSameRace) {
  GameServerDouble server;
  Storage::ServerSettings().SetServerURL(server.Address());
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();
  const Row<DChainEvent> chain = Data_Events::ChainEvents().Item(0);
  Storage::User().ProgressData().AddEventInfo(engine::MakeShared<ChainEventInfo>(chain));
  Storage::User().ProgressData().currentRaceServerID = "a race";
  const Row<DRace> drivenBefore = chain->races[0], neverDriven = chain->races[1];
  GhostReplay::EnqueueSaveJob(drivenBefore->id, ShortRecording(), {.storeLocally = true, .persistent = true});
  AwaitGhostFile(GhostReplay::persistentPrefix + drivenBefore->id);
  for (const Row<DRace> next : {drivenBefore, neverDriven}) {
    chain->SetAsCurrent(next);
    RaceLoadOptions options;
    options.ShowLoadingScreen = false;
    options.ForceUnloadCurrentRace = true;
    ASSERT_TRUE(RaceLoader::LoadRaceAndStart(next, options));
    const Ref<RaceLoader> loader = RaceLoader::Instance();
    ASSERT_TRUE(world::Await([&] { return loader->CurrentRace() == next && loader->CurrentRaceHasLoaded(); }));
    std::string rivals;
    for (const auto& ghost : chain->GetOpponentGhosts()) rivals += ghost->userName;
    EXPECT_EQ(rivals, next == drivenBefore ? UICopy::GameEnd_You()->copy() : "");
  }
}
