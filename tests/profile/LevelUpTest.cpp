// The player's level, which rises with the upgrades of the cars.
#include "game/data/player/DUserLevel.h"
#include "game/data/sheets/upgrades/Settings.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"

struct LevelUp : Player {};

TEST_F(LevelUp, IsPendingOnceThereAreEnoughUpgrades) {
  Start(existingPlayer);
  const int pointsPerUpgrade = Data_Upgrades::Settings().Globals()->pointsPerUpgradeLevel;
  const auto escort = User().GarageData().GetCar("g2");  // the player's only car with upgrades
  EXPECT_EQ(User().LevelPoints(), escort->GetUpgradeLevel() * pointsPerUpgrade);
  const int missingUpgrades =
      (DUserLevel::GetLevelData(User().UserLevel())->totalToNextLevel - User().LevelPoints()) / pointsPerUpgrade;
  for (const int bonusUpgrades : {missingUpgrades - 1, missingUpgrades}) {
    User().SetBonusUpgradePoints(bonusUpgrades);
    User().CalculateUserLevel();
    EXPECT_EQ(User().IsLevelUpPending(), bonusUpgrades == missingUpgrades);
  }
}

// The home screen only opens once a pending level-up has ended, so it has to end even if the server refuses it.
struct PendingLevelUp : Player {
  PendingLevelUp() {
    Start(existingPlayer);
    SetBonusUpgrades(500);  // more than the next level needs
    EXPECT_TRUE(User().IsLevelUpPending());
  }
  static void SetBonusUpgrades(int upgrades) {
    User().SetBonusUpgradePoints(upgrades);
    User().CalculateUserLevel();
  }
  static int RequestLevelUp() {
    return AwaitAnswer([](auto callback) { User().LevelUp(callback); });
  }
};

TEST_F(PendingLevelUp, RaisesTheLevelOnceTheServerAgrees) {
  EXPECT_EQ(User().UserLevel(), 3);
  Answer("profileLevelUp", R"({"items": {"c_Level": 4}, "pendingCases": {"p1": {"type": "LevelUp", "category": "instant"}}})");
  EXPECT_EQ(RequestLevelUp(), ErrorCode::SUCCESS);
  EXPECT_EQ(Sent("profileLevelUp")["newUserLevel"], 4);
  EXPECT_EQ(User().UserLevel(), 4);
  EXPECT_TRUE(User().CaseData().AreAnyInstantCasesPending()) << "the level-up awards no case";
}

TEST_F(PendingLevelUp, EndsIfTheServerHasFewerPoints) {
  Refuse("profileLevelUp", ErrorCode::UNKNOWN_ERROR);
  Answer("sessionWhoAmI", Value::Map{{"userID", 7}, {"time", sessionStart}, {"bonusUpgradePoints", 0}});
  EXPECT_EQ(RequestLevelUp(), ErrorCode::UNKNOWN_ERROR);
  EXPECT_FALSE(User().IsLevelUpPending());
}

TEST_F(PendingLevelUp, EndsAfterTheSecondRefusalUntilTheNextUpgrade) {
  Refuse("profileLevelUp", ErrorCode::UNKNOWN_ERROR);
  Answer("sessionWhoAmI", "{}");
  for (const bool isStillPending : {true, false}) {
    EXPECT_EQ(RequestLevelUp(), ErrorCode::UNKNOWN_ERROR);
    EXPECT_EQ(User().IsLevelUpPending(), isStillPending);
  }
  SetBonusUpgrades(501);  // stands for an upgrade
  EXPECT_TRUE(User().IsLevelUpPending());
}

TEST_F(PendingLevelUp, EndsIfTheServerAcceptsItWithoutRaisingTheLevel) {
  Answer("profileLevelUp", "{}");
  for (int attempt = 0; attempt < 2; ++attempt) EXPECT_EQ(RequestLevelUp(), ErrorCode::SUCCESS);
  EXPECT_FALSE(User().IsLevelUpPending());
}
