// The rewards of a race reach the server exactly once, even if the game is killed or loses the connection.
#include <array>
#include <optional>
#include <random>
#include "engine/storage/Files.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/LocalAccountProof.h"
#include "game/profile/server/ServerSettings.h"
#include "game/race/modes/DMission.h"
#include "game/race/modes/RaceSettlement.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/services/SocialLogin.h"
#include "tests/EndAsIfKilled.h"
#include "tests/ServerAnswers.h"
#include "tests/player/UnreliableConnection.h"
#include "tests/race/RaceBench.h"
#include "tests/server/Device.h"

using engine::Value;

// A player with the game's own server. Each race wins a case, cash and points.
struct RaceSettled : testing::Test {
  const world::CapturedLog logged;
  int races = 0, points = 0;

  static auto& Calls() { return Data_Common::ServerCalls(); }  // different after each restart of the game
  static UserMissionsData& missions() { return Storage::User().MissionsData(); }
  static void Begin() {
    AwaitAnswer([](const auto& answer) { Storage::User().InitUserAndServer(answer); });
    if (Storage::User().IsLoggedIn()) return;
    AwaitAnswer([](const auto& answer) { Storage::User().LoginGuest(answer, {.age = 30, .didConsentToGDPR = true}); });
    EXPECT_EQ(AwaitAnswer(
                  [](const auto& answer) { Storage::User().GarageData().AddMissingDefaultCar(Data_Cars::car().civic(), answer); }),
        ErrorCode::SUCCESS);
  }
  static void ComeHome() {
    RaceSettlement::Complete();
    EXPECT_TRUE(world::Await([] { return !RaceSettlement::IsSending() && Calls().sessionWhoAmI()->CanStartCall(); }));
  }
  static engine::Shared<UserCarData> OwnCar() {
    return Storage::User().GarageData().GetTypeOfCarFromGarage(Data_Cars::car().civic(), LoanedCars::Exclude);
  }
  static std::string StartRace() {  // returns the race's id
    const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
    const Row<DRace> race = versus->leagues[0]->races[0];
    const Value id = AnswerTo(Calls().raceGetOpponents_Versus(), {race->id, versus->id, OwnCar()->GUID()})["raceID"];
    AnswerTo(Calls().raceStart_Versus(), {id, OwnCar()->GUID(), race->LevelName(), 4});
    return id.AsText();
  }
  void Count() {
    ++races;
    points += Data_Gameplay::Versus().Versus_4p()->GetLeagueByScore(points)->pointsPerPosition[0];
  }
  // Wins a race, and reports it as the results screen does. finished: called when the player could leave that screen.
  void Win(RaceBench& bench, const std::function<void()>& finished, std::string id = "") {
    Count();
    bench.AddPlayer("civic")->FinishPosition = 0;
    if (id.empty()) id = StartRace();
    const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
    const Row<DRace> race = versus->leagues[0]->races[0];
    versus->SetAsCurrent(race);
    Storage::User().ProgressData().currentRace = race;
    Storage::User().ProgressData().currentRaceServerID = id;
    LevelGoalCheck::SetGoalParams(race);
    LevelGoalCheck::ReachedNode("", 1);
    LevelGoalCheck::SetLastRaceResult(ENUM_RaceResultType::Won);
    GameEngine::StatsTracking().SetStat(Data_Gameplay::StatsTracking().DriftTime(), 10);  // 100 cash
    const auto results = [finished](Row<DServerCall>, int) {
      RaceSettlement::SendCash(100, engine::Then([finished](auto, int) { finished(); }));
    };
    const auto host = engine::SceneObject::Create("host")->Add<Timers>();
    host->StartRoutine(versus->SetRaceFinishedAsync(true, false, engine::Then(results)));
  }
  static void TakeMissions(const std::vector<std::string>& ids) {
    Value::Map slots;
    for (size_t i = 0; i < ids.size(); ++i) slots[std::to_string(i + 1)] = Value::Map{{"missionID", ids[i]}};
    AnswerTo(Calls().missionsAdd(), {slots});
    missions().ParseMissionsData(Calls().missionsAdd(), ErrorCode::SUCCESS);
  }
  static void TakeVersusMissions() {  // one for wins, one for points
    Value all;
    for (const char* id : {"VersusMission_02", "VersusMission_01"}) {
      const MissionData made(int(all.Count()), DMission::GetMission(id), -1, 1);
      all.Set(
          std::to_string(all.Count() + 1), Value::Map{{"missionID", id}, {"required", made.Required()}, {"difficulty", 1'000'000}});
    }
    AnswerTo(Calls().missionsAdd(), {all});
    missions().ParseMissionsData(Calls().missionsAdd(), ErrorCode::SUCCESS);
  }
  static void ExpectCounted(size_t mission, int by) {
    const auto& taken = missions().GetMissions()[mission];
    EXPECT_EQ(taken->Progress(), std::min(by, taken->Required()));
  }
  void ExpectAllRewardsOnce() const {
    const Value all = AnswerTo(Calls().sessionWhoAmI(), {1});
    EXPECT_EQ(all["items"]["c_Cash"].AsLong(), 100 * races);
    EXPECT_EQ(int(all["pendingCases"].Count()), races);
    EXPECT_EQ(all["versus"]["Versus_4p"]["score"].AsLong(), points);
  }
};

// The game is killed some frames after the finish. Missions count the wins and the points.
TEST_F(RaceSettled, RewardsArriveOnceWheneverTheGameIsKilled) {
  Begin();
  TakeVersusMissions();
  bool isOver = false;
  while (!isOver) {
    SCOPED_TRACE(std::to_string(races) + " frames after the finish");
    std::optional<RaceBench> bench(std::in_place);
    Win(*bench, [&] { isOver = true; });
    for (int frame = 0; frame <= 2 * (races - 1); ++frame) {
      world::Frames();
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    EndAsIfKilled([&] {
      bench.reset();
      engine::Reset();
    });

    EXPECT_EQ(AwaitAnswer([](const auto& answer) { Storage::User().InitUserAndServer(answer); }), ErrorCode::SUCCESS);
    ComeHome();
    ExpectAllRewardsOnce();
    ExpectCounted(0, races);
    ExpectCounted(1, points);
  }
  EXPECT_GT(races, 3);
}

// The game is killed while it sends the results of a race. The next race takes place on another server.
TEST_F(RaceSettled, ResultsWaitUntilThePlayerReturnsToTheirServer) {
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
    if (races) ExpectAllRewardsOnce();
    std::optional<RaceBench> bench(std::in_place);
    Win(*bench, [] {});
    EXPECT_TRUE(world::Await([] { return !Calls().raceEnd()->CanStartCall(); }));
    won[at] = {races, points};
    bench.reset();
    engine::Reset();
  }
}

// The player wins the race of a mission. Meanwhile, the same player races on another device; or the game is killed before or after
// the server has received the results, and the player uses another server first.
struct MissionSettled : RaceSettled {
  server::GameServer server, otherServer;

  MissionSettled() {
    server.Start(0, engine::Files::DataFolder() + "/server");
    otherServer.Start(0, engine::Files::DataFolder() + "/otherServer");
    PlayOn(server);
    EXPECT_EQ(AwaitAnswer([](auto answer) { SocialLogin::LoginSocial(SocialNetworkID::Facebook, answer); }), ErrorCode::SUCCESS);
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();
    // The second mission is for drifting, and completed during the race of the first one.
    TakeMissions({"WildcardMission_01", "ChallengeMission_04"});
  }
  static void PlayOn(const server::GameServer& chosen) {
    Storage::ServerSettings().SetServerURL(chosen.Address());
    Begin();
  }
  static void RestartOn(const server::GameServer& chosen) {
    engine::Reset();
    PlayOn(chosen);
  }
  static void StartMission(RaceBench& bench) {
    const auto mission = missions().GetMissions()[0];
    const Row<DMission> mode = mission->Mission();
    bench.AddPlayer("civic")->FinishPosition = 0;
    mode->SetMissionParameters(mission);
    Storage::User().ProgressData().currentMission = mission;
    mode->race->SetAsCurrentRace();
    mode->SelectCar(OwnCar());
    EXPECT_EQ(AwaitAnswer([&](auto answer) { mode->StartRace(answer); }), ErrorCode::SUCCESS);
  }
  // Wins the race, and returns once the game has begun to send the results.
  static void WinMission(RaceBench& bench) {
    const Row<DMission> mode = missions().GetMissions()[0]->Mission();
    LevelGoalCheck::SetGoalParams(mode->race);
    LevelGoalCheck::ReachedNode("", 1);
    LevelGoalCheck::SetLastRaceResult(ENUM_RaceResultType::Won);
    GameEngine::StatsTracking().SetStat(Data_Gameplay::StatsTracking().DriftTime(), 10);  // so that the race pays cash
    const auto driftMission = missions().GetMissions()[1];
    driftMission->SetProgress(driftMission->Required());
    bench.level->StartRoutine(mode->SetRaceFinishedAsync(true, false, {}));
    EXPECT_TRUE(world::Await([] { return !Calls().raceEnd()->CanStartCall(); }));
  }
  static void AwaitResultsAnswered() {
    EXPECT_TRUE(world::Await([] { return Calls().raceEnd()->CanStartCall(); }));
  }
  static void ExpectMissionsComplete() {
    ComeHome();
    EXPECT_TRUE(missions().GetMissions()[0]->IsComplete());
    EXPECT_GT(missions().GetMissions()[0]->GetCardsAmount(), 0) << "the mission pays no cards of the car that won it";
    EXPECT_TRUE(missions().GetMissions()[1]->IsComplete());
  }
};

TEST_F(MissionSettled, CountsAfterARaceOnAnotherDevice) {
  RaceBench bench;
  StartMission(bench);
  Device otherDevice(server, "another");
  otherDevice.Begin();
  otherDevice.Call("sessionFacebookLogin", Value::Map{{"token", LocalAccountProof("Facebook")}});
  otherDevice.Call("raceStart", Value::Map{{"raceType", "Race"}, {"carID", "OVERRIDE CAR"}, {"raceLevel", "Level"}});
  EXPECT_EQ(otherDevice.error, ErrorCode::SUCCESS);
  WinMission(bench);
  AwaitResultsAnswered();
  EXPECT_FALSE(missions().GetMissions()[0]->IsComplete()) << "the other device is the active one";
  EXPECT_EQ(AwaitAnswer([](auto answer) { Storage::User().ConfirmDeviceActive(answer); }), ErrorCode::SUCCESS);
  ExpectMissionsComplete();
}

TEST_F(MissionSettled, CountsIfTheGameIsKilledWhileItSendsTheResults) {
  RaceBench bench;
  StartMission(bench);
  WinMission(bench);
  RestartOn(server);
  ExpectMissionsComplete();
}

TEST_F(MissionSettled, CountsAfterAVisitToAnotherServer) {
  RaceBench bench;
  StartMission(bench);
  WinMission(bench);
  RestartOn(otherServer);
  RestartOn(server);
  ExpectMissionsComplete();
}

TEST_F(MissionSettled, CountsAfterAVisitToAnotherServerIfTheResultsWereAnswered) {
  RaceBench bench;
  StartMission(bench);
  WinMission(bench);
  AwaitResultsAnswered();
  EXPECT_TRUE(missions().GetMissions()[0]->IsComplete());
  RestartOn(otherServer);
  RestartOn(server);
  ExpectMissionsComplete();
}

// The game is killed while it sends the results of daily runs, which count for a mission. The server refuses a run that arrives a
// day late.
TEST_F(RaceSettled, MissionsCountADailyRunOnceTheServerAcceptsIt) {
  server::GameServer server;
  server.Start(0, engine::Files::DataFolder() + "/server");
  const auto start = [&] {
    Storage::ServerSettings().SetServerURL(server.Address());
    Begin();
  };
  start();
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();
  TakeMissions({"ChallengeMission_30"});
  for (const bool isLate : {true, false}) {
    RaceBench bench;
    bench.AddPlayer("civic");
    const Row<DChallenge> mode = Data_Gameplay::Challenges().Daily_Distance();
    const Row<DRace> race = mode->races[0];
    race->SetAsCurrentRace();
    mode->SelectCar(OwnCar());
    EXPECT_EQ(AwaitAnswer([&](auto answer) { mode->StartRace(answer); }), ErrorCode::SUCCESS);
    LevelGoalCheck::SetGoalParams(race);
    for (int i = 0; i < 2; ++i) LevelGoalCheck::RegisterCheckpoint();
    if (isLate) server.PassTime(2 * 86400);
    bench.level->StartRoutine(mode->SetRaceFinishedAsync(true, false, {}));
    EXPECT_TRUE(world::Await([] { return !Calls().raceEnd_Daily()->CanStartCall(); }));
    engine::Reset();
    start();
    ComeHome();
    EXPECT_EQ(missions().GetMissions()[0]->Progress(), isLate ? 0 : 2);
  }
}

// The server has processed a call, but its answer is lost, or reports a failure.
struct RaceSettledWithLostAnswers : RaceSettled {
  enum class Damage { Lost, ReportsFailure };

  RaceSettledWithLostAnswers() {
    Storage::ServerSettings().SetServerURL(connection.Address());
    Begin();
  }
  void DamageNextAnswer(const std::string& call, Damage kind = Damage::Lost) {
    std::lock_guard lock(mutex);
    damagedCall = call;
    damage = kind;
  }
  // Returns the stored results of a race that the server doesn't know.
  static Value UnknownResults() {
    return Value::Map{{"user", Storage::User().UserID()}, {"call", "raceEnd"},
        {"results", Value::Map{{"raceID", "gone"}, {"won", 1}}}, {"step", 0}, {"cash", 5}};
  }

 private:
  void Answer(const httplib::Request& request, const std::string& answer, httplib::Response& response) {
    std::lock_guard lock(mutex);
    if (damagedCall.empty() || !request.path.ends_with("/" + damagedCall))
      return response.set_content(answer, WireFormat::contentType);
    damagedCall = "";
    if (damage == Damage::Lost) response.status = 503;
    else response.set_content(R"({"error": 0, "message": "out of order"})", WireFormat::contentType);
  }

  std::mutex mutex;
  std::string damagedCall;  // "": none
  Damage damage = Damage::Lost;
  UnreliableConnection connection{engine::Files::DataFolder() + "/server", 100,
      [this](auto& request, auto& answer, auto& response) { Answer(request, answer, response); }};
};

TEST_F(RaceSettledWithLostAnswers, RepeatsTheCallsBeforeTheNextRace) {
  for (const Damage kind : {Damage::Lost, Damage::ReportsFailure}) {
    for (const char* call : {"raceEnd", "caseSetPending", "profileUpdateInventory"}) {
      SCOPED_TRACE(testing::Message() << call << (kind == Damage::Lost ? ", answer lost" : ", failure reported"));
      RaceBench bench;
      bool isOver = false;
      DamageNextAnswer(call, kind);
      Win(bench, [&] { isOver = true; });
      EXPECT_TRUE(world::Await([&] { return isOver; }));
      EXPECT_TRUE(LevelGoalCheck::DidWinRace());
      world::Finish(RaceSettlement::Settle());
      EXPECT_TRUE(RaceSettlement::IsSettled());
      ExpectAllRewardsOnce();
    }
  }
}

TEST_F(RaceSettledWithLostAnswers, GivesUpResultsThatTheServerNeverAccepts) {
  Storage::Set("raceSettlement", engine::WriteJson(UnknownResults()));
  for (int attempt = 1; attempt <= 6; ++attempt) {
    DamageNextAnswer("raceEnd");
    EXPECT_FALSE(RaceSettlement::IsSettled()) << "attempt " << attempt;
    world::Finish(RaceSettlement::Settle());
  }
  EXPECT_TRUE(RaceSettlement::IsSettled()) << "no further race can start";
}

TEST_F(RaceSettledWithLostAnswers, KeepsResultsForAnotherServer) {
  Value results = UnknownResults();
  results.Set("server", "http://elsewhere/call/");
  Storage::Set("raceSettlement", engine::WriteJson(results));
  RaceSettlement::Complete();
  EXPECT_TRUE(RaceSettlement::IsSettled());
  EXPECT_EQ(Storage::Get("raceSettlement", ""), engine::WriteJson(results));
}

TEST_F(RaceSettledWithLostAnswers, AcceptsAnUnreadableReceiptOfTheLastRace) {
  AwaitAnswer([](const auto& answer) {
    Calls().sessionKeepAlive()->Call(Value::Map{{"data", Value::Map{{"raceSettlement", "damaged"}}}}, answer);
  });
  Storage::Set("raceSettlement", engine::WriteJson(UnknownResults()));
  EXPECT_TRUE(world::Finish(RaceSettlement::Settle()));
}

// A player uses three devices, and sometimes races on a friend's device while results are pending. The game is closed or killed at
// any time, and the connection loses answers.
struct RaceSettledAnywhere : RaceSettled {
  static constexpr int devices = 3;
  int racesElsewhere = 0;  // on the friend's device, where they don't count for missions
  std::mt19937 dice;
  std::atomic<int> percentLost = 0;
  std::atomic<uint32_t> asked = 0;
  const std::string home = engine::Files::DataFolder();
  UnreliableConnection line{
      home + "/server", 100, [this](const httplib::Request& call, const std::string& answer, httplib::Response& reply) {
        const bool isOfRace =
            std::ranges::any_of(std::array{"/raceEnd", "/caseSetPending", "/profileUpdateInventory", "/sessionWhoAmI"},
                [&](const char* name) { return call.path.ends_with(name); });
        if (isOfRace && int((++asked * 2654435761u >> 8) % 100) < percentLost) reply.status = 503;
        else reply.set_content(answer, WireFormat::contentType);
      }};
  Device another{[this] { return line.Port(); }, "a friend's"};

  bool Chance(int percent) { return int(dice() % 100) < percent; }
  void Play(int device) {
    engine::Files::SetDataFolder(home + "/device" + std::to_string(device));
    engine::Files::MakeFolder(engine::Files::DataFolder());
    Storage::ServerSettings().SetServerURL(line.Address());
    Begin();
  }
  static void Join(Device device) {  // all devices belong to the same player
    device.Begin();
    device.Call("sessionFacebookLogin", Value::Map{{"token", LocalAccountProof("Facebook")}});
    EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  }
  void JoinAll() {
    for (int device = 0; device < devices; ++device) {
      Play(device);
      Join(Device([this] { return line.Port(); }, Storage::ServerSettings().DeviceID()));
      engine::Reset();
    }
    Join(another);
  }
  void WinOnAnother() {
    const int lostBefore = percentLost.exchange(0);
    another.Call("sessionInit");
    const std::string car = another.Call("carGetAllDetails")["cars"].AsMap().begin()->first;
    const Value race =
        another.Call("raceGetOpponents", Value::Map{{"raceType", "Race"}, {"versusID", "Versus_4p"}, {"carID", car}})["raceID"];
    another.Call("raceStart", Value::Map{{"raceID", race}, {"carID", car}, {"raceLevel", "Level"}, {"opponents", nullptr}});
    another.Call("raceEnd", Value::Map{{"raceID", race}, {"won", 1}, {"carDamage", 0}, {"finishPosn", 1}});
    another.Call("caseSetPending", Value::Map{{"caseID", "Common"}, {"caseType", "Common"}, {"caseCategory", "instant"}});
    const std::string receipt = engine::WriteJson(Value::Map{{"race", race}, {"step", 3}});
    another.Call("profileUpdateInventory",
        Value::Map{{"items", Value::Map{{"c_Cash", 100}}}, {"data", Value::Map{{"raceSettlement", receipt}}}});
    EXPECT_EQ(another.error, ErrorCode::SUCCESS) << another.message;
    Count();
    ++racesElsewhere;
    percentLost = lostBefore;
  }
  void RaceOnce() {
    percentLost = Chance(50) ? 25 : 0;
    ComeHome();
    world::Finish(RaceSettlement::Settle());
    if (!RaceSettlement::IsSettled()) return;  // required before the next race
    const std::string race = StartRace();
    const bool isTakenOver = Chance(30);
    if (isTakenOver) WinOnAnother();
    std::optional<RaceBench> bench(std::in_place);
    bool isOver = false;
    Win(
        *bench, [&] { isOver = true; }, race);
    for (int frames = 2 + int(dice() % 30); frames > 0; --frames) {
      world::Frames();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    if (isTakenOver && Chance(50)) {
      EXPECT_EQ(AwaitAnswer([](auto answer) { Storage::User().ConfirmDeviceActive(answer); }), ErrorCode::SUCCESS);
      return;
    }
    if (!isTakenOver && Chance(40)) {
      EXPECT_TRUE(world::Await([&] { return isOver; }));
      if (Chance(50)) return;
    }
    percentLost = 0;
    const auto end = [&] {
      bench.reset();
      engine::Reset();
    };
    if (Chance(70)) EndAsIfKilled(end);
    else end();
    Play(int(dice() % devices));
  }
};

// VEXA_ROAD_SEED changes the course of events, VEXA_ROAD_RACES the number of races.
TEST_F(RaceSettledAnywhere, AddsUpInTheEnd) {
  const char *seed = getenv("VEXA_ROAD_SEED"), *wanted = getenv("VEXA_ROAD_RACES");
  dice.seed(seed ? uint32_t(std::atoi(seed)) : 3);
  JoinAll();
  Play(0);
  TakeVersusMissions();
  while (races < (wanted ? std::atoi(wanted) : 8) && !HasFailure()) RaceOnce();
  percentLost = 0;
  for (int device = 0; device < devices; ++device) {
    engine::Reset();
    Play(device);
    ComeHome();
  }
  ExpectAllRewardsOnce();
  ExpectCounted(0, races - racesElsewhere);
}
