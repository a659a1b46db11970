// The actions that count for a mission, and how its progress reaches the server.
#include <functional>
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/profile/UserGarageData.h"
#include "game/race/session/LevelGoalCheck.h"
#include "tests/profile/Missions.h"
#include "tests/toolkit/framework/PopupsOnly.h"

// ---- synchronisation with the server

// The player has to take down several cars from behind, and has taken down one.
struct MissionProgress : Missions {
  static constexpr const char* rearTakedowns = "ChallengeMission_36";

  MissionProgress() { Receive(BoardWithProgress(1)); }
  static Value BoardWithProgress(int takedowns) { return Board({{0, rearTakedowns, {{"points", takedowns}}}}); }
  // Sends the mission's progress.
  //   answered     the progress that the server answers
  //   duringCall   called before the answer arrives
  void SendProgress(
      int answered, const std::function<void()>& duringCall = [] {}) {
    const Value updates = Value::Map{{"1", Value::Map{{"points", answered}}}};
    Answer("sessionKeepAlive", Value::Map{{"missionsPoints", Value::Map{{"updates", updates}}}});
    AwaitSuccess([&](auto callback) {
      User().ProgressData().SendMiscDataIfRequired(callback);
      duringCall();
    });
  }
};

TEST_F(MissionProgress, MadeDuringACallIsKept) {
  InSlot(0)->SetProgress(2);
  SendProgress(/*answered=*/2, [] { InSlot(0)->SetProgress(3); });
  EXPECT_EQ(InSlot(0)->Progress(), 3);
  EXPECT_EQ(InSlot(0)->ServerProgress(), 2);
}

TEST_F(MissionProgress, ThatWasNotSentIsKeptInTheNextSession) {
  InSlot(0)->SetProgress(3);
  StartWith(BoardWithProgress(2));
  EXPECT_EQ(InSlot(0)->Progress(), 3);
}

TEST_F(MissionProgress, IsUnseenAgainIfTheServerKnowsOfNone) {
  InSlot(0)->SetProgress(3);
  InSlot(0)->SetProgressAsSeen();
  StartWith(BoardWithProgress(0));
  EXPECT_EQ(InSlot(0)->Progress(), 3);
  EXPECT_EQ(InSlot(0)->LastSeenProgress(), 0);
}

TEST_F(MissionProgress, IsReplacedByWhatTheServerAnswers) {
  InSlot(0)->SetProgress(3);
  SendProgress(/*answered=*/2);
  EXPECT_EQ(InSlot(0)->Progress(), 2);
}

TEST_F(MissionProgress, IsSentWhenThisDeviceTakesOver) {
  InSlot(0)->SetProgress(2);
  AwaitSuccess([](auto callback) { User().ConfirmDeviceActive(callback); });
  EXPECT_EQ(Sent("sessionActive")["missionsPoints"]["1"]["points"].AsInt(), 2)
      << "the progress wasn't sent before the answer replaced it";
}

// The server assigns a mission while the player makes progress. It is the same mission only if the seed is the same, too.
TEST_F(MissionProgress, IsNotInheritedByTheNextMission) {
  const struct {
    const char* nextMission;
    int seed;
    int progress;  // after the next mission has arrived
  } cases[] = {
      {.nextMission = rearTakedowns, .seed = 5, .progress = 2},
      {.nextMission = rearTakedowns, .seed = 6, .progress = 0},
      {.nextMission = "ChallengeMission_29", .seed = 5, .progress = 0},
  };
  for (auto& [nextMission, seed, progress] : cases) {
    Receive(Board({{0, rearTakedowns, {{"seed", 5}}}}));
    Answer("missionsGet", Board({{0, nextMission, {{"seed", seed}}}}));
    AwaitSuccess([](auto callback) {
      MissionsData().UpdateMissions(callback, {.forceRefresh = true});
      InSlot(0)->SetProgress(2);
    });
    EXPECT_EQ(InSlot(0)->Progress(), progress) << nextMission << ", seed " << seed;
  }
}

// ---- drives that count

// A mission to drive 4000 m in a single run with at most 30 % damage.
struct MissionWithDamageLimit : Missions {
  // Gives the player the mission without any progress. restriction: which cars it allows
  void StartMission(const Value::Map& restriction = {}) {
    Receive(Board({{0, "ChallengeMission_29"}}));  // the game would keep the progress if it received the same mission again
    Receive(Board({{0, "ChallengeMission_12", restriction}}));
  }
  // Reports a drive of 5000 m in a civic. Returns true if that completes the mission. damage: in percent
  static bool CompleteByDrive(float damage) {
    MissionsData().IncrementMissionProgress(Goal::DistanceDriven, 5000,
        {.GameMode = Data_Gameplay::Challenges().Daily_Distance(), .Car = Data_Cars::car().civic(), .DamageReceived = damage});
    return InSlot(0)->IsComplete();
  }
};

TEST_F(MissionWithDamageLimit, CountsDrivesWithLittleDamage) {
  StartMission();
  EXPECT_FALSE(CompleteByDrive(/*damage=*/31));
  EXPECT_TRUE(CompleteByDrive(/*damage=*/29));
}

TEST_F(MissionWithDamageLimit, CountsDrivesInPermittedCars) {
  const struct {
    Value::Map restriction;
    bool permitsCivic;
  } cases[] = {
      {.restriction = {{"carName", "civic"}}, .permitsCivic = true},
      {.restriction = {{"carName", "escort"}}, .permitsCivic = false},
      {.restriction = {{"carType", "Muscle"}}, .permitsCivic = false},
      {.restriction = {{"carTier", "Tier5"}}, .permitsCivic = false},
  };
  for (auto& [restriction, permitsCivic] : cases) {
    SCOPED_TRACE(engine::WriteJson(restriction));
    StartMission(restriction);
    EXPECT_EQ(CompleteByDrive(/*damage=*/0), permitsCivic);
    StartMission(restriction);
    MissionsData().LoadLocalCache();
    EXPECT_EQ(CompleteByDrive(/*damage=*/0), permitsCivic) << "after a restart";
  }
}

TEST_F(MissionWithDamageLimit, IsCompletedDuringTheDrive) {
  MakePopupsOnly();
  DRace run;
  run.isEndless = true;
  run.gameMode = Data_Gameplay::Challenges().Daily_Distance();
  User().ProgressData().currentRace = &run;
  const auto isCompletedWithDamage = [&](float damage) {
    StartMission();
    LevelGoalCheck::SetGoalParams(&run);
    LevelGoalCheck::AddPlayerDamage(damage);
    LevelGoalCheck::SetDistance(3990);
    EXPECT_FALSE(InSlot(0)->IsComplete()) << "10 m are missing";
    LevelGoalCheck::SetDistance(4010);
    return InSlot(0)->IsComplete();
  };
  EXPECT_TRUE(isCompletedWithDamage(29));
  EXPECT_FALSE(isCompletedWithDamage(31));
}

TEST_F(Missions, GoalsForASingleDriveDoNotAddUp) {
  Receive(Board({{0, "ChallengeMission_29"}}));
  const Mission mission = InSlot(0);
  const auto isCompletedByDrive = [&](float shareOfDistance) {
    MissionsData().IncrementMissionProgress(Goal::DistanceDriven, shareOfDistance * float(mission->Required()),
        {.GameMode = Data_Gameplay::Challenges().Daily_Distance(), .Car = Data_Cars::car().civic()});
    return mission->IsComplete();
  };
  EXPECT_FALSE(isCompletedByDrive(.6f));
  EXPECT_FALSE(isCompletedByDrive(.6f));
  EXPECT_TRUE(isCompletedByDrive(1));
}

// ---- changes to cars that count

TEST_F(Missions, UpgradingACarCompletesAnUpgradeMission) {
  Receive(Board({{0, "UpgradeMission_01"}}));
  const auto civic = User().GarageData().GetCar("g1");
  Answer("carUpgrade", R"({"carDetails": {"name": "civic", "upgrade": 1000}})");
  AwaitSuccess([&](auto callback) { civic->UpgradeCarCashAndCards(/*level=*/0, callback); });
  EXPECT_TRUE(InSlot(0)->IsComplete());
  MissionsData().LoadLocalCache();
  EXPECT_EQ(InSlot(0)->LastCarUsed(), civic) << "the mission has forgotten the car whose cards it pays";
}

TEST_F(Missions, OnlyAChangedPartCompletesACustomisingMission) {
  Receive(Board({{0, "CustomizeMission_01"}}));
  const auto civic = User().GarageData().GetCar("g1");
  std::vector<Row<DPart>> fitted, notFitted;
  for (const Row<DPart> part : DPart::GetPartsForCar(civic->DCar()))
    if (civic->IsPartOwned(part)) (civic->IsPartInstalled(part) ? fitted : notFitted).push_back(part);

  civic->SetPart(DPart::GetNonePart(DPart::ePartType::Decal), nullptr);
  EXPECT_FALSE(InSlot(0)->IsComplete()) << "removing a decal that wasn't there counts as a change";
  civic->SetPart(fitted.at(0), nullptr);
  EXPECT_FALSE(InSlot(0)->IsComplete()) << "fitting the same part again counts as a change";
  civic->SetPart(notFitted.at(0), nullptr);
  EXPECT_TRUE(InSlot(0)->IsComplete());
}
