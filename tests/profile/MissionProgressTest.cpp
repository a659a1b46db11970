// What counts for a mission, and how its progress reaches the server.
#include "engine/interface/Template.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/profile/UserGarageData.h"
#include "game/race/session/LevelGoalCheck.h"
#include "tests/profile/Missions.h"
#include "toolkit/framework/UIScreenManager.h"

// ---- synchronisation with the server

struct MissionProgress : Missions {
  // Sends the progress of the first mission. The server answers with `confirmed`, and `duringCall` is called before that.
  void SendProgress(
      int confirmed, const std::function<void()>& duringCall = [] {}) {
    Answer(
        "sessionKeepAlive", (R"({"missionsPoints": {"updates": {"1": {"points": )" + std::to_string(confirmed) + "}}}}").c_str());
    AwaitAnswer([&](auto callback) {
      user().ProgressData().SendMiscDataIfRequired(callback);
      duringCall();
    });
  }
};

TEST_F(MissionProgress, MadeDuringACallIsKept) {
  Receive(BoardJson(MissionJson(1, "ChallengeMission_36", R"(, "points": 1)")));
  InSlot(0)->SetProgress(2);
  SendProgress(2, [] { InSlot(0)->IncrementProgress(1); });
  EXPECT_EQ(InSlot(0)->Progress(), 3);
  EXPECT_EQ(InSlot(0)->ServerProgress(), 2);

  const std::string board = BoardJson(MissionJson(1, "ChallengeMission_36", R"(, "points": 2)"));
  Start((R"({"userID": 7, "time": 1800000000, )" + board.substr(1)).c_str());
  EXPECT_EQ(InSlot(0)->Progress(), 3) << "a restart loses progress that wasn't sent";
}

TEST_F(MissionProgress, ThatTheServerHasReceivedIsReplacedByItsValue) {
  Receive(BoardJson(MissionJson(1, "ChallengeMission_36", R"(, "points": 1)")));
  InSlot(0)->SetProgress(3);
  SendProgress(2);
  EXPECT_EQ(InSlot(0)->Progress(), 2);
}

TEST_F(MissionProgress, IsSentWhenThisDeviceTakesOver) {
  Receive(BoardJson(MissionJson(1, "ChallengeMission_36", R"(, "points": 1)")));
  InSlot(0)->SetProgress(2);
  AwaitAnswer([](auto callback) { user().ConfirmDeviceActive(callback); });
  EXPECT_EQ(Sent("sessionActive")["missionsPoints"]["1"]["points"].AsInt(), 2)
      << "the answer replaces the local missions, so their progress has to be sent first";
}

TEST_F(MissionProgress, IsNotInheritedByTheNextMission) {
  constexpr int progress = 2;
  const struct {
    const char* id;
    const char* seed;
    bool isSame;
  } nextMissions[] = {{.id = "ChallengeMission_36", .seed = "5", .isSame = true},
      {.id = "ChallengeMission_36", .seed = "6", .isSame = false}, {.id = "ChallengeMission_29", .seed = "5", .isSame = false}};
  for (auto& [id, seed, isSame] : nextMissions) {
    Receive(BoardJson(MissionJson(1, "ChallengeMission_36", R"(, "seed": 5)")));
    Answer("missionsGet", BoardJson(MissionJson(1, id, std::string(R"(, "seed": )") + seed)).c_str());
    AwaitAnswer([](auto callback) {
      missions().UpdateMissions(callback, {.forceRefresh = true});
      InSlot(0)->SetProgress(progress);  // during the call
    });
    EXPECT_EQ(InSlot(0)->Progress(), isSame ? progress : 0) << id << ", seed " << seed;
  }
}

// ---- what counts

// A mission to drive 4000 m in a single run with at most 30 % damage.
struct MissionWithDamageLimit : Missions {
  static constexpr const char* id = "ChallengeMission_12";
  void ReceiveAnew(const std::string& restriction = "") {
    Receive(BoardJson(MissionJson(1, "ChallengeMission_29")));  // otherwise, the mission would keep its progress
    Receive(BoardJson(MissionJson(1, id, restriction)));
  }
};

TEST_F(MissionWithDamageLimit, CountsDrivesWithAllowedDamageAndCar) {
  const struct {
    const char* restriction = "";
    float damage = 0;  // %
    bool counts;
  } drives[] = {
      {.damage = 29, .counts = true},
      {.damage = 31, .counts = false},
      {.restriction = R"(, "carName": "civic")", .counts = true},
      {.restriction = R"(, "carName": "escort")", .counts = false},
      {.restriction = R"(, "carType": "Muscle")", .counts = false},
      {.restriction = R"(, "carTier": "Tier5")", .counts = false},
  };
  for (auto& [restriction, damage, counts] : drives) {
    for (const bool isReloaded : {false, true}) {
      ReceiveAnew(restriction);
      if (isReloaded) missions().LoadLocalCache();
      missions().IncrementMissionProgress(DMission::eGoalCondition::DistanceDriven, 5000,
          {.GameMode = Data_Gameplay::Challenges().Daily_Distance(), .Car = Data_Cars::car().civic(), .DamageReceived = damage});
      EXPECT_EQ(InSlot(0)->IsComplete(), counts) << damage << " % damage" << restriction << (isReloaded ? ", after a restart" : "");
    }
  }
}

TEST_F(MissionWithDamageLimit, IsCompletedDuringTheDrive) {
  engine::Templates::Make("ui/UI", nullptr)->Get<UIScreenManager>()->SetEnabled(false);
  DRace run;
  run.isEndless = true;
  run.gameMode = Data_Gameplay::Challenges().Daily_Distance();
  user().ProgressData().currentRace = &run;
  for (const float damage : {29.f, 31.f}) {
    ReceiveAnew();
    LevelGoalCheck::SetGoalParams(&run);
    LevelGoalCheck::AddPlayerDamage(damage);
    LevelGoalCheck::SetDistance(3990);
    EXPECT_FALSE(InSlot(0)->IsComplete()) << damage << " % damage";
    LevelGoalCheck::SetDistance(4010);
    EXPECT_EQ(InSlot(0)->IsComplete(), damage < 30) << damage << " % damage";
  }
}

TEST_F(Missions, GoalsForASingleDriveDoNotAddUp) {
  const MissionProgressData drive{.GameMode = Data_Gameplay::Challenges().Daily_Distance(), .Car = Data_Cars::car().civic()};
  Receive(BoardJson(MissionJson(1, "ChallengeMission_29")));
  const Mission mission = InSlot(0);
  const float required = float(mission->Required());
  for (const float distance : {.6f * required, .6f * required, required}) {
    missions().IncrementMissionProgress(DMission::eGoalCondition::DistanceDriven, distance, drive);
    EXPECT_EQ(mission->IsComplete(), distance == required);
  }
}

TEST_F(Missions, UpgradingACarCompletesAnUpgradeMission) {
  Receive(BoardJson(""));
  Mission upgradeMission;
  do upgradeMission = missions().GenerateNewMission(3, {});
  while (upgradeMission->Mission()->condition != DMission::eGoalCondition::UpgradeCar);
  Receive(BoardJson(MissionJson(1, upgradeMission->Mission()->id)));

  const auto civic = user().GarageData().GetCar("g1");
  Answer("carUpgrade", R"({"carDetails": {"name": "civic", "upgrade": 1000}})");
  AwaitAnswer([&](auto callback) { civic->UpgradeCarCashAndCards(0, callback); });
  EXPECT_TRUE(InSlot(0)->IsComplete());
  missions().LoadLocalCache();
  EXPECT_EQ(InSlot(0)->LastCarUsed(), civic) << "the mission can pay cards of this car";
}

// A mission to customise a car.
TEST_F(Missions, FittingTheSamePartAgainDoesNotCount) {
  Receive(BoardJson(MissionJson(1, "CustomizeMission_01")));
  const auto civic = user().GarageData().GetCar("g1");
  const auto findOwnedPart = [&](bool isInstalled) -> Row<DPart> {
    for (int type = int(DPart::ePartType::Front); type <= int(DPart::ePartType::Decal); ++type)
      for (const Row<DPart> part : DPart::GetPartsForCar(civic->DCar(), DPart::ePartType(type)))
        if (civic->IsPartOwned(part) && civic->IsPartInstalled(part) == isInstalled) return part;
    return nullptr;
  };
  const auto fit = [&](Row<DPart> part) {
    ASSERT_TRUE(part);
    civic->SetPart(part, nullptr, true);
  };
  fit(DPart::GetNonePart(DPart::ePartType::Decal));
  EXPECT_FALSE(InSlot(0)->IsComplete()) << "the car had no decal, so nothing has changed";
  fit(findOwnedPart(true));
  EXPECT_FALSE(InSlot(0)->IsComplete());
  fit(findOwnedPart(false));
  EXPECT_TRUE(InSlot(0)->IsComplete());
}
