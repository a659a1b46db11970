// The actions that count for a mission, and how its progress reaches the server.
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/profile/UserGarageData.h"
#include "game/race/session/LevelGoalCheck.h"
#include "tests/profile/Missions.h"
#include "tests/toolkit/framework/PopupsOnly.h"

// ---- synchronisation with the server

// The mission is to take down three cars from behind. The player has taken down one.
struct MissionProgress : Missions {
  static constexpr const char* rearTakedowns = "ChallengeMission_36";

  static Value BoardWithProgress(int takedowns) { return Board({{1, rearTakedowns, {{"required", 3}, {"points", takedowns}}}}); }
  MissionProgress() { Receive(BoardWithProgress(1)); }
  // Sends the mission's progress, and calls a function before the answer arrives. answered: the progress in the answer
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
  SendProgress(/*answered=*/2, [] { InSlot(0)->IncrementProgress(1); });
  EXPECT_EQ(InSlot(0)->Progress(), 3);
  EXPECT_EQ(InSlot(0)->ServerProgress(), 2);

  StartWith(BoardWithProgress(2));
  EXPECT_EQ(InSlot(0)->Progress(), 3) << "a restart loses progress that wasn't sent";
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

TEST_F(MissionProgress, IsNotInheritedByTheNextMission) {
  constexpr int progress = 2;
  const struct {
    const char* id;
    int seed;
    bool isSame;
  } nextMissions[] = {
      {.id = rearTakedowns, .seed = 5, .isSame = true},
      {.id = rearTakedowns, .seed = 6, .isSame = false},
      {.id = anotherMission, .seed = 5, .isSame = false},
  };
  for (auto& [id, seed, isSame] : nextMissions) {
    Receive(Board({{1, rearTakedowns, {{"seed", 5}}}}));
    Answer("missionsGet", Board({{1, id, {{"seed", seed}}}}));
    AwaitSuccess([](auto callback) {
      MissionsData().UpdateMissions(callback, {.forceRefresh = true});
      InSlot(0)->SetProgress(progress);  // the progress changes during the call
    });
    EXPECT_EQ(InSlot(0)->Progress(), isSame ? progress : 0) << id << ", seed " << seed;
  }
}

// ---- what counts

// A mission to drive 4000 m in a single run with at most 30 % damage.
struct MissionWithDamageLimit : Missions {
  static constexpr const char* id = "ChallengeMission_12";
  // Gives the player the mission without any progress. restriction: which cars the mission allows
  void Restart(const Value::Map& restriction = {}) {
    Receive(Board({{1, anotherMission}}));  // the game would keep the progress if it received the same mission again
    Receive(Board({{1, id, restriction}}));
  }
};

TEST_F(MissionWithDamageLimit, CountsDrivesWithAllowedDamageAndCar) {
  const struct {
    Value::Map restriction = {};
    float damage = 0;  // %
    bool counts = false;
  } drives[] = {
      {.damage = 29, .counts = true},
      {.damage = 31, .counts = false},
      {.restriction = {{"carName", "civic"}}, .counts = true},
      {.restriction = {{"carName", "escort"}}, .counts = false},
      {.restriction = {{"carType", "Muscle"}}, .counts = false},
      {.restriction = {{"carTier", "Tier5"}}, .counts = false},
  };
  for (auto& [restriction, damage, counts] : drives) {
    for (const bool isReloaded : {false, true}) {
      Restart(restriction);
      if (isReloaded) MissionsData().LoadLocalCache();
      MissionsData().IncrementMissionProgress(DMission::eGoalCondition::DistanceDriven, 5000,
          {.GameMode = Data_Gameplay::Challenges().Daily_Distance(), .Car = Data_Cars::car().civic(), .DamageReceived = damage});
      EXPECT_EQ(InSlot(0)->IsComplete(), counts)
          << damage << " % damage, " << engine::WriteJson(restriction) << (isReloaded ? ", after a restart" : "");
    }
  }
}

TEST_F(MissionWithDamageLimit, IsCompletedDuringTheDrive) {
  MakePopupsOnly();
  DRace run;
  run.isEndless = true;
  run.gameMode = Data_Gameplay::Challenges().Daily_Distance();
  User().ProgressData().currentRace = &run;
  for (const float damage : {29.f, 31.f}) {
    Restart();
    LevelGoalCheck::SetGoalParams(&run);
    LevelGoalCheck::AddPlayerDamage(damage);
    LevelGoalCheck::SetDistance(3990);
    EXPECT_FALSE(InSlot(0)->IsComplete()) << damage << " % damage";
    LevelGoalCheck::SetDistance(4010);
    EXPECT_EQ(InSlot(0)->IsComplete(), damage < 30) << damage << " % damage";
  }
}

// ---- what counts for other missions

TEST_F(Missions, GoalsForASingleDriveDoNotAddUp) {
  const MissionProgressData drive{.GameMode = Data_Gameplay::Challenges().Daily_Distance(), .Car = Data_Cars::car().civic()};
  Receive(Board({{1, "ChallengeMission_29"}}));
  const Mission mission = InSlot(0);
  const float required = float(mission->Required());
  // Two drives of 60 % each don't add up; one whole drive is enough.
  for (const float distance : {.6f * required, .6f * required, required}) {
    MissionsData().IncrementMissionProgress(DMission::eGoalCondition::DistanceDriven, distance, drive);
    EXPECT_EQ(mission->IsComplete(), distance == required);
  }
}

TEST_F(Missions, UpgradingACarCompletesAnUpgradeMission) {
  Receive(Board({{1, "UpgradeMission_01"}}));
  const auto civic = User().GarageData().GetCar("g1");
  Answer("carUpgrade", R"({"carDetails": {"name": "civic", "upgrade": 1000}})");
  AwaitSuccess([&](auto callback) { civic->UpgradeCarCashAndCards(0, callback); });
  EXPECT_TRUE(InSlot(0)->IsComplete());
  MissionsData().LoadLocalCache();
  EXPECT_EQ(InSlot(0)->LastCarUsed(), civic) << "the mission has forgotten the car whose cards it pays";
}

TEST_F(Missions, FittingTheSamePartAgainDoesNotCount) {
  Receive(Board({{1, "CustomizeMission_01"}}));  // this mission is to customise a car
  const auto civic = User().GarageData().GetCar("g1");
  enum class Part { Fitted, NotFitted };
  const auto findOwned = [&](Part wanted) -> Row<DPart> {
    for (int type = int(DPart::ePartType::Front); type <= int(DPart::ePartType::Decal); ++type)
      for (const Row<DPart> part : DPart::GetPartsForCar(civic->DCar(), DPart::ePartType(type)))
        if (civic->IsPartOwned(part) && civic->IsPartInstalled(part) == (wanted == Part::Fitted)) return part;
    return nullptr;
  };
  const auto fit = [&](Row<DPart> part) {
    ASSERT_TRUE(part);
    civic->SetPart(part, nullptr);
  };
  fit(DPart::GetNonePart(DPart::ePartType::Decal));
  EXPECT_FALSE(InSlot(0)->IsComplete()) << "removing a decal that wasn't there counts as a change";
  fit(findOwned(Part::Fitted));
  EXPECT_FALSE(InSlot(0)->IsComplete());
  fit(findOwned(Part::NotFitted));
  EXPECT_TRUE(InSlot(0)->IsComplete());
}
