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
  BeforeARace() {
    Storage::ServerSettings().SetServerURL(server.Address());
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();
  }
};
}  // namespace

TEST_F(BeforeARace, FullCaseSlotsDoNotPreventTheRace) {
  server.SetAnswer([](const Request& request) {
    Value::List slots;
    for (int i = 1; i <= UserCaseData::CaseSlotsMax; ++i)
      slots.push_back(Value::Map{{"slotNumber", i}, {"caseID", "Rare"}, {"caseType", "Rare"}, {"available", 0}});
    return request.call == "raceStart" ? GameServerDouble::Error(errorWithoutMessage)
                                       : GameServerDouble::Ok(request, Value::Map{{"status", "ok"}, {"cases", slots}});
  });
  AnswerTo(Data_Common::ServerCalls().caseGetAll(), {});
  Storage::User().CaseData().ParseCasesData(Data_Common::ServerCalls().caseGetAll(), ErrorCode::SUCCESS);
  DGameMode mode;
  DRace race;
  race.level = "track_LA_RVR_QRY_redRiver";
  race.rewardCaseID = "SeriesChapterEscort_Round01";
  race.gameMode = &mode;
  for (const std::string button : {"CancelButton", "ConfirmButton", "OtherButton"}) {
    SCOPED_TRACE(button);
    Go(UIScreenType::GameEnd);
    server.Calls();
    int answers = 0;
    race.StartRace({this, [&](bool) { ++answers; }});
    world::Play(1);
    ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::CaseSlotsFull));
    popups->CurrentPopup()->object->FindDescendant(button)->Get<KovraButton>()->onClick();
    EXPECT_TRUE(world::Await([&] { return answers == 1; }));
    world::Play(1);
    EXPECT_EQ(server.Calls().find("raceStart") != std::string::npos, button == "OtherButton");
    EXPECT_EQ(UIScreenManager::CurrentScreen() == UIScreenType::Home, button == "ConfirmButton")
        << "the confirm button leads to the cases";
    EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
  }
}

// The results of the last race are sent first. If the server refuses them, the player sees a message, and can try again. A player
// who chooses another race meanwhile isn't taken into this one.
TEST_F(BeforeARace, ResultsOfTheLastRaceAreSentFirst) {
  enum Outcome { Refused, PlayerLeft, Accepted };
  DGameMode mode;
  DRace race, other;
  race.level = other.level = "track_LA_RVR_QRY_redRiver";
  race.gameMode = other.gameMode = &mode;
  for (const Outcome outcome : {Refused, PlayerLeft, Accepted}) {
    SCOPED_TRACE(outcome);
    const Value last = Value::Map{{"user", Storage::User().UserID()}, {"call", "raceEnd"}, {"step", 0},
        {"results", Value::Map{{"raceID", "last"}, {"won", 1}}}};
    Storage::Set("raceSettlement", engine::WriteJson(last));
    server.SetAnswer([outcome](const Request& request) {
      if (request.call == "raceStart") return GameServerDouble::Error(errorWithoutMessage);
      const bool isRefused = request.call == "raceEnd" && outcome == Refused;
      return isRefused ? GameServerDouble::Error(ErrorCode::UNKNOWN_ERROR) : GameServerDouble::Ok(request);
    });
    Storage::User().ProgressData().currentGameMode = &mode;
    server.Calls();
    int answers = 0;
    race.StartRace({this, [&](bool) { ++answers; }});
    if (outcome == PlayerLeft) Storage::User().ProgressData().currentRace = &other;
    EXPECT_TRUE(world::Await([&] { return answers == 1; }));
    world::Play(1);
    const std::string calls = server.Calls();
    EXPECT_EQ(calls.find("raceStart") != calls.npos, outcome == Accepted) << calls;
    EXPECT_LT(calls.find("raceEnd"), calls.find("raceStart")) << calls;
    EXPECT_EQ(UIPopupManager::IsAnyPopupOpen(), outcome == Refused);
    EXPECT_FALSE(UI::Spinner::IsVisible());
    UIPopupManager::CloseAllActivePopups();
  }
}

TEST_F(BeforeARace, DailyRunsGetTheGhostsOfTheBestPlayersAndOfTheOwnBestRun) {
  const Row<DChallenge> daily = Data_Gameplay::Challenges().Daily_Distance();
  const auto today = engine::MakeShared<ChallengeInfo>(daily);
  Storage::User().ProgressData().AddEventInfo(today);
  today->ParseServerData(Value::Map{{"currentRound", Value::Map{{"eventRoundID", 9}, {"seed", 11}}}});
  const Row<DRace> race = today->Race();
  Value::List best;
  for (const int64_t id : {11, 12, 13, 14})
    best.push_back(Value::Map{{"userID", id}, {"userDisplayName", "No. " + std::to_string(id)}, {"levelID", race->LevelName()},
        {"carDetails", "Car=gtx"}, {"distance", 3000}});
  server.SetAnswer([best](const Request& request) {
    return GameServerDouble::Ok(request, Value::Map{{"status", "ok"}, {"ghostData", best}});
  });
  today->UpdateYourPlayerLeaderboardData(Value::Map{
      {"position", 9}, {"scoreDetails", Value::Map{{"score", 2000}}}, {"carDetails", Value::Map{{"display", "Car=civic"}}}});
  const auto own = engine::MakeShared<Replay>();
  for (const float time : {0.f, 1.f}) own->AddKeyframe({ReplayKeyframe::Full, time, {0, 0, 40 * time}});
  GhostReplay::EnqueueSaveJob(today->LocalGhostID(), own, {.storeLocally = true});
  GhostReplay::ExecuteSaveJobs();
  ASSERT_TRUE(
      world::Await([&] { return engine::Files::Exists(engine::Files::DataFolder() + "/localGhosts/" + today->LocalGhostID()); }));

  race->SetAsCurrentRace();
  const auto car = engine::MakeShared<UserCarData>("guid-1", "civic");
  car->ParseCarDamage(30, UnbiasedTime::Now() + 600'000'000, 600'000'000);
  daily->SelectCar(car);
  Storage::User().ProgressData().currentRaceServerID = "a race";
  RaceLoadOptions options;
  options.ShowLoadingScreen = false;
  ASSERT_TRUE(RaceLoader::LoadRaceAndStart(race, options));
  ASSERT_TRUE(world::Await([] { return RaceLoader::Instance()->CurrentRaceHasLoaded(); }));
  EXPECT_FLOAT_EQ(GameEngine::PlayerCar()->HealthP(), .7f) << "the car starts with its damage";
  std::vector<std::string> rivals;
  for (const auto& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc()) {
    rivals.push_back(rival->ghost->userName);
    EXPECT_FALSE(rival->AllowCollisions()) << "ghosts can't collide";
  }
  EXPECT_THAT(rivals, testing::UnorderedElementsAre(UICopy::GameEnd_You()->copy(), "No. 13", "No. 12", "No. 11"));
  today->UpdateYourRank(4);
  rivals.clear();
  for (const auto& ghost : daily->GetOpponentGhosts()) rivals.push_back(ghost->userName);
  EXPECT_THAT(rivals, testing::ElementsAre("No. 14", "No. 13", "No. 12", "No. 11"));
}

// Each race of a chain has its own road.
TEST_F(BeforeARace, ChainRacesGetTheGhostOfTheOwnRunOfTheSameRace) {
  const Row<DChainEvent> chain = Data_Events::ChainEvents().Item(0);
  Storage::User().ProgressData().AddEventInfo(engine::MakeShared<ChainEventInfo>(chain));
  Storage::User().ProgressData().currentRaceServerID = "a race";
  const auto run = engine::MakeShared<Replay>();
  for (const float time : {0.f, 1.f}) run->AddKeyframe({ReplayKeyframe::Full, time, {0, 0, 40 * time}});
  const std::string saved = engine::Files::DataFolder() + "/localGhosts/[PERSIST]_" + chain->races[0]->id;
  GhostReplay::EnqueueSaveJob(chain->races[0]->id, run, {.storeLocally = true, .persistent = true});
  GhostReplay::ExecuteSaveJobs();
  ASSERT_TRUE(world::Await([&] { return engine::Files::Exists(saved); }));
  for (const size_t nth : {0, 1}) {
    const Row<DRace> race = chain->races[nth];
    chain->SetAsCurrent(race);
    RaceLoadOptions options;
    options.ShowLoadingScreen = false;
    options.ForceUnloadCurrentRace = true;
    ASSERT_TRUE(RaceLoader::LoadRaceAndStart(race, options));
    const Ref<RaceLoader> loader = RaceLoader::Instance();
    ASSERT_TRUE(world::Await([&] { return loader->CurrentRace() == race && loader->CurrentRaceHasLoaded(); }));
    std::string rivals;
    for (const auto& ghost : chain->GetOpponentGhosts()) rivals += ghost->userName;
    EXPECT_EQ(rivals, nth ? "" : UICopy::GameEnd_You()->copy());
  }
}
