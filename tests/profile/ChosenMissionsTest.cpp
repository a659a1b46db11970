// Which missions the game chooses for the mission board.
#include <functional>
#include <set>
#include <tuple>
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/missions/BossMissions.h"
#include "game/data/sheets/missions/RandomMissions.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "tests/profile/Missions.h"

// A player with an empty mission board.
struct ChosenMissions : Missions {
  ChosenMissions() { Receive(Board({})); }
  static Mission ChooseRandomMission() { return MissionsData().GenerateNewMission(randomSlot, /*newMissions=*/{}); }
  // Returns true if the game can choose a mission that meets the condition.
  static bool IsAnyChosen(const std::function<bool(const DMission&)>& condition) {
    constexpr int draws = 300;  // enough to include each kind of mission
    for (int i = 0; i < draws; ++i)
      if (condition(*ChooseRandomMission()->Mission())) return true;
    return false;
  }
  // Missions of one kind have the same game mode and goal. Missions to win a race have neither, so the kind of race counts.
  using Kind = std::tuple<std::string, Goal, int>;
  static Kind KindOf(const DMission& mission) {
    const bool isRaceToWin = mission.gameMode.empty() && mission.condition == Goal::None;
    return {mission.gameMode, mission.condition, isRaceToWin ? int(mission.race->raceMode) : 0};
  }
};

// ---- random missions

TEST_F(ChosenMissions, AreNotThoseThatThePlayerHadRecently) {
  // The player gets two missions, which the server then removes from the board.
  Answer("missionsGet", BoardForNewMissions());
  Answer("missionsAdd", Board({{0, "SpecialOps_01"}, {1, "SpecialOps_05"}}));
  Update({.forceRefresh = true});
  ASSERT_EQ(MissionsData().ActiveMissions(), 2);
  MissionsData().LoadLocalCache();  // loads the stored data, as after a restart
  Receive(Board({}));

  EXPECT_FALSE(IsAnyChosen([](auto& mission) { return mission.id == "SpecialOps_01" || mission.id == "SpecialOps_05"; }));
}

TEST_F(ChosenMissions, DifferInKind) {
  for (int draws = 0; draws < 30; ++draws) {
    UserMissionsData::Missions chosen;
    std::set<Kind> kinds;
    for (const int slot : {versusSlot, randomSlot, randomSlot + 1}) {
      chosen.push_back(MissionsData().GenerateNewMission(slot, chosen));
      kinds.insert(KindOf(*chosen.back()->Mission()));
    }
    EXPECT_EQ(kinds.size(), chosen.size());
  }
}

TEST_F(ChosenMissions, HaveATemporarySeedUntilTheServerAssignsOne) {
  EXPECT_LT(ChooseRandomMission()->Seed(), -1) << "could be a seed of the server";
}

// Some missions are restricted to one of the player's cars, its type or its tier, by chance.
TEST_F(ChosenMissions, AllowACarOfThePlayer) {
  // The current data sheet doesn't restrict any mission that can be drawn, so this test restricts all.
  for (Row<DMission> mission : Data_Missions::RandomMissions()) mission->randomCarRestriction = 1;
  for (int draws = 0; draws < 90; ++draws) {
    const Mission chosen = ChooseRandomMission();
    const bool isRestrictedByChance = !chosen->LoansCar() && !chosen->Mission()->HasCarRestriction();
    if (!isRestrictedByChance) continue;
    EXPECT_TRUE(chosen->HasCarRestriction());
    EXPECT_TRUE(std::ranges::any_of(
        User().GarageData().StoredCars(), [&](auto& car) { return chosen->ValidateCarRestriction(car.second->DCar()); }));
  }
}

TEST_F(ChosenMissions, IncludeEnduranceRunsFromTheSecondLevelOn) {
  const auto areIncludedAtLevel = [this](int level) {
    Answer("profileGetInventory", Value::Map{{"items", Value::Map{{"c_Level", level}}}});
    AwaitSuccess([](auto callback) { User().InventoryData().RefreshInventory(callback); });
    const std::string& enduranceRun = Data_Gameplay::Challenges().Daily_Distance()->id;
    return IsAnyChosen([&](auto& mission) { return mission.gameMode == enduranceRun; });
  };
  EXPECT_FALSE(areIncludedAtLevel(1));
  EXPECT_TRUE(areIncludedAtLevel(2));
}

TEST_F(ChosenMissions, IncludeUpgradesWhileACarCanBeUpgraded) {
  const auto isUpgrade = [](const DMission& mission) { return mission.condition == Goal::UpgradeCar; };
  EXPECT_TRUE(IsAnyChosen(isUpgrade));
  for (auto& [guid, car] : User().GarageData().StoredCars())
    car->ParseServerCarData(Value::Map{{"name", car->CarID()}, {"upgrade", lastLevel}});
  EXPECT_FALSE(IsAnyChosen(isUpgrade));
}

// ---- boss missions

TEST_F(ChosenMissions, IncludeOneBossAfterTwentyOthers) {
  const ServerMission boss{.slot = 4, .id = Data_Missions::BossMissions().Item(0)->id};
  const struct {
    int claimedMissions;  // since the last boss
    std::vector<ServerMission> board;
    bool isBossChosen;
  } cases[] = {
      {.claimedMissions = 19, .board = {}, .isBossChosen = false},
      {.claimedMissions = 20, .board = {}, .isBossChosen = true},
      {.claimedMissions = 20, .board = {boss}, .isBossChosen = false},
  };
  for (auto& [claimedMissions, board, isBossChosen] : cases) {
    Receive(Board(board, {{"missionsBossCounter", claimedMissions}}));
    EXPECT_EQ(ChooseRandomMission()->Mission()->IsBossMission(), isBossChosen)
        << "after " << claimedMissions << " missions, with " << board.size() << " on the board";
  }
}

TEST_F(ChosenMissions, IncludeNoBossWhoseCardsThePlayerCannotUse) {
  Receive(Board({}, {{"missionsBossCounter", 20}}));
  ASSERT_FALSE(User().GarageData().HasAnyCarsOfRarity(eRarity::Rare));
  for (int draws = 0; draws < 50; ++draws) {
    const Mission boss = ChooseRandomMission();
    EXPECT_TRUE(boss->GetCardsAmount() == 0 || boss->GetCardType()) << boss->Mission()->id;
  }
}
