// A race between the game and its server: the start, the result of each kind of mode, and what the server makes of it.
#include <filesystem>
#include <optional>
#include "core/UnbiasedTime.h"
#include "engine/storage/Files.h"
#include "game/boot/Main.h"
#include "game/data/events/DChainRace.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/events/EventInfos.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/PracticeProof.h"
#include "game/profile/server/ServerSettings.h"
#include "game/race/modes/DTraining.h"
#include "game/race/modes/RaceSettlement.h"
#include "game/race/replays/GhostReplay.h"
#include "game/race/replays/ReplaySystem.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/services/SocialLogin.h"
#include "tests/AsKilled.h"
#include "tests/Ask.h"
#include "tests/player/BadLine.h"
#include "tests/profile/GameServerDouble.h"
#include "tests/race/RaceBench.h"
#include "tests/server/Device.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/MessagePopup.h"

using engine::Shared, engine::Value, KovraEngine::Replays::GhostReplay;
namespace fs = std::filesystem;
using Asked = GameServerDouble::Asked;
using Reason = ENUM_ServerInvalidationReason;
using UI::Popups::MessagePopup;

namespace {
constexpr int waiting = -1000;

Value Sent(GameServerDouble& server, const std::string& call) {  // the last time
  Value sent;
  for (const Asked& asked : server.Log())
    if (asked.call == call) sent = asked.parameters;
  return sent;
}

struct RaceEnds : testing::Test {
  world::Logged logged;
  GameServerDouble server;
  RaceBench bench;
  UserData& user = Storage::User();
  UserProgressData& progress = user.ProgressData();
  int error = waiting;
  delegateLoaded heard{this, [this](Row<DServerCall>, int with) { error = with; }};

  RaceEnds() {
    Storage::ServerSettings().SetServerURL(server.Address());
    engine::Templates::Make("ui/UI", nullptr);
    bench.AddPlayer("civic");
    for (Tutorial step : {Tutorial::Training, Tutorial::VersusRace1, Tutorial::Upgrade, Tutorial::VersusRace2,
             Tutorial::EndlessTakedown, Tutorial::DailyDistance})
      user.TutorialData().SetTutorialComplete(step);
  }
  bool Heard() {
    return world::Await([&] { return error != waiting; });
  }
  void Drive(Row<DGameMode> mode, Row<DRace> race) {
    mode->SetAsCurrent(race);
    progress.currentRace = race;
    progress.currentRaceServerID = "r1";
    LevelGoalCheck::SetGoalParams(race);
    LevelGoalCheck::SetLastRaceResult(ENUM_RaceResultType::Won);
    bench.player->GridPosition = 3;
    bench.player->FinishPosition = 0;
    bench.player->CrashCount = 2;
    GameEngine::lastPlayerPosition = 4321;
  }
  Value Finish(Row<DGameMode> mode) {
    error = waiting;
    EXPECT_TRUE(world::Finish(mode->SetRaceFinishedAsync(true, false, heard)));
    EXPECT_TRUE(Heard());
    return Sent(server, "raceEnd");
  }
};
}  // namespace

TEST_F(RaceEnds, TheTrainingGoesOnOnlyWithAWin) {
  const Row<DGameMode> training = DTraining::Training();
  const Row<DRace> second = training->races[1];
  UserTutorialData& lessons = user.TutorialData();
  lessons.SetTutorialProgress(Tutorial::VersusRace1, 0, true);
  for (const bool wins : {false, true}) {
    lessons.SetTutorialProgress(Tutorial::Training, 1, true);
    Drive(training, second);
    error = waiting;
    EXPECT_TRUE(world::Finish(training->SetRaceFinishedAsync(wins, false, heard)) && Heard());
    EXPECT_EQ(lessons.GetTutorialProgress(Tutorial::Training), wins ? 2 : 1);
  }
}

TEST_F(RaceEnds, TheResultTellsWhatTheModeCounts) {
  auto& stats = Data_Gameplay::StatsTracking();
  DGameMode plain;
  DRace race;
  race.level = "track_LA_RVR_QRY_redRiver";
  race.requiredTakedowns = 4;
  Drive(&plain, &race);
  GameEngine::StatsTracking().SetStat(stats.Takedowns(), 4);
  bench.player->AddHealth(-30);
  Value sent = Finish(&plain);
  EXPECT_TRUE(sent["raceID"].AsText() == "r1" && sent["won"].AsInt() == 1 && sent["gridPosn"].AsInt() == 4 &&
      sent["finishPosn"].AsInt() == 1);
  EXPECT_EQ(sent["carDamage"].AsInt(), 30);
  EXPECT_TRUE(sent["numCrashes"].AsInt() == 2 && sent["takedowns"].AsInt() == 4 && sent["finishTime"].AsInt() == 10000);
  EXPECT_TRUE(progress.previousRaceServerID == "r1" && progress.currentRaceServerID.empty());

  const Row<DChallenge> challenge = Data_Gameplay::Challenges().Daily_Distance();
  const auto daily = engine::MakeShared<ChallengeInfo>(challenge);
  daily->ParseCashCap(Value::Map{{"cashCap", Value::Map{{"max", 500}, {"earned", 0}}}});
  daily->RegisterRaceForCashCap();
  daily->TryAddToCashCapAwarded(75);
  progress.AddEventInfo(daily);
  Drive(challenge, challenge->races[0]);
  LevelGoalCheck::RegisterCheckpoint();
  LevelGoalCheck::RegisterCheckpoint();
  bench.player->DidCrash = true;
  sent = Finish(challenge);
  EXPECT_TRUE(sent["won"].AsInt() == 1 && sent["finishPosn"].AsInt() == -1 && sent["score"].AsLong() == 4321 &&
      sent["raceCash"].AsInt() == 75);
  EXPECT_EQ(sent["raceMeta"]["checkpointCount"].AsInt(), 2);

  const Row<DChainEvent> chain = Data_Events::ChainEvents().Item(0);
  const auto links = engine::MakeShared<ChainEventInfo>(chain);
  links->AddCashEarned(30);
  progress.AddEventInfo(links);
  Drive(chain, chain->races[0]);
  sent = Finish(chain);
  EXPECT_TRUE(sent["raceCash"].AsInt() == 30 && sent.Has("bonusCash") &&
      sent[DChainEvent::GetStatForRace(chain->races[0])].AsLong() == DChainEvent::GetValueForRace(chain->races[0]));

  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_1v1();
  const auto league = engine::MakeShared<VersusInfo>(versus);
  league->ParseServerData(Value::Map{{"league", "Versus_1v1_League02"}, {"score", 900}, {"rank", 2}});
  progress.AddEventInfo(league);
  for (auto [place, won] : {std::pair{0, 1}, {1, 0}, {5, 0}}) {  // it pays 100 and -25 points
    Drive(versus, versus->leagues[1]->races[0]);
    bench.player->FinishPosition = place;
    EXPECT_EQ(Finish(versus)["won"].AsInt(), won) << place;
  }
  Drive(versus, versus->leagues[1]->races[0]);
  bench.race->RaceExtenderReject();
  EXPECT_EQ(Finish(versus)["won"].AsInt(), 0) << "a wreck";
}

TEST_F(RaceEnds, WhoLeavesTheGameInARaceKeepsTheCarsDamage) {
  const Row<DChallenge> challenge = Data_Gameplay::Challenges().Daily_Distance();
  challenge->SelectCar(engine::MakeShared<UserCarData>("guid-1", "civic"));
  Drive(challenge, challenge->races[0]);
  UIScreenManager::SwitchScreenInstant(UIScreenType::Game, false, {}, true);
  world::Make<::Main>()->AtFocus(false);
  EXPECT_TRUE(world::Await([&] { return Sent(server, "raceAppSuspend")["raceID"].AsText() == "r1"; }));
}

TEST_F(RaceEnds, OnlyABetterRunOfAChainsRaceReplacesTheRecordedOne) {
  const Row<DChainEvent> chain = Data_Events::ChainEvents().Item(0);
  const Row<DRace> race = chain->races[0];
  CarManager& cars = *bench.race->CarManager();
  const auto start = engine::SceneObject::Create("start", bench.level->object)->Add<GenericEventNode>();
  cars.SetupPlayer(bench.race->playerSetupCar(), start, bench.Record(middling, "civic"), bench.level, 0);
  bench.race->SetEngineState(ENGINESTATE::paused);  // or it would go on behind the results
  for (const float time : {0.f, 1.f}) cars.PlayerRecorder()->TryRecordKeyframe(time, bench.player, true);
  const std::string folder = engine::Files::DataFolder() + "/localGhosts/[PERSIST]_", recorded = folder + race->id;
  for (auto [best, isReplaced] : {std::pair{0, true}, {4320, true}, {4321, false}, {5000, false}}) {  // m; this run has 4321
    const Value scores = Value::Map{{"previous", best}, {"current", 4321}, {"best", std::max(best, 4321)}};
    const Value event = Value::Map{{"stringID", chain->id}, {"entered", 1}, {"progress", Value::Map{{race->id, scores}}}};
    server.Set([event](const Asked& asked) {
      return GameServerDouble::Ok(asked, Value::Map{{"status", "ok"}, {"chainEvents", Value::Map{{"1", event}}}});
    });
    Drive(chain, race);
    Finish(chain);
    GhostReplay::EnqueueSaveJob("next", cars.GetPlayerReplay(), true, true, {});  // they are saved in turn
    GhostReplay::ExecuteSaveJobs();
    EXPECT_TRUE(world::Await([&] { return engine::Files::Exists(folder + "next"); }));
    EXPECT_EQ(engine::Files::Exists(recorded), isReplaced) << best;
    for (const std::string& file : {folder + "next", recorded}) fs::remove(file);
  }
}

TEST_F(RaceEnds, TheServerAcceptsAWinOrVoidsIt) {
  const struct {
    Value::Map reply;
    int error;
    Reason reason;
  } cases[] = {{{{"won", 1}, {"status", "ok"}}, -1, Reason::None}, {{{"status", "ok"}}, -1, Reason::None},
      {{{"won", 0}, {"status", "ok"}}, -1, Reason::Unknown}, {{{"won", 1}, {"error", 3}}, -1, Reason::Takedown},
      {{}, 1034, Reason::UnhandledError}, {{}, ErrorCode::RACE_PAST_GRACE_PERIOD, Reason::UnhandledError}};
  DGameMode mode;
  DRace race;
  for (auto& [reply, code, reason] : cases) {
    SCOPED_TRACE(testing::Message() << engine::WriteJson(reply) << code);
    server.Set([reply = reply, code = code](const Asked& asked) {
      return asked.call != "raceEnd" ? GameServerDouble::Ok(asked)
          : code == -1               ? GameServerDouble::Ok(asked, reply)
                                     : GameServerDouble::Error(code);
    });
    Drive(&mode, &race);
    LevelGoalCheck::Invalidate(Reason::None);
    Finish(&mode);
    EXPECT_EQ(error, code);
    EXPECT_EQ(LevelGoalCheck::ServerInvalidationReason(), reason);
    EXPECT_EQ(LevelGoalCheck::DidWinRace(), reason == Reason::None);
    EXPECT_EQ(progress.wasLastRaceFirstWin, code != -1 || reason == Reason::None);
    UIPopupManager::CloseAllActivePopups();
  }
}

TEST_F(Interface, ARaceStartsOrSaysWhyNot) {
  GameServerDouble server;
  Storage::ServerSettings().SetServerURL(server.Address());
  UserProgressData& progress = Storage::User().ProgressData();
  const Row<DChallenge> challenge = Data_Gameplay::Challenges().Daily_Distance();
  const Row<DRace> race = challenge->races[0];
  const auto daily = engine::MakeShared<ChallengeInfo>(challenge);
  progress.AddEventInfo(daily);
  const auto car = engine::MakeShared<UserCarData>("guid-1", "civic");
  challenge->SelectCar(car);
  const auto canEarn = [&](bool can) {
    daily->ParseCashCap(Value::Map{{"cashCap", Value::Map{{"max", 500}, {"earned", can ? 0 : 500}}}});
  };

  int started = waiting;
  auto start = [&] {
    started = waiting;
    server.Calls();
    UIPopupManager::CloseAllActivePopups();
    race->StartRace({this, [&](bool did) { started = did; }});
    world::Play(1);
    auto popup = popups->CurrentPopup().As<MessagePopup>();
    return popup ? popup->object->Nearest("Title")->Get<engine::TextLabel>()->Text() : "";
  };
  auto answer = [&](bool yes) {
    auto popup = popups->CurrentPopup().As<MessagePopup>();
    if (yes) popup->OnConfirmPressed();
    else popup->OnCancelPressed();
    world::Play(1);
  };

  car->ParseCarDamage(100, UnbiasedTime::Now() + 600'000'000, 600'000'000);
  for (const bool repairs : {false, true}) {
    EXPECT_EQ(start(), "Your car is wrecked");
    answer(repairs);
    EXPECT_TRUE(started == 0 && server.Calls().find("raceStart") == std::string::npos) << repairs;
  }

  car->ParseCarDamage(0, 0, 0);
  canEarn(false);
  EXPECT_EQ(start(), "Cash Limit Reached");
  answer(false);
  EXPECT_EQ(started, 0);
  canEarn(true);

  Storage::ServerSettings().TimeMaintenanceStarts = UnbiasedTime::Now() + 2'000'000'000;
  EXPECT_EQ(start(), "Server Maintenance");
  answer(false);
  EXPECT_EQ(started, 0);
  Storage::ServerSettings().TimeMaintenanceStarts = 0;

  server.Set([](const Asked& asked) {
    return GameServerDouble::Ok(asked,
        asked.call == "raceStart" ? Value::Map{{"raceID", "r77"}, {"seed", 12}, {"raceEnds", 1'700'000'000}}
                                  : Value::Map{{"status", "ok"}});
  });
  EXPECT_EQ(start(), "");
  EXPECT_TRUE(world::Await([&] { return started != waiting; }));
  EXPECT_TRUE(started == 1 && progress.currentRaceServerID == "r77" && race->raceSeed == 12 && progress.IsPastRoundGracePeriod());
  const Value sent = Sent(server, "raceStart");
  EXPECT_TRUE(sent["raceType"].AsText() == race->id && sent["carID"].AsText() == "guid-1" &&
      sent["raceLevel"].AsText() == race->level && sent["gridSize"].AsInt() == 1);

  server.Set(
      [](const Asked& asked) { return asked.call == "raceStart" ? GameServerDouble::Error(1034) : GameServerDouble::Ok(asked); });
  start();
  EXPECT_TRUE(world::Await([&] { return started != waiting; }));
  EXPECT_TRUE(started == 0 && logged.Has("1034"));
}

// A race wins a case, cash and points.
struct RaceSettled : testing::Test {
  const world::Logged logged;
  int races = 0, points = 0;

  static auto& Calls() { return Data_Common::ServerCalls(); }  // each run has its own
  static UserMissionsData& missions() { return Storage::User().MissionsData(); }
  static void Begin() {
    Ask([](const auto& answer) { Storage::User().InitUserAndServer(answer); });
    if (Storage::User().IsLoggedIn()) return;
    Ask([](const auto& answer) { Storage::User().LoginGuest(answer, 30, true); });
    EXPECT_EQ(Ask([](const auto& answer) { Storage::User().GarageData().AddMissingDefaultCar(Data_Cars::car().civic(), answer); }),
        ErrorCode::SUCCESS);
  }
  static void ComeHome() {
    RaceSettlement::Complete();
    EXPECT_TRUE(world::Await([] { return !RaceSettlement::IsTelling() && Calls().sessionWhoAmI()->CanStartCall(); }));
  }
  // finished: the results have been shown
  void Win(RaceBench& bench, const std::function<void()>& finished) {
    ++races;
    bench.AddPlayer("civic")->FinishPosition = 0;
    const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
    const Row<DRace> race = versus->leagues[0]->races[0];
    const std::string car = Storage::User().GarageData().GetTypeOfCarFromGarage(Data_Cars::car().civic(), false)->GUID();
    const Value id = AnswerTo(Calls().raceGetOpponents_Versus(), {race->id, versus->id, car})["raceID"];
    AnswerTo(Calls().raceStart_Versus(), {id, car, race->LevelName(), 4});
    versus->SetAsCurrent(race);
    Storage::User().ProgressData().currentRace = race;
    Storage::User().ProgressData().currentRaceServerID = id.AsText();
    LevelGoalCheck::SetGoalParams(race);
    LevelGoalCheck::ReachedNode("", 1);
    LevelGoalCheck::SetLastRaceResult(ENUM_RaceResultType::Won);
    GameEngine::StatsTracking().SetStat(Data_Gameplay::StatsTracking().DriftTime(), 10);  // 100 cash
    points += versus->leagues[0]->pointsPerPosition[0];
    const auto results = [finished](Row<DServerCall>, int) {
      RaceSettlement::SendCash(100, engine::Then([finished](auto, int) { finished(); }));
    };
    const auto host = engine::SceneObject::Create("host")->Add<Timers>();
    host->StartRoutine(versus->SetRaceFinishedAsync(true, false, engine::Then(results)));
  }
  void ExpectEachOnce() const {
    const Value all = AnswerTo(Calls().sessionWhoAmI(), {1});
    EXPECT_EQ(all["items"]["c_Cash"].AsLong(), 100 * races);
    EXPECT_EQ(int(all["pendingCases"].Count()), races);
    EXPECT_EQ(all["versus"]["Versus_4p"]["score"].AsLong(), points);
  }
};

// The game is killed some frames after the finish. Missions count the wins, and their points.
TEST_F(RaceSettled, WhatARaceHasWonArrivesOnceWheneverTheGameIsEnded) {
  Begin();
  AnswerTo(Calls().missionsAdd(),
      {Value::Map{{"1", Value::Map{{"missionID", "VersusMission_02"}, {"difficulty", 1'000'000}}},
          {"2", Value::Map{{"missionID", "VersusMission_01"}, {"difficulty", 1'000'000}}}}});
  missions().ParseMissionsData(Calls().missionsAdd(), ErrorCode::SUCCESS);
  for (bool isOver = false; !isOver;) {
    SCOPED_TRACE(std::to_string(races) + " frames after the finish");
    std::optional<RaceBench> bench(std::in_place);
    Win(*bench, [&] { isOver = true; });
    for (int frame = 0; frame <= 2 * (races - 1); ++frame) {
      world::Frames();
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    AsKilled([&] {
      bench.reset();
      engine::Reset();
    });

    EXPECT_EQ(Ask([](const auto& answer) { Storage::User().InitUserAndServer(answer); }), ErrorCode::SUCCESS);
    ComeHome();
    ExpectEachOnce();
    EXPECT_EQ(missions().GetMissions()[0]->Progress(), races);
    EXPECT_EQ(missions().GetMissions()[1]->Progress(), points);
  }
  EXPECT_GT(races, 3);
}

// The game is killed as it tells of a race; the next one is driven on another server, and won there.
TEST_F(RaceSettled, WhatEachServerHasToHearWaitsUntilThePlayerIsBack) {
  server::GameServer servers[2];
  struct {
    int races, points;
  } won[2]{};
  for (int i = 0; i < 2; ++i) servers[i].Start(0, engine::Files::DataFolder() + "/server" + std::to_string(i));
  for (const int at : {0, 1, 0, 1}) {
    SCOPED_TRACE(at);
    Storage::ServerSettings().SetServerURL(servers[at].Address());
    Begin();
    races = won[at].races;
    points = won[at].points;
    ComeHome();
    if (races) ExpectEachOnce();
    std::optional<RaceBench> bench(std::in_place);
    Win(*bench, [] {});
    EXPECT_TRUE(world::Await([] { return !Calls().raceEnd()->CanStartCall(); }));
    won[at] = {races, points};
    bench.reset();
    engine::Reset();
  }
}

// Somebody wins the race that a mission asks for, while they race on another device, too; or the game is killed before or after its
// server has heard of the race, and they play on another server first.
TEST_F(RaceSettled, WhatItDidForMissionsCountsWhateverComesBetween) {
  enum Between { Device2, Kill, KillAndServer2, AnswerKillAndServer2 };
  for (const Between between : {Device2, Kill, KillAndServer2, AnswerKillAndServer2}) {
    SCOPED_TRACE(between);
    engine::Reset();
    server::GameServer server, another;
    server.Start(0, engine::Files::DataFolder() + "/server" + std::to_string(between));
    another.Start(0, engine::Files::DataFolder() + "/another" + std::to_string(between));
    Storage::ServerSettings().SetServerURL(server.Address());
    Begin();
    EXPECT_EQ(Ask([](auto answer) { SocialLogin::LoginSocial(SocialNetworkID::Facebook, false, answer); }), ErrorCode::SUCCESS);
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();
    AnswerTo(Calls().missionsAdd(),
        {Value::Map{
            {"1", Value::Map{{"missionID", "WildcardMission_01"}}}, {"2", Value::Map{{"missionID", "ChallengeMission_04"}}}}});
    missions().ParseMissionsData(Calls().missionsAdd(), ErrorCode::SUCCESS);
    const auto mission = missions().GetMissions()[0], other = missions().GetMissions()[1];

    RaceBench bench;
    bench.AddPlayer("civic")->FinishPosition = 0;
    const Row<DMission> mode = mission->Mission();
    mode->SetMissionParameters(mission);
    Storage::User().ProgressData().currentMission = mission;
    mode->race->SetAsCurrentRace();
    mode->SelectCar(Storage::User().GarageData().GetTypeOfCarFromGarage(Data_Cars::car().civic(), false));
    EXPECT_EQ(Ask([&](auto answer) { mode->StartRace(answer); }), ErrorCode::SUCCESS);
    Device elsewhere(server, "another");
    if (between == Device2) {
      elsewhere.Begin();
      elsewhere.Call("sessionFacebookLogin", Value::Map{{"token", PracticeProof("Facebook")}});
      elsewhere.Call("raceStart", Value::Map{{"raceType", "Race"}, {"carID", "OVERRIDE CAR"}, {"raceLevel", "Level"}});
      EXPECT_EQ(elsewhere.error, ErrorCode::SUCCESS);
    }
    LevelGoalCheck::SetGoalParams(mode->race);
    LevelGoalCheck::ReachedNode("", 1);
    LevelGoalCheck::SetLastRaceResult(ENUM_RaceResultType::Won);
    GameEngine::StatsTracking().SetStat(Data_Gameplay::StatsTracking().DriftTime(), 10);  // it pays
    other->SetProgress(other->Required());
    bench.level->StartRoutine(mode->SetRaceFinishedAsync(true, false, {}));
    EXPECT_TRUE(world::Await([] { return !Calls().raceEnd()->CanStartCall(); }));
    if (between == Device2 || between == AnswerKillAndServer2) {
      EXPECT_TRUE(world::Await([] { return Calls().raceEnd()->CanStartCall(); }));
      EXPECT_EQ(mission->IsComplete(), between != Device2);
    }
    if (between == Device2) {
      EXPECT_EQ(Ask([](auto answer) { Storage::User().ConfirmDeviceActive(answer); }), ErrorCode::SUCCESS);
    } else {
      for (const auto* next : {&another, &server}) {
        if (between == Kill && next == &another) continue;
        engine::Reset();
        Storage::ServerSettings().SetServerURL(next->Address());
        Begin();
      }
    }
    ComeHome();
    EXPECT_TRUE(missions().GetMissions()[0]->IsComplete());
    EXPECT_GT(missions().GetMissions()[0]->GetCardsAmount(), 0) << "it pays cards of the car that won it";
    EXPECT_TRUE(missions().GetMissions()[1]->IsComplete());
  }
}

// The game is killed as it tells of a run that missions count.
TEST_F(RaceSettled, WhatADailyRunDidForMissionsGoesWithItsResult) {
  Begin();
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();
  AnswerTo(Calls().missionsAdd(), {Value::Map{{"1", Value::Map{{"missionID", "ChallengeMission_30"}}}}});
  missions().ParseMissionsData(Calls().missionsAdd(), ErrorCode::SUCCESS);
  RaceBench bench;
  bench.AddPlayer("civic");
  const Row<DChallenge> mode = Data_Gameplay::Challenges().Daily_Distance();
  const Row<DRace> race = mode->races[0];
  race->SetAsCurrentRace();
  mode->SelectCar(Storage::User().GarageData().GetTypeOfCarFromGarage(Data_Cars::car().civic(), false));
  EXPECT_EQ(Ask([&](auto answer) { mode->StartRace(answer); }), ErrorCode::SUCCESS);
  LevelGoalCheck::SetGoalParams(race);
  for (int i = 0; i < 2; ++i) LevelGoalCheck::RegisterCheckpoint();
  bench.level->StartRoutine(mode->SetRaceFinishedAsync(true, false, {}));
  EXPECT_TRUE(world::Await([] { return !Calls().raceEnd_Daily()->CanStartCall(); }));
  engine::Reset();
  Begin();
  ComeHome();
  EXPECT_EQ(missions().GetMissions()[0]->Progress(), 2);
}

// The server has done what it was told, but the game doesn't hear of it, and the player starts the next race at once.
TEST_F(RaceSettled, WhatGotNoAnswerIsToldBeforeTheNextRaceStarts) {
  std::mutex mutex;
  std::string lost;  // the call to which that happens, once
  const auto harm = [&](const httplib::Request& asked, const std::string& answer, httplib::Response& reply) {
    std::lock_guard lock(mutex);
    if (lost.empty() || !asked.path.ends_with("/" + lost)) return reply.set_content(answer, WireFormat::contentType);
    lost = "";
    reply.status = 503;
  };
  BadLine line(engine::Files::DataFolder() + "/server", 100, harm);
  Storage::ServerSettings().SetServerURL(line.Address());
  Begin();
  for (const char* call : {"raceEnd", "caseSetPending", "profileUpdateInventory"}) {
    SCOPED_TRACE(call);
    RaceBench bench;
    bool isOver = false;
    {
      std::lock_guard lock(mutex);
      lost = call;
    }
    Win(bench, [&] { isOver = true; });
    EXPECT_TRUE(world::Await([&] { return isOver; }));
    world::Finish(RaceSettlement::Settle());
    EXPECT_TRUE(RaceSettlement::IsSettled());
    ExpectEachOnce();
  }

  // A server that never takes a result keeps nobody from racing.
  const Value untold = Value::Map{{"user", Storage::User().UserID()}, {"call", "raceEnd"},
      {"results", Value::Map{{"raceID", "gone"}, {"won", 1}}}, {"step", 0}, {"cash", 5}};
  Storage::Set("raceSettlement", engine::WriteJson(untold));
  for (int tries = 1; tries <= 6; ++tries) {
    {
      std::lock_guard lock(mutex);
      lost = "raceEnd";
    }
    EXPECT_FALSE(RaceSettlement::IsSettled()) << tries;
    world::Finish(RaceSettlement::Settle());
  }
  EXPECT_TRUE(RaceSettlement::IsSettled());

  // What another server has to hear waits until the player is there again.
  Value elsewhere = untold;
  elsewhere.Set("server", "http://elsewhere/call/");
  Storage::Set("raceSettlement", engine::WriteJson(elsewhere));
  RaceSettlement::Complete();
  EXPECT_TRUE(RaceSettlement::IsSettled());
  EXPECT_EQ(Storage::Get("raceSettlement", ""), engine::WriteJson(elsewhere));

  // Nor does one whose last receipt can't be read.
  Ask([](const auto& answer) {
    Calls().sessionKeepAlive()->Call(Value::Map{{"data", Value::Map{{"raceSettlement", "damaged"}}}}, answer);
  });
  Storage::Set("raceSettlement", engine::WriteJson(untold));
  EXPECT_TRUE(world::Finish(RaceSettlement::Settle()));
}
