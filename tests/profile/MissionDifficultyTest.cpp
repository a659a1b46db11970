// How difficult missions are, which cars they allow, and how much they require and pay.
#include "game/data/cars/DUpgradeData.h"
#include "game/data/missions/DAdaptiveMissionReward.h"
#include "game/data/missions/DMissionArc.h"
#include "game/data/sheets/cars/car.h"
#include "game/profile/UserGarageData.h"
#include "tests/profile/Missions.h"

// The game stores a difficulty for the next missions, in millionths. Each claimed mission changes it towards the strength of the
// player's best car.
TEST_F(Missions, DifficultyFollowsThePlayersBestCar) {
  const auto claimMission = [this](int difficultyBefore) {  // returns the difficulty afterwards
    const ServerMission completeMission{.slot = 0, .id = "SpecialOps_01", .fields = {{"points", 1}}};
    Receive(Board({completeMission}, {{"globalDifficulty", difficultyBefore}}));
    Claim(InSlot(0));
    return Sent("missionsClaim")["globalDifficulty"].AsLong();
  };
  EXPECT_GT(claimMission(0), 0);
  EXPECT_LT(claimMission(900'000), 900'000);
}

TEST_F(Missions, RivalsAreNoStrongerThanTheOnlyAllowedCarCanBe) {
  Receive(Board({{0, "SpecialOps_01", {{"difficulty", 1'000'000}, {"carName", "civic"}}}}));
  const auto limits = DUpgradeData::GetPILimits({.car = Data_Cars::car().civic()});
  EXPECT_EQ(InSlot(0)->DifficultyPI(), int(limits.max));
}

TEST_F(Missions, StoryMissionsForACarTypeRefuseOtherTypes) {
  int missionsForMuscleCars = 0;
  for (int chapter = 0; chapter < int(story->chapters.size()); ++chapter) {
    MissionsData().SetMissionArcChapter(story, chapter);
    for (int i = 0; i < int(story->chapters[chapter]->storyMissions.size()); ++i) {
      MissionsData().SetMissionArcProgress(story, i);
      const Mission mission = MissionsData().GenerateNewMission(storySlot, /*newMissions=*/{});
      if (mission->LoansCar() || mission->Mission()->restrictedCarType != eCarType::Muscle) continue;
      ++missionsForMuscleCars;
      EXPECT_TRUE(mission->ValidateCarRestriction(Data_Cars::car().challenger1970())) << mission->Mission()->id;
      EXPECT_FALSE(mission->ValidateCarRestriction(Data_Cars::car().civic())) << mission->Mission()->id;
    }
  }
  EXPECT_GT(missionsForMuscleCars, 0);
}

TEST_F(Missions, RewardsDependOnTheNextUpgradeOfTheUsedCar) {
  for (auto& [guid, car] : User().GarageData().StoredCars())
    EXPECT_EQ(MissionData::GetAdapativeRewardTable(car.get())->upgradeLevel, car->GetUpgradeLevel() + 1) << car->CarID();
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
