// A race that completes a mission counts once, whatever happens before the server has answered.
#include "engine/storage/Files.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/LocalAccountProof.h"
#include "game/race/modes/DMission.h"
#include "game/services/SocialLogin.h"
#include "tests/profile/RaceSettled.h"
#include "tests/server/Device.h"

// ---- a race that is a mission

// A player with a linked account, on one of two servers. The first mission is to win a race, the second one to drift.
struct PlayerWithMissions : RaceSettled {
  server::GameServer server, otherServer;

  PlayerWithMissions() {
    server.Start(0, engine::Files::DataFolder() + "/server");
    otherServer.Start(0, engine::Files::DataFolder() + "/otherServer");
    PlayOn(server.Address());
    AwaitSuccess([](auto answer) { SocialLogin::LoginSocial(SocialNetworkID::Facebook, answer); });
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();
    TakeMissions({"WildcardMission_01", "ChallengeMission_04"});
  }
  static UserMissionsData::Mission RaceMission() { return MissionsData().GetMissions()[0]; }
  static UserMissionsData::Mission DriftMission() { return MissionsData().GetMissions()[1]; }
};

// The player has started the race of the first mission.
struct MissionSettled : PlayerWithMissions {
  RaceBench bench;

  MissionSettled() {
    const auto mission = RaceMission();
    const Row<DMission> mode = mission->Mission();
    bench.AddPlayer("civic")->FinishPosition = 0;  // the first place
    mode->SetMissionParameters(mission);
    Storage::User().ProgressData().currentMission = mission;
    mode->race->SetAsCurrentRace();
    mode->SelectCar(OwnCar());
    AwaitSuccess([&](auto answer) { mode->StartRace(answer); });
  }
  // Wins the race, with enough drifting for the second mission. Returns once the game has begun to send the results, before the
  // server answers.
  void Win() {
    const Row<DMission> mode = RaceMission()->Mission();
    FinishFirst(mode->race);
    DriftMission()->SetProgress(DriftMission()->Required());
    bench.level->StartRoutine(mode->SetRaceFinishedAsync(/*didWin=*/true, /*firstTimeComplete=*/false, {}));
    EXPECT_TRUE(world::Await([] { return IsCallRunning(Calls().raceEnd()); }));
  }
  static void AwaitResultsAnswered() {
    EXPECT_TRUE(world::Await([] { return !IsCallRunning(Calls().raceEnd()); }));
  }
  // The same player signs in on another device, which becomes the active one, and starts a race there.
  void RaceOnOtherDevice() {
    Device device(server, "another");
    device.Begin();
    device.Call("sessionFacebookLogin", Value::Map{{"token", LocalAccountProof("Facebook")}});
    device.StartRace();
    EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  }
  static void RestartOn(const server::GameServer& chosen) {
    engine::Reset();
    PlayOn(chosen.Address());
  }
  static void ExpectMissionsComplete() {
    ComeHome();
    EXPECT_TRUE(RaceMission()->IsComplete());
    EXPECT_GT(RaceMission()->GetCardsAmount(), 0) << "the mission pays no cards of the car that won it";
    EXPECT_TRUE(DriftMission()->IsComplete());
  }
};

TEST_F(MissionSettled, CountsAfterARaceOnAnotherDevice) {
  RaceOnOtherDevice();
  Win();
  AwaitResultsAnswered();
  EXPECT_FALSE(RaceMission()->IsComplete()) << "the result counts, although another device is the active one";
  AwaitSuccess([](auto answer) { Storage::User().ConfirmDeviceActive(answer); });
  ExpectMissionsComplete();
}

TEST_F(MissionSettled, CountsIfTheGameIsKilledWhileItSendsTheResults) {
  Win();
  RestartOn(server);
  ExpectMissionsComplete();
}

TEST_F(MissionSettled, CountsAfterAVisitToAnotherServer) {
  Win();
  RestartOn(otherServer);
  RestartOn(server);
  ExpectMissionsComplete();
}

TEST_F(MissionSettled, CountsAfterAVisitToAnotherServerIfTheResultsWereAnswered) {
  Win();
  AwaitResultsAnswered();
  EXPECT_TRUE(RaceMission()->IsComplete());
  RestartOn(otherServer);
  RestartOn(server);
  ExpectMissionsComplete();
}

// ---- a daily run that counts for a mission

// The mission is to pass checkpoints. The game is killed while it sends the results of the run.
struct DailyRunSettled : RaceSettled {
  static constexpr int checkpoints = 2;  // passed in the run
  server::GameServer server;

  DailyRunSettled() {
    server.Start(0, engine::Files::DataFolder() + "/server");
    PlayOn(server.Address());
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();
    TakeMissions({"ChallengeMission_30"});
  }
  // daysLate: days that pass before the game sends the results
  void DriveAndRestart(int daysLate) {
    RaceBench bench;
    bench.AddPlayer("civic");
    const Row<DChallenge> mode = Data_Gameplay::Challenges().Daily_Distance();
    const Row<DRace> race = mode->races[0];
    race->SetAsCurrentRace();
    mode->SelectCar(OwnCar());
    AwaitSuccess([&](auto answer) { mode->StartRace(answer); });
    LevelGoalCheck::SetGoalParams(race);
    for (int i = 0; i < checkpoints; ++i) LevelGoalCheck::RegisterCheckpoint();

    constexpr int64_t day = 24 * 3600;  // s
    server.PassTime(daysLate * day);
    bench.level->StartRoutine(mode->SetRaceFinishedAsync(/*didWin=*/true, /*firstTimeComplete=*/false, {}));
    EXPECT_TRUE(world::Await([] { return IsCallRunning(Calls().raceEnd_Daily()); }));

    engine::Reset();
    PlayOn(server.Address());
    ComeHome();
  }
};

TEST_F(DailyRunSettled, CountsForItsMission) {
  DriveAndRestart(/*daysLate=*/0);
  EXPECT_EQ(MissionsData().GetMissions()[0]->Progress(), checkpoints);
}

TEST_F(DailyRunSettled, DoesNotCountIfTheServerRefusesALateResult) {
  DriveAndRestart(/*daysLate=*/2);
  EXPECT_EQ(MissionsData().GetMissions()[0]->Progress(), 0);
}
