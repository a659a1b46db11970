// The player's level, which rises with the upgrades of the cars.
#include "game/data/player/DUserLevel.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"

struct LevelUp : Player {};

TEST_F(LevelUp, IsPendingOnceThereAreEnoughUpgrades) {
  Start(existingPlayer);
  constexpr int pointsPerUpgrade = 100;
  EXPECT_EQ(user().LevelPoints(), user().GarageData().GetCar("g2")->GetUpgradeLevel() * pointsPerUpgrade);
  const int missingUpgrades = (DUserLevel::GetLevelData(3)->totalToNextLevel - user().LevelPoints()) / pointsPerUpgrade;
  for (const int bonusUpgrades : {missingUpgrades - 1, missingUpgrades}) {
    user().SetBonusUpgradePoints(bonusUpgrades);
    user().CalculateUserLevel();
    EXPECT_EQ(user().IsLevelUpPending(), bonusUpgrades == missingUpgrades);
  }
}

// The home screen opens after a pending level-up, so that has to end, whatever the server answers.
struct PendingLevelUp : Player {
  PendingLevelUp() {
    Start(existingPlayer);
    SetBonusPoints(500);
    EXPECT_TRUE(user().IsLevelUpPending());
  }
  static void SetBonusPoints(int points) {
    user().SetBonusUpgradePoints(points);
    user().CalculateUserLevel();
  }
  static int RequestLevelUp() {
    return AwaitAnswer([](auto callback) { user().LevelUp(callback); });
  }
};

TEST_F(PendingLevelUp, RaisesTheLevelOnceTheServerAgrees) {
  EXPECT_EQ(user().UserLevel(), 3);
  Answer("profileLevelUp", R"({"items": {"c_Level": 4}, "pendingCases": {"p1": {"type": "LevelUp", "category": "instant"}}})");
  EXPECT_EQ(RequestLevelUp(), ErrorCode::SUCCESS);
  EXPECT_EQ(Sent("profileLevelUp")["newUserLevel"], 4);
  EXPECT_EQ(user().UserLevel(), 4);
  EXPECT_TRUE(user().CaseData().AreAnyInstantCasesPending()) << "the level-up awards no case";
}

TEST_F(PendingLevelUp, EndsIfTheServerHasFewerPoints) {
  Refuse("profileLevelUp", ErrorCode::UNKNOWN_ERROR);
  Answer("sessionWhoAmI", R"({"userID": 7, "time": 1800000000, "bonusUpgradePoints": 0})");
  EXPECT_EQ(RequestLevelUp(), ErrorCode::UNKNOWN_ERROR);
  EXPECT_FALSE(user().IsLevelUpPending());
}

TEST_F(PendingLevelUp, EndsAfterTheSecondRefusalUntilTheNextUpgrade) {
  Refuse("profileLevelUp", ErrorCode::UNKNOWN_ERROR);
  Answer("sessionWhoAmI", "{}");
  for (const bool isStillPending : {true, false}) {
    EXPECT_EQ(RequestLevelUp(), ErrorCode::UNKNOWN_ERROR);
    EXPECT_EQ(user().IsLevelUpPending(), isStillPending);
  }
  SetBonusPoints(600);
  EXPECT_TRUE(user().IsLevelUpPending());
}

TEST_F(PendingLevelUp, EndsIfTheServerAcceptsItWithoutRaisingTheLevel) {
  Answer("profileLevelUp", "{}");
  for (int attempt = 0; attempt < 2; ++attempt) EXPECT_EQ(RequestLevelUp(), ErrorCode::SUCCESS);
  EXPECT_FALSE(user().IsLevelUpPending());
}
