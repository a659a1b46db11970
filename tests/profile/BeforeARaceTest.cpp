// Questions to the player before a race, and the ghosts that take part.
#include "core/UnbiasedTime.h"
#include "engine/storage/Files.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/ui/Copy/GameEnd.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/replays/GhostReplay.h"
#include "game/race/replays/Replay.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/RaceLoader.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tests/ServerAnswers.h"
#include "tests/profile/GameServerDouble.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/KovraButton.h"
using engine::Ref, engine::Value;
using KovraEngine::Replays::GhostReplay, KovraEngine::Replays::Replay, KovraEngine::Replays::ReplayKeyframe;
using Request = GameServerDouble::Request;

namespace {
// Answers raceStart in tests that only need to know whether the game has sent it.
constexpr int errorWithoutMessage = ErrorCode::INVENTORY_DECLINED_GOLD_EXCHANGE;

struct BeforeARace : Interface {
  GameServerDouble server;
  DGameMode mode;
  DRace race;

  BeforeARace() {
    Storage::ServerSettings().SetServerURL(server.Address());
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();
    race.level = "track_LA_RVR_QRY_redRiver";
    race.gameMode = &mode;
  }
  bool IsRaceStartSent() { return server.Calls().find("raceStart") != std::string::npos; }
};

// A finished race whose results the game hasn't sent yet.
struct BeforeARaceWithPendingResults : BeforeARace {
  bool hasCalledBack = false;

  BeforeARaceWithPendingResults() {
    const Value pendingResults = Value::Map{{"user", Storage::User().UserID()}, {"call", "raceEnd"}, {"step", 0},
        {"results", Value::Map{{"raceID", "last"}, {"won", 1}}}};
    Storage::Set("raceSettlement", engine::WriteJson(pendingResults));
    Storage::User().ProgressData().currentGameMode = &mode;
  }
  void SetAnswerToResults(int error) {
    server.SetAnswer([error](const Request& request) {
      if (request.call == "raceStart") return GameServerDouble::Error(errorWithoutMessage);
      const bool isRefused = request.call == "raceEnd" && error != ErrorCode::SUCCESS;
      return isRefused ? GameServerDouble::Error(error) : GameServerDouble::Ok(request);
    });
  }
  // The player presses the button that starts the race.
  void RequestStart() {
    server.Calls();
    race.StartRace({this, [this](bool) { hasCalledBack = true; }});
  }
  void AwaitDecision() {
    EXPECT_TRUE(world::Await([this] { return hasCalledBack; }));
    world::Play(1);
    EXPECT_FALSE(UI::Spinner::IsVisible());
  }
};

// A recording of one second, at 40 m/s.
engine::Shared<Replay> ShortRecording() {
  const auto recording = engine::MakeShared<Replay>();
  for (const float time : {0.f, 1.f}) recording->AddKeyframe({ReplayKeyframe::Full, time, {0, 0, 40 * time}});
  return recording;
}
void AwaitGhostFile(const std::string& name) {
  GhostReplay::ExecuteSaveJobs();
  ASSERT_TRUE(world::Await([&] { return engine::Files::Exists(engine::Files::DataFolder() + "/localGhosts/" + name); }));
}
}  // namespace

// ---- questions

TEST_F(BeforeARace, FullCaseSlotsDoNotPreventTheRace) {
  server.SetAnswer([](const Request& request) {
    if (request.call == "raceStart") return GameServerDouble::Error(errorWithoutMessage);
    Value::List slots;
    for (int i = 1; i <= UserCaseData::CaseSlotsMax; ++i)
      slots.push_back(Value::Map{{"slotNumber", i}, {"caseID", "Rare"}, {"caseType", "Rare"}, {"available", 0}});
    return GameServerDouble::Ok(request, Value::Map{{"status", "ok"}, {"cases", slots}});
  });
  AnswerTo(Data_Common::ServerCalls().caseGetAll(), {});
  Storage::User().CaseData().ParseCasesData(Data_Common::ServerCalls().caseGetAll(), ErrorCode::SUCCESS);
  race.rewardCaseID = "SeriesChapterEscort_Round01";
  const struct {
    const char* name;
    bool startsRace = false;
    bool leadsToCases = false;
  } buttons[] = {
      {.name = "CancelButton"}, {.name = "ConfirmButton", .leadsToCases = true}, {.name = "OtherButton", .startsRace = true}};
  for (auto& [name, startsRace, leadsToCases] : buttons) {
    SCOPED_TRACE(name);
    Go(UIScreenType::GameEnd);
    server.Calls();
    bool hasCalledBack = false;
    race.StartRace({this, [&](bool) { hasCalledBack = true; }});
    world::Play(1);
    ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::CaseSlotsFull));
    popups->CurrentPopup()->object->FindDescendant(name)->Get<KovraButton>()->onClick();
    EXPECT_TRUE(world::Await([&] { return hasCalledBack; }));
    world::Play(1);
    EXPECT_EQ(IsRaceStartSent(), startsRace);
    EXPECT_EQ(UIScreenManager::CurrentScreen() == UIScreenType::Home, leadsToCases);
    EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
  }
}

// ---- results of the last race, which have to be sent first

TEST_F(BeforeARaceWithPendingResults, TheyAreSentFirst) {
  SetAnswerToResults(ErrorCode::SUCCESS);
  RequestStart();
  AwaitDecision();
  const std::string calls = server.Calls();
  EXPECT_NE(calls.find("raceStart"), calls.npos) << calls;
  EXPECT_LT(calls.find("raceEnd"), calls.find("raceStart")) << calls;
}

TEST_F(BeforeARaceWithPendingResults, TheRaceDoesNotStartIfTheServerRefusesThem) {
  SetAnswerToResults(ErrorCode::UNKNOWN_ERROR);
  RequestStart();
  AwaitDecision();
  EXPECT_FALSE(IsRaceStartSent());
  EXPECT_TRUE(UIPopupManager::IsAnyPopupOpen()) << "the player isn't told why";
  UIPopupManager::CloseAllActivePopups();
}

TEST_F(BeforeARaceWithPendingResults, APlayerWhoHasChosenAnotherRaceIsNotTakenIntoThisOne) {
  DRace other;
  other.gameMode = &mode;
  SetAnswerToResults(ErrorCode::SUCCESS);
  RequestStart();
  Storage::User().ProgressData().currentRace = &other;
  AwaitDecision();
  EXPECT_FALSE(IsRaceStartSent());
}

// ---- ghosts

// Today's run, in which the server knows the recordings of four players, numbers 11 to 14. The player's own one is stored locally.
struct BeforeADailyRun : BeforeARace {
  const Row<DChallenge> daily = Data_Gameplay::Challenges().Daily_Distance();
  const engine::Shared<ChallengeInfo> today = engine::MakeShared<ChallengeInfo>(daily);

  BeforeADailyRun() {
    Storage::User().ProgressData().AddEventInfo(today);
    today->ParseServerData(Value::Map{{"currentRound", Value::Map{{"eventRoundID", 9}, {"seed", 11}}}});
    Value::List recordings;
    for (const int64_t id : {11, 12, 13, 14})
      recordings.push_back(Value::Map{{"userID", id}, {"userDisplayName", "No. " + std::to_string(id)},
          {"levelID", today->Race()->LevelName()}, {"carDetails", "Car=gtx"}, {"distance", 3000}});
    server.SetAnswer([recordings](const Request& request) {
      return GameServerDouble::Ok(request, Value::Map{{"status", "ok"}, {"ghostData", recordings}});
    });
    today->UpdateYourPlayerLeaderboardData(Value::Map{
        {"position", 9}, {"scoreDetails", Value::Map{{"score", 2000}}}, {"carDetails", Value::Map{{"display", "Car=civic"}}}});
    GhostReplay::EnqueueSaveJob(today->LocalGhostID(), ShortRecording(), {.storeLocally = true});
    AwaitGhostFile(today->LocalGhostID());
  }
  void StartRun() {
    today->Race()->SetAsCurrentRace();
    const auto car = engine::MakeShared<UserCarData>("guid-1", "civic");
    car->ParseCarDamage(30, UnbiasedTime::Now() + 600'000'000, 600'000'000);
    daily->SelectCar(car);
    Storage::User().ProgressData().currentRaceServerID = "a race";
    RaceLoadOptions options;
    options.ShowLoadingScreen = false;
    ASSERT_TRUE(RaceLoader::LoadRaceAndStart(today->Race(), options));
    ASSERT_TRUE(world::Await([] { return RaceLoader::Instance()->CurrentRaceHasLoaded(); }));
  }
};

TEST_F(BeforeADailyRun, TheCarStartsWithItsDamage) {
  StartRun();
  EXPECT_FLOAT_EQ(GameEngine::PlayerCar()->HealthP(), .7f);
}

TEST_F(BeforeADailyRun, RivalsAreTheGhostsOfTheBestPlayersAndOfTheOwnBestRun) {
  StartRun();
  std::vector<std::string> rivals;
  for (const auto& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc()) {
    rivals.push_back(rival->ghost->userName);
    EXPECT_FALSE(rival->AllowCollisions()) << "ghosts can't collide";
  }
  EXPECT_THAT(rivals, testing::UnorderedElementsAre(UICopy::GameEnd_You()->copy(), "No. 13", "No. 12", "No. 11"));

  today->UpdateYourRank(4);
  rivals.clear();
  for (const auto& ghost : daily->GetOpponentGhosts()) rivals.push_back(ghost->userName);
  EXPECT_THAT(rivals, testing::ElementsAre("No. 14", "No. 13", "No. 12", "No. 11"))
      << "a player among the best four needs no second ghost";
}

// Each race of a chain has its own road.
TEST_F(BeforeARace, ChainRacesGetTheGhostOfTheOwnRunOfTheSameRace) {
  const Row<DChainEvent> chain = Data_Events::ChainEvents().Item(0);
  Storage::User().ProgressData().AddEventInfo(engine::MakeShared<ChainEventInfo>(chain));
  Storage::User().ProgressData().currentRaceServerID = "a race";
  const Row<DRace> drivenBefore = chain->races[0], neverDriven = chain->races[1];
  GhostReplay::EnqueueSaveJob(drivenBefore->id, ShortRecording(), {.storeLocally = true, .persistent = true});
  AwaitGhostFile("[PERSIST]_" + drivenBefore->id);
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
