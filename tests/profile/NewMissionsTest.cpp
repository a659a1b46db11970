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

// Starts with an empty board, so the tests can fill in just the missions that matter to them.
// GenerateNewMission is called directly and its result is inspected without being put on the
// board.
struct ChosenMissions : Missions {
  static constexpr int randomSlot = 3;  // neither for the story nor for versus races

  ChosenMissions() { Receive(BoardJson("")); }
  // Returns true if one of many random missions meets the condition.
  static bool IsAnyChosen(const std::function<bool(const DMission&)>& condition) {
    // The choice is random, so a result of false only means that 300 draws in a row didn't match.
    // A mission with a chance of 1% per draw would be missed in about 5% of such series (0.99 to
    // the power of 300), so rarer missions need more draws.
    for (int i = 0; i < 300; ++i)
      if (condition(*missions().GenerateNewMission(randomSlot, {})->Mission())) return true;
    return false;
  }
};

// ---- random missions

TEST_F(ChosenMissions, AreNotThoseThatThePlayerHadRecently) {
  // Both answers must be in place before Update, since one refresh loads the board and then sends
  // the new missions. The server's slots count from 1, so these two missions fill the slots 0 and
  // 1 of the game.
  Answer("missionsGet", BoardJson("", NewMissions::AreDue).c_str());
  Answer("missionsAdd", BoardJson(MissionJson(1, "SpecialOps_01") + "," + MissionJson(2, "SpecialOps_05")).c_str());
  Update({.forceRefresh = true});
  // The cache is loaded again to show that the record of recent missions is stored on the device.
  // The empty board that follows takes both missions out of their slots, so only that record can
  // still keep them from being chosen.
  missions().LoadLocalCache();  // after a restart
  Receive(BoardJson(""));
  EXPECT_FALSE(IsAnyChosen([](auto& mission) { return mission.id == "SpecialOps_01" || mission.id == "SpecialOps_05"; }));
}

TEST_F(ChosenMissions, DifferInKind) {
  for (int i = 0; i < 30; ++i) {
    UserMissionsData::Missions chosen;
    // Each call gets the missions chosen so far, without which the generator couldn't know what to
    // avoid.
    for (int slot = 2; slot < 5; ++slot) chosen.push_back(missions().GenerateNewMission(slot, chosen));
    std::set<std::tuple<std::string, DMission::eGoalCondition, int>> kinds;  // game mode, goal, and kind of race
    for (const Mission& one : chosen) {
      const DMission& mission = *one->Mission();
      // The kind of race counts only if neither a game mode nor a goal sets the mission apart. Two
      // missions with the same game mode and goal are therefore equal here even if their races
      // differ, and the set ends up smaller than the list.
      const bool isRace = mission.gameMode.empty() && mission.condition == DMission::eGoalCondition::None;
      kinds.insert({mission.gameMode, mission.condition, isRace ? int(mission.race->raceMode) : 0});
    }
    EXPECT_EQ(kinds.size(), chosen.size());
  }
}

TEST_F(ChosenMissions, AllowACarOfThePlayer) {
  for (int i = 0; i < 90; ++i) {
    const Mission chosen = missions().GenerateNewMission(randomSlot, {});
    EXPECT_LT(chosen->Seed(), -1) << "seeds are below -1 until the server assigns one";
    // A restriction can come from the mission's own data or be added when the mission is
    // generated. Only the added kind has to suit a car in the garage, so the others are passed
    // over.
    const bool isRestrictedByChance = chosen->HasCarRestriction() && !chosen->Mission()->HasCarRestriction();
    if (!isRestrictedByChance) continue;
    EXPECT_TRUE(std::ranges::any_of(
        user().GarageData().StoredCars(), [&](auto& car) { return chosen->ValidateCarRestriction(car.second->DCar()); }));
  }
}

TEST_F(ChosenMissions, IncludeEnduranceRunsOnceTheyAreUnlocked) {
  const std::string endurance = Data_Gameplay::Challenges().Daily_Distance()->id;
  for (const int level : {1, 2}) {
    // The new level has to arrive before any mission is drawn, hence the awaited refresh of the
    // inventory.
    Answer("profileGetInventory", (R"({"items": {"c_Level": )" + std::to_string(level) + "}}").c_str());
    AwaitAnswer([](auto callback) { user().InventoryData().RefreshInventory(callback); });
    EXPECT_EQ(IsAnyChosen([&](auto& mission) { return mission.gameMode == endurance; }), level > 1) << "level " << level;
  }
}

TEST_F(ChosenMissions, IncludeUpgradesWhileACarCanBeUpgraded) {
  const auto isUpgrade = [](const DMission& mission) { return mission.condition == DMission::eGoalCondition::UpgradeCar; };
  EXPECT_TRUE(IsAnyChosen(isUpgrade));
  // Every car is raised, as a single one that can still be upgraded would justify an upgrade
  // mission.
  for (auto& [guid, car] : user().GarageData().StoredCars())
    car->ParseServerCarData(Value::Map{{"name", car->CarID()}, {"upgrade", 10000}});  // the last level
  EXPECT_FALSE(IsAnyChosen(isUpgrade));
}

// ---- boss missions

TEST_F(ChosenMissions, IncludeOneBossAfterTwentyOthers) {
  // The cases lie on both sides of the limit: 19 claimed missions are one too few, 20 are enough,
  // and 20 have no effect while another boss is on the board.
  const struct {
    int claimedMissions;  // since the last boss
    bool isBossOnBoard;
    bool isBossChosen;
  } cases[] = {
      {.claimedMissions = 19, .isBossOnBoard = false, .isBossChosen = false},
      {.claimedMissions = 20, .isBossOnBoard = false, .isBossChosen = true},
      {.claimedMissions = 20, .isBossOnBoard = true, .isBossChosen = false},
  };
  // The server's slot 5 is the game's slot 4, so this boss doesn't occupy randomSlot, for which
  // the mission is generated.
  const std::string boss = MissionJson(5, Data_Missions::BossMissions().Item(0)->id);
  for (auto [claimedMissions, isBossOnBoard, isBossChosen] : cases) {
    Receive(
        BoardJson(isBossOnBoard ? boss : "", NewMissions::None, R"(, "missionsBossCounter": )" + std::to_string(claimedMissions)));
    EXPECT_EQ(missions().GenerateNewMission(randomSlot, {})->Mission()->IsBossMission(), isBossChosen)
        << claimedMissions << (isBossOnBoard ? ", with a boss on the board" : "");
  }
}

TEST_F(ChosenMissions, IncludeNoBossWhoseCardsThePlayerCannotUse) {
  Receive(BoardJson("", NewMissions::None, R"(, "missionsBossCounter": 20)"));
  // With a rare car in the garage, the loop below could succeed without testing anything.
  ASSERT_FALSE(user().GarageData().HasAnyCarsOfRarity(eRarity::Rare));
  for (int i = 0; i < 50; ++i) {
    const Mission boss = missions().GenerateNewMission(randomSlot, {});
    // A boss may pay no cards at all. If it does pay some, a type of card must have been found for
    // this player.
    EXPECT_TRUE(boss->GetCardsAmount() == 0 || boss->GetCardType()) << boss->Mission()->id;
  }
}

// ---- difficulty, goals and rewards

// The server stores difficulties in millionths. The harder a mission is, the stronger its rivals.
TEST_F(Missions, DifficultyFollowsThePlayersBestCar) {
  // The same claim is made from both ends of the scale, 0 and 0.9. The difficulty sent with it has
  // to rise from the first and fall from the second, so it moves towards a value in between that
  // suits the player's car.
  for (const bool isTooHard : {false, true}) {
    const int before = isTooHard ? 900'000 : 0;
    Receive(BoardJson(MissionJson(1, "SpecialOps_01", R"(, "points": 1)"), NewMissions::None,
        R"(, "globalDifficulty": )" + std::to_string(before)));
    Claim(InSlot(0));
    const int64_t next = Sent("missionsClaim")["globalDifficulty"].AsLong();
    if (isTooHard) EXPECT_LT(next, before);
    else EXPECT_GT(next, before);
  }
}

TEST_F(Missions, RivalsAreNoStrongerThanTheOnlyAllowedCarCanBe) {
  // A difficulty of 1000000 millionths is 1.0, and the mission admits only the civic. The rivals
  // should then be exactly as strong as a civic at its upper limit.
  Receive(BoardJson(MissionJson(1, "SpecialOps_01", R"(, "difficulty": 1000000, "carName": "civic")")));
  const auto limits = DUpgradeData::GetPILimits({.car = Data_Cars::car().civic()});
  EXPECT_EQ(InSlot(0)->DifficultyPI(), int(limits.max));
}

TEST_F(Missions, StoryMissionsForACarTypeRefuseOtherTypes) {
  int missionsForMuscleCars = 0;
  for (int chapter = 0; chapter < int(story->chapters.size()); ++chapter) {
    // The chapter and the progress within it decide which story mission is generated for slot 0,
    // so both are set before each call.
    missions().SetMissionArcChapter(story, chapter);
    for (int i = 0; i < int(story->chapters[chapter]->storyMissions.size()); ++i) {
      missions().SetMissionArcProgress(story, i);
      const Mission mission = missions().GenerateNewMission(0, {});
      // Missions that lend a car are left out, because the player's own cars don't matter there.
      if (mission->LoansCar() || mission->Mission()->restrictedCarType != eCarType::Muscle) continue;
      ++missionsForMuscleCars;
      EXPECT_TRUE(mission->ValidateCarRestriction(Data_Cars::car().challenger1970())) << mission->Mission()->id;
      EXPECT_FALSE(mission->ValidateCarRestriction(Data_Cars::car().civic())) << mission->Mission()->id;
    }
  }
  // Without this count, the test would also succeed if no mission reached the checks above.
  EXPECT_GT(missionsForMuscleCars, 0);
}

TEST_F(Missions, RewardsDependOnTheNextUpgradeOfTheUsedCar) {
  // A car at level 0 has to use the rewards of level 1, for example.
  for (auto& [id, car] : user().GarageData().StoredCars())
    EXPECT_EQ(MissionData::GetAdapativeRewardTable(car.get())->upgradeLevel, car->GetUpgradeLevel() + 1) << id;
}

TEST_F(Missions, HaveGoalsWithRoundNumbers) {
  // Scores go to the nearest round number, distances up to the next one, and the steps grow with
  // the amount: 612 becomes 610 points or 620 metres, 1234 becomes 1200 points or 1300 metres.
  const struct {
    float amount;
    int takedownScore;  // the rounded amount, as a goal of takedown points
    int distance;       // … of metres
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
