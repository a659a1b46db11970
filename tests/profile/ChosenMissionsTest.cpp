// Which missions the game chooses, how difficult they are, and which cars they allow.
#include "game/data/cars/DUpgradeData.h"
#include "game/data/missions/DAdaptiveMissionReward.h"
#include "game/data/missions/DMissionArc.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/missions/BossMissions.h"
#include "game/data/sheets/missions/RandomMissions.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "tests/profile/Missions.h"

// A player without missions on the board. Tests that don't need the empty board use the fixture Missions.
struct ChosenMissions : Missions {
  static constexpr int versusSlot = 2;
  static constexpr int randomSlot = 3;  // for missions that belong neither to the story nor to versus races, like the next slot

  ChosenMissions() { Receive(Board({})); }
  // Generates random missions, and returns true if one of them meets the condition. There are enough of them to include each kind.
  static bool IsAnyChosen(const std::function<bool(const DMission&)>& condition) {
    for (int draws = 0; draws < 300; ++draws)
      if (condition(*MissionsData().GenerateNewMission(randomSlot, {})->Mission())) return true;
    return false;
  }
};

// ---- random missions

TEST_F(ChosenMissions, AreNotThoseThatThePlayerHadRecently) {
  Answer("missionsGet", Board({}, NewMissions::AreDue));
  Answer("missionsAdd", Board({{1, "SpecialOps_01"}, {2, "SpecialOps_05"}}));
  Update({.forceRefresh = true});
  MissionsData().LoadLocalCache();  // loads the stored data, as after a restart
  Receive(Board({}));
  EXPECT_FALSE(IsAnyChosen([](auto& mission) { return mission.id == "SpecialOps_01" || mission.id == "SpecialOps_05"; }));
}

TEST_F(ChosenMissions, DifferInKind) {
  for (int draws = 0; draws < 30; ++draws) {
    UserMissionsData::Missions chosen;
    for (const int slot : {versusSlot, randomSlot, randomSlot + 1})
      chosen.push_back(MissionsData().GenerateNewMission(slot, chosen));
    struct Kind {
      std::string gameMode;
      DMission::eGoalCondition goal;
      int raceMode;  // 0 if the mission counts in several kinds of races
      auto operator<=>(const Kind&) const = default;
    };
    std::set<Kind> kinds;
    for (const Mission& one : chosen) {
      const DMission& mission = *one->Mission();
      const bool hasOwnRace = mission.gameMode.empty() && mission.condition == DMission::eGoalCondition::None;
      kinds.insert({mission.gameMode, mission.condition, hasOwnRace ? int(mission.race->raceMode) : 0});
    }
    EXPECT_EQ(kinds.size(), chosen.size());
  }
}

TEST_F(ChosenMissions, HaveATemporarySeedUntilTheServerAssignsOne) {
  EXPECT_LT(MissionsData().GenerateNewMission(randomSlot, {})->Seed(), -1) << "could be a seed of the server";
}

// Some missions are restricted to one of the player's cars, its type or its tier, by chance.
TEST_F(ChosenMissions, AllowACarOfThePlayer) {
  // The current data sheet doesn't restrict any mission that can be drawn, so this test restricts all.
  for (Row<DMission> mission : Data_Missions::RandomMissions()) mission->randomCarRestriction = 1;
  for (int draws = 0; draws < 90; ++draws) {
    const Mission chosen = MissionsData().GenerateNewMission(randomSlot, {});
    const bool isRestrictedByChance = !chosen->LoansCar() && !chosen->Mission()->HasCarRestriction();
    if (!isRestrictedByChance) continue;
    EXPECT_TRUE(chosen->HasCarRestriction());
    EXPECT_TRUE(std::ranges::any_of(
        User().GarageData().StoredCars(), [&](auto& car) { return chosen->ValidateCarRestriction(car.second->DCar()); }));
  }
}

TEST_F(ChosenMissions, IncludeEnduranceRunsOnceTheyAreUnlocked) {
  const std::string endurance = Data_Gameplay::Challenges().Daily_Distance()->id;
  for (const int level : {1, 2}) {
    Answer("profileGetInventory", Value::Map{{"items", Value::Map{{"c_Level", level}}}});
    AwaitSuccess([](auto callback) { User().InventoryData().RefreshInventory(callback); });
    EXPECT_EQ(IsAnyChosen([&](auto& mission) { return mission.gameMode == endurance; }), level > 1) << "level " << level;
  }
}

TEST_F(ChosenMissions, IncludeUpgradesWhileACarCanBeUpgraded) {
  const auto isUpgrade = [](const DMission& mission) { return mission.condition == DMission::eGoalCondition::UpgradeCar; };
  EXPECT_TRUE(IsAnyChosen(isUpgrade));
  for (auto& [guid, car] : User().GarageData().StoredCars())
    car->ParseServerCarData(Value::Map{{"name", car->CarID()}, {"upgrade", 10000}});  // the last level
  EXPECT_FALSE(IsAnyChosen(isUpgrade));
}

// ---- boss missions

TEST_F(ChosenMissions, IncludeOneBossAfterTwentyOthers) {
  const struct {
    int claimedMissions;  // since the last boss
    bool isBossOnBoard;
    bool isBossChosen;
  } cases[] = {
      {.claimedMissions = 19, .isBossOnBoard = false, .isBossChosen = false},
      {.claimedMissions = 20, .isBossOnBoard = false, .isBossChosen = true},
      {.claimedMissions = 20, .isBossOnBoard = true, .isBossChosen = false},
  };
  const std::vector<ServerMission> boss{{5, Data_Missions::BossMissions().Item(0)->id}};
  for (auto [claimedMissions, isBossOnBoard, isBossChosen] : cases) {
    Receive(
        Board(isBossOnBoard ? boss : std::vector<ServerMission>(), NewMissions::None, {{"missionsBossCounter", claimedMissions}}));
    EXPECT_EQ(MissionsData().GenerateNewMission(randomSlot, {})->Mission()->IsBossMission(), isBossChosen)
        << claimedMissions << (isBossOnBoard ? ", with a boss on the board" : "");
  }
}

TEST_F(ChosenMissions, IncludeNoBossWhoseCardsThePlayerCannotUse) {
  Receive(Board({}, NewMissions::None, {{"missionsBossCounter", 20}}));
  ASSERT_FALSE(User().GarageData().HasAnyCarsOfRarity(eRarity::Rare));
  for (int draws = 0; draws < 50; ++draws) {
    const Mission boss = MissionsData().GenerateNewMission(randomSlot, {});
    EXPECT_TRUE(boss->GetCardsAmount() == 0 || boss->GetCardType()) << boss->Mission()->id;
  }
}

// ---- difficulty, goals and rewards

// The game stores a difficulty for the next missions, in millionths. Each claimed mission changes it towards the strength of the
// player's best car.
TEST_F(Missions, DifficultyFollowsThePlayersBestCar) {
  for (const bool isTooHard : {false, true}) {
    const int before = isTooHard ? 900'000 : 0;
    const ServerMission complete{.slot = 1, .id = "SpecialOps_01", .fields = {{"points", 1}}};
    Receive(Board({complete}, NewMissions::None, {{"globalDifficulty", before}}));
    Claim(InSlot(0));
    const int64_t next = Sent("missionsClaim")["globalDifficulty"].AsLong();
    if (isTooHard) EXPECT_LT(next, before);
    else EXPECT_GT(next, before);
  }
}

TEST_F(Missions, RivalsAreNoStrongerThanTheOnlyAllowedCarCanBe) {
  Receive(Board({{.slot = 1, .id = "SpecialOps_01", .fields = {{"difficulty", 1'000'000}, {"carName", "civic"}}}}));
  const auto limits = DUpgradeData::GetPILimits({.car = Data_Cars::car().civic()});
  EXPECT_EQ(InSlot(0)->DifficultyPI(), int(limits.max));
}

TEST_F(Missions, StoryMissionsForACarTypeRefuseOtherTypes) {
  int missionsForMuscleCars = 0;
  for (int chapter = 0; chapter < int(story->chapters.size()); ++chapter) {
    MissionsData().SetMissionArcChapter(story, chapter);
    for (int i = 0; i < int(story->chapters[chapter]->storyMissions.size()); ++i) {
      MissionsData().SetMissionArcProgress(story, i);
      const Mission mission = MissionsData().GenerateNewMission(0, {});
      if (mission->LoansCar() || mission->Mission()->restrictedCarType != eCarType::Muscle) continue;
      ++missionsForMuscleCars;
      EXPECT_TRUE(mission->ValidateCarRestriction(Data_Cars::car().challenger1970())) << mission->Mission()->id;
      EXPECT_FALSE(mission->ValidateCarRestriction(Data_Cars::car().civic())) << mission->Mission()->id;
    }
  }
  EXPECT_GT(missionsForMuscleCars, 0);
}

TEST_F(Missions, RewardsDependOnTheNextUpgradeOfTheUsedCar) {
  for (auto& [id, car] : User().GarageData().StoredCars())
    EXPECT_EQ(MissionData::GetAdapativeRewardTable(car.get())->upgradeLevel, car->GetUpgradeLevel() + 1) << id;
}

TEST_F(Missions, HaveGoalsWithRoundNumbers) {
  const struct {
    float amount;
    int takedownScore;  // goal in points: rounded to the nearest step
    int distance;       // goal in m: rounded up
  } cases[] = {
      {.amount = 3.2f, .takedownScore = 5, .distance = 4},
      {.amount = 41, .takedownScore = 40, .distance = 45},
      {.amount = 97.5f, .takedownScore = 100, .distance = 100},
      {.amount = 612, .takedownScore = 610, .distance = 620},
      {.amount = 1234, .takedownScore = 1200, .distance = 1300},
  };
  for (auto& [amount, takedownScore, distance] : cases) {
    EXPECT_EQ(MissionData::RoundTakedownScoreRequirement(amount), takedownScore) << amount;
    EXPECT_EQ(MissionData::RoundDistanceRequirement(amount), distance) << amount;
  }
}
