// A race that completes a mission counts once, whatever happens before the server has answered.
#include "engine/storage/Files.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/LocalAccountProof.h"
#include "game/race/modes/DMission.h"
#include "game/services/SocialLogin.h"
#include "tests/profile/RaceSettled.h"
#include "tests/server/Device.h"

// The player has two missions. The first one is a race, in which the player drifts enough to complete the second one, too.
struct MissionSettled : RaceSettled {
  server::GameServer server, otherServer;

  MissionSettled() {
    server.Start(0, engine::Files::DataFolder() + "/server");
    otherServer.Start(0, engine::Files::DataFolder() + "/otherServer");
    PlayOn(server);
    EXPECT_EQ(AwaitAnswer([](auto answer) { SocialLogin::LoginSocial(SocialNetworkID::Facebook, answer); }), ErrorCode::SUCCESS);
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();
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
